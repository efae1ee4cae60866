#include "CDT_Factories.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "survey/CDT_Survey.h"

namespace CDT::TPS {
namespace {
const UTLEx::ThisAppC s_thisApp(CDT_APP_ID, "Conduit");

class TpsSurveyControllerC final : public TBLEx::TpsSurveyT<SurveyControllerC> {
 public:
  explicit TpsSurveyControllerC(PipelineModelC& model) : TpsSurveyT(model) {}
  // Other screens find this survey by its number, without a model.
  TpsSurveyControllerC() : TpsSurveyControllerC(*new PipelineModelC) {}
  void OnSHF5Pressed() override {
    if (GetIdGenerator()->TogglePointIdMode()) RefreshSurveyScreen();
  }

 protected:
  void RefreshSurveyScreen() override {
    SurveyControllerC::RefreshSurveyScreen();
    if (GetMeasState() == TBL::SS_Ready)
      SetFunctionKey(GUI::SHFK5, HostText(GetSurveyModel()->GetPointIdMode() == 1 ? HOST_RunningId : HOST_IndividualId),
                     this);
    RefreshFunctionKeys();
  }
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
