#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Ctrl.h"
#include "gui/Validation.h"

namespace GUI {
// A choice among fixed entries, each with an id of its own.
class ComboBoxCtrlC : public BaseCtrlC, public InputValidationC {
 public:
  enum SortModeT { SORT_Disabled = 0, SORT_AlphaNumAsc, SORT_AlphaNumDesc, SORT_NumAsc, SORT_NumDesc };

  // ---- Entries

  // Answers the id; -1 numbers entries 0, 1, 2 ... Refused (-1) when the id exists.
  int AddItem(const StringC& text, int id = -1);
  bool RemoveItem(int id);
  void RemoveAllItems();
  int GetItemCount() const;
  int GetItemId(int index) const;
  // At once and for later entries; ids keep to their texts.
  void SetSortMode(SortModeT);

  // ---- The chosen one

  // -1: none, true. Unknown id: false, the choice stays. Virtual: containers follow it.
  virtual bool SetSelectedId(int id);
  int GetSelectedId() const;  // -1 when nothing is selected
  // By the exact text, the first of equal ones. Unknown text: false, the choice stays.
  bool SetSelectedStr(const StringC&);
  StringC GetSelectedStr() const;  // empty when nothing is selected
  bool IsEmpty() const override;
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;
  bool OnCtrlKey(Key) override;
  bool FinishEdit() override;

 private:
  struct ItemT {
    int id;
    StringC text;
  };

  void Sort();
  int GetIndex() const;
  std::vector<ItemT> m_items;
  std::optional<int> m_selected;
  SortModeT m_sort = SORT_Disabled;
  StringC m_search;
};

// Opens a page that fills a line.
class ActivateSelectionI {
 public:
  virtual ~ActivateSelectionI();
  virtual BaseDialogC* ActivateSelection() = 0;  // the page that was opened, or null

  // That page is gone; called before the page beneath is shown.
  virtual void OnSelectionDone(int /*result*/) {}
};

// A choice among the rows of a list iterator, which are read when they are first needed.
class ComboBoxDynCtrlC : public BaseCtrlC, public InputValidationC, public ActivateSelectionI {
 public:
  ComboBoxDynCtrlC();
  ~ComboBoxDynCtrlC() override;

  // By the row's text, or by its unique text. False: not found.
  bool SetSelectedStr(const StringC&, bool unique = false);
  StringC GetSelectedStr(bool unique = false) const;  // of the current row, or the text that SetText shows
  // Shows a text that is no row: "no file", a code that is not in the list.
  void SetText(const StringC&);
  virtual void SetNoneSelected(bool);  // shows nothing; on the iterator too
  bool IsNoneSelected() const;
  virtual ListIteratorC* GetListIterator();  // the rows, or null: never makes them
  virtual void RefreshItems();               // reads and draws them again

  void OnSelectionDone(int result) override;  // on 1: events 1, if another row is shown, and 20
  bool IsEmpty() const override;
  void Describe(CtrlInfoT&) const override;

 protected:
  // Hook, once, when the box first needs its rows. The app owns them.
  virtual ListIteratorC* CreateListIterator() = 0;
  virtual void OnListCreated();  // right after. Base: nothing selected if that is allowed, else the first row
  // Hook: the user wants the list. Base: a table of its own over the rows.
  BaseDialogC* ActivateSelection() override;

  bool OnAction(const ActionT&) override;
  bool OnCtrlKey(Key) override;
  bool FinishEdit() override;
  StringC m_search;  // typed since the last key of another kind

 private:
  ListIteratorC* Rows() const;
  std::pair<StringC, StringC> GetShown() const;
  ListIteratorC* m_iterator = nullptr;
  bool m_created = false;
  std::optional<bool> m_none;
  std::optional<StringC> m_text;
  // while its page is open
  std::pair<StringC, StringC> m_shownBefore;
  std::optional<StringC> m_textBefore;
  std::unique_ptr<class ListPageC> m_page;
};
}
