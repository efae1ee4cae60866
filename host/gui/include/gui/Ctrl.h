#pragma once
#include "base/Obs.h"
#include "base/RefCount.h"
#include "base/Std.h"
#include "gui/Types.h"

namespace GUI {
// What the user has done to a control. Its subject and the controller's OnUserEvent get (event, control id); nothing is
// sent for values that code sets.
//
// An edit ends before anything else happens: F1, a tab or a tap elsewhere first bring CE_EditEnd. CE_EditBegin and
// CE_EditEnd are a pair, also after Escape and without a change; only passing the focus over a line sends neither.
enum CtrlEventT {
  CE_SelectionChanged = 1,  // another entry of a choice is shown (drop-down, arrow key, typed search, table)
  CE_RowConfirmed = 2,      // list: ENTER on a row, or a tap on the row that is already current
  CE_ValueStepped = 3,      // value changed without typing: date or time picker, arrows of a number, slider
  CE_ListRequested = 4,   // the user asks a combo box for its list. A handler that opens a page of its own replaces it
  CE_EditBegin = 5,       // first key or tap that starts an edit; the old value is still readable
  CE_EditEnd = 6,         // the edit is over and the value taken; after Escape the old one stands again
  CE_MenuChosen = 7,      // menus
  EV_TableSelection = 9,  // list: the current row changed; second value 0
  CE_Toggled = 12,        // check box ticked or cleared
  CE_RadioChanged = 13,   // sent twice: by the button that lost the selection, then by the one that won it
  CE_PropertyChanged = 16,  // declarative control only: (property index, 16), reversed order
  CE_RowChecked = 19,       // list: the user changed a row's check mark
  CE_SelectionTaken = 20,   // choice closed by taking an entry, changed or not; follows 1
};                          // numbers from 1000 up belong to the apps (1002, 2002, 2003, 2100 ...)

// Anything in the tree on a page: controls, layouts, dialogs. A widget may own others without showing them.
class WidgetC : public API::BaseC {
 public:
  WidgetC() = default;
  ~WidgetC() override;
  WidgetC(const WidgetC&) = delete;
  WidgetC& operator=(const WidgetC&) = delete;

  int GetId() const;
  void SetId(int);

  // ---- The tree, in dialog order, hidden ones too

  WidgetC* GetParentWidget() const;
  WidgetC* GetFirstChild() const;
  WidgetC* GetNextSibling() const;
  bool IsAdded() const;  // placed in a dialog or layout. Kept and removed controls: false

  // It keeps its place. Virtual: containers hide their children with them.
  virtual void SetHidden(bool);
  bool IsHidden() const;

  // Grows when what it shows may have changed: a window draws again what is newer than its picture.
  std::uint64_t GetRevision() const;
  static std::uint64_t GetLastRevision();  // of the newest change anywhere

 protected:
  WidgetC* Own(std::unique_ptr<WidgetC>);  // takes it over without placing it
  bool Owns(const WidgetC*) const;
  // At the end, or before one of its children. False: not its own, or placed already.
  bool Place(WidgetC* owned, WidgetC* before = nullptr);
  bool Unplace(WidgetC* child);  // cancels an open edit in it and moves the focus on
  bool Destroy(WidgetC* owned);  // taken out at once, destroyed when the running notification has returned
  // All at once, last first: for destructors, so that controls go while what they belong to is whole.
  void DestroyOwned();
  void Touch();            // what it shows has changed
  static void TouchAll();  // the same for every widget: other units

 private:
  friend class FocusC;
  friend class CtrlC;
  void Unlink(WidgetC* child);
  WidgetC *m_parent = nullptr, *m_firstChild = nullptr, *m_lastChild = nullptr, *m_previous = nullptr,
          *m_next = nullptr;
  class BaseCtrlC* m_line = nullptr;  // of the input of a line: id, place, flags and subject are the line's
  class CtrlC* m_focused = nullptr;   // of a dialog
  unsigned m_focusWishes = 0;         // of a dialog: calls of SetFocus so far
  std::vector<std::unique_ptr<WidgetC>> m_owned;
  std::uint64_t m_revision = 0;
  int m_id = 0;
  bool m_hidden = false;
};

// A widget that the user can act on, and that tells of it.
class CtrlC : public WidgetC {
 public:
  ~CtrlC() override;
  OBS::SubjectC& GetSubject();  // (CtrlEventT, id)

  virtual bool SetFocus();  // false when hidden, disabled, focus-unable or not placed
  virtual bool HasFocus() const;
  // Greys the control and leaves its state alone.
  void SetEnabled(bool);
  bool IsEnabled() const;
  virtual bool FinishEdit();  // ends an open edit; false when the text is refused

  // ---- Reading and driving it, as a window and a script do

  virtual void Describe(CtrlInfoT&) const;
  virtual bool Perform(const ActionT&);  // a turn of its own

 protected:
  // ---- Hooks for controls of one's own

  // What Perform does within its turn; overrides hand on what they do not know.
  virtual bool OnAction(const ActionT&);
  virtual void OnOwnEvent(int event);  // before any observer; containers update their children here
  // Overrides call the base.
  virtual void OnFocusGot();
  virtual void OnFocusLost();
  virtual bool CanTakeFocus() const;  // by kind and state; place, hidden and enabled flags are asked apart
  virtual bool CanChange() const;     // by the user, now
  virtual void CancelEdit();          // gives up an open edit, with its event
  virtual bool OnCtrlKey(Key);        // a key for the focused control; false: not for this one
  virtual int GetEventId() const;     // the id that events carry

  void NotifyUser(int event);            // to its subject and upwards: the user has done it
  bool RequestList();                    // CE_ListRequested; false when a handler has opened a page of its own
  void MakeInputOf(BaseCtrlC& line);     // from now on one control with that line
  BaseCtrlC* GetLine() const;            // the line that it is the input of, or null
  BaseDialogC* GetDialogWidget() const;  // the innermost dialog around it, or null

 private:
  friend class FocusC;
  friend class WidgetC;
  friend class StandardDialogC;
  friend class ComboLineCtrlC;
  OBS::SubjectC m_subject;
  int m_group = 0;  // frame of a standard dialog, 0: none
  bool m_enabled = true;
};

// A control that may be there for reading only.
class BaseCtrlC : public CtrlC {
 public:
  enum CtrlStateT {
    CS_Disabled = 0,     // greyed, no focus, not validated
    CS_FocusUnable = 1,  // value shown, cannot be reached: the state of every output line
    CS_ReadOnly = 2,     // can be reached, not changed
    CS_ReadWrite = 3     // start state
  };

  virtual bool SetCtrlState(CtrlStateT);  // true also for the state it already has
  CtrlStateT GetCtrlState() const;

 protected:
  bool CanTakeFocus() const override;
  bool CanChange() const override;

 private:
  CtrlStateT m_state = CS_ReadWrite;
};
}
