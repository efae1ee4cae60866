#pragma once
#include "base/Std.h"
#include "map/Values.h"

namespace GSV {
struct SceneItemS {
  // app data: id; job objects: job and objectId
  int id;
  ObjectTypeT type;
  ODM::DbDatabaseC* job;
  uint32_t objectId;

  enum KindT { Symbol, Dot, Line, Arrow, Ray, Fill, Text, Image } kind;

  // arcs and curves are split at a chord error of half a pixel; an empty point separates parts
  std::vector<CoordPntC> points;
  SymbolT symbol;
  int size;
  LineStyleT style;
  ArrowHeadPosT head;
  uint32_t argb;
  unsigned flags;
  StringC label;
  bool selected, pale;
};

// centre; the angles of the orbital view
struct ViewportS {
  double northing, easting, metresPerPixel, azimuth, elevation;
};

class SceneC {
 public:
  std::vector<SceneItemS> GetItems(GeospatialViewTypeT) const;  // in drawing order
  const SceneItemS* Find(int id) const;
  // empty while not shown
  StringC GetInfoText() const;
  StringC GetStatusIcon() const;
  // sections: northing is the height, easting the offset or chainage
  ViewportS GetViewport(GeospatialViewTypeT) const;

 private:
  friend class MapStateC;

  explicit SceneC(class MapStateC& map) : m_map(map) {}
  class MapStateC& m_map;
};

struct PixelS {
  double x, y;
};

// colours 0xAARRGGBB. Text: bold, 18 pixels high, starts at the place, its middle at that height
class PainterI {
 public:
  virtual ~PainterI();
  virtual void Line(const std::vector<PixelS>&, LineStyleT, int width, uint32_t) = 0,
                                                                       Polygon(const std::vector<PixelS>&,
                                                                               uint32_t) = 0,
                                                                       // an image file, centred
      Text(PixelS, const StringC&, uint32_t) = 0, Image(PixelS, const StringC&resource) = 0;
  // 32 pixels high: guidance that is read at arm's length; base: Text
  virtual void LargeText(PixelS, const StringC&, uint32_t);
  // the background, from the top left; base: by polygons
  virtual void Picture(int width, int height, const std::vector<uint32_t>& rgb, double scale);
};

// on a white background. The size also counts for taps, fitting and scale from then on
void Paint(const class GeospatialViewCtrlC&, PainterI&, int width, int height);
// false: not written
bool RenderPng(const GeospatialViewCtrlC&, const std::filesystem::path&, int width = 800, int height = 480);
}
