#include "calculation/SAU_Statistics.h"

namespace SAU {
Statistics ComputeStatistics(const ScalarsT& scalars, double low, double high) {
  Statistics result;
  double squares = 0;  // of the differences from the mean so far: keeps all digits for small spreads
  for (const auto& values : scalars) {
    for (const double value : values) {
      if (!(value >= low && value <= high)) {
        ++result.excluded;
        continue;
      }
      if (result.count == 0) result.minimum = result.maximum = value, result.mean = 0;
      ++result.count;
      result.minimum = std::min(result.minimum, value), result.maximum = std::max(result.maximum, value);
      const double difference = value - result.mean;
      result.mean += difference / double(result.count);
      squares += difference * (value - result.mean);
    }
  }
  if (result.count > 1) result.deviation = std::sqrt(squares / double(result.count - 1));
  return result;
}

Histogram ComputeHistogram(const ScalarsT& scalars, const std::vector<double>& limits) {
  Histogram histogram;
  if (limits.size() < 2) return histogram;
  histogram.limits = limits;
  histogram.counts.resize(limits.size() - 1);
  for (const auto& values : scalars) {
    for (const double value : values) {
      if (!(value >= limits.front() && value <= limits.back())) continue;
      const auto above = std::upper_bound(limits.begin() + 1, limits.end() - 1, value);
      ++histogram.counts[size_t(above - limits.begin()) - 1];
    }
  }
  return histogram;
}

std::vector<double> GetEqualClasses(double low, double high, size_t valueCount, int wanted) {
  const double suggested = std::ceil(std::cbrt(double(valueCount)));
  const int count = wanted >= 3 ? wanted : suggested < 3 || suggested > 16 ? 16 : int(suggested);
  std::vector<double> limits;
  for (int i = 0; i < count; ++i) limits.push_back(low + i * (high - low) / count);
  limits.push_back(high);
  return limits;
}
}
