#include "VIZ_ConvCtrl.h"
#include "VIZ_Texts.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"

namespace VIZ {
class ApplicationC : public ABL::StandardAppC {
 public:
  ApplicationC() : StandardAppC(VIZ_APP_ID) {}
  void OnInitApplication() override {
    StandardAppC::OnInitApplication();
    QTN_ASSERT(Run(CTL_Import, [] { return std::make_unique<ConvControllerC>(); }));
  }
  void OnActiveControllerClosed(int id, int result) override {
    StandardAppC::OnActiveControllerClosed(id, result);
    Close(result);
  }

 private:
  enum ControllerT { CTL_Import = 1 };
};
}

BRANN_APP(VIZ::ApplicationC, 15007, "DutchNormImport")
