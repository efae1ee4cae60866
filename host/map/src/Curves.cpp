#include "Curves.h"

#include "geometry/Mat.h"
#include "geometry/Plane.h"

namespace GSV {
namespace {
void AddPart(std::vector<CoordPntC>& out, const std::vector<CoordPntC>& part) {
  if (part.empty()) return;
  if (!out.empty()) out.emplace_back();
  out.insert(out.end(), part.begin(), part.end());
}

std::vector<CoordPntC> SplitCurve(const GMP::CurveC& curve, double sagitta) {
  GMP::Point3DCollectionC points;
  std::vector<CoordPntC> out;
  if (curve.IsEmpty() || curve.Densify(sagitta, points) < 0) return out;
  GMP::Point3DC p;
  for (int i = 0; i < points.GetPointCount(); ++i) {
    if (points.GetPoint(i, p) >= 0) out.emplace_back(p);
  }
  return out;
}

std::vector<CoordPntC> Outline(const GMP::TriangleC& t) {
  return {t.GetPoint(0), t.GetPoint(1), t.GetPoint(2), t.GetPoint(0)};
}
}

std::vector<CoordPntC> SplitGeometry(const GMP::GeometryBaseC& shape, double sagitta) {
  std::vector<CoordPntC> out;
  if (shape.IsEmpty()) return out;
  if (const auto* point = dynamic_cast<const GMP::Point3DC*>(&shape)) return {*point};
  if (const auto* triangle = dynamic_cast<const GMP::TriangleC*>(&shape)) return Outline(*triangle);
  if (const auto* terrain = dynamic_cast<const GMP::TerrainModelC*>(&shape)) {
    GMP::TriangleC triangle{{}, {}, {}};
    for (int i = 0; i < terrain->GetTriangleCount(); ++i) {
      if (terrain->GetTriangle(i, triangle) >= 0) AddPart(out, Outline(triangle));
    }
    return out;
  }
  if (const auto* curve = dynamic_cast<const GMP::PolycurveC*>(&shape); curve && curve->GetPathCount() > 1) {
    for (int i = 0; i < curve->GetPathCount(); ++i) {
      Ptr<GMP::PathC> path;
      if (curve->GetPath(i, path) >= 0 && path) AddPart(out, SplitCurve(*path, sagitta));
    }
    return out;
  }
  if (const auto* curve = dynamic_cast<const GMP::CurveC*>(&shape)) return SplitCurve(*curve, sagitta);
  return out;
}

bool IsClosedCurve(const GMP::GeometryBaseC& shape) {
  if (const auto* area = dynamic_cast<const GMP::PolycurveC*>(&shape)) {
    Ptr<GMP::PathC> ring;
    int closed = 0;
    while (area->GetPath(closed, ring) == 0 && IsClosedCurve(*ring)) ++closed;
    return closed > 0 && closed == area->GetPathCount();
  }
  const auto* curve = dynamic_cast<const GMP::CurveC*>(&shape);
  const GMP::Point3DC *from = curve ? curve->GetFromPoint() : nullptr, *to = curve ? curve->GetToPoint() : nullptr;
  return from && to && curve->GetLength() > 0 && MAT::GetPlanDistance(*from, *to) < 1e-4;
}
}
