#include "VIZ_Application.h"

#include "VIZ_ConvCtrl.h"
#include "VIZ_Texts.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace VIZ {
namespace {
enum { CID_ConvCtrl = 1 };

const UTLEx::ThisAppC s_app(VIZ_APP_ID);
const ABL::ApplicationCommandFactoryC<ApplicationC, VIZ_APP_ID> s_factory;
}

ApplicationC::ApplicationC() { SetApplId(VIZ_APP_ID); }

void ApplicationC::OnInitApplication() {
  QTN_ASSERT(AddController(CID_ConvCtrl, std::make_unique<ConvControllerC>(), true));
  GUI::ApplicationC::OnInitApplication();
}

void ApplicationC::OnActiveControllerClosed(int id, int result) {
  GUI::ApplicationC::OnActiveControllerClosed(id, result);
  Close(result);
}
}

extern "C" __attribute__((visibility("default"))) int Start15007(int, int) {
  return ABL::RunApplication(std::make_unique<VIZ::ApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             VIZ::VIZ_APP_ID);
}
