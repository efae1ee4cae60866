#include "VIZ_Factories.h"
#include "VIZ_TpsSetup.h"
#include "VIZ_TpsSurvey.h"

namespace VIZ::TPS {
namespace {
class ControllerFactoryC final : public UTLEx::TpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  std::unique_ptr<GUI::ControllerC> CreateSetupController(BaseSurveyModelC*) override {
    return std::make_unique<SetupControllerC>();
  }
  std::unique_ptr<GUI::ControllerC> CreateSurveyController(BaseSurveyModelC* common, bool isForHiddenPoint) override {
    return std::make_unique<TpsSurveyControllerC>(common, isForHiddenPoint);
  }
} s_factory;
}
}
