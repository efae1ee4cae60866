#pragma once
#include "base/StringC.h"
#include "geometry/Line.h"

namespace LYT {
enum ZoneKindT {
  ZK_Circle = 3,
  ZK_Rectangle = 4,
  ZK_Polygon = 5,
  ZK_InnerPolygon = 6  // a polygon before it was widened: shown, never tested
};

// Ground that must not be touched, in the grid of the working job.
struct ZoneC {
  ZoneKindT kind = ZK_Polygon;
  StringC name, description;
  GMP::PolycurveC outline;         // further rings are holes
  StringC GetDisplayName() const;  // "12_Wet meadow"
};

// A rectangle along the axes; its edges belong to it.
struct WindowS {
  double east[2], north[2];  // low, high
  static WindowS All();
  static WindowS Around(const GMP::VertexC&, double distance);  // to each side
  static WindowS Of(const GMP::GeometryC&);
  bool Touches(const WindowS&) const;
  bool Contains(const GMP::VertexC&) const;
};

// Zones out of the file in which a source's zones are kept. A copy shares them, and keeps what points to them valid.
class ZoneSetC {
 public:
  // Those that touch the window. False: the file cannot be read as a whole, and the set is as before.
  bool Load(const StringC& cacheFile, const WindowS&, bool innerPolygons);
  const std::vector<ZoneC>& GetZones() const;
  std::vector<const ZoneC*> FindTouching(const WindowS&) const;
  // The one test whether a place lies inside, for warnings and for the store.
  std::vector<const ZoneC*> FindContaining(const GMP::VertexC&) const;
  // False: nobody knows whether there is a zone.
  bool Covers(const GMP::VertexC&) const;

 private:
  std::shared_ptr<const struct ZoneIndexS> m_index;
};
}
