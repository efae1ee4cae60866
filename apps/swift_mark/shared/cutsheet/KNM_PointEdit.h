#pragma once
#include "gui/Controller.h"
#include "measure/SurveyModel.h"
#include "model/KNM_StakedPoint.h"

namespace KNM {
// Id and code of a staked point. Its place and results stay as they were measured.
class PointEditControllerC : public GUI::ControllerC {
 public:
  explicit PointEditControllerC(const StakedPointS&);
  void OnInitController() override;
  void OnReturned() override;
  void OnF1Pressed() override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;

 private:
  void Take(const StakedPointS&);
  StakedPointS m_point;
  Ptr<ABL::CommonSurveyModelC> m_survey;  // holds the input
  class ResultPageC* m_page = nullptr;
};

// In the caller's transaction. An id that another point has makes this one more position of it. A design point that has
// the id of its peg keeps it.
KNM_API void RenamePoint(const ODM::DbTechnicalPointRefC&, const StringC& id);
}
