#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "geometry/Line.h"

namespace ABL {
// the cut service of the application layer
struct SectionCutC {
  static bool CutDtms(double e1, double n1, double e2, double n2, std::vector<GMP::LineC>&,
                      std::vector<uint32_t>& colours);
  static bool CutCadMeshes(double e1, double n1, double e2, double n2, std::vector<GMP::LineC>&,
                           std::vector<uint32_t>& colours);
  static bool CutCadLines(double e1, double n1, double e2, double n2, std::vector<GMP::Point3DC>&,
                          std::vector<uint32_t>& colours);
};
}

namespace RCL {
// a map file: points, lines, areas, texts, meshes with colour and layer
class DrawingC {
 public:
  enum KindT { DK_Point, DK_Line, DK_Area, DK_Text, DK_Mesh };

  // ids of layers and items differ over all drawings
  struct LayerS {
    uint32_t id;
    StringC name;
    StringC brief = {};  // short enough for a job, and no other layer's
    StringC file = {};
  };

  struct ItemS {
    uint32_t id;
    KindT kind;
    uint32_t layer, colour /* 0xAARRGGBB */;
    Ptr<GMP::GeometryC> shape;
    StringC text;
    GMP::ExtentC extent;
  };

  // the `*.dxf` in the folder `Drawings` of the data job, read when it is activated
  static const std::vector<std::shared_ptr<const DrawingC>>& GetAll();
  static const ItemS* FindItem(uint32_t id);  // of GetAll(); null when it is gone

  // The user's choice. It holds on all maps, after a restart, and for a newer drawing in its place.
  static void HideLayers(const std::set<uint32_t>&);  // these of GetAll(), no others
  static const std::set<uint32_t>& GetHiddenLayers();

  const std::vector<LayerS>& GetLayers() const { return m_layers; }

  const std::vector<ItemS>& GetItems() const { return m_items; }

 private:
  friend class DrawingReaderC;
  std::vector<LayerS> m_layers;
  std::vector<ItemS> m_items;
};
}
