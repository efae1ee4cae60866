#pragma once
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "model/GVM_Model.h"

namespace GVM {
// Kind and spacings of the grid. Confirming keeps them, with the shifts.
class DefineGridControllerC : public GUI::ControllerC {
 public:
  explicit DefineGridControllerC(GroveMarkModelC*);
  void OnInitController() override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;

 private:
  GroveMarkModelC& m_model;
};

class DefineShiftControllerC : public GUI::ControllerC {
 public:
  explicit DefineShiftControllerC(GroveMarkModelC*);
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  GroveMarkModelC& m_model;
};
}
