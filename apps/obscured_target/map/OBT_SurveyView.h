#pragma once
#include "gui/Controller.h"
#include "map/OBT_DrawHelper.h"

namespace OBT {
class SurveyViewCtrlC : public GSV::GeospatialViewCtrlC {  // the map beside the survey page
 public:
  explicit SurveyViewCtrlC(OBTModelC*);

 private:
  DrawHelperC m_drawing;
};

class ResultsViewControllerC : public GUI::ControllerC {  // the map page of the result
 public:
  ResultsViewControllerC(GUI::ControllerC& owner, OBTModelC*);
  bool CanRun(WhereToRunFlagT where) const override { return where == WTR_Tab; }
  void OnF5Pressed() override { m_owner.OnF5Pressed(); }

 private:
  GUI::ControllerC& m_owner;
  std::unique_ptr<DrawHelperC> m_drawing;
};
}
