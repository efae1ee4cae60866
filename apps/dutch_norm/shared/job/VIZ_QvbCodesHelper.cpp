#include "job/VIZ_QvbCodesHelper.h"

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Clock.h"
#include "geometry/Line.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/KeptPoint.h"
#include "job/Values.h"

namespace VIZ {
ODM::DbVariantC GetValue(LineCodeT code) {
  return StringC::Formatted(L"%d %-15s", int(code), GetDescription(code).Left(15));
}

namespace {
constexpr const wchar_t* FORMER_ATTRIBUTE = L"LineCode";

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

// The line or area that is being measured, in its job: the next start of the app goes on with it.
constexpr const char *OPEN_LINE = "VizOpenLine", *FIRST_POINT = "FirstPoint", *FEATURE = "Feature",
                     *ARC_POINT = "ArcPoint";                             // its newest corner that lies on an arc
constexpr const char* LAST_POINT = "LastPoint";                           // of a line that was closed
constexpr const char *CLASS_CODE = "ClassCode", *LINE_CODE = "LineCode";  // chosen for the newest point

template <class RecordT>
ODM::RefC<RecordT> Read(const ODM::DbGenericResultRefC& line, const char* field) {
  ODM::DbVariantC id;
  return line->GetField(field, id) ? line->GetDatabase()->Get<RecordT>(uint32_t(id.GetULong())) : ODM::RefC<RecordT>();
}
void Write(const ODM::DbGenericResultRefC& line, const char* field, const ODM::RefBaseC& record) {
  line->SetField(field, {ODM::DbVariantC::VT_ULong, record.GetUniqueId()});
}

ODM::DbFeatureRefC BeginFeature(ODM::DbDatabaseC& job, bool isArea) {
  const Ptr<ABL::PointIdModelC> name(new ABL::PointIdModelC);
  ABL::IdGeneratorC(isArea ? ABL::IdGeneratorC::GK_Areas : ABL::IdGeneratorC::GK_Lines, name.p, &job).Init();
  const auto feature = job.Create<ODM::DbFeatureC>();
  feature->SetName(name->GetPointId());
  feature->SetFeatureKind(isArea ? ODM::DbFeatureC::FK_Area : ODM::DbFeatureC::FK_Line);
  feature->SetTime(BSS::ClockC::Instance().Now());
  return feature;
}

// The shape is empty: the host keeps the first corner for the next one.
bool BeginShape(const ODM::DbFeatureRefC& feature, const ODM::DbTechnicalPointRefC& point) {
  using ShapeT = Ptr<GMP::GeometryBaseC>;
  const bool isArea = feature->GetFeatureKind() == ODM::DbFeatureC::FK_Area;
  if (!feature->GetGeometry()) feature->SetGeometry(isArea ? ShapeT(new GMP::Area2DC) : ShapeT(new GMP::Polyline2DC));
  auto* lines = ABL::LinesAreasManagerC::Instance();
  return lines->AddPointToLine(point, feature, point->GetDatabase()) == ABL::LinesAreasManagerC::AR_Ok;
}

bool IsAt(const ODM::DbAbstractPointRefC& point, const GMP::Point3DC& corner) {
  if (!point.IsValid()) return false;
  const auto position = point->GetDatabase()->Get<ODM::DbTechnicalPointC>(uint32_t(corner.GetID()));
  return position.IsValid() && position->GetAbstractPoint() == point;
}

// The corners at the end whose points are gone leave the line. Gives the one that it goes on from.
GMP::Point3DC DropLostEnd(GMP::PolycurveC& shape) {
  GMP::Point3DC from = *shape.GetToPoint();
  while (from.GetID() <= 0 && !shape.IsEmpty()) {
    const int end = shape.GetSegmentCount() - 1;
    Ptr<GMP::SegmentC> last;
    shape.GetSegment(end, last);
    shape.RemoveSegment(end);
    from = *last->GetFromPoint();
    const auto* arc = dynamic_cast<const GMP::CircularArcC*>(last.Get());
    const GMP::Point3DC* middle = arc ? arc->GetMiddlePoint() : nullptr;
    if (middle && shape.AddSegment(GMP::LineC(from, *middle)) >= 0) from = *middle;
  }
  return from;
}

// A point on an arc is joined by a straight first. The next point ends the arc, which takes the place of that straight.
bool Extend(const ODM::DbFeatureRefC& feature, const Ptr<GMP::PolycurveC>& shape,
            const ODM::DbTechnicalPointRefC& point, const ODM::DbAbstractPointRefC& arcPoint, bool wasClosed) {
  const GMP::Point3DC first = *shape->GetFromPoint(), from = wasClosed ? DropLostEnd(*shape) : *shape->GetToPoint();
  GMP::Point3DC to;
  if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(ODM::GetMeanOrSelf(point), to, false)) return false;
  if (IsAt(point->GetAbstractPoint(), first)) to = first;  // it ends where it began, whatever this sight says
  const int end = shape->GetSegmentCount() - 1;
  Ptr<GMP::SegmentC> last;
  GMP::CircularArcC arc;
  GMP::LineC straight;
  if (IsAt(arcPoint, from) && shape->GetSegment(end, last) >= 0 && dynamic_cast<const GMP::LineC*>(last.Get()) &&
      arc.Create(GMP::Point3DC(*last->GetFromPoint()), from, to) >= 0) {
    shape->RemoveSegment(end);
    if (shape->AddSegment(arc) < 0) return false;
  } else if (straight.Create(from, to) >= 0 && shape->AddSegment(straight) < 0) {  // else the same place once more
    return false;
  }
  feature->SetGeometry(shape);
  return true;
}

// The others were overwritten, or there was none.
bool IsOnlySight(const ODM::DbTechnicalPointRefC& point) {
  for (const auto& one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
    if (one != point && one->GetCoordinateClass() >= SDI::PositionC::CC_Measured) return false;
  return true;
}
void KeepLineCode(const ODM::DbTechnicalPointRefC& point, LineCodeT code) {
  if (!IsOnlySight(point))
    return point->GetGenericResult(VIZ_SIGHT_LINECODE, true)->SetField(VIZ_SIGHT_LINECODE, GetValue(code));
  for (const auto& instance : point->GetCodeInstances().Select())
    for (const auto& value : instance->GetAttributeInstances()->Select())
      if (value->GetDescriptor()->GetName() == VIZ_LINECODE_ATTRIBUTE) value->SetValue(GetValue(code));
}

// That the open line has from its second point on.
ODM::DbFeatureRefC GetFeature(const ODM::DbGenericResultRefC& line, const ODM::DbTechnicalPointRefC& point,
                              bool isArea) {
  ODM::DbDatabaseC& job = *point->GetDatabase();
  auto feature = Read<ODM::DbFeatureC>(line, FEATURE);
  if (feature.IsValid()) return feature;
  const bool wasDeleted = line->RemoveField(FEATURE);
  constexpr unsigned sights = ~unsigned(SDI::PositionC::CCF_Control);
  const auto named = Read<ODM::DbAbstractPointC>(line, FIRST_POINT);
  const auto first = named.IsValid() && !wasDeleted ? job.FindTechnicalPoint(named->GetPointId(), sights)
                                                    : ODM::DbTechnicalPointRefC();
  if (!first.IsValid()) Write(line, FIRST_POINT, point->GetAbstractPoint());  // the user has deleted line or point
  if (!first.IsValid() || named == point->GetAbstractPoint()) return {};
  feature = BeginFeature(job, isArea);
  Write(line, FEATURE, feature);
  QTN_ASSERT(BeginShape(feature, first));
  if (IsOnlySight(first)) KeepLineCode(first, LC_Begin);  // it may have ended another line until now
  return feature;
}

// Not a single straight: its side back to the beginning is there.
bool CanClose(const GMP::PolycurveC& shape) {
  Ptr<GMP::SegmentC> first;
  return shape.GetSegmentCount() > 1 ||
         (shape.GetSegment(0, first) >= 0 && !dynamic_cast<const GMP::LineC*>(first.Get()));
}

bool AddToLine(const ODM::DbGenericResultRefC& line, LineCodeT code, const ODM::DbTechnicalPointRefC& point) {
  const auto feature = GetFeature(line, point, code == LC_Rectangle || code == LC_Parallelogram);
  if (feature.IsNull()) return true;
  const auto shape = PtrCast<GMP::PolycurveC>(feature->GetGeometry());
  const bool isEmpty = !shape || shape->IsEmpty();
  const bool isEnd = !isEmpty && IsAt(point->GetAbstractPoint(), *shape->GetToPoint());
  const bool closes = code == LC_Close && !isEmpty && CanClose(*shape) && !isEnd;
  const bool isCorner = ABL::LinesAreasManagerC::HasCorner(feature, point);  // it was measured once more
  const bool isOnArc = code == LC_Arc && (isEnd || !isCorner), isAdded = !isCorner || closes;
  if (isAdded || ((isOnArc || code == LC_Close) && IsOnlySight(point))) KeepLineCode(point, code);
  if (isAdded) {
    const bool wasClosed = line->RemoveField(LAST_POINT);
    if (!(isEmpty ? BeginShape(feature, point)
                  : Extend(feature, shape, point, Read<ODM::DbAbstractPointC>(line, ARC_POINT), wasClosed)))
      return false;
  }
  if (isOnArc) Write(line, ARC_POINT, point->GetAbstractPoint());
  return true;
}

// A closed line is open again when its last point is gone.
bool HasEnded(const ODM::DbGenericResultRefC& line, LineCodeT code, const ODM::DbTechnicalPointRefC& point) {
  const auto last = Read<ODM::DbAbstractPointC>(line, LAST_POINT);
  const bool isLastAgain = code == LC_Close && last == point->GetAbstractPoint();
  return last.IsValid() && !isLastAgain;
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

void QvbCodesHelperC::GoOnWithLine() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto line = job ? job->FindGenericResult(OPEN_LINE) : ODM::DbGenericResultRefC();
  if (!line.IsValid()) return;
  const ODM::DbGenericResultAccessorC newest(&*line);
  const double code = newest.GetNumber(LINE_CODE);
  if (!std::isnan(code) && newest.GetText(CLASS_CODE) == m_model->GetClassCode())
    m_model->SelectNextLineCode(LineCodeT(code));
}
void QvbCodesHelperC::KeepChoice() {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto line = job ? job->FindGenericResult(OPEN_LINE) : ODM::DbGenericResultRefC();
  if (!line.IsValid()) return;
  ABL::WriteToJob(job, [&] {
    const LineCodeT code = m_model->GetLineCode();
    ODM::DbGenericResultAccessorC newest(&*line);
    newest.SetText(CLASS_CODE, m_model->GetClassCode());
    newest.SetNumber(LINE_CODE, code == LC_Close ? LC_Point : code);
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

void QvbCodesHelperC::EndQuickLines() {
  auto* lines = ABL::LinesAreasManagerC::Instance();
  lines->KeepOpenForApp(VIZ_APP_ID);
  lines->GiveToApp(VIZ_APP_ID, {});
}

bool QvbCodesHelperC::StoreLine(LineCodeT code, const ODM::DbTechnicalPointRefC& point) {
  if (!QTN_ASSERT(point.IsValid())) return false;
  ODM::DbDatabaseC& job = *point->GetDatabase();
  return ABL::WriteToJob(&job, [&] {
    if (code == LC_Point || code == LC_None) return true;
    auto line = job.FindGenericResult(OPEN_LINE);
    if (code == LC_Begin) {
      EndQuickLines();
      if (line.IsValid()) line.Delete();
      line = job.Add(ODM::DbGenericResultC(OPEN_LINE, 2));
      Write(line, FIRST_POINT, point->GetAbstractPoint());
      if (!IsOnlySight(point)) KeepLineCode(point, code);
    }
    if (!line.IsValid() || HasEnded(line, code, point)) return true;
    const bool isAdded = code == LC_Begin || AddToLine(line, code, point);
    if (code == LC_Close) Write(line, LAST_POINT, point->GetAbstractPoint());
    return isAdded;
  });
}
}
