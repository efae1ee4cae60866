#pragma once
#include "gtk/reference/GTK_ReferenceGeometry.h"

namespace GTK {
constexpr double TOLERANCE = 1e-4;  // metres: chainages, joints, gaps, radii
constexpr double TANGENT = 5e-6;    // radians

struct CornerS {  // where two elements meet, and their parallels
  bool isTangential = false,
       hasMeeting = false;  // neither: a corner whose parallels don't part, or run back beside each other
  GMP::Point3DC meeting;
  double directionBehind = 0, directionAhead = 0;  // at the joint, mathematical
  TYPE_DesignPointErrorT error = DPE_None;
};
CornerS FindCorner(const GMP::SegmentC& behind, const GMP::SegmentC& ahead, double offset);
}
