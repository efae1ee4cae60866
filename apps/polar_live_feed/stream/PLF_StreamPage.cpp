#include "stream/PLF_StreamPage.h"

#include "PLF_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "records/PLF_Sentences.h"
#include "stream/PLF_LiveFeed.h"

namespace PLF {
LiveFeedDlgC::LiveFeedDlgC(LiveFeedC& feed, TBL::SurveyModelC& survey, GUI::FunctionKeyI* settingsKey)
    : m_feed(feed), m_settingsKey(settingsKey) {
  SetTitle(Text(L_PLF_APPLICATION_NAME));
  GUIEx::AddHostLine(*this, ABL::LINE_POINT_ID, &survey);
  m_count = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, Text(P_PLF_NUM_STREAM));
  m_last = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, Text(P_PLF_LAST_STREAM));
  m_status = GUI::AddOutput(*this, GUI::ComboLineCtrlC::IC_String, Text(P_PLF_STATUS));
  m_onChanged.Attach(feed.GetSubject());
}

void LiveFeedDlgC::RefreshControls() {
  const double last = m_feed.GetLastTime();
  m_count->GetStringInputCtrl()->SetString(StringC::Formatted(L"%d", int(m_feed.GetCount())));
  m_last->GetStringInputCtrl()->SetString(last > 0 ? StringC(FormatTime(last, 2)) : StringC());
  m_status->GetStringInputCtrl()->SetString(m_feed.GetStatus());
  if (m_shownOn != m_feed.IsOn()) ShowKeys();
  StandardDialogC::RefreshControls();
}

void LiveFeedDlgC::ShowKeys() {
  m_shownOn = m_feed.IsOn();
  SetFunctionKey(GUI::FK4, *m_shownOn ? Text(K_STOP_STREAM) : HostText(HOST_Start), this);
  SetFunctionKey(GUI::SHFK1, Text(K_PLF_CONFIG), m_settingsKey, !*m_shownOn);
  if (HasRadioLink()) SetFunctionKey(GUI::SHFK4, Text(K_PLF_INIT), this, !*m_shownOn);
  RefreshFunctionKeys();
}
void LiveFeedDlgC::OnF4Pressed() { m_feed.Switch(); }
void LiveFeedDlgC::OnSHF4Pressed() { m_feed.MeasureLink(); }
}
