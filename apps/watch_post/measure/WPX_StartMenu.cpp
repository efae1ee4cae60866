#include "measure/WPX_StartMenu.h"

#include "WPX_Texts.h"
#include "gui/Message.h"
#include "report/WPX_Sending.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
namespace {
using M = AppModel;
constexpr int MOST_CYCLES = 30000, SHORTEST_INTERVAL = 5, SECONDS_OF_HOUR = 3600, MSG_NoDrive = 9999;
}

MonitoringMeasMenuCtl::MonitoringMeasMenuCtl(AppModel& model)
    : m_model(model), m_page(AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_MEAS_MENU));
  m_page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_WPX_MEAS_MENU_INFO));
  const auto addMode = [this](TextTokenT text) {
    const int mode = int(m_modes.size()) + 1;
    m_modes.push_back(m_page->AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(Text(text), mode)));
    m_modes.back()->SetId(M::MI_MonitoringMode);
    m_onMode.Attach(m_modes.back()->GetSubject());
  };
  const auto addCycles = [this] {
    auto* line = m_page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Int));
    line->SetCaption(Text(P_WPX_SET_COUNT));
    line->GetIntInputCtrl()->SetRange(1, MOST_CYCLES);
    double cycles = 1;
    m_model.GetItemVal(M::MI_MonitoringSetsToMeas, cycles);
    line->GetIntInputCtrl()->SetValue(cycles);
    return line;
  };
  addMode(P_WPX_MEAS_ONE);
  m_cycles = addCycles();
  addMode(P_WPX_MEAS_X_AND_RESULTS);
  m_cyclesWithResults = addCycles();
  addMode(P_WPX_MEAS_CONSECUTIVELY);
  addMode(P_WPX_MEAS_RATED);
  m_interval = m_page->AddCtrl(std::make_unique<GUIEx::TimeSpanComboLineCtrl>());
  m_interval->SetCaption(Text(P_WPX_MEAS_RATE));
  m_interval->SetRange(SHORTEST_INTERVAL, 99'999 * SECONDS_OF_HOUR);
  addMode(P_WPX_MEAS_SCHEDULED);
  m_schedule.AddTo(*m_page);

  double hours = 1, first = 0;
  std::string recurrence;
  m_model.GetItemVal(M::MI_MonitoringSetsInterval, hours);
  m_model.GetItemVal(M::MI_MonitoringScheduleStart, first);
  m_model.GetItemVal(M::MI_MonitoringScheduleRecurrenceCfgStr, recurrence);
  const auto set = m_model.GetMonitoringSet();
  m_interval->SetSeconds(unsigned(set->SleepOn ? set->SleepSeconds : std::lround(hours * SECONDS_OF_HOUR)));
  m_schedule.Show(first, ParseFixId(recurrence));

  m_modes.front()->SetSelectedSibling(m_model.GetMode());
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  ShowLines();
}

M::ModeT MonitoringMeasMenuCtl::GetMode() const { return M::ModeT(m_modes.front()->GetSelectedSibling()); }

void MonitoringMeasMenuCtl::ShowLines(int, int) {
  const M::ModeT mode = GetMode();
  // What was typed for one mode counts for the other.
  const double cycles = (m_cycles->IsHidden() ? m_cyclesWithResults : m_cycles)->GetIntInputCtrl()->GetValue();
  for (auto* line : {m_cycles, m_cyclesWithResults}) line->GetIntInputCtrl()->SetValue(cycles);
  m_cycles->SetHidden(mode != M::MM_Measure);
  m_cyclesWithResults->SetHidden(mode != M::MM_MeasureAndResults);
  m_interval->SetHidden(mode != M::MM_MeasureEvery);
  m_schedule.SetHidden(mode != M::MM_MeasureScheduled);
}

void MonitoringMeasMenuCtl::OnShown() {
  ShowModes();
  // Points of its prisms may have been deleted during a run, or in front of this page.
  MonitoringSet& set = *m_model.GetMonitoringSet();
  if (FollowAndTell(set) && set.Positions.empty()) Close(GUI::EC_KEY_ESC);
}

// Results come from the job: without stored points there are none.
void MonitoringMeasMenuCtl::ShowModes() {
  const bool hasResults = m_model.GetEngineeringSettings().StoreMeasPoint;
  auto* withResults = m_modes[M::MM_MeasureAndResults - 1];
  if (withResults->IsHidden() != hasResults) return;
  withResults->SetHidden(!hasResults);
  if (GetMode() == M::MM_MeasureAndResults && !hasResults) m_modes.front()->SetSelectedSibling(M::MM_Measure);
  ShowLines();
}

void MonitoringMeasMenuCtl::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  const M::ModeT mode = GetMode();
  auto* cycles = mode == M::MM_MeasureAndResults ? m_cyclesWithResults : m_cycles;
  m_model.SetItemVal(M::MI_MonitoringMode, int(mode));
  // Lines of other choices may have been emptied before they were hidden.
  if (const double wanted = cycles->GetIntInputCtrl()->GetValue(); wanted >= 1)
    m_model.SetItemVal(M::MI_MonitoringSetsToMeas, int(wanted));
  if (const unsigned seconds = m_interval->GetSeconds())
    m_model.SetItemVal(M::MI_MonitoringSetsInterval, double(seconds) / SECONDS_OF_HOUR);
  m_model.SetItemVal(M::MI_MonitoringScheduleStart, m_schedule.GetFirstLocal());
  m_model.SetItemVal(M::MI_MonitoringScheduleRecurrenceCfgStr, MakeRecurrence(m_schedule.GetFixTime()));
  StoreSetSettings();
  m_model.StoreConfig();
  TellMissingSheets(m_model);
  // Later nobody is there to sign in.
  if (m_model.GetSendRate(SERVICE_Strongbox) == M::SR_Never || SignInToDrive())
    Close(GUI::EC_KEY_CONT);
  else
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_NoDrive, Text(M_WPX_STRONGBOX_ACTIVE_CHECK));
}

void MonitoringMeasMenuCtl::StoreSetSettings() {
  const auto set = m_model.GetMonitoringSet();
  const M::EngineeringSettings settings = m_model.GetEngineeringSettings();
  set->CycleCount = 0;
  set->StoreMeasPoint = settings.StoreMeasPoint;
  set->BackupOn = settings.ResendMessagesLost;
  set->SleepOn = m_model.HasTimes();
  if (const unsigned seconds = m_interval->GetSeconds()) set->SleepSeconds = int(seconds);
  const auto model = MakePtr<MonitoringModel>();
  model->SetSet(set);
  QTN_ASSERT(model->Save());
}
}
