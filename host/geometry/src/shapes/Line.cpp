/*
 * Keeps a straight between two end points and derives places, feet, crossings and heights from
 * them. Create decides which ends are acceptable, and both MapPoints and ReadData go through it,
 * so moved and stored lines meet the same conditions. A line whose ends differ in height alone is
 * allowed: its plan length counts as 0, and PlaceAt, FindFoot and AppendPieces treat that case
 * apart. Offsets are positive to the right of the way from start to end.
 */
#include "geometry/Line.h"

#include "persist/Bytes.h"
#include "shapes/Piece.h"

namespace GMP {
LineC::LineC() = default;
// The result of Create is dropped, so ends that coincide show up as an empty line.
LineC::LineC(const Point3DC& from, const Point3DC& to) { Create(from, to); }
GeometryBaseC::TypeT LineC::GetGeometryType() const { return GT_LineSegment; }
GeometryBaseC* LineC::CloneRaw() const { return new LineC(*this); }

HRESULT LineC::Create(const Point3DC& from, const Point3DC& to) {
  const bool isUpright = std::abs(from.GetZ() - to.GetZ()) > JOINT;  // false without heights
  if (SamePlace(from, to) && !isUpright) return SetEmpty(), -1;
  return SetEnds(from, to);
}
// The direction is in radians from +X towards +Y, and the line is level because the end takes the
// height of the start. The negated test refuses a NaN length along with zero and negative ones.
HRESULT LineC::Create(const Point3DC& from, double direction, double length) {
  if (!std::isfinite(direction) || !(length > 0)) return SetEmpty(), -1;
  Point3DC to(from.GetX() + length * std::cos(direction), from.GetY() + length * std::sin(direction), from.GetZ());
  to.SetSpatialReference(from.GetSpatialReference());
  return SetEnds(from, to);
}
double LineC::GetDirection() const { return GetStartDirection(); }

HRESULT LineC::GetHeightAtStation(double x, double& y, ExtensionT extension) const {
  y = NaN();
  // Counted in the line's own sense, so that "before" and "after" also hold for a line towards
  // smaller x: from 10 to 4, x = 12 gives -2, which is before the start.
  const double dx = m_to.GetX() - m_from.GetX(), distance = (x - m_from.GetX()) * std::copysign(1, dx);
  const bool before = extension == eExtendBoth || extension == eExtendBefore,
             after = extension == eExtendBoth || extension == eExtendAfter;
  if (IsEmpty() || dx == 0 || std::isnan(x) || (distance < -JOINT && !before) ||
      (distance > std::abs(dx) + JOINT && !after))
    return -1;
  y = m_from.GetY() + (x - m_from.GetX()) / dx * (m_to.GetY() - m_from.GetY());
  return 0;
}
HRESULT LineC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  Point3DC from, to;
  // A trial line takes the mapped ends first, so a refusal leaves this one as it was.
  LineC changed;
  if (!MapEnds(map, from, to) || changed.Create(from, to) != 0) return -1;
  return SetEnds(from, to);
}

double LineC::GetPlanLength() const {
  const double length = MAT::GetPlanDistance(m_from, m_to);
  return length > JOINT ? length : 0;  // upright
}
// Distances outside the line continue straight on. An upright line returns its start with a NaN
// direction, as it has none in plan.
SegmentC::PlaceT LineC::PlaceAt(double distance) const {
  const double dx = m_to.GetX() - m_from.GetX(), dy = m_to.GetY() - m_from.GetY(), length = GetPlanLength();
  if (length == 0) return {m_from.GetX(), m_from.GetY(), NaN()};
  return {m_from.GetX() + dx * distance / length, m_from.GetY() + dy * distance / length, std::atan2(dy, dx)};
}
// Projection and cross product with the direction. From (0, 0) to (3, 4), the point (4, 3) has
// along = 4.8 and offset = 1.4. Both are written even when the foot lies outside the range.
bool LineC::FindFoot(double x, double y, RangeT range, double& along, double& offset) const {
  const double dx = m_to.GetX() - m_from.GetX(), dy = m_to.GetY() - m_from.GetY(), length = GetPlanLength();
  if (length == 0) return false;
  along = ((x - m_from.GetX()) * dx + (y - m_from.GetY()) * dy) / length;
  offset = ((x - m_from.GetX()) * dy - (y - m_from.GetY()) * dx) / length;
  return range.from <= along && along <= range.to;
}
void LineC::AppendPieces(std::vector<PieceT>& pieces, double start, bool before, bool after) const {
  const double length = GetPlanLength();
  if (length == 0) return;
  // A closed end reaches JOINT further, so that a crossing right at the end isn't lost to
  // rounding.
  pieces.push_back({PieceT::Line, start, before ? -ENDLESS : -JOINT, after ? ENDLESS : length + JOINT, m_from.GetX(),
                    m_from.GetY(), PlaceAt(0).direction});
}
void LineC::AddTo(ExtentC& extent) const {
  extent.Add(m_from);
  extent.Add(m_to);
}
double LineC::GetDistance3D(const VertexC& v) const {
  const double dx = m_to.GetX() - m_from.GetX(), dy = m_to.GetY() - m_from.GetY(), dz = m_to.GetZ() - m_from.GetZ();
  const double px = v.GetX() - m_from.GetX(), py = v.GetY() - m_from.GetY(), pz = v.GetZ() - m_from.GetZ();
  // Clamping keeps the foot between the ends. A missing height on either side makes the result
  // NaN.
  const double t = std::clamp((px * dx + py * dy + pz * dz) / (dx * dx + dy * dy + dz * dz), 0.0, 1.0);
  return std::hypot(px - t * dx, py - t * dy, pz - t * dz);
}
int LineC::CountCrossings(double x, double y) const {
  return EdgeCrossesRay(m_from.GetX(), m_from.GetY(), m_to.GetX(), m_to.GetY(), x, y);
}
HRESULT LineC::Turn() { return std::swap(m_from, m_to), 0; }

void LineC::WriteData(ByteWriterC& out) const {
  out.Put(m_from);
  out.Put(m_to);
}
bool LineC::ReadData(ByteReaderC& in) {
  Point3DC from, to;
  if (!in.Get(static_cast<VertexC&>(from)) || !in.Get(static_cast<VertexC&>(to))) return false;
  // The reference isn't part of the stored data, so the ends take it from the line.
  from.SetSpatialReference(GetSpatialReference());
  to.SetSpatialReference(GetSpatialReference());
  return Create(from, to) == 0;
}
}
