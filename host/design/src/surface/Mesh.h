#pragma once
#include "surface/BoxTree.h"

namespace QTN {
class MeshC {  // triangles that share their corners. Wound so that normals point up, of closed or round shapes outward
 public:
  using CornersT = std::array<uint32_t, 3>;
  using ChainsT = std::vector<std::vector<PointT>>;
  MeshC(std::vector<PointT> vertices, std::vector<CornersT> triangles);
  // Joins corners within 0.1 mm. Triangles without area are left out and counted.
  static std::shared_ptr<MeshC> FromFaces(const std::vector<std::array<PointT, 3>>&, uint32_t& errors);

  const std::vector<PointT>& GetVertices() const { return m_vertices; }
  const std::vector<CornersT>& GetTriangles() const { return m_triangles; }
  PointT GetCorner(uint32_t triangle, int i) const { return m_vertices[m_triangles[triangle][size_t(i)]]; }
  PointT GetNormal(uint32_t triangle) const;
  // Triangles that close its border for cuts alone: no point is compared with them. Not all can be.
  void SetCurtains(std::vector<bool>);
  std::vector<std::vector<uint32_t>> GetOutlineCorners() const;  // rings that touch no corner twice
  ChainsT GetOutline() const;                                    // their first point comes again at the end
  void PrepareSearch();
  // Begins with the triangle that is given, if there is such a one: that of a point nearby makes it quick.
  void FindNearest(const PointT&, PointT& foot, uint32_t& triangle) const;
  PointT GetNormalAt(uint32_t triangle,
                     const PointT& foot) const;  // mean of the triangles that meet there, by their angles
  // Chains run so that, seen along the plane's normal, the side of the mesh's normals is on their right.
  ChainsT Cut(const PointT& onPlane, const PointT& normal) const;

 private:
  // The squared distance of the triangle. One that is farther than `best` may answer HUGE_VAL without a foot.
  double GetFoot(uint32_t triangle, const PointT&, double best, PointT& foot) const;
  void Orient();
  std::span<const uint32_t> GetAround(uint32_t vertex) const;
  PointT GetSide(uint32_t triangle) const;  // its normal; of a sliver, that of the surface around it
  bool IsCurtain(uint32_t triangle) const { return !m_areCurtains.empty() && m_areCurtains[triangle]; }
  std::vector<PointT> m_vertices;
  std::vector<CornersT> m_triangles;
  std::vector<bool> m_areInBodies;           // triangles of closed parts
  std::vector<bool> m_areCurtains;           // empty: none
  std::vector<uint32_t> m_starts, m_around;  // triangles around vertex v: m_around from m_starts[v] to m_starts[v + 1]
  std::unique_ptr<BoxTreeC> m_search;
};
}
