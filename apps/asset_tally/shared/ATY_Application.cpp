#include "ATY_Factories.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "inventory/list/ATY_Items.h"
#include "inventory/rules/ATY_CodeData.h"
#include "inventory/rules/ATY_Messages.h"
#include "inventory/survey/ATY_ItemSurvey.h"
#include "inventory/survey/ATY_Tasks.h"

namespace ATY {
ControllerFactoryI::~ControllerFactoryI() = default;
ControllerFactoryContainerC* ControllerFactoryContainerC::Instance() {
  static auto& factories = *new ControllerFactoryContainerC;  // the modules register once, the app may start often
  return &factories;
}

// Collects trees, manholes and the like: code, attributes and item id of each point. Rules and files, task, then the
// survey or the list.
class InventoryApplC : public ABL::StandardAppC {
 public:
  InventoryApplC() : StandardAppC(ATY_APP_ID) {}
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  bool HoldsJob() const override {
    return ItemSurveyC::HasTypedItem(GetController(CTL_SurveyGps)) ||
           ItemSurveyC::HasTypedItem(GetController(CTL_SurveyTps));
  }

 private:
  enum StepT { CTL_CodeData = 1, CTL_Tasks, CTL_Items, CTL_SurveyGps, CTL_SurveyTps };
  enum TaskT { TASK_Survey = 1, TASK_Items };
  static ControllerFactoryI* GetFactory();
  static void TellMissingModule();
  InventoryModelC& GetInventoryModel() const { return dynamic_cast<InventoryModelC&>(*GetModel()); }
  void Show(int id);
  ScreenT CreateStep(int id);
  void RunSurvey();
  std::unique_ptr<ItemCatalogueC> m_items;
  int m_task = TASK_Survey;
  ABL::MeasSysSelectorC m_measSystems{this, CTL_SurveyGps, CTL_SurveyTps};
};

ControllerFactoryI* InventoryApplC::GetFactory() {
  const auto& factories = *ControllerFactoryContainerC::Instance();
  return ABL::QuerySystemState() ? factories.GetGpsFactory() : factories.GetTpsFactory();
}

void InventoryApplC::TellMissingModule() {
  ABL::QuerySystemState() ? Warn(8428, M_ATY_WRN_8428) : Warn(8410, M_ATY_WRN_8410);
}

void InventoryApplC::OnInitApplication() {
  const auto& factories = *ControllerFactoryContainerC::Instance();
  if (!factories.GetTpsFactory() && !factories.GetGpsFactory()) {  // there is nothing to survey with
    StandardAppC::OnInitApplication();
    TellMissingModule();
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  const Ptr<InventoryModelC> model = new InventoryModelC({.appId = ATY_APP_ID});
  QTN_ASSERT(SetModel(model.Get()));
  model->LoadApplConfigData();
  m_items = std::make_unique<ItemCatalogueC>(*model);
  Show(CTL_CodeData);
  StandardAppC::OnInitApplication();
}

InventoryApplC::ScreenT InventoryApplC::CreateStep(int id) {
  InventoryModelC& model = GetInventoryModel();
  switch (id) {
    case CTL_CodeData:
      return std::make_unique<CodeDataControllerC>(&model);
    case CTL_Tasks: {
      const TasksControllerC::TasksT tasks{{TASK_Survey, Text(P_ATY_TASK_SURVEY)}, {TASK_Items, Text(P_ATY_TASK_EDIT)}};
      return std::make_unique<TasksControllerC>(Text(T_ATY_TASKS), Text(P_ATY_TASK_REQUEST), tasks, m_task);
    }
    case CTL_Items:
      return std::make_unique<ABLEx::DataMngPointTabbedControllerC>(*m_items);
    default:
      return GetFactory()->CreateSurveyController(model);
  }
}
void InventoryApplC::Show(int id) {
  QTN_ASSERT(Run(id, [=, this] { return CreateStep(id); }));
}
void InventoryApplC::RunSurvey() {
  const int survey = m_measSystems.GetGnssTpsCtrl(CTL_SurveyTps);
  if (GetFactory()) return Show(survey);
  Show(CTL_Tasks);  // first: without a page in front the app would end
  TellMissingModule();
}

void InventoryApplC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool isNext = result == GUI::EC_KEY_CONT, isOtherInstrument = m_measSystems.IsMeasSysChange(id, result);
  RemoveController(id);  // each step begins with what holds then
  switch (id) {
    case CTL_CodeData:
      if (!isNext) {
        Close(result);
        break;
      }
      GetInventoryModel().StoreApplConfigData();
      Show(CTL_Tasks);
      break;
    case CTL_Tasks:
      if (!isNext) {
        GetInventoryModel().SetDataFile({});  // until it is read anew another one may take its place
        Show(CTL_CodeData);
      } else if (m_task == TASK_Items)
        Show(CTL_Items);
      else
        RunSurvey();
      break;
    case CTL_Items:
      GetInventoryModel().StoreApplConfigData();
      Show(CTL_Tasks);
      break;
    default:
      if (isOtherInstrument)
        RunSurvey();
      else
        Show(CTL_Tasks);
  }
}
}

BRANN_APP(ATY::InventoryApplC, 16020, "AssetTally")
