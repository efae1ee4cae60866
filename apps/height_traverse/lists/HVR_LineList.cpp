#include "lists/HVR_LineList.h"

#include "HVR_Texts.h"
#include "gui/Application.h"
#include "gui/ValueText.h"
#include "job/Filters.h"
#include "lists/HVR_DataView.h"
#include "lists/HVR_EditLine.h"

namespace HVR {
namespace {
using SettingsT = ACS::DbApplSettingsAccessorC;
enum { DLG_Management = 1, CTL_Edit = 1, CTL_Data = 2 };

const LineRowDataC& ToLine(const std::shared_ptr<GTK::RowDataC>& row) { return static_cast<const LineRowDataC&>(*row); }
}

StringC GetStatusText(SettingsT::StatusT status) {
  static constexpr TextTokenT texts[] = {V_HVR_STATUS_OPEN, V_HVR_STATUS_ENDED, V_HVR_STATUS_CLOSED,
                                         V_HVR_STATUS_ADJUSTED};
  return Text(texts[status]);
}

// ---- the lines

LineListIteratorC::LineListIteratorC(ModelC& model) : m_model(model) { LineListIteratorC::Refresh(true); }

void LineListIteratorC::Fill() {
  ODM::DbDatabaseC* job = m_model.GetMeasJobHelper().GetDatabase();
  if (!QTN_ASSERT(job)) return;
  ODM::DbApplicationNameFilterC ofThisApp(L"HeightTraverse", HVR_APP_ID);
  ODM::DbApplicationFilterListC filter{&ofThisApp};
  for (const auto& line : ODM::DbApplicationExtentC(*job).Select(&filter)) {
    auto row = std::make_shared<LineRowDataC>();
    row->line = line;
    const SettingsT record(row->line);
    const auto orNull = [](double v) { return std::isnan(v) ? 0 : v; };
    row->id = record.GetLineID();
    row->description = record.GetDescription();
    row->operatorName = record.GetOperator();
    row->status = record.GetStatus();
    row->time = row->line->GetTime();
    row->totalDistance = orNull(record.GetTotalDistance());
    row->distanceBalance = orNull(record.GetDistanceBalance());
    row->cells = {row->id,
                  GetStatusText(row->status),
                  GUI::Date2String(row->time),
                  GUI::Time2String(row->time),
                  FormatLength(row->totalDistance),
                  FormatLength(row->distanceBalance)};
    m_vecRowData.push_back(std::move(row));
  }
  const auto compare = [](const auto& a, const auto& b) { return ToLine(a).id.Compare(ToLine(b).id, false); };
  std::stable_sort(m_vecRowData.begin(), m_vecRowData.end(),
                   [&](const auto& a, const auto& b) { return compare(a, b) < 0; });
  const auto end = std::unique(m_vecRowData.begin(), m_vecRowData.end(),
                               [&](const auto& a, const auto& b) { return compare(a, b) == 0; });
  m_vecRowData.erase(end, m_vecRowData.end());
}

StringC LineListIteratorC::GetRowStr(const GTK::RowDataC& row) const {
  return static_cast<const LineRowDataC&>(row).id;
}
const LineRowDataC* LineListIteratorC::GetSelectedRow() const { return static_cast<const LineRowDataC*>(GetRowData()); }
bool LineListIteratorC::Select(const ODM::DbApplicationRefC& line) {
  for (size_t i = 0; i < m_vecRowData.size(); ++i)
    if (ToLine(m_vecRowData[i]).line == line) return SetSelectedId(i);
  return false;
}
bool LineListIteratorC::HasLine(const StringC& id, const ODM::DbApplicationRefC& except) const {
  return std::any_of(m_vecRowData.begin(), m_vecRowData.end(), [&](const auto& row) {
    return ToLine(row).id.Compare(id, false) == 0 && !(ToLine(row).line == except);
  });
}

// ---- the list

LineManagementControllerC::LineManagementControllerC(ModelC& model, LineListIteratorC& lines)
    : m_model(model), m_lines(lines) {
  SetTextApplId(HVR_APP_ID);
  AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
}

void LineManagementControllerC::OnInitController() {
  SetTitle(Text(T_HVR_LINES));
  auto* dialog = AddDialog(DLG_Management, std::make_unique<GUI::TableDialogC>());
  m_table = dialog->SetTable(std::make_unique<TableC>(
      m_lines, CellsT{Text(T_HVR_COL_LINE), Text(P_HVR_STATUS), HostText(HOST_Date), HostText(HOST_Time),
                      Text(P_HVR_TOTAL_DISTANCE), Text(P_HVR_DISTANCE_BALANCE)}));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_New), this);
  QTN_ASSERT(SetActiveDialog(DLG_Management, false));
  Refresh();
  ControllerC::OnInitController();
}

void LineManagementControllerC::Refresh() {
  m_lines.Refresh(true);
  m_table->Refresh(false);
  if (m_lines.IsEmpty()) {
    RemoveFunctionKey(GUI::FK3);
    RemoveFunctionKey(GUI::FK5);
  } else {
    SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
    SetFunctionKey(GUI::FK5, HostText(HOST_Data), this);
  }
  RefreshFunctionKeys();
}

void LineManagementControllerC::OnUserEvent(int event, int id) {
  ControllerC::OnUserEvent(event, id);
  if (event == GUI::CE_RowConfirmed) OnF1Pressed();
}
void LineManagementControllerC::OnF1Pressed() { Close(GUI::EC_KEY_CONT); }
void LineManagementControllerC::OnF2Pressed() { Edit(true); }
void LineManagementControllerC::OnF3Pressed() {
  if (m_lines.GetSelectedRow()) Edit(false);
}
void LineManagementControllerC::Edit(bool isNew) {
  QTN_ASSERT(Run(CTL_Edit, [=, this] { return std::make_unique<EditLineControllerC>(m_model, m_lines, isNew); }));
}
void LineManagementControllerC::OnF5Pressed() {
  const LineRowDataC* row = m_lines.GetSelectedRow();
  if (!row) return;
  m_model.SetApplication(row->line);
  QTN_ASSERT(Run(CTL_Data, [this] { return std::make_unique<DataControllerC>(m_model, m_lines); }));
}

void LineManagementControllerC::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  Refresh();
}

// ---- the choice

LineComboBoxC::LineComboBoxC(ModelC& model, LineListIteratorC& lines) : m_model(model), m_lines(lines) {}

GUI::BaseDialogC* LineComboBoxC::ActivateSelection() {
  constexpr int page = 1;
  const LineRowDataC* row = m_lines.GetSelectedRow();
  m_before = row ? row->line : ODM::DbApplicationRefC();
  if (!AddController(page, std::make_unique<LineManagementControllerC>(m_model, m_lines)) || !SetActiveController(page))
    return nullptr;
  return GetController(page)->GetActiveDialog();
}

// Lines may have been made and renamed there, however it was left.
void LineComboBoxC::OnActiveControllerClosed(int id, int result) {
  GUI::ControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (result != GUI::EC_KEY_CONT && m_before.IsValid()) m_lines.Select(m_before);
  RefreshItems();
  NotifyUser(GUI::CE_SelectionChanged);
}
}
