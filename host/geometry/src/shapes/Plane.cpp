/*
 * Three surfaces: a plane given by origin and unit normal, a single triangle, and a terrain made
 * of many triangles. The terrain keeps every distinct point once and lets its triangles refer to
 * points by index. Two helpers go with these lists: a hash table that finds an existing point, and
 * a grid of cells that narrows the search for the triangle under a place. The grid is built by the
 * first search that needs it, so changes to points or triangles must discard it, and changes to
 * coordinates must also renew the hash table.
 */
#include "geometry/Plane.h"

#include "geometry/Line.h"
#include "persist/Bytes.h"

namespace GMP {
GeometryBaseC::TypeT PlaneC::GetGeometryType() const { return GT_Plane; }
GeometryBaseC* PlaneC::CloneRaw() const { return new PlaneC(*this); }
bool PlaneC::IsEmpty() const { return m_origin.IsEmpty(); }
void PlaneC::SetEmpty() {
  m_origin.SetEmpty();
  m_normal = {};
}
HRESULT PlaneC::Create(const Point3DC& origin, const VectorC& normal) {
  // Normals of any length are accepted and scaled to 1, since the distances below rely on that.
  // Zero, NaN and infinite lengths leave the plane empty.
  const double length = std::hypot(normal.x, normal.y, normal.z);
  if (!origin.HasPlan() || !(length > 0) || std::isinf(length)) return SetEmpty(), -1;
  m_origin = origin;
  m_normal = {normal.x / length, normal.y / length, normal.z / length};
  SetSpatialReference(origin.GetSpatialReference());
  return 0;
}
HRESULT PlaneC::QueryNormal(VectorC& normal) const { return normal = m_normal, IsEmpty() ? -1 : 0; }
const Point3DC& PlaneC::GetOrigin() const { return m_origin; }
// Positive on the side the normal points to.
double PlaneC::GetSignedDistance(const VertexC& v) const {
  // Without this case a missing height would turn the product with 0 into NaN.
  const double upright =
      m_normal.z == 0 ? 0 : (v.GetZ() - m_origin.GetZ()) * m_normal.z;  // an upright plane needs no heights
  return (v.GetX() - m_origin.GetX()) * m_normal.x + (v.GetY() - m_origin.GetY()) * m_normal.y + upright;
}
HRESULT PlaneC::ProjectPointToPlane(const Point3DC& point, Point3DC& foot) const {
  const double distance = GetSignedDistance(point);
  if (IsEmpty() || std::isnan(distance)) return foot = Point3DC(), -1;
  // Going back along the unit normal by the signed distance lands on the plane from either side.
  foot = Point3DC(point.GetX() - distance * m_normal.x, point.GetY() - distance * m_normal.y,
                  point.GetZ() - distance * m_normal.z);
  foot.SetSpatialReference(GetSpatialReference());
  return 0;
}
HRESULT PlaneC::GetClosestDistance(const Point3DC& point, double& distance, DistanceModeT) const {
  distance = IsEmpty() ? NaN() : std::abs(GetSignedDistance(point));
  return std::isnan(distance) ? -1 : 0;
}
HRESULT PlaneC::Transform(const TransformationC& motion) {
  Point3DC origin;
  // The normal is a direction, so it turns with the motion but takes no shift.
  return IsEmpty() || motion.Transform(1, &m_origin, &origin) != 0 ? -1 : Create(origin, motion.Rotate(m_normal));
}
HRESULT PlaneC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  Point3DC origin = m_origin;
  // Just the origin is mapped and the normal stays. It goes in as a copy because Create writes the
  // member that it would otherwise be reading.
  return IsEmpty() || !map(origin) || !origin.HasPlan() ? -1 : Create(origin, VectorC(m_normal));
}
void PlaneC::WriteData(ByteWriterC& out) const {
  out.Put(m_origin);
  for (double v : {m_normal.x, m_normal.y, m_normal.z}) out.Put(v);
}
bool PlaneC::ReadData(ByteReaderC& in) {
  if (!in.Get(static_cast<VertexC&>(m_origin)) || !in.Get(m_normal.x) || !in.Get(m_normal.y) || !in.Get(m_normal.z))
    return false;
  m_origin.SetSpatialReference(GetSpatialReference());
  // The stored normal isn't scaled again, so it has to have length 1 already. NaN fails the
  // comparison as well.
  return m_origin.HasPlan() && std::abs(std::hypot(m_normal.x, m_normal.y, m_normal.z) - 1) < 1e-9;
}

TriangleC::TriangleC(const Point3DC& a, const Point3DC& b, const Point3DC& c) : m_points{a, b, c} {
  SetSpatialReference(a.GetSpatialReference());
}
GeometryBaseC::TypeT TriangleC::GetGeometryType() const { return GT_Triangle; }
GeometryBaseC* TriangleC::CloneRaw() const { return new TriangleC(*this); }
// One corner without a place in plan is enough to make the whole triangle empty.
bool TriangleC::IsEmpty() const {
  return !std::all_of(m_points.begin(), m_points.end(), [](const Point3DC& p) { return p.HasPlan(); });
}
void TriangleC::SetEmpty() {
  for (Point3DC& p : m_points) p.SetEmpty();
}
// An index outside the corners throws; a negative one becomes a huge size_t and throws too.
const Point3DC& TriangleC::GetPoint(int i) const { return m_points.at(size_t(i)); }
HRESULT TriangleC::GetExtent(ExtentC& extent) const {
  extent = ExtentC();
  for (const Point3DC& p : m_points) extent.Add(p);
  return IsEmpty() ? -1 : 0;
}
HRESULT TriangleC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  TriangleC changed(*this);
  // The map changes the corners of the copy while all_of goes over them, and the first refusal
  // ends the call with this triangle unchanged.
  if (IsEmpty() || !std::all_of(changed.m_points.begin(), changed.m_points.end(), map) || changed.IsEmpty()) return -1;
  *this = changed;
  return 0;
}

namespace {
// On which side of a -> b lies p in plan? Positive: left.
double Side(const VertexC& a, const VertexC& b, const VertexC& p) {
  return (b.GetX() - a.GetX()) * (p.GetY() - a.GetY()) - (b.GetY() - a.GetY()) * (p.GetX() - a.GetX());
}
// Accepts either sense of the corners, and places on an edge count as covered. A triangle without
// area in plan, such as an upright one, covers nothing, so callers may divide by its Side.
bool CoversPlan(const VertexC& a, const VertexC& b, const VertexC& c, const VertexC& p) {
  const double ab = Side(a, b, p), bc = Side(b, c, p), ca = Side(c, a, p);
  return Side(a, b, c) != 0 && ((ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0));
}
// Cross product of two edges; its length is twice the area of the triangle in space.
VectorC Normal(const VertexC& a, const VertexC& b, const VertexC& c) {
  const double ux = b.GetX() - a.GetX(), uy = b.GetY() - a.GetY(), uz = b.GetZ() - a.GetZ();
  const double vx = c.GetX() - a.GetX(), vy = c.GetY() - a.GetY(), vz = c.GetZ() - a.GetZ();
  return {uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx};
}
}

// In plan, a covered point has distance 0. In space, the distance to the plane counts if the foot
// lies inside the triangle. In the remaining cases the nearest of the three edges decides.
HRESULT TriangleC::GetClosestDistance(const Point3DC& point, double& distance, DistanceModeT mode) const {
  distance = NaN();
  if (IsEmpty() || !point.HasPlan()) return -1;
  const Point3DC &a = m_points[0], &b = m_points[1], &c = m_points[2];
  if (mode != e3D && CoversPlan(a, b, c, point)) return distance = 0, 0;
  if (mode == e3D) {
    const VectorC normal = Normal(a, b, c);
    const double length = std::hypot(normal.x, normal.y, normal.z);
    // A distance in space needs the heights of all three corners and of the point.
    if (std::isnan(length + point.GetZ())) return -1;
    const auto inside = [&](const VertexC& p, const VertexC& q) {  // of the prism that stands on the triangle
      // The point lies on the inner side of an edge if the triangle it forms with that edge has a
      // normal pointing the same way as the whole.
      const VectorC n = Normal(p, q, point);
      return n.x * normal.x + n.y * normal.y + n.z * normal.z >= 0;
    };
    if (length > 0 && inside(a, b) && inside(b, c) && inside(c, a)) {
      // The normal isn't scaled to 1, hence the division by its length.
      distance = std::abs((point.GetX() - a.GetX()) * normal.x + (point.GetY() - a.GetY()) * normal.y +
                          (point.GetZ() - a.GetZ()) * normal.z) /
                 length;
      return 0;
    }
  }
  for (int i = 0; i < 3; ++i) {
    double side;
    if (LineC(m_points[i], m_points[(i + 1) % 3]).GetClosestDistance(point, side, mode) == 0)
      distance = std::fmin(distance, side);
  }
  return std::isnan(distance) ? -1 : 0;
}
void TriangleC::WriteData(ByteWriterC& out) const {
  for (const Point3DC& p : m_points) out.Put(p);
}
bool TriangleC::ReadData(ByteReaderC& in) {
  for (Point3DC& p : m_points) {
    if (!in.Get(static_cast<VertexC&>(p))) return false;
    p.SetSpatialReference(GetSpatialReference());
  }
  return !IsEmpty();
}

GeometryBaseC::TypeT TerrainModelC::GetGeometryType() const { return GT_TerrainModel; }
GeometryBaseC* TerrainModelC::CloneRaw() const { return new TerrainModelC(*this); }
// Points alone don't count; a terrain without triangles is empty.
bool TerrainModelC::IsEmpty() const { return m_triangles.empty(); }
void TerrainModelC::SetEmpty() {
  m_points.clear();
  m_triangles.clear();
  m_places.clear();
  m_cells = {};
}

namespace {
// Takes in the same four values that AddPoint compares, so equal points get equal hashes.
size_t HashOf(const VertexC& v) {
  size_t hash = size_t(v.GetID());
  for (double d : {v.GetX(), v.GetY(), v.GetZ()}) hash = hash * 1000003 ^ std::hash<double>()(d);
  return hash;
}
}
// Returns the index of an equal point or appends a new one. Equality is exact and includes the ID,
// so points that differ by rounding or by ID stay apart.
uint32_t TerrainModelC::AddPoint(const VertexC& v) {
  const auto same = [&](const VertexC& o) {
    return o.GetX() == v.GetX() && o.GetY() == v.GetY() && o.GetZ() == v.GetZ() && o.GetID() == v.GetID();
  };
  // Different points may share a hash, so each candidate is compared in full.
  for (auto [it, end] = m_places.equal_range(HashOf(v)); it != end; ++it)
    if (same(m_points[it->second])) return it->second;
  m_places.emplace(HashOf(v), uint32_t(m_points.size()));
  m_points.push_back(v);
  return uint32_t(m_points.size() - 1);
}
void TerrainModelC::NotePlaces() {
  m_places.clear();
  for (uint32_t i = 0; i < m_points.size(); ++i) m_places.emplace(HashOf(m_points[i]), i);
}
HRESULT TerrainModelC::AddTriangle(const TriangleC& triangle) {
  const Point3DC &a = triangle.GetPoint(0), &b = triangle.GetPoint(1), &c = triangle.GetPoint(2);
  const VectorC normal = Normal(a, b, c);
  const double area = std::hypot(normal.x, normal.y, normal.z);
  // Refuses triangles without area and those with a missing height, whose area is NaN. Upright
  // ones pass, as they have area in space.
  if (!(area > 0) || std::isinf(area)) return -1;
  // The first triangle gives the terrain its spatial reference, unless one is set already.
  if (IsEmpty() && !GetSpatialReference()) SetSpatialReference(triangle.GetSpatialReference());
  m_triangles.push_back({AddPoint(a), AddPoint(b), AddPoint(c)});
  m_cells = {};
  return 0;
}
int TerrainModelC::GetTriangleCount() const { return int(m_triangles.size()); }
HRESULT TerrainModelC::GetTriangle(int i, TriangleC& out) const {
  if (i < 0 || i >= GetTriangleCount()) return out.SetEmpty(), -1;
  const CornersT& t = m_triangles[i];
  out = TriangleC(m_points[t[0]], m_points[t[1]], m_points[t[2]]);
  out.SetSpatialReference(GetSpatialReference());
  return 0;
}
HRESULT TerrainModelC::GetExtent(ExtentC& extent) const {
  extent = ExtentC();
  for (const VertexC& v : m_points) extent.Add(v);
  return IsEmpty() ? -1 : 0;
}

// About one triangle a cell; each cell lists, in their order, the triangles whose box touches it.
void TerrainModelC::BuildCells() const {
  ExtentC extent;
  GetExtent(extent);
  const VertexC &low = extent.GetMin(), &high = extent.GetMax();
  const double width = high.GetX() - low.GetX(), depth = high.GetY() - low.GetY();
  CellsT cells;
  cells.x = low.GetX(), cells.y = low.GetY();
  // The root of the mean box area per triangle, but at least 1/4096 of the longer side and at
  // least 1e-3. This limits the number of cells for long, narrow terrains. A box of 100 by 100
  // with 400 triangles gives cells of 5.
  cells.size = std::max({std::sqrt(width * depth / double(m_triangles.size())), std::max(width, depth) / 4096, 1e-3});
  // The additional column takes the points on the upper edge: 100 / 5 is index 20, so 21 columns
  // are needed.
  cells.columns = int(width / cells.size) + 1;
  cells.rows = int(depth / cells.size) + 1;
  const auto forCells = [&](const CornersT& t, auto&& visit) {
    ExtentC box;
    for (uint32_t i : t) box.Add(m_points[i]);
    const auto cell = [&](double from, double v) { return int((v - from) / cells.size); };
    for (int r = cell(cells.y, box.GetMin().GetY()); r <= cell(cells.y, box.GetMax().GetY()); ++r)
      for (int c = cell(cells.x, box.GetMin().GetX()); c <= cell(cells.x, box.GetMax().GetX()); ++c)
        visit(size_t(r) * cells.columns + c);
  };
  // First pass: counts go one place further on, so that their running sum gives the start of each
  // cell and, at the end, the total. Counts of 2, 0 and 3 become 0, 2, 2, 5.
  cells.starts.assign(size_t(cells.columns) * cells.rows + 1, 0);
  for (const CornersT& t : m_triangles) forCells(t, [&](size_t cell) { ++cells.starts[cell + 1]; });
  std::partial_sum(cells.starts.begin(), cells.starts.end(), cells.starts.begin());
  cells.triangles.resize(cells.starts.back());
  // Second pass: a copy of the starts moves on as the cells fill, while the original has to stay
  // as the index.
  std::vector<uint32_t> next(cells.starts.begin(), cells.starts.end() - 1);
  for (uint32_t i = 0; i < m_triangles.size(); ++i)
    forCells(m_triangles[i], [&](size_t cell) { cells.triangles[next[cell]++] = i; });
  m_cells = std::move(cells);
}
HRESULT TerrainModelC::FindTriangle(double easting, double northing, int& index) const {
  index = -1;
  if (IsEmpty()) return -1;
  // Empty starts mean that the grid was discarded or never built. This const call then fills it.
  if (m_cells.starts.empty()) BuildCells();
  // Rounding down matters just below the lower edge, where a plain conversion to int would yield
  // cell 0.
  const double column = std::floor((easting - m_cells.x) / m_cells.size),
               row = std::floor((northing - m_cells.y) / m_cells.size);
  // Tested while still floating point, so that NaN and far-off places are turned away before they
  // are converted to an index.
  if (!(column >= 0 && column < m_cells.columns && row >= 0 && row < m_cells.rows)) return -1;
  const size_t cell = size_t(row) * m_cells.columns + size_t(column);
  const VertexC place(easting, northing);
  // The cell lists its triangles in ascending order, so on a shared edge the one added first wins.
  for (uint32_t i = m_cells.starts[cell]; i < m_cells.starts[cell + 1]; ++i) {
    const CornersT& t = m_triangles[m_cells.triangles[i]];
    if (!CoversPlan(m_points[t[0]], m_points[t[1]], m_points[t[2]], place)) continue;
    index = int(m_cells.triangles[i]);
    return 0;
  }
  return -1;
}
HRESULT TerrainModelC::GetHeight(double easting, double northing, double& height) const {
  int index;
  height = NaN();
  if (FindTriangle(easting, northing, index) != 0) return -1;
  const CornersT& t = m_triangles[index];
  const VertexC &a = m_points[t[0]], &b = m_points[t[1]], &c = m_points[t[2]], place(easting, northing);
  const double whole = Side(a, b, c);
  // Weights the corners by the areas opposite them. With a (0, 0, 10), b (10, 0, 20), c (0, 10,
  // 30) and the place (5, 2), the whole is 100 and the parts are 50 and 20: 10 + 10 * 0.5 + 20 *
  // 0.2 = 19.
  height =
      a.GetZ() + (b.GetZ() - a.GetZ()) * Side(c, a, place) / whole + (c.GetZ() - a.GetZ()) * Side(a, b, place) / whole;
  return 0;
}
// Asks every triangle without using the grid, so the time grows with the size of the terrain.
HRESULT TerrainModelC::GetClosestDistance(const Point3DC& point, double& distance, DistanceModeT mode) const {
  distance = NaN();
  for (const CornersT& t : m_triangles) {
    double one;
    if (TriangleC(m_points[t[0]], m_points[t[1]], m_points[t[2]]).GetClosestDistance(point, one, mode) == 0)
      distance = std::fmin(distance, one);
  }
  return std::isnan(distance) ? -1 : 0;
}
HRESULT TerrainModelC::MapPoints(const std::function<bool(Point3DC&)>& map) {
  // The mapped points gather in a separate list, so a refusal changes nothing. Their number and
  // order stay the same, which keeps the triangles' indices valid.
  std::vector<VertexC> points;
  for (const VertexC& v : m_points) {
    Point3DC point(v);
    if (!map(point) || !point.HasPlan()) return -1;
    points.push_back(point);
  }
  m_points = std::move(points);
  // The hashes depend on the coordinates, and AddPoint would no longer recognise the moved points.
  NotePlaces();
  m_cells = {};
  return 0;
}
void TerrainModelC::WriteData(ByteWriterC& out) const {
  out.Put(uint32_t(m_points.size()));
  for (const VertexC& v : m_points) out.Put(v);
  out.Put(uint32_t(m_triangles.size()));
  // Triangles are stored as raw point indices, so the order of the points written above must match
  // that of m_points.
  for (const CornersT& t : m_triangles) out.PutBytes(t.data(), sizeof t);
}
bool TerrainModelC::ReadData(ByteReaderC& in) {
  uint32_t n;
  if (!in.GetCount(n, 3 * sizeof(double) + sizeof(int32_t))) return false;
  constexpr double farAway = 1e12;
  for (; n > 0; --n) {  // the lists grow with what really comes
    VertexC& v = m_points.emplace_back();
    // The negated comparison also refuses NaN, so each point needs a height here, and coordinates
    // must stay below a size the grid can work with.
    if (!in.Get(v) || !(std::abs(v.GetX()) + std::abs(v.GetY()) + std::abs(v.GetZ()) < farAway)) return false;
  }
  NotePlaces();
  if (!in.GetCount(n, sizeof(CornersT))) return false;
  for (; n > 0; --n) {
    CornersT& t = m_triangles.emplace_back();
    if (!in.GetBytes(t.data(), sizeof t)) return false;
    // Later code uses the corners as indices into m_points without checking, so a wrong one must
    // be refused here.
    if (std::any_of(t.begin(), t.end(), [&](uint32_t i) { return i >= m_points.size(); })) return false;
  }
  return true;
}
}
