#include "CW_TestApplication.h"

#include <fstream>

#include "CW_FacePage.h"
#include "CW_SlopePage.h"
#include "CW_TestConfig.h"
#include "CW_Texts.h"
#include "FillDesign.h"
#include "app/AblTest.h"
#include "app/SystemState.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/run/BRANN_App.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/data/CW_ViewEditData.h"
#include "causeway/measure/CW_BaseMeasController.h"
#include "causeway/measure/CW_SetoutPoint.h"
#include "causeway/method/CW_ExtrasMenu.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "gui/Script.h"

namespace CW {
namespace {
enum StepT {
  CTL_Menu = 1,
  CTL_Layer,
  CTL_Measure,
  CTL_Data,
  CTL_RoadSettings,
  CTL_Definition = 11,
  CTL_Slope,
  CTL_Point
};
enum EntryT {
  ME_StakeLayer = 1,
  ME_CheckLayer,
  ME_StakeProfile,
  ME_CheckProfile,
  ME_Data,
  ME_Settings,
  ME_StakeFace = 11,
  ME_StakeSlope,
  ME_StakeLine
};

// Which layer of the design job is worked on
class LayerChoiceC : public GUI::ControllerC {
 public:
  explicit LayerChoiceC(ObjectWizardModelC& task) : m_task(task) {
    auto page = std::make_unique<GUI::StandardDialogC>();
    page->SetTitle(Text(P_CW_LAYER_TOK));
    m_layer = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
    m_layer->SetCaption(Text(P_CW_NAM_LAY_TOK));
    for (size_t i = 0; const auto layer = task.GetLayer(i); ++i)
      m_layer->GetComboBoxInputCtrl()->AddItem(layer->GetName(), int(i));
    m_layer->GetComboBoxInputCtrl()->SetSelectedId(int(task.GetSelectedLayerIndex()));
    page->SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
    AddDialog(1, std::move(page));
  }
  void OnF1Pressed() override {
    if (m_task.SetSelectedLayer(size_t(m_layer->GetComboBoxInputCtrl()->GetSelectedId()))) Close(GUI::EC_KEY_CONT);
  }

 private:
  ObjectWizardModelC& m_task;
  GUI::ComboLineCtrlC* m_layer;
};

[[maybe_unused]] const bool s_word = [] {
  GUI::ScriptC::AddWord("design", [](GUI::ScriptC& script, std::string_view file) -> std::string {
    std::ifstream text(std::filesystem::path(CW_TEST_DESIGNS) / file);
    if (!text) return "there is no such file";
    bool isFilled = false;
    script.Invoke([&] {
      const bool isTunnel = file.starts_with("tunnel");
      ODM::DbDatabaseC* job =
          ABL::AblTestC::NewJob(isTunnel ? "Tunnel" : "Design",
                                isTunnel ? ABL::AppSystemInfoC::JM_TunnelJob : ABL::AppSystemInfoC::JM_RoadJob);
      isFilled = job && RCL::FillDesign(*job, text);
    });
    return isFilled ? "" : "the design can't be read";
  });
  return true;
}();
}

TestApplicationC::TestApplicationC()
    : StandardAppC(CW_APP_ID),
      m_currentChainage(
          CMD_CurrentChainage, StakeCurrentChainage, [] { return CanExecute(CMD_CurrentChainage); },
          L_CW_EQUALISE_CHAINAGES_TOK),
      m_slope(
          CMD_ManualSlope, [this] { return Run(CTL_Slope, [] { return std::make_unique<SlopeControllerC>(); }); },
          [] { return CanExecute(CMD_ManualSlope); }, L_CW_MANUAL_SLOPE_TOK),
      m_point(
          CMD_SinglePoint, [this] { return Run(CTL_Point, [] { return std::make_unique<SetoutPointControllerC>(); }); },
          [] { return CanExecute(CMD_SinglePoint); }, CM_STAKE_INDIVIDUAL_POINT_TOK) {
  QTN_ASSERT(ConfigContainerC::Instance()->AddConfig(std::make_unique<TunnelTestConfigC>()));
  const auto tunnelSettings = MakePtr<CWT::TunnelConfigModelC>();
  constexpr short PROFILE_LIMITS = 6;
  tunnelSettings->SetItemVal(RoadConfigModelC::MI_nQualityCheckType, PROFILE_LIMITS);
  ModelManagerC::Instance()->AddModel(MODEL_TunnelConfiguration, tunnelSettings);
  ModelManagerC::Instance()->AddModel(MODEL_TunnelObjectWizard, MakePtr<CWT::TunnelObjectWizardModelC>());
  QTN_ASSERT(ConfigContainerC::Instance()->AddConfig(std::make_unique<RoadTestConfigC>()));
  ModelManagerC::Instance()->AddModel(MODEL_RoadConfig, MakePtr<RoadConfigModelC>());
  ModelManagerC::Instance()->AddModel(MODEL_ObjectWizard, MakePtr<ObjectWizardModelC>());
}
TestApplicationC::~TestApplicationC() {
  ModelManagerC::Cleanup();
  ConfigContainerC::Cleanup();
}

// The target moves to where the point lies
bool TestApplicationC::StakeCurrentChainage() {
  const auto layer =
      PtrCast<RoadLayerC>(ConfigContainerC::Instance()->GetActiveObjectWizardModel()->GetSelectedLayer());
  return layer && layer->EqualiseDefinedStation();
}
bool TestApplicationC::CanExecute(int command) {
  ExtraMenuExecTesterC tester;
  tester.SetCommandId(command);
  return tester.CanExecute();
}

void TestApplicationC::OnInitApplication() {
  ShowMenu();
  StandardAppC::OnInitApplication();
}
void TestApplicationC::ShowMenu() {
  QTN_ASSERT(Run(CTL_Menu, [] {
    return std::make_unique<GUIEx::GraphMenuControllerC>(
        CW_APP_ID, Text(EPHK_CW_ROAD_TOK),
        std::vector<GUIEx::GraphMenuControllerC::EntryT>{
            {ME_StakeLayer, Text(T_CW_STAKE_LAYER_TOK), "StakeLayer"},
            {ME_CheckLayer, Text(T_CW_CHECK_LAYER_TOK), "CheckLayer"},
            {ME_StakeProfile, Text(T_CWT_STAKE_PROFILE_TOK), "StakeProfile"},
            {ME_CheckProfile, Text(T_CWT_CHECK_PROFILE_TOK), "CheckProfile"},
            {ME_StakeFace, Text(T_CWT_STAKE_FACE_TOK), "StakeProfile"},
            {ME_StakeSlope, Text(T_CW_STAKE_MANUAL_SLOPE_TOK), "StakeLayer"},
            {ME_StakeLine, Text(T_CW_STAKE_STRINGLINE_TOK), "StakeLayer"},
            {ME_Data, Text(T_CW_VED_VIEW_EDIT_DATA_TOK), "RoadDesign"},
            {ME_Settings, HostText(HOST_Settings), "Settings"}});
  }));
}

void TestApplicationC::ShowLayers(int setoutType) {
  ConfigContainerC* container = ConfigContainerC::Instance();
  const bool isTunnel = setoutType == SO_Face || setoutType == SO_Profile || setoutType == SO_CheckProfile;
  container->SetActiveConfig(isTunnel ? ODM::DbApplicationC::AT_Tunneling : ODM::DbApplicationC::AT_Causeway);
  container->SetCheckSetoutActive(setoutType >= SO_CheckLine);
  container->GetActiveConfig()->GetSetoutMethodContainer()->SetActiveSetoutMethod(setoutType);
  container->GetActiveSetoutMethod()->Init();
  container->GetActiveSetoutModel()->InitSetoutData(0);
  ObjectWizardModelC* task = container->GetActiveObjectWizardModel();
  if (!task->GetLayerFromDb()) {
    ShowMenu();  // an app without a screen ends behind the message
    GenericMessageBox(0, M_CW_VED_NO_VALID_LAYER_TOK);
    return;
  }
  QTN_ASSERT(Run(CTL_Layer, [&] { return std::make_unique<LayerChoiceC>(*task); }));
}

void TestApplicationC::ShowDefinition(int setoutType) {
  QTN_ASSERT(Run(CTL_Definition, [=]() -> ScreenT {
    if (setoutType == SO_Face) return std::make_unique<FaceControllerC>();
    return std::make_unique<SlopeControllerC>();
  }));
}

void TestApplicationC::ShowMeasuring() {
  if (ConfigContainerC::Instance()->GetActiveSetoutType() == SO_Line)
    SelectElementModelC{SelectElementListC::ROLE_Working}.Update(true);  // the map offers the others
  const bool isGnss = ABL::QuerySystemState();
  ModelManagerC::Instance()->RemoveModel(MODEL_Road);
  ModelManagerC::Instance()->AddModel(
      MODEL_Road, isGnss ? Ptr<GUI::ModelC>(new GpsRoadModelC) : Ptr<GUI::ModelC>(new TpsRoadModelC));
  QTN_ASSERT(Run(CTL_Measure, [&]() -> ScreenT {
    if (isGnss) return std::make_unique<GBLEx::GpsSurveyT<BaseMeasControllerC>>();
    return std::make_unique<TBLEx::TpsSurveyT<BaseMeasControllerC>>();
  }));
}

void TestApplicationC::ShowData() {
  using JobsT = ABL::AppSystemInfoC;
  ConfigContainerC* container = ConfigContainerC::Instance();
  const bool isTunnel = !JobsT::Instance()->IsJobUsed(JobsT::JM_RoadJob);
  container->SetActiveConfig(isTunnel ? ODM::DbApplicationC::AT_Tunneling : ODM::DbApplicationC::AT_Causeway);
  const auto* job = JobsT::Instance()->GetJobInfo(container->GetActiveJobMode());
  QTN_ASSERT(Run(CTL_Data, [&] {
    return std::make_unique<ViewEditDataControllerC>(job ? job->GetJobName() : StringC(),
                                                     isTunnel ? ODM::DbJobC::SK_Tunnel : ODM::DbJobC::SK_Road,
                                                     container->GetActiveJobDevice());
  }));
}
void TestApplicationC::ShowSettings() {
  ConfigContainerC* container = ConfigContainerC::Instance();
  container->SetActiveConfig(ODM::DbApplicationC::AT_Causeway);
  QTN_ASSERT(Run(CTL_RoadSettings, [&] { return container->GetActiveConfig()->CreateConfigurationController(0); }));
}

void TestApplicationC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool forward = result == GUI::EC_KEY_CONT;
  const auto* menu = id == CTL_Menu ? dynamic_cast<GUIEx::GraphMenuControllerC*>(GetController(id)) : nullptr;
  const int chosen = menu ? menu->GetSelectedItem() : 0;
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  const bool hasDefinition = type == SO_Face || type == SO_ManualSlope;
  RemoveController(id);
  if (id == CTL_Slope || id == CTL_Point) return;  // the measuring screen comes back
  if (id == CTL_Menu && !forward)
    Close(result);
  else if (chosen == ME_StakeFace)
    ShowLayers(SO_Face);
  else if (chosen == ME_StakeSlope)
    ShowLayers(SO_ManualSlope);
  else if (chosen == ME_StakeLine)
    ShowLayers(SO_Line);
  else if (chosen == ME_Data)
    ShowData();
  else if (chosen == ME_Settings)
    ShowSettings();
  else if (id == CTL_Menu)
    ShowLayers(std::array{SO_Layer, SO_CheckLayer, SO_Profile, SO_CheckProfile}[size_t(chosen - ME_StakeLayer)]);
  else if (hasDefinition && ((id == CTL_Layer && forward) || id == CTL_Measure))
    ShowDefinition(type);
  else if ((id == CTL_Layer || id == CTL_Definition) && forward)
    ShowMeasuring();
  else
    ShowMenu();
}
}

BRANN_APP(CW::TestApplicationC, 10040, "CausewayTestApp")
