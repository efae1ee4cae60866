#pragma once
#include <stop_token>

#include "base/Std.h"

namespace GUIEx {
// Work beside the user interface: transfers, long files. One at a time; everything but the work itself belongs to the
// user-interface thread.
class BackgroundC {
 public:
  BackgroundC();
  // Asks the work to stop and waits until it has returned.
  ~BackgroundC();
  BackgroundC(const BackgroundC&) = delete;
  BackgroundC& operator=(const BackgroundC&) = delete;

  // The work runs on a thread of its own. It looks at its token now and then, or has a std::stop_callback cancel what
  // it waits for. done gets what it returned, -1 when it threw; it comes on the user-interface thread, may start the
  // next work, and never comes after the destruction. False: one is running, nothing was taken. With a limit the work
  // is asked to stop after so many seconds.
  bool Start(std::function<int(std::stop_token)> work, std::function<void(int result)> done, unsigned limitSeconds = 0);
  bool IsRunning() const;  // until done is called
  void Cancel();           // returns at once; done comes all the same

 private:
  struct StateS;
  std::shared_ptr<StateS> m;
};
}
