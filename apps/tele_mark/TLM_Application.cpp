#include "TLM_Stakeout.h"
#include "TLM_Texts.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"

namespace TLM {
// A stake-out with the total station whose points come from another device.
class RemCtrlApplC : public ABL::StandardAppC {
 public:
  RemCtrlApplC() : StandardAppC(TLM_APP_ID) {}

 protected:
  ScreenT CreateMain() override { return std::make_unique<StakeoutControllerC>(); }
  ScreenT CreateSettings() override { return nullptr; }    // the stake-out has its own
  bool GoesOnInOtherJob() const override { return true; }  // the other device counts on it
};
}

BRANN_APP(TLM::RemCtrlApplC, 15015, "TLM_TeleMark")
