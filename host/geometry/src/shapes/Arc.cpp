/*
 * Builds, measures, maps and stores circular arcs and full circles in plan. Each way of defining
 * one works out a centre and goes through Fix, which sets ends, centre, radius, start angle, sense
 * and central angle together. Angles run anticlockwise from the x axis in radians; the central
 * angle has no sign, as m_clockwise carries the sense. m_definition remembers the way chosen, so
 * MapPoints can rebuild the arc from the same kind of data once its points have moved.
 */
#include "persist/Bytes.h"
#include "shapes/Piece.h"

namespace GMP {
namespace {
constexpr double TURN = 2 * std::numbers::pi;
double AngleFrom(double centreX, double centreY, const VertexC& p) {
  return std::atan2(p.GetY() - centreY, p.GetX() - centreX);
}
}

GeometryBaseC::TypeT CircularArcC::GetGeometryType() const { return GT_CircularArc; }
GeometryBaseC* CircularArcC::CloneRaw() const { return new CircularArcC(*this); }
void CircularArcC::SetEmpty() {
  SegmentC::SetEmpty();
  m_centre.SetEmpty(), m_middle.SetEmpty();
  m_definition = AD_None;
}

// A failure empties the arc, so no half-built one stays behind. The radius is not compared with
// the ends here; callers pass values that belong together.
HRESULT CircularArcC::Fix(DefinitionT definition, const Point3DC& from, const Point3DC& to, double x, double y,
                          double radius, bool clockwise, bool circle) {
  if (!std::isfinite(x + y) || !(radius > 0) || !std::isfinite(radius)) return SetEmpty(), -1;
  const double start = AngleFrom(x, y, from), end = AngleFrom(x, y, to);
  if (SetEnds(from, to) != 0) return SetEmpty(), -1;
  // Callers set the centre's ID beforehand; the new point assigned below would replace it, so it
  // is carried across.
  const int id = m_centre.GetID();
  m_centre = Point3DC(x, y);
  m_centre.SetID(id);
  m_radius = radius, m_startAngle = start, m_clockwise = clockwise, m_definition = definition;
  // From 135 to 45 degrees this gives 90 clockwise and 270 the other way. Ends in one place would
  // give zero, so a full circle has to be asked for.
  m_centralAngle = circle ? TURN : PositiveAngle(clockwise ? start - end : end - start);
  return 0;
}

// Gives the minor arc: a clockwise one has its centre to the right of the chord, the other to the
// left. The sign of the radius is ignored.
HRESULT CircularArcC::Create(const Point3DC& from, const Point3DC& to, double radius, bool clockwise) {
  const double chord = MAT::GetPlanDistance(from, to);
  double r = std::abs(radius);
  // A radius up to 1e-4 short of half the chord counts as rounding and is raised to it, which
  // keeps the root below from going negative.
  if (!(chord > JOINT) || !(r > 0) || std::isinf(r) || r < chord / 2 - 1e-4) return SetEmpty(), -1;
  r = std::max(r, chord / 2);
  // From (0, 0) to (10, 0) with radius 13 the root is sqrt(8 * 18) = 12, so a clockwise arc has
  // its centre at (5, -12).
  const double height =
      std::sqrt((r - chord / 2) * (r + chord / 2)) * (clockwise ? 1 : -1);  // of the centre, to the right
  const double ux = (to.GetX() - from.GetX()) / chord, uy = (to.GetY() - from.GetY()) / chord;
  m_centre.SetID(0), m_middle.SetEmpty();
  return Fix(AD_Radius, from, to, std::midpoint(from.GetX(), to.GetX()) + height * uy,
             std::midpoint(from.GetY(), to.GetY()) - height * ux, r, clockwise);
}

HRESULT CircularArcC::Create(const Point3DC& from, const Point3DC& to, const Point3DC& centre, bool clockwise,
                             double tolerance) {
  const double first = MAT::GetPlanDistance(centre, from), last = MAT::GetPlanDistance(centre, to);
  if (!(std::abs(first - last) <= 2 * tolerance)) return SetEmpty(), -1;  // each end that near to the mean circle
  m_centre.SetID(centre.GetID()), m_middle.SetEmpty();
  // The radius is the mean of both distances, so 5.00 and 5.02 give 5.01. Ends in the same place
  // make a full circle.
  return Fix(AD_Centre, from, to, centre.GetX(), centre.GetY(), (first + last) / 2, clockwise, SamePlace(from, to));
}

HRESULT CircularArcC::Create(const Point3DC& from, const Point3DC& middle, const Point3DC& to) {
  const double ax = middle.GetX() - from.GetX(), ay = middle.GetY() - from.GetY();
  const double bx = to.GetX() - from.GetX(), by = to.GetY() - from.GetY();
  const double chord = std::hypot(bx, by),
               cross = ax * by - ay * bx;  // positive: the middle lies to the right of the chord
  // cross / chord is how far the middle lies off the chord; below a millionth of the chord the
  // points count as straight.
  if (!(chord > JOINT) || SamePlace(from, middle) || SamePlace(middle, to) ||
      !(std::abs(cross) / chord >= 1e-6 * chord))
    return SetEmpty(), -1;
  const double a2 = ax * ax + ay * ay, b2 = bx * bx + by * by;
  // For (0, 0), (5, 5), (10, 0): cross is -50, a2 is 50 and b2 is 100, so the centre is (5, 0) and
  // the arc clockwise.
  const double x = (a2 * by - b2 * ay) / (2 * cross),
               y = (b2 * ax - a2 * bx) / (2 * cross);  // centre as seen from the start
  const Point3DC between = middle;
  m_centre.SetID(0);
  const HRESULT result = Fix(AD_ThreePoints, from, to, from.GetX() + x, from.GetY() + y, std::hypot(x, y), cross < 0);
  if (result == 0) m_middle = between;
  return result;
}

// Two circles of this radius pass through both ends, and each offers two arcs. The one nearest to
// the middle point wins; on a tie the earlier one stays.
HRESULT CircularArcC::Create(const Point3DC& from, const Point3DC& middle, const Point3DC& to, double radius,
                             DefinitionT definition) {
  const Point3DC start = from, between = middle, end = to;
  if (!between.HasPlan() || (definition != AD_PointAndRadius && definition != AD_Fitted)) return SetEmpty(), -1;
  CircularArcC best;
  double nearest = ENDLESS;
  for (bool minorClockwise : {true, false}) {
    CircularArcC arc;
    if (arc.Create(start, end, radius, minorClockwise) != 0) return SetEmpty(), -1;
    for (bool clockwise : {minorClockwise, !minorClockwise}) {  // the minor arc, then the rest of its circle
      double distance;
      arc.Fix(definition, start, end, arc.m_centre.GetX(), arc.m_centre.GetY(), arc.m_radius, clockwise);
      if (arc.GetClosestDistance(between, distance) == 0 && distance < nearest) best = arc, nearest = distance;
    }
  }
  best.m_middle = between;
  *this = best;
  return 0;
}

HRESULT CircularArcC::CreateCircle(const Point3DC& centre, double radius, bool clockwise) {
  const double r = std::abs(radius);
  Point3DC start(centre.GetX(), centre.GetY() + r, centre.GetZ());
  start.SetSpatialReference(centre.GetSpatialReference());
  m_centre.SetID(centre.GetID()), m_middle.SetEmpty();
  return Fix(AD_Centre, start, start, centre.GetX(), centre.GetY(), r, clockwise, true);
}

// The sign tells the sense: positive for clockwise, negative otherwise.
double CircularArcC::GetRadius() const { return IsEmpty() ? NaN() : m_clockwise ? m_radius : -m_radius; }
const Point3DC& CircularArcC::GetCentrePoint() const { return m_centre; }
bool CircularArcC::IsClockwise() const { return m_clockwise; }
double CircularArcC::GetCentralAngle() const { return IsEmpty() ? NaN() : m_centralAngle; }
CircularArcC::DefinitionT CircularArcC::GetDefinition() const { return m_definition; }
// Relies on the order of the enum: AD_ThreePoints and the values after it keep a middle point.
const Point3DC* CircularArcC::GetMiddlePoint() const { return m_definition >= AD_ThreePoints ? &m_middle : nullptr; }

HRESULT CircularArcC::GetHeightAtStation(double x, double& y, ExtensionT extension) const {
  y = NaN();
  if (IsEmpty() || !(std::abs(x - m_centre.GetX()) <= m_radius)) return -1;
  const double dx = x - m_centre.GetX(), half = std::sqrt((m_radius - dx) * (m_radius + dx));
  const bool before = extension == eExtendBoth || extension == eExtendBefore,
             after = extension == eExtendBoth || extension == eExtendAfter;
  const RangeT range{before ? -ENDLESS : -JOINT, after ? ENDLESS : GetPlanLength() + JOINT};
  const double crest =
      m_clockwise == (m_to.GetX() >= m_from.GetX()) ? 1 : -1;  // a profile runs over the top or through the bottom
  // A station can meet the circle twice: with centre (0, 0) and radius 5, x = 3 gives 4 and -4.
  // The second side is tried when the first is not on the arc.
  for (double side : {crest, -crest}) {
    double along, offset;
    if (!FindFoot(x, m_centre.GetY() + side * half, range, along, offset)) continue;
    y = m_centre.GetY() + side * half;
    return 0;
  }
  return -1;
}

// Builds the result apart, so a failed map leaves this arc as it was. An arc defined by radius
// keeps that radius.
HRESULT CircularArcC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  Point3DC from, to, third = m_definition == AD_Centre ? m_centre : m_middle;
  CircularArcC changed;
  changed.SetSpatialReference(GetSpatialReference());
  if (!MapEnds(map, from, to)) return -1;
  if (m_definition != AD_Radius && !map(third)) return -1;
  HRESULT result = -1;
  switch (m_definition) {
    case AD_Centre: {  // its ends fit their centre as well as before
      constexpr double rounding = 1e-3;
      const double misfit = std::abs(MAT::GetPlanDistance(m_centre, m_from) - MAT::GetPlanDistance(m_centre, m_to)) / 2;
      result = changed.Create(from, to, third, m_clockwise, misfit + rounding);
      break;
    }
    case AD_Radius:
      result = changed.Create(from, to, m_radius, m_clockwise);
      break;
    case AD_ThreePoints:
      result = changed.Create(from, third, to);
      break;
    default:
      result = changed.Create(from, third, to, m_radius, m_definition);
  }
  if (result == 0) *this = changed;
  return result;
}

double CircularArcC::GetPlanLength() const { return m_radius * m_centralAngle; }
// Distances below zero or past the end go on round the circle. The direction is the tangent, a
// quarter turn from the radius.
SegmentC::PlaceT CircularArcC::PlaceAt(double distance) const {
  const double sense = m_clockwise ? -1 : 1, angle = m_startAngle + sense * distance / m_radius;
  return {m_centre.GetX() + m_radius * std::cos(angle), m_centre.GetY() + m_radius * std::sin(angle),
          angle + sense * std::numbers::pi / 2};
}
bool CircularArcC::FindFoot(double x, double y, RangeT range, double& along, double& offset) const {
  const double dx = x - m_centre.GetX(), dy = y - m_centre.GetY();
  // Positive to the right of travel, which is inside the circle when clockwise.
  offset = (m_radius - std::hypot(dx, dy)) * (m_clockwise ? 1 : -1);
  if (dx == 0 && dy == 0) return along = 0, range.from <= 0;  // every place is a foot of the centre
  const double angle = std::atan2(dy, dx), length = GetPlanLength(), around = TURN * m_radius;
  along = m_radius * PositiveAngle(m_clockwise ? m_startAngle - angle : angle - m_startAngle);
  // On a circle 10 round with an arc 2 long, a raw 9 becomes -1, so a point just before the start
  // stays within the JOINT slack.
  if (along > length && around - along < along - length)
    along -= around;  // the shorter way round lies before the start
  return range.from <= along && along <= range.to;
}
void CircularArcC::AppendPieces(std::vector<PieceT>& pieces, double start, bool before, bool after) const {
  PieceT arc{PieceT::Arc,
             start,
             before ? -ENDLESS : -JOINT,
             after ? ENDLESS : GetPlanLength() + JOINT,
             m_centre.GetX(),
             m_centre.GetY(),
             0,
             m_radius};
  arc.segment = this;
  pieces.push_back(arc);
}
double CircularArcC::CountChords(double sagitta) const {
  // The cap of 0.5 limits a step to half a turn, so a full circle gets at least two chords. The
  // 1e-9 below keeps rounding from adding one.
  const double step =
      4 * std::asin(std::sqrt(std::min(sagitta / (2 * m_radius), 0.5)));  // sagitta = 2 r sin^2(step / 4)
  return std::max(1.0, std::ceil(m_centralAngle / step - 1e-9));
}
// The area between arc and chord, negative for clockwise; an anticlockwise half circle of radius 2
// gives 2 pi.
double CircularArcC::GetAreaBesideChord() const {
  return m_radius * m_radius / 2 * (m_centralAngle - std::sin(m_centralAngle)) * (m_clockwise ? -1 : 1);
}
HRESULT CircularArcC::Turn() {
  // Has to come before the swap, while m_to is still the old end. The central angle is the same
  // both ways.
  m_startAngle = AngleFrom(m_centre.GetX(), m_centre.GetY(), m_to);
  std::swap(m_from, m_to);
  m_clockwise = !m_clockwise;
  return 0;
}

// ReadData takes the fields in this same order. The start angle is not stored, as Fix derives it
// from the centre and the first end.
void CircularArcC::WriteData(ByteWriterC& out) const {
  out.Put(uint8_t(m_definition));
  out.Put(uint8_t(m_clockwise));
  out.Put(m_from);
  out.Put(m_to);
  out.Put(m_radius);
  out.Put(m_centre);
  out.Put(m_middle);
  out.Put(m_centralAngle);
}
bool CircularArcC::ReadData(ByteReaderC& in) {
  uint8_t definition, clockwise;
  Point3DC from, to, centre, middle;
  double radius, centralAngle;
  if (!in.Get(definition) || !in.Get(clockwise) || !in.Get(static_cast<VertexC&>(from)) ||
      !in.Get(static_cast<VertexC&>(to)) || !in.Get(radius))
    return false;
  if (!in.Get(static_cast<VertexC&>(centre)) || !in.Get(static_cast<VertexC&>(middle)) || !in.Get(centralAngle))
    return false;
  if (definition > AD_Fitted || clockwise > 1 || !(centralAngle >= 0 && centralAngle <= TURN)) return false;
  from.SetSpatialReference(GetSpatialReference());
  to.SetSpatialReference(GetSpatialReference());
  if (Fix(DefinitionT(definition), from, to, centre.GetX(), centre.GetY(), radius, clockwise) != 0) return false;
  m_centre.SetID(centre.GetID());
  m_middle = middle;
  m_centralAngle = centralAngle;  // tells a full circle from none
  return true;
}
}
