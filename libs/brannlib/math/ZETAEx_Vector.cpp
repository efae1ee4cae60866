/*
 * Vector helpers, the signed distance from an outline, and the neighbourhood of triangles in a
 * mesh. The outline is cut into segments with their arc centres once, and each query then compares
 * all of them. The mesh files its triangles under their undirected edges, and neighbours, the test
 * of the winding and its repair all read that one map. Triangles are known by their index, so the
 * order in which they were added must stay.
 */
#include "brannlib/math/ZETAEx_Vector.h"

#include "brannlib/run/UTLEx_ThisApp.h"

namespace ZETAEx {
namespace {
using ZETA::Vector2T, ZETA::Vector3T;
constexpr double NO_LENGTH = 1e-10;
}

double Normalize(Vector3T& v) {
  const double length = Length(v);
  v = length > NO_LENGTH ? Vector3T{v.x / length, v.y / length, v.z / length} : ZETA::NULL_DIRECTION3;
  return length;
}
double Normalize(Vector2T& v) {
  const double length = Length(v);
  v = length > NO_LENGTH ? Vector2T{v.x / length, v.y / length} : ZETA::NULL_DIRECTION2;
  return length;
}

double ComputeOrthogonalComplement(std::vector<Vector3T>& basis) {
  if (basis.empty() || basis.size() > 2) return 0;
  const Vector3T first = basis[0];
  // Either choice has a zero dot product with the first vector. Taking the larger of x and y keeps
  // the new one from vanishing: (0,0,5) gives (0,5,0).
  if (basis.size() == 1)
    basis.push_back(std::abs(first.x) > std::abs(first.y) ? Vector3T{-first.z, 0, first.x}
                                                          : Vector3T{0, first.z, -first.y});
  double smallest = Normalize(basis[0]);
  const double along = Dot(basis[0], basis[1]);
  // Takes away the part along the first vector, which must have length 1 by now. Parallel vectors
  // leave next to nothing here, and the small length shows in the answer.
  basis[1] = basis[1] - along * basis[0];
  smallest = std::min(smallest, Normalize(basis[1]));
  basis.push_back(Cross(basis[0], basis[1]));
  // (2,0,0) and (3,4,0) have the lengths 2, then 4 after the subtraction, then 1 for the cross
  // product, so the answer is 1.
  return std::min(smallest, Normalize(basis[2]));
}

ZETA::Matrix4C CreateTransformation(const Vector3T& origin, const Vector3T& zPoint, const Vector3T& up) {
  Vector3T z = zPoint - origin;
  // The call inside the check also does the normalising, so it is more than a check.
  QTN_ASSERT(ZETAEx::Normalize(z) > 1e-6);
  Vector3T x = Cross(up, z);
  QTN_ASSERT(ZETAEx::Normalize(x) > 1e-6);
  ZETA::Matrix4C frame;
  // The axes are the rows, and the last column moves the origin to zero. The second axis needs no
  // normalising, as z and x are at right angles and of length 1.
  const std::array<Vector3T, 3> axes = {x, Cross(z, x), z};
  for (std::size_t row = 0; row < axes.size(); ++row) {
    const double values[] = {axes[row].x, axes[row].y, axes[row].z, -Dot(axes[row], origin)};
    std::copy(std::begin(values), std::end(values), frame.m[row]);
  }
  return frame;
}

// ---- PolylineTempl

template <class T>
PolylineTempl<T>::PolylineTempl(int n, const Vector2T* vertices, const T* radii) {
  if (n == 1) m_single.push_back(vertices[0]);
  for (int i = 0; i + 1 < n; ++i) {
    const Vector2T a = vertices[i], b = vertices[i + 1], d = b - a;
    const double length2 = Dot(d, d), radius = static_cast<double>(radii[i]);
    if (!QTN_ASSERT(length2 > 1e-12)) continue;
    // Height is the way from the middle of the chord to the centre, in chord lengths, because d is
    // not normalised. From (0,0) to (6,0) with radius 5 it is 4/6, which puts the centre at
    // (3,-4), right of the travel. A radius below half the chord puts it on the middle.
    const double side = radius > 0 ? 1 : -1,
                 height = std::sqrt(std::max(radius * radius - length2 / 4, 0.0)) / std::sqrt(length2);
    m_segments.push_back(
        {a, b, {(a.x + b.x) / 2 + side * height * d.y, (a.y + b.y) / 2 - side * height * d.x}, radius});
  }
}

// Of travel along the segment, at one of its ends.
template <class T>
Vector2T PolylineTempl<T>::Direction(const SegmentT& s, bool atEnd) const {
  if (s.radius == 0) return s.to - s.from;
  const Vector2T spoke = (atEnd ? s.to : s.from) - s.centre;
  // A positive radius runs clockwise about its centre. The length is not 1, as only signs of cross
  // products are taken from it.
  return s.radius > 0 ? Vector2T{spoke.y, -spoke.x} : Vector2T{-spoke.y, spoke.x};
}

template <class T>
PolylineProjection PolylineTempl<T>::GetNearestPoint(const Vector2T& p) const {
  if (!m_single.empty()) return {Length(p - m_single[0]), m_single[0].x, m_single[0].y};
  PolylineProjection best{std::numeric_limits<double>::infinity()};
  for (std::size_t i = 0; i < m_segments.size(); ++i) {
    const SegmentT& s = m_segments[i];
    const Vector2T w = p - s.from, d = s.to - s.from;
    int corner = 0;  // -1: the start is nearest, 1: the end
    Vector2T nearest{};
    bool left;
    if (s.radius == 0) {
      const double u = Dot(d, w) / Dot(d, d);
      corner = u <= 0 ? -1 : u >= 1 ? 1 : 0;
      nearest = {s.from.x + u * d.x, s.from.y + u * d.y};
      left = Cross(d, w) > 0;
    } else {
      const Vector2T spoke = p - s.centre, a = s.from - s.centre, b = s.to - s.centre;
      const double turn = s.radius > 0 ? -1 : 1, length = Length(spoke), radius = std::abs(s.radius);
      // Two signs are enough to tell whether the spoke lies between the ends, because no arc
      // exceeds half a circle.
      const bool within = turn * Cross(a, spoke) > 0 && turn * Cross(spoke, b) > 0;
      // From the centre itself every place of the arc is equally far, so an end stands in and the
      // division by length is avoided.
      if (length < NO_LENGTH || !within) corner = Length(p - s.to) <= Length(w) ? 1 : -1;
      if (corner == 0) nearest = {s.centre.x + spoke.x * radius / length, s.centre.y + spoke.y * radius / length};
      // With a positive radius the centre is on the right, so the left is outside the circle; with
      // a negative one it is inside.
      left = (s.radius > 0) == (length > radius);
    }
    if (corner != 0) {
      nearest = corner < 0 ? s.from : s.to;
      const bool closed = Length(m_segments.front().from - m_segments.back().to) < 1e-6;
      // Wraps around, so that on a closed outline the first and the last segment meet at a corner
      // like the others.
      const std::size_t count = m_segments.size(), other = (i + (corner < 0 ? count - 1 : 1)) % count;
      const bool isEnd = corner < 0 ? i == 0 : i + 1 == count;
      const Vector2T here = Direction(s, corner > 0), there = Direction(m_segments[other], corner < 0);
      // Incoming cross outgoing direction, positive for a turn to the left. East then north gives
      // 1, and a point nearest to that corner lies outside the turn, on the right. A free end has
      // no bend and is judged by its own direction.
      const double bend = isEnd && !closed ? 0 : corner < 0 ? Cross(there, here) : Cross(here, there);
      left = bend != 0 ? bend < 0 : Cross(here, p - nearest) > 0;  // outside a bend the corner itself is nearest
    }
    const double distance = Length(p - nearest);
    // On a tie the later segment wins. The test on distance keeps a point on the outline from
    // getting -0.
    if (distance <= std::abs(best.distance)) best = {left && distance > 0 ? -distance : distance, nearest.x, nearest.y};
  }
  return std::isinf(best.distance) ? PolylineProjection() : best;
}
// The bodies are in this file, so another T needs its own line here.
template class PolylineTempl<double>;

// ---- MeshTopology

namespace {
std::pair<int64_t, int64_t> EdgeOf(const std::array<int64_t, 3>& t, std::size_t slot) {
  // The references from minmax become values within this statement, while the temporaries still
  // live. Both directions share a key: 5 to 2 and 2 to 5 give (2,5).
  return std::minmax(int64_t(t[slot]), int64_t(t[(slot + 1) % 3]));
}
bool RunsAlong(const std::array<int64_t, 3>& t, int64_t from, int64_t to) {
  return (t[0] == from && t[1] == to) || (t[1] == from && t[2] == to) || (t[2] == from && t[0] == to);
}
}

bool MeshTopology::AddTriangle(int a, int b, int c) {
  const CornersT corners = {a, b, c};
  CornersT key = corners;
  // Puts the smallest corner first but keeps the winding: (7,2,5) becomes (2,5,7), and (7,5,2)
  // becomes (2,7,5), another key.
  std::rotate(key.begin(), std::min_element(key.begin(), key.end()), key.end());
  const bool known = m_keys.contains(key);
  bool full = a == b || b == c || c == a;
  for (std::size_t slot = 0; slot < 3; ++slot) {
    const auto edge = m_edges.find(EdgeOf(corners, slot));
    full = full || (edge != m_edges.end() && edge->second.size() > 1);
  }
  if (known || full) {
    UTLEx::ThisAppC::Log().Write(6, known ? "Triangle already exist!" : "Attempt to create nonmanifold mesh!");
    return false;
  }
  // Comes after all checks, so a refused triangle leaves no trace, and before the push_back, while
  // the size is still the new index.
  for (std::size_t slot = 0; slot < 3; ++slot) m_edges[EdgeOf(corners, slot)].push_back(m_triangles.size());
  m_triangles.push_back(corners);
  m_keys.insert(key);
  return true;
}

int64_t MeshTopology::Neighbour(std::size_t triangle, std::size_t slot) const {
  const auto& sharing = m_edges.at(EdgeOf(m_triangles[triangle], slot));
  // The comparison serves as the index: 1 if this triangle is listed first, else 0.
  return sharing.size() < 2 ? -1 : static_cast<int64_t>(sharing[sharing[0] == triangle]);
}

bool MeshTopology::IsOriented() const {
  return std::all_of(m_edges.begin(), m_edges.end(), [this](const auto& entry) {
    const auto& [edge, sharing] = entry;
    if (sharing.size() < 2) return true;
    const CornersT &a = m_triangles[sharing[0]], &b = m_triangles[sharing[1]];
    // Two triangles back to back on the same corners do not count as oriented, even when their
    // edges run in opposite directions.
    const bool sameCorners = std::is_permutation(a.begin(), a.end(), b.begin());
    return !sameCorners && RunsAlong(a, edge.first, edge.second) != RunsAlong(b, edge.first, edge.second);
  });
}

void MeshTopology::ConformWindingOrder() {
  std::vector<bool> visited(m_triangles.size());
  for (std::size_t start = 0; start < m_triangles.size(); ++start) {
    if (visited[start]) continue;
    visited[start] = true;
    for (std::deque<std::size_t> queue = {start}; !queue.empty(); queue.pop_front()) {
      const std::size_t now = queue.front();
      for (std::size_t slot = 0; slot < 3; ++slot) {
        const int64_t next = Neighbour(now, slot);
        if (next < 0 || visited[static_cast<std::size_t>(next)]) continue;
        CornersT& t = m_triangles[static_cast<std::size_t>(next)];
        // Neighbours of one winding run along their common edge in opposite directions, so one
        // that runs the same way is turned. Each is settled once: a one-sided surface keeps a
        // mismatch, which IsOriented reports.
        if (RunsAlong(t, m_triangles[now][slot], m_triangles[now][(slot + 1) % 3])) std::swap(t[0], t[1]);
        visited[static_cast<std::size_t>(next)] = true;
        queue.push_back(static_cast<std::size_t>(next));
      }
    }
  }
  // Turned triangles have other keys. With the old ones AddTriangle would compare against windings
  // that are gone.
  m_keys.clear();
  for (CornersT key : m_triangles) {
    std::rotate(key.begin(), std::min_element(key.begin(), key.end()), key.end());
    m_keys.insert(key);
  }
}

void MeshTopology::GetTriangles(std::vector<std::array<int64_t, 3>>& corners,
                                std::vector<std::array<int64_t, 3>>& neighbours) const {
  corners = m_triangles;
  neighbours.clear();
  for (std::size_t i = 0; i < m_triangles.size(); ++i)
    neighbours.push_back({Neighbour(i, 0), Neighbour(i, 1), Neighbour(i, 2)});
}
}
