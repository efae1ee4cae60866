#pragma once
#include "base/Std.h"

namespace WZD {
// easting, northing, height; NaN: no height
struct PointC {
  double x, y, z;
};

// numbers of the two points; by how much its length to another matched point differs at least, metres
struct MatchC {
  size_t source, target;
  double error;
};

// Which measured points (sources, in a frame of their own) are which known points (targets)? The frames differ by a
// turn and a shift, so lengths and height differences are the same in both. Each point is named at most once, the
// surest match first. What fits in several ways is left out: two prisms at one height, a lone square, one of two equal
// rows give nothing. Three prisms are enough among thousands of points; two may fit elsewhere by chance, or be refused
// for that. 1,000 targets take 1 ms, 10,000 some 40 ms; each prism that is not among them costs as much again.
struct MatchingS {
  // how far lengths and height differences may differ. Plan above 0.1: room for an unknown scale
  double plan = 0.1, height = 0.1;
  bool spatial = false;            // lengths in space, no height differences
  std::function<bool()> onTarget;  // after each target; false cancels

  // none: cancelled
  std::optional<std::vector<MatchC>> Find(const std::vector<PointC>& sources, const std::vector<PointC>& targets) const;
};
}
