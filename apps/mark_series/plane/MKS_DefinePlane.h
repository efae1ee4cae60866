#pragma once
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"
#include "map/MapCtrl.h"
#include "plane/MKS_VerticalPlane.h"

namespace MKS {
// The two points of the wall: chosen from the job, tapped on the map, or measured (F5).
class DefineVertPlaneControllerC : public GUI::TabbedControllerC {
 public:
  explicit DefineVertPlaneControllerC(VerticalPlaneC&);
  void OnF1Pressed() override;
  void OnF5Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  class InputPageC;
  void OnMapSelection(int, int);
  void TakePoint(const ODM::DbTechnicalPointRefC&);
  void Draw();
  VerticalPlaneC& m_plane;
  InputPageC* m_page;
  GSV::GeospatialViewCtrlC* m_map;
  int m_next = 0;  // the line that the next point goes to: the one with the focus
  OBS::ObserverC m_onSelection{this, &DefineVertPlaneControllerC::OnMapSelection},
      m_onPlane{[this](int, int) { Draw(); }};
};
}
