#pragma once
#include "app/SystemState.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "gui/Application.h"
#include "model/RLK_Model.h"

namespace RLK {
class EntryMenuDlg : public GUIEx::RadioButtonMenuDialog {  // a new layer, or one of the job's
 public:
  explicit EntryMenuDlg(ModelC*);
  void OnF1Pressed() override;

 private:
  Ptr<ModelC> m_model;
};

class RollerCheckAppC : public GUI::ApplicationC {
 public:
  RollerCheckAppC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void ShowStep(int id);
  std::unique_ptr<GUI::ControllerC> CreateStep(int id) const;
  void OnMenuEvent(int event, int entry);
  Ptr<ModelC> m_model;
  ABL::MeasSysSelectorC m_oCtrlSelector;
  OBS::ObserverC m_menuEvents;
};
}
