#pragma once
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "model/OBT_Model.h"

namespace OBT {
class AuxiliaryRodDialogC : public GUI::StandardDialogC {  // length of the auxiliary rod and its nearer measured point
 public:
  explicit AuxiliaryRodDialogC(OBTModelC*);
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;
  bool ConfirmClose(bool esc) override;

 private:
  OBTModelC& m_model;
};

class AuxiliaryRodControllerC : public GUI::ControllerC {
 public:
  explicit AuxiliaryRodControllerC(OBTModelC*);
  void OnControllerActivated() override;
};
}
