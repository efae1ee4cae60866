#pragma once
#include "map/MapCtrl.h"
#include "model/OBT_Model.h"

namespace OBT {
// Draws the rods of the app model into a map: a symbol at each reflector, a line along the rod, a flag at its tip.
// Follows the model's events; lives as long as the map control that it is given.
class DrawHelperC {
 public:
  DrawHelperC(GSV::GeospatialViewCtrlC&, OBTModelC*);

 private:
  struct RodMapElementC {  // ids of the map's items; -1: not drawn
    int line = -1, hidden = -1;
    std::array<int, 3> reflectors{-1, -1, -1};
  };
  enum { ELEMENT_Auxiliary = 2 };

  void OnModelEvent(int event, int);
  void DrawReflectors();
  void DrawHiddenPoints();
  void DrawRodLines();
  void DrawRodLine(int& item, const RodC*, GSV::LineStyleT);
  void DrawPoint(int& item, const RodPointC*, GSV::SymbolT, const StringC& label);
  void Remove(int& item);
  void RemoveAllItems();
  GSV::AppDataManagerI& Manager();

  GSV::GeospatialViewCtrlC& m_map;
  OBTModelC& m_model;
  std::array<RodMapElementC, 3> m_elements;  // first rod, second rod, auxiliary rod
  OBS::ObserverC m_modelEvents;
};
}
