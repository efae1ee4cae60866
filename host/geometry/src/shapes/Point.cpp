/*
 * Stores points whose missing coordinates are NaN, and builds lists, extents and grid conversions
 * on that convention. Because NaN marks what is missing, a point may have a plan without a height
 * or a height without a plan, and distances and extents need no separate flags for it. Methods
 * that return HRESULT give 0 for success and -1 for failure.
 */
#include "geometry/Types.h"
#include "persist/Bytes.h"

namespace GMP {
double NaN() { return std::numeric_limits<double>::quiet_NaN(); }
bool IsNAN(double v) { return std::isnan(v); }

VertexC::VertexC() : VertexC(NaN(), NaN()) {}
VertexC::VertexC(double x, double y, double z) : m_x(x), m_y(y), m_z(z) {}
double VertexC::GetX() const { return m_x; }
double VertexC::GetY() const { return m_y; }
double VertexC::GetZ() const { return m_z; }
void VertexC::SetX(double x) { m_x = x; }
void VertexC::SetY(double y) { m_y = y; }
void VertexC::SetZ(double z) { m_z = z; }
int VertexC::GetID() const { return m_id; }
void VertexC::SetID(int id) { m_id = id; }
// A point with a height alone is not empty, yet HasPlan refuses it; HasPlan also refuses infinite
// values.
bool VertexC::IsEmpty() const { return std::isnan(m_x) && std::isnan(m_y) && std::isnan(m_z); }
bool VertexC::HasPlan() const { return std::isfinite(m_x) && std::isfinite(m_y); }
void VertexC::SetEmpty() { *this = VertexC(); }

Point3DC::Point3DC(const VertexC& v) : VertexC(v) {}
GeometryBaseC::TypeT Point3DC::GetGeometryType() const { return GT_Point; }
GeometryBaseC* Point3DC::CloneRaw() const { return new Point3DC(*this); }
bool Point3DC::IsEmpty() const { return VertexC::IsEmpty(); }
// Resets the vertex part alone; what Point3DC holds beyond it stays as it was.
void Point3DC::SetEmpty() { VertexC::SetEmpty(); }

Point3DC ToPoint(const SDI::PositionC& position) {
  const int dimensions = position.GetNumOfDimensions();
  // One dimension means a height, two a plan, three both, so an odd number has a height. The first
  // ordinate goes to y and the second to x; ToPosition swaps them back.
  const bool hasPlan = dimensions >= 2, hasHeight = dimensions % 2 == 1;
  return {hasPlan ? position.GetOrd2() : NaN(), hasPlan ? position.GetOrd1() : NaN(),
          hasHeight ? position.GetOrd3() : NaN()};
}
SDI::PositionC ToPosition(const VertexC& point) {
  return SDI::PositionC::InGrid(point.GetY(), point.GetX(), point.GetZ());
}

HRESULT Point3DC::GetClosestDistance(const Point3DC& other, double& distance, DistanceModeT mode) const {
  distance = std::hypot(GetX() - other.GetX(), GetY() - other.GetY(), mode == e3D ? GetZ() - other.GetZ() : 0.0);
  // A missing coordinate comes through hypot as NaN; outside e3D the heights do not take part, so
  // they may be missing.
  return std::isnan(distance) ? -1 : 0;
}
HRESULT Point3DC::GetExtent(ExtentC& extent) const {
  extent = ExtentC();
  extent.Add(*this);
  return extent.IsEmpty() ? -1 : 0;
}
HRESULT Point3DC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  // map works on a copy, so a refusal leaves this point untouched.
  Point3DC changed(*this);
  if (!map(changed)) return -1;
  *this = changed;
  return 0;
}
void Point3DC::WriteData(ByteWriterC& out) const { out.Put(static_cast<const VertexC&>(*this)); }
bool Point3DC::ReadData(ByteReaderC& in) { return in.Get(static_cast<VertexC&>(*this)); }

Point3DCollectionC::Point3DCollectionC() = default;
Point3DCollectionC::~Point3DCollectionC() = default;
Point3DCollectionC::Point3DCollectionC(const Point3DCollectionC&) = default;
Point3DCollectionC& Point3DCollectionC::operator=(const Point3DCollectionC&) = default;
int Point3DCollectionC::GetPointCount() const { return int(m_points.size()); }
HRESULT Point3DCollectionC::GetPoint(int i, Point3DC& out) const {
  if (i < 0 || i >= GetPointCount()) return out.SetEmpty(), -1;
  out = m_points[i];
  return 0;
}
HRESULT Point3DCollectionC::AddPoints(int n, const Point3DC* points) {
  if (n < 0 || (n > 0 && !points)) return -1;
  m_points.insert(m_points.end(), points, points + n);
  return 0;
}
HRESULT Point3DCollectionC::RemovePoints(int i, int n) {
  // Compares n with what is left after i, as i + n could overflow.
  if (i < 0 || n < 0 || n > GetPointCount() - i) return -1;
  m_points.erase(m_points.begin() + i, m_points.begin() + i + n);
  return 0;
}
HRESULT Point3DCollectionC::Clear() { return m_points.clear(), 0; }

// A bound that is still NaN takes the first number it meets: fmin(NaN, 5) gives 5.
void ExtentC::Add(const VertexC& v) {  // fmin and fmax pass over what is NaN
  m_min = {std::fmin(m_min.GetX(), v.GetX()), std::fmin(m_min.GetY(), v.GetY()), std::fmin(m_min.GetZ(), v.GetZ())};
  m_max = {std::fmax(m_max.GetX(), v.GetX()), std::fmax(m_max.GetY(), v.GetY()), std::fmax(m_max.GetZ(), v.GetZ())};
}
void ExtentC::Add(const ExtentC& other) {
  Add(other.m_min);
  Add(other.m_max);
}
bool ExtentC::IsEmpty() const { return m_min.IsEmpty(); }
const VertexC& ExtentC::GetMin() const { return m_min; }
const VertexC& ExtentC::GetMax() const { return m_max; }
// Bounds count as inside. A comparison with NaN is false, so a missing coordinate lies outside,
// unless it is the height in mode 1.
bool ExtentC::Contains(const VertexC& v, int mode) const {
  const auto within = [](double low, double value, double high) { return low <= value && value <= high; };
  return within(m_min.GetX(), v.GetX(), m_max.GetX()) && within(m_min.GetY(), v.GetY(), m_max.GetY()) &&
         (mode == 1 || within(m_min.GetZ(), v.GetZ(), m_max.GetZ()));
}
}
