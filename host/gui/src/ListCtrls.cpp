#include "gui/ListCtrls.h"

#include "CtrlKeys.h"
#include "Focus.h"
#include "Sorting.h"
#include "gui/CtrlInput.h"

namespace GUI {
namespace {
constexpr int DRAWN = 80;  // rows around the current one, twice as many as a tall window shows
}

// ---- ListRowC

ListRowC::ListRowC(const ListCtrlBaseC& list) : m_list(list), m_cells(list.m_cols.size()) {}

bool ListRowC::SetItemText(int colId, const StringC& text) {
  const int col = m_list.GetColIndex(colId);
  if (col < 0) return false;
  m_cells[col] = text;
  return true;
}

// ---- ListCtrlBaseC: columns

int ListCtrlBaseC::GetColIndex(int colId) const {
  const auto col = std::find_if(m_cols.begin(), m_cols.end(), [&](const ColT& c) { return c.id == colId; });
  return col == m_cols.end() ? -1 : static_cast<int>(col - m_cols.begin());
}

bool ListCtrlBaseC::AddCol(const StringC& title, int colId) {
  Touch();
  const int known = GetColIndex(colId);
  if (known >= 0)
    m_cols[size_t(known)].title = title;
  else
    m_cols.push_back({colId, title});
  return known < 0;
}

void ListCtrlBaseC::AddColSelection(int c0, int c1, int c2, int c3, int c4, bool user) {
  ViewT view{{}, user};
  for (const int colId : {c0, c1, c2, c3, c4}) {
    if (colId != -1) view.cols.push_back(colId);
  }
  m_views.push_back(std::move(view));
  Touch();
}

void ListCtrlBaseC::RemoveColSelections() {  // the number of the view stays: the new ones stand for the same things
  m_views.clear();
  Touch();
}

int ListCtrlBaseC::GetColSelection() const {
  return std::clamp(m_view, 0, std::max(0, static_cast<int>(m_views.size()) - 1));
}

bool ListCtrlBaseC::SetColSelection(int view) {
  if (view < 0 || view >= std::max(1, static_cast<int>(m_views.size()))) return false;
  m_view = view;
  Touch();
  return true;
}

std::vector<int> ListCtrlBaseC::GetShownCols() const {
  std::vector<int> shown;
  if (m_views.empty()) {
    shown.resize(m_cols.size());
    std::iota(shown.begin(), shown.end(), 0);
    return shown;
  }
  for (const int colId : m_views[GetColSelection()].cols) {
    if (const int col = GetColIndex(colId); col >= 0) shown.push_back(col);
  }
  return shown;
}

int ListCtrlBaseC::GetFirstCol() const {
  if (!m_views.empty() && !m_views[0].cols.empty()) return GetColIndex(m_views[0].cols.front());
  return m_cols.empty() ? -1 : 0;
}

void ListCtrlBaseC::SetShowIcons(bool icons) {
  m_icons = icons;
  Touch();
}

void ListCtrlBaseC::SetCheckable(bool checkable) {
  m_checkable = checkable;
  Touch();
}

bool ListCtrlBaseC::HasIcons() const { return m_icons; }
bool ListCtrlBaseC::IsCheckable() const { return m_checkable; }

void ListCtrlBaseC::Describe(CtrlInfoT& info) const {
  CtrlC::Describe(info);
  info.kind = CtrlInfoT::List;
  info.rows.emplace_back();
  for (const int col : GetShownCols()) info.rows.back().push_back(m_cols[col].title);
  for (int view = 0; view < int(m_views.size()); ++view)
    info.hasList |= view != GetColSelection() && m_views[view].user;
  info.current = IsNone() ? -1 : GetPosition();
  info.text = GetSelectedStr();
}

// ---- ListCtrlBaseC: what the user does

bool ListCtrlBaseC::ShowNextView(int step) {
  const int count = static_cast<int>(m_views.size());
  for (int i = 1; i < count; ++i) {
    const int view = ((GetColSelection() + (step < 0 ? -i : i)) % count + count) % count;
    if (m_views[view].user) return SetColSelection(view);
  }
  return false;
}

// Brings the wanted row to the position, without telling anybody. False: there is none, and nothing has moved.
bool ListCtrlBaseC::Seek(const ActionT& action) {
  if (IsListEmpty()) return false;
  if (action.text.IsEmpty()) {
    const int wanted = action.number - GetPosition(), made = StepRows(wanted);
    if (made != wanted) StepRows(-made);
    return made == wanted;
  }
  const int start = -StepRows(std::numeric_limits<int>::min() + 1);
  for (int row = 0;; ++row) {
    if (GetRowText() == action.text) return true;
    if (StepRows(1) == 0) return StepRows(start - row), false;
  }
}

bool ListCtrlBaseC::MoveTo(const ActionT& action) {
  const StringC before = GetSelectedStr();
  const int position = GetPosition();
  const bool none = IsNone();
  if (!Seek(action)) return false;
  const bool same = !none && position == GetPosition() && before == GetSelectedStr();
  OnRowChosen();
  if (!same) NotifyUser(EV_TableSelection);
  return true;
}

bool ListCtrlBaseC::OnAction(const ActionT& action) {
  if (action.kind != ActionT::SetEditText) m_search.Empty();
  if (action.kind != ActionT::Focus && !SetFocus()) return false;
  switch (action.kind) {
    case ActionT::Step: {
      if (IsListEmpty()) return false;
      const bool none = IsNone();
      if (StepRows(none ? 0 : action.number) == 0 && !none) return false;
      OnRowChosen();
      NotifyUser(EV_TableSelection);
      return true;
    }
    case ActionT::MoveTo:
      return MoveTo(action);
    case ActionT::Confirm:
      if (IsListEmpty() || IsNone()) return false;
      NotifyUser(CE_RowConfirmed);
      return true;
    case ActionT::CheckRow:
      if (!m_checkable || !MoveTo(action) || !ToggleMark()) return false;
      NotifyUser(CE_RowChecked);
      return true;
    case ActionT::NextView:
      return ShowNextView(action.number);
    case ActionT::SetEditText:
      if (IsListEmpty() || !SearchTyped(action.text)) return false;
      OnRowChosen();
      NotifyUser(EV_TableSelection);
      return true;
    default:
      return CtrlC::OnAction(action);
  }
}

bool ListCtrlBaseC::OnCtrlKey(Key key) {
  if (!(key == ' ' && m_checkable) && TypeSearch(m_search, key))
    return OnAction({ActionT::SetEditText, m_search}), true;
  switch (key) {
    case ' ':
      return OnAction({ActionT::CheckRow, {}, GetPosition()});
    case K_Up:
      return OnAction({ActionT::Step, {}, -1});  // from the first row the focus goes on to the control above
    case K_Down:
      return OnAction({ActionT::Step, {}, 1});
    case K_PageUp:
      return OnAction({ActionT::Step, {}, -PAGE}), true;
    case K_PageDown:
      return OnAction({ActionT::Step, {}, PAGE}), true;
    case K_End:
      return OnAction({ActionT::Step, {}, std::numeric_limits<int>::max()}), true;
    case K_Left:
      return OnAction({ActionT::NextView, {}, -1});
    case K_Right:
      return OnAction({ActionT::NextView, {}, 1});
    case K_Return:
    case K_Enter:
      return OnAction({ActionT::Confirm});
    default:
      return false;
  }
}

bool ListCtrlBaseC::FinishEdit() {
  m_search.Empty();
  return CtrlC::FinishEdit();
}

// ---- ListDynCtrlC

void ListDynCtrlC::AttachIterator(ListIteratorC* iterator) {
  m_iterator = iterator;
  m_serial = iterator ? iterator->m_serial.number : 0;
  Draw();
}

void ListDynCtrlC::InitIterator(ListIteratorC* iterator) {
  if (!iterator->IsEmpty()) iterator->Reset();
}

void ListDynCtrlC::Refresh(bool reload) {
  if (!reload && m_iterator) return Draw();
  // The former rows may be gone by now. Only the same object can still tell where it stands.
  std::optional<StringC> unique = m_unique;
  ListIteratorC* iterator = GetIterator();
  if (iterator && iterator == m_iterator && iterator->m_serial.number == m_serial) {
    unique.reset();
    if (!iterator->IsEmpty() && !iterator->IsNoneSelected()) unique = iterator->GetUniqueStr();
  }
  if (iterator) InitIterator(iterator);
  if (iterator && unique && !iterator->IsEmpty()) iterator->SearchUnique(*unique);
  AttachIterator(iterator);
}

void ListDynCtrlC::Draw() {
  m_rows.clear();
  m_position = 0;
  m_unique.reset();
  Touch();
  if (!m_iterator || m_iterator->IsEmpty()) return;
  if (!m_iterator->IsNoneSelected()) m_unique = m_iterator->GetUniqueStr();
  int below = 0, above = 0;  // steps from the current row to the last one in sight, and from there to the first
  while (below < DRAWN / 2 && m_iterator->Advance()) ++below;
  while (above < DRAWN - 1 && m_iterator->StepBack()) ++above;
  do {
    ListRowC row(*this);
    if (!FillRow(m_iterator, &row)) row.m_cells.assign(row.m_cells.size(), StringC());
    RowT& drawn = m_rows.emplace_back(RowT{std::move(row.m_cells), {}, false});
    if (HasIcons()) m_iterator->GetElementImage(drawn.icon);
    if (IsCheckable()) drawn.marked = m_iterator->IsChecked();
  } while (m_rows.size() < DRAWN && m_iterator->Advance());
  for (int i = int(m_rows.size()) - 1; i > above - below; --i) m_iterator->StepBack();
  m_position = above - below;
}

void ListDynCtrlC::Describe(CtrlInfoT& info) const {
  ListCtrlBaseC::Describe(info);
  const auto shown = GetShownCols();
  for (const RowT& row : m_rows) {
    auto& cells = info.rows.emplace_back();
    for (const int col : shown) cells.push_back(col < static_cast<int>(row.cells.size()) ? row.cells[col] : StringC());
    if (HasIcons()) info.icons.push_back(row.icon);
    if (IsCheckable()) info.marks.push_back(row.marked);
  }
}

bool ListDynCtrlC::IsListEmpty() const { return !m_iterator || m_iterator->IsEmpty(); }
bool ListDynCtrlC::IsNone() const { return IsListEmpty() || m_iterator->IsNoneSelected(); }
StringC ListDynCtrlC::GetSelectedStr() const { return IsNone() ? StringC() : m_iterator->GetElementStr(); }

bool ListDynCtrlC::SetSelectedStr(const StringC& text, bool unique) {
  if (IsListEmpty() || !(unique ? m_iterator->SearchUnique(text) : m_iterator->Search(text, false))) return false;
  OnRowChosen();
  return true;
}

bool ListDynCtrlC::DeleteSelectedItem() {
  if (IsNone() || !m_iterator->IsDeletable() || !m_iterator->Delete()) return false;
  Draw();
  if (!IsListEmpty()) NotifyUser(EV_TableSelection);
  return true;
}

int ListDynCtrlC::StepRows(int count) {
  int made = 0;
  while (made < count && m_iterator->Advance()) ++made;
  while (made > count && m_iterator->StepBack()) --made;
  m_position += made;
  return made;
}

int ListDynCtrlC::GetPosition() const { return m_position; }

StringC ListDynCtrlC::GetRowText() {
  ListRowC row(*this);
  const auto shown = GetShownCols();
  return FillRow(m_iterator, &row) && !shown.empty() ? row.m_cells[shown.front()] : StringC();
}

bool ListDynCtrlC::ToggleMark() {
  if (!m_iterator->SetChecked(!m_iterator->IsChecked())) return false;
  Draw();
  return true;
}

bool ListDynCtrlC::SearchTyped(const StringC& text) {
  return SearchBeginning(*m_iterator, text) || m_iterator->Search(text, true);
}

void ListDynCtrlC::OnRowChosen() {
  m_iterator->SelectNone(false);
  Draw();
}

// ---- ListMultiColCtrlC

int ListMultiColCtrlC::GetRowIndex(int rowId) const {
  const int count = static_cast<int>(m_rows.size());
  if (m_lastIndex < count && m_rows[m_lastIndex].id == rowId) return m_lastIndex;  // rows are filled cell by cell
  for (int i = count - 1; i >= 0; --i) {
    if (m_rows[i].id == rowId) return m_lastIndex = i;
  }
  return -1;
}

bool ListMultiColCtrlC::AddRow(int rowId) {
  if (rowId == -1 || GetRowIndex(rowId) >= 0) return false;
  m_rows.push_back({rowId, false, {}});
  if (m_rows.size() == 1) m_selected = rowId;
  m_sorted = m_sort == ComboBoxCtrlC::SORT_Disabled;
  Touch();
  return true;
}

bool ListMultiColCtrlC::RemoveRow(int rowId) {
  Sort();
  const int index = GetRowIndex(rowId);
  if (index < 0) return false;
  m_rows.erase(m_rows.begin() + index);
  if (m_selected == rowId)
    m_selected = m_rows.empty() ? std::nullopt : std::optional(m_rows[std::max(0, index - 1)].id);
  Touch();
  return true;
}

void ListMultiColCtrlC::RemoveAllRows() {
  m_rows.clear();
  m_selected.reset();
  Touch();
}

int ListMultiColCtrlC::GetRowCount() const { return static_cast<int>(m_rows.size()); }

bool ListMultiColCtrlC::SetCellText(int colId, int rowId, const StringC& text) {
  const int col = GetColIndex(colId), row = GetRowIndex(rowId);
  if (col < 0 || row < 0) return false;
  auto& cells = m_rows[row].cells;
  if (static_cast<int>(cells.size()) <= col) cells.resize(col + 1);
  cells[col] = text;
  if (col == GetFirstCol()) m_sorted = m_sort == ComboBoxCtrlC::SORT_Disabled;
  Touch();
  return true;
}

const StringC& ListMultiColCtrlC::GetCell(const RowT& row, int col) const {
  static const StringC empty;
  return col >= 0 && col < static_cast<int>(row.cells.size()) ? row.cells[col] : empty;
}

bool ListMultiColCtrlC::GetCellText(int colId, int rowId, StringC& text) const {
  const int col = GetColIndex(colId), row = GetRowIndex(rowId);
  if (col < 0 || row < 0) return false;
  text = GetCell(m_rows[row], col);
  return true;
}

int ListMultiColCtrlC::GetSelectedId() const { return m_selected.value_or(-1); }

bool ListMultiColCtrlC::SetSelectedId(int rowId) {
  if (rowId != -1 && GetRowIndex(rowId) < 0) return false;
  m_selected = rowId == -1 ? std::nullopt : std::optional(rowId);
  Touch();
  return true;
}

bool ListMultiColCtrlC::IsRowChecked(int rowId) const {
  const int row = GetRowIndex(rowId);
  return row >= 0 && m_rows[row].marked;
}

void ListMultiColCtrlC::SetRowChecked(int rowId, bool checked) {
  const int row = GetRowIndex(rowId);
  if (row < 0) return;
  m_rows[row].marked = checked;
  Touch();
}

void ListMultiColCtrlC::SetSortMode(ComboBoxCtrlC::SortModeT mode) {
  m_sort = mode;
  m_sorted = mode == ComboBoxCtrlC::SORT_Disabled;
  Touch();
}

void ListMultiColCtrlC::Sort() const {
  if (std::exchange(m_sorted, true)) return;
  const int col = GetFirstCol();
  std::stable_sort(m_rows.begin(), m_rows.end(), [&](const RowT& a, const RowT& b) {
    return IsSortedBefore(GetCell(a, col), GetCell(b, col), m_sort);
  });
}

int ListMultiColCtrlC::GetTop() const {
  const int count = GetRowCount(), current = m_selected ? std::max(0, GetRowIndex(*m_selected)) : 0;
  return std::clamp(current - DRAWN / 2, 0, std::max(0, count - DRAWN));
}

void ListMultiColCtrlC::Describe(CtrlInfoT& info) const {
  Sort();
  ListCtrlBaseC::Describe(info);
  const auto shown = GetShownCols();
  for (int i = GetTop(), end = std::min(i + DRAWN, GetRowCount()); i < end; ++i) {
    auto& cells = info.rows.emplace_back();
    for (const int col : shown) cells.push_back(GetCell(m_rows[i], col));
    if (IsCheckable()) info.marks.push_back(m_rows[i].marked);
  }
}

bool ListMultiColCtrlC::IsListEmpty() const { return m_rows.empty(); }
bool ListMultiColCtrlC::IsNone() const { return !m_selected; }

StringC ListMultiColCtrlC::GetSelectedStr() const {
  const auto shown = GetShownCols();
  return m_selected && !shown.empty() ? GetCell(m_rows[GetRowIndex(*m_selected)], shown.front()) : StringC();
}

bool ListMultiColCtrlC::SetSelectedStr(const StringC& text, bool) {
  Sort();
  const auto shown = GetShownCols();
  const auto row = std::find_if(m_rows.begin(), m_rows.end(),
                                [&](const RowT& r) { return !shown.empty() && GetCell(r, shown.front()) == text; });
  return row != m_rows.end() && SetSelectedId(row->id);
}

bool ListMultiColCtrlC::DeleteSelectedItem() {
  if (!m_selected || !RemoveRow(*m_selected)) return false;
  if (m_selected) NotifyUser(EV_TableSelection);
  return true;
}

int ListMultiColCtrlC::StepRows(int count) {
  Sort();
  const int row = m_selected ? GetRowIndex(*m_selected) : 0;
  const int to = static_cast<int>(std::clamp<long long>(static_cast<long long>(row) + count, 0, GetRowCount() - 1));
  m_selected = m_rows[to].id;
  return to - row;
}

int ListMultiColCtrlC::GetPosition() const {
  Sort();
  return m_selected ? GetRowIndex(*m_selected) - GetTop() : 0;
}

StringC ListMultiColCtrlC::GetRowText() { return GetSelectedStr(); }

bool ListMultiColCtrlC::ToggleMark() {
  SetRowChecked(*m_selected, !IsRowChecked(*m_selected));
  return true;
}

bool ListMultiColCtrlC::SearchTyped(const StringC& text) {
  Sort();
  const auto shown = GetShownCols();
  const RowT* nearest = nullptr;
  for (const RowT& row : m_rows) {
    const StringC& cell = GetCell(row, shown.empty() ? -1 : shown.front());
    if (BeginsWith(cell, text)) return SetSelectedId(row.id);
    if (cell >= text && (!nearest || cell < GetCell(*nearest, shown.front()))) nearest = &row;
  }
  return SetSelectedId(nearest ? nearest->id : m_rows.front().id);
}

void ListMultiColCtrlC::OnRowChosen() { Touch(); }

bool ListMultiColCtrlC::OnAction(const ActionT& action) {
  const auto selected = m_selected;
  if (ListCtrlBaseC::OnAction(action)) return true;
  m_selected = selected;  // a search that found nothing
  return false;
}
}
