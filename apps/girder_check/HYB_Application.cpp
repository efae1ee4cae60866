#include "HYB_Settings.h"
#include "HYB_Texts.h"
#include "app/Jobs.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/run/UTLEx_StartLog.h"
#include "checks/HYB_BoltStakeoutController.h"
#include "checks/HYB_MeasController.h"
#include "checks/HYB_SelectController.h"
#include "columns/HYB_ColumnCentreMeas.h"
#include "columns/HYB_MeasureMenu.h"
#include "gui/Menu.h"
#include "screens/Marks.h"

namespace HYB {
namespace {
struct TaskEntryT {
  TaskT task;
  TextTokenT name, description;
  const wchar_t* picture;
};
constexpr TaskEntryT TASKS[] = {
    {CM_MeasureColumns, V_HYB_MEAS_MENU, L_HYB_MEAS_MENU, L"MeasColumn"},
    {CM_ColumnPositionAtBase, V_HYB_COL_POS_AT_BASE, L_HYB_COL_POS_AT_BASE, L"ColPositionAtBase"},
    {CM_ColumnSpacing, V_HYB_COL_SPACING, L_HYB_COL_SPACING, L"ColSpacing"},
    {CM_BuildingLength, V_HYB_BUILD_LENGTH, L_HYB_BUILD_LENGTH, L"BuildingOverallLength"},
    {CM_ColumnAlignmentGenerally, V_HYB_COL_ALG_GENERALLY, L_HYB_COL_ALG_GENERALLY, L"ColAlignmentGenerally"},
    {CM_ColumnAlignmentPerimeter, V_HYB_COL_ALG_PERIMETER, L_HYB_COL_ALG_PERIMETER, L"ColAlignmentPerimeter"},
    {CM_ColumnLevelAtBase, V_HYB_COL_LEVEL_AT_BASE, L_HYB_COL_LEVEL_AT_BASE, L"ColLevelAtBase"},
    {CM_ColumnInclinationGenerallyE, V_HYB_COL_INC_GENERALLY_E, L_HYB_COL_INC_GENERALLY_E, L"ColInclinationGenE"},
    {CM_ColumnInclinationPortalFrame, V_HYB_COL_INC_PORTAL_FRAME, L_HYB_COL_INC_PORTAL_FRAME,
     L"ColInclinationPortalFrame"},
    {CM_StakeBolts, V_HYB_STAKE_BOLTS, L_HYB_STAKE_BOLTS, L"StakeBolts"},
    {CM_DistToPlane, V_HYB_DIST_TO_PLANE, L_HYB_DIST_TO_PLANE, L"DistToPlane"},
};

// What to do. The choice of the last time is marked.
class AppMenuController : public GUI::ControllerC {
 public:
  explicit AppMenuController(AppModel& model) : m_model(model) {
    Keep().Load(&model);
    SetTitle(Text(T_HYB_MAIN_MENU));
    m_menu = AddDialog(1, std::make_unique<GUI::BitmapTextSelectDialogC>(1, Text(P_HYB_METHOD)));
    for (const TaskEntryT& entry : TASKS)
      m_menu->AddItem(
          Text(entry.name), Text(entry.description),
          GUI::GetAppResourceUrl(HYB_APP_ID, StringC(L"MenuIcons/") + entry.picture + L"_$SCALEFACTOR$.png"),
          entry.task);
    m_menu->SetSelectedId(model.GetTask());
    SetActiveDialog(1, false);
    SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  }
  void OnF1Pressed() override {
    m_model.SetItemVal(AppModel::MI_Task, m_menu->GetSelectedId());
    QTN_ASSERT(Keep().Store(&m_model));
    Close(GUI::EC_KEY_CONT);
  }

 private:
  static GUIEx::GModelPersistence Keep() {
    constexpr unsigned key = 100;
    GUIEx::GModelPersistence archive(HYB_APP_ID, key, GUIEx::GModelPersistence::InSystem);
    archive.AddItem(AppModel::MI_Task, CM_MeasureColumns, CM_DistToPlane);
    return archive;
  }
  AppModel& m_model;
  GUI::BitmapTextSelectDialogC* m_menu;
};
}

// Steel columns: measured by their corners, checked against their tolerances.
class Application : public ABL::StandardAppC {
 public:
  Application() : StandardAppC(HYB_APP_ID) { AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>()); }

  void OnInitApplication() override {
    UTLEx::LogStart();
    m_model->GetConfigModel().Load();
    IO::Directory::CopyNewerFiles(L"*.xsl");
    StandardAppC::OnInitApplication();
    Show(ABL::JobSpaceSettingsC().IsNeeded() ? CTL_JobSpace : CTL_MainMenu);
  }

  void OnApplicationClosed(int id) override {
    auto& log = UTLEx::ThisAppC::Log();
    log.Write(LOG::Detail, "----------------------------------------------------");
    log.Write(LOG::Detail, "OnApplicationClosed(%d)", id);
    log.Write(LOG::Detail, "====================================================");
    StandardAppC::OnApplicationClosed(id);
  }

  void OnActiveControllerClosed(int id, int result) override {
    StandardAppC::OnActiveControllerClosed(id, result);
    if (result == GUI::EC_KEY_QUIT || id == CTL_Settings) return;
    const bool goesOn = result == GUI::EC_KEY_CONT;
    RemoveController(id);
    if (id == CTL_MainMenu && goesOn)
      Show(FIRST_TASK + m_model->GetTask());
    else if (id == CTL_MainMenu && ABL::JobSpaceSettingsC().IsNeeded())
      Show(CTL_JobSpace);
    else if (id == CTL_MainMenu || (id == CTL_JobSpace && !goesOn))
      Close(result);
    else
      Show(CTL_MainMenu);
  }

 protected:
  ScreenT CreateSettings() override { return std::make_unique<AppConfigController>(m_model->GetConfigModel()); }
  void OnJobEdited() override { m_model->ReadJobs(); }
  bool HoldsJob() const override {  // until the points have given their column
    for (const GUI::AppBaseC* owner = this; owner; owner = owner->GetActiveController())
      if (const auto* survey = dynamic_cast<const ColumnCentreMeasController*>(owner)) return survey->HasNewPoints();
    return false;
  }
  bool UsesDataJob() const override { return true; }

 private:
  static constexpr int CTL_MainMenu = 2, CTL_JobSpace = 3, FIRST_TASK = 3;  // a task's screen has its number plus three

  // The settings change what the lists offer, so they are there between two tasks alone.
  void Show(int id) {
    if (id == CTL_MainMenu)
      SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
    else
      RemoveFunctionKey(GUI::SHFK1);
    QTN_ASSERT(Run(id, [=, this] { return Create(id); }));
  }
  ScreenT Create(int id) {
    if (id == CTL_MainMenu) return std::make_unique<AppMenuController>(*m_model);
    if (id == CTL_JobSpace) {
      auto jobs = std::make_unique<ABL::JobSpaceControllerC>();
      jobs->SetTitle(Text(EPMM_HYB_APP_NAME_MENU));
      return jobs;
    }
    m_model->PrepareJobs();  // other apps may have changed them
    ABL::TellOtherSystemOf(m_model->GetDataJob());
    m_model->SetResultsEmpty();
    const TaskT task = TaskT(id - FIRST_TASK);
    if (task == CM_MeasureColumns) return std::make_unique<MeasureMenuController>(*m_model, false);
    if (task == CM_StakeBolts) return std::make_unique<BoltStakeoutController>();
    const CheckT* check = FindCheck(task);
    if (!QTN_ASSERT(check)) return nullptr;
    if (check->How == HOW_Measure) return std::make_unique<MeasController>(*check, *m_model);
    return std::make_unique<SelectController>(*check, *m_model);
  }

  const Ptr<AppModel> m_model{new AppModel(MakePtr<AppConfigModel>())};
};
}

BRANN_APP(HYB::Application, 15041, "HYB_GirderCheck")
