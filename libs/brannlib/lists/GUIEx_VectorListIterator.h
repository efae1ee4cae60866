#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"

namespace GUIEx {
// Rows out of a list that the owner keeps. NameT is a StringC made from an element: the text of its row.
template <class T, class NameT, class RowsT = std::vector<T>>
class VectorListIterator : public GUI::ListIteratorC {
 public:
  explicit VectorListIterator(RowsT* rows = nullptr) : m_rows(rows) {}  // on no row until Reset

  void SetVector(RowsT* rows) {  // on no row again
    m_rows = rows;
    m_nIndex = NONE;
  }

  T& GetElement() const {
    if (QTN_ASSERT(m_nIndex < (size_t)GetItemCount())) return (*m_rows)[m_nIndex];
    static T none;
    return none = T();
  }

  size_t GetIndex() const { return m_nIndex; }  // size_t(-1): no row

  bool SetIndex(size_t index) { return index < Count() && (m_nIndex = index, true); }

  bool Advance() override { return !IsAtEnd() && (++m_nIndex, true); }

  bool StepBack() override { return m_nIndex != NONE && m_nIndex != 0 && (--m_nIndex, true); }

  void Reset(bool toEnd = false) override { m_nIndex = toEnd && Count() ? Count() - 1 : 0; }

  bool IsAtBegin() const override { return m_nIndex == 0; }

  bool IsAtEnd() const override { return m_nIndex + 1 >= Count() && !(m_nIndex == NONE && Count()); }

  bool Search(const StringC& text, bool nearest = true) override {
    const size_t before = m_nIndex;
    if (m_nIndex >= Count()) Reset();
    const bool found = ListIteratorC::Search(text, nearest);
    if (!found) m_nIndex = before;
    return found;
  }

  const StringC& GetElementStr() const override {
    return m_text = m_nIndex < Count() ? StringC(NameT((*m_rows)[m_nIndex]))
                                       : (QTN_REPORT("m_nIndex < (size_t)GetItemCount()"), StringC());
  }

  int GetItemCount() const override { return static_cast<int>(Count()); }

  // A plain one on the same rows and the same row, also of those with ticks. The caller owns it.
  VectorListIterator* Clone() const override { return new VectorListIterator(*this); }

  bool IsDeletable() const override { return m_nIndex < Count() && ListIteratorC::IsDeletable(); }

  bool Delete() override {  // the row before becomes the current one
    if (!IsDeletable()) return false;
    m_rows->erase(m_rows->begin() + static_cast<std::ptrdiff_t>(m_nIndex));
    if (m_nIndex > 0) --m_nIndex;
    return true;
  }

 private:
  static constexpr size_t NONE = static_cast<size_t>(-1);

  size_t Count() const { return m_rows ? m_rows->size() : 0; }

  RowsT* m_rows;
  size_t m_nIndex = NONE;
  mutable StringC m_text;
};

// The same with ticks, none at first.
template <class T, class NameT>
using DequeListIterator = VectorListIterator<T, NameT, std::deque<T>>;

template <class T, class NameT>
class VectorListSelectableIterator : public VectorListIterator<T, NameT> {
 public:
  using VectorListIterator<T, NameT>::VectorListIterator;

  bool IsChecked() const override { return IsTicked(this->GetIndex()); }

  bool SetChecked(bool ticked) override {
    const size_t row = this->GetIndex();
    if (row >= GetCount()) return false;
    if (ticked == m_tickedAtFirst)
      m_changed.erase(row);
    else
      m_changed.insert(row);
    return true;
  }

  std::vector<T> GetSelected() const {
    std::vector<T> selected;
    const size_t former = this->GetIndex();
    auto& rows = const_cast<VectorListSelectableIterator&>(*this);
    for (size_t row = 0; row < GetCount(); ++row) {
      if (IsTicked(row) && rows.SetIndex(row)) selected.push_back(this->GetElement());
    }
    rows.SetIndex(former);
    return selected;
  }

  size_t GetCheckedCount() const {
    size_t count = 0;
    for (size_t row = 0; row < GetCount(); ++row) count += IsTicked(row);
    return count;
  }

  bool Delete() override {  // the ticks stay with their rows
    const size_t row = this->GetIndex();
    if (!VectorListIterator<T, NameT>::Delete()) return false;
    std::set<size_t> moved;
    for (const size_t changed : m_changed) {
      if (changed != row) moved.insert(changed - (changed > row));
    }
    m_changed = std::move(moved);
    return true;
  }

 protected:
  bool IsTicked(size_t row) const { return row < GetCount() && m_changed.contains(row) != m_tickedAtFirst; }

  size_t GetCount() const { return static_cast<size_t>(this->GetItemCount()); }

  bool m_tickedAtFirst = false;

 private:
  std::set<size_t> m_changed;
};

// The same with ticks, all at first.
template <class T, class NameT>
class VectorListUnSelectableIterator : public VectorListSelectableIterator<T, NameT> {
 public:
  explicit VectorListUnSelectableIterator(std::vector<T>* rows = nullptr)
      : VectorListSelectableIterator<T, NameT>(rows) {
    this->m_tickedAtFirst = true;
  }

  // To the next, to the former ticked row. False without one, and the current row stays.
  bool NextSelectable() {
    const auto row = Find(1);
    return row && this->SetIndex(*row);
  }

  bool PrevSelectable() {
    const auto row = Find(-1);
    return row && this->SetIndex(*row);
  }

  bool IsAtFirstSelectable() const { return !Find(-1); }

  bool IsAtLastSelectable() const { return !Find(1); }

 private:
  std::optional<size_t> Find(int step) const {
    for (size_t row = this->GetIndex() + step; row < this->GetCount(); row += step) {
      if (this->IsTicked(row)) return row;
    }
    return {};
  }
};
}
