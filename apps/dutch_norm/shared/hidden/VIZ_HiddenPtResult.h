#pragma once
#include "gui/TabbedController.h"
#include "hidden/VIZ_HiddenPtModel.h"
#include "map/MapCtrl.h"

namespace VIZ {
// The hidden point, before it is stored: its id and codes, and where it lies. The codes of the survey come back
// afterwards, unless it is a corner of a line: that goes on. Closes with EC_KEY_CONT when the point is in the job.
class HiddenPtResultControllerC : public GUI::TabbedControllerC {
 public:
  explicit HiddenPtResultControllerC(HiddenPtModelC*);
  void OnControllerClosed(int result) override;
  void OnReturned() override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;  // stores it
  void OnF4Pressed() override;  // class code

 private:
  void Draw();
  void GoOnWithLine();
  const Ptr<HiddenPtModelC> m_model;
  StringC m_classCode;  // of the survey
  LineCodeT m_lineCode;
  GSV::GeospatialViewCtrlC* m_map;
};
}
