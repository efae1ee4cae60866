#pragma once
#include "base/Std.h"

namespace GUI {
// A function on a stack of its own, on the same thread. It must have returned before this object goes.
class StackC {
 public:
  explicit StackC(std::function<void()>);
  ~StackC();
  void Resume();   // from outside: until the function suspends or returns
  void Suspend();  // from inside: until the next Resume
  bool IsInside() const;
  bool HasReturned() const;

 private:
  struct StateT;
  std::unique_ptr<StateT> m;
};
}
