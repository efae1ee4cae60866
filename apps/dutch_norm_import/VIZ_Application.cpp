#include "VIZ_ConvCtrl.h"
#include "VIZ_Texts.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"

namespace VIZ {
class ApplicationC : public ABL::StandardAppC {
 public:
  ApplicationC() : StandardAppC(VIZ_APP_ID) {}

 protected:
  ScreenT CreateMain() override { return std::make_unique<ConvControllerC>(); }
};
}

BRANN_APP(VIZ::ApplicationC, 15007, "DutchNormImport")
