#include "gui/ComboBox.h"

#include "CtrlKeys.h"
#include "ListPage.h"
#include "Sorting.h"
#include "gui/BaseDialog.h"
#include "gui/ComboLine.h"
#include "gui/CtrlInput.h"
#include "gui/ListIterator.h"

namespace GUI {
bool BeginsWith(const StringC& text, const StringC& typed) {
  return text.Left(typed.GetLength()).Compare(typed, false) == 0;
}

bool SearchBeginning(ListIteratorC& rows, const StringC& typed) {
  if (!rows.Search(typed, true)) return false;
  if (BeginsWith(rows.GetElementStr(), typed)) return true;
  rows.Reset();
  while (!BeginsWith(rows.GetElementStr(), typed)) {
    if (!rows.Advance()) return false;
  }
  return true;
}

bool IsSortedBefore(const StringC& a, const StringC& b, ComboBoxCtrlC::SortModeT mode) {
  const auto number = [](const StringC& text) {
    double value = 0;
    return text.ToDouble(value) ? value : 0;
  };
  switch (mode) {
    case ComboBoxCtrlC::SORT_AlphaNumAsc:
      return a < b;
    case ComboBoxCtrlC::SORT_AlphaNumDesc:
      return b < a;
    case ComboBoxCtrlC::SORT_NumAsc:
      return number(a) < number(b);
    case ComboBoxCtrlC::SORT_NumDesc:
      return number(b) < number(a);
    default:
      return false;
  }
}

// ---- ComboBoxCtrlC

int ComboBoxCtrlC::AddItem(const StringC& text, int id) {
  const auto exists = [&](int wanted) {
    return std::any_of(m_items.begin(), m_items.end(), [&](const ItemT& item) { return item.id == wanted; });
  };
  if (id == -1) {
    id = GetItemCount();
    while (exists(id)) ++id;
  } else if (exists(id)) {
    return -1;
  }
  if (m_items.empty()) m_selected = id;
  m_items.push_back({id, text});
  Sort();
  Touch();
  return id;
}

bool ComboBoxCtrlC::RemoveItem(int id) {
  if (std::erase_if(m_items, [&](const ItemT& item) { return item.id == id; }) == 0) return false;
  if (m_selected == id) m_selected.reset();
  Touch();
  return true;
}

void ComboBoxCtrlC::RemoveAllItems() {
  m_items.clear();
  m_selected.reset();
  Touch();
}

int ComboBoxCtrlC::GetItemCount() const { return static_cast<int>(m_items.size()); }
int ComboBoxCtrlC::GetItemId(int index) const { return index >= 0 && index < GetItemCount() ? m_items[index].id : -1; }

int ComboBoxCtrlC::GetIndex() const {
  const auto item = std::find_if(m_items.begin(), m_items.end(), [&](const ItemT& i) { return m_selected == i.id; });
  return item == m_items.end() ? -1 : static_cast<int>(item - m_items.begin());
}

bool ComboBoxCtrlC::SetSelectedId(int id) {
  if (id != -1 && std::none_of(m_items.begin(), m_items.end(), [&](const ItemT& item) { return item.id == id; }))
    return false;
  const auto selected = id == -1 ? std::nullopt : std::optional(id);
  if (selected == m_selected) return true;
  m_selected = selected;
  Touch();
  return true;
}

int ComboBoxCtrlC::GetSelectedId() const { return m_selected.value_or(-1); }

bool ComboBoxCtrlC::SetSelectedStr(const StringC& text) {
  const auto item = std::find_if(m_items.begin(), m_items.end(), [&](const ItemT& i) { return i.text == text; });
  return item != m_items.end() && SetSelectedId(item->id);
}

StringC ComboBoxCtrlC::GetSelectedStr() const {
  const int index = GetIndex();
  return index < 0 ? StringC() : m_items[index].text;
}

void ComboBoxCtrlC::SetSortMode(SortModeT mode) {
  m_sort = mode;
  Sort();
  Touch();
}

void ComboBoxCtrlC::Sort() {
  std::stable_sort(m_items.begin(), m_items.end(),
                   [&](const ItemT& a, const ItemT& b) { return IsSortedBefore(a.text, b.text, m_sort); });
}

bool ComboBoxCtrlC::IsEmpty() const { return !m_selected; }

void ComboBoxCtrlC::Describe(CtrlInfoT& info) const {
  BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Line;
  info.inputKind = ComboLineCtrlC::IC_ComboBox;
  info.hasList = true;
  info.current = GetIndex();
  for (const ItemT& item : m_items) info.choices.push_back(item.text);
  if (info.current >= 0) info.text = info.choices[info.current];
}

bool ComboBoxCtrlC::OnAction(const ActionT& action) {
  if (action.kind != ActionT::SetEditText) m_search.Empty();
  if (action.kind != ActionT::Focus && (!SetFocus() || !CanChange())) return false;
  const int before = GetIndex(), count = GetItemCount();
  int index = -1;
  switch (action.kind) {
    case ActionT::OpenList:
      return NotifyUser(CE_ListRequested), true;
    case ActionT::Choose:
      index = action.number;
      if (!action.text.IsEmpty()) {
        const auto item =
            std::find_if(m_items.begin(), m_items.end(), [&](const ItemT& i) { return i.text == action.text; });
        index = item == m_items.end() ? -1 : static_cast<int>(item - m_items.begin());
      }
      break;
    case ActionT::Step:
      index = std::clamp(before + action.number, 0, count - 1);
      break;
    case ActionT::SetEditText:
      for (int i = count - 1; i >= 0; --i) {
        if (BeginsWith(m_items[i].text, action.text)) index = i;
      }
      break;
    default:
      return BaseCtrlC::OnAction(action);
  }
  if (index < 0 || index >= count) return false;
  const bool taken = action.kind == ActionT::Choose, changed = index != before;
  if (!taken && !changed) return false;
  m_selected = m_items[index].id;
  if (changed) {
    SetChanged(true);
    NotifyUser(CE_SelectionChanged);
  }
  if (taken) NotifyUser(CE_SelectionTaken);
  return true;
}

bool ComboBoxCtrlC::OnCtrlKey(Key key) {
  return TypeSearch(m_search, key) && (OnAction({ActionT::SetEditText, m_search}), true);
}

bool ComboBoxCtrlC::FinishEdit() {
  m_search.Empty();
  return BaseCtrlC::FinishEdit();
}

// ---- ComboBoxDynCtrlC

ActivateSelectionI::~ActivateSelectionI() = default;
ComboBoxDynCtrlC::ComboBoxDynCtrlC() = default;
ComboBoxDynCtrlC::~ComboBoxDynCtrlC() = default;

ListIteratorC* ComboBoxDynCtrlC::Rows() const {
  auto& self = const_cast<ComboBoxDynCtrlC&>(*this);  // the rows are made on first use, also when that only reads
  if (!std::exchange(self.m_created, true)) {
    self.m_iterator = self.CreateListIterator();
    if (m_iterator) self.OnListCreated();
    if (m_iterator && m_none) m_iterator->SelectNone(*m_none);
  }
  return m_iterator && !m_iterator->IsEmpty() ? m_iterator : nullptr;
}

void ComboBoxDynCtrlC::OnListCreated() {
  if (IsEmptyAllowed()) {
    m_iterator->SelectNone();
  } else if (!m_iterator->IsEmpty()) {
    m_iterator->Reset();
  }
}

ListIteratorC* ComboBoxDynCtrlC::GetListIterator() { return m_iterator; }

bool ComboBoxDynCtrlC::SetSelectedStr(const StringC& text, bool unique) {
  ListIteratorC* rows = Rows();
  if (!rows || !(unique ? rows->SearchUnique(text) : rows->Search(text, false))) return false;
  rows->SelectNone(false);
  m_text.reset();
  Touch();
  return true;
}

StringC ComboBoxDynCtrlC::GetSelectedStr(bool unique) const {
  if (m_text) return *m_text;
  const ListIteratorC* rows = Rows();
  if (!rows || rows->IsNoneSelected()) return {};
  return unique ? rows->GetUniqueStr() : rows->GetElementStr();
}

void ComboBoxDynCtrlC::SetText(const StringC& text) {
  m_text = text;
  Touch();
}

void ComboBoxDynCtrlC::SetNoneSelected(bool none) {
  m_text.reset();
  m_none = none;  // apps say it in their constructors, when the rows cannot be made yet
  if (m_iterator) m_iterator->SelectNone(none);
  Touch();
}

bool ComboBoxDynCtrlC::IsNoneSelected() const {
  if (m_text) return false;
  const ListIteratorC* rows = Rows();
  return !rows || rows->IsNoneSelected();
}

void ComboBoxDynCtrlC::RefreshItems() { Touch(); }  // the rows are read whenever they are shown
bool ComboBoxDynCtrlC::IsEmpty() const { return GetSelectedStr().IsEmpty(); }

void ComboBoxDynCtrlC::Describe(CtrlInfoT& info) const {
  BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Line;
  info.inputKind = ComboLineCtrlC::IC_ComboBoxDyn;
  info.hasList = true;
  info.text = GetSelectedStr();
}

std::pair<StringC, StringC> ComboBoxDynCtrlC::GetShown() const {
  const ListIteratorC* rows = m_text || IsNoneSelected() ? nullptr : Rows();
  return {GetSelectedStr(), rows ? rows->GetUniqueStr() : StringC()};
}

bool ComboBoxDynCtrlC::OnAction(const ActionT& action) {
  if (action.kind != ActionT::SetEditText) m_search.Empty();
  if (action.kind != ActionT::Focus && (!SetFocus() || !CanChange())) return false;
  switch (action.kind) {
    case ActionT::OpenList: {
      m_shownBefore = GetShown();
      m_textBefore = m_text;
      if (RequestList()) ActivateSelection();
      return true;
    }
    case ActionT::Choose:
    case ActionT::Step:
    case ActionT::SetEditText:
      break;
    default:
      return BaseCtrlC::OnAction(action);
  }
  ListIteratorC* rows = Rows();
  if (!rows) return false;
  const auto before = GetShown();
  if (action.kind == ActionT::Choose) {
    if (!rows->Search(action.text, false)) return false;
  } else if (action.kind == ActionT::SetEditText) {
    if (!SearchBeginning(*rows, action.text)) {  // typed KERB, there is only LAMP
      rows->SearchUnique(before.second, false);
      return false;
    }
  } else if (IsNoneSelected()) {
    rows->Reset();
  } else if (!(action.number < 0 ? rows->StepBack() : rows->Advance())) {
    return false;
  }
  rows->SelectNone(false);
  m_text.reset();
  Touch();
  if (GetShown() != before || action.kind == ActionT::Step) {
    SetChanged(true);
    NotifyUser(CE_SelectionChanged);
  }
  if (action.kind == ActionT::Choose) NotifyUser(CE_SelectionTaken);
  return true;
}

bool ComboBoxDynCtrlC::OnCtrlKey(Key key) {
  return TypeSearch(m_search, key) && (OnAction({ActionT::SetEditText, m_search}), true);
}

bool ComboBoxDynCtrlC::FinishEdit() {
  m_search.Empty();
  return BaseCtrlC::FinishEdit();
}

BaseDialogC* ComboBoxDynCtrlC::ActivateSelection() {
  if (!Rows()) return nullptr;
  if (!m_page) m_page = std::make_unique<ListPageC>(*this);
  if (const auto* line = dynamic_cast<ComboLineCtrlC*>(GetLine())) m_page->SetTitle(line->GetCaption());
  return m_page->ActivateSelection();
}

void ComboBoxDynCtrlC::OnSelectionDone(int result) {
  Touch();
  if (result != EC_KEY_CONT) return;
  if (m_text && m_text == m_textBefore && Rows() && !m_iterator->IsNoneSelected())
    m_text.reset();  // a row has taken its place
  if (GetShown() != m_shownBefore) {
    SetChanged(true);
    NotifyUser(CE_SelectionChanged);
  }
  NotifyUser(CE_SelectionTaken);
}
}
