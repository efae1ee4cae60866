#pragma once
#include "geometry/Line.h"
#include "geometry/Mat.h"

namespace GMP {
constexpr double JOINT = 1e-4;  // metres in plan within which points count as one
constexpr double ENDLESS = std::numeric_limits<double>::infinity();

inline bool SamePlace(const VertexC& a, const VertexC& b) { return MAT::GetPlanDistance(a, b) <= JOINT; }
inline double PositiveAngle(double angle) {  // [0, 2pi)
  constexpr double turn = 2 * std::numbers::pi;
  angle -= turn * std::floor(angle / turn);
  return angle < turn ? angle : 0;
}

// Does the edge from a to b cross the ray from (x, y) towards +X? An end on the ray counts for one of two neighbouring
// edges alone.
inline bool EdgeCrossesRay(double ax, double ay, double bx, double by, double x, double y) {
  return (ay <= y) != (by <= y) && ax + (y - ay) / (by - ay) * (bx - ax) > x;
}

// Nearest foot among the members of a chain: `foot(i, range, along, offset)` asks one member, `length(i)` gives its
// length. Outside a corner, between the members' own feet, the joint counts. `joint(i, x, y, before, after)`: the end
// of member i and the directions on both sides of it; false when the next one doesn't start there.
template <class LengthF, class FootF, class JointF>
bool FindChainFoot(size_t count, double px, double py, double from, double to, LengthF length, FootF foot, JointF joint,
                   double& along, double& offset) {
  constexpr double same = 1e-9;
  bool found = false, atJoint = false;
  double start = 0;
  const auto take = [&](double a, double q, bool isJoint) {
    const double gain = std::abs(offset) - std::abs(q);
    if (found && gain <= (atJoint && !isJoint ? -same : same))
      return;  // the earlier one stays on a tie, unless it is a mere joint
    along = a, offset = q, found = true, atJoint = isJoint;
  };
  for (size_t i = 0; i < count; ++i) {
    const double l = length(i);
    double a, q;
    if (foot(i, i == 0 ? from : -JOINT, i + 1 == count ? to : l + JOINT, a, q)) take(start + a, q, false);
    double x, y, before, after;
    if (i + 1 < count && joint(i, x, y, before, after)) {
      const double dx = px - x, dy = py - y, side = dx * std::sin(before) - dy * std::cos(before);
      const bool isBetween =
          dx * std::cos(before) + dy * std::sin(before) >= -same && dx * std::cos(after) + dy * std::sin(after) <= same;
      if (isBetween) take(start + l, std::copysign(std::hypot(dx, dy), side), true);
    }
    start += l;
  }
  return found;
}

// An elementary part of a curve for crossings: a straight, an arc, or a stretch of a free curve.
struct PieceT {
  enum KindT { Line, Arc, Free } kind;
  double start;            // distance along the whole curve at which distances of this piece begin
  double from, to;         // distances that count
  double x, y, direction;  // Line: place of distance 0. Free: middle of its chord
  double radius = 0;       // Arc: x, y is the centre
  double perUnit = 1;      // Line: metres in plan for one of distance; a parabola counts its distance along x
  const SegmentC* segment = nullptr;  // Arc, Free

  std::array<double, 2> At(double distance) const;
  bool Locate(double x, double y, double& distance) const;  // of a point that lies on it; false outside its range
  double GetDistanceFrom(double x, double y) const;         // signed, from the endless line or the whole circle
};
void IntersectPieces(const PieceT& a, const PieceT& b,
                     std::vector<double>& alongA);  // appends distances along the whole curve of a
}
