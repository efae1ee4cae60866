#include "CDT_Tasks.h"

#include "CDT_Help.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace CDT {
namespace {
class TasksDialogC : public GUI::StandardDialogC {
 public:
  explicit TasksDialogC(int task) {
    SetTitle(Text(T_CDT_TASKS));
    SetHelp(*this, HELP_Tasks);
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(P_CDT_TASK_REQUEST));
    for (const auto& [value, text] : {std::pair(PMT_Survey, P_CDT_TASK_SURVEY),
                                      {PMT_Items, P_CDT_TASK_ITEMS},
                                      {PMT_WeldMapping, P_CDT_TASK_WELDS}}) {
      m_button = AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(Text(text), value));
      m_button->SetId(value);
    }
    m_button->SetSelectedSibling(task);
  }
  int GetTask() const { return m_button->GetSelectedSibling(); }

 private:
  GUI::RadioButtonCtrlC* m_button = nullptr;
};
}

TasksControllerC::TasksControllerC(PipelineModelC& model) : m_model(model) {
  AddDialog(1, std::make_unique<TasksDialogC>(model.mainTask), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void TasksControllerC::OnF1Pressed() {
  m_model.mainTask = TYPE_PipelineMainTasksT(dynamic_cast<TasksDialogC&>(*GetDialog(1)).GetTask());
  Close(GUI::EC_KEY_CONT);
}
}
