#pragma once
#include "gui/Menu.h"
#include "gui/StandardDialog.h"
#include "model/GVM_Model.h"
#include "stakeout/Model.h"

namespace GVM {
// Tells why the nearest grid point was not found.
GVM_API void ShowMessageError(GridCalculatorC::CalcErrT);

// The menu in which the next tree is chosen. Closes with 1 when the calculator stands on another grid point.
class GVM_API GridSelectionControllerC : public GUI::ControllerC {
 public:
  explicit GridSelectionControllerC(std::function<bool()> selectClosest);  // false: there is none, and the user knows
  void OnInitController() override;

 private:
  const std::function<bool()> m_selectClosest;
};

// Chainage and offset of the current tree and of the measured position.
class GVM_API StakeoutInfoDialogC : public GUI::StandardDialogC {
 public:
  explicit StakeoutInfoDialogC(STO::StakeoutModelC&);
  void RefreshControls() override;

 private:
  void OnStakeoutModelChanged(int event, int);
  OBS::ObserverC m_onModel{this, &StakeoutInfoDialogC::OnStakeoutModelChanged};
};
}
