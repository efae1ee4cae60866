#include "HYB_Stakeout.h"
#include "HYB_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"

namespace HYB {
// A stake-out with the total station that another device drives over a link.
class StreamingApplicationC : public ABL::StandardAppC {
 public:
  StreamingApplicationC() : StandardAppC(HYB_APP_ID) {
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  }

 protected:
  ScreenT CreateMain() override { return std::make_unique<StakeoutControllerC>(); }
  ScreenT CreateSettings() override { return nullptr; }  // the stake-out has its own
  bool UsesDataJob() const override { return true; }
  bool HoldsJob() const override {  // the other device counts on the points that are on the page
    const auto* stakeout = dynamic_cast<const StakeoutControllerC*>(GetController(CTL_Main));
    return stakeout && stakeout->IsConnected();
  }
};
}

BRANN_APP(HYB::StreamingApplicationC, 15021, "HYB_MarkFeed")
