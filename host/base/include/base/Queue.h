#pragma once
#include "base/Std.h"

namespace BSS {
using ClockTimeT = std::chrono::time_point<struct HostClockT, std::chrono::milliseconds>;  // monotonic

class EventQueueC {
 public:
  static EventQueueC& Ui();  // the thread that calls it first is the user-interface thread
  // any thread; first in, first out; never runs anything at once
  void Post(std::function<void()>, const void* owner = nullptr);
  void Cancel(const void* owner);  // drops what that owner still has in the queue
  bool IsUiThread() const;
  bool RunOne();  // one posted task, else the one due timer with the oldest due time; false: nothing to do
  void RunNow(const std::function<void()>&);  // an input: a turn of its own, at once, on the calling level
  int GetDepth() const;  // turns on the stack: 0 outside, 1 in a handler, 2 in a modal box that it opened ...
  // by the user interface: after each turn, with the depth at which it ran
  void SetTurnHook(std::function<void(int depth)>);
  std::optional<ClockTimeT> GetNextTimer() const;  // the loop sleeps or a script advances until then
  // called from any thread after a Post: the front end returns from its wait
  void SetWake(std::function<void()>);

 private:
  friend class TestHostC;
  struct StateT;
  EventQueueC();
  void Clear();  // tasks and timers, between tests
  void Turn(const std::function<void()>&);
  std::shared_ptr<StateT> m;
};
}
