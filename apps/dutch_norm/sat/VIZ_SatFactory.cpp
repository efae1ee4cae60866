#include "VIZ_Factories.h"
#include "VIZ_GpsSurvey.h"

namespace VIZ::GPS {
namespace {
class ControllerFactoryC final : public UTLEx::GpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  std::unique_ptr<GUI::ControllerC> CreateSurveyController(BaseSurveyModelC* common, bool isForHiddenPoint) override {
    return std::make_unique<GpsSurveyControllerC>(common, isForHiddenPoint);
  }
} s_factory;
}
}
