#pragma once
#include "brannlib/lists/GUIEx_VectorListIterator.h"
#include "gui/Controller.h"
#include "lists/JBC_TaskTable.h"
#include "model/JBC_Installation.h"

namespace JBC {
// What belongs to each type of tasks, for the administrator.
class TaskCfgTableController : public GUI::ControllerC {
 public:
  explicit TaskCfgTableController(TaskTypesC&);
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  void OnF3Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  enum { CTL_CfgTaskEdit = 4, DLG_TaskCfgTable = 4 };
  struct NumberT : StringC {
    explicit NumberT(const TaskCfg& type) : StringC(std::to_wstring(type.Id)) {}
  };
  TaskTypesC& m_types;
  std::vector<TaskCfg> m_rows;
  GUIEx::VectorListIterator<TaskCfg, NumberT> m_list;
};
}
