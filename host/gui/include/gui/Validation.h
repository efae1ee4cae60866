#pragma once
#include "base/Std.h"
#include "gui/Types.h"

namespace GUI {
// Can the input of a line be used? What lines and inputs have in common.
class InputValidationC {
 public:
  virtual ~InputValidationC();

  enum ResultT {
    VR_Ok = 0,
    VR_Empty = 1,   // the caller tells
    VR_Invalid = 2  // the user has been told, unless silent
  };

  virtual ResultT ValidateInput(bool silent = false);  // base: syntax, range, empty rule, in that order

  void SetEmptyAllowed(bool);  // start: not allowed
  bool IsEmptyAllowed() const;
  virtual bool IsEmpty() const;  // nothing typed or nothing selected

  // Set by a user's edit that changed the text; only SetChanged clears it.
  bool IsChanged() const;
  void SetChanged(bool);

 protected:
  // Syntax and range of what it holds; tells the user unless silent.
  virtual bool CheckInput(bool silent) const;
  void ShareValidation(InputValidationC& line);  // of the input of a line: the flags are the line's

 private:
  friend class ComboLineCtrlC;
  InputValidationC* m_shared = nullptr;
  bool m_emptyAllowed = false, m_changed = false;
};
}
