#include "HYB_Stakeout.h"

#include "HYB_Texts.h"
#include "base/Clock.h"
#include "gui/Message.h"
#include "gui/TabbedController.h"
#include "gui/Unattended.h"
#include "stakeout/Dialog.h"

namespace HYB {
namespace {
using ModelT = GUIEx::InterfaceCfgModel;
using ChannelT = Net::ChannelC;
enum { CTL_Search = 35, ARCHIVE_KEY = 1 };

// Steps around the end of the list, and tells each change.
class StakeoutPageDialogC : public STO::TPS::TpsStakePageDialogC {
 public:
  StakeoutPageDialogC(StakeoutControllerC* controller, STO::TPS::TpsStakeoutModelC* model)
      : TpsStakePageDialogC(HYB_APP_ID, controller, model), m_controller(controller) {}
  bool IncrementPointId() override { return StepWrapped(true); }
  bool DecrementPointId() override { return StepWrapped(false); }
  void OnPointIdChanged(int event, int arg) override {
    TpsStakePageDialogC::OnPointIdChanged(event, arg);
    m_controller->OnPointSelected();
  }

 private:
  StakeoutControllerC* m_controller;
};

class StakeoutDialogC : public STO::TPS::TpsStakeoutDialogC {
 public:
  StakeoutDialogC(StakeoutControllerC* controller, STO::TPS::TpsStakeoutModelC* model)
      : TpsStakeoutDialogC(controller, model), m_controller(controller), m_model(model) {}
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override {
    return std::make_unique<StakeoutPageDialogC>(m_controller, m_model);
  }
  void SetDialogTitle() override { SetTitle(m_controller->GetTitleText()); }

 private:
  StakeoutControllerC* m_controller;
  STO::TPS::TpsStakeoutModelC* m_model;
};

Net::ChannelSettingsS GetChannelSettings(const ModelT& model) {
  using Net::TransportT;
  const auto port = [&model](int item) {
    int number = 0;
    model.GetItemVal(item, number);
    return uint16_t(number);
  };
  Net::ChannelSettingsS settings;
  switch (model.GetInterfaceType()) {
    case GUIEx::IT_ApplRemoteInterfaceByName:
      model.GetItemVal(ModelT::MI_ApplRemoteDeviceName, settings.device);
      break;
    case GUIEx::IT_ApplRemoteInterface:
      settings.transport = TransportT::Interface;
      model.GetItemVal(ModelT::MI_ApplRemoteInterface, settings.interface);
      break;
    case GUIEx::IT_Tcp: {
      bool isServer = false;
      model.GetItemVal(ModelT::MI_TcpServer, isServer);
      settings.transport = isServer ? TransportT::TcpServer : TransportT::TcpClient;
      settings.address = model.GetTcpAddress();
      settings.port = port(ModelT::MI_TcpPort);
      break;
    }
    case GUIEx::IT_Udp:
      settings.transport = TransportT::Udp;
      settings.address = model.GetUdpAddress();
      settings.port = port(ModelT::MI_UdpPort);
      break;
    case GUIEx::IT_Serial:
      settings.transport = TransportT::Serial;
      settings.serialPort =
          StringC::Formatted(L"COM%d", int(port(ModelT::MI_SerialPort)));  // also while it is unplugged
      settings.line = model.GetSerialSettings();
      break;
  }
  return settings;
}
}

StakeoutControllerC::StakeoutControllerC()
    : TpsStakeoutControllerC(nullptr, nullptr, false, true), m_interface(new ModelT(HYB_APP_ID, ARCHIVE_KEY)) {
  m_interface->SetItemVal(ModelT::MI_ApplRemoteDeviceName, L"Mark Feed");
  m_linkObserver.Attach(m_link.GetChannel().GetSubject());
  GetStakeModel()->Set("HideSHFK3", true);  // the previous point is on F4
  auto* dialog = AddDialog(DLG_STAKEOUT, std::make_unique<StakeoutDialogC>(this, &GetTpsModel()));
  SetActiveDialog(DLG_STAKEOUT, false);
  EnableQuickCode(dialog->GetQuickCodeSubject());
}

// ---- the link

void StakeoutControllerC::OnInitController() {
  m_interface->Load();
  m_interface->Store();  // settings that are cancelled come back from there, also the first ones
  TpsStakeoutControllerC::OnInitController();
}

void StakeoutControllerC::OnControllerActivated() {
  TpsStakeoutControllerC::OnControllerActivated();
  SetMeasFunctionKeys(GetMeasState());
  m_onTurned.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction));  // after the base, which computes first
  Connect();
}

// Another design job may have been chosen in front.
void StakeoutControllerC::OnReturned() {
  TpsStakeoutControllerC::OnReturned();
  const ABL::PointSelectionCtrlC* line = GetStakePage() ? GetStakePage()->GetPtIdCtrl() : nullptr;
  if (line && std::ranges::count(GetStakeJobs(), line->GetDatabase()) == 0) TakeStakeJob();
  if (!(GetStakeModel()->GetStakePtId() == m_toldId)) OnPointSelected();  // it was renamed in front
}

void StakeoutControllerC::TakeStakeJob() {
  GSV::JobVecT shown = GetStakeJobs();
  shown.push_back(ABL::GetMeasJob());
  GetGsvCtrl()->SetJobs(shown);
  STO::StakePageDialogC& page = *GetStakePage();
  page.BuildDialog();
  page.GetPtIdCtrl()->GoToFirst();
  page.OnPointIdChanged(1, 0);
}

std::unique_ptr<GUI::ControllerC> StakeoutControllerC::MakeConfig() {
  auto config = TpsStakeoutControllerC::MakeConfig();
  if (auto* tabs = dynamic_cast<GUI::TabbedControllerC*>(config.get()))
    tabs->AddPage(std::make_unique<GUIEx::InterfaceCfgPage>(m_interface.Get()), Text(TT_HYB_INTERFACE));
  return config;
}

void StakeoutControllerC::Connect() {
  const Net::ChannelSettingsS settings = GetChannelSettings(*m_interface);
  m_isFailureTold = false;
  if (m_link.Connect(settings)) {
    if (settings.transport == Net::TransportT::TcpServer && !m_link.IsConnected())
      GUI::ShowInfo(Text(I_HYB_TCP_SERVER_ON));
    return;
  }
  m_isFailureTold = true;
  if (settings.transport == Net::TransportT::Device)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 8001, HYB_APP_ID, M_HYB_DEVICE_NAME_MANDATORY,
                     GUI::MessageDialogC::MBR_Ok, -1, settings.device, HostText(HOST_Port1));
  GUI::ShowInfo(Text(I_HYB_FAIL_INTERFACE));
}

void StakeoutControllerC::OnLinkStateChanged(int event, int) {
  static const std::map<int, TextTokenT> texts = {{ChannelT::CE_ClientConnected, I_HYB_CLIENT_CONNECTED},
                                                  {ChannelT::CE_ClientGone, I_HYB_CLIENT_DISCONNECTED},
                                                  {ChannelT::CE_Connected, I_HYB_CONNECTED},
                                                  {ChannelT::CE_Gone, I_HYB_DISCONNECTED},
                                                  {ChannelT::CE_NotReached, I_HYB_FAIL_INTERFACE}};
  const auto text = texts.find(event);
  if (text == texts.end()) return;
  const bool isKnown = event == ChannelT::CE_NotReached && std::exchange(m_isFailureTold, true);
  if (event != ChannelT::CE_NotReached) m_isFailureTold = false;
  if (!isKnown) GUI::ShowInfo(Text(text->second));
  if (STO::StakeoutDialogC* dialog = GetStakeDialog()) dialog->SetDialogTitle();
}

StringC StakeoutControllerC::GetTitleText() const {
  return Text(m_link.IsConnected() ? T_HYB_TITLE : T_HYB_TITLE_NO_LINK);
}

// ---- what the peer hears

void StakeoutControllerC::OnPointSelected() {
  m_toldId = GetStakeModel()->GetStakePtId();
  if (m_link.IsConnected() && !m_link.SendPointSelectionChangedEvent(m_toldId)) ShowSendFailure();
}

void StakeoutControllerC::OnOperationDistEvent(int event, int op) {
  TpsStakeoutControllerC::OnOperationDistEvent(event, op);
  if (op != 1 || event == ABL::OE_Start) return;
  unsigned code = event == ABL::OE_Fail ? RC_DistFailed : RC_Aborted;
  if (event == ABL::OE_Success) code = IO::RC_Ok;
  const bool isMeanToCome = IO::IsMeanToCome(*this);
  const bool isAnswered = !(event == ABL::OE_Success && isMeanToCome) && m_link.Answer(CMD_DistStart, code);
  m_sight.OnEnded();
  if (isAnswered && isMeanToCome) StopMeas();  // it failed, and would go on where the prism is carried next
  SDI::PositionC measured;
  if (event != ABL::OE_Success || !m_link.IsConnected() || !GetMeasured(measured)) return;
  CalcResults();
  m_toldPlace = GetSurveyModel()->GetPosition();
  SendMeasurement(measured);
}

void StakeoutControllerC::OnTurned(int, int) {
  if (const auto turned = GetTurned()) TellPlace(*turned);
}
void StakeoutControllerC::OnMeasPosChanged(int event, int handle) {
  TpsStakeoutControllerC::OnMeasPosChanged(event, handle);
  const bool isCorrected = handle == 0 && IsDistanceMeasured();  // a new distance follows its answer
  if (isCorrected) TellPlace(GetTurned().value_or(GetSurveyModel()->GetPosition()));
}
void StakeoutControllerC::TellPlace(const SDI::PositionC& shown) {
  SDI::PositionC place;
  if (!m_link.IsConnected() || shown == m_toldPlace || !GetGridConverter()->Convert(shown, place)) return;
  m_toldPlace = shown;
  SendMeasurement(place);
}

// With the design height that the page shows, be it of the terrain.
void StakeoutControllerC::SendMeasurement(const SDI::PositionC& measured) {
  SDI::PositionC design = GetStakeModel()->GetStakePos();
  if (UsesDtmHeight() && !RetrieveDtmLevel(design, false))
    design.SetCoordinates({design.GetOrd1(), design.GetOrd2(), SDI::NO_HEIGHT});
  if (!m_link.SendMeasurementEvent(GetTpsModel(), design, measured)) ShowSendFailure();
}

void StakeoutControllerC::ShowSendFailure() {
  constexpr double again = 5.0 / 86400;
  const double now = BSS::ClockC::Instance().Now();
  if (std::abs(now - m_failureShown) < again) return;
  m_failureShown = now;
  GUI::ShowInfo(Text(I_HYB_UNABLED_SENT_DATA));
}

// ---- what the peer asks for

bool StakeoutControllerC::IsReady() const { return IO::IsInFront(*this); }

bool StakeoutControllerC::CmdStartDistance() {
  return m_sight.Begin(IO::PeerSightC::PS_Distance, [this] { return StartDist(); });
}
void StakeoutControllerC::OnTargetPointMeasFinished(int result) {
  const GUI::UnattendedC silent(0);  // a turn to the peer's next point may have waited for this one
  TpsStakeoutControllerC::OnTargetPointMeasFinished(result);
  if (!m_sight.GoesOn()) m_link.Answer(CMD_Store, result == TBL::MR_Ok ? IO::RC_Ok : unsigned(RC_DistMandatory));
}

bool StakeoutControllerC::CmdStore() {
  return IO::FinishEdit(*this) && IsDistanceMeasured() &&
         m_sight.Begin(IO::PeerSightC::PS_Point, [this] { return ExecuteStore(); });
}
bool StakeoutControllerC::Store() {
  return m_sight.Store([this] { return TpsStakeoutControllerC::Store(); });
}

bool StakeoutControllerC::StepPoint(bool forward) {
  STO::StakePageDialogC* page = GetStakePage();
  if (!page || !page->StepWrapped(forward)) return false;
  RecomputeAndRefresh();
  return true;
}

bool StakeoutControllerC::StepAlone(bool forward) {
  if (IsMeasuringPoint() || IsFirstFaceMeasured()) return false;  // the user's point comes first
  SetUnattended(true);                                            // the telescope may have to turn there
  const bool isDone = IO::FinishEdit(*this) && StepPoint(forward);
  SetUnattended(false);
  return isDone;
}

bool StakeoutControllerC::CmdSearchReflector(int kind) {
  if (GetController(CTL_Search)) return false;
  return m_sight.Begin(IO::PeerSightC::PS_Distance, [&] {
    AddController(CTL_Search, std::make_unique<TBL::PrismSearchControllerC>(kind));
    return SetActiveController(CTL_Search);
  });
}

void StakeoutControllerC::OnActiveControllerClosed(int id, int result) {
  TpsStakeoutControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Search) {
    RemoveController(id);
    m_sight.OnEnded();
    m_link.Answer(CMD_ReflectorSearch, result == GUI::EC_KEY_CONT ? IO::RC_Ok : unsigned(RC_Aborted));
  }
  if (id == CTL_CONFIG && result == GUI::EC_KEY_CONT) {
    m_interface->Store();
    Connect();
    GetStakeDialog()->SetDialogTitle();  // the former peer may have been let go
  } else if (id == CTL_CONFIG) {
    m_interface->Load();
  }
}

// ---- keys

void StakeoutControllerC::SetMeasFunctionKeys(TBL::SurveyStateT state) {
  TpsStakeoutControllerC::SetMeasFunctionKeys(state);
  SetFunctionKey(GUI::FK4, L"<", this);
  SetFunctionKey(GUI::FK5, L">", this);
  RefreshFunctionKeys();
}
void StakeoutControllerC::OnF4Pressed() { StepPoint(false); }
void StakeoutControllerC::OnF5Pressed() { StepPoint(true); }
}
