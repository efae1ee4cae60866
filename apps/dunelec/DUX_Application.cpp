#include "DUX_Application.h"

#include "DUX_Controller.h"
#include "DUX_Texts.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace DUX {
namespace {
constexpr int c_Controller = 0;

const UTLEx::ThisAppC s_app(DUX_APP_ID);
const ABL::ApplicationCommandFactoryC<DunelecAppC, DUX_APP_ID> s_factory;
}

DunelecAppC::DunelecAppC() { SetApplId(DUX_APP_ID); }

void DunelecAppC::OnInitApplication() {
  ApplicationC::OnInitApplication();
  QTN_ASSERT(AddController(c_Controller, std::make_unique<ControllerC>(), true));
}

void DunelecAppC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (id == c_Controller) Close(result);
}
}

extern "C" __attribute__((visibility("default"))) int Start15047(int, int) {
  return ABL::RunApplication(std::make_unique<DUX::DunelecAppC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             DUX::DUX_APP_ID);
}
