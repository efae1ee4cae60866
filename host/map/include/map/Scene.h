#pragma once
#include "base/Std.h"
#include "map/Values.h"

// What a map draws, for tests and for painters of other front ends.
namespace GSV {
struct SceneItemS {
  int id;  // of app data, else 0
  ObjectTypeT type;
  // Of a job object; null and the item id for app data.
  ODM::DbDatabaseC* job;
  uint32_t objectId;

  enum KindT { Symbol, Dot, Line, Arrow, Ray, Fill, Text, Image } kind;

  // Curves are split at a chord error of half a pixel. An empty point separates parts.
  std::vector<CoordPntC> points;
  SymbolT symbol;
  int size;  // pixels of a dot
  LineStyleT style;
  ArrowHeadPosT head;
  uint32_t argb;
  unsigned flags;  // AppDataFlagT
  StringC label;
  bool selected;
  bool pale;  // shown, but inert
};

struct ViewportS {
  // The middle of the picture. In sections northing is the height, easting the offset or chainage.
  double northing, easting;
  double metresPerPixel;
  double azimuth, elevation;  // where the view looks; elevation: of the 3-D view only
};

// The content of a map control.
class SceneC {
 public:
  std::vector<SceneItemS> GetItems(GeospatialViewTypeT) const;  // in drawing order
  const SceneItemS* Find(int id) const;                         // of app data; null: none
  StringC GetInfoText() const;                                  // empty while not shown
  StringC GetStatusIcon() const;                                // likewise
  ViewportS GetViewport(GeospatialViewTypeT) const;

 private:
  friend class MapStateC;

  explicit SceneC(class MapStateC& map) : m_map(map) {}
  class MapStateC& m_map;
};

// ---- Painting

struct PixelS {
  double x, y;
};

// Draws for a front end. Colours are 0xAARRGGBB.
class PainterI {
 public:
  virtual ~PainterI();
  virtual void Line(const std::vector<PixelS>&, LineStyleT, int width, uint32_t) = 0;
  virtual void Polygon(const std::vector<PixelS>&, uint32_t) = 0;
  // Bold, 18 pixels high: starts at the place, its middle at that height.
  virtual void Text(PixelS, const StringC&, uint32_t) = 0;
  virtual double GetWidth(const StringC&);  // of Text. Base: estimated
  // 32 pixels high: guidance that is read at arm's length. Base: Text.
  virtual void LargeText(PixelS, const StringC&, uint32_t);
  virtual void Image(PixelS, const StringC& resource) = 0;  // an image file, centred
  // The background, from the top left. Base: by polygons.
  virtual void Picture(int width, int height, const std::vector<uint32_t>& rgb, double scale);
};

// On a white background. From then on the size also counts for taps, fitting and scale.
void Paint(const class GeospatialViewCtrlC&, PainterI&, int width, int height);
std::vector<uint32_t> Render(const GeospatialViewCtrlC&, int width, int height);  // 0xRRGGBB; empty: no memory
bool RenderPng(const GeospatialViewCtrlC&, const std::filesystem::path&, int width = 800, int height = 480);
}
