#pragma once
#include "GVM_GpsConfig.h"
#include "stakeout/GVM_GridStakeout.h"

namespace GVM {
using GpsStakeoutBaseC =
    GridStakeoutControllerT<STO::GPS::GpsStakeoutControllerC, STO::GPS::GpsStakeoutDialogC,
                            STO::GPS::GpsStakePageDialogC, STO::GPS::StoGpsStakeoutModelC, GpsConfigControllerC>;

// Four keys step through the grid.
class GpsStakeoutControllerC : public GpsStakeoutBaseC {
 public:
  using GpsStakeoutBaseC::GpsStakeoutBaseC;
  void OnNearClicked() override;
  void OnF2Pressed() override { Step(&GridCalculatorC::SelectNextPoint); }
  void OnF3Pressed() override { Step(&GridCalculatorC::SelectNextLine); }
  void OnF4Pressed() override { Step(&GridCalculatorC::SelectPrevPoint); }
  void OnF5Pressed() override { Step(&GridCalculatorC::SelectPrevLine); }
  void UpdateDisplay(GBL::SurveyStateT) override;

 protected:
  void SetGridKeys() override;

 private:
  void Step(void (GridCalculatorC::*step)());
};
}
