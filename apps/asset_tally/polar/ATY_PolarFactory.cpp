#include "ATY_Factories.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "inventory/survey/ATY_ItemSurvey.h"

namespace ATY::TPS {
namespace {
const UTLEx::ThisAppC s_thisApp(ATY_APP_ID, "AssetTally");

class TpsSurveyControllerC final : public TpsItemSurveyT<> {
 public:
  explicit TpsSurveyControllerC(InventoryModelC& model) : TpsItemSurveyT(&model, RECORD_NAME) {}
  // Other screens find this survey by its number, without a model.
  TpsSurveyControllerC() : TpsSurveyControllerC(*new InventoryModelC({.appId = ATY_APP_ID})) {}
};

class ControllerFactoryC final : public UTLEx::TpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  std::unique_ptr<GUI::ControllerC> CreateSurveyController(InventoryModelC& model) override {
    return std::make_unique<TpsSurveyControllerC>(model);
  }
} s_factory;
const ABL::ControllerFactoryC<TpsSurveyControllerC, 8002> s_survey;
}
}
