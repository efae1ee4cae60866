#pragma once
#include "gui/Controller.h"
#include "gui/SimpleCtrls.h"

namespace ATY {
// What the user wants to do next. Closes with EC_KEY_CONT.
class TasksControllerC : public GUI::ControllerC {
 public:
  using TasksT = std::vector<std::pair<int, StringC>>;
  TasksControllerC(const StringC& title, const StringC& question, const TasksT& tasks, int& task);
  void OnF1Pressed() override;

 private:
  int& m_task;
  GUI::RadioButtonCtrlC* m_button = nullptr;
};
}
