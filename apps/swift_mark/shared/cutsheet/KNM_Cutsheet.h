#pragma once
#include "cutsheet/KNM_StakedPoints.h"
#include "gui/TabbedController.h"
#include "map/MapCtrl.h"

namespace KNM {
// The staked points of the working job as a list and on a map. F2 exports them, F3 and F4 edit and delete one.
class CutsheetControllerC : public GUI::TabbedControllerC {
 public:
  CutsheetControllerC();
  ~CutsheetControllerC() override;
  void OnInitController() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;

 private:
  enum { CTL_Edit = 1, CTL_Export = 4 };
  void Refresh(bool reload);
  void OnMap(int, int);
  void OnMapShown(int, int);
  void OnList(int event, int);

  ODM::DbDatabaseC* m_job;
  StakedPointsC m_points;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  class TableC;
  TableC* m_table = nullptr;
  OBS::ObserverC m_onMap{this, &CutsheetControllerC::OnMap}, m_onMapShown{this, &CutsheetControllerC::OnMapShown},
      m_onList{this, &CutsheetControllerC::OnList};
};
}
