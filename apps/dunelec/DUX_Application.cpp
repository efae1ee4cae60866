#include "DUX_Controller.h"
#include "DUX_Texts.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"

namespace DUX {
class DunelecAppC : public ABL::StandardAppC {
 public:
  DunelecAppC() : StandardAppC(DUX_APP_ID) {}

 protected:
  ScreenT CreateMain() override { return std::make_unique<ControllerC>(); }
};
}

BRANN_APP(DUX::DunelecAppC, 15047, "Dunelec")
