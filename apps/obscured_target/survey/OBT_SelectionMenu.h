#pragma once
#include "gui/Controller.h"
#include "gui/Menu.h"
#include "model/OBT_Model.h"

namespace OBT {
class SelectionMenuDlgC : public GUI::GraphMenuDialogC {  // with the rod alone, or with the auxiliary rod
 public:
  explicit SelectionMenuDlgC(OBTModelC*);
  void OnInitDialog() override;
  void OnShow() override;

 protected:
  void OnItemSelected(int id) override;

 private:
  void AddEntry(MethodT);
  void OnConfigEvent(int event, int);
  bool LoadSelection();  // the method chosen last time; false: none
  bool SaveSelection() const;

  OBTModelC& m_model;
  OBS::ObserverC m_configEvents;
};

class SelectionMenuControllerC : public GUI::ControllerC {
 public:
  explicit SelectionMenuControllerC(OBTModelC*);
  void OnInitController() override;
  void OnControllerActivated() override;
};
}
