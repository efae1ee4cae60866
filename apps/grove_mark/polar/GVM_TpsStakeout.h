#pragma once
#include "GVM_TpsConfig.h"
#include "stakeout/GVM_GridStakeout.h"

namespace GVM {
using TpsStakeoutBaseC =
    GridStakeoutControllerT<STO::TPS::TpsStakeoutControllerC, STO::TPS::TpsStakeoutDialogC,
                            STO::TPS::TpsStakePageDialogC, STO::TPS::TpsStakeoutModelC, TpsConfigControllerC>;

// Turns the telescope to each new tree, when that is wanted.
class TpsStakeoutControllerC : public TpsStakeoutBaseC {
 public:
  using TpsStakeoutBaseC::TpsStakeoutBaseC;
  void OnF5Pressed() override { OpenSelectionMenu(); }
  void UpdateDisplay(TBL::SurveyStateT) override;

 protected:
  void OnNewTarget() override { AutoPositTelescope(); }
  void AimAtStakePoint() override;
  void SetGridKeys() override;
};
}
