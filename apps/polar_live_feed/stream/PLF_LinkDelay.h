#pragma once
#include "base/Std.h"

namespace PLF {
// How long the words of an instrument are on their way over a radio link. First the rhythm of its measurements says how
// often it may be asked, then each answer gives a delay. All times are milliseconds.
class LinkDelayC {
 public:
  static constexpr int INTERVALS = 10;

  void AddInterval(int ms);  // between two measurements that arrived
  int GetIntervalCount() const { return int(m_intervals.size()); }
  bool HasRhythm() const { return GetIntervalCount() == INTERVALS; }
  int GetPause() const { return m_pause; }  // before the next question

  // From a question to its answer. False: it doesn't count. An answer is expected within one to four pauses; where five
  // in a row are not, the pause gets shorter, and at last they count as they are.
  bool AddDelay(int ms);
  int GetCount() const { return int(m_delays.size()); }
  int GetMean() const;
  int GetDeviation() const;

 private:
  std::vector<int> m_intervals, m_delays;
  int m_pause = 0, m_refused = 0;
  bool m_isAnyTaken = false;
};
}
