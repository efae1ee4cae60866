#include "app/Helpers.h"
#include "brannlib/jobs/ODMEx_Mean.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "gui/ValueText.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "model/CDT_Pipe.h"

namespace CDT {
namespace {
using VariantT = ODM::DbVariantC;

class PointAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return PointResultS::RECORD; }
};
class RunAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "PipelineApplSettings"; }
};

constexpr std::pair<const char*, double PointResultS::*> NUMBERS[] = {
    {"_Chainage", &PointResultS::chainage},          {"_Offset", &PointResultS::offset},
    {"_HeightDiff", &PointResultS::heightDiff},      {"_DesignOrthoHt", &PointResultS::designHeight},
    {"_CoverRefHeight", &PointResultS::coverHeight}, {"_DepthOfCover", &PointResultS::depthOfCover}};
constexpr const char *BEND_ID = "_BendItemID", *BEND_ITEM = "_BendItemTP", *COVER_POINT = "_CoverRefTP",
                     *POINT = "#ptResultTP", *ROLE = "Pipeline";
constexpr const char* HEIGHT_SOURCES[] = {"", "From line", "User entered", "Start point of line"};

ODM::DbPointResultRefC FindResult(const PointT& point) {
  for (const auto& result : point->GetPointResults().Select()) {
    const auto application = result->GetApplication();
    if (application.IsValid() && application->GetApplType() == CDT_APP_ID &&
        result->GetGenericResult(PointAccessorC().GetAccessorName()))
      return result;
  }
  return {};
}

// That of the point, or of one of its measurements when it is a mean. A bend and the rest of a pipe have that of the
// point where they lie.
ODM::DbPointResultRefC FindResultOfItem(const PointT& point) {
  auto result = FindResult(point);
  for (const PointT& sight : ODMEx::GetMeasurements(point))
    if (result.IsNull()) result = FindResult(sight);
  ODM::HiddenPointS made;
  if (result.IsValid() || !ODM::ReadHiddenPoint(point->GetApplication(), made) || !made.LiesAtFirst()) return result;
  const PointT measured = ODM::GetMeanOrSelf(made.aux1);
  return measured.IsValid() ? FindResultOfItem(measured) : result;
}

// The one that is chosen now is that of the run. Its points, its name and its start chainage may have been corrected.
bool HasLineOf(const PipelineModelC& model, const ODM::DbApplicationRefC& run) {
  RunAccessorC settings;
  const auto line = model.GetGtkModel().GetReferenceLine();
  if (!line.IsValid() || !settings.AttachSettings(run, false)) return false;
  StringC note = settings.GetText("_RefLineNote");
  if (note.IsEmpty()) note = settings.GetText("_RefLineID") + L" (" + settings.GetText("_CtrlJobName") + L")";
  return ODM::FeatureNoteS(note).Compare(ODM::FeatureNoteS(line)) > 0;
}
// A design height that was typed is known to the run alone.
bool HasHeightsOf(const PipelineModelC& model, const ODM::DbApplicationRefC& run) {
  RunAccessorC settings;
  const auto source = model.GetReference().heightSource;
  return source != ReferenceC::HS_UserEntered && settings.AttachSettings(run, false) &&
         settings.GetText("_DesignHtSource") == StringC(HEIGHT_SOURCES[source]);
}
}

bool ToGrid(SDI::PositionC& position) {
  return CVT::TryToLocalGrid(position, position) && position.GetNumOfDimensions() >= 2;
}
bool ToGrid(const PointT& point, SDI::PositionC& position) {
  const auto read = [](const PointT& from, SDI::PositionC& to) {
    return from.IsValid() && ABL::DBCommonFunctionsC::GetPosition(from, to) && ToGrid(to);
  };
  SDI::PositionC now;
  if (!read(point, position)) return false;
  if (!read(ODM::FindCorrection(point), now)) return true;
  position = HasHeight(now) ? now : SDI::PositionC::InGrid(now.GetOrd1(), now.GetOrd2(), position.GetOrd3());
  return true;
}

std::vector<uint32_t> SelectPoints(const PipelineModelC& model, int feature) {
  ODM::DbDatabaseC* job = model.GetDatabase();
  const auto code = job && model.mapping.IsDefined(feature)
                        ? ATY::FindPointCode(*job, model.mapping.GetCodelistName(feature))
                        : ODM::DbCodeDescriptorRefC();
  if (code.IsNull()) return {};
  ODM::DbTechPointStatusFilterC present(0, ODM::DbTechnicalPointC::TS_Deleted);
  ODM::DbTechPointCoordinateClassFilterC classes(ATY::ITEM_CLASSES);
  ODM::DbTechPointCodeFilterC withCode(code);
  const ODM::DbTechnicalPointFilterListC filters{&present, &classes, &withCode};
  struct NamedS {
    uint32_t newest = 0, mean = 0;
  };
  std::map<uint32_t, NamedS> named;
  for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select(&filters)) {
    NamedS& one = named[point->GetAbstractPoint().GetUniqueId()];
    one.newest = std::max(one.newest, point.GetUniqueId());
    if (point->GetCoordinateClass() == SDI::PositionC::CC_Averaged) one.mean = point.GetUniqueId();
  }
  std::map<uint32_t, uint32_t> byTime;
  for (const auto& [name, one] : named) byTime[one.newest] = one.mean ? one.mean : one.newest;
  std::vector<uint32_t> ids;
  for (const auto& [newest, id] : byTime) ids.push_back(id);
  return ids;
}

bool PointResultS::Read(const PointT& point) {
  return Read(point.IsValid() ? FindResult(point) : ODM::DbPointResultRefC());
}
bool PointResultS::Read(const ODM::DbPointResultRefC& result) {
  *this = {};
  PointAccessorC accessor;
  if (result.IsNull() || !accessor.Attach(result, false)) return false;
  for (const auto& [field, number] : NUMBERS) this->*number = accessor.GetNumber(field);
  VariantT cover, item;
  bend.itemId = ATY::GetItemId(accessor.GetText(BEND_ID));
  if (accessor.ReadValue(BEND_ITEM, item)) bend.item = item.GetTechPointRef();
  if (!item.IsEmpty() && bend.item.IsNull()) bend = {};  // it was deleted
  if (accessor.ReadValue(COVER_POINT, cover)) coverPoint = cover.GetTechPointRef();
  return true;
}

void PointResultS::ReadAtPlace(const PipelineModelC& model, const PointT& point) {
  const auto result = FindResultOfItem(point);
  const auto run = result.IsValid() ? result->GetApplication() : ODM::DbApplicationRefC();
  SDI::PositionC place;
  const bool isNew = !Read(result) || std::isnan(chainage);  // no line was chosen yet, or nothing measured here
  if ((!isNew && !HasLineOf(model, run)) || !ToGrid(point, place)) return;
  const double design = designHeight;
  model.GetReference().Compute(place, *this);
  const bool isTyped = model.GetReference().heightSource == ReferenceC::HS_UserEntered;
  if (isNew ? !isTyped : HasHeightsOf(model, run)) return;
  designHeight = design;
  heightDiff = HasHeight(place) ? place.GetOrd3() - design : GMP::NaN();
}

void PointResultS::Write(const PointT& point, const ODM::DbApplicationRefC& application) const {
  auto result = FindResult(point);
  if (result.IsNull()) {
    result = point->GetDatabase()->Create<ODM::DbPointResultC>();
    result->SetRoleName(ROLE);
    result->SetApplication(application);
    result->SetTechnicalPoint(point);
    result->SetTime(point->GetTime());
  }
  PointAccessorC accessor;
  if (!QTN_ASSERT(accessor.Attach(result))) return;
  accessor.SetText("#ptResultRole", StringC(ROLE));
  accessor.StoreValue(POINT, VariantT(point));
  for (const auto& [field, number] : NUMBERS) accessor.SetNumber(field, this->*number, VariantT::U_Length);
  if (coverPoint.IsValid()) accessor.StoreValue(COVER_POINT, VariantT(coverPoint));
  if (!bend.itemId.IsEmpty()) WriteBend(result, bend);
}

void PointResultS::Delete(const PointT& point) {
  for (auto result = FindResult(point); result.IsValid(); result = FindResult(point)) result.Delete();
}

void WriteBend(const ODM::DbPointResultRefC& result, const BendNoteS& bend) {
  PointAccessorC accessor;
  if (!result.IsValid() || !accessor.Attach(result, false)) return;
  accessor.SetText(BEND_ID, ATY::ITEM_MARK + bend.itemId);
  if (bend.item.IsValid()) accessor.StoreValue(BEND_ITEM, VariantT(bend.item));
}

StringC MakeAnnotation(const PointResultS& result) {
  if (std::isnan(result.chainage)) return {};
  constexpr std::array twoDecimals{0, 1, 3, 5, 6};
  const int unit = GUI::ConfigC::Instance()->GetDistanceUnit();
  const int decimals = std::find(twoDecimals.begin(), twoDecimals.end(), unit) != twoDecimals.end() ? 2 : 1;
  StringC text = L"STA" + GUI::Value2String(result.chainage, GUI::ComboLineCtrlC::IC_Chainage, false, decimals);
  const auto add = [&text](double value, const wchar_t* above, const wchar_t* below, int places) {
    if (std::isnan(value)) return;
    text += value > 0 ? above : below;
    text += GUI::Value2String(std::abs(value), GUI::ComboLineCtrlC::IC_Distance, false, places);
  };
  add(result.offset, L" R", L" L", decimals);
  add(result.heightDiff, L" C", L" F", 2);  // above the design is to be cut
  return text;
}

void StoreRunSettings(const PipelineModelC& model, const ODM::DbApplicationRefC& application) {
  RunAccessorC accessor;
  if (!QTN_ASSERT(accessor.AttachSettings(application))) return;
  const auto* line = model.GetGtkModel().GetReferenceGeometry();
  const auto feature = model.GetGtkModel().GetReferenceLine();
  const ODM::DbDatabaseC* job = feature.IsValid() ? feature->GetDatabase() : model.GetControlJob();
  if (feature.IsValid()) accessor.StoreValue("_RefLineNote", VariantT(ODM::FeatureNoteS(feature).ToText()));
  accessor.StoreValue("_Method", VariantT("Survey items"));
  accessor.StoreValue("_RefLineID", VariantT(line ? line->GetName() : StringC()));
  accessor.StoreValue("_CtrlJobName", VariantT(job ? job->GetInfo().GetJobName() : StringC()));
  accessor.StoreValue("_DesignHtSource", VariantT(line ? HEIGHT_SOURCES[model.GetReference().heightSource] : ""));
  for (const char* none : {"_RefOffset", "_RefHtOffset"}) accessor.SetNumber(none, 0, VariantT::U_Length);
  accessor.SetNumber("_RefChainage", line ? line->GetStartChainage() : 0, VariantT::U_Length);
}
}
