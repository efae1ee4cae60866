#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "app/Jobs.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "calculation/SAU_CalculationCommand.h"
#include "calculation/SAU_CalculationController.h"
#include "calculation/SAU_ReferenceSelection.h"
#include "config/SAU_ConfigController.h"
#include "gui/Message.h"
#include "ifc/SAU_IfcCommand.h"
#include "points/SAU_PointCloudBuilder.h"
#include "report/SAU_ToolsController.h"
#include "results/SAU_ResultsController.h"
#include "results/SAU_SurveyController.h"
#include "surfaces/SAU_MeshTests.h"

namespace SAU {
namespace {
constexpr int MSG_LeaveApp = 8001;
}

// Compares surfaces as they were built with their design.
class Application : public ABL::StandardAppC {
 public:
  Application() : StandardAppC(SAU_APP_ID) {}
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;
  void OnSHF6Pressed() override;  // tools
  bool ConfirmClose(bool esc) override;

 protected:
  ScreenT CreateSettings() override;
  void OnJobEdited() override;
  bool HoldsJob() const override { return GetAppModel().IsCalculated(); }

 private:
  enum StepT {
    CTL_Config = 1,
    CTL_Tools,
    CTL_ReferenceSelection,
    CTL_PointCloud,
    CTL_ColourScale,
    CTL_Calculation,
    CTL_Results,
    CTL_JobSpace,
    CTL_CheckMeasurement,
    CTL_SurveyTps,
    CTL_SurveyGps
  };
  template <class ControllerT>
  void Show(StepT id) {
    QTN_ASSERT(Run(id, [this] { return std::make_unique<ControllerT>(GetAppModel()); }));
  }
  void ShowJobs();
  void ShowColours();
  void ShowResults();
  void ShowSurvey();
  void DefineReference();  // another one, over the results or the survey
  void ShowNext(int closed, int result);
  void ShowKeys();
  void TakeSettings();
  void TakeReference();
  AppModel& GetAppModel() const { return dynamic_cast<AppModel&>(*GetModel()); }
  bool m_isFromViewer = false;              // its selection is the reference
  ODM::DbDatabaseInfoC m_design;            // that the reference is from, or empty
  std::optional<FormerReference> m_former;  // while another one is chosen for the results
  ABL::MeasSysSelectorC m_surveys{this, CTL_SurveyGps, CTL_SurveyTps};
  OBS::ObserverC m_data{[this](int, int) { ShowKeys(); }};  // what tools are made for
};

void Application::OnInitApplication() {
  QTN_ASSERT(SetModel(new AppModel));
  GetAppModel().GetConfigModel()->Load();
  for (const int item : {MI_ReferenceTotalTriangles, MI_ComparedTotalPoints})
    m_data.Attach(GetAppModel().GetItemSubject(item));
  m_isFromViewer = ABL::SelectionManagerC::Instance() != nullptr;
  const bool isReady =
      !m_isFromViewer || CmdCreateRefFromIfcs(GetAppModel(), GetViewerChoice(), L"IFC Faces").Execute();
  if (m_isFromViewer && isReady)
    Show<PointCloudBuilderController>(CTL_PointCloud);
  else if (ABL::JobSpaceSettingsC().IsNeeded())
    ShowJobs();
  else
    Show<ReferenceSelectionController>(CTL_ReferenceSelection);
  StandardAppC::OnInitApplication();
  if (!isReady) return static_cast<void>(Close(GUI::EC_KEY_QUIT));
  ShowKeys();
  if (!GetAppModel().GetConfigModel()->IsDebug()) return;
  GUI::ShowInfo(L"Debug mode ON");
  RunMeshTests();
}

// Tools that stand over the results write what the model has.
void Application::OnJobEdited() {
  AppModel& model = GetAppModel();
  model.FollowPoints();
  model.UpdateStatistics();
  if (const auto design = GetDesignInUse(model); !design.IsEmpty() && design != m_design)
    GUI::ShowInfo(Text(I_SAU_OTHER_DESIGN));
}

Application::ScreenT Application::CreateSettings() {
  const unsigned pages = GetActiveControllerID() == CTL_ColourScale ? PG_Standard & ~PG_Colours : PG_Standard;
  return std::make_unique<AppConfigController>(GetAppModel().GetConfigModel(), pages);
}
void Application::ShowJobs() {
  QTN_ASSERT(Run(CTL_JobSpace, [] {
    auto jobs = std::make_unique<ABL::JobSpaceControllerC>();
    jobs->SetTitle(Text(EPMM_SAU_APP_NAME_MENU));
    return jobs;
  }));
}
void Application::ShowColours() {
  QTN_ASSERT(Run(CTL_ColourScale, [this] {
    auto colours = std::make_unique<AppConfigController>(GetAppModel().GetConfigModel(), PG_Colours,
                                                         Text(T_SAU_DEFINE_COLOR_SCALE));
    colours->RemoveFunctionKey(GUI::SHFK1);  // a step, over which the other settings may open
    return colours;
  }));
}
void Application::ShowResults() {
  const auto measure = [this] { ShowSurvey(); };
  const auto defineReference = [this] { DefineReference(); };
  QTN_ASSERT(Run(CTL_Results, [&]() -> std::unique_ptr<GUI::ControllerC> {
    return std::make_unique<ResultsController>(GetAppModel(), ResultsController::ActionsS{measure, defineReference});
  }));
}
void Application::ShowSurvey() {
  const auto defineReference = [this] { DefineReference(); };
  const int id = m_surveys.GetGnssTpsCtrl(CTL_SurveyTps);
  QTN_ASSERT(Run(id, [&]() -> std::unique_ptr<GUI::ControllerC> {
    if (id == CTL_SurveyGps) return std::make_unique<SurveyGpsController>(GetAppModel(), defineReference);
    return std::make_unique<SurveyTpsController>(GetAppModel(), defineReference);
  }));
}
void Application::DefineReference() {
  m_former.emplace(GetAppModel());
  Show<ReferenceSelectionController>(CTL_ReferenceSelection);
}

void Application::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  ShowNext(id, result);
  ShowKeys();
}

void Application::ShowNext(int id, int result) {
  const bool isForward = result == GUI::EC_KEY_CONT, areResultsOpen = GetActiveControllerID() == CTL_Results;
  switch (id) {
    case CTL_Tools:  // some open the settings
      RemoveController(id);
      return TakeSettings();
    case CTL_Settings:
      return TakeSettings();
    case CTL_JobSpace:
      RemoveController(id);
      if (!isForward) return static_cast<void>(Close(GUI::EC_KEY_QUIT));
      return Show<ReferenceSelectionController>(CTL_ReferenceSelection);
    case CTL_ReferenceSelection:
      if (m_former && !isForward) return m_former.reset();
      if (m_former) return TakeReference();
      if (!isForward) {  // it comes back beneath the question
        dynamic_cast<ReferenceSelectionController&>(*GetController(id)).StayAtAll();
        return static_cast<void>(Close(result, true));
      }
      m_design = GetDesignInUse(GetAppModel());
      return Show<PointCloudBuilderController>(CTL_PointCloud);
    case CTL_PointCloud:
      if (!isForward && m_isFromViewer) return static_cast<void>(Close(GUI::EC_KEY_QUIT));
      if (!isForward) return Show<ReferenceSelectionController>(CTL_ReferenceSelection);
      return ShowColours();
    case CTL_ColourScale:
      RemoveController(id);
      TakeSettings();
      return isForward ? Show<CalculationController>(CTL_Calculation)
                       : Show<PointCloudBuilderController>(CTL_PointCloud);
    case CTL_Calculation:
      RemoveController(id);
      if (!isForward) return ShowColours();
      GetAppModel().SetStartTime(GUI::GetActualTime());
      return GetAppModel().IsCalculated() ? ShowResults() : ShowSurvey();
    case CTL_Results:
      RemoveController(id);
      if (!isForward) return Show<CalculationController>(CTL_Calculation);
      return static_cast<void>(Close(result));
    case CTL_SurveyTps:
    case CTL_SurveyGps:
      RemoveController(id);
      if (m_surveys.IsMeasSysChange(id, result)) return ShowSurvey();
      if (areResultsOpen) return;
      return isForward ? ShowResults() : Show<CalculationController>(CTL_Calculation);
    default:
      break;
  }
}

// A screen that came back while the user read a message has to hear that there are other results since.
void Application::TakeSettings() {
  const bool atOnce = GetController(CTL_Results) || GetController(CTL_SurveyTps) || GetController(CTL_SurveyGps);
  const bool hasChanged = ApplySettings(GetAppModel(), atOnce);
  if (m_former) m_former.emplace(GetAppModel());  // it comes back as the settings want it now
  if (atOnce && hasChanged) GetActiveController()->OnReturned();
}
void Application::TakeReference() {
  if (CalculationCommand(GetAppModel()).Execute())
    m_design = GetDesignInUse(GetAppModel());
  else
    m_former->Restore();
  m_former.reset();
  GetActiveController()->OnReturned();
}

// --- keys of all steps behind the choice of jobs. Settings and tools do not open over one another.

void Application::ShowKeys() {
  const int active = GetActiveControllerID();
  const bool isStep = active != CTL_JobSpace && active != CTL_Settings && active != CTL_Tools;
  const auto show = [this](int key, unsigned text, bool isShown) {
    if (isShown)
      SetFunctionKey(key, HostText(text), this);
    else
      RemoveFunctionKey(key);
  };
  show(GUI::SHFK1, HOST_Settings, isStep);
  show(GUI::SHFK6, HOST_Tools, isStep && ToolsController::IsOffered(GetAppModel()));
  RefreshFunctionKeys();
}
void Application::OnSHF1Pressed() {
  StandardAppC::OnSHF1Pressed();
  ShowKeys();
}
void Application::OnSHF6Pressed() {
  QTN_ASSERT(Run(CTL_Tools, [this] { return std::make_unique<ToolsController>(GetAppModel()); }));
  ShowKeys();
}

bool Application::ConfirmClose(bool esc) {
  if (!ToolsController::IsOffered(GetAppModel())) return StandardAppC::ConfirmClose(esc);
  return GUI::Ask(MSG_LeaveApp, Text(M_SAU_CONFIRM_EXIT_APP));
}
}

BRANN_APP(SAU::Application, 15035, "SAU_ShapeAudit")
