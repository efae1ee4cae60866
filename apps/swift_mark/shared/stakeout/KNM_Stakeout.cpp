#include "stakeout/KNM_Stakeout.h"

#include "app/Helpers.h"
#include "design/Dtm.h"
#include "design/Stringline.h"
#include "gtk/model/GTK_Model.h"
#include "gtk/reference/GTK_DesignPointsManager.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "job/Values.h"
#include "model/KNM_Records.h"
#include "screens/Marks.h"
#include "stakeout/KNM_StakeSettings.h"

namespace KNM {
namespace {
bool HasPlan(const SDI::PositionC& p) { return p.GetNumOfDimensions() >= 2; }
ABL::DoubleValueC HeightOf(const SDI::PositionC& p) {
  return p.GetNumOfDimensions() == 3 ? ABL::DoubleValueC(p.GetOrd3()) : ABL::DoubleValueC();
}
ABL::DoubleValueC Plus(const ABL::DoubleValueC& a, double b) {
  return a.Valid ? ABL::DoubleValueC(a.Value + b) : ABL::DoubleValueC();
}

// A kerb has the station of its road where it begins; in a bend it is longer or shorter than the axis.
bool LiesBesideAxis(const ODM::DbFeatureRefC& line) {
  std::set<uint32_t> layers;
  for (const auto& member : line->GetLayerMemberships().Select()) {
    if (member->GetRole() & ODM::DbLayerMemberC::LR_Centreline) return false;
    layers.insert(member->GetLayer().GetUniqueId());
  }
  for (const auto& member : ODM::DbLayerMemberExtentC(*line->GetDatabase()).Select())
    if ((member->GetRole() & ODM::DbLayerMemberC::LR_Centreline) && layers.contains(member->GetLayer().GetUniqueId()))
      return true;
  return false;
}

// Where on the line a point belongs. Corners of an offset line have the height of their joint.
double GetPlaceOnLine(const GTK::GtkDesignPointC& point) {
  if (point.m_eType & (GTK::DPT_BPB | GTK::DPT_EOP_BPB))
    return point.m_dSegmentStartChainage + point.m_poSegment->GetLength();
  return point.m_eType & (GTK::DPT_BPF | GTK::DPT_BOP_BPF) ? point.m_dSegmentStartChainage : point.m_dChainage;
}

// A drawing in plan, or an axis without its profile, came in as a line that could have them.
bool HasHeights(const GTK::GtkReferenceGeometryC* line) {
  const auto* solid = dynamic_cast<const GTK::GtkReference3DC*>(line);
  return solid && !solid->GetVerticalAlignment()->IsEmpty();
}

// There the foot of the measured place on the line is a corner.
bool IsCorner(unsigned type, int referenceType) {
  constexpr unsigned CORNERS =
      GTK::DPT_APB | GTK::DPT_APF | GTK::DPT_BPF | GTK::DPT_BPB | GTK::DPT_BOP_BPF | GTK::DPT_EOP_BPB;
  const bool isArea = referenceType == GMP::GeometryBaseC::GT_Area2D || referenceType == GMP::GeometryBaseC::GT_Area3D;
  return (type & CORNERS) || (type == GTK::DPT_BOP && isArea);
}

bool IsSlope(TYPE_HeightToUseT source) { return source == HTU_SlopeAlong || source == HTU_SlopeAcross; }
}

StakeoutControllerC::StakeoutControllerC(STO::StakeoutControllerC& host, STO::StakeoutModelC& model)
    : m_host(host),
      m_hostModel(model),
      m_results(dynamic_cast<StakeoutModelC&>(model)),
      m_model(*m_results.GetSwiftMarkModel()),
      m_picture(m_model, model),
      m_onOutside([](int, int) { GUI::ShowInfo(Text(I_KNM_OUTSIDE_TERRAIN)); }) {
  m_onOutside.Attach(m_outside.GetSubject());
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  const JobChoiceS choice = m_model.GetStakeDataJob();
  if (job) {
    model.Set("DataJob", StringC::FromUtf8(job->GetInfo().GetDatabaseName()));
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
  m_model.RememberDefinition();
  if (m_model.GetHeightToUse() == HTU_Terrain) {
    Ptr<GMP::TerrainModelC> terrain;
    ODM::DbDatabaseC* job = m_model.GetDtmJobHelper().GetDatabase();
    if (job && RCL::LoadTerrainModel(*job, terrain)) m_hostModel.SetTerrainModel(terrain);
    ABL::TellOtherSystemOf(job);
  }
  if (IsLineReference(type)) {
    const int height = m_model.GetHeightToUse();
    SetCode(m_model.GetLastCode());
    if (!m_model.IsDynamicStaking()) ShowPlaceOnLine(false);
    if (!HasHeights(m_model.GetReferenceGeometry()) && height != HTU_User && height != HTU_Terrain)
      GUI::ShowInfo(Text(I_KNM_LINE_WITHOUT_HEIGHTS));
    RCL::ChainageDataS chainage;
    const ODM::DbFeatureRefC line = m_model.GetGtkModel()->GetReferenceLine();
    if (line.IsValid()) ABL::TellOtherSystemOf(line->GetDatabase());  // perhaps a control job
    if (line.IsValid() && RCL::LoadChainageData(line, chainage) && !chainage.equations.empty())
      GUI::ShowInfo(Text(I_KNM_WITHOUT_EQUATIONS));
    if (line.IsValid() && LiesBesideAxis(line)) GUI::ShowInfo(Text(I_KNM_OWN_CHAINAGES));
    m_onDesignPoint.Attach(m_model.GetDesignPointsManager()->GetNewCurrentPointSubject());
  } else {
    ShowLackOfPoint();
  }
  m_onDesignPoint.Attach(m_model.GetDesignPointPositionSubject());
  if (m_model.IsDynamicStaking())
    m_hostModel.GetConfigModel()->SetEnableBullsEyeView(STO::Yes);  // the point is always near
  TakeNewDesignPoint();
}

void StakeoutControllerC::TakeNewDesignPoint() {
  ResetHtSource();
  ComputeStakePosition();
  m_results.GeneratePointId();
  ProposeCode();
}

// The points that are staked, and no others, on the terrain that has their heights; the filter of the job stays as it
// is.
void StakeoutControllerC::InitMap() {
  GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl();
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  if (!map || !job) return;
  if (m_model.GetHeightToUse() == HTU_Terrain)
    map->SetJobs({m_model.GetDtmJobHelper().GetDatabase(), job, m_model.GetMeasJobHelper().GetDatabase()});
  map->SetUseJobPointFilter(false);
  map->SetPointClasses(GSV::PG_All);
  ShowDesignPoints();
}
void StakeoutControllerC::ShowDesignPoints() {
  GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl();
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  if (!map || !job) return;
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
StringC StakeoutControllerC::GetHtSourceText() const {
  const bool hasOffset = std::abs(m_model.GetHeightOffset()) >= 1e-5;
  const auto pick = [&](TextTokenT plain, TextTokenT withOffset) { return Text(hasOffset ? withOffset : plain); };
  if (m_heightSource == HTU_User) return Text(P_KNM_USER_HEIGHT);
  if (m_heightSource == HTU_Terrain) return pick(P_KNM_TERRAIN_HEIGHT, P_KNM_TERRAIN_HEIGHT_OFFSET);
  return IsSlope(m_heightSource) ? pick(P_KNM_SLOPE_HEIGHT, P_KNM_SLOPE_HEIGHT_OFFSET)
                                 : pick(P_KNM_DESIGN_HEIGHT, P_KNM_DESIGN_HEIGHT_OFFSET);
}

void StakeoutControllerC::ResetHtSource() {
  const TYPE_HeightToUseT wanted = m_model.GetHeightToUse();
  const ABL::DoubleValueC former = m_results.GetDesignHeight();
  const bool wasTyped = m_heightSource == HTU_User;
  m_results.SetDesignHeight({});
  if (wanted == HTU_Terrain) {
    m_heightSource = HTU_Terrain;
  } else if (IsLineReference(m_model.GetReferenceType())) {
    const bool hasProfile = HasHeights(m_model.GetReferenceGeometry());
    m_heightSource = hasProfile ? wanted : HTU_User;
    if (!hasProfile && wasTyped) m_results.SetDesignHeight(former);  // for a peg, it holds for the line
    if (wanted == HTU_User) m_results.SetDesignHeight(m_model.GetUserHeight());
  } else if (m_model.GetDesignPointPosition().GetNumOfDimensions() < 3) {
    m_heightSource = HTU_User;
  } else {
    m_heightSource = m_model.GetPointByDirection() && !m_model.IsLevel() ? HTU_SlopeAlong : HTU_DesignPoint;
  }
}

void StakeoutControllerC::TypeHeight(const ABL::DoubleValueC& height) {
  const ABL::DoubleValueC now = m_results.GetDesignHeight();
  if (height.Valid == now.Valid && (!now.Valid || height.Value == now.Value)) return;  // only looked at
  m_heightSource = HTU_User;
  m_results.SetDesignHeight(height);
  m_model.SetUserHeight(height.Valid ? height.Value : GMP::NaN());
  ComputeStakePosition();
}

ABL::DoubleValueC StakeoutControllerC::GetTerrainHeight(SDI::PositionC place) {
  const bool isInside = m_host.RetrieveDtmLevel(place, false);
  WarnOutsideTerrain(!isInside);
  return isInside ? HeightOf(place) : ABL::DoubleValueC();
}

void StakeoutControllerC::WarnOutsideTerrain(bool on) {
  constexpr int againMs = 20000;
  if (on == m_outside.IsRunning()) return;
  if (!on) return m_outside.Stop();
  GUI::ShowInfo(Text(I_KNM_OUTSIDE_TERRAIN));
  m_outside.Start(againMs);
}

// Of the line, for the design point at that chainage.
ABL::DoubleValueC StakeoutControllerC::GetLineHeight(double chainage) const {
  const auto* line = dynamic_cast<GTK::GtkReference3DC*>(m_model.GetReferenceGeometry());
  if (!line) return {};
  const auto getHeight = [line](double at) {
    double height = 0;
    return line->GetHeightAtChainage(at, height) ? ABL::DoubleValueC(height) : ABL::DoubleValueC();
  };
  const double start = line->GetStartChainage();
  switch (m_model.GetHeightToUse()) {
    case HTU_LineAtChainage:
      return getHeight(chainage);
    case HTU_LineStart:
      return getHeight(start);
    case HTU_SlopeAlong:
      return Plus(getHeight(start), m_model.GetRise(chainage - start));
    case HTU_SlopeAcross:
      return Plus(getHeight(chainage), m_model.GetRise(std::abs(m_model.GetOffset())));
    default:
      return {};
  }
}

// ---- stake position

// The offset counts for every height but a typed one.
ABL::DoubleValueC StakeoutControllerC::ChooseHeight(const SDI::PositionC& place, const ABL::DoubleValueC& ofDesign) {
  if (m_heightSource == HTU_User) return m_results.GetDesignHeight();
  return Plus(m_heightSource == HTU_Terrain ? GetTerrainHeight(place) : ofDesign, m_model.GetHeightOffset());
}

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
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  const uint32_t id = m_model.GetDesignPointUniqueId();
  const bool isOfJob = job && id && !m_model.GetPointByDirection();
  m_hostModel.SetStakePt(isOfJob ? job->Get<ODM::DbTechnicalPointC>(id) : ODM::DbTechnicalPointRefC(), job);
  m_hostModel.SetStakePtCodeId(m_model.FindPointCode(m_model.GetPointIdDefinition(), true));
  TakeStakePosition(place, ChooseHeight(place, HeightOf(place)));
}

void StakeoutControllerC::ComputeFromLine() {
  const GTK::GtkDesignPointC point = m_model.GetDesignPointsManager()->GetCurrentPoint();
  m_hostModel.SetStakePt({}, nullptr);
  m_hostModel.SetStakePtCodeId({});
  if (point.m_eType <= GTK::DPT_Invalid) return TakeStakePosition({}, {});
  const SDI::PositionC place = GMP::ToPosition(point.m_oGmpPoint);
  TakeStakePosition(place, ChooseHeight(place, GetLineHeight(GetPlaceOnLine(point))));
  m_model.SetDesignPointPosition(m_hostModel.GetStakePos(), false);
}

void StakeoutControllerC::ComputeStakePosition() {
  if (m_heightSource != HTU_Terrain) WarnOutsideTerrain(false);
  if (!IsLineReference(m_model.GetReferenceType())) return ComputeFromDesignPoint();
  if (m_model.GetDesignPointsManager()) ComputeFromLine();
}

void StakeoutControllerC::FollowDesignPoint() {
  m_model.FindTypedPoints();
  m_model.FollowNames();
  ShowDesignPoints();  // one that was typed anew is another one for the map
  const StringC formerCode = m_hostModel.GetStakePtCodeId();
  const bool isMoved = m_model.FollowDefinition(), isLine = IsLineReference(m_model.GetReferenceType());
  if (isLine ? !isMoved : !TakeDesignPointAgain(isMoved)) {
    if (!isLine) m_host.GetStakeDialog()->SetDialogTitle();  // its peg may be gone
    return;
  }
  if (isLine) m_onDesignPoint.Attach(m_model.GetDesignPointsManager()->GetNewCurrentPointSubject());
  if (m_heightSource != HTU_User || !m_results.GetDesignHeight().Valid) ResetHtSource();  // it may have one only now
  ComputeStakePosition();
  if (m_hostModel.GetSurveyModel()->GetCodeText() == formerCode) ProposeCode();  // else another one was chosen
  m_lastPointType = GTK::DPT_Undefined;  // while the point follows the user, the title comes with the results
  m_host.GetStakeDialog()->SetDialogTitle();
  m_host.RecomputeAndRefresh();
}

// False: neither the point nor the direction from it has changed.
bool StakeoutControllerC::TakeDesignPointAgain(bool hasNewDirection) {
  ODM::DbDatabaseC* job = m_model.GetStakeDataJobHelper().GetDatabase();
  const uint32_t id = m_model.GetDesignPointUniqueId();
  const auto point = job ? job->Get<ODM::DbTechnicalPointC>(id) : ODM::DbTechnicalPointRefC();
  SDI::PositionC place;
  if (!point.IsValid() || !GTK::GtkModelC::TransformToLocalGrid(point, place, false)) return false;
  const bool isSame = place == m_model.GetChosenPointPosition() &&
                      point->GetPointId() == m_model.GetPointIdDefinition() &&
                      m_model.FindPointCode(point->GetPointId(), true) == m_hostModel.GetStakePtCodeId();
  if (isSame && !hasNewDirection) return false;
  m_onDesignPoint.Enable(false);  // the same point: id, code and a typed height stay
  const bool isTaken = m_model.SetDesignPointUniqueId(id);
  m_onDesignPoint.Enable(true);
  return isTaken;
}

bool StakeoutControllerC::HasDesignPlace() const {
  if (HasPlan(m_hostModel.GetStakePos())) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9314, Text(M_KNM_NO_DESIGN_POINT));
  return false;
}

// ---- another design point

void StakeoutControllerC::OnDesignPointChanged(int event, int) {
  if (event != DPE_Changed) return;
  TakeNewDesignPoint();
  m_host.GetStakeDialog()->SetDialogTitle();
  m_host.RecomputeAndRefresh();
  OnNewDesignPoint();
  if (m_model.GetReferenceType() == RFT_PointRange) ShowLackOfPoint();
}

void StakeoutControllerC::ShowLackOfPoint() const {
  const auto dimensions = m_model.GetDesignPointPosition().GetNumOfDimensions();
  if (dimensions == 2 && m_model.GetHeightToUse() != HTU_Terrain) GUI::ShowInfo(Text(I_KNM_POINT_WITHOUT_HEIGHT));
  if (dimensions < 2) GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 9327, Text(M_KNM_POINT_WITHOUT_PLACE));
}

void StakeoutControllerC::SetDesignChainage(double chainage) {
  GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!points) return;
  m_model.SetChainage(chainage, IM_None);
  points->SetCurrentChainage(chainage);
  m_model.SetChainage(GetPlaceOnLine(points->GetCurrentPoint()), IM_None);
  ShowPlaceOnLine(false);
}
void StakeoutControllerC::SetDesignOffset(double offset) {
  GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!points) return;
  points->UpdateOffset(offset);
  m_model.SetOffset(offset);
  ResetHtSource();
  ComputeStakePosition();
  m_host.RecomputeAndRefresh();
}
ABL::DoubleValueC StakeoutControllerC::GetDesignChainage() const {
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!points) return {};
  const GTK::GtkDesignPointC& point = points->GetCurrentPoint();
  return m_model.IsDynamicStaking() ? GetPlaceOnLine(point) : point.m_dChainage;
}
ABL::DoubleValueC StakeoutControllerC::GetDesignOffset() const {
  return m_model.GetDesignPointsManager() ? ABL::DoubleValueC(m_model.GetPointOffset()) : ABL::DoubleValueC();
}
bool StakeoutControllerC::IsOffsetOfPoint() const {
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  return points && !m_model.IsDynamicStaking() &&
         (points->GetCurrentPoint().m_eType & (GTK::DPT_RP | GTK::DPT_BPF | GTK::DPT_BPB));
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
  m_model.SetChainage(GetPlaceOnLine(next), previous ? IM_Previous : IM_Next);
  ShowPlaceOnLine(wasBeyond);
}

// What the title does not say. The message line holds one thing at a time.
void StakeoutControllerC::ShowPlaceOnLine(bool wasBeyond) {
  const bool isBeyond = m_model.GetDesignPointsManager()->GetCurrentPoint().m_eType == GTK::DPT_Extension;
  if (isBeyond && !wasBeyond) return GUI::ShowInfo(Text(M_KNM_BEYOND_LINE));
  const StringC keyPoint = m_model.GetDistanceToKeyPointString();
  if (!keyPoint.IsEmpty()) GUI::ShowInfo(keyPoint);
}

bool StakeoutControllerC::GoToNextPoint() {
  const TYPE_ReferenceType type = m_model.GetReferenceType();
  const TYPE_IncrementModeT step = GetSettings().GetChainageIncrementMode();
  if (type == RFT_SinglePoint) return false;
  if (type == RFT_PointRange) {
    if (m_model.IsPointRangeNextAvailable(false)) return m_model.PointRangeNext(false);
    m_model.ClearPointRange();  // it is done, and begins anew the next time
    return false;
  }
  if (step == IM_None || m_model.IsDynamicStaking())
    m_results.GeneratePointId();
  else
    SelectNeighbourPoint(step == IM_Previous);
  return true;
}

StringC StakeoutControllerC::GetStakeTitle() const {
  return IsLineReference(m_model.GetReferenceType()) ? GetLineTitle() : GetPointTitle();
}

StringC StakeoutControllerC::GetPointTitle() const {
  const bool isByDirection = m_model.GetPointByDirection();
  const StringC title =
      Text(isByDirection ? T_KNM_STAKE_BY_DIRECTION : T_KNM_STAKE) + StringC(L" ") + m_model.GetPointIdDefinition();
  const ODM::DbTechnicalPointRefC point = m_hostModel.GetStakePt();
  const bool isStaked = !isByDirection && point.IsValid() && (point->GetStatus() & ODM::DbTechnicalPointC::TS_Staked);
  return isStaked ? title + StringC(L" \u2713") : title;
}

StringC StakeoutControllerC::GetLineTitle() const {
  constexpr int MAX_TITLE = 19;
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
  const StringC code = m_model.FindPointCode(m_hostModel.GetSurveyModel()->GetPointId(), false);
  SetCode(code.IsEmpty() ? m_model.FindPointCode(m_model.GetPointIdDefinition(), true) : code);
}
void StakeoutControllerC::TakeQuickCode() {
  ABL::SurveyModelDelegatorC& survey = *m_hostModel.GetSurveyModel();
  const ODM::DbCodeDescriptorRefC code = survey.GetQuickCode();
  if (!code.IsValid()) return;
  survey.SetQuickCode({});
  SetCode(code->GetName());
}
void StakeoutControllerC::SetCode(const StringC& code) {
  ABL::SurveyModelDelegatorC& survey = *m_hostModel.GetSurveyModel();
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
  if (line.ComputeBasePoint(GMP::ToPoint(here), foot, distance, offset) < 0) return;
  m_onDesignPoint.Enable(false);  // the new point is taken here
  points.SetDynamicStakingChainage(line.GetStartChainage() + distance);
  m_onDesignPoint.Enable(true);
  const GTK::GtkDesignPointC& point = points.GetCurrentPoint();
  if (point.m_eError == GTK::DPE_CurveOffsetRadius) return;  // the last one stays
  const bool isStart = point.m_eType & (GTK::DPT_BOP | GTK::DPT_BOP_BPF);
  m_model.SetChainage(isStart ? line.GetStartChainage() : line.GetStartChainage() + distance, IM_None);
  if (std::exchange(m_lastPointType, unsigned(point.m_eType)) != unsigned(point.m_eType))
    m_host.GetStakeDialog()->SetDialogTitle();
  ComputeStakePosition();
}

bool StakeoutControllerC::FaceAlongLine() {
  const GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!points || !m_model.IsDynamicStaking() || !GetSettings().GetNavigateUsingLine()) return false;
  MAT::StakeCalculatorC& picture = *m_host.GetStakeCalculator();
  const Ptr<GMP::SegmentC> side = points->GetCurrentPoint().m_poSegment;
  if (!side || !picture.SetAlignment(*side, false)) return false;
  picture.SetOrientationMode(picture.OM_Alignment);
  return true;
}

void StakeoutControllerC::AfterResults() {
  SDI::PositionC here;
  const bool isMeasured = m_host.GetMeasured(here);
  m_model.SetMeasLocalPosition(isMeasured ? here : SDI::PositionC());
  m_results.SetMeasHeight(isMeasured ? HeightOf(here) : ABL::DoubleValueC());
  m_results.ClearLineResults();
  GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  if (!points) return;
  GMP::Point3DC foot;
  double chainage = 0, offset = 0;
  if (!isMeasured || points->ProjectPointToCurve(GMP::ToPoint(here), foot, chainage, offset, 0.01) < 0) return;
  const GTK::GtkDesignPointC& design = points->GetCurrentPoint();
  m_results.SetMeasChainage(chainage);
  m_results.SetMeasOffset(offset);
  m_results.SetDeltaChainage(design.m_dChainage - chainage);
  m_results.SetDeltaOffset(points->GetOffset() - offset);
  m_results.SetDistanceAlongLine(chainage - m_model.GetReferenceGeometry()->GetStartChainage());
  if (m_model.IsDynamicStaking() && IsCorner(design.m_eType, m_model.GetReferenceGeometry()->GetReferenceType()))
    AdjustCornerResults(GMP::ToPoint(here));
}

// Beside a corner no foot exists: what counts is the way from the corner, and how far the design point still is.
void StakeoutControllerC::AdjustCornerResults(const GMP::Point3DC& measured) {
  const GTK::GtkDesignPointC& design = m_model.GetDesignPointsManager()->GetCurrentPoint();
  const ABL::DoubleValueC toGo = m_hostModel.GetDelta2D();
  if (!toGo.Valid) return m_results.ClearLineResults();
  if (!QTN_ASSERT(design.m_poSegment)) return;
  const bool isStart = design.m_eType & (GTK::DPT_BOP | GTK::DPT_BOP_BPF | GTK::DPT_BPF | GTK::DPT_APF);
  const GMP::Point3DC& corner = isStart ? *design.m_poSegment->GetFromPoint() : *design.m_poSegment->GetToPoint();
  GMP::Point3DC foot;
  double along = 0, beside = 0;
  m_model.GetReferenceGeometry()->ComputeBasePoint(measured, foot, along, beside);
  const double radius = MAT::GetPlanDistance(corner, measured), side = beside > 0 ? 1 : -1;
  const double designOffset = m_model.GetOffset();
  const double designRadius =
      std::abs(designOffset) < 1e-4 ? 0 : std::copysign(MAT::GetPlanDistance(corner, design.m_oGmpPoint), designOffset);
  m_results.SetMeasOffset(side * radius);
  m_results.SetMeasChainage(m_model.GetChainage());
  m_results.SetDistanceAlongLine(m_model.GetChainage() - m_model.GetReferenceGeometry()->GetStartChainage());
  m_results.SetDeltaOffset(std::copysign(toGo.Value, designRadius - side * radius));
  m_results.SetDeltaChainage(0.0);
}

// ---- result of a point

namespace {
constexpr int LENGTH = ODM::DbVariantC::U_Length, ANGLE = ODM::DbVariantC::U_Angle;
using ResultRecordT = ACS::DbPointResultAccessorC;

template <class SetterT>
void SetValid(const ABL::DoubleValueC& value, const SetterT& set) {
  if (value.Valid) set(value.Value);
}

void WriteDirection(ResultRecordT& record, const SwiftMarkModelC& model) {
  record.SetNumber("_ByDirectionAz", model.GetPointByDirectionAzimuth(), ANGLE);
  record.SetNumber("_ByDirectionDist", model.GetPointByDirectionDistance(), LENGTH);
}

void WritePlaceAlongLine(ResultRecordT& record, const SwiftMarkModelC& model, const StakeoutModelC& results) {
  const GTK::GtkDesignPointsManagerC& points = *model.GetDesignPointsManager();
  record.SetDesign(record.P_Offset, model.GetPointOffset());
  record.SetDesign(record.P_Chainage,
                   model.IsDynamicStaking() ? model.GetChainage() : points.GetCurrentPoint().m_dChainage);
  SetValid(results.GetMeasOffset(), [&](double v) { record.SetStaked(record.P_Offset, v); });
  SetValid(results.GetMeasChainage(), [&](double v) { record.SetStaked(record.P_Chainage, v); });
  SetValid(results.GetDeltaOffset(), [&](double v) { record.SetDelta(record.P_Offset, v); });  // beside a corner too
  SetValid(results.GetDistanceAlongLine(), [&](double v) { record.SetNumber("_StakedDistStart", v, LENGTH); });
}

void WriteCoordinates(ResultRecordT& record, const SDI::PositionC& design, const ABL::DoubleValueC& designHeight,
                      const SDI::PositionC& measured) {
  record.SetDesign(record.P_Easting, design.GetOrd2());
  record.SetDesign(record.P_Northing, design.GetOrd1());
  SetValid(designHeight, [&](double v) { record.SetReferenceHeight(v); });
  if (!HasPlan(measured)) return;
  record.SetStaked(record.P_Easting, measured.GetOrd2());
  record.SetStaked(record.P_Northing, measured.GetOrd1());
  SetValid(HeightOf(measured), [&](double v) { record.SetNumber("_SAO_OrthoHeight", v, LENGTH); });
}

void WriteQuality(ResultRecordT& record, const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return;
  const SDI::PositionC& stored = point->GetPosition();
  const int group = stored.GetInstrumentGroup();
  if (group != SDI::PositionC::IG_Null)
    record.SetText("_SAO_InstrGroup", HostText(group == SDI::PositionC::IG_GPS ? HOST_GNSS : HOST_TotalStation));
  double quality = 0;
  record.SetText("_SAO_Point3DCQ", stored.GetQuality().GetCQ(3, quality)
                                       ? GUI::Value2String(quality, GUI::ComboLineCtrlC::IC_Distance)
                                       : HostText(HOST_Dashes));
}

void WriteDesignPointType(ResultRecordT& record, const SwiftMarkModelC& model) {
  const GTK::GtkDesignPointC& design = model.GetDesignPointsManager()->GetCurrentPoint();
  unsigned type = design.m_eType;
  if (model.IsDynamicStaking()) {
    if (type & (GTK::DPT_APB | GTK::DPT_APF)) type = GTK::DPT_AnglePoint;
    if (type & (GTK::DPT_BPF | GTK::DPT_BPB | GTK::DPT_BOP_BPF | GTK::DPT_EOP_BPB)) type = 0x1000;
  }
  record.SetDesignPointType(type, false);
  if (design.m_eVerticalType) record.SetDesignPointType(design.m_eVerticalType, true);
}

// The foot of the measured place on the line, with the line's height at the design point.
void WriteBasePoint(ResultRecordT& record, const SwiftMarkModelC& model) {
  const GTK::GtkDesignPointsManagerC& points = *model.GetDesignPointsManager();
  const GMP::Point3DC& base = points.GetBasePoint().m_oGmpPoint;
  if (!base.HasPlan()) return;
  record.SetNumber("_BasePtEast", base.GetX(), LENGTH);
  record.SetNumber("_BasePtNorth", base.GetY(), LENGTH);
  double height = 0;
  const auto* profile = dynamic_cast<GTK::GtkReference3DC*>(model.GetReferenceGeometry());
  if (profile && profile->GetHeightAtChainage(GetPlaceOnLine(points.GetCurrentPoint()), height))
    record.SetNumber("_BasePtHeight", height, LENGTH);
}
}

// What every stake-out stores, with the heights of this app.
bool StakeoutControllerC::WriteStakedHeights(const ODM::DbPointResultRefC& result, const ABL::DoubleValueC& difference,
                                             const ABL::DoubleValueC& designHeight) {
  ABL::StakeResultsModelC staked(result);
  if (!staked.Load()) return false;
  staked.SetDeltaHt(difference);
  staked.SetDesignHeight(designHeight);
  if (difference.Valid && staked.GetDelta2D().Valid)
    staked.SetDelta3D(std::hypot(staked.GetDelta2D().Value, difference.Value));
  staked.SetHeightOffset(m_heightSource == HTU_User ? 0 : m_model.GetHeightOffset());
  staked.SetDtmUsed(m_heightSource == HTU_Terrain);
  if (!IsLineReference(m_model.GetReferenceType())) staked.designId = m_model.GetPointIdDefinition();
  StringC description;
  if (!staked.designCode.IsEmpty() && m_model.FindPointCodeDescription(staked.designCode, description, true))
    staked.designCodeDescription = description;
  return staked.Store();
}

bool StakeoutControllerC::WriteResult(const ODM::DbPointResultRefC& result, double extraHeight) {
  const ABL::DoubleValueC difference = Plus(m_hostModel.GetDeltaHt(), extraHeight),
                          designHeight = Plus(m_results.GetDesignHeight(), extraHeight);
  ResultRecordT record;
  if (!WriteStakedHeights(result, difference, designHeight) || !record.Attach(result, true)) return false;
  if (difference.Valid) record.SetText("_DesignHgtSource", GetHtSourceText());
  if (difference.Valid && IsSlope(m_heightSource) && !m_model.IsLevel())
    record.SetNumber("_DesignSlope", std::numbers::pi / 2 - m_model.GetSlope(), ANGLE);
  if (!IsLineReference(m_model.GetReferenceType())) {
    if (m_model.GetPointByDirection()) WriteDirection(record, m_model);
    return true;
  }
  WritePlaceAlongLine(record, m_model, m_results);
  record.SetHeightDifference(difference);
  WriteCoordinates(record, m_hostModel.GetStakePos(), designHeight, m_model.GetMeasLocalPosition());
  WriteQuality(record, result->GetTechnicalPoint());
  WriteDesignPointType(record, m_model);
  WriteBasePoint(record, m_model);
  record.SetFlag("_LineReversed", false);
  return true;
}

// ---- store

// The survey stores a code that the working job knows; another one is made here.
bool StakeoutControllerC::StoreResult(const ODM::DbPointResultRefC& result, ABL::MeasResultsC& results) {
  if (!result.IsValid()) return false;
  const ABL::SurveyModelDelegatorC& survey = *m_hostModel.GetSurveyModel();
  const bool isStored = ABL::WriteToJob(result->GetDatabase(), [&] {
    if (!WriteStakeSettings(m_model, result->GetApplication()) || !WriteResult(result, 0)) return false;
    if (!survey.GetCode().IsValid() && !survey.GetCodeText().IsEmpty() &&
        !m_model.StorePointCode(result->GetTechnicalPoint(), survey.GetCodeText()))
      return false;
    m_model.CreateStakeDescription(result, true);
    return true;
  });
  if (IsLineReference(m_model.GetReferenceType())) m_model.SetLastCode(survey.GetCodeText());
  QTN_ASSERT(StoreApplConfigData());  // after a power cut the next peg has the offset of this one
  return isStored && StoreExtraHeights(results);
}

bool StakeoutControllerC::WriteExtraHeight(const TYPE_MultiHeightPoint& height, ABL::MeasResultsC& results,
                                           uint32_t firstRecord) {
  const ODM::DbPointResultRefC result = results.GetPointResultRef();
  ACS::DbPointResultAccessorC record;
  if (!m_host.STO::StakeoutControllerC::StorePointResults(result) ||
      !WriteResult(result, height.dHeight - m_results.GetDesignHeight().Value) || !record.Attach(result, true))
    return false;
  record.SetUniqueId("_MultiCodeRefPt", firstRecord);
  if (!height.strCode.IsEmpty() && !m_model.StorePointCode(results.GetTechPointRef(), height.strCode)) return false;
  m_model.CreateStakeDescription(result, true);
  return true;
}

// Further points from the same measurement, each with its own id, code and design height.
bool StakeoutControllerC::StoreExtraHeights(ABL::MeasResultsC& results) {
  m_storedHeights = 0;
  const MultipleHeightsT heights = m_model.GetMultipleHeights();
  m_model.SetMultipleHeights({});
  if (std::count_if(heights.begin(), heights.end(), [](const auto& one) { return one.bEnabled; }) < 2) return true;
  ABL::SurveyModelDelegatorC& survey = *m_hostModel.GetSurveyModel();
  const StringC first = survey.GetPointId(), codeText = survey.GetCodeText();
  const ODM::DbCodeDescriptorRefC code = survey.GetCode();
  const uint32_t firstRecord = results.GetTechPointRef().GetUniqueId();
  const TYPE_HeightToUseT source = std::exchange(m_heightSource, HTU_User);
  const auto restore = [&] {
    m_heightSource = source;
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
      isDone = results.Store() && ABL::WriteToJob(m_model.GetMeasJobHelper().GetDatabase(),
                                                  [&] { return WriteExtraHeight(heights[i], results, firstRecord); });
      count += isDone;
    }
  } catch (const ODM::DbErrorC&) {
    restore();
    throw;
  }
  restore();
  m_storedHeights = count;
  return isDone;
}

void StakeoutControllerC::ShowStoredHeights() {
  if (m_storedHeights > 0) GUI::ShowInfo(Text(I_KNM_HEIGHTS_STORED, m_storedHeights));
}

// ---- settings and map

void StakeoutControllerC::OnSettings(int event) {
  GTK::GtkDesignPointsManagerC* points = m_model.GetDesignPointsManager();
  const ConfigModelC& config = GetSettings();
  if (event == STO::CFG_PointId) m_results.GeneratePointId();
  if (!points || (event != CE_ChainageIncrement && event != CE_TangentExtension)) return;
  const GTK::GtkDesignPointC former = points->GetCurrentPoint();
  m_onDesignPoint.Enable(false);
  if (event == CE_ChainageIncrement)
    points->UpdateIncrement(config.GetChainageIncrement(), config.GetUseDifferentChainageIncrementOnCurves(),
                            config.GetCurveSmallRadius(), config.GetChainageIncrementOnCurves());
  else
    points->SetUseForwardTangent(config.GetTangentExtensionToUse() == TE_Forward);
  m_onDesignPoint.Enable(true);
  const GTK::GtkDesignPointC& now = points->GetCurrentPoint();
  const bool isSame =  // a typed height stays with it
      std::abs(now.m_dChainage - former.m_dChainage) < 1e-4 &&
      MAT::GetPlanDistance(now.m_oGmpPoint, former.m_oGmpPoint) < 1e-4;
  if (!isSame) OnDesignPointChanged(DPE_Changed, 0);
}

void StakeoutControllerC::TakeTappedPoint(int id, int type) {
  GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl();
  if (type != GSV::OT_Point || !map) return;
  const GSV::ItemT item = map->GetSelection()->GetItem(GSV::OT_Point, 0);
  const bool isDesign = item.GetDatabase() && item.GetDatabase() == m_model.GetStakeDataJobHelper().GetDatabase() &&
                        item.GetUniqueId() == uint32_t(id);
  if (!isDesign || !m_model.SetDesignPointUniqueId(uint32_t(id))) m_host.GetStakeDialog()->UpdateMapSelection();
}

void StakeoutControllerC::UpdateLineGraphics() {
  GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl();
  if (!map) return;
  if (!IsLineReference(m_model.GetReferenceType())) return RefreshNavigationLines();
  if (!m_model.GetReferenceGeometry()) return;
  ShowLineLimits();
  if (m_picture.DrawReference(*map)) RefreshNavigationLines();
}

// Within them the picture says that the point is there. It may face anywhere: chainage and offset are judged here.
void StakeoutControllerC::ShowLineLimits() {
  if (!IsLineReference(m_model.GetReferenceType())) return;
  const ConfigModelC& config = GetSettings();
  MAT::StakeCalculatorC& picture = *m_host.GetStakeCalculator();
  const TYPE_DifferencesToCheckT check = config.GetDifferencesToCheckLine();
  const bool isOn = config.GetCheckDifferencesLine();
  picture.SetHeightCheck(isOn && (check == DTC_Height || check == DTC_Both || check == DTC_ChainageOffsetHeight),
                         -config.GetHeightLimitLine(), config.GetHeightLimitLine());
  const auto isWithin = [](const ABL::DoubleValueC& v, double limit) { return !v.Valid || std::abs(v.Value) <= limit; };
  double limit = config.GetPositionLimitLine();
  if (check >= DTC_ChainageOffset) {
    const bool passes = isWithin(m_results.GetDeltaChainage(), config.GetChainageLimitLine()) &&
                        isWithin(m_results.GetDeltaOffset(), config.GetOffsetLimitLine());
    limit = passes ? std::numeric_limits<double>::infinity() : 0;
  }
  picture.SetPositionCheck(isOn && check != DTC_Height ? picture.PC_Distance : picture.PC_Off, limit, 0);
}

void StakeoutControllerC::RefreshNavigationLines() {
  if (GSV::GeospatialViewCtrlC* map = m_host.GetGsvCtrl()) m_picture.DrawWays(*map);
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
  // A point that follows the user lies straight beside him, and the offset says how far.
  const bool isBeside = GetModel()->IsDynamicStaking() && GetModel()->IsBetweenKeyPoints();
  const ABL::DoubleValueC values[] = {m_model.GetAzimuth(), m_model.GetDelta2D(), own.GetMeasChainage(),
                                      own.GetMeasOffset(),  sight.first,          sight.second};
  for (size_t i = 0; i < m_lines.size(); ++i) {
    m_lines[i]->GetValueInputCtrl()->SetValue(values[i].Valid ? values[i].Value : GMP::NaN());
    if (i < 2) m_lines[i]->SetHidden(isBeside);
    if (i >= 4) m_lines[i]->SetHidden(!values[i].Valid);  // a receiver has no sight
  }
  StandardDialogC::RefreshControls();
}
}
