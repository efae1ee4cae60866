#include "CDT_Factories.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "survey/CDT_Survey.h"

namespace CDT::TPS {
namespace {
const UTLEx::ThisAppC s_thisApp(CDT_APP_ID, "Conduit");

class TpsSurveyControllerC final : public ATY::TpsItemSurveyT<SurveyControllerC> {
 public:
  explicit TpsSurveyControllerC(PipelineModelC& model) : TpsItemSurveyT(model) {}
  // Other screens find this survey by its number, without a model.
  TpsSurveyControllerC() : TpsSurveyControllerC(*new PipelineModelC) {}
};

class ControllerFactoryC final : public UTLEx::TpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  std::unique_ptr<GUI::ControllerC> CreateSurveyController(PipelineModelC& model) override {
    return std::make_unique<TpsSurveyControllerC>(model);
  }
} s_factory;
const ABL::ControllerFactoryC<TpsSurveyControllerC, 8102> s_survey;
}
}
