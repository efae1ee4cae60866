#pragma once
#include "app/SettingsPage.h"
#include "gui/Controller.h"
#include "model/OBT_Model.h"

namespace OBT {
class AuxiliaryRodDialogC : public ABL::SettingsPageC {  // length of the auxiliary rod and its nearer measured point
 public:
  explicit AuxiliaryRodDialogC(OBTModelC*);
  void UpdateData() override;
  bool ConfirmClose(bool esc) override;

 private:
  AuxiliaryRodC& m_rod;
  GUI::ComboLineCtrlC *m_toFirst, *m_length;
};

class AuxiliaryRodControllerC : public GUI::ControllerC {
 public:
  explicit AuxiliaryRodControllerC(OBTModelC*);
  void OnControllerActivated() override;
};
}
