#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "model/VIZ_BaseSurveyModel.h"

namespace VIZ {
// Chooses an entry by the first characters of its text. After `length` characters the next one begins anew; one that
// fits no entry is passed over.
class VIZ_API AutomaticSelector {
 public:
  explicit AutomaticSelector(int length) : m_length(length) {}
  bool ProcessKey(GUI::ComboBoxCtrlC&, GUI::Key);  // true: the key has chosen an entry
  void Reset() { m_typed.Empty(); }

 private:
  int m_length;
  StringC m_typed;
};

// The user picks a class code of the table: a key shows its group, two digits or the list pick the code. Closes with
// EC_KEY_CONT when one is chosen.
class VIZ_API LineClassSelectionDialogC : public GUI::StandardDialogC {
 public:
  explicit LineClassSelectionDialogC(BaseSurveyModelC*);
  StringC GetSelectedCode() const;  // empty: none
  void OnDialogActivated() override;
  bool OnKeyPress(GUI::Key) override;
  void OnF1Pressed() override { ShowGroup(0); }
  void OnF2Pressed() override { ShowGroup(1); }
  void OnF3Pressed() override { ShowGroup(2); }
  void OnF4Pressed() override { ShowGroup(3); }
  void OnF5Pressed() override { ShowGroup(4); }
  void OnF6Pressed() override;  // takes the code
  void OnSHF2Pressed() override { ShowGroup(5); }
  void OnSHF3Pressed() override { ShowGroup(6); }
  void OnSHF4Pressed() override { ShowGroup(7); }
  void OnSHF5Pressed() override { ShowGroup(8); }

 private:
  void ShowGroup(int group);
  void OnCodeTaken(int event, int);
  Ptr<BaseSurveyModelC> m_model;
  GUI::EditStringCtrlC* m_group;
  GUI::ComboBoxCtrlC* m_codes;
  AutomaticSelector m_selector{2};
  OBS::ObserverC m_onCode{this, &LineClassSelectionDialogC::OnCodeTaken};
};
}
