#include "sets/WPX_TablePage.h"

#include "WPX_Texts.h"
#include "base/Archive.h"
#include "gui/Menu.h"
#include "gui/ValueText.h"

namespace WPX {
namespace {
void AddColumns(GUI::ListCtrlBaseC& list, const std::vector<StringC>& titles,
                const std::vector<std::vector<int>>& views) {
  for (size_t i = 0; i < titles.size(); ++i) list.AddCol(titles[i], int(i));
  for (std::vector<int> view : views) {
    view.resize(5, -1);
    list.AddColSelection(view[0], view[1], view[2], view[3], view[4]);
  }
}
}

// ---- All rows at once

TablePage::TablePage(const std::vector<StringC>& titles, const std::vector<std::vector<int>>& views, bool ticks)
    : m_list(SetTable(std::make_unique<GUI::ListMultiColCtrlC>())) {
  AddColumns(*m_list, titles, views);
  m_list->SetCheckable(ticks);
}

void TablePage::SetRows(const std::vector<RowT>& rows) {
  const int selected = GetSelected();
  m_list->RemoveAllRows();
  for (int row = 0; row < int(rows.size()); ++row) {
    m_list->AddRow(row);
    for (int column = 0; column < int(rows[size_t(row)].size()); ++column)
      m_list->SetCellText(column, row, rows[size_t(row)][size_t(column)]);
  }
  if (!rows.empty()) Select(std::clamp(selected, 0, int(rows.size()) - 1));
  RefreshControls();
}

int TablePage::GetSelected() const { return m_list->GetRowCount() ? m_list->GetSelectedId() : -1; }
void TablePage::Select(int row) { m_list->SetSelectedId(row); }

// ---- Row by row

class LongTablePage::ListC : public GUI::ListDynCtrlC {
 public:
  explicit ListC(RowsS rows) : m_rows(std::move(rows)) {}
  GUI::ListIteratorC* GetIterator() override { return &m_rows; }
  void InitIterator(GUI::ListIteratorC*) override {}
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) override {
    row->SetItemText(0, m_rows.GetElementStr());
    const TablePage::RowT cells = m_rows.Texts.GetCells(m_rows.GetRow());
    for (size_t i = 0; i < cells.size(); ++i) row->SetItemText(int(i) + 1, cells[i]);
    return true;
  }

  class RowsC : public ABL::IndexedListIteratorC {
   public:
    explicit RowsC(RowsS texts) : Texts(std::move(texts)) {}
    int GetItemCount() const override { return int(m_names.size()); }
    void SetItemCount(int count) { m_names.assign(size_t(count), {}); }
    const StringC& GetElementStr() const override {
      StringC& name = m_names[size_t(GetIndex())];
      if (name.IsEmpty()) name = Texts.GetName(GetIndex());
      return name;
    }
    bool SearchUnique(const StringC&, bool) override { return true; }  // it stays at its number
    bool GetElementImage(StringC& url) const override {
      if (GetIcon) url = GetIcon(GetIndex());
      return !url.IsEmpty();
    }
    bool IsChecked() const override { return Ticked.contains(GetIndex()); }
    bool SetChecked(bool on) override {
      on ? void(Ticked.insert(GetIndex())) : void(Ticked.erase(GetIndex()));
      return true;
    }
    int GetRow() const { return GetIndex(); }
    void SetRow(int row) { SetIndex(row); }
    const RowsS Texts;
    std::function<StringC(int row)> GetIcon;
    std::set<int> Ticked;

   private:
    mutable std::vector<StringC> m_names;  // those that somebody wanted to know: a typed letter asks for all
  } m_rows;
};

LongTablePage::LongTablePage(const std::vector<StringC>& titles, const std::vector<std::vector<int>>& views, RowsS rows)
    : m_list(SetTable(std::make_unique<ListC>(std::move(rows)))) {
  AddColumns(*m_list, titles, views);
}

void LongTablePage::SetRowIcons(std::function<StringC(int row)> getUrl) {
  m_list->m_rows.GetIcon = std::move(getUrl);
  m_list->SetShowIcons(true);
}

void LongTablePage::SetRowCount(int count) {
  m_list->m_rows.SetItemCount(count);
  m_list->m_rows.Ticked.clear();
  Select(0);
}
bool LongTablePage::IsTicked(int row) const { return m_list->m_rows.Ticked.contains(row); }
void LongTablePage::Tick(int row, bool on) {
  on ? void(m_list->m_rows.Ticked.insert(row)) : void(m_list->m_rows.Ticked.erase(row));
}

int LongTablePage::GetSelected() const { return m_list->m_rows.GetItemCount() ? m_list->m_rows.GetRow() : -1; }
void LongTablePage::Select(int row) {
  m_list->m_rows.SetRow(row);
  m_list->Refresh(true);
}

void LongTablePage::KeepView(unsigned archive) {
  m_viewArchive = archive;
  int view = 0;
  CPI::ConfigSetArchiveC kept(WPX_APP_ID, archive);
  if (kept.Open() && kept.Read(view)) m_list->SetColSelection(view);
}

void LongTablePage::OnDialogClosed(int result) {
  if (m_viewArchive) {
    CPI::ConfigSetArchiveC kept(WPX_APP_ID, m_viewArchive);
    kept.SetVersionNumber(1);
    kept.Write(m_list->GetColSelection());
    QTN_ASSERT(kept.Store());
  }
  TableDialogC::OnDialogClosed(result);
}

StringC GetWarningIcon(bool isWarning) {
  return isWarning ? GUI::GetAppResourceUrl(WPX_APP_ID, L"Warning.svg") : StringC();
}

StringC ToText(double value, int kind) {
  return std::isfinite(value) ? GUI::Value2String(value, kind) : HostText(HOST_Dashes);
}
}
