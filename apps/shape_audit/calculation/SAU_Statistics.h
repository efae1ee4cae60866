#pragma once
#include "points/SAU_PointCloud.h"

namespace SAU {
using ScalarsT = std::vector<std::span<const double>>;  // of several clouds. NaN: the point has none

struct Statistics {
  size_t count = 0, excluded = 0;                   // together all points
  double minimum = NAN, maximum = NAN, mean = NAN;  // NaN without a value
  double deviation = NAN;                           // standard deviation, from two values on
};
Statistics ComputeStatistics(const ScalarsT&, double low, double high);  // both ends included

struct Histogram {
  std::vector<double> limits;  // one more than counts
  std::vector<uint32_t> counts;
};
// Values beyond the ends are left out; one on an inner limit belongs above it.
Histogram ComputeHistogram(const ScalarsT&, const std::vector<double>& limits);
// So many equal classes as are wanted; below 3, as the number of values suggests: 3 to 16.
std::vector<double> GetEqualClasses(double low, double high, size_t valueCount, int wanted = 0);
}
