#pragma once
#include "map/MapCtrl.h"
#include "model/GVM_Model.h"

namespace GVM {
// The reference line and the grid around the current tree, in the map of a stake-out.
class GVM_API GridMapHelperC {
 public:
  explicit GridMapHelperC(GSV::GeospatialViewCtrlC& map) : m_map(map) {}
  void DrawGridLines(GroveMarkModelC&);
  void DrawReferenceLine(GroveMarkModelC&);  // with the shifted one when shifts apply

 private:
  GSV::AppDataManagerI& Clear(std::vector<int>& items);

  GSV::GeospatialViewCtrlC& m_map;
  std::vector<int> m_grid, m_refLine;
};

// Both ends with their flags and the line between them.
GVM_API void DrawLine(GSV::AppDataManagerI&, const GMP::LineC&, std::vector<int>& items);
}
