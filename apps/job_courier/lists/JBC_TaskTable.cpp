#include "lists/JBC_TaskTable.h"

#include "JBC_Texts.h"
#include "base/Archive.h"
#include "gui/ValueText.h"

namespace JBC {
namespace {
constexpr unsigned VERSION_View = 1;

class TableCtrlC : public GUI::ListDynCtrlC {
 public:
  TableCtrlC(GUI::ListIteratorC& rows, std::function<std::vector<StringC>()> getCells)
      : m_rows(rows), m_getCells(std::move(getCells)) {}
  GUI::ListIteratorC* GetIterator() override { return &m_rows; }
  void InitIterator(GUI::ListIteratorC*) override {}  // the current row stays
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    const std::vector<StringC> cells = m_getCells();
    for (size_t i = 0; i < cells.size(); ++i) QTN_ASSERT(row->SetItemText(int(i), cells[i]));
    return true;
  }

 private:
  GUI::ListIteratorC& m_rows;
  const std::function<std::vector<StringC>()> m_getCells;
};
}

TaskTablePage::TaskTablePage(GUI::ListIteratorC& rows, const LayoutS& layout) {
  auto* table = SetTable(std::make_unique<TableCtrlC>(rows, layout.getCells));
  for (size_t i = 0; i < layout.titles.size(); ++i) QTN_ASSERT(table->AddCol(layout.titles[i], int(i)));
  for (std::vector<int> view : layout.views) {
    view.resize(5, -1);
    table->AddColSelection(view[0], view[1], view[2], view[3], view[4]);
  }
  QTN_ASSERT(table->SetColSelection(0));
  table->SetShowIcons(layout.hasIcons);
}

void TaskTablePage::Reload() { dynamic_cast<GUI::ListDynCtrlC&>(*GetTable()).Refresh(true); }

void TaskTablePage::LoadView(unsigned key) {
  CPI::ConfigSetArchiveC archive(JBC_APP_ID, key);
  int view = 0;
  if (archive.Open() && archive.Read(view)) GetTable()->SetColSelection(view);
}
void TaskTablePage::StoreView(unsigned key) const {
  CPI::ConfigSetArchiveC archive(JBC_APP_ID, key);
  QTN_ASSERT(archive.SetVersionNumber(VERSION_View) && archive.Write(GetTable()->GetColSelection()) && archive.Store());
}

std::vector<StringC> FormatDateAndTime(double day) {
  if (day <= 0) return {{}, {}};
  return {GUI::Date2String(day), GUI::Time2String(day)};
}
}
