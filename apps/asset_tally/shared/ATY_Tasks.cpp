#include "ATY_Tasks.h"

#include "ATY_Texts.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace ATY {
namespace {
class TasksDialogC : public GUI::StandardDialogC {
 public:
  explicit TasksDialogC(TaskT task) {
    SetTitle(Text(T_ATY_TASKS));
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(P_ATY_TASK_REQUEST));
    m_survey = AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(Text(P_ATY_TASK_SURVEY), TASK_Survey));
    m_survey->SetId(TASK_Survey);
    AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(Text(P_ATY_TASK_EDIT), TASK_Items))->SetId(TASK_Items);
    m_survey->SetSelectedSibling(task);
  }
  TaskT GetTask() const { return TaskT(m_survey->GetSelectedSibling()); }

 private:
  GUI::RadioButtonCtrlC* m_survey;
};
}

TasksControllerC::TasksControllerC(TaskT& task) : m_task(task) {
  AddDialog(1, std::make_unique<TasksDialogC>(task), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void TasksControllerC::OnF1Pressed() {
  m_task = dynamic_cast<TasksDialogC&>(*GetDialog(1)).GetTask();
  Close(GUI::EC_KEY_CONT);
}
}
