#include "WPX_SessionGuard.h"
#include "WPX_Texts.h"
#include "app/Restart.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "base/Queue.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/run/UTLEx_Space.h"
#include "brannlib/run/UTLEx_TotalStationTester.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "config/WPX_AppConfig.h"
#include "editors/WPX_SetTable.h"
#include "gui/Message.h"
#include "measure/TblMeasurement.h"
#include "measure/WPX_SetupMenu.h"
#include "measure/WPX_StartMenu.h"
#include "model/WPX_AppModel.h"
#include "remote/WPX_RemoteController.h"
#include "report/WPX_ExportMenu.h"
#include "results/WPX_ActivityLog.h"
#include "results/WPX_ResultsController.h"
#include "results/WPX_SetResults.h"
#include "sets/WPX_ReflectorNames.h"

namespace WPX {
namespace {
constexpr int MSG_NoAtr = 1870, MSG_TakeControl = 8000, MSG_SendFiles = 8003, MSG_SendMessages = 8005,
              SECONDS_TO_ANSWER = 10;
constexpr const char* LOG_CHANNEL = "WatchPost";

using BoxT = GUI::MessageDialogC;
int Ask(int number, TextTokenT question) {
  return GUI::ShowMessage(BoxT::MT_Question, number, Text(question), BoxT::MBR_Yes | BoxT::MBR_No, -1,
                          SECONDS_TO_ANSWER);
}
// Without an answer it goes on: nobody may be there.
bool Agrees(int number, TextTokenT question) { return Ask(number, question) != BoxT::MBR_No; }

void LogWhatIsFree() {
  UTLEx::LogFreeSpaceOnDevices(LOG_CHANNEL);
  UTLEx::CmdCheckFreeMemory(LOG_CHANNEL).Execute();
}
}

// Watches prisms for weeks: sets of them, the station they are seen from, cycles by themselves, and what has moved.
class Application : public ABL::StandardAppC {
 public:
  Application();
  ~Application() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override;
  void OnJobEdited() override;
  bool HoldsJob() const override;

 private:
  enum ControllerT {
    CTL_Remote = 2,
    CTL_Setup = 100,
    CTL_MonitoringSets = 200,
    CTL_MonitoringMenu = 202,
    CTL_MonitoringSurvey = 203,
    CTL_Results = 300,
    CTL_SetResults = 302,
    CTL_Export = 400
  };
  enum { DLG_MainMenu = 100 };

  void AddMainMenu();
  void ShowMainMenu();
  void Show(int id);
  void StartRun(const RunS&);
  void TakeSettings();
  void EndRun(int result);
  void LeaveRun();
  void Restore(int, int);
  void SendPending();
  void SendMessages();
  void OnEngine(int event, int state);
  void UpdateFirstApp(bool isMeasuring);
  void OnMenu(int event, int entry);

  // ---- Control from outside

  void ChangeAppState(Message&);
  void AskForControl(Message);
  void HandOver();
  void UpdateRemoteMode();
  RemoteController* GetRemote() const;

  const Ptr<AppModel> m_model{new AppModel};
  const TBLEx::FirstFaceC m_firstFace;
  SessionGuard m_session;
  ComAdapter m_link{*m_model, m_session};
  bool m_isAskedForControl = false, m_isHandingOver = false;
  std::optional<int> m_endedRun;  // with this result, beneath the settings
  OBS::SubjectC m_started;
  OBS::ObserverC m_onStarted{this, &Application::Restore}, m_onMenu{this, &Application::OnMenu},
      m_onEngine{this, &Application::OnEngine};
};

Application::Application() : StandardAppC(WPX_APP_ID) {
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  m_onStarted.Attach(m_started);
  m_onEngine.Attach(m_model->GetEngineSubject());
  m_model->SetReporter(&m_link);
  m_link.SetStateChanger([this](Message& message) { ChangeAppState(message); });
}
Application::~Application() {
  BSS::EventQueueC::Ui().Cancel(this);
  m_model->SetReporter(nullptr);
}

void Application::OnJobEdited() {
  auto* choice = GetController(CTL_Results);
  auto* results = choice ? choice->GetController(CTL_SetResults) : GetController(CTL_SetResults);
  if (results) dynamic_cast<SetResultsTabbedController&>(*results).OnJobEdited();
}

bool Application::HoldsJob() const {
  const auto* setup = GetController(CTL_Setup);
  return GetController(CTL_MonitoringSurvey) || GetController(CTL_Remote) ||
         (setup && dynamic_cast<MeasurementEngineI*>(setup->GetActiveController()));
}

ABL::StandardAppC::ScreenT Application::CreateSettings() { return std::make_unique<AppConfigController>(*m_model); }

// ---- Start and end

void Application::OnInitApplication() {
  LogWhatIsFree();
  LogReflectors();
  IO::Directory::CopyNewerFiles(L"*.xsl");
  QTN_ASSERT(SetModel(m_model.Get()));
  m_model->LoadConfig();
  m_model->InitCloudServices();
  AddMainMenu();
  StandardAppC::OnInitApplication();
  const bool wasCutOff = m_session.Begin();
  m_link.RestoreMessages();
  if (m_model->IsRemoteModeSet()) m_link.Connect();
  if (wasCutOff) return m_started.Post(0);
  m_model->StopScheduler();  // what a former run had planned
  TPI::InstrumentInfoC instrument;
  if (instrument.Get() && !(instrument.GetCapabilities() & TPI::CAP_Aiming))
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NoAtr, Text(M_NO_ATR));
  SendPending();
  SendMessages();
  if (m_model->IsRemoteModeSet()) Show(CTL_Remote);
}

// What could not be sent before.
void Application::SendPending() {
  CloudUploader& uploader = m_model->GetUploader();
  if (uploader.GetPending().empty()) return;
  const int answer = Ask(MSG_SendFiles, M_WPX_SEND_FILES_NOW);
  if (answer == BoxT::MBR_No) return void(m_model->GetScheduler().Remove(EVENT_SendPending));
  if (answer == BoxT::MBR_Yes && !uploader.GetPending(SERVICE_Strongbox).empty()) SignInToDrive();
  uploader.SendPending();
}
void Application::SendMessages() {
  if (m_link.IsOn() && m_link.HasMessages())
    Agrees(MSG_SendMessages, M_WPX_SEND_MESSAGES) ? m_link.SendMessages() : m_link.DropMessages();
}

void Application::OnApplicationClosed(int result) {
  StandardAppC::OnApplicationClosed(result);
  m_link.Disconnect();
  if (ABL::RestartC::IsRequested()) return;  // the run goes on after it
  m_model->StopScheduler();
  m_model->StoreConfig();
  m_session.End();
  m_firstFace.TurnBack();
}

// A run that was cut off. A cycle that is due starts at once, behind a setup that was missed. All else waits for its
// next time.
void Application::Restore(int, int) {
  const SessionState former = m_session.Get();
  const StringC name = former.ActiveSetName;
  const auto sets = MakePtr<MonitoringModel>();
  const bool goesOn = m_session.Ask();
  SendMessages();
  if (!goesOn) {
    m_model->StopScheduler();
    m_model->StoreConfig();
    ABL::RestartC::SetFirstApp(0);
  } else if (IsRemote(former.AppState)) {
    Show(CTL_Remote);
    GetRemote()->Resume(former);
  } else if (sets->Load(name) == PositionSetModel::E_Ok && !name.IsEmpty()) {
    m_model->SetActiveSet(sets->GetMonitoringSet());
    if (const StringC missing = GetDeletedText(*m_model->GetMonitoringSet()); !missing.IsEmpty())
      ActivityLog::Write("MeasSet", -1, missing);
    m_model->GetMonitoringSet()->CycleCount = GetLastCycleNumber(*m_model->GetMonitoringSet(), former.LastCycleBefore);
    StartRun({.StartNow = former.MeasuringState != MeasurementEngineI::S_Paused || m_model->IsCycleDue()});
  } else {
    const StringC text = Text(M_SET_GONE, name);
    ActivityLog::Write("MeasSet", -1, text);
    GUI::ShowInfo(text);
    m_model->StopScheduler();
  }
  m_session.RestoreDone();
  m_model->GetUploader().SendPending();
}

// ---- The way through the app

void Application::AddMainMenu() {
  auto* menu = AddDialog(DLG_MainMenu, std::make_unique<GUIEx::RadioButtonMenuDialog>());
  menu->SetTitle(Text(T_WPX_APPLICATION_NAME));
  menu->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(P_WPX_WORK_TODO_REQUEST));
  menu->AddItem(Text(P_WPX_MEASURE_SET), CTL_MonitoringSets);
  menu->AddItem(Text(P_WPX_SETUP_INSTRUMENT), CTL_Setup);
  menu->AddItem(Text(P_WPX_MANAGE_RESULTS), CTL_Results);
  menu->AddItem(Text(P_WPX_EXPORT_JOB_DATA), CTL_Export);
  menu->SelectItem(CTL_MonitoringSets);
  m_onMenu.Attach(menu->GetSubject());
  QTN_ASSERT(SetActiveDialog(DLG_MainMenu, false));
}

void Application::OnMenu(int event, int entry) {
  if (event != GUIEx::MENU_Confirmed) return;
  const bool isActive = ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps);
  if (!isActive && (entry == CTL_MonitoringSets || entry == CTL_Setup)) TBL::MeasurementC::CheckSensor(true);
  Show(entry);
}

void Application::ShowMainMenu() {
  QTN_ASSERT(SetActiveDialog(DLG_MainMenu, true));
  m_link.SetAppState(AS_MainMenu);
}

void Application::Show(int id) {
  const auto make = [&]() -> ScreenT {
    switch (id) {
      case CTL_Remote:
        return std::make_unique<RemoteController>(*m_model, m_link);
      case CTL_Setup:
        return std::make_unique<SetupMenuCtl>(*m_model);
      case CTL_MonitoringSets:
        return std::make_unique<MonitoringSetTableCtl>(MakePtr<MonitoringModel>().Get());
      case CTL_MonitoringMenu:
        return std::make_unique<MonitoringMeasMenuCtl>(*m_model);
      case CTL_Results:
        return std::make_unique<ResultsController>(*m_model);
      case CTL_Export:
        return std::make_unique<ExportMenuCtl>(*m_model);
      default:
        return nullptr;
    }
  };
  m_endedRun.reset();  // this page stands in the place of its results
  QTN_ASSERT(Run(id, make));
  if (id == CTL_Remote) UpdateFirstApp(false);
  if (id == CTL_Results || id == CTL_Export) return;
  m_link.SetAppState(id == CTL_Remote ? AS_Remote : id == CTL_Setup ? AS_ResectionConfig : AS_MonitoringConfig);
}

void Application::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_MonitoringSets && result == GUI::EC_KEY_CONT)
    m_model->SetActiveSet(dynamic_cast<MonitoringModel&>(*GetController(id)->GetModel()).GetMonitoringSet());
  StandardAppC::OnActiveControllerClosed(id, result);
  if (id == CTL_Settings && result == GUI::EC_KEY_CONT) {
    m_model->InitCloudServices();
    if (m_model->GetEngine()) m_model->InitScheduler();  // the run goes on with them
    UpdateRemoteMode();
    SendPending();  // an account may be right by now
  }
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_Settings && !m_isHandingOver) return LeaveRun();
  RemoveController(id);
  if (m_isHandingOver) return HandOver();
  const bool isDone = result == GUI::EC_KEY_CONT;
  if (id == CTL_MonitoringSets && isDone) {
    Show(CTL_MonitoringMenu);
  } else if (id == CTL_MonitoringMenu) {
    isDone ? StartRun({.ChecksFirst = true}) : Show(CTL_MonitoringSets);
  } else if (id == CTL_MonitoringSurvey) {
    EndRun(result);
  } else if (id == CTL_Remote) {
    UpdateFirstApp(false);
    m_link.SetAppState(AS_Unknown);
    QTN_ASSERT(SetActiveDialog(DLG_MainMenu, IsActive()));
  } else if (id == CTL_SetResults) {
    Show(CTL_MonitoringMenu);
  } else {
    ShowMainMenu();
  }
}

// ---- A run

void Application::StartRun(const RunS& how) {
  auto run = CreateMonitoringMeas(*m_model, how);
  if (!run) return;
  const auto setups = MakePtr<ResectionModel>();  // those of this job, whoever planned them and when
  setups->Load({});
  const auto setup = setups->GetResectionSet();
  if (how.ChecksFirst && setup && setup->ScheduleMethod == Time::FT_Scheduled) TellDeleted(*setup);
  m_model->SetActiveSet(setup);
  LogReflectors();
  QTN_ASSERT(AddController(CTL_MonitoringSurvey, std::move(run)) &&
             SetActiveController(CTL_MonitoringSurvey, IsActive()));
  m_session.Change([&](SessionState& state) { state.ActiveSetName = m_model->GetMonitoringSet()->Name; });
  m_link.SetAppState(AS_MonitoringSurvey);
}

// Into the job, too: a run that is cut off goes on with them.
void Application::TakeSettings() {
  const auto set = m_model->GetMonitoringSet();
  const bool storesPoints = m_model->GetEngineeringSettings().StoreMeasPoint;
  if (std::exchange(set->StoreMeasPoint, storesPoints) == storesPoints) return;
  const auto sets = MakePtr<MonitoringModel>();
  sets->SetSet(set);
  QTN_ASSERT(sets->Save());
}

void Application::OnEngine(int event, int state) {
  if (event == MeasurementEngineI::EE_SetCompleted) LogWhatIsFree();
  if (event != MeasurementEngineI::EE_State) return;
  // By the calendar it is on before its first cycle, too.
  if (state == MeasurementEngineI::S_Idle && m_model->GetScheduler().GetEvent(EVENT_MeasSet))
    state = MeasurementEngineI::S_Paused;
  m_session.RestoreDone();
  // Whoever stops a run and starts it anew may have changed them meanwhile.
  const bool isStarted = MeasurementEngineI::IsOn(state) && !MeasurementEngineI::IsOn(m_session.Get().MeasuringState);
  if (isStarted && GetController(CTL_MonitoringSurvey)) TakeSettings();
  const MonitoringSet& set = *m_model->GetMonitoringSet();
  m_session.Change([&](SessionState& session) {
    session.ActiveSetName = set.Name;
    session.MeasuringState = state;
    if (set.CycleCount == 0) session.LastCycleBefore = GetLastCycleId(set);
  });
  UpdateFirstApp(MeasurementEngineI::IsOn(state));
  m_model->StoreConfig();
}

// The program has to come back to what goes on without a user.
void Application::UpdateFirstApp(bool isMeasuring) {
  const int first = isMeasuring || GetRemote() ? WPX_APP_ID : 0;
  if (ABL::RestartC::GetFirstApp() != first) ABL::RestartC::SetFirstApp(first);
}

void Application::EndRun(int result) {
  m_model->StopScheduler();
  m_model->StoreConfig();
  m_endedRun = result;
  LeaveRun();
}

// Behind a run stand its results or the start of the next one. Settings in front stay there until the user leaves them.
void Application::LeaveRun() {
  const auto result = GetActiveController() ? std::nullopt : std::exchange(m_endedRun, {});
  if (!result) return;
  const bool showsResults = m_model->GetMode() == AppModel::MM_MeasureAndResults && *result == GUI::EC_KEY_CONT;
  ScreenT results;
  if (showsResults) {
    auto measured = std::make_shared<ResultsModel>(m_model->GetMonitoringSet());
    measured->SetLastCycleBefore(m_session.Get().LastCycleBefore);
    results = CreateSetResults(*m_model, std::move(measured));
  }
  if (results && QTN_ASSERT(AddController(CTL_SetResults, std::move(results))))
    QTN_ASSERT(SetActiveController(CTL_SetResults, IsActive()));
  else
    Show(CTL_MonitoringMenu);
}

// ---- Control from outside

RemoteController* Application::GetRemote() const { return dynamic_cast<RemoteController*>(GetController(CTL_Remote)); }

void Application::UpdateRemoteMode() {
  if (!m_model->IsRemoteModeSet()) {
    m_link.Disconnect();
    if (GetRemote() && !GetRemote()->GetActiveController()) GetRemote()->Close(GUI::EC_KEY_ESC);
  } else {
    if (!m_link.IsOn()) m_link.Connect();
    if (!GetActiveController()) Show(CTL_Remote);
  }
}

void Application::ChangeAppState(Message& message) {
  RemoteController* remote = GetRemote();
  if (remote && remote->StopRun()) return message.Clear();  // the new state is told when it has ended
  if (GetActiveController() != remote) {
    if (!std::exchange(m_isAskedForControl, true))
      BSS::EventQueueC::Ui().Post([this, request = message] { AskForControl(request); }, this);
    return message.Clear();
  }
  m_link.SetAppState(AS_Remote, &message);
  if (!remote) Show(CTL_Remote);
}

void Application::AskForControl(Message request) {
  const bool isGranted = Agrees(MSG_TakeControl, M_WPX_CONFIRM_TAKE_CONTROL);
  m_isAskedForControl = false;
  if (!isGranted) {
    request.PackAck(ACK_InvalidOperation);
    m_link.SendReply(request);
  } else {
    m_isHandingOver = true;
    m_model->StopScheduler();
    m_model->StoreConfig();
    HandOver();
  }
}

// Closes what is open, one after the other.
void Application::HandOver() {
  if (auto* run = dynamic_cast<MeasurementEngineI*>(GetActiveController())) return run->StopAndClose(GUI::EC_KEY_ESC);
  if (GetActiveController() != GetRemote()) return void(GetActiveController()->Close(GUI::EC_KEY_ESC));
  m_isHandingOver = false;
  GetRemote() ? m_link.TellAppState() : Show(CTL_Remote);
}
}

BRANN_APP(WPX::Application, 15030, "WatchPost", UTLEx::NewStationTesterT<>)
