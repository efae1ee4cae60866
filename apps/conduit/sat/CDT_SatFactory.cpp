#include "CDT_Factories.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "survey/CDT_Survey.h"

namespace CDT::GPS {
namespace {
const UTLEx::ThisAppC s_thisApp(CDT_APP_ID, "Conduit");

class GpsSurveyControllerC final : public GBLEx::GpsSurveyT<SurveyControllerC> {
 public:
  explicit GpsSurveyControllerC(PipelineModelC& model) : GpsSurveyT(model) {}
  // Other screens find this survey by its number, without a model.
  GpsSurveyControllerC() : GpsSurveyControllerC(*new PipelineModelC) {}
  bool Store() override {
    const bool isStored = GpsSurveyT::Store();
    if (std::exchange(m_isRefused, false)) GetKeys().StopOnBack();  // the ground is measured first
    return isStored;
  }
};

class ControllerFactoryC final : public UTLEx::GpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  std::unique_ptr<GUI::ControllerC> CreateSurveyController(PipelineModelC& model) override {
    return std::make_unique<GpsSurveyControllerC>(model);
  }
} s_factory;
const ABL::ControllerFactoryC<GpsSurveyControllerC, 8101> s_survey;
}
}
