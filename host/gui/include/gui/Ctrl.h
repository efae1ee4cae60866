#pragma once
#include "base/Std.h"
#include "gui/Types.h"
#include "base/RefCount.h"
#include "base/Obs.h"

namespace GUI {
enum CtrlEventT {
  CE_SelectionChanged = 1,   // another entry of a choice is shown (drop-down, arrow key, typed search, table)
  CE_RowConfirmed     = 2,   // list: ENTER on a row, or a tap on the row that is already current
  CE_ValueStepped     = 3,   // value changed without typing: date or time picker, arrows of a number, slider
  CE_ListRequested    = 4,   // the user asks a combo box for its list, before anything opens
  CE_EditBegin        = 5,   // first key or tap that starts an edit; the old value is still readable
  CE_EditEnd          = 6,   // the edit is over and the value taken, CHANGED OR NOT
  CE_MenuChosen       = 7,   // menus (NC_ONMENU_SELECTION_DONE)
  EV_TableSelection   = 9,   // list: the current row changed; second value 0
  CE_Toggled          = 12,  // check box ticked or cleared
  CE_RadioChanged     = 13,  // radio button lost or won the selection
  CE_PropertyChanged  = 16,  // declarative control only: (property index, 16), reversed order
  CE_RowChecked       = 19,  // list: the user changed a row's check mark
  CE_SelectionTaken   = 20,  // choice closed by taking an entry, changed or not; follows 1
};                           // numbers from 1000 up belong to the apps (1002, 2002, 2003, 2100 ...)
}

namespace GUI {
class WidgetC : public API::BaseC {           // anything in the tree: controls, layouts, dialogs
 public:
  int GetId() const;  void SetId(int);
  WidgetC* GetParentWidget() const;  WidgetC* GetFirstChild() const;  WidgetC* GetNextSibling() const;   // dialog order, hidden ones too
  bool IsAdded() const;                       // placed in a dialog or layout. Kept and removed controls: false
  virtual void SetHidden(bool);  bool IsHidden() const;     // keeps its place; virtual: containers hide their children with them
};

class CtrlC : public WidgetC {                // a leaf that can talk
 public:
  OBS::SubjectC& GetSubject();                // the one event source of the control
  virtual bool SetFocus();                    // false when hidden, disabled, focus-unable or not placed
  virtual bool HasFocus() const;              // declarative menu entries answer from a property
  void SetEnabled(bool);  bool IsEnabled() const;           // apps' "availability" switch; greys the control, leaves its state alone
  virtual bool FinishEdit();                  // ends an open edit; false when the text is refused
  virtual void Describe(CtrlInfoT&) const;  virtual bool Perform(const ActionT&);                         // reading and driving
 protected:
  virtual void OnOwnEvent(int event);         // before any observer; containers update their children here
  virtual void OnFocusGot();  virtual void OnFocusLost();   // overrides call the base
  void NotifyUser(int event);                 // the upward path. Only Perform uses it
};

class BaseCtrlC : public CtrlC {
 public:
  enum CtrlStateT { CS_Disabled=0,            // greyed, no focus, not validated
                    CS_FocusUnable=1,         // value shown, cannot be reached: the state of every output line
                    CS_ReadOnly=2,            // can be reached, not changed (one screen of GTK)
                    CS_ReadWrite=3 };         // start state
  virtual bool SetCtrlState(CtrlStateT);  CtrlStateT GetCtrlState() const;            // true also for the state it already has
};
}
