#include "stakeout/LYT_StakeoutDialog.h"

#include "LYT_Texts.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "job/Filters.h"
#include "stakeout/LYT_Stakeout.h"

namespace LYT {
namespace {
using LineT = GUI::ComboLineCtrlC;
enum ControlT { CTRL_Azimuth = 1, CTRL_SlopePoint };
}

ShotLayoutDialogC::ShotLayoutDialogC(ShotLayoutControllerC* controller, ShotLayoutModelC* model)
    : GpsStakeoutDialogC(controller, model), m_controller(*controller), m_shotModel(*model) {}
std::unique_ptr<GUI::StandardDialogC> ShotLayoutDialogC::CreateStakePage() {
  return std::make_unique<SeismicStakePageDialogC>(&m_controller, &m_shotModel);
}
void ShotLayoutDialogC::SetDialogTitle() { SetTitle(Text(T_LYT_STAKEOUT)); }
void ShotLayoutDialogC::OnInitDialog() {
  GpsStakeoutDialogC::OnInitDialog();
  auto page = std::make_unique<SeismicOffsetPageDialogC>(m_controller, m_shotModel);
  page->SetId(PAGE_App);
  QTN_ASSERT(AddPage(std::move(page), Text(TT_LYT_OFFSET),
                     GUI::GetAppResourceUrl(LYT_APP_ID, L"TabIcons/offset_$SCALEFACTOR$.png")));
}

SeismicStakePageDialogC::SeismicStakePageDialogC(ShotLayoutControllerC* controller, ShotLayoutModelC* model)
    : GpsStakePageDialogC(ABL::APP_STAKEOUT, controller, model), m_controller(*controller), m_shotModel(*model) {
  SetContext(695);
}

void SeismicStakePageDialogC::BuildDialog() {
  GpsStakePageDialogC::BuildDialog();
  ApplyFilter();
}
void SeismicStakePageDialogC::ApplyFilter() {
  auto* points = dynamic_cast<ABL::DataManagementPointCtrlC*>(GetDmPointCtrl());
  if (!points) return;
  if (m_shotModel.IsTracking())
    points->SetFilter(m_shotModel.m_tracks.GetFilter(m_shotModel.GetConfigModel()->m_unTrackPointOrder));
  else if (m_turnedFilter)
    points->SetFilter(*m_turnedFilter);
}

ODM::DbTechnicalPointRefC SeismicStakePageDialogC::GetShownPoint() {
  const ODM::DbTechnicalPointRefC shown = GetDmPointCtrl()->GetPointRef();
  return shown.IsValid() ? shown : m_shotModel.GetStakePt();
}

// One that was staked just before the present point is passed over: the nearest point is not always the next one.
bool SeismicStakePageDialogC::IncrementPointId() {
  if (!m_shotModel.IsTracking()) return GpsStakePageDialogC::IncrementPointId();
  const std::vector<TrackPointS>& points = m_shotModel.m_tracks.GetCurrent().points;
  const TrackPointS* here = m_shotModel.m_tracks.GetCurrent().Find(GetShownPoint().GetUniqueId());
  const SDI::PositionC& last = m_shotModel.GetLastStakePos();
  size_t next = here ? size_t(here - points.data()) + 1 : 0;
  const auto isStakedLast = [&](const TrackPointS& point) {
    const ODM::DbTechnicalPointRefC record = m_controller.GetStakeJob()->Get<ODM::DbTechnicalPointC>(point.id);
    return last.GetNumOfDimensions() >= 2 && point.place.GetX() == last.GetOrd2() &&
           point.place.GetY() == last.GetOrd1() && record.IsValid() &&
           (record->GetStatus() & ODM::DbTechnicalPointC::TS_Staked);
  };
  if (next + 1 < points.size() && isStakedLast(points[next])) ++next;
  if (next >= points.size()) return false;
  ChoosePoint(m_controller.GetStakeJob()->Get<ODM::DbTechnicalPointC>(points[next].id));
  return true;
}

void SeismicStakePageDialogC::OnPointIdChanged(int event, int arg) {
  GpsStakePageDialogC::OnPointIdChanged(event, arg);
  UpdateTrackAzimuth();
  m_controller.RecomputeAndRefresh();
  m_controller.TestDesignPoint();
}

void SeismicStakePageDialogC::UpdateTrackAzimuth() {
  m_shotModel.m_dTrackAzimuth = m_azimuthOfPoints = FindAzimuth();
  m_controller.ShowTrackAzimuth();
}
// What the user has made of it holds as long as the points lie where they did.
void SeismicStakePageDialogC::FollowPoints() {
  if (FindAzimuth() == m_azimuthOfPoints) return;
  UpdateTrackAzimuth();
  m_controller.RecomputeAndRefresh();
}

double SeismicStakePageDialogC::FindAzimuth() {
  double azimuth = m_shotModel.m_tracks.GetAzimuth();
  ABL::PointSelectionCtrlC* points = GetDmPointCtrl();
  const ODM::DbTechnicalPointRefC here = m_shotModel.GetStakePt();
  if (!m_shotModel.IsTracking() && points && here.IsValid()) {  // from this point to the next, or to it from the last
    const ODM::DbTechnicalPointRefC shown = GetShownPoint();
    const bool isPeg = IsStakeoutResult(here);  // else pegs are no points of the line
    const auto findOther = [&](bool (ABL::PointSelectionCtrlC::*step)()) {
      points->SetPointRef(here);
      while ((points->*step)())
        if (isPeg || !IsStakeoutResult(points->GetPointRef())) return true;
      return false;
    };
    const bool isAhead = findOther(&ABL::PointSelectionCtrlC::StepForward),
               isFound = isAhead || findOther(&ABL::PointSelectionCtrlC::StepBack);
    const ODM::DbTechnicalPointRefC other = points->GetPointRef();
    points->SetPointRef(shown);
    GMP::Point3DC a, b;
    using CommonT = ABL::DBCommonFunctionsC;
    if (isFound && CommonT::GetPoint3dFromTechPointRef(isAhead ? here : other, a, false) &&
        CommonT::GetPoint3dFromTechPointRef(isAhead ? other : here, b, false))
      azimuth = std::atan2(b.GetX() - a.GetX(), b.GetY() - a.GetY());
    MAT::AdjustAngle(azimuth);
  }
  return azimuth;
}

void SeismicStakePageDialogC::ReversePointOrder() {
  ConfigModelC& config = *m_shotModel.GetConfigModel();
  if (m_shotModel.IsTracking()) {
    config.m_unTrackPointOrder = config.m_unTrackPointOrder == PO_Rising ? PO_Falling : PO_Rising;
    m_shotModel.m_tracks.Reverse();
  } else {
    ABL::DMPointFilterSettingC filter;
    const ODM::DbGenericResultRefC record =
        m_controller.GetStakeJob()->FindGenericResult(ABL::DMPointFilterAccessorC().GetAccessorName());
    if (m_turnedFilter)
      filter = *m_turnedFilter;
    else if (record.IsValid() && ABL::DMPointFilterAccessorC(&*record).IsOn())
      filter = ABL::DMPointFilterAccessorC(&*record).GetSetting();
    constexpr int KINDS = 4;  // of orders, two and two the reverse of each other
    const bool isOfOneJob = dynamic_cast<ABL::DataManagementPointCtrlC*>(GetDmPointCtrl());
    if (!isOfOneJob || filter.GetSort() < 1 || filter.GetSort() > KINDS) {
      GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 8016, Text(M_LYT_NOT_REVERSED));
      return;
    }
    filter.SetSort(int16_t(filter.GetSort() % 2 ? filter.GetSort() + 1 : filter.GetSort() - 1));
    filter.SetClassMask(filter.GetClassMask() & ~SDI::PositionC::CCF_Reference);
    m_turnedFilter = filter;
  }
  SelectTrackPoint(m_shotModel.GetStakePt().GetUniqueId());
}

void SeismicStakePageDialogC::SelectTrackPoint(uint32_t id) {
  ApplyFilter();
  const auto point = m_controller.GetStakeJob()->Get<ODM::DbTechnicalPointC>(id);
  if (point.IsValid()) SelectPointRef(point);
  UpdateTrackAzimuth();
}

void SeismicStakePageDialogC::OfferTrackPoints() {
  ApplyFilter();
  if (m_shotModel.GetStakePt().IsValid()) return;
  for (const TrackPointS& point : m_shotModel.m_tracks.GetCurrent().points)
    if (point.name == m_shotModel.GetStakePtId()) return SelectTrackPoint(point.id);
}

SeismicOffsetPageDialogC::SeismicOffsetPageDialogC(ShotLayoutControllerC& controller, ShotLayoutModelC& model)
    : m_controller(controller), m_model(model) {
  SetContext(696);
  const auto add = [this](auto line, int id, TextTokenT caption) {
    line->SetId(id);
    line->SetCaption(Text(caption));
    return AddCtrl(std::move(line));
  };
  m_pAzimuth = add(std::make_unique<LineT>(LineT::IC_Azimuth), CTRL_Azimuth, P_LYT_TRACK_AZIMUTH);
  m_along = GUI::AddOutput(*this, LineT::IC_Distance, Text(P_LYT_ALONG));
  m_across = GUI::AddOutput(*this, LineT::IC_Distance, Text(P_LYT_ACROSS));
  m_offset = GUI::AddOutput(*this, LineT::IC_Distance, Text(P_LYT_DISTANCE));
  m_pSlopeToPoint = add(std::make_unique<ABL::DataManagementPointCtrlC>(model.m_oMeasJobHelper.GetDatabase()),
                        CTRL_SlopePoint, P_LYT_SLOPE_POINT);
  m_pSlopeToPoint->SetEmptyAllowed(true);
  m_slope = GUI::AddOutput(*this, LineT::IC_Distance, Text(P_LYT_SLOPE));
  m_onEdited.Attach(m_pAzimuth->GetSubject());
  m_onEdited.Attach(m_pSlopeToPoint->GetSubject());
}

void SeismicOffsetPageDialogC::OnInitDialog() {
  SelectDefaultSlopePoint();
  StandardDialogC::OnInitDialog();
  ApplyAzimuth();
}
// The point may have been corrected or deleted in front.
void SeismicOffsetPageDialogC::OnShow() {
  StandardDialogC::OnShow();
  TakeSlopePoint();
  m_controller.RecomputeAndRefresh();
}
void SeismicOffsetPageDialogC::ApplyAzimuth() { m_pAzimuth->GetValueInputCtrl()->SetValue(m_model.m_dTrackAzimuth); }

void SeismicOffsetPageDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const std::pair<LineT*, const ABL::DoubleValueC&> results[] = {{m_along, m_model.m_along},
                                                                 {m_across, m_model.m_across},
                                                                 {m_offset, m_model.m_offset},
                                                                 {m_slope, m_model.m_slope}};
  for (const auto& [line, value] : results)
    value.Valid ? line->GetValueInputCtrl()->SetValue(value.Value) : line->GetValueInputCtrl()->SetEmpty();
}

void SeismicOffsetPageDialogC::OnEdited(int event, int id) {
  if (id == CTRL_Azimuth && event == GUI::CE_EditEnd)
    m_model.m_dTrackAzimuth = m_pAzimuth->GetValueInputCtrl()->GetValue();
  else if (id == CTRL_SlopePoint && (event == GUI::CE_SelectionChanged || event == GUI::CE_EditEnd))
    TakeSlopePoint();
  else
    return;
  m_controller.RecomputeAndRefresh();
}

void SeismicOffsetPageDialogC::TakeSlopePoint() {
  m_model.m_slopeTarget.reset();
  if (m_pSlopeToPoint->GetComboBoxDynInputCtrl()->IsNoneSelected()) return;
  ODM::DbTechnicalPointRefC point = m_pSlopeToPoint->GetPointRef();
  if (point.IsValid()) {  // once it is staked, its peg counts and not where that should stand
    constexpr unsigned STAKED = SDI::PositionC::CCF_Averaged | SDI::PositionC::CCF_Measured;
    const auto peg = m_pSlopeToPoint->GetDatabase()->FindTechnicalPoint(point->GetPointId(), STAKED);
    if (peg.IsValid()) point = peg;
  }
  SDI::PositionC place;
  if (point.IsValid() && CVT::TryToLocalGrid(point->GetPosition(), place) && place.GetNumOfDimensions() >= 2)
    m_model.m_slopeTarget = place;
}

// The point that was measured last.
void SeismicOffsetPageDialogC::SelectDefaultSlopePoint() {
  ODM::DbDatabaseC* job = m_model.m_oMeasJobHelper.GetDatabase();
  if (!QTN_ASSERT(job)) return;
  ODM::DbTechPointCoordinateClassFilterC measured(SDI::PositionC::CCF_Measured);
  ODM::DbTechPointStatusFilterC present(0, ODM::DbTechnicalPointC::TS_Deleted);
  const ODM::DbTechnicalPointFilterListC filter{&measured, &present};
  const ODM::DbTechnicalPointSortCriterionC newestFirst(true, 2);
  ODM::DbTechnicalPointIteratorC it;
  ODM::DbTechnicalPointExtentC(*job).Select(it, &filter, &newestFirst);
  const bool isThere = it.First();
  m_pSlopeToPoint->GetComboBoxDynInputCtrl()->SetNoneSelected(!isThere);
  if (isThere) m_pSlopeToPoint->SetPointRef(it.GetCurrent());
  TakeSlopePoint();
}

void SeismicOffsetPageDialogC::OnChildFocusGot(int ctrlId) {
  StandardDialogC::OnChildFocusGot(ctrlId);
  m_focused = ctrlId;
  if (ctrlId == CTRL_Azimuth)
    SetFunctionKey(GUI::FK4, Text(K_LYT_CORRECT), this);
  else if (ctrlId == CTRL_SlopePoint)
    SetFunctionKey(GUI::FK4, Text(K_LYT_LAST_POINT), this);
  else
    RemoveFunctionKey(GUI::FK4);
  RefreshFunctionKeys();
}
void SeismicOffsetPageDialogC::OnF4Pressed() {
  if (m_focused == CTRL_Azimuth) return m_controller.OpenAzimuthCorrection();
  SelectDefaultSlopePoint();
  m_controller.RecomputeAndRefresh();
}
}
