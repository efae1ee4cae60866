#pragma once
#include "stakeout/Dialog.h"
#include "stakeout/PLS_Stakeout.h"

namespace PLS {
// The host's stake-out with a line for the pile, one for the peg, and a page with the differences to the axis.
class TpsStakeoutDialogC : public STO::TPS::TpsStakeoutDialogC {
 public:
  TpsStakeoutDialogC(TpsStakeoutControllerC&, STO::TPS::TpsStakeoutModelC*);
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override;
  void SetDialogTitle() override;
  void OnInitDialog() override;

 private:
  TpsStakeoutControllerC& m_stakeout;
  STO::TPS::TpsStakeoutModelC* m_stakeModel;
};
}
