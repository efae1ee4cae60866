#pragma once
#include "gtk/GTK_FileComboLine.h"
#include "gui/Controller.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "inventory/model/ATY_Model.h"

namespace ATY {
// Rules file, item ids, data file; F5 merges data files. A step, or a page of a tabbed screen. Closes with EC_KEY_CONT
// when the choice is taken over.
class CodeDataControllerC : public GUI::ControllerC {
 public:
  explicit CodeDataControllerC(InventoryModelC*);
  // Checks the choice against the job and takes it over. False: told; settings and rules are those from before.
  bool IsInputValid();
  // Of the rules file that the page shows, checked against the job. Without one: empty. False: told.
  bool ReadChosenRules(CodeRulesS&) const;
  SettingsS GetChoice() const;  // as the page shows them
  void OnF1Pressed() override;
  void OnF5Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void ShowIdLines(int event, int);
  InventoryModelC& GetInventoryModel() const;
  GUI::StandardDialogC* m_dialog;
  GTK::GtkFileComboLineC *m_rules, *m_dataFile;
  GUI::CheckBoxCtrlC* m_useItemId;
  GUI::ComboLineCtrlC* m_increment;
  OBS::ObserverC m_onTick{this, &CodeDataControllerC::ShowIdLines};
};
}
