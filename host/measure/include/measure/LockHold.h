#pragma once

namespace TPI {
// While it is on, the telescope goes on following its prism, whatever settings come into force. That ends as soon as
// somebody measures, turns the telescope or ends the lock.
class LockHoldC {
 public:
  LockHoldC();  // of the prism that is followed now
  ~LockHoldC();
  LockHoldC(const LockHoldC&) = delete;
  LockHoldC& operator=(const LockHoldC&) = delete;
  bool IsOn() const;
};
}
