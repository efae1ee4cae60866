#include "RLK_Texts.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "brannlib/survey/screen/ABLEx_ToolsMenu.h"
#include "gui/Message.h"
#include "survey/RLK_Survey.h"

namespace RLK {
namespace {
constexpr int CTL_PositTelescope = 4, TOOL_StakeoutAuto = 6, ATTEMPTS = 5;

class CmdStakeoutAuto : public UTL::CommandI {
 public:
  explicit CmdStakeoutAuto(TpsSurveyControllerC& survey) : m_survey(survey) {}
  bool Execute() override { return m_survey.StartStakeoutAuto(); }

 private:
  TpsSurveyControllerC& m_survey;
};
}

TpsSurveyControllerC::TpsSurveyControllerC(ModelC* model)
    : TpsSurveyT(model, std::vector{TOOL_StakeoutAuto}),
      m_aim(*this, {.Target = [this](int attempt, SDI::PositionC& target) { return GetTarget(attempt, target); },
                    .IsOnTarget = [this] { return IsMeasuredPointOnTarget(); },
                    .Ended = [this](TBLEx::AimLoopC::ResultT result) { OnAimed(result); }}) {
  GetMeasResults()->SetAveraging(false);  // the points of the passes share their id and differ on purpose
}

void TpsSurveyControllerC::RefreshSurveyScreen() {
  if (GetModel().stakeoutAuto)
    SetFunctionKey(GUI::FK4, HostText(HOST_Stop), this);
  else
    RemoveFunctionKey(GUI::FK4);
  SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);  // while distances keep coming, too
  TpsSurveyT::RefreshSurveyScreen();
}

bool TpsSurveyControllerC::Store() {
  SetUnattended(IsIdOfLayer());  // one more measurement of a known id: no question
  const bool stored = TpsSurveyT::Store();
  SetUnattended(false);
  if (!stored) return false;
  const LayerC* layer = GetModel().GetSelectedLayer();
  if (layer && layer->IsLevelComplete(layer->GetSelectedLevelIndex())) StopStakeoutAuto();
  CheckLevelAfterStore();
  return true;
}

void TpsSurveyControllerC::OnTargetPointMeasFinished(int result) {
  if (!m_aim.OnFinished(result)) TpsSurveyT::OnTargetPointMeasFinished(result);
}

void TpsSurveyControllerC::OnControllerClosed(int result) {
  StopStakeoutAuto();
  TpsSurveyT::OnControllerClosed(result);
}

bool TpsSurveyControllerC::OnBack() {
  const LayerC* layer = GetModel().GetSelectedLayer();
  if (!layer || !GetModel().GetSetout().CheckLevelCompaction(*layer)) return true;
  return GUI::Ask(0, Text(M_RLK_MEASURMENT_NOT_FISNISHED));
}

// ---- turning to a point of the map

MapCtrlC::TurnToFn TpsSurveyControllerC::GetTurnTo() {
  return [this](const PlaceC& place) {
    TPI::MeasConfigC config;
    double hz = 0, v = 0;
    if (!CheckSensor(true) || !config.Get() ||
        !TBLEx::DirectionToPoint(SDI::PositionC::InGrid(place.north, place.east, place.height),
                                 config.GetReflectorHeight(), hz, v))
      return false;
    auto* telescope = AddController(CTL_PositTelescope, std::make_unique<TBL::PositTelescopeControllerC>());
    if (!QTN_ASSERT(telescope)) return false;
    GMP::IsNAN(v) ? telescope->SetHz(hz) : telescope->SetAngles(hz, v);
    return SetActiveController(CTL_PositTelescope, true);
  };
}

void TpsSurveyControllerC::OnActiveControllerClosed(int id, int result) {
  TpsSurveyT::OnActiveControllerClosed(id, result);
  if (id == CTL_PositTelescope) RemoveController(id);
}

// ---- the points one after the other

void TpsSurveyControllerC::RefreshTool(ABLEx::ToolsMenuControllerC& menu, int id) {
  if (id != TOOL_StakeoutAuto) return;
  TPI::InstrumentInfoC instrument;
  const bool offered = instrument.Get() && (instrument.GetCapabilities() & TPI::CAP_LaserPointer) && IsKnownPoint() &&
                       !GetModel().stakeoutAuto;
  menu.RefreshItem(id, "MarkSeries", Text(MT_RLK_STAKE_PTS_AUTO), std::make_shared<CmdStakeoutAuto>(*this), offered);
  if (GUI::BaseDialogC* page = menu.GetActiveDialog()) page->SetMessageText(offered ? StringC() : Text(L_RLK_NO_TOOL));
}

void TpsSurveyControllerC::OnF4Pressed() {
  if (GetModel().stakeoutAuto) StopStakeoutAuto();
}

bool TpsSurveyControllerC::StartStakeoutAuto() {
  if (GetModel().stakeoutAuto || !m_aim.Begin(true)) return false;
  GetModel().stakeoutAuto = true;
  m_tried.clear();
  GetKeys().SetBlocked(true);
  RefreshSurveyScreen();
  AimAtNextPoint();
  return true;
}

void TpsSurveyControllerC::StopStakeoutAuto() {
  if (!std::exchange(GetModel().stakeoutAuto, false)) return;
  m_aim.End();
  TPI::Sensor()->ResetDistance();  // the last one may have missed its point
  GetKeys().SetBlocked(false);
  RefreshSurveyScreen();
}

PointFamilyC* TpsSurveyControllerC::SelectNextPointFamily() {
  LayerC* layer = GetModel().GetSelectedLayer();
  if (!layer) return nullptr;
  PointFamilyC* next = nullptr;
  for (PointFamilyC& family : layer->families) {
    if (family.GetPointAtLevel(layer->GetSelectedLevelIndex()) || m_tried.contains(family.uniqueId)) continue;
    const bool ahead = family.uniqueId > m_aimedAt;
    if (!next || (ahead && next->uniqueId <= m_aimedAt)) next = &family;
  }
  return next;
}

void TpsSurveyControllerC::AimAtNextPoint() {
  if (!CheckBeforeMeas()) return StopStakeoutAuto();  // told once, not for each point
  while (PointFamilyC* family = SelectNextPointFamily()) {
    m_aimedAt = GetModel().current.familyId = family->uniqueId;
    m_tried.insert(m_aimedAt);
    if (m_aim.Aim(ATTEMPTS)) return;
  }
  const LayerC* layer = GetModel().GetSelectedLayer();
  const size_t left =
      layer ? layer->families.size() - layer->CountPointFamiliesAtLevel(layer->GetSelectedLevelIndex()) : 0;
  StopStakeoutAuto();
  if (left > 0)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, RLK_APP_ID, M_RLK_POINTS_LEFT, GUI::MessageDialogC::MBR_Ok, -1,
                     StringC(std::to_wstring(left)));
}

bool TpsSurveyControllerC::GetTarget(int attempt, SDI::PositionC& target) {
  const PointFamilyC* family = GetModel().GetSelectedLayer()->FindPointFamilyByUniqueId(m_aimedAt);
  if (!family || family->points.empty()) return false;
  PlaceC place = family->points.front().m_oPosition;
  if (attempt > 0) place.height = GetModel().current.position.height;  // where the last sight met the ground
  target = SDI::PositionC::InGrid(place.north, place.east, place.height);
  return true;
}

bool TpsSurveyControllerC::IsMeasuredPointOnTarget() {
  const PointFamilyC* family = GetModel().GetSelectedLayer()->FindPointFamilyByUniqueId(m_aimedAt);
  const PointC* first = family ? family->GetPointAtLevel(0) : nullptr;
  return first &&
         GetHorizontalDistance(first->m_oPosition, GetModel().current.position) < GetModel().GetConfig().PositionLimit;
}

void TpsSurveyControllerC::OnAimed(TBLEx::AimLoopC::ResultT result) {
  if (!GetModel().stakeoutAuto) return;
  if (result == TBLEx::AimLoopC::Stopped) return StopStakeoutAuto();
  if (result == TBLEx::AimLoopC::OnTarget) Store();
  if (GetModel().stakeoutAuto) AimAtNextPoint();
}
}
