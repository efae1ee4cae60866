#include "app/StandardApp.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/run/BRANN_App.h"
#include "config/JBC_AppConfig.h"
#include "gui/Menu.h"
#include "lists/JBC_TaskLists.h"
#include "model/JBC_Messages.h"
#include "service/JBC_Commands.h"
#include "stakeout/JBC_StakeoutController.h"

namespace JBC {
// Fetches tasks from the office's service, stakes out the plot of each, and sends back what was done.
class Application : public ABL::StandardAppC {
 public:
  Application() : StandardAppC(JBC_APP_ID) {}
  void OnInitApplication() override;
  void OnApplicationActivated() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  bool GoesOnInOtherJob() const override { return true; }  // each task has a job of its own

 private:
  enum { CTL_Config = 1, CTL_TasksJson = 5, CTL_TasksDb = 6, CTL_Stakeout = 10, DLG_AppMenu = 1 };
  void OnMenuNotification(int event, int entry);
  void RunController(int id);

  Ptr<AppModel> m_model;
  OBS::ObserverC m_onMenu{this, &Application::OnMenuNotification};
};

void Application::OnInitApplication() {
  m_model = new AppModel;
  QTN_ASSERT(SetModel(m_model.Get()));
  IO::Directory::CopyNewerFiles(L"*.xsl*");
  auto* menu = AddDialog(DLG_AppMenu, std::make_unique<GUI::GraphMenuDialogC>());
  menu->SetTitle(Text(T_JBC_MAIN_MENU));
  const auto icon = [](const wchar_t* name) { return GUI::GetAppResourceUrl(JBC_APP_ID, name); };
  menu->AddItem(icon(L"Inbox_$SCALEFACTOR$.png"), icon(L"InboxFocus_$SCALEFACTOR$.png"), Text(MT_JBC_PD_INBOX), {},
                nullptr, CTL_TasksJson);
  menu->AddItem(icon(L"Qvb_$SCALEFACTOR$.png"), icon(L"QvbFocus_$SCALEFACTOR$.png"), Text(MT_JBC_DB_TASKS), {}, nullptr,
                CTL_TasksDb);
  menu->AddItem(icon(L"Settings_$SCALEFACTOR$.png"), icon(L"SettingsFocus_$SCALEFACTOR$.png"), Text(MT_JBC_SETTINGS),
                {}, nullptr, CTL_Config);
  m_onMenu.Attach(menu->GetSubject());
  QTN_ASSERT(SetActiveDialog(DLG_AppMenu, false));
  StandardAppC::OnInitApplication();
}

void Application::OnApplicationActivated() {
  StandardAppC::OnApplicationActivated();
  if (m_model->GetText(AppModel::MI_PlotDeskUser).IsEmpty() || m_model->GetText(AppModel::MI_PlotDeskPass).IsEmpty())
    RunController(CTL_Config);
}

void Application::OnMenuNotification(int event, int entry) {
  if (event != GUI::CE_MenuChosen) return;
  if (entry == CTL_TasksJson && Ask(M_JBC_CONFIRM_CONNECT) && !CmdDownloadTasks(*m_model).Execute()) return;
  RunController(entry);
}

void Application::RunController(int id) {
  QTN_ASSERT(Run(id, [&]() -> ScreenT {
    switch (id) {
      case CTL_Config:
        return std::make_unique<AppConfigController>(*m_model);
      case CTL_TasksJson:
        return std::make_unique<TasksJsonController>(*m_model);
      case CTL_TasksDb:
        return std::make_unique<TasksDbController>(*m_model);
      default:
        return std::make_unique<StakeoutController>(*m_model);
    }
  }));
}

void Application::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_TasksJson && result == GUI::EC_KEY_CONT)
    RunController(CTL_Stakeout);
  else if (id == CTL_Stakeout)
    RunController(CTL_TasksJson);
}
}

BRANN_APP(JBC::Application, 15051, "JBC_JobCourier")
