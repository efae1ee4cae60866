#include "KRY_Application.h"

#include "KRY_Texts.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "config/KRY_ConfigController.h"
#include "survey/KRY_Measurement.h"

namespace KRY {
TwoRayFixAppC::TwoRayFixAppC() : m_config(new ConfigModelC) { SetApplId(KRY_APP_ID); }
TwoRayFixAppC::~TwoRayFixAppC() = default;

void TwoRayFixAppC::OnInitApplication() {
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  ConfigControllerC(this, m_config);  // loads the stored settings
  const auto model = MakePtr<TwoRayFixModelC>(m_config);
  if (!QTN_ASSERT(AddController(CTL_Measurement, std::make_unique<MeasurementCtrlC>(model)))) return;
  QTN_ASSERT(SetActiveController(CTL_Measurement, false));
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  ApplicationC::OnInitApplication();
}

void TwoRayFixAppC::OnSHF1Pressed() {
  if (!GetController(CTL_Config))
    QTN_ASSERT(AddController(CTL_Config, std::make_unique<ConfigControllerC>(this, m_config)));
  QTN_ASSERT(SetActiveController(CTL_Config, true));
}

void TwoRayFixAppC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT)
    Close(result);
  else if (id == CTL_Config)
    RemoveController(id);
  else if (id == CTL_Measurement && result == GUI::EC_KEY_ESC)
    Close(-1);
}

namespace {
const ABL::ApplicationCommandFactoryC<TwoRayFixAppC, KRY_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15014(int, int) {
  return ABL::RunApplication(std::make_unique<KRY::TwoRayFixAppC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             KRY::KRY_APP_ID);
}
