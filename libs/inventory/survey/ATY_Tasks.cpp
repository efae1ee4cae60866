#include "inventory/survey/ATY_Tasks.h"

#include "base/HostTexts.h"
#include "gui/StandardDialog.h"

namespace ATY {
TasksControllerC::TasksControllerC(const StringC& title, const StringC& question, const TasksT& tasks, int& task)
    : m_task(task) {
  auto* page = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
  page->SetTitle(title);
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(question);
  for (const auto& [id, text] : tasks) {
    m_button = page->AddCtrl(std::make_unique<GUI::RadioButtonCtrlC>(text, id));
    m_button->SetId(id);
  }
  m_button->SetSelectedSibling(task);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
void TasksControllerC::OnF1Pressed() {
  m_task = m_button->GetSelectedSibling();
  Close(GUI::EC_KEY_CONT);
}
}
