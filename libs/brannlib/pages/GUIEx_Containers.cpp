/*
 * Keeps dependent controls in step with a tick or a choice. Children wait in the container, sorted
 * by choice, until AddToDialog hands them to the dialog in that order; from then on only plain
 * pointers to them remain here. Setters and events end in UpdateChildren, which derives what is
 * shown from the present state. A container can be the child of another, and hiding it then
 * reaches its own children too.
 */
#include "brannlib/pages/GUIEx_Containers.h"

namespace GUIEx {
namespace {
// The list of a line, which tells the line about every change of its selection.
class ChoiceC : public GUI::ComboBoxCtrlC {
 public:
  explicit ChoiceC(ComboBoxContainerCtrl& line) : m_line(line) {}
  bool SetSelectedId(int id) override {
    const bool ok = ComboBoxCtrlC::SetSelectedId(id);
    // After the base call, since the line reads the new selection back from this list.
    m_line.UpdateChildren();
    return ok;
  }

 private:
  ComboBoxContainerCtrl& m_line;
};
}

ContainerCtrl::~ContainerCtrl() = default;

bool ContainerCtrl::Take(int choice, std::unique_ptr<GUI::CtrlC> child) {
  const auto* m_ctrl = dynamic_cast<GUI::CtrlC*>(this);
  if (!child || !QTN_ASSERT(m_ctrl->IsAdded() == false)) return false;
  // Behind the children of the same choice, so they keep the order of adding: choices 1, 2, 2 and
  // then another 1 give 1, 1, 2, 2.
  const auto after = std::upper_bound(m_children.begin(), m_children.end(), choice,
                                      [](int wanted, const ChildT& c) { return wanted < c.choice; });
  GUI::CtrlC* ctrl = child.get();
  m_children.insert(after, ChildT{choice, ctrl, std::move(child)});
  return true;
}

bool ContainerCtrl::AddToDialog(GUI::StandardDialogC* dialog, bool group) {
  auto* m_ctrl = dynamic_cast<GUI::CtrlC*>(this);
  if (!QTN_ASSERT(dialog != NULL) || !QTN_ASSERT(m_ctrl->IsAdded() == false) || !dialog->AddCtrl(m_ctrl)) return false;
  GUI::CtrlC* last = nullptr;
  for (ChildT& child : m_children) {
    GUI::CtrlC* pCtrl = dialog->KeepCtrl(std::move(child.kept));
    auto* container = dynamic_cast<ContainerCtrl*>(pCtrl);
    if (container ? container->AddToDialog(dialog) : dialog->AddCtrl(pCtrl)) last = pCtrl;
  }
  // The frame has to reach the very last control. If the last child is a container, that is its
  // own last child, and so on down.
  while (auto* container = dynamic_cast<ContainerCtrl*>(last)) {
    if (container->m_children.empty()) break;
    last = container->m_children.back().ctrl;
  }
  if (group && last) dialog->Group(m_ctrl, last);
  // Only now, as the children must be in the dialog before they are shown or hidden.
  UpdateChildren();
  return true;
}

void ContainerCtrl::Show(GUI::CtrlC* child, bool shown) {
  const auto* line = dynamic_cast<const GUI::BaseCtrlC*>(child);
  // A disabled line stays hidden even when its choice or tick would show it.
  child->SetHidden(!shown || (line && line->GetCtrlState() == GUI::BaseCtrlC::CS_Disabled));
}

// ---- CheckBoxContainerCtrl

CheckBoxContainerCtrl::CheckBoxContainerCtrl(bool inverted) : m_inverted(inverted) {}

GUI::CtrlC* CheckBoxContainerCtrl::FirstChild() {
  // The place of the walk is kept in the container, so a second walk started inside a first one
  // disturbs it.
  m_nextChild = 0;
  return NextChild();
}
GUI::CtrlC* CheckBoxContainerCtrl::NextChild() {
  return m_nextChild < m_children.size() ? m_children[m_nextChild++].ctrl : nullptr;
}

void CheckBoxContainerCtrl::SetGreyChildren(bool grey) {
  m_grey = grey;
  UpdateChildren();
}

void CheckBoxContainerCtrl::UpdateChildren() {
  // Inverted and ticked gives false: the children count only without the tick.
  const bool active = IsChecked() != m_inverted;
  for (const ChildT& child : m_children) {
    // In grey mode inactive children stay visible and are disabled below; otherwise they vanish.
    Show(child.ctrl, !IsHidden() && (active || m_grey));
    if (m_grey) child.ctrl->SetEnabled(active && IsEnabled());
  }
}

void CheckBoxContainerCtrl::SetChecked(bool ticked) {
  CheckBoxCtrlC::SetChecked(ticked);
  UpdateChildren();
}
void CheckBoxContainerCtrl::SetHidden(bool hidden) {
  // The base goes first, because UpdateChildren asks IsHidden for the new state.
  CheckBoxCtrlC::SetHidden(hidden);
  UpdateChildren();
}
bool CheckBoxContainerCtrl::SetCtrlState(CtrlStateT state) {
  const bool ok = CheckBoxCtrlC::SetCtrlState(state);
  UpdateChildren();
  return ok;
}
void CheckBoxContainerCtrl::OnOwnEvent(int event) {
  CheckBoxCtrlC::OnOwnEvent(event);
  if (event == GUI::CE_Toggled) UpdateChildren();
}

// ---- ComboBoxContainerCtrl

ComboBoxContainerCtrl::ComboBoxContainerCtrl() { SetInputCtrl(std::make_unique<ChoiceC>(*this), IC_ComboBox); }

GUI::CtrlC* ComboBoxContainerCtrl::FirstChild() {
  m_nextChild = 0;
  return NextChild();
}
GUI::CtrlC* ComboBoxContainerCtrl::NextChild() {
  return m_nextChild < m_children.size() ? m_children[m_nextChild++].ctrl : nullptr;
}

void ComboBoxContainerCtrl::UpdateChildren() {
  const GUI::ComboBoxCtrlC* cmb = GetComboBoxInputCtrl();
  if (!QTN_ASSERT(cmb != NULL)) return;
  // Several children may share a choice and then appear together; an id without children hides
  // them all.
  for (const ChildT& child : m_children) Show(child.ctrl, !IsHidden() && child.choice == cmb->GetSelectedId());
}

bool ComboBoxContainerCtrl::SelectChoice(int choiceId) {
  GUI::ComboBoxCtrlC* cmb = GetComboBoxInputCtrl();
  // No update is needed here: the list is a ChoiceC, whose SetSelectedId does it.
  return QTN_ASSERT(cmb != NULL) && cmb->SetSelectedId(choiceId);
}

void ComboBoxContainerCtrl::SetHidden(bool hidden) {
  ComboLineCtrlC::SetHidden(hidden);
  UpdateChildren();
}

void ComboBoxContainerCtrl::OnOwnEvent(int event) {
  ComboLineCtrlC::OnOwnEvent(event);
  if (event == GUI::CE_SelectionChanged) UpdateChildren();
  if (event != GUI::CE_SelectionTaken) return;
  // Once a selection is taken, the focus goes to the first visible child that accepts it. The
  // hidden ones, which belong to other choices or are disabled, are passed over.
  for (const ChildT& child : m_children) {
    if (!child.ctrl->IsHidden() && child.ctrl->SetFocus()) return;
  }
}
}
