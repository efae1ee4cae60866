#include "results/WPX_TimeFilter.h"

#include "WPX_Texts.h"
#include "base/Archive.h"
#include "base/Zeta.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"

namespace WPX {
namespace {
using LineC = GUI::ComboLineCtrlC;
constexpr unsigned VERSION = 2;
constexpr int MSG_Range = 999;
constexpr double SECOND = 1.0 / 86400;

LineC* AddLine(GUI::StandardDialogC& page, int kind, const StringC& caption) {
  LineC* line = page.AddCtrl(std::make_unique<LineC>(kind));
  line->SetCaption(caption);
  return line;
}
}

void TimeFilterController::MomentS::Show(double local, bool isTyped) const {
  for (LineC* line : {Date, Time}) {
    line->GetValueInputCtrl()->SetValue(local);
    line->SetCtrlState(isTyped ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_FocusUnable);
  }
}
double TimeFilterController::MomentS::Get() const {
  return ZETA::JoinDateAndTime(Date->GetValueInputCtrl()->GetValue(), Time->GetValueInputCtrl()->GetValue());
}

TimeFilterController::MomentS TimeFilterController::AddMoment(GUI::StandardDialogC& page, unsigned date,
                                                              unsigned time) {
  MomentS moment{AddLine(page, LineC::IC_Date, HostText(date)), AddLine(page, LineC::IC_Time, HostText(time))};
  page.Group(moment.Date, moment.Time);
  return moment;
}

TimeFilterController::TimeFilterController(unsigned archive, const TimeRange& typed, bool withReference)
    : m_archive(archive), m_range(typed), m_typed(typed) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_SELECT_TIME_RANGE));
  auto page = std::make_unique<GUI::StandardDialogC>();
  if (withReference) page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_SELECT_TIMERANGE_HELP));
  m_choice = AddLine(*page, LineC::IC_ComboBox, Text(P_WPX_TIMERANGE));
  m_choice->GetComboBoxInputCtrl()->AddItem(Text(V_WPX_TR_START_END), Time::FT_Auto);
  FillTimeRangeCombo(*m_choice->GetComboBoxInputCtrl());
  m_start = AddMoment(*page, HOST_StartDate, HOST_StartTime);
  m_end = AddMoment(*page, HOST_EndDate, HOST_EndTime);
  int choice = Time::FT_Auto, reference = ResultsModel::RM_Design;
  CPI::ConfigSetArchiveC kept(WPX_APP_ID, archive);
  unsigned long version = 0;
  if (kept.Open() && kept.GetVersionNumber(&version) && version == VERSION && kept.Read(choice)) kept.Read(reference);
  if (withReference) {
    m_reference = AddLine(*page, LineC::IC_ComboBox, Text(P_WPX_SELECT_REFERENCE_NULL));
    auto* box = m_reference->GetComboBoxInputCtrl();
    box->AddItem(Text(DM_WPX_REF_DESIGN_POINTS), ResultsModel::RM_Design);
    box->AddItem(Text(DM_WPX_REF_START_TIIME_RANGE), ResultsModel::RM_StartTimeRange);
    box->AddItem(Text(DM_WPX_REF_SET_DEFINED), ResultsModel::RM_SetDefined);
    if (!box->SetSelectedId(reference)) box->SetSelectedId(ResultsModel::RM_Design);
  }
  if (!m_choice->GetComboBoxInputCtrl()->SetSelectedId(choice))
    m_choice->GetComboBoxInputCtrl()->SetSelectedId(Time::FT_Auto);
  m_start.Show(typed.Start, true);
  m_end.Show(typed.End, true);
  OnChoice(GUI::CE_SelectionChanged, 0);
  m_onChoice.Attach(m_choice->GetSubject());
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}

void TimeFilterController::OnChoice(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  const int choice = m_choice->GetComboBoxInputCtrl()->GetSelectedId();
  if (m_isTyped) m_typed = {m_start.Get(), m_end.Get()};  // comes back with that choice
  m_isTyped = choice == Time::FT_Auto;
  const double now = BSS::ClockC::Instance().Now();
  const TimeRange shown = m_isTyped ? m_typed : TimeRange{GetTimeRangeStart(now, choice), now};
  m_start.Show(shown.Start, m_isTyped);
  m_end.Show(shown.End, m_isTyped);
}

ResultsModel::ReferencePoint TimeFilterController::GetReferencePoint() const {
  return m_reference ? ResultsModel::ReferencePoint(m_reference->GetComboBoxInputCtrl()->GetSelectedId())
                     : ResultsModel::RM_Design;
}

bool TimeFilterController::CheckRange() const {
  const double length = m_range.End - m_range.Start;
  if (length >= SECOND / 2) return true;
  const bool isEarlierDay = std::floor(m_range.End) < std::floor(m_range.Start);
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_Range,
                   Text(isEarlierDay ? M_WPX_DATES_WRONG
                        : length < 0 ? M_WPX_TIMES_WRONG
                                     : M_WPX_TIME_INVALID));
  return false;
}

void TimeFilterController::OnF1Pressed() {
  m_range = {m_start.Get(), m_end.Get()};
  if (!CheckRange()) return;
  if (!m_isTyped) m_range.End += SECOND;  // the lines show whole seconds
  CPI::ConfigSetArchiveC kept(WPX_APP_ID, m_archive);
  kept.SetVersionNumber(VERSION);
  kept.Write(m_choice->GetComboBoxInputCtrl()->GetSelectedId());
  kept.Write(int(GetReferencePoint()));
  QTN_ASSERT(kept.Store());
  Close(GUI::EC_KEY_CONT);
}
}
