#include "WPX_Application.h"

#include "WPX_Texts.h"
#include "app/Restart.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/run/UTLEx_Space.h"
#include "config/WPX_AppConfig.h"
#include "editors/WPX_SetTable.h"
#include "gui/Message.h"
#include "measure/WPX_SetupMenu.h"
#include "measure/WPX_StartMenu.h"
#include "report/WPX_ExportMenu.h"
#include "results/WPX_ActivityLog.h"
#include "results/WPX_SetResults.h"

namespace WPX {
namespace {
constexpr int EVENT_Confirmed = 2004, MSG_NoAtr = 1870, MSG_SendFiles = 8003;
constexpr const char* LOG_CHANNEL = "WatchPost";
}

Application::Application() : StandardAppC(WPX_APP_ID) {
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  m_onStarted.Attach(m_started);
}

ABL::StandardAppC::ScreenT Application::CreateSettings() { return std::make_unique<AppConfigController>(*m_model); }

// ---- Start and end

void Application::OnInitApplication() {
  UTLEx::LogFreeSpaceOnDevices(LOG_CHANNEL);
  UTLEx::CmdCheckFreeMemory(LOG_CHANNEL).Execute();
  IO::Directory::CopyNewerFiles(L"*.xsl");
  QTN_ASSERT(SetModel(m_model.Get()));
  m_model->LoadConfig();
  m_model->InitCloudServices();
  AddMainMenu();
  StandardAppC::OnInitApplication();
  if (m_session.Begin()) return m_started.Post(0);
  m_model->StopScheduler();  // what a former run had planned
  TPI::InstrumentInfoC instrument;
  if (instrument.Get() && !(instrument.GetCapabilities() & TPI::CAP_Aiming))
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_NoAtr, Text(M_NO_ATR));
  SendPending();
}

// What a former run could not send. Without an answer it goes out.
void Application::SendPending() {
  using BoxT = GUI::MessageDialogC;
  constexpr int secondsToAnswer = 10;
  if (m_model->GetUploader().GetPending().empty()) return;
  if (GUI::ShowMessage(BoxT::MT_Question, MSG_SendFiles, Text(M_WPX_SEND_FILES_NOW), BoxT::MBR_Yes | BoxT::MBR_No, -1,
                       secondsToAnswer) != BoxT::MBR_No)
    m_model->GetUploader().SendPending();
}

void Application::OnApplicationClosed(int result) {
  StandardAppC::OnApplicationClosed(result);
  if (ABL::RestartC::IsRequested()) return;  // the run goes on after it
  m_model->StopScheduler();
  m_model->StoreConfig();
  m_session.End();
}

// A run that was cut off. A cycle that is due starts at once, all else waits for its next time.
void Application::Restore(int, int) {
  const StringC name = m_session.Get().ActiveSetName;
  const auto sets = MakePtr<MonitoringModel>();
  if (!m_session.Ask()) {
    m_model->StopScheduler();
    m_model->StoreConfig();
    ABL::RestartC::SetFirstApp(0);
  } else if (sets->Load(name) == PositionSetModel::E_Ok && !name.IsEmpty()) {
    m_model->SetActiveSet(sets->GetMonitoringSet());
    const auto setups = MakePtr<ResectionModel>();
    if (setups->Load({}) == PositionSetModel::E_Ok) m_model->SetActiveSet(setups->GetResectionSet());
    m_model->GetMonitoringSet()->CycleCount = GetLastCycleNumber(*m_model->GetMonitoringSet());
    StartRun(IsCycleDue());
  } else {
    StringC text;
    text.Format(Text(M_SET_GONE), name);
    ActivityLog::Write("MeasSet", -1, text);
    GUI::ShowInfo(text);
    m_model->StopScheduler();
  }
  m_session.RestoreDone();
  m_model->GetUploader().SendPending();
}

bool Application::IsCycleDue() const {
  const AppModel::ModeT mode = m_model->GetMode();
  double next = 0;
  return (mode != AppModel::MM_MeasureEvery && mode != AppModel::MM_MeasureScheduled) ||
         m_session.Get().MeasuringState != MeasurementEngineI::S_Paused ||
         (m_model->GetItemVal(AppModel::MI_NextSet, next) && next <= BSS::ClockC::Instance().NowUtc());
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
  if (event == EVENT_Confirmed) Show(entry);
}

void Application::ShowMainMenu() {
  QTN_ASSERT(SetActiveDialog(DLG_MainMenu, true));
  m_session.Change([](SessionState& state) { state.AppState = AS_MainMenu; });
}

void Application::Show(int id) {
  const auto make = [&]() -> ScreenT {
    switch (id) {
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
  QTN_ASSERT(Run(id, make));
  if (id == CTL_Results || id == CTL_Export) return;
  m_session.Change(
      [&](SessionState& state) { state.AppState = id == CTL_Setup ? AS_ResectionConfig : AS_MonitoringConfig; });
}

void Application::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_MonitoringSets && result == GUI::EC_KEY_CONT)
    m_model->SetActiveSet(dynamic_cast<MonitoringModel&>(*GetController(id)->GetModel()).GetMonitoringSet());
  StandardAppC::OnActiveControllerClosed(id, result);
  if (id == CTL_Settings && result == GUI::EC_KEY_CONT) {
    m_model->InitCloudServices();
    if (m_model->GetEngine()) m_model->InitScheduler();  // the run goes on with them
  }
  if (result == GUI::EC_KEY_QUIT || id == CTL_Settings) return;
  RemoveController(id);
  const bool isDone = result == GUI::EC_KEY_CONT;
  if (id == CTL_MonitoringSets && isDone) {
    Show(CTL_MonitoringMenu);
  } else if (id == CTL_MonitoringMenu) {
    isDone ? StartRun(false) : Show(CTL_MonitoringSets);
  } else if (id == CTL_MonitoringSurvey) {
    EndRun(result);
  } else if (id == CTL_SetResults) {
    Show(CTL_MonitoringMenu);
  } else {
    ShowMainMenu();
  }
}

// ---- A run

void Application::StartRun(bool now) {
  auto run = CreateMonitoringMeas(*m_model, {.StartNow = now});
  auto* engine = dynamic_cast<MeasurementEngineI*>(run.get());
  if (!engine) return;
  m_onEngine.Detach();
  m_onEngine.Attach(engine->GetEngineSubject());
  QTN_ASSERT(AddController(CTL_MonitoringSurvey, std::move(run)) &&
             SetActiveController(CTL_MonitoringSurvey, IsActive()));
  m_session.Change([&](SessionState& state) {
    state.AppState = AS_MonitoringSurvey;
    state.ActiveSetName = m_model->GetMonitoringSet()->Name;
  });
}

void Application::OnEngine(int event, int state) {
  if (event != MeasurementEngineI::EE_State) return;
  const bool isOn = state != MeasurementEngineI::S_Idle && state != MeasurementEngineI::S_Stoped;
  m_session.RestoreDone();
  m_session.Change([&](SessionState& session) {
    session.ActiveSetName = m_model->GetMonitoringSet()->Name;
    session.MeasuringState = state;
  });
  if (const int first = isOn ? WPX_APP_ID : 0; ABL::RestartC::GetFirstApp() != first) ABL::RestartC::SetFirstApp(first);
  m_model->StoreConfig();
}

void Application::EndRun(int result) {
  const bool showsResults = m_model->GetMode() == AppModel::MM_MeasureAndResults && result == GUI::EC_KEY_CONT;
  m_model->StopScheduler();
  m_model->StoreConfig();
  ScreenT results;
  if (showsResults) {
    TimeRange run{0, std::numeric_limits<double>::max()};
    m_model->GetItemVal(AppModel::MI_MonitoringManualStartDateTime, run.Start);
    auto measured = std::make_shared<ResultsModel>(m_model->GetMonitoringSet());
    measured->SetDateTimeRange(run);
    results = CreateSetResults(*m_model, std::move(measured));
  }
  if (results && QTN_ASSERT(AddController(CTL_SetResults, std::move(results))))
    QTN_ASSERT(SetActiveController(CTL_SetResults, IsActive()));
  else
    Show(CTL_MonitoringMenu);
}
}

BRANN_APP(WPX::Application, 15030, "WatchPost")
