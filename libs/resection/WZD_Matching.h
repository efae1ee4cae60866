#pragma once
#include "base/Std.h"

namespace WZD {
struct PointC { double x, y, z; };               // easting, northing, height; NaN: no height
struct MatchC { size_t source, target;  double error; };   // numbers of the two points; how far their best segments differ in length and height, metres

// Which measured points (sources, in a frame of their own) are which known points (targets)? The frames differ by a turn and a shift, so lengths and height
// differences are the same in both. Each point is named at most once, the surest match first. Two points that lie level, and layouts that fit in several ways,
// give nothing. 1,000 targets take 1 ms, 10,000 some 50 ms.
struct MatchingS {
  double plan = 0.1, height = 0.1;               // how far lengths and height differences may differ
  bool spatial = false;                          // lengths in space, no height differences
  std::function<bool()> onTarget;                // after each target; false cancels

  std::optional<std::vector<MatchC>> Find(const std::vector<PointC>& sources, const std::vector<PointC>& targets) const;   // none: cancelled
};
}
