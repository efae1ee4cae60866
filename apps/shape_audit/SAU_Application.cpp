#include "SAU_Texts.h"
#include "app/Helpers.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "calculation/SAU_CalculationCommand.h"
#include "calculation/SAU_CalculationController.h"
#include "calculation/SAU_ReferenceSelection.h"
#include "config/SAU_ConfigController.h"
#include "gui/Message.h"
#include "ifc/SAU_IfcCommand.h"
#include "layers/SAU_CausewayLayer.h"
#include "points/SAU_PointCloudBuilder.h"
#include "results/SAU_ResultsController.h"
#include "results/SAU_SurveyController.h"
#include "surfaces/SAU_MeshTests.h"

namespace SAU {
namespace {
enum MessageT { MSG_LeaveApp = 8001, MSG_MeshAgain = 8003 };
}

// Compares surfaces as they were built with their design.
class Application : public ABL::StandardAppC {
 public:
  Application() : StandardAppC(SAU_APP_ID) {}
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;

 protected:
  ScreenT CreateSettings() override;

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
  void ShowColours();
  void ShowResults();
  void ShowSurvey();
  void ApplySettings();
  void Recalculate();  // when the results or the survey are open
  AppModel& GetAppModel() const { return dynamic_cast<AppModel&>(*GetModel()); }
  bool m_isFromViewer = false;              // its selection is the reference
  std::optional<FormerReference> m_former;  // while another one is chosen for the results
  ABL::MeasSysSelectorC m_surveys{this, CTL_SurveyGps, CTL_SurveyTps};
};

void Application::OnInitApplication() {
  QTN_ASSERT(SetModel(new AppModel));
  GetAppModel().GetConfigModel()->Load();
  m_isFromViewer = ABL::SelectionManagerC::Instance() != nullptr;
  const bool isReady =
      !m_isFromViewer || CmdCreateRefFromIfcs(GetAppModel(), GetViewerChoice(), L"IFC Faces").Execute();
  if (m_isFromViewer && isReady)
    Show<PointCloudBuilderController>(CTL_PointCloud);
  else
    Show<ReferenceSelectionController>(CTL_ReferenceSelection);
  StandardAppC::OnInitApplication();
  if (!isReady) return static_cast<void>(Close(GUI::EC_KEY_QUIT));
  if (!GetAppModel().GetConfigModel()->IsDebug()) return;
  GUI::ShowInfo(L"Debug mode ON");
  RunMeshTests();
}

Application::ScreenT Application::CreateSettings() {
  return std::make_unique<AppConfigController>(GetAppModel().GetConfigModel(), PG_Standard);
}
void Application::ShowColours() {
  QTN_ASSERT(Run(CTL_ColourScale, [this] {
    return std::make_unique<AppConfigController>(GetAppModel().GetConfigModel(), PG_Colours,
                                                 Text(T_SAU_DEFINE_COLOR_SCALE));
  }));
}
void Application::ShowResults() {
  const auto measure = [this] { ShowSurvey(); };
  const auto defineReference = [this] {
    m_former.emplace(GetAppModel());
    Show<ReferenceSelectionController>(CTL_ReferenceSelection);
  };
  const auto applySettings = [this] { ApplySettings(); };
  QTN_ASSERT(Run(CTL_Results, [&]() -> std::unique_ptr<GUI::ControllerC> {
    return std::make_unique<ResultsController>(GetAppModel(),
                                               ResultsController::ActionsS{measure, defineReference, applySettings});
  }));
}
void Application::ShowSurvey() {
  const int id = m_surveys.GetGnssTpsCtrl(CTL_SurveyTps);
  if (id == CTL_SurveyGps)
    Show<SurveyGpsController>(CTL_SurveyGps);
  else
    Show<SurveyTpsController>(CTL_SurveyTps);
}

void Application::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool isForward = result == GUI::EC_KEY_CONT, areResultsOpen = GetActiveControllerID() == CTL_Results;
  switch (id) {
    case CTL_Settings:
      return ApplySettings();
    case CTL_ReferenceSelection:
      if (areResultsOpen && !isForward) return m_former.reset();
      if (areResultsOpen) return Recalculate();
      if (!isForward) return static_cast<void>(Close(result));
      return Show<PointCloudBuilderController>(CTL_PointCloud);
    case CTL_PointCloud:
      if (!isForward && m_isFromViewer) return static_cast<void>(Close(GUI::EC_KEY_QUIT));
      if (!isForward) return Show<ReferenceSelectionController>(CTL_ReferenceSelection);
      return ShowColours();
    case CTL_ColourScale:
      RemoveController(id);
      ApplySettings();
      return isForward ? Show<CalculationController>(CTL_Calculation)
                       : Show<PointCloudBuilderController>(CTL_PointCloud);
    case CTL_Calculation:
      RemoveController(id);
      if (!isForward) return ShowColours();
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

// What changed settings ask for: another mesh, other deviations, or only another picture.
void Application::ApplySettings() {
  AppModel& model = GetAppModel();
  AppConfigModel& config = *model.GetConfigModel();
  const auto& changed = config.GetChangedItems();
  if (changed.empty()) return;
  const auto reference = model.GetReference();
  const bool isMeshOld =
      config.HasChanged(AppConfigModel::MI_MeshMethod1, AppConfigModel::MI_FilterMinDistanceBetweenPoints) &&
      reference && reference->IsMeshOld(config.GetMeshSettings()) && GUI::Ask(MSG_MeshAgain, Text(M_SAU_RECALC_MESH));
  if (isMeshOld) m_former.emplace(model), reference->ClearMesh();
  const auto layer = std::dynamic_pointer_cast<CausewayLayer>(reference);
  const bool isDesignOld =
      layer && config.HasChanged(AppConfigModel::MI_WorkingCorridor, AppConfigModel::MI_TunnelProfileType);
  if (isDesignOld) layer->Apply(config);
  if (isMeshOld || isDesignOld || changed.count(AppConfigModel::MI_InvertProjectionSign)) model.ClearDeviations();
  config.ClearChangedItems();
  Recalculate();
  config.GetConfigSubject().Notify(EV_ConfigApplied, 0);
}

void Application::Recalculate() {
  auto* results = dynamic_cast<ResultsController*>(GetController(CTL_Results));
  if (!results && !GetController(CTL_SurveyTps) && !GetController(CTL_SurveyGps)) return;
  if (GetAppModel().NeedsCalculation() && !CalculationCommand(GetAppModel()).Execute() && m_former) m_former->Restore();
  m_former.reset();
  GetAppModel().UpdateStatistics();
  if (results) results->GetView().Refresh();
}

bool Application::ConfirmClose(bool esc) {
  if (!GetAppModel().IsCalculated()) return StandardAppC::ConfirmClose(esc);
  return GUI::Ask(MSG_LeaveApp, Text(M_SAU_CONFIRM_EXIT_APP));
}
}

BRANN_APP(SAU::Application, 15035, "SAU_ShapeAudit")
