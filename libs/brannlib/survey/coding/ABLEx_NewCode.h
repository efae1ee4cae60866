#pragma once
#include "gui/Controller.h"
#include "gui/Inputs.h"
#include "measure/SurveyModel.h"

namespace ABLEx {
class NewCodeControllerC : public GUI::ControllerC {  // F1 makes a point code of that name and gives it to the model
 public:
  NewCodeControllerC(ABL::SurveyModelC*, const StringC& title);
  ~NewCodeControllerC() override;
  void OnF1Pressed() override;

 private:
  Ptr<ABL::SurveyModelC> m_model;
  GUI::EditStringCtrlC* m_name;
};
}
