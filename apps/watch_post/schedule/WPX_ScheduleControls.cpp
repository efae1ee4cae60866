#include "schedule/WPX_ScheduleControls.h"

#include "WPX_Texts.h"
#include "base/Zeta.h"

namespace WPX {
namespace {
double GetEarliest() { return ZETA::CalendarToMjd(2020, 1, 1); }

std::unique_ptr<GUI::ComboLineCtrlC> MakeLine(int kind, TextTokenT caption) {
  auto line = std::make_unique<GUI::ComboLineCtrlC>(kind);
  line->SetCaption(Text(caption));
  return line;
}
}

ScheduleControls::ScheduleControls(std::span<const int> minutes)
    : m_new{MakeLine(GUI::ComboLineCtrlC::IC_ComboBox, P_WPX_REPEAT),
            MakeLine(GUI::ComboLineCtrlC::IC_Date, P_WPX_START_DATE),
            MakeLine(GUI::ComboLineCtrlC::IC_Time, P_WPX_START_TIME)},
      m_repeat(m_new[0].get()),
      m_date(m_new[1].get()),
      m_time(m_new[2].get()) {
  FillRepeatCombo(*m_repeat->GetComboBoxInputCtrl(), minutes);
  m_onRepeat.Attach(m_repeat->GetSubject());
  Show(0, Time::FT_Auto);
}

void ScheduleControls::AddTo(GUI::StandardDialogC& dialog) {
  for (auto& line : m_new) dialog.AddCtrl(std::move(line));
}

void ScheduleControls::AddTo(GUIEx::ComboBoxContainerCtrl& container) {
  for (auto& line : m_new) container.AddChoiceControl(std::move(line), Time::FT_Scheduled);
}

void ScheduleControls::Show(double firstLocal, int fixTime) {
  const double first = firstLocal >= GetEarliest() ? firstLocal : GetEarliest();
  m_date->GetDateInputCtrl()->SetValue(first);
  m_time->GetTimeInputCtrl()->SetValue(first);
  m_repeat->GetComboBoxInputCtrl()->SetSelectedId(fixTime == Time::FT_Auto ? -1 : fixTime);
  UpdateDate();
}

// Either line may have been emptied.
double ScheduleControls::GetFirstLocal() const {
  const auto orEarliest = [](double value) { return std::isfinite(value) ? value : GetEarliest(); };
  return ZETA::JoinDateAndTime(orEarliest(m_date->GetDateInputCtrl()->GetValue()),
                               orEarliest(m_time->GetTimeInputCtrl()->GetValue()));
}

int ScheduleControls::GetFixTime() const { return std::max(m_repeat->GetComboBoxInputCtrl()->GetSelectedId(), 0); }

void ScheduleControls::SetHidden(bool hidden) {
  m_isHidden = hidden;
  m_repeat->SetHidden(hidden);
  m_time->SetHidden(hidden);
  UpdateDate();
}

void ScheduleControls::UpdateDate(int, int) {
  const bool counts = GetFixTime() >= Time::FT_Week;
  m_date->SetCtrlState(counts ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
  m_date->SetHidden(m_isHidden || m_repeat->IsHidden() || !counts);
}
}
