#pragma once
#include "app/SettingsPage.h"
#include "config/OBT_ConfigModel.h"
#include "screens/SurveyPages.h"

namespace OBT {
class GeneralDialogC : public ABL::SettingsPageC {  // rod, tolerance, page of the user's own
 public:
  explicit GeneralDialogC(ConfigModelC*);
  void RefreshControls() override;
  void OnChildFocusGot(int ctrlId) override;
  // Of the rod on the page. Else the user is told, and stands on the line that is wrong.
  bool ConfirmRod();

 private:
  void OnF3Pressed() override;
  void UpdateMaskKey();

  GUI::CheckBoxCtrlC* m_showMask;
  ABL::DisplayMaskCtrlC* m_mask;
  GUI::ComboLineCtrlC *m_count, *m_length, *m_r1r2, *m_r1r3;
  bool m_isAtMask = false;
  OBS::ObserverC m_changes;
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);
  void OnControllerClosed(int result) override;
  bool ConfirmRod() { return m_general && m_general->ConfirmRod(); }

 protected:
  void OnF1Pressed() override;

 private:
  GeneralDialogC* m_general = nullptr;
};

void TellRodFault(RodFaultT);
}
