// Crossings of elementary pieces: closed formulas for straights and arcs, roots along free curves.
#include "shapes/Piece.h"

namespace GMP {
using PlanT = std::array<double, 2>;

std::array<double, 2> PieceT::At(double distance) const {
  if (kind == Line) return {x + distance * std::cos(direction), y + distance * std::sin(direction)};
  const auto place = segment->PlaceAt(distance);
  return {place.x, place.y};
}
// For a line the distance is the projection of the point onto the direction, and a sideways offset
// goes unnoticed, so the caller has to bring a point that lies on it. Arcs and free curves leave
// the search to their segment, which therefore must be set.
bool PieceT::Locate(double px, double py, double& distance) const {
  if (kind == Line) {
    distance = (px - x) * std::cos(direction) + (py - y) * std::sin(direction);
    return from <= distance && distance <= to;
  }
  double offset;
  return segment->FindFoot(px, py, {from, to}, distance, offset);
}
// The sign tells the side. A line gives positive values on its right: with direction 0 from the
// origin, the point (0, 1) gives -1. A circle gives negative values inside.
double PieceT::GetDistanceFrom(double px, double py) const {
  if (kind == Line) return (px - x) * std::sin(direction) - (py - y) * std::cos(direction);
  return std::hypot(px - x, py - y) - radius;
}

namespace {
std::vector<PlanT> CrossLines(const PieceT& a, const PieceT& b) {
  const double sine = std::sin(b.direction - a.direction);
  // Parallel lines have a sine near 0 and no single crossing. The negated comparison also turns
  // away a NaN direction.
  if (!(std::abs(sine) >= 1e-9)) return {};
  // Distance from the start of a, found by eliminating the way along b. With a at (0, 0) heading 0
  // and b at (5, -3) heading pi/2, the sine is 1 and t = 5, which gives (5, 0).
  const double t = ((b.x - a.x) * std::sin(b.direction) - (b.y - a.y) * std::cos(b.direction)) / sine;
  return {a.At(t)};
}

// Drops the centre onto the line and steps half a chord to both sides, so two results come in the
// order of the line's direction. The line counts as endless and the circle as whole.
std::vector<PlanT> CrossLineCircle(const PieceT& line, const PieceT& circle) {
  const double dx = std::cos(line.direction), dy = std::sin(line.direction);
  const double nearest = (circle.x - line.x) * dx + (circle.y - line.y) * dy;
  const double beside = std::abs(line.GetDistanceFrom(circle.x, circle.y));
  // A line that misses the circle by no more than JOINT still counts as touching. The product
  // below is then negative, std::max makes it 0, and the foot of the centre is the one answer.
  if (beside > circle.radius + JOINT) return {};
  // Pythagoras in factored form, which loses fewer digits than a difference of squares when the
  // line nearly touches. Radius 5 and beside 3 give sqrt(2 * 8) = 4.
  const double half = std::sqrt(std::max(0.0, (circle.radius - beside) * (circle.radius + beside)));
  if (half == 0) return {line.At(nearest)};
  return {line.At(nearest - half), line.At(nearest + half)};
}

// The first lies to the left of a -> b.
std::vector<PlanT> CrossCircles(const PieceT& a, const PieceT& b) {
  const double dx = b.x - a.x, dy = b.y - a.y, d = std::hypot(dx, dy);
  // Circles about the same centre have no direction from one to the other, and dividing by d would
  // fail. The other two tests drop circles that lie apart or one inside the other, with JOINT to
  // spare.
  if (d <= 1e-9 || d > a.radius + b.radius + JOINT || d < std::abs(a.radius - b.radius) - JOINT) return {};
  // Way from the centre of a to the common chord. Radii 3 and 4 at d = 5 give (5 - 7 / 5) / 2 =
  // 1.8, and half the chord is then sqrt(1.2 * 4.8) = 2.4.
  const double along = (d + (a.radius - b.radius) * (a.radius + b.radius) / d) / 2;
  const double half = std::sqrt(std::max(0.0, (a.radius - along) * (a.radius + along)));
  const double ux = dx / d, uy = dy / d;
  const PlanT left{a.x + along * ux - half * uy, a.y + along * uy + half * ux};
  if (half == 0) return {left};
  return {left, {a.x + along * ux + half * uy, a.y + along * uy - half * ux}};
}

constexpr int SAMPLES = 32;  // of a free curve, which turns one way only: between two of them lies one crossing at most

// Follows the signed distance from `fixed` along the curve and halves each interval in which its
// sign changes. `fixed` must be a line or an arc, because GetDistanceFrom has no meaning here for
// a free curve.
std::vector<PlanT> CrossFree(const PieceT& free, const PieceT& fixed) {
  const auto beside = [&](double s) {
    const PlanT p = free.At(s);
    return fixed.GetDistanceFrom(p[0], p[1]);
  };
  std::vector<PlanT> found;
  const double reach = free.to - free.from, step = reach / SAMPLES;
  if (std::abs(fixed.GetDistanceFrom(free.x, free.y)) > reach) return found;  // too far away
  double before = beside(free.from);
  for (int i = 1; i <= SAMPLES; ++i) {
    double low = free.from + (i - 1) * step, high = free.from + i * step;
    const double after = beside(high);
    // Zero counts as not negative, so a crossing exactly on a sample belongs to one interval: -1,
    // 0, 1 changes sign once.
    if ((before < 0) != (after < 0)) {
      while (high - low > 1e-10 * std::max(1.0, high)) {
        const double middle = (low + high) / 2;
        // Once no double lies between the two ends, halving can't narrow them further and the loop
        // would never finish.
        if (middle == low || middle == high) break;
        ((beside(middle) < 0) == (before < 0) ? low : high) = middle;
      }
      found.push_back(free.At((low + high) / 2));
    }
    before = after;
  }
  // A touch at an end need not change the sign, so the intervals can miss it. A crossing close to
  // an end may be listed twice.
  for (double end : {free.from, free.to})  // touching at an end, as a transition curve does with its neighbours
    if (std::abs(beside(end)) < 1e-6) found.push_back(free.At(end));
  return found;
}

// Replaces b by 32 chords, crosses a with each of them, and refines every hit by Newton's method
// on the real curves. The chords only supply starting values; the places returned come from a
// itself.
std::vector<PlanT> CrossFreeCurves(const PieceT& a, const PieceT& b) {
  std::vector<PlanT> found;
  const double step = (b.to - b.from) / SAMPLES;
  for (int i = 0; i < SAMPLES; ++i) {
    double t = b.from + i * step;
    const PlanT p = b.At(t), q = b.At(t + step);
    PieceT chord{
        PieceT::Line, 0, 0, std::hypot(q[0] - p[0], q[1] - p[1]), p[0], p[1], std::atan2(q[1] - p[1], q[0] - p[0])};
    // A quarter of the chord's length is added at both ends, because the curve can cross just past
    // a joint where its chord doesn't reach. Neighbouring chords may therefore find the same
    // crossing.
    const double slack = chord.to / 4;
    chord.from -= slack, chord.to += slack;
    for (const PlanT& near : CrossFree(a, chord)) {
      double s, onChord;
      if (!chord.Locate(near[0], near[1], onChord) || !a.Locate(near[0], near[1], s)) continue;
      // Starting value for t: the hit's share of the chord without its slack. On a chord of 8 with
      // slack 2, a hit at 6 moves t by 0.75 of a step.
      t += step * std::clamp(onChord / (chord.to - slack), 0.0, 1.0);
      for (int round = 0; round < 20; ++round) {  // Newton on a(s) = b(t)
        constexpr double h = 1e-3;
        const PlanT pa = a.At(s), pb = b.At(t), da = a.At(s + h), db = b.At(t + h);
        const double ax = (da[0] - pa[0]) / h, ay = (da[1] - pa[1]) / h, bx = (db[0] - pb[0]) / h,
                     by = (db[1] - pb[1]) / h;
        // (ex, ey) is the gap still to close from a to b. The determinant belongs to the two
        // equations a' * ds - b' * dt = gap, with the slopes taken as difference quotients over h.
        const double ex = pb[0] - pa[0], ey = pb[1] - pa[1], det = bx * ay - ax * by;
        if (std::hypot(ex, ey) < 1e-9) {
          // Newton may wander off the stretches, so a meeting point counts only within both
          // ranges.
          if (a.from <= s && s <= a.to && b.from <= t && t <= b.to) found.push_back(pa);
          break;
        }
        // The curves run parallel here, and the division below would throw s and t far away.
        if (std::abs(det) < 1e-12) break;
        s += (bx * ey - by * ex) / det;
        t += (ax * ey - ay * ex) / det;
      }
    }
  }
  return found;
}
}

// Picks the method by the two kinds. Free curves are sorted out first, so the later branches meet
// lines and arcs alone. The distances are appended as they are found, neither sorted nor freed of
// duplicates.
void IntersectPieces(const PieceT& a, const PieceT& b, std::vector<double>& alongA) {
  std::vector<PlanT> places;
  if (a.kind == PieceT::Free && b.kind == PieceT::Free)
    places = CrossFreeCurves(a, b);
  else if (a.kind == PieceT::Free)
    places = CrossFree(a, b);
  else if (b.kind == PieceT::Free)
    places = CrossFree(b, a);
  else if (a.kind == PieceT::Line && b.kind == PieceT::Line)
    places = CrossLines(a, b);
  else if (a.kind == PieceT::Line)
    places = CrossLineCircle(a, b);
  else if (b.kind == PieceT::Line)
    places = CrossLineCircle(b, a);
  else
    places = CrossCircles(a, b);

  double onA, onB;
  // The formulas take lines as endless and circles as whole, so both pieces must confirm the place
  // within their own range. Dividing by perUnit turns metres into the curve's distance: start 100,
  // onA 6 and perUnit 1.2 give 105.
  for (const PlanT& p : places)
    if (a.Locate(p[0], p[1], onA) && b.Locate(p[0], p[1], onB)) alongA.push_back(a.start + onA / a.perUnit);
}

namespace {
// A line without a start point gets NaN coordinates, which the callers must test for before they
// trust a crossing.
PieceT Endless(const LineC& line, double offset) {  // moved to the right
  const double a = line.GetDirection();
  const Point3DC* p = line.GetFromPoint();
  const double x = p ? p->GetX() : NaN(), y = p ? p->GetY() : NaN();
  return {PieceT::Line, 0, -ENDLESS, ENDLESS, x + offset * std::sin(a), y - offset * std::cos(a), a};
}
// The sign of the radius is dropped. No segment is attached, so At and Locate must not be called
// on this piece; the crossing formulas need just its centre and radius.
PieceT Circle(const Point3DC& centre, double radius) {
  return {PieceT::Arc, 0, -ENDLESS, ENDLESS, centre.GetX(), centre.GetY(), 0, std::abs(radius)};
}

// Near a touch the formulas may give two places close together. Their middle then becomes the one
// solution and stands in both outputs. Without a solution both outputs are empty.
MAT::ResultT Answer(const std::vector<PlanT>& places, bool tangent, Point3DC& p1, Point3DC& p2) {
  p1.SetEmpty();
  p2.SetEmpty();
  if (places.empty()) return MAT::MAT_NoSolution;
  const PlanT &first = places.front(), &last = places.back();
  if (tangent) {
    p1 = p2 = Point3DC((first[0] + last[0]) / 2, (first[1] + last[1]) / 2);
    return MAT::MAT_OneSolution;
  }
  p1 = Point3DC(first[0], first[1]);
  p2 = Point3DC(last[0], last[1]);
  return MAT::MAT_TwoSolutions;
}
}

HRESULT IntersectLines(const LineC& a, double offsetA, const LineC& b, double offsetB, Point3DC& out) {
  out.SetEmpty();
  const auto places = CrossLines(Endless(a, offsetA), Endless(b, offsetB));
  if (places.empty() || !std::isfinite(places[0][0])) return -1;
  out = Point3DC(places[0][0], places[0][1]);
  return 0;
}
MAT::ResultT IntersectLineCircle(const LineC& line, double offset, const Point3DC& centre, double radius, Point3DC& p1,
                                 Point3DC& p2) {
  const PieceT straight = Endless(line, offset), circle = Circle(centre, radius);
  const double gap = std::abs(straight.GetDistanceFrom(circle.x, circle.y)) - circle.radius;
  // NaN makes the comparisons in CrossLineCircle false, and the line would pass for one that
  // touches.
  if (std::isnan(gap)) return Answer({}, false, p1, p2);
  return Answer(CrossLineCircle(straight, circle), std::abs(gap) <= JOINT, p1, p2);
}
MAT::ResultT IntersectCircles(const Point3DC& c1, double r1, const Point3DC& c2, double r2, Point3DC& p1,
                              Point3DC& p2) {
  const PieceT a = Circle(c1, r1), b = Circle(c2, r2);
  const double d = MAT::GetPlanDistance(c1, c2);
  if (std::isnan(d + r1 + r2)) return Answer({}, false, p1, p2);
  // Circles touch from outside at the sum of the radii or from inside at their difference: 5 and 3
  // touch at 8 or at 2. Equal circles about one centre pass this test too, but CrossCircles finds
  // no place and the answer stays "no solution".
  const bool tangent =
      std::abs(d - a.radius - b.radius) <= JOINT || std::abs(d - std::abs(a.radius - b.radius)) <= JOINT;
  return Answer(CrossCircles(a, b), tangent, p1, p2);
}
}
