#pragma once
#include "base/Std.h"
#include "causeway/data/CW_ViewDataModel.h"
#include "gui/TabbedController.h"

namespace CW {
// The design at one chainage, which is the title: a line, all lines, the map. F2 and F3 go along the road, F4 shows the
// elements of the selected line.
class ViewDataTabbedControllerC : public GUI::TabbedControllerC {
 public:
  ViewDataTabbedControllerC(ViewDataModelC&, ODM::DbDatabaseC* roadJob);
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF5Pressed() override;  // cuts the layers again and fits the map

 private:
  void ShowChainage();
  void Step(bool forward);
  ViewDataModelC& m_model;
  class ViewDataMapControllerC* m_map;
  OBS::ObserverC m_modelObserver{[this](int, int) { ShowChainage(); }};
};
}
