#include "VIZ_Application.h"

#include "VIZ_ConvCtrl.h"
#include "VIZ_Texts.h"
#include "app/Registry.h"
#include "base/Txt.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace VIZ {
namespace {
enum { CID_ConvCtrl = 1 };

const char* const c_Names[] = {
    "EPHK_APPLICATION_NAME", "JM_APPLICATION_NAME",  "T_DLG_TITLE", "L_INFO1", "L_INFO3", "P_INFO5",
    "M_VIZ_QVB_EXIST",       "M_VIZ_IMPORT_COMPLETE"};
static_assert(std::size(c_Names) == VIZ_NAMED_TEXTS);
const TextTokenTableT<AT_DutchNormImport> s_names(c_Names, VIZ_NAMED_TEXTS);
const UTLEx::ThisAppC s_app(AT_DutchNormImport);
const ABL::ApplicationCommandFactoryC<ApplicationC, AT_DutchNormImport> s_factory;
}

ApplicationC::ApplicationC() { SetApplId(AT_DutchNormImport); }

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
                             VIZ::AT_DutchNormImport);
}
