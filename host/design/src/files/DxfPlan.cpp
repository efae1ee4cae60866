#include "files/Dxf.h"
#include "files/Heights.h"
#include "files/Names.h"
#include "files/Plan.h"

namespace RCL {
namespace {
// Polylines in space are lines, and the faces of a layer a terrain.
class DxfPlanC {
 public:
  PlanS Read(const std::filesystem::path& path) {
    const auto take = [this](const DXF::RecordS& record) {
      if (record.section == "ENTITIES") Take(record);
    };
    Check(DXF::Read(path, take, {}, DXF::GetUserFoot()));
    for (const auto& [layer, triangles] : m_faces) AddTerrain(layer, triangles);
    std::vector<GMP::GeometryC*> lines;
    for (const auto& line : m_plan.lines) lines.push_back(line.line.Get());
    if (m_faces.empty()) DropZeros(lines);
    AddLayers();
    for (const auto& [type, count] : m_leftOut)
      m_plan.warnings.push_back(std::to_string(count) + " " + type + " are left out");
    return std::move(m_plan);
  }

 private:
  static void Check(bool isGood) {
    if (!isGood) throw BadFileS{"The drawing is damaged or cut off"};
  }
  void Take(const DXF::RecordS& record) {
    constexpr int inSpace = 8;
    const bool isFace = record.type == "3DFACE", isPolyline = record.type == "POLYLINE";
    Check(record.isSound || !(isFace || isPolyline));
    if (isFace)
      DXF::AddFace(record, m_faces[record.GetText(8)]);
    else if (isPolyline && (record.GetInteger(70) & inSpace))
      AddLine(record);
    else
      ++m_leftOut[record.type];
  }

  void AddLine(const DXF::RecordS& polyline) {
    constexpr int closed = 1, splineFrame = 16;  // a frame stands beside the line that it shapes
    std::vector<GMP::Point3DC> points;
    for (const auto& vertex : polyline.vertices) {
      Check(vertex.isSound);
      if (vertex.GetInteger(70) & splineFrame) continue;
      const auto p = vertex.GetPoint(10);
      points.emplace_back(p.x, p.y, p.z);
      Check(points.back().HasPlan());
    }
    if ((polyline.GetInteger(70) & closed) && !points.empty()) points.push_back(points.front());
    auto line = MakePtr<GMP::Polyline3DC>();
    GMP::Point3DC from;
    for (const auto& to : points) {
      if (from.HasPlan() && MAT::GetPlanDistance(from, to) < SHORTEST) continue;
      if (from.HasPlan()) line->AddSegment(GMP::LineC(from, to));
      from = to;
    }
    if (line->IsEmpty()) return;
    const StringC layer = polyline.GetText(8);
    m_layers[layer].push_back(m_plan.lines.size());
    m_plan.lines.push_back({layer, line, {0.0, {}, {}}});
  }

  void AddTerrain(const StringC& layer, const DXF::FacesT& triangles) {
    auto terrain = MakePtr<GMP::TerrainModelC>();
    const auto point = [](const ZETA::Vector3T& p) { return GMP::Point3DC(p.x, p.y, p.z); };
    const auto isPlace = [](const ZETA::Vector3T& p) { return std::isfinite(p.x + p.y + p.z); };
    int flat = 0;
    for (const auto& t : triangles) {
      Check(std::ranges::all_of(t, isPlace));
      if (terrain->AddTriangle(GMP::TriangleC(point(t[0]), point(t[1]), point(t[2]))) != 0) ++flat;
    }
    if (flat > 0)
      m_plan.warnings.push_back(layer.ToUtf8() + ": " + std::to_string(flat) + " triangles without area are left out");
    if (terrain->GetTriangleCount() > 0) m_plan.terrains.emplace_back(layer, terrain);
  }

  void AddLayers() {
    std::set<StringC> all;
    for (const auto& [layer, lines] : m_layers) all.insert(layer);
    const auto names = MakeLayerNames(all);
    for (const auto& [layer, lines] : m_layers) {
      const StringC& name = names.at(layer);
      for (const size_t line : lines) m_plan.lines[line].name = name;
      m_plan.layers.push_back({name, lines, {}});
    }
  }

  PlanS m_plan;
  std::map<StringC, DXF::FacesT> m_faces;
  std::map<StringC, std::vector<size_t>> m_layers;  // their lines
  std::map<std::string, int> m_leftOut;             // by type
};
}

PlanS ReadDxf(const std::filesystem::path& path) { return DxfPlanC().Read(path); }
}
