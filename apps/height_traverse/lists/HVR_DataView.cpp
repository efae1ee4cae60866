#include "lists/HVR_DataView.h"

#include "HVR_Texts.h"
#include "export/HVR_Export.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "line/HVR_Sights.h"

namespace HVR {
namespace {
using BoxC = GUI::MessageDialogC;
constexpr int CTL_Export = 3;
enum MessageT { MSG_NotLastStation = 8213, MSG_DeleteStation = 8214 };

const PointRowDataC& ToPoint(const GTK::RowDataC& row) { return static_cast<const PointRowDataC&>(row); }
}

// ---- the sights

PointListIteratorC::PointListIteratorC(ModelC& model) : m_model(model) { PointListIteratorC::Refresh(true); }

void PointListIteratorC::Fill() {
  if (!QTN_ASSERT(m_model.GetApplication().IsValid())) return;
  const StringC none = FormatLength(NAN);
  ForEachSight(m_model.GetApplication(), [&](const SightS& sight) {
    const auto add = [&](const CellsT& cells, bool isStation) {
      auto row = std::make_shared<PointRowDataC>();
      row->cells = cells;
      row->sight = sight.result;
      row->isStation = isStation;
      m_vecRowData.push_back(std::move(row));
    };
    const ACS::DbPointResultAccessorC record(sight.result);
    add({sight.point.IsValid() ? sight.point->GetPointId() : StringC(), GetRoleText(sight.type),
         FormatLength(record.GetHeightDiffAvg()), FormatLength(ReadPointHeight(sight.point)), none, none},
        false);
    if (sight.type != ST_Backsight) return;
    add({sight.station.IsValid() ? sight.station->GetPointId() : StringC(), Text(V_HVR_STATION), none,
         FormatLength(record.GetInstrElevation()), FormatLength(record.GetStnDistance()),
         FormatLength(record.GetStnDistBalance())},
        true);
  });
}

StringC PointListIteratorC::GetRowStr(const GTK::RowDataC& row) const { return ToPoint(row).cells[0]; }
StringC PointListIteratorC::GetRowUniqueStr(const GTK::RowDataC& row) const {
  return StringC::Formatted(L"%u %d", ToPoint(row).sight.GetUniqueId(), int(ToPoint(row).isStation));
}

bool PointListIteratorC::IsLastStationSelected() const {
  const auto last =
      std::find_if(m_vecRowData.rbegin(), m_vecRowData.rend(), [](const auto& row) { return ToPoint(*row).isStation; });
  return last != m_vecRowData.rend() && last->get() == GetRowData();
}

// ---- the screen

DataControllerC::DataControllerC(ModelC& model, LineListIteratorC& lines)
    : m_model(model), m_lines(lines), m_points(model) {
  SetTextApplId(HVR_APP_ID);
}

void DataControllerC::OnInitController() {
  SetTitle(Text(T_HVR_DATA));
  auto page = std::make_unique<GUI::TableDialogC>();
  m_table = page->SetTable(std::make_unique<TableC>(
      m_points, CellsT{HostText(HOST_PointId), Text(T_HVR_COL_ROLE), Text(T_HVR_COL_HEIGHT_DIFFERENCE),
                       Text(P_HVR_ELEVATION), Text(T_HVR_COL_DISTANCE), Text(P_HVR_DISTANCE_BALANCE)}));
  GetTabbedDialog()->AddPage(std::move(page), Text(TT_HVR_POINTS_TOK));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::SHFK4, Text(K_HVR_EXPORT), this);
  TabbedControllerC::OnInitController();
}

void DataControllerC::Refresh() {
  m_points.Refresh(true);
  m_table->Refresh(false);
  SetFunctionKey(GUI::FK4, HostText(HOST_Delete), this, !m_points.IsEmpty());
  RefreshFunctionKeys();
}

void DataControllerC::OnF1Pressed() { Close(GUI::EC_KEY_CONT); }

void DataControllerC::OnF4Pressed() {
  if (!m_points.IsLastStationSelected()) {
    GUI::ShowMessage(BoxC::MT_Warning, MSG_NotLastStation, Text(M_HVR_NOT_LAST_STATION));
    return;
  }
  if (!GUI::Ask(MSG_DeleteStation, Text(M_HVR_DELETE_STATION, m_points.GetElementStr())) ||
      !m_model.DiscardLastStation())
    return;
  m_points.Reset(true);
  Refresh();
  m_lines.Refresh(true);
}

void DataControllerC::OnSHF4Pressed() {
  QTN_ASSERT(Run(CTL_Export, [this] { return std::make_unique<ExportControllerC>(m_model, m_lines); }));
}

void DataControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
