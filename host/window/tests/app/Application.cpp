// An app that is loaded by name.
#include "gui/Application.h"
#include "WTA_Texts.h"
#include "app/Registry.h"
#include "gui/StandardDialog.h"

namespace WTA {
class PageC : public GUI::ControllerC {
 public:
  PageC() {
    auto page = std::make_unique<GUI::StandardDialogC>();
    page->SetTitle(Text(T_WTA_PAGE));
    AddDialog(1, std::move(page));
  }
};

class TestApplicationC : public GUI::ApplicationC {
 public:
  TestApplicationC() { SetApplId(WTA_APP_ID); }
  void OnInitApplication() override {
    AddController(1, std::make_unique<PageC>());
    SetActiveController(1, false);
    ApplicationC::OnInitApplication();
  }
  void OnActiveControllerClosed(int, int result) override { Close(result); }
};
}

extern "C" __attribute__((visibility("default"))) int Start64000(int, int) {
  return ABL::RunApplication(std::make_unique<WTA::TestApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             WTA::WTA_APP_ID);
}
