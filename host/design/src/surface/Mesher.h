#pragma once
#include "design/Surface.h"
#include "geometry/Plane.h"
#include "surface/Mesh.h"

namespace QTN {
struct CancelledS {};

class MesherC {  // a surface over scattered points
 public:
  MesherC(const Calculation3D::MeshingParametersT&, const Calculation3D::FilterParametersT&,
          Calculation3D::ProgressStateC*);
  // Null: too few points, or all in a row. `keepAll`: none of them is noise. Throws CancelledS.
  std::shared_ptr<MeshC> Make(std::vector<PointT>, bool keepAll);

 private:
  using TrianglesT = std::vector<MeshC::CornersT>;
  void Report(double part);
  void DropOutliers();
  bool IsBody(const GMP::PlaneFitS&) const;
  bool HasSides(const GMP::PlaneFitS&) const;
  void ReduceNoise();
  TrianglesT CoverField(const std::vector<PointT>&) const;
  TrianglesT CoverBody();
  void JoinAtCorners(const TrianglesT& seen, TrianglesT&) const;  // seen: sorted
  void CloseGaps(TrianglesT&) const;
  bool IsCurtain(const PointT&, const PointT&, const PointT&) const;
  static bool IsBorderSliver(const PointT&, const PointT&, const PointT&);
  void DropLong(TrianglesT&, const std::vector<PointT>&) const;
  void Simplify();

  const Calculation3D::MeshingParametersT m_meshing;
  const Calculation3D::FilterParametersT m_filter;
  Calculation3D::ProgressStateC* m_progress;
  double m_reported = -1;
  std::vector<PointT> m_points;
  GMP::PlaneFitS m_plane;
  double m_spacing = 0, m_link = 0;  // mean distance between neighbours; longest one that still joins them
};
}
