#pragma once
#include "base/Clock.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "model/OBT_Model.h"
#include "screens/SurveyPages.h"

namespace OBT {
class SurveyTabbedDlgC : public GUI::TabbedDialogC {  // takes quick codes from the digit keys
 public:
  explicit SurveyTabbedDlgC(OBTModelC*);
  void OnDialogActivated() override;
  bool OnKeyPress(GUI::Key) override;
  OBS::SubjectC& GetNotifier() { return m_notifier; }  // (0, 0): the survey model has a quick code

 private:
  OBS::SubjectC m_notifier;
  ABL::QuickCodeHandlerC m_quickCodes;
};

class HptSurveyPageDialogC : public GUI::StandardDialogC {  // id of the next reflector, rod length, live values
 public:
  explicit HptSurveyPageDialogC(OBTModelC*);
  void OnDialogActivated() override;
  void RefreshControls() override;
  void UpdateData() override;
  void RefreshPointIdSoon();  // when the host has settled a new mode of numbering

 private:
  void ShowPointId();
  void OnRodLength(int event, int);
  void OnConfigEvent(int event, int);

  OBTModelC& m_model;
  GUI::ComboLineCtrlC* m_pointId = nullptr;
  GUI::ComboLineCtrlC* m_rodLength = nullptr;
  BSS::TimerC m_timer;
  OBS::ObserverC m_timerEvent, m_rodLengthEvents, m_configEvents;
};
}
