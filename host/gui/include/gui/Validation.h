#pragma once
#include "base/Std.h"
#include "gui/Types.h"

namespace GUI {
class InputValidationC {
 public:
  virtual ~InputValidationC();
  enum ResultT { VR_Ok=0, VR_Empty=1, VR_Invalid=2 };   // 1: caller shows the standard text; 2: message already shown
  virtual ResultT ValidateInput(bool silent=false);     // base: syntax, range, empty rule, in that order
  void SetEmptyAllowed(bool);  bool IsEmptyAllowed() const;            // start: not allowed
  virtual bool IsEmpty() const;                         // nothing typed or nothing selected
  bool IsChanged() const;  void SetChanged(bool);       // set by a user edit that changed the text; only SetChanged clears it
 protected:
  virtual bool CheckInput(bool silent) const;           // syntax and range of what it holds; tells the user unless silent
  void ShareValidation(InputValidationC& line);         // of the input of a line: the flags are the line's
 private:
  friend class ComboLineCtrlC;
  InputValidationC* m_shared = nullptr;  bool m_emptyAllowed = false, m_changed = false;
};
}
