#include "surfaces/SAU_SurfaceDrawers.h"

#include "points/SAU_PointCloud.h"
#include "primitives/SAU_Planes.h"
#include "surfaces/SAU_Profiles.h"

namespace SAU {
namespace {
constexpr uint32_t GREY = 0xFF909090, PALE = 0xFFDFDFDF, PINK = 0xFFDE4C8A;
constexpr auto DOTTED = GSV::LineStyleT(3);

class MeshDrawer : public ReferenceDrawer {
 public:
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    const auto& mesh = static_cast<const Mesh&>(reference);
    if (mesh.GetTriangleCount() == 0) return;
    const Triangle* const selected = mesh.GetSelectedTriangle();
    if (canvas.Options.meshFaces) DrawTriangles(canvas, mesh, selected ? PALE : GREY);
    if (canvas.Options.faceNormals) DrawNormals(canvas, mesh);
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    std::vector<std::vector<Point>> rings;
    if (canvas.Options.meshContour) mesh.GetSurface()->GetOutline(rings);
    for (const auto& ring : rings) canvas.DrawLine(ring);
    if (selected)
      canvas.DrawLine(std::array{selected->GetCorner(0), selected->GetCorner(1), selected->GetCorner(2)}, true);
  }

  void Draw(Canvas& canvas, const ReferenceI& reference, const ProjectionData& data,
            const Point& measured) const override {
    const auto& mesh = static_cast<const Mesh&>(reference);
    if (const Triangle* selected = mesh.GetSelectedTriangle())
      return GetDrawer(*selected).Draw(canvas, *selected, data, measured);
    std::array<Point, 3> corners;
    if (!canvas.Options.meshFaces || !QTN::isSuccess(mesh.GetSurface()->GetTriangle(data.Triangle, corners))) return;
    if (canvas.Options.faceNormals) DrawNumbers(canvas, corners, data);
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    canvas.DrawLine(corners, true);
    if (canvas.Options.offset == 0) return;
    const Point shift = canvas.Options.offset * data.Normal;
    canvas.DrawLine(std::array{corners[0] + shift, corners[1] + shift, corners[2] + shift}, true);
    canvas.SetStyle(DOTTED, COLOUR_Reference);
    for (const Point& corner : corners) canvas.DrawLine(std::array{corner, corner + shift});
  }

 private:
  // For those who look after the app: which triangle it is, and how it is turned.
  static void DrawNumbers(Canvas& canvas, const std::array<Point, 3>& corners, const ProjectionData& data) {
    const Point middle = 1.0 / 3 * (corners[0] + corners[1] + corners[2]);
    canvas.SetStyle(GSV::LS_Solid, "#de4c8a");
    for (size_t i = 0; i < corners.size(); ++i) canvas.DrawLabel(corners[i], StringC::Formatted(L"V%d", int(i)));
    canvas.DrawArrow(middle, middle + canvas.Options.normalsSize * data.Normal);
    canvas.DrawLabel(middle, StringC::Formatted(L"T %u", data.Triangle));
  }
  static void DrawNormals(Canvas& canvas, const Mesh& mesh) {
    const double length = canvas.Options.invert ? -canvas.Options.normalsSize : canvas.Options.normalsSize;
    std::vector<Point> ends;
    std::array<Point, 3> corners;
    Point normal;
    for (uint32_t i = 0; i < mesh.GetTriangleCount(); ++i) {
      mesh.GetSurface()->GetTriangle(i, corners), mesh.GetSurface()->GetNormal(i, normal);
      const Point middle = 1.0 / 3 * (corners[0] + corners[1] + corners[2]);
      ends.push_back(middle), ends.push_back(middle + length * normal);
    }
    canvas.DrawMany(2, ends, std::vector<uint32_t>(ends.size() / 2, PINK));
  }
};

class ProfilesDrawer : public ReferenceDrawer {
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    for (const auto& chain : static_cast<const Profiles&>(reference).GetChains()) canvas.DrawLine(chain);
  }
};
}

int DrawTriangles(Canvas& canvas, const Mesh& mesh, uint32_t argb) {
  std::vector<Point> points;
  points.reserve(3 * size_t(mesh.GetTriangleCount()));
  std::array<Point, 3> corners;
  for (uint32_t i = 0; i < mesh.GetTriangleCount(); ++i) {
    mesh.GetSurface()->GetTriangle(i, corners);
    points.insert(points.end(), corners.begin(), corners.end());
  }
  return points.empty() ? -1 : canvas.DrawMany(3, points, std::vector<uint32_t>(points.size() / 3, argb));
}

const ReferenceDrawer* FindSurfaceDrawer(const ReferenceI& reference) {
  static const MeshDrawer mesh;
  static const ProfilesDrawer outline;
  if (dynamic_cast<const Mesh*>(&reference)) return &mesh;
  return dynamic_cast<const Profiles*>(&reference) ? &outline : nullptr;
}
}
