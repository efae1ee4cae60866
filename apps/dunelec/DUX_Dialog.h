#pragma once
#include "DUX_Model.h"
#include "app/Controls.h"
#include "app/Jobs.h"
#include "gui/StandardDialog.h"

namespace DUX {
class DialogC : public GUI::StandardDialogC {  // the measured job, and name and device of the new one
 public:
  explicit DialogC(ModelC*);
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;
  bool CheckInput();  // false: the user knows what is missing

 private:
  enum CtrlT { CTRL_InJob = 1, CTRL_OutJobName, CTRL_OutJobDevice, CTRL_Info };
  void OnCtrlChanged(int event, int id);

  Ptr<ModelC> m_model;
  ABL::JobComboLineC* m_pInJobCtrl = nullptr;
  ABL::MemoryDeviceCtrlC* m_pOutJobDeviceCtrl = nullptr;
  GUI::ComboLineCtrlC* m_pOutJobNameCtrl = nullptr;
  OBS::ObserverC m_jobChosen{this, &DialogC::OnCtrlChanged};
};
}
