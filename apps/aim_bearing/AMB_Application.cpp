#include "AMB_AimBearing.h"
#include "AMB_Texts.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/run/UTLEx_StartLog.h"

namespace AMB {
// Gives a point of the job a direction.
class ApplicationC : public ABL::StandardAppC {
 public:
  ApplicationC() : StandardAppC(AMB_APP_ID) {}
  void OnInitApplication() override {
    UTLEx::LogStart();
    QTN_ASSERT(SetModel(new AppModelC));
    StandardAppC::OnInitApplication();
  }

 protected:
  ScreenT CreateMain() override { return std::make_unique<AimBearingCtrlC>(&GetAppModel()); }
  ScreenT CreateSettings() override { return std::make_unique<AppConfigControllerC>(&GetAppModel().GetConfig()); }
  bool HoldsJob() const override { return GetAppModel().HasAuxPoint(); }  // its direction is not stored yet

 private:
  AppModelC& GetAppModel() const { return dynamic_cast<AppModelC&>(*GetModel()); }
};
}

BRANN_APP(AMB::ApplicationC, 15043, "AMB_AimBearing")
