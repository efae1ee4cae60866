#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "measure/SurveyModel.h"

namespace PLF {
class LiveFeedC;

// How far the stream is, and whether the other end is there. F4 begins and ends it.
class LiveFeedDlgC : public GUI::StandardDialogC {
 public:
  LiveFeedDlgC(LiveFeedC&, TBL::SurveyModelC&, GUI::FunctionKeyI* settingsKey);
  void RefreshControls() override;
  void OnF4Pressed() override;
  void OnSHF4Pressed() override;

 private:
  void ShowKeys();
  LiveFeedC& m_feed;
  GUI::FunctionKeyI* m_settingsKey;
  GUI::ComboLineCtrlC *m_count, *m_last, *m_status;
  std::optional<bool> m_shownOn;
  OBS::ObserverC m_onChanged{[this](int, int) { RefreshControls(); }};
};
}
