#pragma once
#include "base/Std.h"
#include "gui/ComboBox.h"
#include "gui/Ctrl.h"
#include "gui/ListIterator.h"

namespace GUI {
// The texts of one row, while a list is filled.
class ListRowC {
 public:
  bool SetItemText(int colId, const StringC&);  // false for an unknown column

 private:
  friend class ListDynCtrlC;
  explicit ListRowC(const class ListCtrlBaseC&);
  const class ListCtrlBaseC& m_list;
  std::vector<StringC> m_cells;
};

// A table. It has more columns than a small screen shows: the user switches between views of up to five.
class ListCtrlBaseC : public CtrlC {
 public:
  // ---- Columns

  bool AddCol(const StringC& title, int colId);  // false when the id exists: it has that title now
  // A view; they are numbered 0, 1, ... User: the user can switch to it.
  void AddColSelection(int c0, int c1 = -1, int c2 = -1, int c3 = -1, int c4 = -1, bool user = true);
  void RemoveColSelections();  // before they are defined anew
  bool SetColSelection(int view);
  int GetColSelection() const;

  // Both off at start.
  void SetShowIcons(bool);
  void SetCheckable(bool);

  // ---- The current row

  virtual StringC GetSelectedStr() const = 0;
  virtual bool SetSelectedStr(const StringC&, bool unique = false) = 0;
  virtual bool DeleteSelectedItem() = 0;  // draws the list again and sends EV_TableSelection
  virtual bool IsListEmpty() const = 0;
  void Describe(CtrlInfoT&) const override;

 protected:
  // rows to choose from on a screen: about ten on either side of the current one
  static constexpr int PAGE = 20;
  friend class ListRowC;
  int GetColIndex(int colId) const;       // position among all columns, -1 when unknown
  std::vector<int> GetShownCols() const;  // their positions
  int GetFirstCol() const;                // the first one of view 0, or -1
  bool HasIcons() const;
  bool IsCheckable() const;
  bool OnAction(const ActionT&) override;
  bool OnCtrlKey(Key) override;
  bool FinishEdit() override;

  // ---- The current row, for the actions of the user

  virtual int StepRows(int count) = 0;  // moves it; answers how far it came
  virtual int GetPosition() const = 0;  // of the current row on the screen
  virtual StringC GetRowText() = 0;     // its first visible column
  virtual bool ToggleMark() = 0;
  virtual bool IsNone() const = 0;  // no row is selected
  virtual bool SearchTyped(const StringC&) = 0;
  virtual void OnRowChosen() = 0;  // it is settled: show it

 private:
  bool MoveTo(const ActionT&);
  bool Seek(const ActionT&);
  bool ShowNextView(int step);

  struct ColT {
    int id;
    StringC title;
  };

  struct ViewT {
    std::vector<int> cols;
    bool user;
  };

  std::vector<ColT> m_cols;
  std::vector<ViewT> m_views;
  int m_view = 0;
  bool m_icons = false, m_checkable = false;
  StringC m_search;
};

// A table over the rows of a list iterator, of which it reads only those on the screen.
class ListDynCtrlC : public ListCtrlBaseC {
 public:
  void AttachIterator(ListIteratorC*);  // optional: rows before the first refresh
  void Refresh(bool reload);            // draws; reload: asks for the iterator again first

  // ---- Hooks; apps call them too

  virtual ListIteratorC* GetIterator() = 0;   // the rows. May answer a new object each time; the app owns it
  virtual void InitIterator(ListIteratorC*);  // after GetIterator: load, or go to the first row. Base: Reset()
  // Texts of the row the iterator stands on. It must not move the iterator.
  virtual bool FillRow(ListIteratorC*, ListRowC*) = 0;

  StringC GetSelectedStr() const override;
  bool SetSelectedStr(const StringC&, bool unique = false) override;
  bool DeleteSelectedItem() override;
  bool IsListEmpty() const override;
  void Describe(CtrlInfoT&) const override;

 protected:
  int StepRows(int count) override;
  int GetPosition() const override;
  StringC GetRowText() override;
  bool ToggleMark() override;
  bool IsNone() const override;
  bool SearchTyped(const StringC&) override;
  void OnRowChosen() override;

 private:
  void Draw();

  struct RowT {
    std::vector<StringC> cells;
    StringC icon;
    bool marked;
  };

  // of the current row when it was drawn
  ListIteratorC* m_iterator = nullptr;
  std::uint64_t m_serial = 0;
  std::optional<StringC> m_unique;
  std::vector<RowT> m_rows;
  int m_position = 0;
};

// A table that keeps its rows itself, each under an id of its own.
class ListMultiColCtrlC : public ListCtrlBaseC {
 public:
  bool AddRow(int rowId);  // false for a known id
  bool RemoveRow(int rowId);
  void RemoveAllRows();
  int GetRowCount() const;
  bool SetCellText(int colId, int rowId, const StringC&);
  bool GetCellText(int colId, int rowId, StringC&) const;
  bool IsRowChecked(int rowId) const;
  void SetRowChecked(int rowId, bool);
  void SetSortMode(ComboBoxCtrlC::SortModeT);  // by the first column of view 0

  int GetSelectedId() const;  // -1: none
  bool SetSelectedId(int rowId);
  StringC GetSelectedStr() const override;
  bool SetSelectedStr(const StringC&, bool unique = false) override;
  bool DeleteSelectedItem() override;
  bool IsListEmpty() const override;
  void Describe(CtrlInfoT&) const override;

 protected:
  int StepRows(int count) override;
  int GetPosition() const override;
  StringC GetRowText() override;
  bool ToggleMark() override;
  bool IsNone() const override;
  bool SearchTyped(const StringC&) override;
  void OnRowChosen() override;
  bool OnAction(const ActionT&) override;

 private:
  struct RowT {
    int id;
    bool marked;
    std::vector<StringC> cells;
  };

  int GetRowIndex(int rowId) const;
  void Sort() const;
  const StringC& GetCell(const RowT&, int col) const;
  int GetTop() const;
  mutable std::vector<RowT> m_rows;
  mutable bool m_sorted = true;
  mutable int m_lastIndex = 0;
  std::optional<int> m_selected;
  ComboBoxCtrlC::SortModeT m_sort = ComboBoxCtrlC::SORT_Disabled;
};
}
