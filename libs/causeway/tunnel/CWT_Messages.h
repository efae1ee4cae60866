#pragma once
#include "base/Std.h"
#include "gui/Message.h"

namespace CWT {
// A message of the tunnel functions by its number; a number without one is empty.
class MsgDefC {
 public:
  explicit MsgDefC(int number, const StringC& first = {}, const StringC& second = {});  // what its text names
  int GetMsgId() const { return m_number; }
  GUI::MessageDialogC::MessageTypeT GetMsgType() const { return m_type; }
  int GetButtons() const { return m_buttons; }
  const StringC& GetText() const { return m_text; }

 private:
  int m_number, m_buttons = 0;
  GUI::MessageDialogC::MessageTypeT m_type = GUI::MessageDialogC::MT_Error;
  StringC m_text;
};
int ShowMessage(const MsgDefC&);  // the answer
}
