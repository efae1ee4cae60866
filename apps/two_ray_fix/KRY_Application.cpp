#include "KRY_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "config/KRY_ConfigController.h"
#include "survey/KRY_Measurement.h"

namespace KRY {
// Points that can only be sighted: found from the angles measured to them on two or more stations.
class TwoRayFixAppC : public ABL::StandardAppC {
 public:
  TwoRayFixAppC() : StandardAppC(KRY_APP_ID) {
    m_config->Load();
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  }

 protected:
  ScreenT CreateMain() override { return std::make_unique<MeasurementCtrlC>(m_model); }
  ScreenT CreateSettings() override { return std::make_unique<ConfigControllerC>(m_config); }
  void OnJobEdited() override { m_model->ReadJob(); }

 private:
  const Ptr<ConfigModelC> m_config{new ConfigModelC};
  const Ptr<TwoRayFixModelC> m_model{new TwoRayFixModelC(m_config)};
};
}

BRANN_APP(KRY::TwoRayFixAppC, 15014, "TwoRayFix")
