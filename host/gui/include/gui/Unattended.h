#pragma once
#include "base/Std.h"

namespace GUI {
// While one lives nobody is there to answer: a message box closes by itself with MBR_TimeOut, which consents to
// nothing. Boxes with a time of their own keep it. Where several live, the newest one counts.
class UnattendedC {
 public:
  // How long a box stays. 0: boxes are not shown at all, their words go to the log.
  explicit UnattendedC(int seconds = 20);
  ~UnattendedC();
  UnattendedC(const UnattendedC&) = delete;
  UnattendedC& operator=(const UnattendedC&) = delete;

  static bool IsActive();

 private:
  friend class MessageDialogC;
  static std::optional<int> GetSeconds();  // of the newest one; nothing when somebody is there
  int m_seconds;
};
}
