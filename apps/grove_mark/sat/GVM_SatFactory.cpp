#include "GVM_Factories.h"
#include "GVM_GpsStakeout.h"

namespace GVM {
namespace {
class GpsControllerFactoryC final : public UTLEx::GpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  // All stake-outs of a run share one model.
  std::unique_ptr<GUI::ControllerC> CreateStakeoutController() override {
    ModelManagerC& models = *ModelManagerC::Instance();
    if (!models.GetGpsStakeoutModel())
      models.AddGpsStakeoutModel(new STO::GPS::StoGpsStakeoutModelC(new GpsGroveMarkConfigModelC));
    return std::make_unique<GpsStakeoutControllerC>(
        dynamic_cast<STO::GPS::StoGpsStakeoutModelC*>(models.GetGpsStakeoutModel()));
  }
} s_factory;
}
}
