#include "DUX_Converter.h"

#include "DUX_Geometry.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "base/Clock.h"
#include "job/Filters.h"

namespace DUX {
namespace {
using SystemT = ABL::AppSystemInfoC;
using PositionT = SDI::PositionC;
constexpr int NO_PATTERN = 16;
constexpr wchar_t CODE_TYPE[] = L"CodeType";

template <class T, class... A>
std::vector<ODM::RefC<T>> Select(const ODM::ExtentC<T>& from, A... how) {
  std::vector<ODM::RefC<T>> records;
  for (const auto& record : from.Select(how...))
    if (!record.IsNull()) records.push_back(record);
  return records;
}

std::vector<ODM::DbCodeInstanceRefC> GetCodes(const ODM::SetC<ODM::DbCodeInstanceC>& of) {
  const ODM::DbCodeInstanceSortCriterionC newestFirst(true, 3);
  auto codes = Select(of, nullptr, &newestFirst);
  std::erase_if(codes, [](const auto& code) { return code->GetCodeDescriptor().IsNull(); });
  return codes;
}
ODM::DbCodeInstanceRefC FindCode(const ODM::SetC<ODM::DbCodeInstanceC>& of) {
  const auto codes = GetCodes(of);
  return codes.empty() ? ODM::DbCodeInstanceRefC() : codes.front();
}

Ptr<GMP::PolycurveC> GetCurve(const ODM::DbFeatureRefC& feature) {
  return PtrCast<GMP::PolycurveC>(feature->GetGeometry());
}
uint64_t CountSegments(const Ptr<GMP::PolycurveC>& curve) { return curve ? uint64_t(curve->GetSegmentCount()) : 0; }
}

// ---------------------------------------------------------------- the run

ResultT ConverterC::Convert() {
  m_model.m_oDataInfo.Reset();
  constexpr unsigned devices = SystemT::eLocalMemory | SystemT::eSDCard | SystemT::eUsb;
  if (!(m_model.m_eOutputDevice & devices)) return RC_NoDevice;
  ABL::JobHelperC helper;
  ODM::DbDatabaseC* job = helper.Open(m_model.m_oOutputDbInfo, m_model.m_eOutputDevice);
  return job ? ConvertFeatures(*job) : RC_NoJob;
}

ResultT ConverterC::ConvertFeatures(ODM::DbDatabaseC& job) {
  m_job = &job;
  ODM::DbTransactionC transaction(m_job);
  try {
    transaction.Begin();
    ODM::DbFeatureStatusFilterC present(0, ODM::DbFeatureC::DELETED);
    ODM::DbFeatureKindFilterC linesAndAreas(ODM::DbFeatureC::LINES | ODM::DbFeatureC::AREAS);
    const ODM::DbFeatureFilterListC filter{&present, &linesAndAreas};
    const auto features = Select(ODM::DbFeatureExtentC(job), &filter);
    uint64_t segments = 0;
    for (const FeatureT& feature : features) {
      const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
      segments += CountSegments(curve);
      if (!curve) continue;
      for (const uint32_t corner : GetCorners(*curve)) m_lines[corner].insert(feature.GetUniqueId());
    }
    m_progress.SetMaximum(segments);
    std::vector<std::pair<FeatureT, FeatureTypeT>> coded;
    for (const FeatureT& feature : features) {
      const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
      FeatureTypeT type = FT_Other;
      if (curve && AssignFeatureCode(feature, *curve, type))
        coded.emplace_back(feature, type);
      else if (!m_progress.Add(CountSegments(curve)))
        return RC_Cancelled;
    }
    for (const auto& [feature, type] : coded) {  // when all have their codes: a corner may belong to several
      const Ptr<GMP::PolycurveC> curve = GetCurve(feature);
      if (!RemovePointCodes(*curve)) return RC_Cancelled;
      QTN_ASSERT(VerifyFeatureGeometry(feature, *curve, type));
    }
    transaction.Commit();
    return RC_Ok;
  } catch (const ODM::DbErrorC& error) {
    transaction.HandleError(error);
    m_error = error.GetText();
    return RC_Database;
  }
}

std::set<uint32_t> ConverterC::GetCorners(const GMP::PolycurveC& curve) const {
  std::set<uint32_t> corners;
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; curve.GetSegment(i, segment) >= 0; ++i)
    for (const PointT& point : {GetPoint(*segment->GetFromPoint()), GetPoint(*segment->GetToPoint())})
      if (point.IsValid()) corners.insert(point->GetAbstractPoint().GetUniqueId());
  return corners;
}

ConverterC::PointT ConverterC::GetPoint(const GMP::VertexC& vertex) const {
  return vertex.GetID() > 0 ? m_job->Get<ODM::DbTechnicalPointC>(uint32_t(vertex.GetID())) : PointT();
}

// ---------------------------------------------------------------- the code of a line or area

bool ConverterC::AssignFeatureCode(const FeatureT& feature, const GMP::PolycurveC& curve, FeatureTypeT& type) {
  if (!FindCode(feature->GetCodeInstances()).IsNull()) return false;
  const CodeT pointCode = FindFirstPointCode(feature, curve);
  if (pointCode.IsNull()) return false;
  const CodeT featureCode = m_job->Add(ODM::DbCodeInstanceC(GetFeatureCodeDescriptor(pointCode->GetCodeDescriptor())));
  featureCode->SetOwner(feature);
  featureCode->SetTime(BSS::ClockC::Instance().Now());
  type = CopyAttributeValues(pointCode, featureCode);
  ++m_model.m_oDataInfo.m_nFeaturesCoded;
  return true;
}

// A code belongs to the line that was begun last before the corner got it. The first one of its own tells what a line
// is, else one at a corner of its own. One of that kind from before any line was begun there names it rather, unless it
// belongs to another one: the line was begun, or drawn, after its first corner was measured. A last corner never names
// a line by itself.
ConverterC::CodeT ConverterC::FindFirstPointCode(const FeatureT& feature, const GMP::PolycurveC& curve) {
  CodeT own, unshared, first;
  std::vector<CodeT> possible;
  Ptr<GMP::SegmentC> segment;
  const int count = curve.GetSegmentCount();
  for (int i = 0; i < count || (i == count && !first.IsNull()); ++i) {
    if (i < count && curve.GetSegment(i, segment) < 0) break;
    const PointT point = GetPoint(i < count ? *segment->GetFromPoint() : *segment->GetToPoint());
    if (!point.IsValid()) continue;
    const std::set<uint32_t>& lines = m_lines.at(point->GetAbstractPoint().GetUniqueId());
    for (const CodeT& code : GetCodes(point->GetCodeInstances())) {
      const auto next = lines.upper_bound(code.GetUniqueId());
      const bool isBefore = next == lines.begin();
      const bool isOwn = !isBefore && own.IsNull() && *std::prev(next) == feature.GetUniqueId();
      if (isOwn) own = code;
      if (isBefore || isOwn) possible.push_back(code);
      if (unshared.IsNull() && lines.size() == 1) unshared = code;
      if (first.IsNull()) first = code;
    }
  }
  const CodeT told = !own.IsNull() ? own : !unshared.IsNull() ? unshared : first;
  CodeT named;
  for (const CodeT& code : possible)  // its further ones name no neighbour either
    if (code->GetCodeDescriptor() == told->GetCodeDescriptor() && m_taken.insert(code.GetUniqueId()).second &&
        named.IsNull())
      named = code;
  if (!named.IsNull()) m_naming.insert(named.GetUniqueId());
  if (!named.IsNull() || told.IsNull()) return named;
  if (!m_taken.contains(told.GetUniqueId())) return told;
  // A kerb along a house names the kerb alone. A second line from the corner where it begins is a kerb, too.
  const PointT start = GetPoint(*curve.GetFromPoint());
  const bool isFromThere = start.IsValid() && FindCode(start->GetCodeInstances()) == told;
  return isFromThere && !feature->IsClosed() && m_naming.contains(told.GetUniqueId()) ? told : CodeT();
}

ConverterC::DescriptorT ConverterC::GetFeatureCodeDescriptor(const DescriptorT& pointCode) {
  DescriptorT& featureCode = m_featureCodes[pointCode.GetUniqueId()];
  if (!featureCode.IsNull()) return featureCode;
  featureCode = FindFeatureCodeDescriptor(pointCode->GetName());
  if (featureCode.IsNull()) {
    featureCode = m_job->Add(ODM::DbCodeDescriptorC(*pointCode));
    featureCode->SetCodeKind(ODM::DbCodeDescriptorC::CK_Line);
    featureCode->SetTime(BSS::ClockC::Instance().Now());
    featureCode->SetModificationTime(featureCode->GetTime());
  }
  CopyAttributeDescriptors(pointCode, featureCode);
  return featureCode;
}

ConverterC::DescriptorT ConverterC::FindFeatureCodeDescriptor(const StringC& name) const {
  ODM::DbCodeKindFilterC ofFeatures(ODM::DbCodeDescriptorC::LINE_CODES);
  const ODM::DbCodeDescriptorFilterListC filter{&ofFeatures};
  const ODM::DbCodeDescriptorSortCriterionC newestFirst(true, 3);
  for (const DescriptorT& code : Select(ODM::DbCodeDescriptorExtentC(*m_job), &filter, &newestFirst))
    if (code->GetName() == name) return code;
  return {};
}

void ConverterC::CopyAttributeDescriptors(const DescriptorT& pointCode, const DescriptorT& featureCode) const {
  std::set<StringC> leftOut{CODE_TYPE};
  for (const auto& attribute : Select(featureCode->GetAttributeDescriptors())) leftOut.insert(attribute->GetName());
  for (const auto& attribute : Select(pointCode->GetAttributeDescriptors())) {
    if (leftOut.contains(attribute->GetName())) continue;
    ODM::DbCodeAttributeDescriptorC copy(*attribute);
    copy.SetCodeDescriptor(featureCode);
    m_job->Add(copy);
  }
}

ConverterC::FeatureTypeT ConverterC::CopyAttributeValues(const CodeT& pointCode, const CodeT& featureCode) const {
  std::map<StringC, ODM::DbCodeAttributeInstanceRefC> values;
  for (const auto& value : Select(*featureCode->GetAttributeInstances()))
    values[value->GetDescriptor()->GetName()] = value;
  FeatureTypeT type = FT_Other;
  for (const auto& attribute : Select(*pointCode->GetAttributeInstances())) {
    if (attribute->GetDescriptor().IsNull()) continue;
    const StringC name = attribute->GetDescriptor()->GetName();
    const ODM::DbVariantC value = attribute->GetValue();
    if (const auto found = values.find(name); name != CODE_TYPE) {
      if (found != values.end()) found->second->SetValue(value);
    } else if (value.GetValueType() == ODM::DbVariantC::VT_WString) {
      if (value.GetString() == L"Area") type = FT_Area;
      if (value.GetString() == L"Line") type = FT_Line;
    }
  }
  return type;
}

// ---------------------------------------------------------------- the codes of its points

bool ConverterC::RemovePointCodes(const GMP::PolycurveC& curve) {
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; curve.GetSegment(i, segment) >= 0; ++i) {
    QTN_ASSERT(SetPointCodeEmpty(GetPoint(*segment->GetFromPoint())));
    QTN_ASSERT(SetPointCodeEmpty(GetPoint(*segment->GetToPoint())));
    if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get())) {
      if (arc->GetDefinition() == GMP::CircularArcC::AD_ThreePoints)
        QTN_ASSERT(SetPointCodeEmpty(GetPoint(*arc->GetMiddlePoint())));
      if (arc->GetDefinition() == GMP::CircularArcC::AD_Fitted)
        for (const PointT& point : GetArcPoints(*arc)) QTN_ASSERT(SetPointCodeEmpty(point));
    }
    if (const auto* spline = dynamic_cast<const GMP::MultipointCurveC*>(segment.Get())) {
      GMP::Point3DC point;
      for (int k = 0; spline->GetPoint(k, point) >= 0; ++k) QTN_ASSERT(SetPointCodeEmpty(GetPoint(point)));
    }
    if (!m_progress.Increment()) return false;
  }
  return true;
}

// Who measures a point again gives it its code again: both go. Another code stays.
bool ConverterC::SetPointCodeEmpty(const PointT& point) {
  if (!point.IsValid()) return false;
  const int kind = point->GetCoordinateClass();
  if (kind == PositionT::CC_Control || kind == PositionT::CC_Reference || kind == PositionT::CC_Estimated) return false;
  const CodeT newest = FindCode(point->GetCodeInstances());
  if (newest.IsNull()) return true;
  const DescriptorT known = newest->GetCodeDescriptor();
  for (CodeT& code : Select(point->GetCodeInstances()))
    if (code->GetCodeDescriptor() == known) code.Delete();
  ++m_model.m_oDataInfo.m_nPointCodesRemoved;
  return true;
}

// ---------------------------------------------------------------- its shape

bool ConverterC::VerifyFeatureGeometry(const FeatureT& feature, GMP::PolycurveC& curve, FeatureTypeT type) {
  if (SplitMultipointArcs(curve)) feature->SetGeometry(&curve);
  const bool isClosed = feature->IsClosed();
  if (type == FT_Line) return !isClosed || BecomeLine(feature, curve);
  if (type == FT_Area || isClosed) return BecomeArea(feature, curve);
  return true;
}

bool ConverterC::BecomeLine(const FeatureT& feature, const GMP::PolycurveC& curve) {
  const int kind = feature->GetFeatureKind();
  const bool isArea = kind == ODM::DbFeatureC::FK_Area || kind == ODM::DbFeatureC::FK_Area3D;
  const bool hasClosingSide = HasClosingSide(curve);
  if (hasClosingSide && !CanBecomeLine(curve)) return false;
  if (!hasClosingSide && !isArea) return true;  // an arc leads back to the start: a part of the line like any other
  const Ptr<GMP::PolycurveC> line = MakeLine(curve);
  const bool is3D = line->GetGeometryType() == GMP::GeometryC::GT_Polyline3D;
  feature->SetFeatureKind(is3D ? ODM::DbFeatureC::FK_Line3D : ODM::DbFeatureC::FK_Line);
  feature->SetGeometry(line);
  ++m_model.m_oDataInfo.m_nLinesOpened;
  return true;
}

bool ConverterC::BecomeArea(const FeatureT& feature, const GMP::PolycurveC& curve) {
  if (!feature->IsClosed() && !CanBecomeArea(curve)) return false;
  feature->SetFeatureKind(ODM::DbFeatureC::FK_Area);
  feature->SetGeometry(MakeArea(curve));
  SDI::DisplayAttributesC display = feature->GetDisplayAttributes();
  display.SetAreaColour(display.GetColour());
  display.SetAreaStyle(NO_PATTERN);
  feature->SetDisplayAttributes(display);
  ++m_model.m_oDataInfo.m_nAreasBuilt;
  return true;
}

bool ConverterC::SplitMultipointArcs(GMP::PolycurveC& curve) const {
  std::vector<Ptr<GMP::SegmentC>> segments;
  bool isSplit = false;
  Ptr<GMP::SegmentC> segment;
  for (int i = 0; curve.GetSegment(i, segment) >= 0; ++i) {
    const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get());
    const auto chords = arc && arc->GetDefinition() == GMP::CircularArcC::AD_Fitted ? GetChords(*arc) : SegmentsT();
    segments.insert(segments.end(), chords.begin(), chords.end());
    if (chords.empty()) segments.push_back(segment);
    isSplit = isSplit || !chords.empty();
  }
  if (!isSplit) return false;
  curve.SetEmpty();
  for (const auto& part : segments) QTN_ASSERT(curve.AddSegment(*part) >= 0);
  return true;
}

ConverterC::SegmentsT ConverterC::GetChords(const GMP::CircularArcC& arc) const {
  const std::vector<PointT> points = GetArcPoints(arc);
  if (!QTN_ASSERT(!points.empty())) return {};  // a single chord would be another shape
  SegmentsT chords;
  GMP::Point3DC from = *arc.GetFromPoint(), to;
  const auto add = [&] {
    Ptr<GMP::LineC> chord = new GMP::LineC;
    if (chord->Create(from, to) >= 0) chords.push_back(chord);
    from = to;
  };
  for (const PointT& point : points)
    if (ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, to, false)) add();
  to = *arc.GetToPoint();
  add();
  return chords;
}

std::vector<ConverterC::PointT> ConverterC::GetArcPoints(const GMP::CircularArcC& arc) const {
  const PointT start = GetPoint(*arc.GetFromPoint());
  const std::vector<uint32_t>* ids = start.IsValid() ? start->GetArcPoints() : nullptr;
  std::vector<PointT> points;
  if (ids)
    for (const uint32_t id : *ids) points.push_back(m_job->Get<ODM::DbTechnicalPointC>(id));
  return points;
}
}
