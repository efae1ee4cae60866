#pragma once
#include "gui/Controller.h"
#include "model/CDT_Model.h"

namespace CDT {
// What the user wants to do next.
class TasksControllerC : public GUI::ControllerC {
 public:
  explicit TasksControllerC(PipelineModelC&);
  void OnF1Pressed() override;

 private:
  PipelineModelC& m_model;
};
}
