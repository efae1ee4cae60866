#include "gtk/reference/GTK_Corner.h"

#include "geometry/Mat.h"

namespace GTK {
using GMP::CircularArcC, GMP::LineC, GMP::Point3DC, GMP::SegmentC;

namespace {
constexpr double NEARLY_STRAIGHT = 0.005, SHORT = 0.01;

struct SideS {  // one of the two elements, as seen from the joint
  SideS(const SegmentC& segment, bool atEnd, double offset)
      : direction(atEnd ? segment.GetEndDirection() : segment.GetStartDirection()),
        arc(dynamic_cast<const CircularArcC*>(&segment)) {
    if (arc) radius = std::abs(arc->GetRadius()) + (arc->IsClockwise() ? -offset : offset);
  }
  double direction, radius = 0;  // of the parallel arc
  const CircularArcC* arc;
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
  corner.directionBehind = a.direction;
  corner.directionAhead = b.direction;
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
  const Point3DC& end = *behind.GetToPoint();
  const Point3DC joint(end.GetX(), end.GetY());
  Point3DC ofTangents = joint, first, second;  // the parallels of the tangents meet on the line that halves their angle
  const double scale = offset / (1 + std::cos(turn));
  if (!isReversal) {
    ofTangents.SetX(joint.GetX() + scale * (std::sin(a.direction) + std::sin(b.direction)));
    ofTangents.SetY(joint.GetY() - scale * (std::cos(a.direction) + std::cos(b.direction)));
  }
  const auto tangent = [&joint](const SideS& side) {
    LineC line;
    line.Create(joint, side.direction, 1.0);
    return line;
  };
  MAT::ResultT result = MAT::MAT_OneSolution;
  first = ofTangents;
  if (a.arc && b.arc)
    result = GMP::IntersectCircles(a.arc->GetCentrePoint(), a.radius, b.arc->GetCentrePoint(), b.radius, first, second);
  else if (a.arc)
    result = GMP::IntersectLineCircle(tangent(b), offset, a.arc->GetCentrePoint(), a.radius, first, second);
  else if (b.arc)
    result = GMP::IntersectLineCircle(tangent(a), offset, b.arc->GetCentrePoint(), b.radius, first, second);
  if (result == MAT::MAT_TwoSolutions) {
    // The crossing that grows out of the joint as the offset grows stays on its side of the line between the centres.
    // Arcs that run back beside each other have the joint on that line.
    const bool takeFirst =
        isReversal ? IsMetBeforeJoint(a, first) : SquaredDistance(first, joint) <= SquaredDistance(second, joint);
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
