#pragma once
#include "map/MapCtrl.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// Building objects to choose in a map; none chosen: all of the job. They have become the reference when it closes with
// EC_KEY_CONT.
class DesignIfcController : public GUI::ControllerC {
 public:
  explicit DesignIfcController(AppModel&);
  void OnF1Pressed() override;
  void OnF3Pressed() override;  // for those who look after the app: writes the log file
  void OnSHF2Pressed() override;

 private:
  AppModel& m_model;
  GSV::GeospatialViewCtrlC* m_map;
};
}
