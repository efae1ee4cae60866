#include "PLS_Survey.h"
#include "PLS_Texts.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Application.h"

namespace PLS {
namespace {
// Records events: a point for each pulse on the receiver's event input.
class DaderApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  DaderApplicationC() {
    SetApplId(PLS_APP_ID);
    auto* model = new DaderModelC;
    QTN_ASSERT(SetModel(model));
    QTN_ASSERT(AddController(1, std::make_unique<SurveyControllerC>(model)));
  }
  void OnInitApplication() override {
    ApplicationC::OnInitApplication();
    SetActiveController(1, false);
  }
  void OnActiveControllerClosed(int, int) override { Close(-1); }
};

const UTLEx::ThisAppC s_app(PLS_APP_ID, "PLS_Dader");
const ABL::ApplicationCommandFactoryC<DaderApplicationC, PLS_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start16023(int, int) {
  return ABL::RunApplication(std::make_unique<PLS::DaderApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             PLS::PLS_APP_ID);
}
