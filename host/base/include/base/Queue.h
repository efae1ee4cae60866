#pragma once
#include "base/Std.h"

namespace BSS {
using ClockTimeT = std::chrono::time_point<struct HostClockT, std::chrono::milliseconds>;  // never goes back

// What the user-interface thread does next. Each task is a turn: handlers run to their end, nothing comes in between.
class EventQueueC {
 public:
  static EventQueueC& Ui();  // the thread that calls it first is the user-interface thread
  bool IsUiThread() const;

  // ---- From any thread

  void Post(std::function<void()>, const void* owner = nullptr);  // in order; never runs anything at once
  void Cancel(const void* owner);                                 // drops what that owner has still in the queue

  // ---- For whoever drives the loop

  bool RunOne();                              // a posted task, else the timer that is due longest; false: nothing to do
  void RunNow(const std::function<void()>&);  // an input: a turn of its own, at once, on the calling level
  std::optional<ClockTimeT> GetNextTimer() const;    // until then the loop may sleep
  void SetWake(std::function<void()>);               // called on any thread after a Post, to end that sleep
  void SetTurnHook(std::function<void(int depth)>);  // called after each turn

  // Turns that have begun: 0 outside, 1 in a handler, 2 in the message box that it opened, and so on.
  int GetDepth() const;

 private:
  friend class TestHostC;
  struct StateT;
  EventQueueC();
  void Clear();  // tasks and timers, between tests
  void Turn(const std::function<void()>&);
  std::shared_ptr<StateT> m;
};
}
