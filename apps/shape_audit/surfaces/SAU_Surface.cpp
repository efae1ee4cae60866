#include "surfaces/SAU_Surface.h"

#include "SAU_Texts.h"
#include "calculation/SAU_CalculationCommand.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "points/SAU_PointCloud.h"
#include "primitives/SAU_Planes.h"
#include "surfaces/SAU_Profiles.h"
#include "surfaces/SAU_RolledPoints.h"

namespace SAU {
// --- mesh

Mesh::Mesh(std::shared_ptr<HostSurfaceT> surface) {
  if (surface) Install(std::move(surface));
}
Mesh::~Mesh() = default;

std::shared_ptr<Mesh> Mesh::Create(const RCL::DtmC& terrain) {
  std::vector<Point> corners;
  GMP::TriangleC triangle({}, {}, {});
  for (int i = 0; i < terrain.GetTriangleCount(); ++i) {
    if (!terrain.GetTriangle(i, triangle)) continue;
    for (int corner = 0; corner < 3; ++corner) corners.push_back(ToPoint(triangle.GetPoint(corner)));
  }
  std::vector<uint32_t> indices(corners.size());
  std::iota(indices.begin(), indices.end(), 0);
  auto surface = std::make_shared<HostSurfaceT>();
  if (corners.empty() || !QTN::isSuccess(surface->SetTriangles(corners, indices))) return nullptr;
  return std::make_shared<Mesh>(std::move(surface));
}

void Mesh::Install(std::shared_ptr<HostSurfaceT> surface) {
  m_surface = std::move(surface);
  m_projector = m_surface ? std::make_unique<QTN::SurfaceProjectorC>(m_surface) : nullptr;
  m_box = {};
  std::array<Point, 3> corners;
  for (uint32_t i = 0; i < GetTriangleCount(); ++i) {
    m_surface->GetTriangle(i, corners);
    for (const Point& corner : corners) m_box.Add(corner);
  }
}
std::function<void()> Mesh::KeepMesh() {
  return [this, surface = m_surface, triangle = m_triangle] {
    if (m_surface != surface) Install(surface);
    m_triangle = triangle;
  };
}
uint32_t Mesh::GetTriangleCount() const {
  uint32_t count = 0;
  if (m_surface) m_surface->GetNumberTriangles(count);
  return count;
}
uint32_t Mesh::GetPointCount() const {
  uint32_t count = 0;
  if (m_surface) m_surface->GetNumberVertices(count);
  return count;
}
QTN::BoxS Mesh::GetBox() const { return m_box; }

void Mesh::Project(ProjectionData& data, const Point& point) const {
  if (m_triangle) return m_triangle->Project(data, point);
  if (m_projector) m_projector->Project(data, point);
}
unsigned Mesh::GetScalars() const { return m_triangle ? m_triangle->GetScalars() : SCALARS_Projection; }

bool Mesh::SelectTriangle(uint32_t index) {
  std::array<Point, 3> corners;
  ClearSelectedTriangle();
  if (!m_surface || !QTN::isSuccess(m_surface->GetTriangle(index, corners))) return false;
  auto triangle = std::make_shared<Triangle>();
  for (const Point& corner : corners) triangle->AddPoint(corner, {});
  if (!triangle->Compute()) return false;
  m_triangle = std::move(triangle);
  return true;
}
void Mesh::SelectTriangle(const std::vector<Point>& corners) {
  ClearSelectedTriangle();
  std::array<Point, 3> triangle;
  const auto isCorner = [&](const Point& point) {
    return std::ranges::any_of(corners, [&](const Point& corner) { return IsSame(corner, point); });
  };
  for (uint32_t i = 0; corners.size() == triangle.size() && i < GetTriangleCount(); ++i) {
    m_surface->GetTriangle(i, triangle);
    if (std::ranges::all_of(triangle, isCorner)) return static_cast<void>(SelectTriangle(i));
  }
}
void Mesh::ClearSelectedTriangle() { m_triangle.reset(); }

void Mesh::WriteXml(IO::XmlStreamWriterC& writer) const {
  if (m_triangle) return m_triangle->WriteXml(writer);
  writer.StartElement("Surface");
  WriteSettings(writer);
  writer.StartElement("MeshInfo")
      .WriteAttribute("vertices", Mesh::GetPointCount())
      .WriteAttribute("triangles", GetTriangleCount())
      .EndElement();
  writer.EndElement();
}

bool Mesh::HasSections() const { return true; }
std::vector<std::vector<Point>> Mesh::Cut(const Point& origin, const Point& normal) const {
  const Point side = std::abs(normal.z) < 0.9 ? Point{0, 0, 1} : Point{0, 1, 0};
  const Point x = Cross(side, normal), y = Cross(normal, x);  // x times y looks along the normal
  std::vector<std::vector<Point>> chains;
  if (m_surface &&
      !QTN::isSuccess(QTN::Calculation3D().CutWithPlane(*m_surface, origin, origin + x, origin + y, chains)))
    chains.clear();
  return chains;
}
std::shared_ptr<ReferenceI> Mesh::GetSection(const Point& origin, const Point& normal, double size) const {
  const auto section = Profiles::Create(Cut(origin, normal), normal, origin, size);
  if (section) section->SetCutSurface(m_surface);
  return section;
}

// --- surface

Surface::Surface(std::vector<Point> points, std::vector<ODM::KeptPointC> sources)
    : m_cloud(std::move(points), std::move(sources)) {}

void Surface::SetPlacesAround(std::vector<Point> places) {
  if (QTN_ASSERT(places.size() == GetPointCount())) m_placesAround = std::move(places);
}
void Surface::ClearMesh() { m_isWanted = true; }
bool Surface::IsMeshOld(const MeshSettings& settings) const { return GetTriangleCount() > 0 && settings != m_settings; }
std::function<void()> Surface::KeepMesh() {
  return [this, putBack = Mesh::KeepMesh(), settings = m_settings, isWanted = m_isWanted] {
    putBack();
    m_settings = settings, m_isWanted = isWanted;
  };
}

// A chosen triangle stays chosen, as long as there is one between its corners.
bool Surface::FollowPoints() {
  if (!m_cloud.HasJobPoints()) return false;
  VectorPointCloud former = m_cloud;
  std::set<uint32_t> counted;
  if (!m_cloud.FollowPoints(counted, {})) return false;
  if (GetTriangleCount() == 0) return true;
  std::vector<Point> corners;
  const Triangle* const triangle = GetSelectedTriangle();
  for (size_t i = 0; triangle && i < former.GetPointCount(); ++i) {
    const auto isIt = [&](size_t corner) { return IsSame(former.GetPoints()[i], triangle->GetCorner(corner)); };
    auto source = former.GetSource(i);
    if (const auto now = isIt(0) || isIt(1) || isIt(2) ? FindPlace(source) : std::nullopt) corners.push_back(*now);
  }
  const GUI::BusyC busy;
  const bool wasWanted = std::exchange(m_isWanted, true);
  if (Prepare(m_settings, nullptr) == PR_Ready) return SelectTriangle(corners), true;
  m_cloud = std::move(former);
  m_isWanted = wasWanted;
  return false;
}

int Surface::GetMethod(const MeshSettings& settings) const {
  const bool areTooMany =
      settings.MeshMethod == MeshSettings::AllOrBest && GetPointCount() > MeshSettings::MOST_FOR_ALL;
  return areTooMany ? int(MeshSettings::BestPoints) : settings.MeshMethod;
}

PrepareResultT Surface::Prepare(const MeshSettings& settings, GUIEx::ProgressI* progress) {
  constexpr int notAllPoints = 8029;
  if (!m_isWanted && GetTriangleCount() > 0) return PR_Ready;
  if (GetPointCount() < 3) return PR_TooFewPoints;
  const int method = GetMethod(settings);
  if (progress && method != settings.MeshMethod)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Info, notAllPoints, Text(M_SAU_MESH_STRATEGY_LIMIT));

  QTN::Calculation3D calculation;
  QTN::Calculation3D::FilterParametersT filter;
  calculation.GetDefaults(filter);
  filter.thresholdClusterFactor = GetPointCount() / 10;
  filter.fallbackDistanceOutlier = std::numeric_limits<double>::max();
  constexpr double slanting = 1.1;  // ways from ring to ring are longer than these are apart
  filter.minDistance = settings.FilterMinDistanceBetweenPoints * (m_placesAround.empty() ? 1 : slanting);
  QTN::Calculation3D::MeshingParametersT meshing;
  calculation.GetDefaults(meshing);
  meshing.numberOfPointsToUseAll = method == MeshSettings::AllOrBest ? MeshSettings::MOST_FOR_ALL : 10;
  if (method != MeshSettings::AllPoints) calculation.GetBestPointsPreset(meshing);
  const bool isFlat = m_placesAround.empty();  // long triangles would lead straight through a round wall
  meshing.deviationErrorAbsoluteTolerance3D = isFlat ? float(settings.MeshDeviationError) : 0;

  try {
    auto cloud = std::make_shared<QTN::Calculation3D::PointCloud>();
    std::optional<RolledPoints> rolled;
    if (!m_placesAround.empty()) rolled.emplace(GetPoints(), m_placesAround);
    cloud->SetPoints(rolled ? rolled->GetFlat() : GetPoints());
    cloud->SetUseAllPoints(GetPointCount() <= std::max<size_t>(meshing.numberOfPointsToUseAll, RolledPoints::FEW));
    auto surface = std::make_shared<HostSurfaceT>();
    surface->AddPointCloud(std::move(cloud));
    ProgressStateC state(progress);
    switch (calculation.Triangulate(*surface, meshing, filter, &state)) {
      case QTN::RC3_Ok:
        Install(rolled ? rolled->RollUp(*surface) : std::move(surface));
        m_settings = settings;
        m_isWanted = false;
        return GetTriangleCount() > 0 ? PR_Ready : PR_Failed;
      case QTN::RC3_Cancelled:
        return PR_Cancelled;
      case QTN::RC3_OutOfMemory:
        return PR_NoMemory;
      default:
        return PR_Failed;
    }
  } catch (const std::bad_alloc&) {
    return PR_NoMemory;
  }
}

void Surface::WriteSettings(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("MeshingParameters")
      .WriteAttribute("filterMinDistanceBetweenPoints", m_settings.FilterMinDistanceBetweenPoints)
      .WriteAttribute("meshStrategy", GetMethod(m_settings))
      .WriteAttribute("deviationError", m_settings.MeshDeviationError)
      .EndElement();
}
}
