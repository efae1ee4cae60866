#pragma once
#include "gui/Controller.h"

namespace ATY {
enum TaskT { TASK_Survey = 1, TASK_Items = 2 };

// What the user wants to do next.
class TasksControllerC : public GUI::ControllerC {
 public:
  explicit TasksControllerC(TaskT&);
  void OnF1Pressed() override;

 private:
  TaskT& m_task;
};
}
