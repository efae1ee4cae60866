#pragma once
#include "base/Std.h"
#include "gui/Types.h"

namespace GUI {
class InputValidationC {
 public:
  virtual ~InputValidationC();

  // 1: caller shows the standard text; 2: message already shown
  enum ResultT { VR_Ok = 0, VR_Empty = 1, VR_Invalid = 2 };

  virtual ResultT ValidateInput(bool silent = false);  // base: syntax, range, empty rule, in that order
  // start: not allowed
  void SetEmptyAllowed(bool);
  bool IsEmptyAllowed() const;
  virtual bool IsEmpty() const;  // nothing typed or nothing selected
  // set by a user edit that changed the text; only SetChanged clears it
  bool IsChanged() const;
  void SetChanged(bool);

 protected:
  // syntax and range of what it holds; tells the user unless silent
  virtual bool CheckInput(bool silent) const;
  void ShareValidation(InputValidationC& line);  // of the input of a line: the flags are the line's

 private:
  friend class ComboLineCtrlC;
  InputValidationC* m_shared = nullptr;
  bool m_emptyAllowed = false, m_changed = false;
};
}
