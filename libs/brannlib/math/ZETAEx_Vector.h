#pragma once
#include "base/Std.h"
#include "geometry/Types.h"

namespace ZETAEx {
// Answers the former length. Up to 1e-10 the vector becomes the host's null direction.
double Normalize(ZETA::Vector3T&);
double Normalize(ZETA::Vector2T&);
// Completes one or two vectors to a right-angled basis. Answers the smallest length met on the way; up to 1e-10 there
// is none.
double ComputeOrthogonalComplement(std::vector<ZETA::Vector3T>&);
// From the world into the frame at origin: z towards zPoint, x = up x z.
ZETA::Matrix4C CreateTransformation(const ZETA::Vector3T& origin, const ZETA::Vector3T& zPoint,
                                    const ZETA::Vector3T& up);

// Nearest place of an outline; the distance is negative to its left.
struct PolylineProjection {
  double distance = 0, x = 0, y = 0;
};

// An outline of straights (radius 0) and arcs of at most half a circle, with the centre to the right for a positive
// radius.
template <class T>
class PolylineTempl {
 public:
  PolylineTempl(int n, const ZETA::Vector2T* vertices, const T* radii);
  PolylineProjection GetNearestPoint(const ZETA::Vector2T&) const;

 private:
  struct SegmentT {
    ZETA::Vector2T from, to, centre;
    double radius;
  };

  ZETA::Vector2T Direction(const SegmentT&, bool atEnd) const;
  std::vector<SegmentT> m_segments;
  std::vector<ZETA::Vector2T> m_single;
};
extern template class PolylineTempl<double>;

// Neighbours and one winding for the triangles of a mesh.
class MeshTopology {
 public:
  // Corners are numbers of the caller's. False: it is there already, or an edge would get a third triangle.
  bool AddTriangle(int, int, int);
  bool IsOriented() const;
  void ConformWindingOrder();  // each connected part as its first triangle
  // Neighbours by triangle: -1 none; the first one lies across the edge from corner 0 to 1.
  void GetTriangles(std::vector<std::array<int64_t, 3>>& corners,
                    std::vector<std::array<int64_t, 3>>& neighbours) const;

 private:
  using CornersT = std::array<int64_t, 3>;
  using EdgeT = std::pair<int64_t, int64_t>;
  int64_t Neighbour(size_t triangle, size_t slot) const;
  std::vector<CornersT> m_triangles;
  std::set<CornersT> m_keys;
  std::map<EdgeT, std::vector<size_t>> m_edges;
};
}
