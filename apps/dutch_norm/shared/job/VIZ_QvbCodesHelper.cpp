#include "job/VIZ_QvbCodesHelper.h"

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Clock.h"
#include "geometry/Line.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/Values.h"

namespace VIZ {
namespace {
constexpr const wchar_t* FORMER_ATTRIBUTE = L"LineCode";

// "1 Begin line     ": exchange files read the number at its beginning.
ODM::DbVariantC GetValue(LineCodeT code) {
  return StringC::Formatted(L"%d %-15s", int(code), GetDescription(code).Left(15));
}

template <class RecordT, class RowsT, class FitsT>
ODM::RefC<RecordT> Find(const RowsT& rows, FitsT fits) {
  for (const auto& record : rows.Select())
    if (record.IsValid() && fits(*record)) return record;
  return {};
}

ODM::DbCodeGroupRefC GetGroup(ODM::DbDatabaseC& job, const StringC& name) {
  auto group = Find<ODM::DbCodeGroupC>(ODM::DbCodeGroupExtentC(job),
                                       [&](const ODM::DbCodeGroupC& one) { return one.GetName() == name; });
  if (group.IsNull()) {
    group = job.Create<ODM::DbCodeGroupC>();
    group->SetName(name);
  }
  if (!group->IsActive()) group->SetStatus(0, 1);
  return group;
}

// A point stands alone unless the user says otherwise; the code of stations always does.
LineCodeT GetDefault(const StringC& classCode) { return classCode == VIZ_DEFAULT_CODE ? LC_Point : LC_None; }

ODM::DbCodeAttributeDescriptorRefC GetLineCodes(const ODM::DbCodeDescriptorRefC& code) {
  using AttributeT = ODM::DbCodeAttributeDescriptorC;
  auto attribute = Find<AttributeT>(code->GetAttributeDescriptors(), [](const AttributeT& one) {
    return one.GetName() == VIZ_LINECODE_ATTRIBUTE || one.GetName() == FORMER_ATTRIBUTE;
  });
  if (attribute.IsNull()) {
    attribute = code->GetDatabase()->Create<AttributeT>();
    attribute->SetName(VIZ_LINECODE_ATTRIBUTE);
    attribute->SetCodeDescriptor(code);
    attribute->SetStatus(AttributeT::CAS_Mandatory);
    for (int line = LC_Begin; line <= LC_None; ++line) attribute->AddChoice(GetValue(LineCodeT(line)));
    attribute->SetDefaultValue(GetValue(GetDefault(code->GetName())));
  } else if (attribute->GetName() == FORMER_ATTRIBUTE) {
    attribute->SetName(VIZ_LINECODE_ATTRIBUTE);
    if (code->GetName() == VIZ_DEFAULT_CODE) attribute->SetDefaultValue(GetValue(LC_Point));
  }
  return attribute;
}

Ptr<GMP::GeometryBaseC> MakeShape(bool isArea) {
  return isArea ? Ptr<GMP::GeometryBaseC>(new GMP::Area2DC) : Ptr<GMP::GeometryBaseC>(new GMP::Polyline2DC);
}

LineCodeT ReadLineCode(const ODM::DbTechnicalPointRefC& point) {
  for (const QVB::AttributeT& attribute : QVB::ReadCode(point).attributes)
    if (attribute.name == VIZ_LINECODE_ATTRIBUTE)
      return LineCodeT(std::wcstol(attribute.value.GetString().c_str(), nullptr, 10));
  return LC_None;
}

bool IsCorner(const ODM::DbTechnicalPointRefC& point) {
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (!ABL::LinesAreasManagerC::GetWithCorner(one).empty()) return true;
  return false;
}

// The newest one whose end has a line code: points of older ones may have been measured again since.
LineCodeDataC FindNewestLine(ODM::DbDatabaseC& job) {
  const ODM::DbFeatureSortCriterionC newestFirst(true);
  for (const auto& feature : ODM::DbFeatureExtentC(job).Select(nullptr, &newestFirst)) {
    const auto shape = PtrCast<GMP::PolycurveC>(feature->GetGeometry());
    if (!shape || shape->IsEmpty() || shape->GetToPoint()->GetID() <= 0) continue;
    const auto end = job.Get<ODM::DbTechnicalPointC>(uint32_t(shape->GetToPoint()->GetID()));
    const LineCodeT code = end.IsValid() ? ReadLineCode(end) : LC_Continue;  // deleted, but still a corner
    if (code != LC_None) return {.IsOpen = code != LC_Close, .Feature = feature};
  }
  return {};
}

// That was being measured when the app ended. A point has the code of its first measurement: later ones tell nothing.
LineCodeDataC FindOpenLine(const ODM::DbTechnicalPointRefC& now) {
  ODM::DbDatabaseC& job = *now->GetDatabase();
  LineCodeDataC line = FindNewestLine(job);
  const ODM::DbCodeInstanceSortCriterionC newestFirst(true);
  for (const auto& given : ODM::DbCodeInstanceExtentC(job).Select(nullptr, &newestFirst)) {
    const auto named = job.Get<ODM::DbAbstractPointC>(given->GetOwnerId());
    if (!named.IsValid()) continue;  // the code of a line
    const auto point = job.FindTechnicalPoint(named->GetPointId(), SDI::PositionC::CCF_All);
    const LineCodeT code = ReadLineCode(point);
    if (code == LC_Point || code == LC_None) continue;
    if (line.Feature.IsValid() && ABL::LinesAreasManagerC::HasCorner(line.Feature, point)) break;
    if (code == LC_Begin && !IsCorner(point)) return {.IsOpen = true, .Begin = point};
  }
  line.Begin = now;  // nobody looks for it again
  return line;
}
}

QvbCodesHelperC::QvbCodesHelperC(BaseSurveyModelC* model) : m_model(model) {}

// ---- codes

ODM::DbCodeDescriptorRefC QvbCodesHelperC::FindCode(ODM::DbDatabaseC& job, const StringC& name) {
  auto& known = m_model->GetKnownCodes();
  const auto found = known.find(name);
  if (found != known.end() && found->second.IsValid() && found->second->GetDatabase() == &job &&
      found->second->GetName() == name)
    return found->second;
  known.clear();
  for (const auto& code : ODM::DbCodeDescriptorExtentC(job).Select()) {
    if (code.IsValid() && code->GetCodeKind() == ODM::DbCodeDescriptorC::CK_Point) known.emplace(code->GetName(), code);
  }
  const auto now = known.find(name);
  return now == known.end() ? ODM::DbCodeDescriptorRefC() : now->second;
}

ODM::DbCodeDescriptorRefC QvbCodesHelperC::GetCode(ODM::DbDatabaseC& job, const ODM::DbCodeGroupRefC& group,
                                                   const StringC& name) {
  auto code = FindCode(job, name);
  if (code.IsNull()) {
    code = job.Create<ODM::DbCodeDescriptorC>();
    code->SetName(name);
    code->SetCodeKind(ODM::DbCodeDescriptorC::CK_Point);
    code->SetTime(BSS::ClockC::Instance().Now());
    m_model->GetKnownCodes()[name] = code;
  }
  if (!(code->GetCodeGroup() == group)) code->SetCodeGroup(group);
  return code;
}

bool QvbCodesHelperC::CreateLocalCodeList() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  return job && ABL::WriteToJob(job, [&] {
           const auto group = GetGroup(*job, VIZ_CODEGROUP_NAME);
           for (const auto& entry : m_model->GetClassCodes()) {
             const auto code = GetCode(*job, group, entry.code);
             if (!(code->GetDescription() == entry.description)) code->SetDescription(entry.description);
             GetLineCodes(code);
           }
           return true;
         });
}

bool QvbCodesHelperC::StorePointCode(const StringC& group, const StringC& classCode, LineCodeT lineCode,
                                     const ODM::DbTechnicalPointRefC& point) {
  if (!QTN_ASSERT(point.IsValid()) || classCode.IsEmpty() || !GetPointCode(point).IsEmpty()) return false;
  ODM::DbDatabaseC& job = *point->GetDatabase();
  return ABL::WriteToJob(&job, [&] {
    const auto code = GetCode(job, GetGroup(job, group), classCode);
    const auto lineCodes = GetLineCodes(code);
    lineCodes->SetDefaultValue(GetValue(lineCode));  // which the point gets now, and the next one by other surveys
    lineCodes->SetLastValue(GetValue(lineCode));
    const auto instance = job.Add(ODM::DbCodeInstanceC(code));
    instance->SetOwner(point);
    instance->SetTime(BSS::ClockC::Instance().Now());
    return true;
  });
}

StringC QvbCodesHelperC::GetPointCode(const ODM::DbTechnicalPointRefC& point) {
  ODM::DbCodeInstanceIteratorC instances;
  if (point.IsValid() && point->GetAbstractPoint().IsValid()) point->GetCodeInstances().Select(instances);
  const auto code = instances.Last() ? instances.GetCurrent()->GetCodeDescriptor() : ODM::DbCodeDescriptorRefC();
  return code.IsNull() ? StringC() : code->GetName();
}

// ---- lines and areas

void QvbCodesHelperC::BeginFeature(ODM::DbDatabaseC& job, bool isArea) {
  const Ptr<ABL::PointIdModelC> name(new ABL::PointIdModelC);
  ABL::IdGeneratorC(isArea ? ABL::IdGeneratorC::GK_Areas : ABL::IdGeneratorC::GK_Lines, name.p, &job).Init();
  const auto feature = job.Create<ODM::DbFeatureC>();
  feature->SetName(name->GetPointId());
  feature->SetFeatureKind(isArea ? ODM::DbFeatureC::FK_Area : ODM::DbFeatureC::FK_Line);
  feature->SetTime(BSS::ClockC::Instance().Now());
  feature->SetGeometry(MakeShape(isArea));
  m_model->GetLineData().Feature = feature;
}

// A point on an arc is joined by a straight first. The next point ends the arc, which takes the place of that straight.
bool QvbCodesHelperC::AddVertex(const ODM::DbTechnicalPointRefC& point, LineCodeT code) {
  LineCodeDataC& line = m_model->GetLineData();
  const auto shape = PtrCast<GMP::PolycurveC>(line.Feature->GetGeometry());
  GMP::Point3DC from, to;
  using HelperT = ABL::DBCommonFunctionsC;
  if (!HelperT::GetPoint3dFromTechPointRef(ODM::GetMeanOrSelf(point), to, false)) return false;
  if (!shape) {  // the user has deleted all corners but one, which waits for the next
    line.Feature->SetGeometry(MakeShape(line.Feature->GetFeatureKind() == ODM::DbFeatureC::FK_Area));
    auto* lines = ABL::LinesAreasManagerC::Instance();
    return lines->AddPointToLine(point, line.Feature, point->GetDatabase()) == ABL::LinesAreasManagerC::AR_Ok;
  }
  if (shape->IsEmpty()) {
    if (!HelperT::GetPoint3dFromTechPointRef(line.Begin.Get(), from, false)) return false;
    if (line.Begin.Get()->GetAbstractPoint() == point->GetAbstractPoint()) return true;  // measured once more
  } else {
    const GMP::Point3DC first = *shape->GetFromPoint();
    const auto begin = point->GetDatabase()->Get<ODM::DbTechnicalPointC>(uint32_t(first.GetID()));
    const bool isFirst = begin.IsValid() && begin->GetAbstractPoint() == point->GetAbstractPoint();
    const bool closes = isFirst && code == LC_Close && shape->GetSegmentCount() > 1;
    if (!closes && ABL::LinesAreasManagerC::HasCorner(line.Feature, point)) return true;
    if (isFirst) to = first;  // the shape ends where it began, whatever this sight says
    from = *shape->GetToPoint();
  }

  const auto before = point->GetDatabase()->Get<ODM::DbTechnicalPointC>(uint32_t(from.GetID()));
  const bool isLast = before.IsValid() && before->GetAbstractPoint() == line.Last;
  const bool isOnArc = (isLast ? line.LastCode : ReadLineCode(before)) == LC_Arc;
  Ptr<GMP::SegmentC> last;
  GMP::CircularArcC arc;
  if (isOnArc && shape->GetSegment(shape->GetSegmentCount() - 1, last) >= 0 &&
      dynamic_cast<const GMP::LineC*>(last.Get()) && arc.Create(GMP::Point3DC(*last->GetFromPoint()), from, to) >= 0) {
    shape->RemoveSegment(shape->GetSegmentCount() - 1);
    if (shape->AddSegment(arc) < 0) return false;
  } else {
    GMP::LineC straight;
    if (straight.Create(from, to) < 0) return true;  // the same place once more
    if (shape->AddSegment(straight) < 0) return false;
  }
  line.Last = point->GetAbstractPoint();
  line.LastCode = code;
  line.Feature->SetGeometry(shape);
  return true;
}

bool QvbCodesHelperC::StoreLine(LineCodeT code, const ODM::DbTechnicalPointRefC& point) {
  if (!QTN_ASSERT(point.IsValid())) return false;
  LineCodeDataC& line = m_model->GetLineData();
  ODM::DbDatabaseC* job = point->GetDatabase();
  if (code == LC_Begin) {
    auto* open = ABL::LinesAreasManagerC::Instance();  // of other surveys: they would take part in this one
    while (open->GetOpenLineCount() > 0) open->CloseLine(open->GetOpenLine(0));
    while (open->GetOpenAreaCount() > 0) open->CloseArea(open->GetOpenArea(0));
    line = {.IsOpen = true, .Begin = point};
    return true;
  }
  if (code == LC_Point || code == LC_None) return true;
  if (!line.Begin.Find().IsValid() && line.IsOpen) line.Begin = point;  // that point is gone
  const bool isOfOtherJob = line.Feature.IsValid() ? line.Feature->GetDatabase() != job
                                                   : line.IsOpen && line.Begin.Get()->GetDatabase() != job;
  if (line.Begin.GetId().IsEmpty() || isOfOtherJob) line = FindOpenLine(point);
  if (!line.IsOpen) return true;
  const auto add = [&] {
    if (!line.Feature.IsValid()) BeginFeature(*job, code == LC_Rectangle || code == LC_Parallelogram);
    return AddVertex(point, code);
  };
  const bool isBegin = !line.Feature.IsValid() && line.Begin.Get()->GetAbstractPoint() == point->GetAbstractPoint();
  const bool isAdded = isBegin || ABL::WriteToJob(job, add);
  if (isAdded && code == LC_Close) line = {.Begin = line.Begin};
  return isAdded;
}
}
