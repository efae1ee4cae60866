#include "LTR_Survey.h"
#include "LTR_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "inventory/rules/ATY_CodeData.h"
#include "inventory/rules/ATY_Messages.h"

namespace LTR {
// Surveys items whose code and attributes are filled in before the shot. It begins with the survey when the last rules
// file still fits the job.
class LayeredTraitsC : public ABL::StandardAppC {
 public:
  LayeredTraitsC() : StandardAppC(LTR_APP_ID) {}
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  enum StepT { CTL_SurveyGps = 1, CTL_SurveyTps = 2, CTL_CodeData = 3 };
  void Show(int id);
  void ShowSurvey() { Show(m_measSystems.GetGnssTpsCtrl(CTL_SurveyGps)); }
  ATY::InventoryModelC* GetInventoryModel() const { return dynamic_cast<ATY::InventoryModelC*>(GetModel()); }
  ABL::MeasSysSelectorC m_measSystems{this, CTL_SurveyGps, CTL_SurveyTps};
};

namespace {
// Without a word: what no longer fits, the user sees on the page with the files. A file that is gone does not count as
// none.
bool TakeLastFiles(ATY::InventoryModelC& model) {
  const ATY::QuietC quiet;
  const ATY::SettingsS last = model.settings;
  const bool isTaken = ATY::CodeDataControllerC(&model).IsInputValid() &&
                       model.settings.rules.name == last.rules.name &&
                       model.settings.dataFile.name == last.dataFile.name;
  if (!isTaken) model.settings = last;
  return isTaken;
}
}

void LayeredTraitsC::OnInitApplication() {
  const Ptr<ATY::InventoryModelC> model = new ATY::InventoryModelC({.appId = LTR_APP_ID,
                                                                    .folder = L"Data/Nested",
                                                                    .takesOnlyChoice = true,
                                                                    .fillsLines = true,
                                                                    .mergesWithoutItemIds = true});
  QTN_ASSERT(SetModel(model.Get()));
  if (model->LoadApplConfigData() && TakeLastFiles(*model))
    ShowSurvey();
  else
    Show(CTL_CodeData);
  StandardAppC::OnInitApplication();
}

void LayeredTraitsC::Show(int id) {
  QTN_ASSERT(Run(id, [=, this]() -> ScreenT {
    if (id == CTL_CodeData) return std::make_unique<ATY::CodeDataControllerC>(GetInventoryModel());
    if (id == CTL_SurveyGps) return std::make_unique<GpsSurveyControllerC>(GetInventoryModel());
    return std::make_unique<TpsSurveyControllerC>(GetInventoryModel());
  }));
}

void LayeredTraitsC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool isOtherInstrument = m_measSystems.IsMeasSysChange(id, result);
  RemoveController(id);
  if (id == CTL_CodeData && result == GUI::EC_KEY_CONT) {
    GetInventoryModel()->StoreApplConfigData();
    ShowSurvey();
  } else if (isOtherInstrument) {
    ShowSurvey();
  } else {
    Close(result);
  }
}
}

BRANN_APP(LTR::LayeredTraitsC, 15053, "LayeredTraits")
