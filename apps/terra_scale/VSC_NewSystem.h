#pragma once
#include "VSC_Model.h"

namespace VSC {
// names the ground system, stores it and offers it to the job
class NewCoordSystemControllerC : public GUI::GControllerC {
 public:
  explicit NewCoordSystemControllerC(TerraScaleModelC*);
  void OnControllerActivated() override;
  void OnF1Pressed() override;

 private:
  bool Store(const StringC& name);  // false: not stored, and the user knows why
  Ptr<TerraScaleModelC> m_model;
};
}
