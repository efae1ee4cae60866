#include "app/AppSystemInfo.h"
#include "design/Drawing.h"
#include "design/Dtm.h"
#include "design/Layer.h"
#include "job/Features.h"

namespace ABL {
namespace {
constexpr double SAME = 1e-4;

class CutterC {  // the upright plane between two limits
 public:
  CutterC(double e1, double n1, double e2, double n2)
      : m_from(e1, n1), m_length(std::hypot(e2 - e1, n2 - n1)), m_x((e2 - e1) / m_length), m_y((n2 - n1) / m_length) {}
  bool IsValid() const { return m_length > SAME; }

  void Cut(const GMP::TerrainModelC& terrain, uint32_t colour) {
    GMP::TriangleC triangle{{}, {}, {}};
    for (int i = 0; terrain.GetTriangle(i, triangle) == 0; ++i) Cut(triangle, colour);
  }
  void Cut(const GMP::CurveC& curve, uint32_t colour) {
    GMP::Point3DCollectionC points;
    const GMP::LineC plane(m_from, GMP::Point3DC(m_from.GetX() + m_length * m_x, m_from.GetY() + m_length * m_y));
    if (curve.Intersect(plane, points) != 0) return;
    for (int i = 0; i < points.GetPointCount(); ++i) {
      GMP::Point3DC point;
      points.GetPoint(i, point);
      m_points.push_back({GetAlong(point), point, colour});
    }
  }

  void TakeLines(std::vector<GMP::LineC>& lines, std::vector<uint32_t>& colours) {
    std::stable_sort(m_pieces.begin(), m_pieces.end(), [](const auto& a, const auto& b) { return a.start < b.start; });
    for (const auto& piece : m_pieces) lines.emplace_back(piece.from, piece.to), colours.push_back(piece.colour);
  }
  void TakePoints(std::vector<GMP::Point3DC>& points, std::vector<uint32_t>& colours) {
    std::stable_sort(m_points.begin(), m_points.end(), [](const auto& a, const auto& b) { return a.along < b.along; });
    for (const auto& p : m_points) points.push_back(p.point), colours.push_back(p.colour);
  }

 private:
  struct PieceS {
    double start;
    GMP::Point3DC from, to;
    uint32_t colour;
  };
  struct PointS {
    double along;
    GMP::Point3DC point;
    uint32_t colour;
  };
  double GetAlong(const GMP::VertexC& p) const {
    return (p.GetX() - m_from.GetX()) * m_x + (p.GetY() - m_from.GetY()) * m_y;
  }
  double GetAcross(const GMP::VertexC& p) const {
    return (p.GetX() - m_from.GetX()) * m_y - (p.GetY() - m_from.GetY()) * m_x;
  }
  static GMP::Point3DC Between(const GMP::VertexC& a, const GMP::VertexC& b, double t) {
    return GMP::Point3DC(a.GetX() + t * (b.GetX() - a.GetX()), a.GetY() + t * (b.GetY() - a.GetY()),
                         a.GetZ() + t * (b.GetZ() - a.GetZ()));
  }

  void Cut(const GMP::TriangleC& triangle, uint32_t colour) {
    std::vector<GMP::Point3DC> ends;
    for (int i = 0; i < 3; ++i) {
      const auto &a = triangle.GetPoint(i), &b = triangle.GetPoint((i + 1) % 3);
      double da = GetAcross(a), db = GetAcross(b);
      if (std::abs(da) < SAME) da = 0;
      if (std::abs(db) < SAME) db = 0;
      if (da == 0)
        ends.push_back(a);
      else if (da * db < 0)
        ends.push_back(Between(a, b, da / (da - db)));
    }
    if (ends.size() != 2) return;  // beside the plane, touching it, or lying in it
    if (GetAlong(ends[0]) > GetAlong(ends[1])) std::swap(ends[0], ends[1]);
    const double start = GetAlong(ends[0]), end = GetAlong(ends[1]);
    if (end < 0 || start > m_length) return;
    const GMP::Point3DC from = start < 0 ? Between(ends[0], ends[1], -start / (end - start)) : ends[0];
    const GMP::Point3DC to = end > m_length ? Between(ends[0], ends[1], (m_length - start) / (end - start)) : ends[1];
    const auto key = [&](const GMP::Point3DC& p) {
      return std::pair(std::llround(GetAlong(p) / SAME), std::llround(p.GetZ() / SAME));
    };
    if (key(from) == key(to) || !m_known.insert({std::min(key(from), key(to)), std::max(key(from), key(to))}).second)
      return;
    m_pieces.push_back({std::max(start, 0.0), from, to, colour});
  }

  const GMP::Point3DC m_from;
  const double m_length, m_x, m_y;
  using KeyT = std::pair<long long, long long>;
  std::set<std::pair<KeyT, KeyT>> m_known;  // an edge in the plane belongs to two triangles
  std::vector<PieceS> m_pieces;
  std::vector<PointS> m_points;
};

template <class T, class CutT, class TakeT>
bool CutBetween(double e1, double n1, double e2, double n2, std::vector<T>& out, std::vector<uint32_t>& colours,
                CutT cut, TakeT take) {
  out.clear(), colours.clear();
  if (!std::isfinite(e1 + n1 + e2 + n2)) return false;
  CutterC cutter(e1, n1, e2, n2);
  if (!cutter.IsValid()) return true;
  cut(cutter);
  (cutter.*take)(out, colours);
  return true;
}
template <class ShapeT>
void CutDrawings(CutterC& cutter) {
  for (const auto& drawing : RCL::DrawingC::GetAll()) {
    for (const auto& item : drawing->GetItems()) {
      if (RCL::DrawingC::GetHiddenLayers().contains(item.layer)) continue;
      if (const auto* shape = dynamic_cast<const ShapeT*>(item.shape.Get())) cutter.Cut(*shape, item.colour);
    }
  }
}
}

bool SectionCutC::CutDtms(double e1, double n1, double e2, double n2, std::vector<GMP::LineC>& lines,
                          std::vector<uint32_t>& colours) {
  return CutBetween(
      e1, n1, e2, n2, lines, colours,
      [](CutterC& cutter) {
        ODM::DbDatabaseC* job = AppSystemInfoC::Instance()->GetJobDatabase(AppSystemInfoC::JM_DtmJob);
        RCL::CollectionC<Ptr<RCL::DtmC>> dtms;
        Ptr<RCL::DtmC> dtm;
        RCL::LoaderC().LoadDtms(job, dtms);
        for (size_t i = 0; dtms.GetItem(i, dtm); ++i) {
          const uint32_t colour =
              uint32_t(job->Get<ODM::DbFeatureC>(dtm->GetUniqueId())->GetDisplayAttributes().GetColour());
          cutter.Cut(*dtm->GetTerrainModel(), 0xFF000000 | colour);
        }
      },
      &CutterC::TakeLines);
}
bool SectionCutC::CutCadMeshes(double e1, double n1, double e2, double n2, std::vector<GMP::LineC>& lines,
                               std::vector<uint32_t>& colours) {
  return CutBetween(e1, n1, e2, n2, lines, colours, CutDrawings<GMP::TerrainModelC>, &CutterC::TakeLines);
}
bool SectionCutC::CutCadLines(double e1, double n1, double e2, double n2, std::vector<GMP::Point3DC>& points,
                              std::vector<uint32_t>& colours) {
  return CutBetween(e1, n1, e2, n2, points, colours, CutDrawings<GMP::CurveC>, &CutterC::TakePoints);
}
}
