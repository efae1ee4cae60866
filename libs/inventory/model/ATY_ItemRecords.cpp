#include "ATY_Texts.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "app/SystemState.h"
#include "base/Clock.h"
#include "brannlib/jobs/ODMEx_HiddenPoint.h"
#include "brannlib/survey/coding/ODMEx_Coding.h"
#include "inventory/model/ATY_Model.h"
#include "job/Features.h"
#include "job/KeptPoint.h"
#include "job/Values.h"

namespace ATY {
namespace {
using AccessorT = ODM::DbTechnicalPointGenResultAccessorC;
constexpr unsigned OF_ITEM = 1;  // status of a code that the point did not have before it became an item

void KeepLastValues(const ODM::DbCodeDescriptorRefC& code, const ItemDataS& item) {
  for (const auto& attribute : GetAttributes(code)) {
    const ODM::DbVariantC value = item.Get(attribute->GetName());
    if (!value.IsEmpty())
      attribute->SetLastValue(value);
    else if (attribute->GetStatus() & ODM::DbCodeAttributeDescriptorC::CAS_HasLast)
      attribute->SetStatus(0, ODM::DbCodeAttributeDescriptorC::CAS_HasLast);
  }
}

void WriteCode(const ODM::DbTechnicalPointRefC& point, const ODM::DbCodeDescriptorRefC& code, const ItemDataS& item,
               ODM::DbCodeInstanceRefC instance, unsigned status) {
  if (instance.IsNull()) {
    instance = point->GetDatabase()->Add(ODM::DbCodeInstanceC(code));
    instance->SetStatus(status);
  }
  instance->SetOwner(point);
  for (const auto& attribute : instance->GetAttributeInstances()->Select())
    attribute->SetValue(item.Get(attribute->GetDescriptor()->GetName()));
}

// A note is of the point, whichever of its positions has it; the newest comes last. An item id is of one position, and
// so is what an app has made of its place.
void ForEachNote(const ODM::DbTechnicalPointRefC& point, auto visit) {
  for (const auto& position : point->GetAbstractPoint()->GetTechnicalPoints().Select()) {
    AccessorT notes(position);
    StringC text;
    for (int i = 0; i < 4; ++i)
      if (notes.GetPointAnnotation(i, text) == AccessorT::RARC_OK && GetItemId(text).IsEmpty() && !notes.IsComputed(i))
        visit(notes, i, text);
  }
}

// The calls for codes keep the reason to themselves; the user has to know that there is one.
void Check(bool isWritten) {
  if (!isWritten) throw ODM::DbErrorC(ODM::DbErrorC::EC_Io, Text(M_ATY_CODE_NOT_STORED).ToUtf8().c_str());
}

// A free code, such as that of a photo, says nothing about the item.
std::vector<QVB::CodeT> ReadPointCodes(const ODM::DbTechnicalPointRefC& point) {
  auto codes = QVB::ReadCodes(point);
  std::erase_if(codes, [](const QVB::CodeT& code) { return code.kind == ODM::DbCodeDescriptorC::CK_Free; });
  return codes;
}
// A sight gives its point a code at the time of the measurement; that of an item has none.
bool IsOfSight(const QVB::CodeT& code, const ODM::DbTechnicalPointRefC& sight) {
  return sight.IsValid() && code.time != 0 && code.time == sight->GetTime();
}
const QVB::CodeT& GetItemCode(const std::vector<QVB::CodeT>& codes) {
  const auto code = std::find_if(codes.rbegin(), codes.rend(), [](const auto& one) { return one.time == 0; });
  return code == codes.rend() ? codes.back() : *code;
}

// The newest one, an item's, with all attributes that the code has by now.
bool CanStay(const QVB::CodeT& newest, const ODM::DbCodeDescriptorRefC& code) {
  return newest.time == 0 && code.IsValid() && newest.instance->GetCodeDescriptor() == code &&
         newest.instance->GetAttributeInstances()->Count() == code->GetAttributeDescriptors().Count();
}

// By the age of a corner's code its lines know for which of them it was given. So only a measurement gives it anew.
// The item's code becomes the newest, which all lists show. Further ones stay, but for the quick code of the shot.
void StoreCode(const ODM::DbTechnicalPointRefC& point, const ItemDataS& item, const ODM::DbTechnicalPointRefC& shot) {
  auto codes = ReadPointCodes(point);
  for (QVB::CodeT& code : codes)
    if (IsOfSight(code, shot)) code.instance.Delete();
  std::erase_if(codes, [](const QVB::CodeT& code) { return !code.instance.IsValid(); });
  auto code = FindPointCode(*point->GetDatabase(), item.code);
  const bool hadIt = HadCode(point) && ReadItem(point).code == item.code;
  ODM::DbCodeInstanceRefC given;
  if (!codes.empty() && (shot.IsNull() || item.isCodeKept) && CanStay(codes.back(), code))
    given = codes.back().instance;
  else if (!codes.empty())
    ODM::DbCodeInstanceRefC(GetItemCode(codes).instance).Delete();
  if (item.code.IsEmpty()) return;
  if (code.IsNull()) code = ODMEx::Coding::CreateCode(point->GetDatabase(), item.code, {});
  Check(code.IsValid());
  if (given.IsNull() || !item.isCodeKept) KeepLastValues(code, item);
  WriteCode(point, code, item, given, hadIt ? 0 : OF_ITEM);
}
}

const ODM::DbVariantC* ItemDataS::Find(const StringC& attribute) const {
  const auto found = std::ranges::find(values, attribute, &std::pair<StringC, ODM::DbVariantC>::first);
  return found == values.end() ? nullptr : &found->second;
}
ODM::DbVariantC ItemDataS::Get(const StringC& attribute) const {
  const ODM::DbVariantC* value = Find(attribute);
  return value ? *value : ODM::DbVariantC();
}
bool ItemDataS::HasValuesOf(const ItemDataS& other) const {
  return std::ranges::all_of(values,
                             [&](const auto& value) { return QVB::IsSameValue(value.second, other.Get(value.first)); });
}

StringC GetItemId(const StringC& annotation) {
  const StringC mark = ITEM_MARK;
  return annotation.Left(mark.GetLength()) == mark ? annotation.Mid(mark.GetLength()) : StringC();
}
StringC MarkItem(const StringC& annotation, const StringC& itemId) {
  if (!itemId.IsEmpty()) return ITEM_MARK + itemId;
  return GetItemId(annotation).IsEmpty() ? annotation : StringC();
}
StringC GetItemId(const ODM::DbTechnicalPointRefC& point) {
  StringC annotation;
  AccessorT(point).GetPointAnnotation(ITEM_ANNOTATION, annotation);
  return GetItemId(annotation);
}
AnnotationsT ReadAnnotations(const ODM::DbTechnicalPointRefC& point) {
  AnnotationsT texts;
  ForEachNote(point, [&](const AccessorT&, int i, const StringC& text) { texts[size_t(i)] = text; });
  for (const auto& first : {ODM::GetMeanOrSelf(point), point})
    for (size_t i = 0; i < texts.size(); ++i) AccessorT(first).GetPointAnnotation(int(i), texts[i]);
  return texts;
}

ItemDataS ReadItem(const ODM::DbTechnicalPointRefC& point, const ODM::DbTechnicalPointRefC& shot) {
  ItemDataS item{GetItemId(point), {}, point, {}};
  const auto codes = ReadPointCodes(point);
  if (codes.empty()) return item;
  const QVB::CodeT& code = IsOfSight(codes.back(), shot) ? codes.back() : GetItemCode(codes);
  item.code = code.name;
  for (const auto& attribute : code.attributes) item.values.emplace_back(attribute.name, attribute.value);
  return item;
}

bool HadCode(const ODM::DbTechnicalPointRefC& point) {
  const auto codes = ReadPointCodes(point);
  return !codes.empty() && !(GetItemCode(codes).instance->GetStatus() & OF_ITEM);
}

bool StoreItem(const ODM::DbTechnicalPointRefC& point, const ItemDataS& item,
               const std::optional<AnnotationsT>& annotations, const ODM::DbTechnicalPointRefC& shot) {
  if (!QTN_ASSERT(point.IsValid())) return false;
  return ABL::WriteToJob(point->GetDatabase(), [&] {
    AnnotationsT texts = annotations ? *annotations : ReadAnnotations(point);
    AccessorT own(point);
    // Else what the user deleted would come back. He hasn't seen what a computed text hides.
    ForEachNote(point, [&](AccessorT& notes, int i, const StringC&) {
      if (texts[size_t(i)].IsEmpty() && !own.IsComputed(i)) notes.SetPointAnnotation(i, L"");
    });
    texts[ITEM_ANNOTATION] = MarkItem(texts[ITEM_ANNOTATION], item.itemId);
    for (size_t i = 0; i < texts.size(); ++i) own.SetPointAnnotation(int(i), texts[i].c_str());
    StoreCode(point, item, shot);
    return true;
  });
}

void ReleaseItemId(const ODM::DbTechnicalPointRefC& owner, const ODM::DbTechnicalPointRefC& to) {
  if (owner == to) return;
  AccessorT(owner).SetPointAnnotation(ITEM_ANNOTATION, L"");
  if (!(owner->GetAbstractPoint() == to->GetAbstractPoint()))
    Check(ABL::CodeHelperC::DeleteCodeInstanceOnTechPoint(owner));
}

ODM::DbTechnicalPointRefC FindShot(ODM::DbDatabaseC& job, const StringC& pointId) {
  return job.FindTechnicalPoint(pointId, SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Navigated);
}

bool TakesOwnCodeAlone(ODM::DbDatabaseC& job, const ODM::DbFeatureRefC& line, const StringC& code) {
  ABL::CodesIteratorC ofLines(ODM::DbCodeDescriptorC::LINE_CODES);
  ofLines.SetDatabase(&job);
  if (ofLines.Search(code, false)) return true;
  if (!line.IsValid()) return false;
  const auto corner = ABL::LinesAreasManagerC::GetFirstCorner(line);
  const auto shot = corner.IsValid() ? FindShot(job, corner->GetPointId()) : ODM::DbTechnicalPointRefC();
  const auto codes = QVB::ReadCodes(line);
  return shot.IsValid() && !codes.empty() && ReadItem(shot).code == codes.back().name;
}

bool IsLevelled(const ODM::DbTechnicalPointRefC& point) {
  return point->GetCoordinateClass() == SDI::PositionC::CC_Measured &&
         point->GetPosition().GetCoordinateSubClass() == SDI::PositionC::CSC_HeightOnly;
}

ODM::DbTechnicalPointRefC GetItemPoint(const ODM::DbTechnicalPointRefC& point) {
  if (point->GetCoordinateClass() != SDI::PositionC::CC_Measured) return point;
  const auto averaged = ODM::GetMeanOrSelf(point);
  if (averaged == point) return point;
  std::vector<ODM::DbTechnicalPointRefC> carriers;
  for (const auto& position : point->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (!(position == averaged) && !GetItemId(position).IsEmpty()) carriers.push_back(position);
  if (carriers.empty()) return averaged;
  ABL::WriteToJob(point->GetDatabase(), [&] {
    const StringC marked = ITEM_MARK + GetItemId(carriers.back());
    for (const auto& carrier : carriers) ReleaseItemId(carrier, averaged);
    return AccessorT(averaged).SetPointAnnotation(ITEM_ANNOTATION, marked.c_str()) == AccessorT::RARC_OK;
  });
  return averaged;
}

namespace {
SDI::PositionC GetPlaceBeside(const ODM::DbTechnicalPointRefC& source, bool isGnss) {
  using PositionT = SDI::PositionC;
  PositionT position = GetItemPoint(source)->GetPosition();
  if (position.GetCoordinateClass() == PositionT::CC_Averaged) position.SetCoordinateClass(PositionT::CC_Measured);
  position.SetInstrumentGroup(isGnss ? PositionT::IG_GPS : PositionT::IG_TPS);
  position.SetCoordinateSubClass(isGnss ? PositionT::CSC_GPS_HiddenPoint : PositionT::CSC_TPS_HiddenPoint);
  return position;
}
}

ODM::DbTechnicalPointRefC CreateDerivedPoint(const ODM::DbTechnicalPointRefC& source, const StringC& pointId) {
  if (!QTN_ASSERT(source.IsValid() && !pointId.IsEmpty())) return {};
  ODM::DbTechnicalPointRefC created;
  const bool isDone = ABL::WriteToJob(source->GetDatabase(), [&] {
    using ResultT = ODMEx::HiddenPointResultAccessorC;
    ODM::DbDatabaseC& job = *source->GetDatabase();
    const double now = BSS::ClockC::Instance().Now();
    const auto record = ResultT::CreateApplication(&job, ResultT::HP_Bearing);
    record->SetTime(now);
    if (const auto origin = source->GetApplication(); origin.IsValid())
      record->SetSourceApplication(origin.GetUniqueId());
    ResultT result;
    if (!result.AttachResults(record)) return false;
    result.SetAuxPoint(source);
    result.SetBearing(0);
    result.SetHorizDist(0);

    const SDI::PositionC position = GetPlaceBeside(source, ABL::QuerySystemState());
    created =
        job.StoreMeasuredPoint({.pointId = pointId, .position = position, .time = now, .application = record}).point;
    return created.IsValid();
  });
  return isDone ? created : ODM::DbTechnicalPointRefC();
}
}
