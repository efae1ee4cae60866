#include "sections/SAU_SectionsList.h"

#include "SAU_Texts.h"
#include "app/HostNumbers.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
SectionsListController::SectionsListController(SectionsModel& sections, size_t current)
    : m_sections(sections), m_current(current) {
  enum ColumnT { COL_Distance, COL_Points };
  SetTitle(Text(T_SAU_SECTIONS_LIST));
  auto page = std::make_unique<GUI::TableDialogC>();
  m_list = page->SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
  m_list->AddCol(HostText(HOST_Chainage), COL_Distance);
  m_list->AddCol(Text(MD_SAU_SEC_PTS_COUNT), COL_Points);
  m_list->AddColSelection(COL_Distance, COL_Points);
  m_onRow.Attach(m_list->GetSubject());
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  ShowRows(current);
}

void SectionsListController::ShowRows(size_t selected) {
  m_list->RemoveAllRows();
  for (size_t i = 0; i < m_sections.Sections.size(); ++i) {
    const Section& section = *m_sections.Sections[i];
    m_list->AddRow(int(i));
    m_list->SetCellText(0, int(i), GUI::Value2String(section.chainage, GUI::ComboLineCtrlC::IC_Chainage, true));
    m_list->SetCellText(1, int(i), StringC(std::to_wstring(section.cloud.GetPointCount())));
  }
  m_list->SetSelectedId(int(selected));
  if (m_sections.Sections.size() > 1)
    SetFunctionKey(GUI::FK4, HostText(HOST_Delete), this);
  else
    SetFunctionKey(GUI::FK4, HostText(NO_TEXT), nullptr, false);
}
size_t SectionsListController::GetRow() const { return size_t(std::max(0, m_list->GetSelectedId())); }
void SectionsListController::OnF1Pressed() {
  m_current = GetRow();
  Close(GUI::EC_KEY_CONT);
}

void SectionsListController::OnF4Pressed() {
  const size_t row = GetRow();
  if (GUI::ShowHostMessage(MESSAGE_AskDelete, 0, m_list->GetSelectedStr()) != GUI::MessageDialogC::MBR_Yes) return;
  m_sections.Deleted.insert(m_sections.Sections[row]->distance);
  m_sections.Sections.erase(m_sections.Sections.begin() + std::ptrdiff_t(row));
  if (row < m_current) --m_current;
  ShowRows(row > 0 ? row - 1 : 0);
}
}
