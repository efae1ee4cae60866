#pragma once
#include "VSC_Model.h"

namespace VSC {
// the grid system that the ground system is made from
class CoordSystemSelectionControllerC : public GUI::ControllerC {
 public:
  explicit CoordSystemSelectionControllerC(TerraScaleModelC*);
  void OnControllerActivated() override;
  void OnF1Pressed() override;

 private:
  bool Load(const StringC& name);  // false: the user has stopped, or cannot go on with it
  bool TakeGeoid(const ODM::DbGeoidModelC&);
  Ptr<TerraScaleModelC> m_model;
};
}
