#include "results/WPX_ActivityTable.h"

#include "WPX_Texts.h"
#include "cloud/WPX_CloudServices.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "results/WPX_TimeFilter.h"
#include "schedule/WPX_Scheduler.h"

namespace WPX {
namespace {
constexpr int CTL_ActivityFilter = 410, MSG_Delete = 9999;
constexpr unsigned ARCHIVE_Filter = 54;

bool IsUpload(const Activity& activity) {
  return activity.Event == SERVICE_Vigil || activity.Event == SERVICE_Mail || activity.Event == SERVICE_Strongbox;
}

bool IsGood(const Activity& activity) { return activity.Code == (IsUpload(activity) ? int(UR_Delivered) : 0); }

StringC GetError(const Activity& activity) { return IsUpload(activity) ? GetUploadReason(activity.Code) : StringC(); }

StringC GetComponent(int kind) {
  using T = ToleranceCollection;
  static const std::map<int, TextTokenT> names{
      {T::TK_2D, P_WPX_DISP_2D_ABBR},        {T::TK_3D, P_WPX_DISP_3D_ABBR},
      {T::TK_Height, P_WPX_DISP_H_ABBR},     {T::TK_Along, P_WPX_DISP_LONG_ABBR},
      {T::TK_Across, P_WPX_DISP_TRANS_ABBR}, {T::TK_Length, P_WPX_DISP_VECTOR_LENGTH_ABBR}};
  const auto found = names.find(kind);
  return found == names.end() ? StringC() : Text(found->second);
}

// Empty: nothing about it needs attention.
StringC GetActivityIcon(const Activity& activity) {
  static const std::map<std::string, const wchar_t*> pictures{{SERVICE_Vigil, L"SendToVigil"},
                                                              {SERVICE_Mail, L"SendToMail"},
                                                              {SERVICE_Strongbox, L"SendToStrongbox"},
                                                              {"MeasPos", L"MeasuredPoint"}};
  const auto picture = pictures.find(activity.Event);
  if (picture != pictures.end())
    return GUI::GetAppResourceUrl(WPX_APP_ID,
                                  StringC(picture->second) + (IsGood(activity) ? L"Valid.svg" : L"Error.svg"));
  return GetWarningIcon(!IsGood(activity));
}

StringC GetActivityText(const Activity& activity) {
  StringC detail = activity.Text;
  detail.Trim();
  if (activity.Event == EVENT_MeasSet && !IsGood(activity)) return detail;  // why it did not begin, or without whom
  struct KindS {
    const char* Event;
    TextTokenT Good, Bad;
  };
  static constexpr KindS kinds[] = {{SERVICE_Vigil, L_WPX_LOG_S2V_FILE_SEND, L_WPX_LOG_S2V_FILE_SEND_ERR},
                                    {SERVICE_Mail, L_WPX_LOG_S2M_FILE_SEND, L_WPX_LOG_S2M_FILE_SEND_ERR},
                                    {SERVICE_Strongbox, L_WPX_LOG_S2D_FILE_SEND, L_WPX_LOG_S2D_FILE_SEND_ERR},
                                    {EVENT_MeasSet, L_WPX_LOG_SET_START, L_WPX_LOG_SET_START},
                                    {"MeasPos", L_WPX_LOG_MEAS_PT, L_WPX_LOG_MEAS_PT_ERR},
                                    {"EndMeasSet", L_WPX_LOG_SET_END, L_WPX_LOG_SET_END},
                                    {EVENT_StationWizard, L_WPX_LOG_SETUP_START, L_WPX_LOG_SETUP_START},
                                    {"EndStationWizard", L_WPX_LOG_SETUP_END, L_WPX_LOG_SETUP_FAIL},
                                    {"Tolerance", L_WPX_LOG_TOLERANCE, L_WPX_LOG_TOLERANCE}};
  const auto kind = std::ranges::find(kinds, activity.Event, &KindS::Event);
  if (kind == std::end(kinds)) return detail;
  if (activity.Event == "Tolerance") detail = GetComponent(activity.Code) + L" " + detail;
  const StringC pattern = Text(IsGood(activity) ? kind->Good : kind->Bad);
  if (pattern.Find(L'%') < 0) return detail.IsEmpty() ? pattern : pattern + L": " + detail;
  StringC text;
  text.Format(pattern, detail);
  return text;
}
}

ActivityTableController::ActivityTableController() {
  const double now = BSS::ClockC::Instance().NowUtc();
  m_range = {std::floor(now) - 7, now + 1};
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_LOG_TABLE));
  const std::vector<StringC> titles{HostText(HOST_Description), HostText(HOST_Date), HostText(HOST_Time),
                                    Text(MD_WPX_ERROR)};
  const LongTablePage::RowsS rows{
      [this](int row) { return GetActivityText(m_activities[size_t(row)]); },
      [this](int row) {
        const Activity& activity = m_activities[size_t(row)];
        const double local = UtcToLocal(activity.TimeUtc);
        return TablePage::RowT{GUI::Date2String(local), GUI::Time2String(local), GetError(activity)};
      }};
  m_table =
      AddDialog(1, std::make_unique<LongTablePage>(titles, std::vector<std::vector<int>>{{0, 1, 2, 3}}, rows), true);
  m_table->SetRowIcons([this](int row) { return GetActivityIcon(m_activities[size_t(row)]); });
  m_onTable.Attach(m_table->GetList().GetSubject());
  Read();
  if (m_activities.empty()) ReadAll();  // after a quiet week
}

void ActivityTableController::ReadAll() {
  const int row = m_table->GetSelected();
  m_range.Start = 0;
  Read();
  if (row >= 0) m_table->Select(row);
}

void ActivityTableController::Read() {
  m_activities = ActivityLog::Read(m_range.Start, m_range.End);
  std::ranges::reverse(m_activities);
  m_table->SetRowCount(int(m_activities.size()));
  ShowKeys();
}

double ActivityTableController::GetDay(int row) const {
  return std::floor(UtcToLocal(m_activities[size_t(row)].TimeUtc));
}

// The first one of the next newer (-1) or older (1) day, or the end of the table where there is none.
int ActivityTableController::FindDay(int by) const {
  const int selected = m_table->GetSelected(), last = int(m_activities.size()) - 1;
  if (selected < 0) return -1;
  int row = selected;
  while (row >= 0 && row <= last && GetDay(row) == GetDay(selected)) row += by;
  row = std::clamp(row, 0, last);
  while (row > 0 && GetDay(row) != GetDay(selected) && GetDay(row - 1) == GetDay(row)) --row;
  return row == selected ? -1 : row;
}

// The first view is of a week, so that it opens at once after a year, too.
bool ActivityTableController::HasOlder() const {
  return !m_isFiltered && m_range.Start > 0 && ActivityLog::HasBefore(m_range.Start);
}

void ActivityTableController::StepDay(int by) {
  const bool isLastDay = GetDay(m_table->GetSelected()) == GetDay(int(m_activities.size()) - 1);
  if (by > 0 && isLastDay && HasOlder()) ReadAll();
  if (const int row = FindDay(by); row >= 0) m_table->Select(row);
  ShowKeys();
}

void ActivityTableController::ShowKeys() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, L"<<", this, FindDay(-1) >= 0);
  SetFunctionKey(GUI::FK5, L">>", this, FindDay(1) >= 0 || HasOlder());
  SetFunctionKey(GUI::SHFK4, HostText(HOST_Delete), this, !m_activities.empty());
  SetFunctionKey(GUI::SHFK5, HostText(HOST_Filter), this);
  RefreshFunctionKeys();
}

void ActivityTableController::OnSHF4Pressed() {
  if (!GUI::Ask(MSG_Delete, Text(M_WPX_DELETE_LOG_FILES))) return;
  ActivityLog::DeleteAll();
  Read();
}

void ActivityTableController::OnSHF5Pressed() {
  const double now = BSS::ClockC::Instance().Now();
  QTN_ASSERT(Run(CTL_ActivityFilter, [&] {
    return std::make_unique<TimeFilterController>(ARCHIVE_Filter, TimeRange{now - 1, now}, false);
  }));
}

void ActivityTableController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  const auto* filter = dynamic_cast<TimeFilterController*>(GetController(id));
  if (filter && result == GUI::EC_KEY_CONT) {
    m_isFiltered = true;
    m_range = {LocalToUtc(filter->GetRange().Start), LocalToUtc(filter->GetRange().End)};
    Read();
  }
  RemoveController(id);
}
}
