#include "KNM_Factories.h"
#include "KNM_GpsStakeDefinition.h"
#include "KNM_GpsStakeout.h"
#include "app/Registry.h"
#include "config/KNM_ConfigScreen.h"

namespace KNM::GPS {
namespace {
class ControllerFactoryC final : public UTLEx::GpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  Ptr<STO::ConfigModelC> CreateConfig() override { return new GpsConfigModelC; }
  std::unique_ptr<GUI::ControllerC> CreateConfigController(ConfigModelC& config) override {
    using namespace STO;
    return std::make_unique<ConfigControllerC>(
        config, ConfigControllerC::OrientationsT{
                    .all = {OR_LastPoint, OR_PointStake, OR_PointStore, OR_North, OR_Sun, OR_Arrow},
                    .few = {OR_North, OR_Arrow}});
  }
  std::unique_ptr<GUI::ControllerC> CreateStakeoutController() override {
    SwiftMarkModelC* model = GetModel();
    auto* config = dynamic_cast<GpsConfigModelC*>(model->GetConfigModel());
    return std::make_unique<GpsStakeoutControllerC>(new GpsStakeoutModelC(model, config));
  }
  std::unique_ptr<GUI::ControllerC> CreateStakeDefinitionController() override {
    return std::make_unique<GpsStakeDefinitionControllerC>();
  }
} s_factory;

const ABL::ControllerFactoryC<GpsStakeDefinitionControllerC, 8201> s_definition;
}
}
