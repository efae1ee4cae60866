#include "sets/WPX_SetList.h"

#include "WPX_Texts.h"
#include "base/Archive.h"
#include "gui/ValueText.h"

namespace WPX {
namespace {
constexpr unsigned ARCHIVE_Selected = 112;
}

SetListPage::SetListPage(const PositionSetModel& kind, ODM::DbDatabaseC* from)
    : TablePage({Text(TT_WPX_POINTS_SETS), Text(TT_WPX_POINTS_TOT), Text(MD_WPX_SET_COUNT), Text(MD_WPX_CREATION_DATE),
                 Text(MD_WPX_CREATION_TIME), Text(MD_WPX_MODIF_DATE), Text(MD_WPX_MODIF_TIME)},
                {{0, 1, 2, 5, 3}, {0, 1, 2, 6, 4}}),
      m_kind(kind),
      m_from(from) {
  m_onRow.Attach(GetList().GetSubject());
}

void SetListPage::OnDialogActivated() {
  if (m_from) return TablePage::OnDialogActivated();
  Reload();
  uint32_t selected = ODM::NULL_ID;
  CPI::ConfigSetArchiveC archive(WPX_APP_ID, ARCHIVE_Selected);
  if (archive.Open()) archive.Read(selected);
  for (const auto& record : m_records)
    if (record.GetUniqueId() == selected) SelectSet(record);
  TablePage::OnDialogActivated();
}

void SetListPage::OnDialogClosed(int result) {
  if (m_from) return TablePage::OnDialogClosed(result);
  CPI::ConfigSetArchiveC archive(WPX_APP_ID, ARCHIVE_Selected);
  archive.SetVersionNumber(1);
  archive.Write(GetSelectedSet().GetUniqueId());
  QTN_ASSERT(archive.Store());
  TablePage::OnDialogClosed(result);
}

void SetListPage::Reload() {
  std::vector<RowT> rows;
  m_records = m_from ? m_kind.GetRecords(*m_from) : m_kind.GetRecords();
  for (const auto& record : m_records) {
    DbMonitoringMeasResultAccessor cycles;
    const bool isMeasured = cycles.AttachResults(record, false) && cycles.GetSetCount() > 0;
    const StringC dashes = HostText(HOST_Dashes);
    const double made = record->GetTime(), changed = record->GetModificationTime();
    rows.push_back({PositionSetModel::GetName(record), StringC::Formatted(L"%d", record->GetPointResults().Count()),
                    isMeasured ? StringC::Formatted(L"%d", cycles.GetSetCount()) : dashes, GUI::Date2String(made),
                    GUI::Time2String(made), isMeasured ? GUI::Date2String(changed) : dashes,
                    isMeasured ? GUI::Time2String(changed) : dashes});
  }
  SetRows(rows);
}

void SetListPage::SelectSet(const ODM::DbApplicationRefC& set) {
  const auto found = std::ranges::find(m_records, set);
  if (found != m_records.end()) Select(int(found - m_records.begin()));
}

ODM::DbApplicationRefC SetListPage::GetSelectedSet() const {
  const int row = GetSelected();
  return row < 0 ? ODM::DbApplicationRefC() : m_records[size_t(row)];
}
}
