#include "DZH_Application.h"

#include "DZH_Texts.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "config/DZH_ConfigController.h"
#include "survey/DZH_PointOffsetsCtrl.h"

namespace DZH {
DzhApplicationC::DzhApplicationC() { SetApplId(DZH_APP_ID); }

void DzhApplicationC::OnInitApplication() {
  auto* config = new ConfigModelC;
  QTN_ASSERT(ModelHandlerC::SetModel(config));
  ConfigControllerC(this, config);  // reads the stored settings
  QTN_ASSERT(AddController(CTL_Measurement, std::make_unique<PointOffsetsCtrlC>(config)));
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  ApplicationC::OnInitApplication();
  QTN_ASSERT(SetActiveController(CTL_Measurement, false));
}

void DzhApplicationC::OnSHF1Pressed() {
  if (!GetController(CTL_Config))
    AddController(CTL_Config, std::make_unique<ConfigControllerC>(this, dynamic_cast<ConfigModelC*>(GetModel())));
  QTN_ASSERT(SetActiveController(CTL_Config, true));
}

void DzhApplicationC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || (id == CTL_Measurement && result == GUI::EC_KEY_ESC))
    Close(GUI::EC_KEY_QUIT);
  else if (id == CTL_Config)
    RemoveController(CTL_Config);
}

namespace {
const ABL::ApplicationCommandFactoryC<DzhApplicationC, DZH_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15003(int, int) {
  return ABL::RunApplication(std::make_unique<DZH::DzhApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             DZH::DZH_APP_ID);
}
