#pragma once
#include "base/Std.h"
#include "geometry/Line.h"

namespace ABL {
struct SectionCutC {                             // the cut service of the application layer
  static bool CutDtms     (double e1, double n1, double e2, double n2, std::vector<GMP::LineC>&, std::vector<uint32_t>& colours);
  static bool CutCadMeshes(double e1, double n1, double e2, double n2, std::vector<GMP::LineC>&, std::vector<uint32_t>& colours);
  static bool CutCadLines (double e1, double n1, double e2, double n2, std::vector<GMP::Point3DC>&, std::vector<uint32_t>& colours);
};
}
namespace RCL {
class DrawingC {                            // a map file: points, lines, areas, texts, meshes with colour and layer
 public: static std::shared_ptr<DrawingC> LoadDxf(const std::filesystem::path&, int& errors);
  static const std::vector<std::shared_ptr<const DrawingC>>& GetAll(); };              // the `*.dxf` in the folder `Drawings` of the data job, read when it is activated.
}
                                                                                       // the map draws them, SectionCutC cuts them
