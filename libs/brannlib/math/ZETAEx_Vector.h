#pragma once
#include "base/Std.h"
#include "geometry/Types.h"

namespace ZETAEx {
// the former length; up to 1e-10 the host's null direction
double Normalize(ZETA::Vector3T&);
double Normalize(ZETA::Vector2T&);
// completes one or two vectors to a right-angled basis; smallest length met, up to 1e-10 means none
double ComputeOrthogonalComplement(std::vector<ZETA::Vector3T>&);
// from the world into that frame: z towards zPoint, x = up x z
ZETA::Matrix4C CreateTransformation(const ZETA::Vector3T& origin, const ZETA::Vector3T& zPoint,
                                    const ZETA::Vector3T& up);

struct PolylineProjection {
  double distance = 0, x = 0, y = 0;
};

// straights (radius 0) and arcs of at most half a circle, centre to the right for a positive radius; left
// negative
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

// neighbours and one winding for a mesh of the app's own
class MeshTopology {
 public:
  bool AddTriangle(int, int, int);  // false: it is there, or an edge would get a third triangle
  // each connected part as its first triangle
  bool IsOriented() const;
  void ConformWindingOrder();
  // -1: no neighbour; the first one lies across the edge from corner 0 to 1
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
