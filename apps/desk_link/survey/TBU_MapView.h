#pragma once
#include "TBU_Model.h"
#include "map/MapCtrl.h"

namespace TBU {
// The job's map. Tabuloplan shows a point in it, or asks the user to tap one; the axis of the project is drawn.
class MapViewCtrlC : public GSV::GeospatialViewCtrlC {
 public:
  explicit MapViewCtrlC(DeskLinkModelC&);

 private:
  void OnLinkEvent(int event, int);
  void OnSelectionChanged(int, int);
  bool SelectQvbPoint(const StringC& name);
  void DrawAxis();
  DeskLinkModelC& m_model;
  int m_axis = -1;
  OBS::ObserverC m_onLink{this, &MapViewCtrlC::OnLinkEvent}, m_onSelection{this, &MapViewCtrlC::OnSelectionChanged};
};
}
