#include "gtk/reference/GTK_Corner.h"

#include "geometry/Mat.h"

namespace GTK {
using GMP::CircularArcC, GMP::LineC, GMP::Point3DC, GMP::SegmentC;

namespace {
constexpr double NEARLY_STRAIGHT = 0.005, SHORT = 0.01, RIGHT_ANGLE = std::numbers::pi / 2;

struct SideS {  // one of the two elements, as seen from the joint
  SideS(const SegmentC& segment, bool atEnd, double offset)
      : direction(atEnd ? segment.GetEndDirection() : segment.GetStartDirection()),
        arc(dynamic_cast<const CircularArcC*>(&segment)) {
    const Point3DC& joint = atEnd ? *segment.GetToPoint() : *segment.GetFromPoint();
    tangent.Create(Point3DC(joint.GetX(), joint.GetY()), direction, 1.0);
    if (arc) radius = std::abs(arc->GetRadius()) + (arc->IsClockwise() ? -offset : offset);
  }
  double direction, radius = 0;  // of the parallel arc
  const CircularArcC* arc;
  LineC tangent;
};

// Walking along the parallel of the arc behind, it is met before the joint.
bool IsMetBeforeJoint(const SideS& behind, const Point3DC& place) {
  const Point3DC &centre = behind.arc->GetCentrePoint(), &joint = *behind.arc->GetToPoint();
  const double toJoint = std::atan2(joint.GetY() - centre.GetY(), joint.GetX() - centre.GetX());
  const double toPlace = std::atan2(place.GetY() - centre.GetY(), place.GetX() - centre.GetX());
  const double turn = MAT::AngleDifference(toPlace, toJoint);
  return behind.arc->IsClockwise() ? turn <= 0 : turn >= 0;
}
double SquaredDistance(const Point3DC& a, const Point3DC& b) {
  return std::pow(a.GetX() - b.GetX(), 2) + std::pow(a.GetY() - b.GetY(), 2);
}
}

CornerS FindCorner(const SegmentC& behind, const SegmentC& ahead, double offset) {
  CornerS corner;
  const SideS a(behind, true, offset), b(ahead, false, offset);
  const double turn = std::abs(MAT::AngleDifference(a.direction, b.direction));
  const bool isParallel = std::abs(offset) < TOLERANCE;
  corner.isTangential = turn < TANGENT;
  const bool areStraight = behind.GetGeometryType() == GMP::GeometryBaseC::GT_LineSegment &&
                           ahead.GetGeometryType() == GMP::GeometryBaseC::GT_LineSegment;
  if (!corner.isTangential && turn < NEARLY_STRAIGHT && areStraight) {
    const auto [shorter, longer] = std::minmax({behind.GetLength(), ahead.GetLength()});
    corner.isTangential = turn * longer < TOLERANCE;
    if (!corner.isTangential && !isParallel && shorter < SHORT) return corner.error = DPE_NearlyCollinear, corner;
  }
  const bool isReversal = std::abs(turn - std::numbers::pi) < TANGENT;
  const bool isOutsideOfArcs = a.arc && b.arc && (a.arc->IsClockwise() ? offset <= 0 : offset >= 0);
  if (isParallel || corner.isTangential || (isReversal && !isOutsideOfArcs)) return corner;

  if ((a.arc && a.radius < TOLERANCE) || (b.arc && b.radius < TOLERANCE))
    return corner.error = DPE_CurveOffsetRadius, corner;
  Point3DC ofTangents, first, second;
  const bool doTangentsMeet = GMP::IntersectLines(a.tangent, offset, b.tangent, offset, ofTangents) == 0;
  MAT::ResultT result = doTangentsMeet ? MAT::MAT_OneSolution : MAT::MAT_NoSolution;
  first = ofTangents;
  if (a.arc && b.arc)
    result = GMP::IntersectCircles(a.arc->GetCentrePoint(), a.radius, b.arc->GetCentrePoint(), b.radius, first, second);
  else if (a.arc)
    result = GMP::IntersectLineCircle(b.tangent, offset, a.arc->GetCentrePoint(), a.radius, first, second);
  else if (b.arc)
    result = GMP::IntersectLineCircle(a.tangent, offset, b.arc->GetCentrePoint(), b.radius, first, second);
  if (result == MAT::MAT_TwoSolutions) {
    const Point3DC& near = doTangentsMeet ? ofTangents : *behind.GetToPoint();
    const bool isSharp = turn >= RIGHT_ANGLE && a.arc && b.arc && a.arc->IsClockwise() == b.arc->IsClockwise();
    const bool takeFirst =
        isSharp ? IsMetBeforeJoint(a, first) : SquaredDistance(first, near) <= SquaredDistance(second, near);
    if (!takeFirst) first = second;
  } else if (result != MAT::MAT_OneSolution) {
    return corner.error = DPE_NoIntersection, corner;
  }
  corner.hasMeeting = true;
  corner.meeting = Point3DC(first.GetX(), first.GetY());
  corner.meeting.SetSpatialReference(behind.GetSpatialReference());
  return corner;
}
}
