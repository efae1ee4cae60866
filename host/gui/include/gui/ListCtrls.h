#pragma once
#include "base/Std.h"
#include "gui/Ctrl.h"
#include "gui/ListIterator.h"
#include "gui/ComboBox.h"

namespace GUI {
class ListRowC { public: bool SetItemText(int colId, const StringC&); };           // false for an unknown column

class ListCtrlBaseC : public CtrlC {
 public:
  bool AddCol(const StringC& title, int colId);                                     // false when the id exists
  void AddColSelection(int c0, int c1=-1, int c2=-1, int c3=-1, int c4=-1, bool user=true);   // a view of up to five columns, numbered 0, 1, ...
  void RemoveColSelections();                                                       // before redefining them (coordinate order changed)
  bool SetColSelection(int view);  int GetColSelection() const;                     // apps store the number and restore it
  void SetShowIcons(bool);  void SetCheckable(bool);                                // both off at start
  virtual StringC GetSelectedStr() const = 0;  virtual bool SetSelectedStr(const StringC&, bool unique=false) = 0;
  virtual bool DeleteSelectedItem() = 0;                                            // removes, redraws, sends 9
  virtual bool IsListEmpty() const = 0;
};

class ListDynCtrlC : public ListCtrlBaseC {   // rows from an iterator; about 40 subclasses
 public:
  void AttachIterator(ListIteratorC*);        // optional: rows before the first refresh
  void Refresh(bool reload);                  // redraw; with reload ask for the iterator again. Apps wrap it as RefreshList(bool)
  // hooks, all public: apps call GetIterator themselves
  virtual bool FillRow(ListIteratorC*, ListRowC*) = 0;      // texts of the row the iterator stands on; also FillRowTexts, GetRowStrings
  virtual ListIteratorC* GetIterator() = 0;                 // the rows. May answer a new object each time; the app owns it
  virtual void InitIterator(ListIteratorC*);                // after GetIterator: load, or go to the first row. Base: Reset()
  StringC GetSelectedStr() const override;  bool SetSelectedStr(const StringC&, bool unique=false) override;  bool DeleteSelectedItem() override;  bool IsListEmpty() const override;
};

class ListMultiColCtrlC : public ListCtrlBaseC {            // keeps its rows itself: DutchNorm, ShotSheet, SideShift, TwoRayFix, LayerOut ...
 public:
  bool AddRow(int rowId);  bool RemoveRow(int rowId);  void RemoveAllRows();  int GetRowCount() const;    // ids, not positions; AddRow refuses a known id
  bool SetCellText(int colId, int rowId, const StringC&);  bool GetCellText(int colId, int rowId, StringC&) const;
  int  GetSelectedId() const;  bool SetSelectedId(int rowId);             // -1: none
  bool IsRowChecked(int rowId) const;  void SetRowChecked(int rowId, bool);
  void SetSortMode(ComboBoxCtrlC::SortModeT);                             // by the first column of view 0
  StringC GetSelectedStr() const override;  bool SetSelectedStr(const StringC&, bool unique=false) override;  bool DeleteSelectedItem() override;  bool IsListEmpty() const override;
};
}
