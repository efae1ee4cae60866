#include "design/Surface.h"

#include "files/Dxf.h"
#include "surface/Mesher.h"
#include "surface/Stl.h"

namespace QTN {
// --- progress, points

Calculation3D::ProgressStateC::~ProgressStateC() = default;
void Calculation3D::ProgressStateC::OnProgress(double) {}
void Calculation3D::ProgressStateC::Cancel() { m_isCancelled = true; }
bool Calculation3D::ProgressStateC::IsCancelled() const { return m_isCancelled; }

void Calculation3D::PointCloud::SetPoints(const std::vector<Point3DT>& points) { m_points = points; }
size_t Calculation3D::PointCloud::GetPointCount() const { return m_points.size(); }
void Calculation3D::PointCloud::SetUseAllPoints(bool useAll) { m_usesAll = useAll; }

// --- surface

Calculation3D::Surface::Surface() = default;
Calculation3D::Surface::~Surface() = default;

ResultT Calculation3D::Surface::AddPointCloud(std::shared_ptr<PointCloud> cloud) {
  if (!cloud) return RC3_Failed;
  m_clouds.push_back(std::move(cloud));
  return RC3_Ok;
}

ResultT Calculation3D::Surface::SetTriangles(const std::vector<Point3DT>& vertices,
                                             const std::vector<uint32_t>& corners) {
  const bool isKnown = std::all_of(corners.begin(), corners.end(), [&](uint32_t i) { return i < vertices.size(); });
  if (!isKnown || corners.size() % 3 != 0) return RC3_BadIndex;
  std::vector<std::array<Point3DT, 3>> faces;
  for (size_t i = 0; i < corners.size(); i += 3)
    faces.push_back({vertices[corners[i]], vertices[corners[i + 1]], vertices[corners[i + 2]]});
  uint32_t errors = 0;
  m_mesh = MeshC::FromFaces(faces, errors);
  return RC3_Ok;
}
ResultT Calculation3D::Surface::GetNumberVertices(uint32_t& count) const {
  count = m_mesh ? uint32_t(m_mesh->GetVertices().size()) : 0;
  return RC3_Ok;
}
ResultT Calculation3D::Surface::GetNumberTriangles(uint32_t& count) const {
  count = m_mesh ? uint32_t(m_mesh->GetTriangles().size()) : 0;
  return RC3_Ok;
}
ResultT Calculation3D::Surface::GetTriangle(uint32_t i, std::array<Point3DT, 3>& out) const {
  if (!m_mesh) return RC3_NoMesh;
  if (i >= m_mesh->GetTriangles().size()) return RC3_BadIndex;
  out = {m_mesh->GetCorner(i, 0), m_mesh->GetCorner(i, 1), m_mesh->GetCorner(i, 2)};
  return RC3_Ok;
}
ResultT Calculation3D::Surface::GetNormal(uint32_t i, Point3DT& out) const {
  if (!m_mesh) return RC3_NoMesh;
  if (i >= m_mesh->GetTriangles().size()) return RC3_BadIndex;
  out = m_mesh->GetNormal(i);
  return RC3_Ok;
}
ResultT Calculation3D::Surface::GetOutline(std::vector<std::vector<Point3DT>>& out) const {
  if (!m_mesh) return RC3_NoMesh;
  out = m_mesh->GetOutline();
  return RC3_Ok;
}

// --- calculation

void Calculation3D::GetDefaults(FilterParametersT& filter) const {
  filter = {5, std::numeric_limits<double>::max(), 5, 10};
}
void Calculation3D::GetDefaults(MeshingParametersT& meshing) const {
  meshing = {0, 0, 1, 0, 1, 0.01f, 0.01f, 0, 100, false};
}
void Calculation3D::GetBestPointsPreset(MeshingParametersT& meshing) const { meshing.useBestPointsTolerance3D = true; }

ResultT Calculation3D::Keep(Surface& surface, std::shared_ptr<MeshC> mesh) {
  surface.m_mesh = std::move(mesh);
  m_last = surface.weak_from_this().lock();
  return RC3_Ok;
}

ResultT Calculation3D::Triangulate(Surface& surface, const MeshingParametersT& meshing, const FilterParametersT& filter,
                                   ProgressStateC* progress) {
  try {
    std::vector<Point3DT> points;
    bool keepAll = true;
    for (const auto& cloud : surface.m_clouds) {
      points.insert(points.end(), cloud->m_points.begin(), cloud->m_points.end());
      keepAll = keepAll && cloud->m_usesAll;
    }
    auto mesh = MesherC(meshing, filter, progress).Make(std::move(points), keepAll);
    return mesh ? Keep(surface, std::move(mesh)) : RC3_Failed;
  } catch (const CancelledS&) {
    return RC3_Cancelled;
  } catch (const std::bad_alloc&) {
    return RC3_OutOfMemory;
  }
}

ResultT Calculation3D::LoadSurface(FileKindT kind, const StringC& path, Surface& surface, uint32_t& errors,
                                   ProgressStateC* progress) {
  errors = 0;
  std::error_code error;
  if (!std::filesystem::is_regular_file(path.ToPath(), error)) return RC3_NotFound;
  try {
    DXF::ShapesS drawing;
    auto& faces = drawing.faces;
    const auto report = [&](double part) {
      if (progress) progress->OnProgress(part);
      return !progress || !progress->IsCancelled();
    };
    const bool isRead = kind == FK_Dxf   ? DXF::ReadShapes(path.ToPath(), drawing, report)
                        : kind == FK_Stl ? ReadStl(path.ToPath(), faces, report)
                                         : false;
    if (progress && progress->IsCancelled()) return RC3_Cancelled;
    return isRead ? Keep(surface, MeshC::FromFaces(faces, errors)) : RC3_BadFile;
  } catch (const std::bad_alloc&) {
    return RC3_OutOfMemory;
  }
}

bool ReadDxfPoints(const std::filesystem::path& path, bool corners, std::vector<ZETA::Vector3T>& points) {
  DXF::ShapesS drawing;
  if (!DXF::ReadShapes(path, drawing)) return false;
  points = std::move(drawing.points);
  if (!corners) return true;
  points.clear();
  const std::array<ZETA::Vector3T, 3>* former = nullptr;
  const auto isSame = [](const auto& a, const auto& b) { return a.x == b.x && a.y == b.y && a.z == b.z; };
  for (const auto& face : drawing.faces) {  // the second half of a face with four corners brings one new corner
    const bool isHalf = former && isSame(face[0], (*former)[0]) && isSame(face[1], (*former)[2]);
    points.insert(points.end(), face.begin() + (isHalf ? 2 : 0), face.end());
    former = &face;
  }
  return true;
}

ResultT Calculation3D::SaveSurface(FileKindT kind, const StringC& path, const Surface& surface) {
  if (kind != FK_Dxf) return RC3_BadFile;
  if (!surface.m_mesh) return RC3_NoMesh;
  std::vector<std::array<Point3DT, 3>> faces;
  for (uint32_t t = 0; t < surface.m_mesh->GetTriangles().size(); ++t) {
    faces.push_back(
        {surface.m_mesh->GetCorner(t, 0), surface.m_mesh->GetCorner(t, 1), surface.m_mesh->GetCorner(t, 2)});
  }
  return DXF::WriteFaces(path.ToPath(), faces) ? RC3_Ok : RC3_Failed;
}

ResultT Calculation3D::OptimizeForSearching(Surface& surface) {
  if (!surface.m_mesh) return RC3_NoMesh;
  surface.m_mesh->PrepareSearch();
  return RC3_Ok;
}

ResultT Calculation3D::ProjectPoint(const Surface& surface, const Point3DT& point, Point3DT& foot, uint32_t& triangle,
                                    Point3DT* normal) const {
  if (!surface.m_mesh || surface.m_mesh->GetTriangles().empty()) return RC3_NoMesh;
  if (!std::isfinite(point.x + point.y + point.z)) return RC3_Failed;
  triangle = UINT32_MAX;
  surface.m_mesh->FindNearest(point, foot, triangle);
  if (normal) *normal = surface.m_mesh->GetNormalAt(triangle, foot);
  return RC3_Ok;
}

ResultT Calculation3D::CutWithPlane(const Surface& surface, const Point3DT& a, const Point3DT& b, const Point3DT& c,
                                    std::vector<std::vector<Point3DT>>& chains) const {
  chains.clear();
  if (!surface.m_mesh) return RC3_NoMesh;
  Point3DT normal;
  double k = 0;
  if (!ZETA::PlaneThroughPoints(a, b, c, normal, k)) return RC3_Failed;
  chains = surface.m_mesh->Cut(a, normal);
  return RC3_Ok;
}
}

namespace SUR {
namespace {
const ABL::BusinessFactoryC<SurfaceBusinessC, 31> s_factory;
}
QTN::Calculation3D* SurfaceBusinessC::GetCalculation3D() { return &m_calculation; }
std::shared_ptr<QTN::Calculation3D::Surface> SurfaceBusinessC::GetSurfacePtr() const { return m_calculation.m_last; }
bool SurfaceBusinessC::GetMesherActivated() const { return true; }
}
