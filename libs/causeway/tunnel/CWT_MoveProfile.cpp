/*
 * Moves a profile sideways by a fixed distance, positive to the left of its drawing direction, and
 * keeps its elements joined. MoveProfile first collects the directions and new radii, then finds
 * the moved corners with FindCorner, and last rewrites the elements between them. It gives false
 * if an element vanishes or a corner can't be found. As the last pass writes in place, a caller
 * that needs the former profile after a failure must keep a copy.
 */
#include "causeway/tunnel/CWT_TunnelLayer.h"
#include "geometry/Mat.h"

namespace CWT {
namespace {
constexpr double RIGHT = std::numbers::pi / 2;
// Below this turn the moved elements all but touch, and their crossing is badly defined
constexpr double SMOOTH = 0.01;

struct MovedS {  // an element after the move
  Ptr<GMP::SegmentC> former;
  GMP::Point3DC centre;  // of an arc
  double radius;         // signed
  bool isArc;
  double startDirection, endDirection;
};

GMP::Point3DC Step(const GMP::Point3DC& from, double direction, double distance) {
  return {from.GetX() + distance * std::cos(direction), from.GetY() + distance * std::sin(direction)};
}

// Where two elements that met in a corner meet after the move
bool FindCorner(const MovedS& a, const MovedS& b, const GMP::Point3DC& corner, double left, GMP::Point3DC& moved) {
  double turn = b.startDirection - a.endDirection;
  MAT::AdjustAngle(turn, -std::numbers::pi, std::numbers::pi);
  if (std::abs(turn) > std::numbers::pi - SMOOTH) return false;  // back on itself
  // A point on the bisector of the corner, exact for two lines: a right-angled corner moved by 1
  // shifts by 1 / cos 45°, about 1.414. For arcs it is a first estimate.
  moved = Step(corner, a.endDirection + turn / 2 + RIGHT, left / std::cos(turn / 2));
  if (std::abs(turn) < SMOOTH || (!a.isArc && !b.isArc)) return true;
  GMP::Point3DC first, second;
  MAT::ResultT found;
  if (a.isArc && b.isArc) {
    found = GMP::IntersectCircles(a.centre, std::abs(a.radius), b.centre, std::abs(b.radius), first, second);
  } else {
    // The line goes in at its former place and is moved by the offset argument, while the radius
    // of the arc already includes the move.
    const MovedS &line = a.isArc ? b : a, &arc = a.isArc ? a : b;
    const GMP::LineC straight(*line.former->GetFromPoint(), *line.former->GetToPoint());
    found = GMP::IntersectLineCircle(straight, -left, arc.centre, std::abs(arc.radius), first, second);
  }
  if (!first.HasPlan() || found == MAT::MAT_NoSolution) return false;
  // Two crossings are possible; the one nearer to the estimate belongs to this corner.
  const bool takesSecond = second.HasPlan() && MAT::GetPlanDistance(second, moved) < MAT::GetPlanDistance(first, moved);
  moved = takesSecond ? second : first;
  return true;
}
}

bool MoveProfile(ProfileT& profile, double left) {
  const bool isClosed = IsClosed(profile);
  std::vector<MovedS> elements;
  for (const ProfileElementS& element : profile) {
    MovedS moved{element.Make(), {}, 0, element.radius.IsValid(), 0, 0};
    if (!moved.former) return false;
    moved.startDirection = moved.former->GetStartDirection(), moved.endDirection = moved.former->GetEndDirection();
    if (moved.isArc) {
      moved.centre = static_cast<const GMP::CircularArcC&>(*moved.former).GetCentrePoint();
      // The sign shows the side of the centre: moved left by 1, a radius of 5 grows to 6 and one
      // of -5 shrinks to -4.
      moved.radius = element.radius.GetDbl() + left;
      if (moved.radius * element.radius.GetDbl() <= 0) return false;  // the arc has vanished
    }
    elements.push_back(moved);
  }
  const size_t count = elements.size();
  std::vector<GMP::Point3DC> corners(count + 1);
  // Element i runs from corner i to corner i + 1. In a closed profile of four, corners 0 and 4
  // both come from elements 3 and 0, so the ends meet again.
  for (size_t i = 0; i <= count; ++i) {
    const bool isInside = i > 0 && i < count;
    if (!isInside && !isClosed) {
      const MovedS& end = elements[i == 0 ? 0 : count - 1];
      // A free end has no neighbour and moves square to its own element.
      corners[i] = Step(i == 0 ? *end.former->GetFromPoint() : *end.former->GetToPoint(),
                        (i == 0 ? end.startDirection : end.endDirection) + RIGHT, left);
    } else if (!FindCorner(elements[(i + count - 1) % count], elements[i % count],
                           *elements[i % count].former->GetFromPoint(), left, corners[i])) {
      return false;
    }
  }
  for (size_t i = 0; i < count; ++i) {
    const GMP::Point3DC &from = corners[i], &to = corners[i + 1];
    const MovedS& element = elements[i];
    // The chord must keep roughly its direction. A side of 0.5 between right angles, moved inwards
    // by 0.3, would be -0.1 long and so point backwards.
    const double ahead = std::atan2(to.GetY() - from.GetY(), to.GetX() - from.GetX());
    const GMP::Point3DC &start = *element.former->GetFromPoint(), &end = *element.former->GetToPoint();
    const double formerly = std::atan2(end.GetY() - start.GetY(), end.GetX() - start.GetX());
    // One that turned round has vanished between its neighbours
    if (MAT::GetPlanDistance(from, to) < 1e-4 || std::cos(ahead - formerly) <= 0) return false;
    profile[i] = {from.GetX(), from.GetY(), to.GetX(), to.GetY(),
                  element.isArc ? RCL::DoubleC(element.radius) : RCL::DoubleC()};
    if (!profile[i].Make()) return false;
  }
  return true;
}
}
