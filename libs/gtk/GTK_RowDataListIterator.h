#pragma once
#include "base/Std.h"
#include "gui/ListIterator.h"

namespace GTK {
// A row; apps add their fields.
class RowDataC {
 public:
  virtual ~RowDataC();
};

// Rows that an app works out itself. A copy shares them.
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
  RowDataC* GetRowData() const;  // of the current row; null: there is none
  RowDataC* GetRowData(size_t) const;
  bool SetSelectedId(size_t);  // false beyond the end, and the position stays
  size_t GetSelectedId() const;
  // reload: Fill anew, and the same row is selected again. False: keeps the rows.
  virtual void Refresh(bool reload);
  virtual void ClearVector();

 protected:
  std::vector<std::shared_ptr<RowDataC>> m_vecRowData;     // subclasses read and change it directly
  virtual void Fill() = 0;                                 // appends the rows
  virtual StringC GetRowStr(const RowDataC&) const = 0;    // the text a row is known by
  virtual StringC GetRowUniqueStr(const RowDataC&) const;  // base: GetRowStr. The record's id where names repeat
  void Sort();                                             // by GetRowStr; the same row stays the current one

 private:
  size_t m_selected = 0;
  mutable StringC m_text, m_unique;
};

// The list's Refresh, then the control's.
template <class T>
void RefreshListCtrl(T* listCtrl, bool reload) {
  if (auto* rows = dynamic_cast<RowDataListIteratorC*>(listCtrl->GetIterator())) rows->Refresh(reload);
  listCtrl->Refresh(false);
}
}
