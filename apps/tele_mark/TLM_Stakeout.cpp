#include "TLM_Stakeout.h"

#include "TLM_Texts.h"
#include "app/AppConfig.h"
#include "geometry/Mat.h"
#include "gui/Unattended.h"
#include "records/Version.h"
#include "stakeout/Dialog.h"

namespace TLM {
namespace {
class StakeoutDialogC : public STO::TPS::TpsStakeoutDialogC {
 public:
  StakeoutDialogC(StakeoutControllerC* controller, STO::TPS::TpsStakeoutModelC* model)
      : TpsStakeoutDialogC(controller, model), m_controller(controller), m_model(model) {}
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override {
    auto page = std::make_unique<STO::TPS::TpsStakePageDialogC>(TLM_APP_ID, m_controller, m_model);
    page->SetManPtId(true);  // there is no list to choose from
    return page;
  }
  void SetDialogTitle() override { SetTitle(m_controller->GetTitleText()); }

 private:
  StakeoutControllerC* m_controller;
  STO::TPS::TpsStakeoutModelC* m_model;
};
}

StakeoutControllerC::StakeoutControllerC() : TpsStakeoutControllerC(nullptr, nullptr, false, true) {
  auto& model = GetTpsModel();
  auto* dialog = AddDialog(DLG_STAKEOUT, std::make_unique<StakeoutDialogC>(this, &model));
  SetActiveDialog(DLG_STAKEOUT, false);
  EnableQuickCode(dialog->GetQuickCodeSubject());
  for (const char* on : {"ManStake", "HideFK5", "HideSHFK3", "NoResStore"}) model.Set(on, true);
  for (const char* off : {"MapPtSel", "ManStore"}) model.Set(off, false);
  model.Set("StakeMode", int(STO::SM_Orthogonal));
  model.Set("DtmUse", int(STO::DTM_No));
  m_linkObserver.Attach(m_link.GetChannel().GetSubject());
}
StakeoutControllerC::~StakeoutControllerC() { m_link.StopWatching(); }

void StakeoutControllerC::OnControllerActivated() {
  TpsStakeoutControllerC::OnControllerActivated();
  m_link.StartWatching();
  Connect();
}
void StakeoutControllerC::OnReturned() {
  TpsStakeoutControllerC::OnReturned();
  Connect();  // the port may have been chosen in front
}
void StakeoutControllerC::Connect() {
  m_link.Connect({.transport = Net::TransportT::Interface, .interface = ABL::ApplRemoteInterfaceC::AI_ParlanceMode});
}

void StakeoutControllerC::OnLinkStateChanged(int event, int) {
  if (event != Net::ChannelC::CE_Data) m_link.BeginDistances();  // another peer has asked for nothing
  if (event == Net::ChannelC::CE_Connected) GUI::ShowInfo(Text(I_TLM_READY));
  if (STO::StakeoutDialogC* dialog = GetStakeDialog()) dialog->SetDialogTitle();
}
StringC StakeoutControllerC::GetTitleText() const {
  return Text(m_link.IsConnected() ? T_TLM_TITLE : T_TLM_TITLE_NO_LINK);
}

bool StakeoutControllerC::ConfirmClose(bool esc) {
  return TpsStakeoutControllerC::ConfirmClose(esc) && GUI::Ask(458, Text(M_TLM_CLOSE));
}

// ---- what the peer asks for

bool StakeoutControllerC::IsReady() const { return IO::IsInFront(*this); }

bool StakeoutControllerC::IsAtStation(const SDI::PositionC& point) const {
  constexpr double tooNear = 0.1;
  GMP::Point3DC station;
  return GetStation(station) && MAT::GetPlanDistance(station, GMP::ToPoint(point)) < tooNear;
}

// It waits for a peg of the former one that is being measured, or has one face. A distance alone holds nothing up: it
// may have shown that no peg can stand there, and then it tells the way to this point.
void StakeoutControllerC::SetRemotePoint(const StringC& id, const SDI::PositionC& point) {
  m_next.emplace(id, point);
  if (!IsSightToStore() && !IsFirstFaceMeasured()) TakeNextPoint();
}
bool StakeoutControllerC::TakeNextPoint() {
  const auto next = std::exchange(m_next, {});
  if (!next) return false;
  for (GUI::ComboLineCtrlC* line : {GetStakePage()->GetManPtIdCtrl(), GetStakePage()->GetHtCtrl()})
    if (line) line->FinishEdit();  // what is being typed is the former point's
  TakeStakePoint({}, nullptr, next->first);
  GetStakeModel()->SetStakePos(next->second);
  RecomputeAndRefresh();
  SetUnattended(true);  // the peer waits for its answer, not for somebody who closes a box
  TpsStakeoutControllerC::AutoPositTelescope();
  SetUnattended(false);
  return true;
}

bool StakeoutControllerC::PressKey(MessagesT command) {
  if (IsSightToStore()) return false;  // the user's, which keeps its name
  if (command != CMD_PressStakeoutF2 && !IO::FinishEdit(*this)) return false;
  using SightT = IO::PeerSightC;
  if (command == CMD_PressStakeoutF3)
    return IsDistanceMeasured() && m_sight.Begin(SightT::PS_Point, [this] { return ExecuteStore(); });
  TakeNextPoint();  // the user has the other face of the former one still to measure
  const bool isPoint = command == CMD_PressStakeoutF1;
  return GetMeasState() == TBL::SS_Ready && m_sight.Begin(isPoint ? SightT::PS_Point : SightT::PS_Distance,
                                                          [&] { return isPoint ? ExecuteAll() : StartDist(); });
}

bool StakeoutControllerC::Stop(bool trackingAlone) {
  const bool isTracking = GetMeasState() == TBL::SS_Tracking;
  if (isTracking && ABL::SurveyModelC::GetActive() != GetSurveyModel()) return false;  // a survey in front has it now
  return (trackingAlone ? isTracking : IsMeasuring()) && m_sight.Stop();
}

// ---- what the peer hears

bool StakeoutControllerC::Store() {
  const bool isUsers = !m_sight.IsPoint();
  if (!m_sight.Store([this] { return TpsStakeoutControllerC::Store(); })) return false;
  if (isUsers) m_link.SendMeasureEvent(m_userKey, m_stored);
  return true;
}
// The other device judges the differences, the log keeps them. A stake-out in front asks its user.
bool StakeoutControllerC::CheckDifferences() {
  constexpr int notAtOnce = 11;
  m_link.AddRule(MESSAGE_PointOutOfTolerance, GUI::FK2);
  const bool isAccepted = TpsStakeoutControllerC::CheckDifferences();
  m_link.AddRule(MESSAGE_PointOutOfTolerance, notAtOnce);
  return isAccepted;
}
// Now the mean of two faces is there. After the store the distance is gone.
bool StakeoutControllerC::ArmResults() {
  if (!TpsStakeoutControllerC::ArmResults()) return false;
  m_stored = ComAdapter::GetFields(GetSurveyModel()->GetMeasData());
  return true;
}

void StakeoutControllerC::OnOperationDistEvent(int event, int op) {
  TpsStakeoutControllerC::OnOperationDistEvent(event, op);
  if (op != 1) return;
  if (event == ABL::OE_Start) return m_link.BeginDistances();
  if (event == ABL::OE_Success && IO::IsMeanToCome(*this)) return;
  m_sight.OnEnded();
  if (event == ABL::OE_Success)
    m_link.AnswerDistance(ComAdapter::GetFields(GetSurveyModel()->GetMeasData()));
  else if (m_link.Answer({CMD_PressStakeoutF2}, RC_DistErr) && IO::IsMeanToCome(*this))
    StopMeas();  // it would go on where the prism is carried next
}

// Stored points are answered when all is done: the next request may follow at once.
void StakeoutControllerC::OnTargetPointMeasFinished(int result) {
  const GUI::UnattendedC silent(0);  // a turn to the peer's next point may have waited for this one
  TpsStakeoutControllerC::OnTargetPointMeasFinished(result);
  if (m_sight.GoesOn()) return;
  if (result == TBL::MR_Ok) return void(m_link.Answer({CMD_PressStakeoutF1, CMD_PressStakeoutF3}, IO::RC_Ok, m_stored));
  m_link.Answer({CMD_PressStakeoutF1}, RC_DistErr);
  m_link.Answer({CMD_PressStakeoutF3}, RC_DistMandatory);
}

// ---- keys

void StakeoutControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  TpsStakeoutControllerC::UpdateDisplay(state);
  SetFunctionKey(GUI::SHFK5, Text(K_TLM_ABOUT), this);
  RefreshFunctionKeys();
}
void StakeoutControllerC::OnF1Pressed() {
  m_userKey = 1;
  TpsStakeoutControllerC::OnF1Pressed();
}
void StakeoutControllerC::OnF3Pressed() {
  m_userKey = 3;
  TpsStakeoutControllerC::OnF3Pressed();
}
void StakeoutControllerC::OnSHF5Pressed() {
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(TLM_APP_ID, version));
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 0, TLM_APP_ID, M_TLM_ABOUT, GUI::MessageDialogC::MBR_Ok, -1,
                   Text(EPMM_TLM_APP_NAME), version.GetText(0));
}
}
