#pragma once
#include "app/JobHelper.h"
#include "gui/Controller.h"
#include "gui/Menu.h"
#include "map/MapCtrl.h"
#include "stakeout/MKS_Marking.h"

namespace MKS {
StakeMethodT LoadMethod();  // that was chosen last

// Where the points are marked: at their position, on a ceiling, on a wall. The choice is kept for the next start.
class SelectionMenuControllerC : public GUI::ControllerC {
 public:
  explicit SelectionMenuControllerC(MarkingS&);
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  MarkingS& m_marking;
  GUI::BitmapTextSelectDialogC* m_menu;
};

// Tapping points on the map gives them their order in the run.
class SelectionPointsControllerC : public GUI::ControllerC {
 public:
  explicit SelectionPointsControllerC(MarkingS&);
  void OnF1Pressed() override;

 private:
  MarkingS& m_marking;
  ABL::JobHelperC m_job;
  GSV::GeospatialViewDialogC* m_map;
};
}
