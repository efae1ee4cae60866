#include "DUX_Application.h"

#include "DUX_Controller.h"
#include "DUX_Texts.h"
#include "app/Registry.h"
#include "base/Txt.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace DUX {
namespace {
constexpr int c_Controller = 0;

const char* const c_Names[] = {"EPHK_DUX_APPLICATION_NAME_MENU",
                               "EPMM_DUX_APPLICATION_NAME",
                               "T_DUX_CONVERTER_TITLE",
                               "P_DUX_INPUT_JOB",
                               "P_DUX_OUTPUT_JOB",
                               "L_DUX_CONVERSION_INFO",
                               "M_DUX_JOB_ALREADY_EXISTS",
                               "M_DUX_NO_ENOUGH_FREE_MEMORY",
                               "I_DUX_CONVERTING_DATA",
                               "M_DUX_CONVERSION_CANCEL",
                               "M_DUX_DATA_CONVERSION_DONE",
                               "M_DUX_UNABLE_COPY_JOB"};
static_assert(std::size(c_Names) == DUX_NAMED_TEXTS);
const TextTokenTableT<DUX_APP_ID> s_names(c_Names, DUX_NAMED_TEXTS);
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
