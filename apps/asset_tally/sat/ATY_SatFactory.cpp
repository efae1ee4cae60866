#include "ATY_Factories.h"
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "inventory/survey/ATY_ItemSurvey.h"

namespace ATY::GPS {
namespace {
const UTLEx::ThisAppC s_thisApp(ATY_APP_ID, "AssetTally");

class GpsSurveyControllerC final : public GBLEx::GpsSurveyT<ItemSurveyC> {
 public:
  explicit GpsSurveyControllerC(InventoryModelC& model) : GpsSurveyT(&model, RECORD_NAME) {}
  // Other screens find this survey by its number, without a model.
  GpsSurveyControllerC() : GpsSurveyControllerC(*new InventoryModelC({.appId = ATY_APP_ID})) {}
};

class ControllerFactoryC final : public UTLEx::GpsModuleT<ControllerFactoryContainerC, ControllerFactoryI> {
 public:
  std::unique_ptr<GUI::ControllerC> CreateSurveyController(InventoryModelC& model) override {
    return std::make_unique<GpsSurveyControllerC>(model);
  }
} s_factory;
const ABL::ControllerFactoryC<GpsSurveyControllerC, 8001> s_survey;
}
}
