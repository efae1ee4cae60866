#include "ATY_Factories.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "inventory/rules/ATY_CodeData.h"
#include "inventory/rules/ATY_Messages.h"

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

 private:
  enum StepT { CTL_CodeData = 1, CTL_SurveyGps, CTL_SurveyTps };
  static ControllerFactoryI* GetFactory();
  InventoryModelC& GetInventoryModel() const { return dynamic_cast<InventoryModelC&>(*GetModel()); }
  void Show(int id);
  ScreenT CreateStep(int id);
  void RunSurvey();
  ABL::MeasSysSelectorC m_measSystems{this, CTL_SurveyGps, CTL_SurveyTps};
};

ControllerFactoryI* InventoryApplC::GetFactory() {
  const auto& factories = *ControllerFactoryContainerC::Instance();
  return ABL::QuerySystemState() ? factories.GetGpsFactory() : factories.GetTpsFactory();
}

void InventoryApplC::OnInitApplication() {
  const Ptr<InventoryModelC> model = new InventoryModelC({.appId = ATY_APP_ID});
  QTN_ASSERT(SetModel(model.Get()));
  model->LoadApplConfigData();
  Show(CTL_CodeData);
  StandardAppC::OnInitApplication();
}

InventoryApplC::ScreenT InventoryApplC::CreateStep(int id) {
  InventoryModelC& model = GetInventoryModel();
  switch (id) {
    case CTL_CodeData:
      return std::make_unique<CodeDataControllerC>(&model);
    default:
      return GetFactory()->CreateSurveyController(model);
  }
}
void InventoryApplC::Show(int id) {
  QTN_ASSERT(Run(id, [=, this] { return CreateStep(id); }));
}
void InventoryApplC::RunSurvey() {
  const bool isGnss = ABL::QuerySystemState();
  if (GetFactory()) {
    Show(isGnss ? CTL_SurveyGps : CTL_SurveyTps);
    return;
  }
  Show(CTL_CodeData);  // first: without a page in front the app would end
  isGnss ? Warn(8428, M_ATY_WRN_8428) : Warn(8410, M_ATY_WRN_8410);
}

void InventoryApplC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool isOtherInstrument = m_measSystems.IsMeasSysChange(id, result);
  RemoveController(id);  // each step begins with what holds then
  if (id == CTL_CodeData && result == GUI::EC_KEY_CONT) {
    GetInventoryModel().StoreApplConfigData();
    RunSurvey();
  } else if (id == CTL_CodeData) {
    Close(result);
  } else if (isOtherInstrument) {
    RunSurvey();
  } else {
    Show(CTL_CodeData);
  }
}
}

BRANN_APP(ATY::InventoryApplC, 16020, "AssetTally")
