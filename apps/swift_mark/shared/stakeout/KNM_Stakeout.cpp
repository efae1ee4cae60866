#include "stakeout/KNM_Stakeout.h"

#include "app/Helpers.h"
#include "design/Dtm.h"
#include "gtk/model/GTK_Model.h"
#include "gtk/reference/GTK_DesignPointsManager.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "job/Values.h"
#include "map/AppData.h"
#include "model/KNM_Records.h"

namespace KNM {
namespace {
constexpr double LEVEL = std::numbers::pi / 2;

bool HasPlan(const SDI::PositionC& p) { return p.GetNumOfDimensions() >= 2; }
ABL::DoubleValueC HeightOf(const SDI::PositionC& p) {
  return p.GetNumOfDimensions() == 3 ? ABL::DoubleValueC(p.GetOrd3()) : ABL::DoubleValueC();
}
GMP::Point3DC ToPoint(const SDI::PositionC& p) {
  const ABL::DoubleValueC height = HeightOf(p);
  return {p.GetOrd2(), p.GetOrd1(), height.Valid ? height.Value : GMP::NaN()};
}
SDI::PositionC ToPosition(const GMP::Point3DC& p) {
  SDI::PositionC position;
  position.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Grid, SDI::CrsC::GD_Local, SDI::CrsC::HK_Orthometric);
  position.SetCoordinates({p.GetY(), p.GetX(), std::isnan(p.GetZ()) ? SDI::NO_HEIGHT : p.GetZ()});
  return position;
}
double GetDistance(const GMP::Point3DC& a, const GMP::Point3DC& b) {
  return std::hypot(b.GetX() - a.GetX(), b.GetY() - a.GetY());
}
ABL::DoubleValueC Plus(const ABL::DoubleValueC& a, double b) {
  return a.Valid ? ABL::DoubleValueC(a.Value + b) : ABL::DoubleValueC();
}
// What a slope gains over a distance. The slope is a zenith angle.
double GetRise(double distance, double slope) {
  const double fall = std::tan(slope);
  return std::abs(slope - LEVEL) < 1e-12 || std::abs(fall) < 1e-12 ? 0 : distance / fall;
}

// There the foot of the measured place on the line is a corner.
bool IsCorner(unsigned type, int referenceType) {
  constexpr unsigned CORNERS =
      GTK::DPT_APB | GTK::DPT_APF | GTK::DPT_BPF | GTK::DPT_BPB | GTK::DPT_BOP_BPF | GTK::DPT_EOP_BPB;
  const bool isArea = referenceType == GMP::GeometryBaseC::GT_Area2D || referenceType == GMP::GeometryBaseC::GT_Area3D;
  return (type & CORNERS) || (type == GTK::DPT_BOP && isArea);
}
}

StakeoutControllerC::StakeoutControllerC(STO::StakeoutControllerC& host, STO::StakeoutModelC& model)
    : m_host(host),
      m_hostModel(model),
      m_results(dynamic_cast<StakeoutModelC&>(model)),
      m_model(*m_results.GetSwiftMarkModel()) {
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  const JobChoiceS choice = m_model.GetStakeDataJob();
  if (job) {
    model.Set("DataJob", StringC(job->GetInfo().GetDatabaseName()));
    model.Set("DataDevice", int(choice.uniqueName.IsEmpty()
                                    ? ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob)
                                    : choice.device));
  }
  model.Set("ManStore", true);  // the page has a line for the id, and the app proposes it
  host.SetManualStakeout(true);
}
StakeoutControllerC::~StakeoutControllerC() { GetSettings().SetEnteredDistanceKindLock(false); }

// ---- beginning

void StakeoutControllerC::InitStakeout() {
  const TYPE_ReferenceType type = m_model.GetReferenceType();
  GetSettings().SetEnteredDistanceKindLock(true);
  if (m_model.GetHeightToUse() == HTU_Terrain) {
    Ptr<GMP::TerrainModelC> terrain;
    ODM::DbDatabaseC* job = m_model.GetDtmJobHelper().GetDatabase();
    if (job && RCL::LoadTerrainModel(*job, terrain)) m_hostModel.SetTerrainModel(terrain);
  }
  if (IsLineReference(type)) {
    const auto* profile = dynamic_cast<GTK::GtkReference3DC*>(m_model.GetReferenceGeometry());
    const int height = m_model.GetHeightToUse();
    if (!profile && height != HTU_User && height != HTU_Terrain) GUI::ShowInfo(Text(I_KNM_LINE_WITHOUT_HEIGHTS));
    m_onDesignPoint.Attach(m_model.GetDesignPointsManager()->GetNewCurrentPointSubject());
  } else if (m_model.GetDesignPointPosition().GetNumOfDimensions() == 2) {
    GUI::ShowInfo(Text(I_KNM_POINT_WITHOUT_HEIGHT));
  }
  m_onDesignPoint.Attach(m_model.GetDesignPointPositionSubject());
  if (m_model.IsDynamicStaking())
    m_hostModel.GetConfigModel()->SetEnableBullsEyeView(STO::Yes);  // the point is always near
  ResetHtSource();
  ComputeStakePosition();
  m_results.GeneratePointId();
  ProposeCode();
}

// The points that are staked, and no others; the filter of the job stays as it is.
void StakeoutControllerC::InitMap() {
  GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl();
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  if (!map || !job) return;
  map->SetUseJobPointFilter(false);
  map->SetPointClasses(GSV::PG_All);
  std::vector<GSV::UniqueObjectIdT> active;
  if (m_model.GetReferenceType() == RFT_PointRange) {
    for (const uint32_t id : m_model.GetPointRange()) active.push_back({job, GSV::OT_Point, id});
  } else if (m_model.GetReferenceType() == RFT_SinglePoint && m_model.GetDesignPointUniqueId()) {
    active.push_back({job, GSV::OT_Point, m_model.GetDesignPointUniqueId()});
  }
  if (!active.empty()) map->SetActiveObjects(active);
}

// ---- design height

TYPE_HeightToUseT StakeoutControllerC::GetHtSource() const { return m_heightSource; }

void StakeoutControllerC::ResetHtSource() {
  const TYPE_HeightToUseT wanted = m_model.GetHeightToUse();
  m_results.SetDesignHeight({});
  if (wanted == HTU_Terrain) {
    m_heightSource = HTU_Terrain;
  } else if (IsLineReference(m_model.GetReferenceType())) {
    const bool hasProfile = dynamic_cast<GTK::GtkReference3DC*>(m_model.GetReferenceGeometry());
    m_heightSource = hasProfile ? wanted : HTU_User;
    if (wanted == HTU_User) m_results.SetDesignHeight(m_model.GetUserHeight());
  } else if (m_model.GetDesignPointPosition().GetNumOfDimensions() < 3) {
    m_heightSource = HTU_User;
  } else {
    const bool isSlope = m_model.GetPointByDirection() && std::abs(m_model.GetSlope() - LEVEL) > 1e-12;
    m_heightSource = isSlope ? HTU_SlopeAlong : HTU_DesignPoint;
  }
}

void StakeoutControllerC::TypeHeight(const ABL::DoubleValueC& height) {
  m_heightSource = HTU_User;
  m_results.SetDesignHeight(height);
  m_model.SetUserHeight(height.Valid ? height.Value : GMP::NaN());
  ComputeStakePosition();
}

bool StakeoutControllerC::GetTerrainHeight(SDI::PositionC place) {
  const bool isInside = m_host.RetrieveDtmLevel(place, false);
  m_terrainHeight = place.GetOrd3();
  if (isInside == m_isOutsideTold) {  // once when he leaves the model
    m_isOutsideTold = !isInside;
    if (!isInside) GUI::ShowInfo(Text(I_KNM_OUTSIDE_TERRAIN));
  }
  return isInside;
}

// Of the line, for the design point at that chainage.
ABL::DoubleValueC StakeoutControllerC::GetLineHeight(double chainage) const {
  const auto* line = dynamic_cast<GTK::GtkReference3DC*>(m_model.GetReferenceGeometry());
  double there = 0, atStart = 0;
  if (!line) return {};
  const bool hasThere = line->GetHeightAtChainage(chainage, there),
             hasStart = line->GetHeightAtChainage(line->GetStartChainage(), atStart);
  switch (m_model.GetHeightToUse()) {
    case HTU_LineAtChainage:
      return hasThere ? ABL::DoubleValueC(there) : ABL::DoubleValueC();
    case HTU_LineStart:
      return hasStart ? ABL::DoubleValueC(atStart) : ABL::DoubleValueC();
    case HTU_SlopeAlong:
      if (!hasStart) return {};
      return atStart + GetRise(chainage - line->GetStartChainage(), m_model.GetSlope());
    case HTU_SlopeAcross:
      if (!hasThere) return {};
      return there + GetRise(std::abs(m_model.GetOffset()), m_model.GetSlope());
    default:
      return {};
  }
}

// ---- stake position

void StakeoutControllerC::TakeStakePosition(SDI::PositionC place, const ABL::DoubleValueC& height) {
  m_results.SetDesignHeight(height);
  if (HasPlan(place)) {
    place.GetCRS().SetHeightKind(SDI::CrsC::HK_Orthometric);
    place.SetCoordinates({place.GetOrd1(), place.GetOrd2(), height.Valid ? height.Value : SDI::NO_HEIGHT});
  }
  m_hostModel.SetStakePos(place);
}

void StakeoutControllerC::ComputeFromDesignPoint() {
  const SDI::PositionC place = m_model.GetDesignPointPosition();
  ABL::DoubleValueC height;
  if (m_heightSource == HTU_Terrain)
    height =
        GetTerrainHeight(place) ? ABL::DoubleValueC(m_terrainHeight + m_model.GetHeightOffset()) : ABL::DoubleValueC();
  else if (m_heightSource == HTU_User)
    height = m_results.GetDesignHeight();
  else
    height = Plus(HeightOf(place), m_model.GetHeightOffset());

  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  const uint32_t id = m_model.GetDesignPointUniqueId();
  const bool isOfJob = job && id && !m_model.GetPointByDirection();
  m_hostModel.SetStakePt(isOfJob ? job->Get<ODM::DbTechnicalPointC>(id) : ODM::DbTechnicalPointRefC(), job);
  m_hostModel.SetStakePtCodeId(m_model.FindPointCode(m_model.GetPointIdDefinition(), true));
  TakeStakePosition(place, height);
}

void StakeoutControllerC::ComputeFromLine() {
  const GTK::GtkDesignPointC point = m_model.GetDesignPointsManager()->GetCurrentPoint();
  m_hostModel.SetStakePt({}, nullptr);
  m_hostModel.SetStakePtCodeId({});
  if (point.m_eType <= GTK::DPT_Invalid) return TakeStakePosition({}, {});
  const SDI::PositionC place = ToPosition(point.m_oGmpPoint);
  // Both corners of an offset line take their height from the joint.
  double chainage = point.m_dChainage;
  if (point.m_poSegment && point.m_eType == GTK::DPT_BPB)
    chainage = point.m_dSegmentStartChainage + point.m_poSegment->GetLength();
  if (point.m_poSegment && point.m_eType == GTK::DPT_BPF) chainage = point.m_dSegmentStartChainage;
  ABL::DoubleValueC height;
  if (m_heightSource == HTU_User)
    height = m_results.GetDesignHeight();
  else if (m_heightSource == HTU_Terrain)
    height =
        GetTerrainHeight(place) ? ABL::DoubleValueC(m_terrainHeight + m_model.GetHeightOffset()) : ABL::DoubleValueC();
  else
    height = Plus(GetLineHeight(chainage), m_model.GetHeightOffset());
  TakeStakePosition(place, height);
  m_model.SetDesignPointPosition(m_hostModel.GetStakePos(), false);
}

void StakeoutControllerC::ComputeStakePosition() {
  if (!IsLineReference(m_model.GetReferenceType())) return ComputeFromDesignPoint();
  if (m_model.GetDesignPointsManager()) ComputeFromLine();
}

bool StakeoutControllerC::HasDesignPlace() const {
  if (HasPlan(m_hostModel.GetStakePos())) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9314, Text(M_KNM_NO_DESIGN_POINT));
  return false;
}

// ---- another design point

void StakeoutControllerC::OnDesignPointChanged(int event, int) {
  if (event != DPE_Changed || m_isBusy) return;
  ResetHtSource();
  ComputeStakePosition();
  m_results.GeneratePointId();
  ProposeCode();
  if (m_host.GetStakeDialog()) m_host.GetStakeDialog()->SetDialogTitle();
  m_host.RecomputeAndRefresh();
}

void StakeoutControllerC::SetDesignChainage(double chainage) {
  GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!points) return;
  m_model.SetChainage(chainage, IM_None);
  points->SetCurrentChainage(chainage);
  m_model.SetChainage(points->GetCurrentPoint().m_dChainage, IM_None);
}
void StakeoutControllerC::SetDesignOffset(double offset) {
  GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!points) return;
  points->UpdateOffset(offset);
  m_model.SetOffset(points->GetOffset());
  ResetHtSource();
  ComputeStakePosition();
  m_host.RecomputeAndRefresh();
}
ABL::DoubleValueC StakeoutControllerC::GetDesignChainage() const {
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  return points && IsLineReference(m_model.GetReferenceType())
             ? ABL::DoubleValueC(points->GetCurrentPoint().m_dChainage)
             : ABL::DoubleValueC();
}
ABL::DoubleValueC StakeoutControllerC::GetDesignOffset() const {
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  return points && IsLineReference(m_model.GetReferenceType()) ? ABL::DoubleValueC(points->GetOffset())
                                                               : ABL::DoubleValueC();
}
bool StakeoutControllerC::IsOffsetOfPoint() const {
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  return points && (points->GetCurrentPoint().m_eType & (GTK::DPT_RP | GTK::DPT_BPF | GTK::DPT_BPB));
}

bool StakeoutControllerC::HasNeighbour(bool previous) const {
  if (m_model.GetReferenceType() == RFT_PointRange) return m_model.IsPointRangeNextAvailable(previous);
  return IsLineReference(m_model.GetReferenceType()) && !m_model.IsDynamicStaking();
}

void StakeoutControllerC::SelectNeighbourPoint(bool previous) {
  if (!HasNeighbour(previous)) return;
  if (m_model.GetReferenceType() == RFT_PointRange) {
    m_model.PointRangeNext(previous);
    return;
  }
  GTK::GtkDesignPointsManagerC& points = *m_model.GetDesignPointsManager();
  const bool wasBeyond = points.GetCurrentPoint().m_eType == GTK::DPT_Extension;
  const GTK::GtkDesignPointC next = previous ? points.GetPreviousPoint(true) : points.GetNextPoint(true);
  m_model.SetChainage(next.m_dChainage, previous ? IM_Previous : IM_Next);
  if (!wasBeyond && next.m_eType == GTK::DPT_Extension) GUI::ShowInfo(Text(M_KNM_BEYOND_LINE));
  const StringC keyPoint = m_model.GetDistanceToKeyPointString();
  if (!keyPoint.IsEmpty()) GUI::ShowInfo(keyPoint);
}

bool StakeoutControllerC::GoToNextPoint() {
  const TYPE_ReferenceType type = m_model.GetReferenceType();
  const TYPE_IncrementModeT step = GetSettings().GetChainageIncrementMode();
  if (type == RFT_SinglePoint) return false;
  if (type == RFT_PointRange) {
    if (!m_model.IsPointRangeNextAvailable(false)) return false;
    return m_model.PointRangeNext(false);
  }
  if (step == IM_None || m_model.IsDynamicStaking())
    m_results.GeneratePointId();
  else
    SelectNeighbourPoint(step == IM_Previous);
  return true;
}

StringC StakeoutControllerC::GetStakeTitle() const {
  constexpr int MAX_TITLE = 19;
  if (!IsLineReference(m_model.GetReferenceType())) {
    const bool isByDirection = m_model.GetPointByDirection();
    StringC title =
        Text(isByDirection ? T_KNM_STAKE_BY_DIRECTION : T_KNM_STAKE) + StringC(L" ") + m_model.GetPointIdDefinition();
    const ODM::DbTechnicalPointRefC point = m_hostModel.GetStakePt();
    if (!isByDirection && point.IsValid() && (point->GetStatus() & ODM::DbTechnicalPointC::TS_Staked))
      title += StringC(L" \u2713");
    return title;
  }
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!points) return Text(T_KNM_STAKE);
  const GTK::GtkDesignPointC& point = points->GetCurrentPoint();
  const StringC kind = m_model.GetDesignPointString(), vertical = m_model.GetDesignPointString(nullptr, true);
  if (m_model.IsDynamicStaking())
    return kind.IsEmpty() ? Text(T_KNM_STAKE_ALONG) : Text(T_KNM_STAKE_ALONG) + StringC(L", ") + kind;
  StringC title = GUI::Value2String(point.m_dChainage, GUI::ComboLineCtrlC::IC_Chainage);
  const StringC word = Text(T_KNM_STAKE);
  if (title.GetLength() + kind.GetLength() + vertical.GetLength() + word.GetLength() <= MAX_TITLE)
    title = word + StringC(L" ") + title;
  for (const StringC& part : {kind, vertical}) {
    if (!part.IsEmpty()) title += StringC(L", ") + part;
  }
  return title;
}

// The code of the point that has the id already, else that of the design point. On a line the last one stays.
void StakeoutControllerC::ProposeCode() {
  if (IsLineReference(m_model.GetReferenceType())) return;
  ABL::SurveyModelDelegatorC& survey = *m_hostModel.GetSurveyModel();
  StringC code = m_model.FindPointCode(survey.GetPointId(), false);
  if (code.IsEmpty()) code = m_model.FindPointCode(m_model.GetPointIdDefinition(), true);
  survey.SetCode(m_model.FindCode(code, false));
  survey.SetCodeText(code);  // the working job may not have it yet
  survey.Notify(ABL::SE_Code);
}

// ---- results

void StakeoutControllerC::BeforeResults() {
  SDI::PositionC here;
  if (!m_model.IsDynamicStaking() || m_host.IsStoring() || !m_host.GetMeasured(here)) return;
  GTK::GtkReferenceGeometryC& line = *m_model.GetReferenceGeometry();
  GTK::GtkDesignPointsManagerC& points = *m_model.GetDesignPointsManager();
  GMP::Point3DC foot;
  double distance = 0, offset = 0;
  if (line.ComputeBasePoint(ToPoint(here), foot, distance, offset) < 0) return;
  m_isBusy = true;  // the new point is taken here
  points.SetDynamicStakingChainage(line.GetStartChainage() + distance);
  m_isBusy = false;
  const GTK::GtkDesignPointC& point = points.GetCurrentPoint();
  if (point.m_eError == GTK::DPE_CurveOffsetRadius) return;  // the last one stays
  const bool isStart = point.m_eType & (GTK::DPT_BOP | GTK::DPT_BOP_BPF);
  m_model.SetChainage(isStart ? line.GetStartChainage() : line.GetStartChainage() + distance, IM_None);
  if (std::exchange(m_lastPointType, unsigned(point.m_eType)) != unsigned(point.m_eType) && m_host.GetStakeDialog())
    m_host.GetStakeDialog()->SetDialogTitle();
  ComputeStakePosition();
}

void StakeoutControllerC::AfterResults() {
  SDI::PositionC here;
  const bool isMeasured = m_host.GetMeasured(here);
  m_model.SetMeasLocalPosition(isMeasured ? here : SDI::PositionC());
  m_results.SetMeasHeight(isMeasured ? HeightOf(here) : ABL::DoubleValueC());
  m_results.ClearLineResults();
  GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!IsLineReference(m_model.GetReferenceType()) || !points) return;
  GMP::Point3DC foot;
  double chainage = 0, offset = 0;
  if (!isMeasured || points->ProjectPointToCurve(ToPoint(here), foot, chainage, offset, 0.01) < 0) return;
  const GTK::GtkDesignPointC& design = points->GetCurrentPoint();
  m_results.SetMeasChainage(chainage);
  m_results.SetMeasOffset(offset);
  m_results.SetDeltaChainage(design.m_dChainage - chainage);
  m_results.SetDeltaOffset(points->GetOffset() - offset);
  m_results.SetDistanceAlongLine(chainage - m_model.GetReferenceGeometry()->GetStartChainage());
  if (m_model.IsDynamicStaking() && IsCorner(design.m_eType, m_model.GetReferenceGeometry()->GetReferenceType()))
    AdjustCornerResults(ToPoint(here));
}

// Beside a corner no foot exists: what counts is the way from the corner.
void StakeoutControllerC::AdjustCornerResults(const GMP::Point3DC& measured) {
  const GTK::GtkDesignPointC& design = m_model.GetDesignPointsManager()->GetCurrentPoint();
  const ABL::DoubleValueC toGo = m_hostModel.GetDelta2D();
  if (!toGo.Valid) return m_results.ClearLineResults();
  if (!QTN_ASSERT(design.m_poSegment)) return;
  const bool isStart = design.m_eType & (GTK::DPT_BOP | GTK::DPT_BOP_BPF | GTK::DPT_BPF | GTK::DPT_APF);
  const GMP::Point3DC& corner = isStart ? *design.m_poSegment->GetFromPoint() : *design.m_poSegment->GetToPoint();
  const double radius = GetDistance(corner, measured);
  const double side = m_results.GetMeasOffset().Valid && m_results.GetMeasOffset().Value > 0 ? 1 : -1;
  const double designOffset = m_model.GetOffset();
  const double designRadius =
      std::abs(designOffset) < 1e-4 ? 0 : std::copysign(GetDistance(corner, design.m_oGmpPoint), designOffset);
  m_results.SetMeasOffset(side * radius);
  m_results.SetMeasChainage(m_model.GetChainage());
  m_results.SetDistanceAlongLine(m_model.GetChainage() - m_model.GetReferenceGeometry()->GetStartChainage());
  m_results.SetDeltaOffset(designRadius - side * radius);
  m_results.SetDeltaChainage(0.0);
}

// ---- store

bool StakeoutControllerC::WriteSettings(const ODM::DbApplicationRefC& app) {
  ACS::DbApplSettingsAccessorC record;
  if (!app.IsValid()) return false;
  if (record.AttachSettings(app, false)) return true;  // each stake-out has one record, written with its first point
  if (!record.AttachSettings(app, true)) return false;
  constexpr int LENGTH = ODM::DbVariantC::U_Length, ANGLE = ODM::DbVariantC::U_Angle;
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  if (job) record.SetText("_CtrlJobName", job->GetJob()->GetName());
  const TYPE_ReferenceType type = m_model.GetReferenceType();
  if (!IsLineReference(type)) {
    record.SetText("_RefType", L"Point");
    return true;
  }
  const GTK::GtkReferenceGeometryC* line = m_model.GetReferenceGeometry();
  if (!QTN_ASSERT(line)) return false;
  record.SetText("_RefType", type == RFT_Line ? L"Line" : type == RFT_Arc ? L"Arc" : L"Stored line");
  record.SetText("_RefID", line->GetName());
  record.SetNumber("_RefChainage", line->GetStartChainage(), LENGTH);
  const Ptr<GMP::SegmentC> first = line->GetSegment(0), last = line->GetSegment(line->GetSegmentCount() - 1);
  if (type == RFT_StoredLine || !first || !last) return true;

  const auto writePoint = [&](const char* prefix, const char* suffix, const GMP::Point3DC& point) {
    const auto key = [&](const char* field) { return std::string(prefix) + field; };
    const auto found =
        job && point.GetID() ? job->Get<ODM::DbTechnicalPointC>(uint32_t(point.GetID())) : ODM::DbTechnicalPointRefC();
    if (found.IsValid()) record.SetText((key("") + suffix).c_str(), found->GetPointId());
    record.SetNumber(key("East").c_str(), point.GetX(), LENGTH);
    record.SetNumber(key("North").c_str(), point.GetY(), LENGTH);
    record.SetNumber(key("OrtHt").c_str(), point.GetZ(), LENGTH);
  };
  const GMP::Point3DC &from = *first->GetFromPoint(), &to = *last->GetToPoint();
  if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(first.Get()); arc && type == RFT_Arc) {
    writePoint("_ArcPt1", "ID", from);
    if (arc->GetMiddlePoint()) writePoint("_ArcPt2", "ID", *arc->GetMiddlePoint());
    writePoint("_ArcPt3", "ID", to);
    record.SetNumber("_ArcRadius", std::abs(arc->GetRadius()), LENGTH);
    record.SetNumber("_ArcLength", arc->GetLength(), LENGTH);
    return true;
  }
  writePoint("_LineStart", "PtID", from);
  record.SetNumber("_LineAzimuth", MAT::SwitchMathSurveyAngle(first->GetStartDirection()), ANGLE);
  if (!to.GetID()) return true;  // it has no end
  writePoint("_LineEnd", "PtID", to);
  record.SetNumber("_LineLength", line->GetLength(), LENGTH);
  record.SetNumber("_LineGrade", LEVEL - std::atan2(to.GetZ() - from.GetZ(), line->GetLength()), ANGLE);
  return true;
}

bool StakeoutControllerC::WriteResult(const ODM::DbPointResultRefC& result, double extraHeight) {
  using RecordT = ACS::DbPointResultAccessorC;
  constexpr int LENGTH = ODM::DbVariantC::U_Length, ANGLE = ODM::DbVariantC::U_Angle;
  const bool isTerrain = m_heightSource == HTU_Terrain, isTyped = m_heightSource == HTU_User;
  const ABL::DoubleValueC difference = Plus(m_hostModel.GetDeltaHt(), extraHeight);

  ABL::StakeResultsModelC staked(result);
  if (!staked.Load()) return false;
  staked.SetDeltaHt(difference);
  staked.SetDesignHeight(Plus(m_results.GetDesignHeight(), extraHeight));
  if (difference.Valid && staked.GetDelta2D().Valid)
    staked.SetDelta3D(std::hypot(staked.GetDelta2D().Value, difference.Value));
  staked.SetHeightOffset(isTyped ? 0 : m_model.GetHeightOffset());
  staked.SetDtmUsed(isTerrain);
  StringC description;
  if (!staked.designCode.IsEmpty() && m_model.FindPointCodeDescription(staked.designCode, description, true))
    staked.designCodeDescription = description;
  if (!staked.Store()) return false;

  RecordT record;
  if (!record.Attach(result, true)) return false;
  const bool isLine = IsLineReference(m_model.GetReferenceType());
  const bool isSloped = std::abs(m_model.GetSlope() - LEVEL) > 1e-12;
  if (difference.Valid) {
    const bool hasOffset = std::abs(m_model.GetHeightOffset()) >= 1e-5;
    const auto pick = [&](TextTokenT plain, TextTokenT withOffset) { return Text(hasOffset ? withOffset : plain); };
    const bool isSlope = m_heightSource == HTU_SlopeAlong || m_heightSource == HTU_SlopeAcross;
    record.SetText("_DesignHgtSource", isTyped     ? Text(P_KNM_USER_HEIGHT)
                                       : isTerrain ? pick(P_KNM_TERRAIN_HEIGHT, P_KNM_TERRAIN_HEIGHT_OFFSET)
                                       : isSlope   ? pick(P_KNM_SLOPE_HEIGHT, P_KNM_SLOPE_HEIGHT_OFFSET)
                                                   : pick(P_KNM_DESIGN_HEIGHT, P_KNM_DESIGN_HEIGHT_OFFSET));
    if (isSlope && isSloped) record.SetNumber("_DesignSlope", LEVEL - m_model.GetSlope(), ANGLE);
  }
  if (!isLine) {
    if (!m_model.GetPointByDirection()) return true;
    record.SetNumber("_ByDirectionAz", m_model.GetPointByDirectionAzimuth(), ANGLE);
    record.SetNumber("_ByDirectionDist", m_model.GetPointByDirectionDistance(), LENGTH);
    return true;
  }

  const GTK::GtkDesignPointsManagerC& points = *m_model.GetDesignPointsManager();
  const GTK::GtkDesignPointC &design = points.GetCurrentPoint(), &base = points.GetBasePoint();
  const auto setValid = [](const ABL::DoubleValueC& value, const auto& set) {
    if (value.Valid) set(value.Value);
  };
  record.SetDesign(RecordT::P_Offset, points.GetOffset());
  record.SetDesign(RecordT::P_Chainage, m_model.IsDynamicStaking() ? m_model.GetChainage() : design.m_dChainage);
  setValid(m_results.GetMeasOffset(), [&](double v) { record.SetStaked(RecordT::P_Offset, v); });
  setValid(m_results.GetMeasChainage(), [&](double v) { record.SetStaked(RecordT::P_Chainage, v); });
  setValid(m_results.GetDistanceAlongLine(), [&](double v) { record.SetNumber("_StakedDistStart", v, LENGTH); });
  setValid(difference, [&](double v) {
    record.SetNumber("_SAO_DeltaHt", v, LENGTH);
    record.SetNumber("_StakedHtOffset", -v, LENGTH);
  });
  const SDI::PositionC &stake = m_hostModel.GetStakePos(), here = m_model.GetMeasLocalPosition();
  record.SetDesign(RecordT::P_Easting, stake.GetOrd2());
  record.SetDesign(RecordT::P_Northing, stake.GetOrd1());
  setValid(Plus(m_results.GetDesignHeight(), extraHeight), [&](double v) { record.SetReferenceHeight(v); });
  if (HasPlan(here)) {
    record.SetStaked(RecordT::P_Easting, here.GetOrd2());
    record.SetStaked(RecordT::P_Northing, here.GetOrd1());
    setValid(HeightOf(here), [&](double v) { record.SetNumber("_SAO_OrthoHeight", v, LENGTH); });
  }
  const ODM::DbTechnicalPointRefC point = result->GetTechnicalPoint();
  if (point.IsValid()) {
    const SDI::PositionC& stored = point->GetPosition();
    const int group = stored.GetInstrumentGroup();
    if (group != SDI::PositionC::IG_Null)
      record.SetText("_SAO_InstrGroup", HostText(group == SDI::PositionC::IG_GPS ? HOST_GNSS : HOST_TotalStation));
    double quality = 0;
    record.SetText("_SAO_Point3DCQ", stored.GetQuality().GetCQ(3, quality)
                                         ? GUI::Value2String(quality, GUI::ComboLineCtrlC::IC_Distance)
                                         : HostText(HOST_Dashes));
  }
  unsigned type = design.m_eType;
  if (m_model.IsDynamicStaking()) {
    if (type & (GTK::DPT_APB | GTK::DPT_APF)) type = GTK::DPT_AnglePoint;
    if (type & (GTK::DPT_BPF | GTK::DPT_BPB | GTK::DPT_BOP_BPF | GTK::DPT_EOP_BPB)) type = 0x1000;
  }
  record.SetDesignPointType(type, false);
  if (design.m_eVerticalType) record.SetDesignPointType(design.m_eVerticalType, true);
  if (base.m_oGmpPoint.HasPlan()) {
    record.SetNumber("_BasePtEast", base.m_oGmpPoint.GetX(), LENGTH);
    record.SetNumber("_BasePtNorth", base.m_oGmpPoint.GetY(), LENGTH);
    double height = 0;
    const auto* profile = dynamic_cast<GTK::GtkReference3DC*>(m_model.GetReferenceGeometry());
    if (profile && profile->GetHeightAtChainage(design.m_dChainage, height))
      record.SetNumber("_BasePtHeight", height, LENGTH);
  }
  record.SetFlag("_LineReversed", false);
  return true;
}

// The survey stores a code that the working job knows; another one is made here.
bool StakeoutControllerC::StoreResult(const ODM::DbPointResultRefC& result, ABL::MeasResultsC& results) {
  if (!result.IsValid()) return false;
  const ABL::SurveyModelDelegatorC& survey = *m_hostModel.GetSurveyModel();
  const bool isStored = ABL::WriteToJob(result->GetDatabase(), [&] {
    if (!WriteSettings(result->GetApplication()) || !WriteResult(result, 0)) return false;
    if (!survey.GetCode().IsValid() && !survey.GetCodeText().IsEmpty() &&
        !m_model.StorePointCode(result->GetTechnicalPoint(), survey.GetCodeText()))
      return false;
    m_model.CreateStakeDescription(result, true);
    return true;
  });
  return isStored && StoreExtraHeights(results);
}

// Further points from the same measurement, each with its own id, code and design height.
bool StakeoutControllerC::StoreExtraHeights(ABL::MeasResultsC& results) {
  const MultipleHeightsT heights = m_model.GetMultipleHeights();
  m_model.SetMultipleHeights({});
  if (std::count_if(heights.begin(), heights.end(), [](const auto& one) { return one.bEnabled; }) < 2) return true;
  ABL::SurveyModelDelegatorC& survey = *m_hostModel.GetSurveyModel();
  const StringC first = survey.GetPointId(), codeText = survey.GetCodeText();
  const ODM::DbCodeDescriptorRefC code = survey.GetCode();
  const uint32_t firstRecord = results.GetTechPointRef().GetUniqueId();
  // The results report an error in a box that waits. Nothing of the place may be open then.
  const auto storePoint = [&results, whole = ABL::TransactionManagerC::Current()] {
    OBS::ObserverC onBox([whole](int, int) {
      if (whole) whole->Abort();
    });
    onBox.Attach(GUI::MessageRaisedSubject());
    return results.Store();
  };
  const auto storeHeight = [&](const TYPE_MultiHeightPoint& height) {
    const ODM::DbPointResultRefC result = results.GetPointResultRef();
    ACS::DbPointResultAccessorC record;
    if (!m_host.STO::StakeoutControllerC::StorePointResults(result) || !WriteResult(result, height.dOffset) ||
        !record.Attach(result, true))
      return false;
    record.SetUniqueId("_MultiCodeRefPt", firstRecord);
    if (!height.strCode.IsEmpty() && !m_model.StorePointCode(results.GetTechPointRef(), height.strCode)) return false;
    m_model.CreateStakeDescription(result, true);
    return true;
  };
  const auto restore = [&] {
    results.SetRepeat(false);
    survey.SetCode(code);
    survey.SetCodeText(codeText);
    survey.SetPointId(first, false);  // when the job refuses the place after all, the next try begins with it
  };
  int count = 1;
  bool isDone = true;
  results.SetRepeat(true);
  survey.SetCode({});
  try {
    for (size_t i = 1; i < heights.size() && isDone; ++i) {
      if (!heights[i].bEnabled) continue;
      m_results.GenerateMultiHeightPointId(first, int(i));
      if (survey.GetPointId().IsEmpty()) break;
      isDone = storePoint() &&
               ABL::WriteToJob(m_model.GetMeasJobHelper().GetDatabase(), [&] { return storeHeight(heights[i]); });
      count += isDone;
    }
  } catch (const ODM::DbErrorC&) {
    restore();
    throw;
  }
  restore();
  if (!isDone) return false;
  GUI::ShowInfo(Text(I_KNM_HEIGHTS_STORED, count));
  return true;
}

// ---- settings and map

void StakeoutControllerC::OnSettings(int event) {
  GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  const ConfigModelC& config = GetSettings();
  if (event == STO::CFG_PointId) m_results.GeneratePointId();
  if (!points || !IsLineReference(m_model.GetReferenceType())) return;
  if (event == CE_ChainageIncrement)
    points->UpdateIncrement(config.GetChainageIncrement(), config.GetUseDifferentChainageIncrementOnCurves(),
                            config.GetCurveSmallRadius(), config.GetChainageIncrementOnCurves());
  if (event == CE_TangentExtension) points->SetUseForwardTangent(config.GetTangentExtensionToUse() == TE_Forward);
}

void StakeoutControllerC::TakeTappedPoint(int id, int type) {
  GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl();
  if (type != GSV::OT_Point || !map) return;
  const GSV::ItemT item = map->GetSelection()->GetItem(GSV::OT_Point, 0);
  const bool isDesign = item.GetDatabase() && item.GetDatabase() == m_model.GetStakeDataJobHelper().GetDatabase() &&
                        item.GetUniqueId() == uint32_t(id);
  if (!isDesign || !m_model.SetDesignPointUniqueId(uint32_t(id))) {
    if (m_host.GetStakeDialog()) m_host.GetStakeDialog()->UpdateMapSelection();
  }
}

void StakeoutControllerC::UpdateLineGraphics() {
  GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl();
  if (!map) return;
  if (!IsLineReference(m_model.GetReferenceType())) return RefreshNavigationLines();
  if (!m_model.GetReferenceGeometry()) return;
  const ConfigModelC& config = GetSettings();
  MAT::StakeCalculatorC& picture = *m_host.GetStakeCalculator();
  const TYPE_DifferencesToCheckT check = config.GetDifferencesToCheckLine();
  const bool isOn = config.GetCheckDifferencesLine();
  picture.SetHeightCheck(isOn && (check == DTC_Height || check == DTC_Both || check == DTC_ChainageOffsetHeight),
                         -config.GetHeightLimitLine(), config.GetHeightLimitLine());
  if (isOn && check >= DTC_ChainageOffset)
    picture.SetPositionCheck(picture.PC_AlongAcross, config.GetChainageLimitLine(), config.GetOffsetLimitLine());
  else
    picture.SetPositionCheck(isOn && check != DTC_Height ? picture.PC_Distance : picture.PC_Off,
                             config.GetPositionLimitLine(), 0);

  const GTK::GtkReferenceGeometryC& line = *m_model.GetReferenceGeometry();
  GMP::Polyline2DC flat;
  GMP::Polyline3DC solid;
  const bool isSolid = dynamic_cast<const GTK::GtkReference3DC*>(&line);
  const bool isDrawn = config.GetNavigateUsingLine() || m_model.IsDynamicStaking();
  GMP::PolycurveC& shape = isSolid ? static_cast<GMP::PolycurveC&>(solid) : flat;
  if (isDrawn && line.FillPolyline(shape) < 0) return;
  for (size_t i = 0; i < m_items.size(); ++i) {
    GSV::AppDataManagerI* drawing = map->GetViewAppDataManager(i == 0 ? GSV::GSV_Plan : GSV::GSV_Navigation);
    if (!drawing) continue;
    if (m_items[i].line) drawing->RemoveAppData(std::exchange(m_items[i].line, 0));
    if (isDrawn) m_items[i].line = drawing->AddGeometry(shape, GSV::LS_Solid, "black", {}, GSV::ADF_NotInExtents);
  }
  RefreshNavigationLines();
}

void StakeoutControllerC::DrawLine(GSV::AppDataManagerI* drawing, int& item, const GMP::Point3DC& from,
                                   const GMP::Point3DC& to, GSV::LineStyleT style, unsigned flags) {
  const bool isThere = from.HasPlan() && to.HasPlan();
  if (!isThere) {
    if (item > 0) drawing->RemoveAppData(item);
    item = 0;
    return;
  }
  const GSV::CoordPntVecT ends(from, to);
  if (item <= 0 || !drawing->UpdateAppData(item, ends)) item = drawing->AddLine(ends, style, "black", flags);
}

// From the foot on the line to the user, the extension that he stands beside, and the way of a direction.
void StakeoutControllerC::RefreshNavigationLines() {
  GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl();
  if (!map) return;
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  const bool isLine = IsLineReference(m_model.GetReferenceType()) && points &&
                      (GetSettings().GetNavigateUsingLine() || m_model.IsDynamicStaking());
  const SDI::PositionC here = m_model.GetMeasLocalPosition();
  GMP::Point3DC from, to, begin, end, known, there;
  if (isLine && HasPlan(here)) {
    from = points->GetBasePoint().m_oGmpPoint;
    to = ToPoint(here);
    GMP::LineC extension;
    if (points->GetBasePointExtension(extension) && extension.GetFromPoint() && extension.GetToPoint()) {
      begin = *extension.GetFromPoint();
      end = *extension.GetToPoint();
    }
  }
  if (!IsLineReference(m_model.GetReferenceType()) && m_model.GetPointByDirection()) {
    known = ToPoint(m_model.GetChosenPointPosition());
    there = ToPoint(m_model.GetDesignPointPosition());
  }
  for (size_t i = 0; i < m_items.size(); ++i) {
    GSV::AppDataManagerI* drawing = map->GetViewAppDataManager(i == 0 ? GSV::GSV_Plan : GSV::GSV_Navigation);
    if (!drawing) continue;
    DrawLine(drawing, m_items[i].way, from, to, GSV::LS_Dash, GSV::ADF_NotInExtents);
    DrawLine(drawing, m_items[i].extension, begin, end, GSV::LS_Dot, GSV::ADF_NotInExtents);
    DrawLine(drawing, m_items[i].direction, known, there, GSV::LS_Dot, GSV::ADF_None);
  }
}

// ---- page of the measured place

MeasuredOffsetPageDialogC::MeasuredOffsetPageDialogC(STO::StakeoutModelC& model, std::function<SightT()> sight)
    : m_model(model), m_sight(std::move(sight)) {
  using LineT = GUI::ComboLineCtrlC;
  const bool isLine = IsLineReference(GetModel()->GetReferenceType());
  const std::pair<int, TextTokenT> lines[] = {
      {LineT::IC_Azimuth, P_KNM_DIRECTION_TO_POINT}, {LineT::IC_Distance, P_KNM_DISTANCE_TO_POINT},
      {LineT::IC_Chainage, P_KNM_STAKED_CHAINAGE},   {LineT::IC_Distance, P_KNM_STAKED_OFFSET},
      {LineT::IC_AngleHz, P_KNM_ANGLE_TO_DESIGN},    {LineT::IC_Distance, P_KNM_DISTANCE_FROM_INSTRUMENT}};
  for (const auto& [kind, caption] : lines) {
    if (m_lines.size() == 2 && !isLine) break;
    m_lines.push_back(GUI::AddOutput(*this, kind, Text(caption)));
  }
  Group(m_lines.front(), m_lines.back());
}

void MeasuredOffsetPageDialogC::RefreshControls() {
  const auto& own = dynamic_cast<const StakeoutModelC&>(m_model);
  const SightT sight = m_sight();
  const ABL::DoubleValueC values[] = {m_model.GetAzimuth(), m_model.GetDelta2D(), own.GetMeasChainage(),
                                      own.GetMeasOffset(),  sight.first,          sight.second};
  for (size_t i = 0; i < m_lines.size(); ++i) {
    m_lines[i]->GetValueInputCtrl()->SetValue(values[i].Valid ? values[i].Value : GMP::NaN());
    if (i >= 4) m_lines[i]->SetHidden(!values[i].Valid);  // a receiver has no sight
  }
  StandardDialogC::RefreshControls();
}
}
