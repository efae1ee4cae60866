#pragma once
#include "stakeout/Controller.h"

namespace HYB {
// The host's stake-out with the limits for bolts, whatever else the user stakes out with. Its points belong to a record
// of this app.
class BoltStakeoutController : public STO::TPS::TpsStakeoutControllerC {
 public:
  BoltStakeoutController();
  void OnInitController() override;
  void UpdateDisplay(TBL::SurveyStateT) override;

 protected:
  ODM::DbApplicationRefC MakeApplication() override;
};
}
