#include "DZH_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "config/DZH_ConfigController.h"
#include "survey/DZH_PointOffsetsCtrl.h"

namespace DZH {
// Measures points on which no reflector can stand: it is held beside them, and the offset goes with the measurement.
class DzhApplicationC : public ABL::StandardAppC {
 public:
  DzhApplicationC() : StandardAppC(DZH_APP_ID) {
    m_config->Load();
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  }

 protected:
  ScreenT CreateMain() override { return std::make_unique<PointOffsetsCtrlC>(m_config.Get()); }
  ScreenT CreateSettings() override { return std::make_unique<ConfigControllerC>(m_config.Get()); }

 private:
  Ptr<ConfigModelC> m_config{new ConfigModelC};
};
}

BRANN_APP(DZH::DzhApplicationC, 15003, "SideShift")
