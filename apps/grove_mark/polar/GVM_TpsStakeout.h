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
  explicit TpsStakeoutControllerC(STO::TPS::TpsStakeoutModelC*);
  void OnF5Pressed() override { OpenSelectionMenu(); }
  void UpdateDisplay(TBL::SurveyStateT) override;
  bool Store() override;

 protected:
  void OnNewTarget() override;
  void AutoPositTelescope() override;
  void SetGridKeys() override;

 private:
  void TurnToTree(int, int);

  bool m_turns = false;
  OBS::SubjectC m_newTarget;
  OBS::ObserverC m_onNewTarget{this, &TpsStakeoutControllerC::TurnToTree};
};
}
