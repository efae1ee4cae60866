#include "gtk/GTK_RowDataListIterator.h"

namespace GTK {
RowDataC::~RowDataC() = default;

bool RowDataListIteratorC::Advance() {
  if (IsAtEnd()) return false;
  ++m_selected;
  return true;
}
bool RowDataListIteratorC::StepBack() {
  if (IsAtBegin()) return false;
  --m_selected;
  return true;
}
void RowDataListIteratorC::Reset(bool toEnd) {
  m_selected = toEnd && !m_vecRowData.empty() ? m_vecRowData.size() - 1 : 0;
}
bool RowDataListIteratorC::IsAtBegin() const { return m_selected == 0; }
bool RowDataListIteratorC::IsAtEnd() const { return m_selected + 1 >= m_vecRowData.size(); }
int RowDataListIteratorC::GetItemCount() const { return int(m_vecRowData.size()); }

const StringC& RowDataListIteratorC::GetElementStr() const {
  const RowDataC* row = GetRowData();
  return m_text = row ? GetRowStr(*row) : StringC();
}
const StringC& RowDataListIteratorC::GetUniqueStr() const {
  const RowDataC* row = GetRowData();
  return m_unique = row ? GetRowUniqueStr(*row) : StringC();
}

bool RowDataListIteratorC::SearchUnique(const StringC& wanted, bool nearest) {
  const StringC text = wanted;  // it may be the text of the current row that is handed out
  for (size_t i = 0; i < m_vecRowData.size(); ++i)
    if (m_vecRowData[i] && GetRowUniqueStr(*m_vecRowData[i]) == text) return SetSelectedId(i);
  return nearest && Search(text, true);
}

RowDataC* RowDataListIteratorC::GetRowData() const { return GetRowData(m_selected); }
RowDataC* RowDataListIteratorC::GetRowData(size_t id) const {
  return id < m_vecRowData.size() ? m_vecRowData[id].get() : nullptr;
}
bool RowDataListIteratorC::SetSelectedId(size_t id) {
  if (id >= m_vecRowData.size()) return false;
  m_selected = id;
  return true;
}
size_t RowDataListIteratorC::GetSelectedId() const { return m_selected; }

void RowDataListIteratorC::Refresh(bool reload) {
  if (!reload) return;
  const bool hadRow = GetRowData();
  const StringC current = GetUniqueStr();
  ClearVector();
  Fill();
  if (hadRow) SearchUnique(current, false);
}
void RowDataListIteratorC::ClearVector() {
  m_vecRowData.clear();
  m_selected = 0;
}

StringC RowDataListIteratorC::GetRowUniqueStr(const RowDataC& row) const { return GetRowStr(row); }

void RowDataListIteratorC::Sort() {
  const RowDataC* current = GetRowData();
  std::stable_sort(m_vecRowData.begin(), m_vecRowData.end(),
                   [this](const auto& a, const auto& b) { return GetRowStr(*a) < GetRowStr(*b); });
  for (size_t i = 0; i < m_vecRowData.size(); ++i)
    if (m_vecRowData[i].get() == current) m_selected = i;
}
}
