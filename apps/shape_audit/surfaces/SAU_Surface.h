#pragma once
#include "calculation/SAU_ReferenceI.h"
#include "design/Dtm.h"

namespace SAU {
class Triangle;

// A mesh of triangles to compare with, positive above it or outside of it.
class Mesh : public ReferenceI {
 public:
  using HostSurfaceT = QTN::Calculation3D::Surface;
  explicit Mesh(std::shared_ptr<HostSurfaceT> = {});  // null: none yet
  ~Mesh() override;
  static std::shared_ptr<Mesh> Create(const RCL::DtmC&);  // null: it has no triangles
  void Project(ProjectionData&, const Point&) const override;
  unsigned GetScalars() const override;
  std::function<void()> KeepMesh() override;
  uint32_t GetTriangleCount() const override;
  uint32_t GetPointCount() const override;
  const Mesh* GetMesh() const override { return this; }
  QTN::BoxS GetBox() const override;
  void WriteXml(IO::XmlStreamWriterC&) const override;
  bool HasSections() const override;
  std::shared_ptr<ReferenceI> GetSection(const Point& origin, const Point& normal, double size) const override;
  // As CutWithPlane answers them; the normal has unit length.
  std::vector<std::vector<Point>> Cut(const Point& origin, const Point& normal) const;
  const std::shared_ptr<HostSurfaceT>& GetSurface() const { return m_surface; }

  // ---- One of its triangles, which then stands for the whole

  bool SelectTriangle(uint32_t);
  void SelectTriangle(const std::vector<Point>& corners);  // none between them: it stays the whole
  void ClearSelectedTriangle();
  const Triangle* GetSelectedTriangle() const { return m_triangle.get(); }  // null: none

 protected:
  void Install(std::shared_ptr<HostSurfaceT>);
  std::shared_ptr<HostSurfaceT> m_surface;

 private:
  virtual void WriteSettings(IO::XmlStreamWriterC&) const {}  // those that made the mesh; one from a file has none
  std::unique_ptr<QTN::SurfaceProjectorC> m_projector;
  std::shared_ptr<const Triangle> m_triangle;
  QTN::BoxS m_box;
};

// A surface that is made of points, anew with other settings.
class Surface : public Mesh {
 public:
  explicit Surface(std::vector<Point>, std::vector<ODM::KeptPointC> = {});  // as many, or none
  PrepareResultT Prepare(const MeshSettings&, GUIEx::ProgressI*) override;
  void ClearMesh() override;  // the old one serves until a new one is whole
  bool IsMeshOld(const MeshSettings&) const override;
  bool FollowPoints() override;
  std::function<void()> KeepMesh() override;
  uint32_t GetPointCount() const override { return uint32_t(m_cloud.GetPointCount()); }
  const std::vector<Point>& GetPoints() const { return m_cloud.GetPoints(); }
  // The points lie around an axis, as on a pipe: where each is, x along it, y and z across.
  void SetPlacesAround(std::vector<Point>);
  void SetInRings(std::vector<bool> points) { m_inRings = std::move(points); }  // measured in rings around the axis
  bool IsInRing(size_t point) const { return point < m_inRings.size() && m_inRings[point]; }

 private:
  void WriteSettings(IO::XmlStreamWriterC&) const override;
  int GetMethod(const MeshSettings&) const;  // as far as there are not too many points for it
  VectorPointCloud m_cloud;
  std::vector<Point> m_placesAround;  // empty: a field or any body
  std::vector<bool> m_inRings;        // empty: none is
  MeshSettings m_settings;
  bool m_isWanted = true;  // a new mesh
};
}
