#pragma once
#include "gtk/reference/GTK_ReferenceGeometry.h"

namespace GTK {
constexpr double TOLERANCE = 1e-4;  // metres: chainages, joints, gaps, radii
constexpr double TANGENT = 5e-6;    // radians

// Where two elements meet, and their parallels. Neither tangential nor with a meeting: the parallels don't part, or run
// back beside each other.
struct CornerS {
  bool isTangential = false, hasMeeting = false;
  GMP::Point3DC meeting;
  double directionBehind = 0, directionAhead = 0;  // at the joint, mathematical
  TYPE_DesignPointErrorT error = DPE_None;
};
// offset: positive to the right.
CornerS FindCorner(const GMP::SegmentC& behind, const GMP::SegmentC& ahead, double offset);
// Two chords of a bend: their joint is neither a point of the job nor a corner that anybody sees.
bool IsBend(const GMP::SegmentC& behind, const GMP::SegmentC& ahead);
}
