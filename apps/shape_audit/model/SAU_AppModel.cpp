#include "model/SAU_AppModel.h"

#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "brannlib/files/IO_Files.h"
#include "sections/SAU_Section.h"

namespace SAU {
namespace {
constexpr auto FLAG = BSS::ValueTypesS::VT_Boolean, REAL = BSS::ValueTypesS::VT_Real,
               COUNT = BSS::ValueTypesS::VT_ULong, TEXT = BSS::ValueTypesS::VT_WString,
               SMALL = BSS::ValueTypesS::VT_UChar;
constexpr struct {
  int first, last;
  BSS::ValueTypesS::ValueTypeT type;
} ITEMS[] = {{MI_ReferenceSource, MI_PointCloudSource, SMALL},
             {MI_PrimitivePoint1, MI_PrimitivePoint3, COUNT},
             {MI_PrimitiveRadius, MI_PrimitiveRadius, REAL},
             {MI_ImpFileType, MI_ImpDevice, COUNT},
             {MI_ImpFile, MI_ImpFile, TEXT},
             {MI_ImpPtsFileType, MI_ImpPtsDevice, COUNT},
             {MI_ImpPtsFile, MI_ImpPtsFile, TEXT},
             {MI_UseDesign, MI_UseDesign, FLAG},
             {MI_DesignType, MI_DesignType, COUNT},
             {MI_DesignLayerName, MI_DesignDtmLayerName, TEXT},
             {MI_DesignProjectionType, MI_DesignProjectionType, COUNT},
             {MI_Reference, MI_Reference, SMALL},
             {MI_ReferenceName, MI_ReferenceName, TEXT},
             {MI_ReferenceTotalPoints, MI_ReferenceTotalTriangles, COUNT},
             {MI_UseProjectionOffset, MI_UseProjectionOffset, FLAG},
             {MI_ProjectionOffset, MI_ProjectionOffset, REAL},
             {MI_ReferenceRoadLayerId, MI_ReferenceRoadLayerId, COUNT},
             {MI_ComparedName, MI_ComparedName, TEXT},
             {MI_ComparedTotalPoints, MI_ExcludedPointCount, COUNT},
             {MI_MinimumError, MI_MaximumChainage, REAL},
             {MI_PointName, MI_PointName, TEXT},
             {MI_DistDiff, MI_OffsetVt, REAL},
             {MI_IfcName, MI_Stylesheet, TEXT},
             {MI_ReportDevice, MI_ReportFolder, COUNT},
             {MI_ReportFilename, MI_ReportFilename, TEXT},
             {MI_DesignChainageStart, MI_DesignChainageEnd, REAL}};

void SetReal(GUI::GModelC& model, int item, double value) {
  if (std::isnan(value))
    model.SetItemEmpty(item);
  else
    model.SetItemVal(item, value);
}
}

void SetPointItems(GUI::GModelC& model, const Point& point, const ProjectionData& data) {
  const Point foot = data.GetFoot();
  const std::pair<int, double> values[] = {{MI_DistDiff, data[ProjectionData::S_Distance]},
                                           {MI_Easting, point.x},
                                           {MI_Northing, point.y},
                                           {MI_Height, point.z},
                                           {MI_ProjectedEasting, foot.x},
                                           {MI_ProjectedNorthing, foot.y},
                                           {MI_ProjectedHeight, foot.z},
                                           {MI_DistAlongLine, data[ProjectionData::S_DistAlongLine]},
                                           {MI_DistA, data[ProjectionData::S_DistA]},
                                           {MI_DistB, data[ProjectionData::S_DistB]},
                                           {MI_DistC, data[ProjectionData::S_DistC]},
                                           {MI_Chainage, data[ProjectionData::S_Chainage]},
                                           {MI_OffsetHz, data[ProjectionData::S_OffsetHz]},
                                           {MI_OffsetVt, data[ProjectionData::S_OffsetVt]}};
  for (const auto& [item, value] : values) SetReal(model, item, value);
}

AppModel::AppModel() {
  QTN_ASSERT(m_job.Open(ABL::JobHelperC::JUT_MeasJob));
  for (const auto& items : ITEMS) {
    for (int item = items.first; item <= items.last; ++item) QTN_ASSERT(AddItem(item, items.type));
  }
  const auto device = unsigned(ABL::AppSystemInfoC::GetDefaultDevice());
  constexpr unsigned metre = 0, verticalProjection = 1;
  SetItemVal(MI_ReferenceSource, RS_Undefined);
  SetItemVal(MI_PointCloudSource, PCS_Scan);
  SetItemVal(MI_PrimitiveRadius, 1.0);
  SetItemVal(MI_ImpFileType, RS_FromDxf);
  SetItemVal(MI_ImpDataType, RS_FromDxf3DFace);
  SetItemVal(MI_ImpPtsFileType, RS_FromDxf);
  SetItemVal(MI_ImpPtsDataType, RS_FromPts);
  for (const int item : {MI_ImpUnits, MI_ImpPtsUnits}) SetItemVal(item, metre);
  for (const int item : {MI_ImpDevice, MI_ImpPtsDevice, MI_ReportDevice}) SetItemVal(item, device);
  SetItemVal(MI_UseDesign, true);
  SetItemVal(MI_DesignType, 0);
  SetItemVal(MI_DesignProjectionType, verticalProjection);
  SetItemVal(MI_UseProjectionOffset, false);
  SetItemVal(MI_ProjectionOffset, 0.05);
  SetItemVal(MI_ReportFolder, IO::Utils::F_Data);
  const StringC report = m_job.GetJobName() + L".xml";
  SetItemVal(MI_ReportFilename,
             !m_job.GetJobName().IsEmpty() && IO::Path::IsValidFileName(report) ? report : StringC(L"Filename.xml"));
}
AppModel::~AppModel() { QTN_ASSERT(!m_sections); }

const ABL::JobHelperC& AppModel::GetJob() const { return m_job; }
AppConfigModel* AppModel::GetConfigModel() const { return m_config.Get(); }

void AppModel::SetCount(int item, size_t count) {
  if (count == 0)
    SetItemEmpty(item);
  else
    SetItemVal(item, uint32_t(count));
}

// --- reference

std::shared_ptr<ReferenceI> AppModel::GetReference() const { return m_reference; }
void AppModel::SetReference(std::shared_ptr<ReferenceI> reference, const StringC& name, ReferenceSourceT source) {
  m_reference = std::move(reference);
  if (m_reference && m_reference->GetAlignment()) m_alignment.Reset();  // it counts along its own
  ClearDeviations();
  ClearChosenPoint();
  SetCount(MI_ReferenceTotalPoints, m_reference ? m_reference->GetPointCount() : 0);
  SetItemEmpty(MI_ReferenceRoadLayerId);
  SetCount(MI_ReferenceTotalTriangles, m_reference ? m_reference->GetTriangleCount() : 0);
  SetItemVal(MI_ReferenceSource, source);
  SetItemVal(MI_ReferenceName, name);
  SetCount(MI_Reference, m_reference ? 1 : 0);
}
Ptr<RCL::StringlineC> AppModel::GetAlignment() const { return m_alignment; }
void AppModel::SetAlignment(Ptr<RCL::StringlineC> line) {
  if (m_alignment != line) ClearDeviations();
  if (ODM::DbDatabaseC* job = line ? line->GetDatabase() : nullptr) m_alignmentJob = StringC(job->GetJob()->GetName());
  m_alignment = std::move(line);
}

// --- points

void AppModel::SetComparedCloud(VectorPointCloud cloud, const StringC& name, PointCloudSourceT source) {
  m_clouds = {std::move(cloud), {}};
  SetItemVal(MI_PointCloudSource, source);
  SetItemVal(MI_ComparedName, name);
  UpdateCounts();
}
void AppModel::AddSurveyPoint(ODM::KeptPointC point) {
  const auto place = FindPlace(point);
  if (!place) return;
  VectorPointCloud& survey = m_clouds[CL_Survey];
  if (!survey.IsCalculated()) survey.PrepareScalars(GetScalars());
  survey.AddPoint(*place, point);
  survey.SetProjection(survey.GetPointCount() - 1, Compare(*place));
  UpdateCounts();
}
bool AppModel::FollowPoints() {
  bool hasChanged = FollowReference();
  hasChanged |= m_sections && m_sections->FollowPoints();
  std::set<uint32_t> counted;
  for (const CloudT cloud : {CL_Survey, CL_Compared})
    hasChanged |= m_clouds[cloud].FollowPoints(counted, std::bind_front(&AppModel::Compare, this));
  if (hasChanged && m_sections) m_sections->Compared.reset();
  UpdateCounts();
  return hasChanged;
}
bool AppModel::FollowReference() {
  if (!m_reference || !m_reference->FollowPoints()) return false;
  SetCount(MI_ReferenceTotalPoints, m_reference->GetPointCount());
  SetCount(MI_ReferenceTotalTriangles, m_reference->GetTriangleCount());
  for (VectorPointCloud& cloud : m_clouds) {
    if (cloud.IsCalculated())
      QTN::ComputeDeviations(*m_reference, cloud.GetPoints(), GetRules(),
                             [&cloud](size_t i, const ProjectionData& data) { cloud.SetProjection(i, data); });
  }
  return true;
}
void AppModel::UpdateCounts() {
  SetCount(MI_ComparedTotalPoints, GetComparedCloud().GetPointCount() + GetSurveyCloud().GetPointCount());
}

// --- deviations

QTN::DeviationRulesS AppModel::GetRules() const {
  QTN::DeviationRulesS rules;
  bool useOffset = false;
  rules.invert = m_config->GetFlag(AppConfigModel::MI_InvertProjectionSign);
  if (GetItemVal(MI_UseProjectionOffset, useOffset) && useOffset) GetItemVal(MI_ProjectionOffset, rules.offset);
  rules.axis = m_alignment;
  rules.low = m_config->GetReal(AppConfigModel::MI_CalcMinDist);
  rules.high = m_config->GetReal(AppConfigModel::MI_CalcMaxDist);
  return rules;
}
ProjectionData AppModel::Compare(const Point& point) const {
  return m_reference ? QTN::ComputeDeviation(*m_reference, point, GetRules()) : ProjectionData();
}
unsigned AppModel::GetScalars() const {
  return (m_reference ? m_reference->GetScalars() : 0) | (m_alignment ? SCALARS_Chainage : 0);
}
bool AppModel::IsCalculated() const { return GetComparedCloud().IsCalculated() || GetSurveyCloud().IsCalculated(); }
void AppModel::ClearDeviations() {
  for (VectorPointCloud& cloud : m_clouds) cloud.PrepareScalars(0);
}
ScalarsT AppModel::GetValues(ProjectionData::ScalarT scalar) const {
  return {GetComparedCloud().GetScalars(scalar), GetSurveyCloud().GetScalars(scalar)};
}
void AppModel::UpdateStatistics() {
  const auto rules = GetRules();
  const Statistics deviations = ComputeStatistics(GetValues(ProjectionData::S_Distance), rules.low, rules.high);
  SetItemVal(MI_CalculatedPointCount, uint32_t(deviations.count));
  SetItemVal(MI_ExcludedPointCount, uint32_t(deviations.excluded));
  SetReal(*this, MI_MinimumError, deviations.minimum);
  SetReal(*this, MI_MaximumError, deviations.maximum);
  SetReal(*this, MI_StdDeviation, deviations.deviation);
  const Statistics chainages = ComputeStatistics(GetValues(ProjectionData::S_Chainage), -HUGE_VAL, HUGE_VAL);
  SetReal(*this, MI_MinimumChainage, chainages.minimum);
  SetReal(*this, MI_MaximumChainage, chainages.maximum);
}

// --- the chosen point

void AppModel::SetChosenPoint(const StringC& name, const Point& point, const ProjectionData& data) {
  SetPointItems(*this, point, data);
  SetReal(*this, MI_Radius, m_reference ? m_reference->GetRadius(data) : GMP::NaN());
  const ReferenceI::ObjectS object = m_reference ? m_reference->GetMember(data).GetObject() : ReferenceI::ObjectS{};
  for (const auto& [item, text] :
       {std::pair<int, StringC>(MI_PointName, name), {MI_IfcName, object.name}, {MI_IfcClass, object.className}}) {
    if (text.IsEmpty())
      SetItemEmpty(item);
    else
      SetItemVal(item, text);
  }
}
void AppModel::ClearChosenPoint() {
  for (int item = MI_PointName; item <= MI_IfcClass; ++item) SetItemEmpty(item);
}

SectionsModel* AppModel::GetSectionsModel() const { return m_sections; }
void AppModel::SetSectionsModel(SectionsModel* sections) { m_sections = sections; }
}
