// Vertical curve: slope(x) = start slope + (x - start x) / parameter
#include "persist/Bytes.h"
#include "shapes/Piece.h"

namespace GMP {
GeometryBaseC::TypeT Parabola2C::GetGeometryType() const { return GT_Parabola2; }
GeometryBaseC* Parabola2C::CloneRaw() const { return new Parabola2C(*this); }
void Parabola2C::SetEmpty() {
  SegmentC::SetEmpty();
  m_vertex.SetEmpty();
  m_parameter = m_startSlope = NaN();
}

// X is the station and Y the height. A curve needs some length in X and a finite parameter other
// than 0, as both are divisors below. On failure it becomes empty.
HRESULT Parabola2C::Create(const Point3DC& from, const Point3DC& to, double parameter) {
  const double dx = to.GetX() - from.GetX(), dy = to.GetY() - from.GetY();
  if (!(std::abs(dx) > 0) || !std::isfinite(parameter) || parameter == 0 || SetEnds(from, to) != 0)
    return SetEmpty(), -1;
  m_parameter = parameter;
  // The mean slope dy / dx is reached halfway, so the start lies half the whole change below it.
  // From (0, 0) to (100, 2) with parameter 1000 this gives 0.02 - 0.05 = -0.03, and the end slope
  // is 0.07.
  m_startSlope = dy / dx - dx / (2 * parameter);
  // Where the tangents at both ends meet, always halfway in X. In the example that is (50, -1.5).
  m_vertex = Point3DC(m_from.GetX() + dx / 2, m_from.GetY() + m_startSlope * dx / 2);
  return 0;
}
double Parabola2C::GetParameter() const { return m_parameter; }
double Parabola2C::GetStartSlope() const { return m_startSlope; }
double Parabola2C::GetEndSlope() const { return m_startSlope + (m_to.GetX() - m_from.GetX()) / m_parameter; }
const Point3DC& Parabola2C::GetVertexPoint() const { return m_vertex; }

HRESULT Parabola2C::GetHeightAtStation(double x, double& y, ExtensionT extension) const {
  // Counted from the start in the curve's own sense, so that "before" and "after" also hold when
  // it runs towards smaller X.
  const double distance = (x - m_from.GetX()) * (m_to.GetX() > m_from.GetX() ? 1 : -1);
  const bool before = extension == eExtendBoth || extension == eExtendBefore,
             after = extension == eExtendBoth || extension == eExtendAfter;
  y = NaN();
  if (IsEmpty() || std::isnan(x) || (distance < -JOINT && !before) || (distance > GetPlanLength() + JOINT && !after))
    return -1;
  y = PlaceAt(distance).y;
  return 0;
}
// Just the two ends are mapped. The curve is built anew between them with the same parameter, and
// a failure leaves this one unchanged.
HRESULT Parabola2C::MapPoints(const std::function<bool(Point3DC&)>& map) {
  Point3DC from, to;
  Parabola2C changed;
  changed.SetSpatialReference(GetSpatialReference());
  if (!MapEnds(map, from, to) || changed.Create(from, to, m_parameter) != 0) return -1;
  *this = changed;
  return 0;
}

// Length counts along X alone, not along the slope, and PlaceAt expects its distances in the same
// measure.
double Parabola2C::GetPlanLength() const { return std::abs(m_to.GetX() - m_from.GetX()); }
// Within the curve the height follows from the mean of the slopes at the start and at the place.
// Outside, the end tangent continues: in the example above, distance 120 gives 0.02 * 100 + 0.07 *
// 20 = 3.4.
SegmentC::PlaceT Parabola2C::PlaceAt(double distance) const {
  const double way = m_to.GetX() > m_from.GetX() ? 1 : -1, inside = std::clamp(distance, 0.0, GetPlanLength()),
               dx = way * inside;
  const double slope = m_startSlope + dx / m_parameter, beyond = way * (distance - inside);
  return {m_from.GetX() + dx + beyond, m_from.GetY() + (m_startSlope + slope) / 2 * dx + slope * beyond,
          way > 0 ? std::atan(slope) : std::numbers::pi + std::atan(slope)};
}
double Parabola2C::CountChords(double sagitta) const {
  // A chord of length l departs from the parabola by l * l / (8 * parameter), which is solved here
  // for l. Length 100, parameter 1000 and sagitta 0.0125 allow chords of 10, so there are 10 of
  // them. The sagitta must be above 0.
  return std::max(1.0, std::ceil(GetPlanLength() / std::sqrt(8 * sagitta * std::abs(m_parameter))));
}
// The parameter keeps its sign, because the curvature is the same in both senses. The two end
// slopes merely change places.
HRESULT Parabola2C::Turn() { return Create(m_to, m_from, m_parameter); }

void Parabola2C::WriteData(ByteWriterC& out) const {
  out.Put(m_from);
  out.Put(m_to);
  // Slopes and vertex are not stored; ReadData gets them back through Create.
  out.Put(m_parameter);
}
bool Parabola2C::ReadData(ByteReaderC& in) {
  Point3DC from, to;
  double parameter;
  if (!in.Get(static_cast<VertexC&>(from)) || !in.Get(static_cast<VertexC&>(to)) || !in.Get(parameter)) return false;
  from.SetSpatialReference(GetSpatialReference());
  to.SetSpatialReference(GetSpatialReference());
  return Create(from, to, parameter) == 0;
}
}
