#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"

namespace GTK {
// a row; apps add their fields
class RowDataC {
 public:
  virtual ~RowDataC();
};

// a copy shares the rows
class RowDataListIteratorC : public GUI::ListIteratorC {
 public:
  bool Advance() override;
  bool StepBack() override;
  void Reset(bool toEnd = false) override;
  bool IsAtBegin() const override;
  bool IsAtEnd() const override;
  const StringC& GetElementStr() const override;
  int GetItemCount() const override;
  const StringC& GetUniqueStr() const override;
  bool SearchUnique(const StringC&, bool nearest = false) override;
  // current row, row n; null when there is none
  RowDataC* GetRowData() const;
  RowDataC* GetRowData(size_t) const;
  // false beyond the end, position unchanged
  bool SetSelectedId(size_t);
  size_t GetSelectedId() const;
  // reload: Fill() anew and the same row selected again; false: keeps the rows
  virtual void Refresh(bool reload);
  virtual void ClearVector();

 protected:
  std::vector<std::shared_ptr<RowDataC>> m_vecRowData;     // subclasses read and change it directly
  virtual void Fill() = 0;                                 // appends the rows
  virtual StringC GetRowStr(const RowDataC&) const = 0;    // the text a row is known by
  virtual StringC GetRowUniqueStr(const RowDataC&) const;  // base: GetRowStr. Record id where names repeat
  // by GetRowStr; the same row stays the current one. DeleteRow mends the position
  void Sort();
  size_t InsertSorted(std::shared_ptr<RowDataC>);
  bool DeleteRow(size_t);

 private:
  size_t m_selected = 0;
  mutable StringC m_text, m_unique;
};

template <class T>
void RefreshListCtrl(T* listCtrl, bool reload) {  // the list's Refresh, then the control's
  if (auto* rows = dynamic_cast<RowDataListIteratorC*>(listCtrl->GetIterator())) rows->Refresh(reload);
  listCtrl->Refresh(false);
}
}
