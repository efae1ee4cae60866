#pragma once
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "model/LYT_Model.h"

namespace LYT {
// Shows the nearest point and takes the number of its track into the settings. Closes with EC_KEY_CONT then.
class NearestTrackControllerC : public GUI::ControllerC {
 public:
  explicit NearestTrackControllerC(ShotLayoutModelC&);
  void OnF1Pressed() override;

 private:
  ConfigModelC& m_config;
  GUI::ComboLineCtrlC* m_track;
};
}
