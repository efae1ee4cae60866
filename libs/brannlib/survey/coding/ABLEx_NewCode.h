#pragma once
#include "gui/Controller.h"
#include "gui/Inputs.h"
#include "measure/SurveyModel.h"

namespace ABLEx {
// A page for a new point code: F1 makes one of that name and gives it to the model.
class NewCodeControllerC : public GUI::ControllerC {
 public:
  NewCodeControllerC(ABL::SurveyModelC*, const StringC& title);
  ~NewCodeControllerC() override;
  void OnF1Pressed() override;

 private:
  Ptr<ABL::SurveyModelC> m_model;
  GUI::EditStringCtrlC* m_name;
};
}
