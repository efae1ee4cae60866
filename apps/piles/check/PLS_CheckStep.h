#pragma once
#include "asbuilt/PLS_Calculation.h"
#include "base/HostTexts.h"
#include "config/PLS_CheckSettings.h"
#include "measure/SurveyModel.h"
#include "model/PLS_Catalogue.h"

namespace PLS {
// What the steps of one check share.
struct CheckRunS {
  ModelC& model;
  PileCatalogueC& catalogue;
  CheckC check = {};
  const Ptr<TBL::SurveyModelC> survey{new TBL::SurveyModelC};  // code and height are those of the point before
  const PilesConfigModelC::CheckT& GetSettings() const { return model.GetConfigModel().GetCheck(); }
  // A design pile without a position of its own stands where the base was measured.
  void PlaceDesignPile();
  void FollowPoints();  // another app may have deleted measured ones, or measured them once more
};

enum { EC_DESIGN_MODE_CHANGED = 1000 };  // result of a design step: another one is needed, after a change of settings

// A step with the settings of the check on SHIFT F1.
template <class ControllerT>
class CheckStepT : public ControllerT {
 public:
  explicit CheckStepT(CheckRunS& run) : m_run(run) { this->SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this); }
  void OnSHF1Pressed() override {
    QTN_ASSERT(this->Run(CTL_CheckSettings, [this] {
      return std::make_unique<CheckPilesConfigControllerC>(m_run.model.GetConfigModel());
    }));
  }
  void OnActiveControllerClosed(int id, int result) override {
    ControllerT::OnActiveControllerClosed(id, result);
    if (id != CTL_CheckSettings) return;
    this->RemoveController(id);
    if (result == GUI::EC_KEY_CONT) OnSettingsChanged();
  }

 protected:
  virtual void OnSettingsChanged() {}
  CheckRunS& m_run;

 private:
  enum { CTL_CheckSettings = 60 };
};
}
