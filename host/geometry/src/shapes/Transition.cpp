// Transition curves: the direction is the integral of the curvature, the place the integral of the direction.
// Clothoid: curvature linear in length. Bloss: k0 + (k1 - k0)(3t^2 - 2t^3), t = part of the length.
// Cubic parabola: y = x^3 / (6 R L) in the frame of its straight end; between two arcs the piece of it with these
// curvatures.
#include "persist/Bytes.h"
#include "shapes/Piece.h"

namespace GMP {
namespace {
// Gauss-Legendre with five nodes a panel (Abramowitz and Stegun, table 25.4)
template <class F>
void Integrate(double from, double to, int panels, F add) {
  constexpr double node[5] = {0, 0.5384693101056831, -0.5384693101056831, 0.9061798459386640, -0.9061798459386640};
  constexpr double weight[5] = {0.5688888888888889, 0.4786286704993665, 0.4786286704993665, 0.2369268850561891,
                                0.2369268850561891};
  const double half = (to - from) / panels / 2;
  for (int i = 0; i < panels; ++i)
    for (int k = 0; k < 5; ++k) add(from + half * (2 * i + 1 + node[k]), half * weight[k]);
}
int PanelsFor(double length, double turn) {
  return 1 + int(std::min(10000.0, std::max(std::abs(length) / 20, std::abs(turn) / 0.5)));
}

double Curvature(double radius) { return std::isnan(radius) ? 0 : 1 / radius; }
double CleanRadius(double radius) { return std::isfinite(radius) && radius != 0 ? std::abs(radius) : NaN(); }

struct CubicT {  // the piece of y = x^3 / (6c) that begins with the smaller of two curvatures
  double c, low;
  CubicT(double k0, double k1, double length) : c(length / std::abs(k1 - k0)), low(c * std::min(k0, k1)) {}
  double Angle(double x) const { return std::atan(x * x / (2 * c)); }
  double Find(double distance) const {  // x at that length from its flat end
    double x = low + distance;
    for (int round = 0; round < 30; ++round) {
      double length = 0;
      Integrate(low, x, PanelsFor(distance, Angle(x) - Angle(low)),
                [&](double at, double weight) { length += weight / std::cos(Angle(at)); });
      const double step = (length - distance) * std::cos(Angle(x));
      x -= step;
      if (std::abs(step) < 1e-11) break;
    }
    return x;
  }
};
}

GeometryBaseC::TypeT TransitionCurveC::GetGeometryType() const { return TypeT(m_law); }
GeometryBaseC* TransitionCurveC::CloneRaw() const { return new TransitionCurveC(*this); }
void TransitionCurveC::SetEmpty() {
  SegmentC::SetEmpty();
  m_tangentPoint.SetEmpty();
  m_radiusStart = m_radiusEnd = NaN();
  m_length = 0;
}

HRESULT TransitionCurveC::Create(const Point3DC& from, const Point3DC& to, double radiusStart, double radiusEnd,
                                 double length, bool clockwise, double tolerance, LawT law) {
  const double r0 = CleanRadius(radiusStart), r1 = CleanRadius(radiusEnd);
  if (!(length > 0) || !std::isfinite(length) || (std::isnan(r0) && std::isnan(r1)) || SetEnds(from, to) != 0)
    return SetEmpty(), -1;
  m_radiusStart = r0, m_radiusEnd = r1, m_length = length, m_clockwise = clockwise, m_tolerance = tolerance,
  m_law = law;
  constexpr double mostTurns = 10;  // no road winds up like a watch spring
  if (length * std::max(Curvature(r0), Curvature(r1)) > mostTurns * 2 * std::numbers::pi) return SetEmpty(), -1;

  const double step = length / LAST_NODE;
  for (int i = 0; i < LAST_NODE; ++i) m_nodes[i + 1] = Advance(m_nodes[i], i * step, (i + 1) * step);
  const PlaceT end = PlaceInFrame(length);
  const double chord = MAT::GetPlanDistance(m_from, m_to), own = std::hypot(end.x, end.y), sense = clockwise ? -1 : 1;
  if (!(std::abs(chord - own) <= tolerance) || chord == 0 || own == 0) return SetEmpty(), -1;
  m_scale = chord / own;
  m_direction = std::atan2(m_to.GetY() - m_from.GetY(), m_to.GetX() - m_from.GetX()) - sense * std::atan2(end.y, end.x);
  const double tangent = (end.x - end.y / std::tan(end.direction)) * m_scale;
  m_tangentPoint =
      std::abs(std::sin(end.direction)) < 1e-12
          ? Point3DC()
          : Point3DC(m_from.GetX() + tangent * std::cos(m_direction), m_from.GetY() + tangent * std::sin(m_direction));
  return 0;
}

TransitionCurveC::KindT TransitionCurveC::GetTransitionKind() const {
  if (std::isnan(m_radiusStart)) return TCK_Entry;
  if (std::isnan(m_radiusEnd)) return TCK_Exit;
  return m_radiusEnd <= m_radiusStart ? TCK_Narrowing : TCK_Widening;
}
double TransitionCurveC::GetStartRadius() const { return m_radiusStart; }
double TransitionCurveC::GetEndRadius() const { return m_radiusEnd; }
bool TransitionCurveC::IsClockwise() const { return m_clockwise; }
const Point3DC& TransitionCurveC::GetTangentPoint() const { return m_tangentPoint; }
HRESULT TransitionCurveC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  Point3DC from, to;
  TransitionCurveC changed;
  changed.SetSpatialReference(GetSpatialReference());
  if (!MapEnds(map, from, to) ||
      changed.Create(from, to, m_radiusStart, m_radiusEnd, m_length, m_clockwise, m_tolerance, m_law) != 0)
    return -1;
  *this = changed;
  return 0;
}

double TransitionCurveC::GetPlanLength() const { return m_length; }

double TransitionCurveC::GetTurnAt(double s) const {
  const double k0 = Curvature(m_radiusStart), k1 = Curvature(m_radiusEnd), t = s / m_length;
  if (m_law == TCL_Bloss) return k0 * s + (k1 - k0) * m_length * t * t * t * (1 - t / 2);
  return k0 * s + (k1 - k0) * s * t / 2;
}

SegmentC::PlaceT TransitionCurveC::Advance(const PlaceT& place, double from, double to) const {
  PlaceT p{place.x, place.y, GetTurnAt(to)};
  Integrate(from, to, PanelsFor(to - from, p.direction - GetTurnAt(from)), [&](double at, double weight) {
    const double turn = GetTurnAt(at);
    p.x += weight * std::cos(turn);
    p.y += weight * std::sin(turn);
  });
  return p;
}

SegmentC::PlaceT TransitionCurveC::PlaceInFrame(double s) const {
  const double k0 = Curvature(m_radiusStart), k1 = Curvature(m_radiusEnd), step = m_length / LAST_NODE;
  if (m_law != TCL_Cubic || k0 == k1) {
    const int node = std::clamp(int(s / step), 0, LAST_NODE - 1);
    return Advance(m_nodes[node], node * step, s);
  }
  const CubicT cubic(k0, k1, m_length);
  const double way = k1 > k0 ? 1 : -1;  // run through upwards or downwards
  const double start = way > 0 ? cubic.low : cubic.Find(m_length), x = cubic.Find(way > 0 ? s : m_length - s);
  const double first = cubic.Angle(start), dx = (x - start) * way,
               dy = (x * x * x - start * start * start) / (6 * cubic.c) * way;
  return {dx * std::cos(first) + dy * std::sin(first), (dy * std::cos(first) - dx * std::sin(first)) * way,
          std::abs(cubic.Angle(x) - first)};
}

SegmentC::PlaceT TransitionCurveC::PlaceAt(double distance) const {
  const double inside = std::clamp(distance, 0.0, m_length), beyond = distance - inside, sense = m_clockwise ? -1 : 1;
  PlaceT p = PlaceInFrame(inside);
  p.x += beyond * std::cos(p.direction);
  p.y += beyond * std::sin(p.direction);
  const double c = std::cos(m_direction) * m_scale, s = std::sin(m_direction) * m_scale;
  return {m_from.GetX() + c * p.x - s * sense * p.y, m_from.GetY() + s * p.x + c * sense * p.y,
          m_direction + sense * p.direction};
}

double TransitionCurveC::CountChords(double sagitta) const {
  const double sharpest = std::max(Curvature(m_radiusStart), Curvature(m_radiusEnd));
  return std::max(1.0, std::ceil(m_length / std::sqrt(8 * sagitta / sharpest)));
}
HRESULT TransitionCurveC::Turn() {
  return Create(m_to, m_from, m_radiusEnd, m_radiusStart, m_length, !m_clockwise, m_tolerance, m_law);
}

void TransitionCurveC::WriteData(ByteWriterC& out) const {
  out.Put(uint8_t(m_law));
  out.Put(uint8_t(m_clockwise));
  out.Put(m_from);
  out.Put(m_to);
  for (double v : {m_radiusStart, m_radiusEnd, m_length, m_tolerance}) out.Put(v);
}
bool TransitionCurveC::ReadData(ByteReaderC& in) {
  uint8_t law, clockwise;
  Point3DC from, to;
  double r0, r1, length, tolerance;
  if (!in.Get(law) || !in.Get(clockwise) || !in.Get(static_cast<VertexC&>(from)) || !in.Get(static_cast<VertexC&>(to)))
    return false;
  if (!in.Get(r0) || !in.Get(r1) || !in.Get(length) || !in.Get(tolerance)) return false;
  if (clockwise > 1 || (law != TCL_Clothoid && law != TCL_Cubic && law != TCL_Bloss)) return false;
  from.SetSpatialReference(GetSpatialReference());
  to.SetSpatialReference(GetSpatialReference());
  return Create(from, to, r0, r1, length, clockwise, tolerance, LawT(law)) == 0;
}
}
