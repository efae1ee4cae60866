#include "stream/PLF_LinkDelay.h"

namespace PLF {
namespace {
int Mean(const std::vector<int>& values) {
  return values.empty() ? 0 : std::accumulate(values.begin(), values.end(), 0) / int(values.size());
}
double Deviation(const std::vector<int>& values) {
  const int mean = Mean(values);
  double sum = 0;
  for (const int value : values) sum += std::pow(value - mean, 2);
  return values.empty() ? 0 : std::sqrt(sum / double(values.size()));
}

// Without the intervals in which a measurement was lost.
int GetRhythm(std::vector<int> intervals) {
  constexpr double even = 10;
  constexpr size_t fewest = 5;
  for (int pass = 0; pass < 3 && intervals.size() >= fewest && Deviation(intervals) > even; ++pass)
    std::erase_if(intervals, [mean = Mean(intervals), limit = 2 * Deviation(intervals)](int interval) {
      return std::abs(interval - mean) > limit;
    });
  return Mean(intervals);
}
}

void LinkDelayC::AddInterval(int ms) {
  m_intervals.push_back(ms);
  if (HasRhythm()) m_pause = GetRhythm(m_intervals) / 4;
}

bool LinkDelayC::AddDelay(int ms) {
  constexpr int mostRefused = 5, shortestToCut = 50, cut = 10;
  if (m_isAnyTaken || (ms > m_pause && ms < 4 * m_pause)) {
    m_refused = 0;
    m_delays.push_back(ms);
    return true;
  }
  if (++m_refused < mostRefused) return false;
  m_refused = 0;
  if (m_pause >= shortestToCut)
    m_pause -= cut;
  else
    m_isAnyTaken = true;
  return false;
}

int LinkDelayC::GetMean() const { return Mean(m_delays); }
int LinkDelayC::GetDeviation() const { return int(Deviation(m_delays)); }
}
