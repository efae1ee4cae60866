#pragma once
#include "check/PLS_CheckStep.h"
#include "gui/Controller.h"
#include "gui/Menu.h"

namespace PLS {
// The as-built check: the kind of pile, then pile after pile its design, the measurement of bottom and top, the
// results.
class SelectPileMethodControllerC : public CheckStepT<GUI::ControllerC> {
 public:
  SelectPileMethodControllerC(ModelC&, PileCatalogueC&);
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  bool HasPoints() const;  // of a pile whose results are not stored

 protected:
  void OnSettingsChanged() override;

 private:
  enum StepT { STEP_Design = 1, STEP_Base = 3, STEP_Top = 4, STEP_Results = 5 };
  void ShowMenu(int selected);
  void Show(StepT);
  std::unique_ptr<GUI::ControllerC> Create(StepT);
  bool IsBaseMeasured() const, IsBaseMissing() const;

  CheckRunS m_check;
  RememberedC<int> m_method;
  GUI::BitmapTextSelectDialogC* m_menu = nullptr;
  OBS::ObserverC m_onModel{[this](int event, int) {
    if (event == ME_PileChanged) m_check.FollowPoints();
  }};
};
}
