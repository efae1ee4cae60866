#include "AMB_Application.h"

#include "AMB_AimBearing.h"
#include "AMB_Texts.h"
#include "app/Registry.h"

namespace AMB {
namespace {
enum ControllerIdT { CTL_Config = 1, CTL_Main = 2 };
}

ApplicationC::ApplicationC() { SetApplId(AMB_APP_ID); }

void ApplicationC::OnInitApplication() {
  auto* model = new AppModelC;
  QTN_ASSERT(SetModel(model));
  AppConfigControllerC(this, model->GetConfigModel());  // reads the stored settings
  QTN_ASSERT(AddController(CTL_Main, std::make_unique<AimBearingCtrlC>(model)));
  QTN_ASSERT(SetActiveController(CTL_Main, false));
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  GUI::ApplicationC::OnInitApplication();
}

void ApplicationC::OnSHF1Pressed() {
  if (!GetController(CTL_Config))
    AddController(CTL_Config,
                  std::make_unique<AppConfigControllerC>(this, dynamic_cast<AppModelC&>(*GetModel()).GetConfigModel()));
  QTN_ASSERT(SetActiveController(CTL_Config, true));
}

void ApplicationC::OnActiveControllerClosed(int id, int result) {
  if (result == GUI::EC_KEY_QUIT || id == CTL_Main)
    Close(result);
  else
    RemoveController(id);
}

namespace {
const ABL::ApplicationCommandFactoryC<ApplicationC, AMB_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15043(int, int) {
  return ABL::RunApplication(std::make_unique<AMB::ApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             AMB::AMB_APP_ID);
}
