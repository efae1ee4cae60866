#include "GVM_Factories.h"
#include "GVM_TpsStakeout.h"

namespace GVM {
namespace {
class TpsControllerFactoryC final : public UTLEx::TpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  // All stake-outs of a run share one model.
  std::unique_ptr<GUI::ControllerC> CreateStakeoutController() override {
    ModelManagerC& models = *ModelManagerC::Instance();
    if (!models.GetTpsStakeoutModel())
      models.AddTpsStakeoutModel(new STO::TPS::TpsStakeoutModelC(new TpsGroveMarkConfigModelC));
    return std::make_unique<TpsStakeoutControllerC>(
        dynamic_cast<STO::TPS::TpsStakeoutModelC*>(models.GetTpsStakeoutModel()));
  }
} s_factory;
}
}
