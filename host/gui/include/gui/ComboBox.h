#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Ctrl.h"
#include "gui/Validation.h"

namespace GUI {
// fixed entries
class ComboBoxCtrlC : public BaseCtrlC, public InputValidationC {
 public:
  enum SortModeT { SORT_Disabled = 0, SORT_AlphaNumAsc, SORT_AlphaNumDesc, SORT_NumAsc, SORT_NumDesc };

  // answers the id; -1 numbers entries 0, 1, 2 ...; refused (-1) when the id exists
  int AddItem(const StringC& text, int id = -1);
  bool RemoveItem(int id);
  void RemoveAllItems();
  int GetItemCount() const;
  int GetItemId(int index) const;
  // -1: nothing selected, true. Unknown id: false, selection unchanged. Virtual: containers follow it
  virtual bool SetSelectedId(int id);
  int GetSelectedId() const;            // -1 when nothing is selected
  bool SetSelectedStr(const StringC&);  // exact text; first match. Not among the entries: false, unchanged
  StringC GetSelectedStr() const;       // empty when nothing is selected
  // at once and for later entries; ids keep to their texts
  void SetSortMode(SortModeT);
  SortModeT GetSortMode() const;
  bool IsEmpty() const override;
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;
  bool OnCtrlKey(Key) override;
  void OnFocusLost() override;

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
}

namespace GUI {
// the page that was opened, or null
class ActivateSelectionI {
 public:
  virtual ~ActivateSelectionI();
  virtual BaseDialogC* ActivateSelection() = 0;

  // that page is gone; called by the host before the page
  // beneath is shown
  virtual void OnSelectionDone(int /*result*/) {}
};

class ComboBoxDynCtrlC : public BaseCtrlC, public InputValidationC, public ActivateSelectionI {
 public:
  // Search(text,false), or SearchUnique(text) when unique; false when not found
  bool SetSelectedStr(const StringC&, bool unique = false);
  StringC GetSelectedStr() const;      // GetElementStr of the current row; shown text if one was set
  void SetText(const StringC&);        // show a text that is no row ("no file", a code not in the list)
  virtual void SetNoneSelected(bool);  // show nothing; on the iterator too
  bool IsNoneSelected() const;
  virtual ListIteratorC* GetListIterator();  // the iterator, or null: never creates one
  virtual void RefreshItems();               // re-read and redraw

 protected:
  // called once, when the box first needs its rows. The app owns the result
  virtual ListIteratorC* CreateListIterator() = 0;
  virtual void OnListCreated();  // right after; base: nothing selected if allowed, else the first row
  // the user wants the list. Base: an own TableDialogC over the iterator
  BaseDialogC* ActivateSelection() override;

 public:
  ComboBoxDynCtrlC();
  ~ComboBoxDynCtrlC() override;
  void OnSelectionDone(int result) override;  // on 1: events 1, if another row is shown, and 20
  bool IsEmpty() const override;
  void Describe(CtrlInfoT&) const override;

 protected:
  bool OnAction(const ActionT&) override;
  bool OnCtrlKey(Key) override;
  void OnFocusLost() override;

 private:
  ListIteratorC* Rows() const;
  std::pair<StringC, StringC> GetShown() const;
  ListIteratorC* m_iterator = nullptr;
  bool m_created = false;
  std::optional<bool> m_none;
  std::optional<StringC> m_text;
  StringC m_search;
  // while its page is open
  std::pair<StringC, StringC> m_shownBefore;
  std::optional<StringC> m_textBefore;
  std::unique_ptr<class ListPageC> m_page;
};
}
