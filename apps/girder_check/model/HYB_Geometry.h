#pragma once
#include "base/Std.h"
#include "brannlib/math/GMPEx_Point.h"

namespace HYB {
using GMPEx::Line;
using GMPEx::Point;

inline Point ToPoint(const GMP::VertexC& place) { return {place.GetX(), place.GetY(), place.GetZ()}; }
bool HasPlan(const Point&);
Point GetMiddle(const Point&, const Point&);
// Both ends move outwards, together by that length.
Line Extend(const Line&, double length);
// Where two endless lines cross in plan, without a height. Undefined: parallel, or one of them has no length.
Point Intersect(const Line&, const Line&);

// The shape of a triangle by its sides: 1 with equal sides, 0 with all corners in a line.
double GetTriangleQuality(double a, double b, double c);
constexpr double FLAT_TRIANGLE = 0.1;  // below it the corners count as lying in a line

// In plan, seen from the centre, from north on.
void SortClockwise(std::vector<Point>&, const Point& centre);
}
