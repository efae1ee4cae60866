#include "gui/StandardDialog.h"

#include "Focus.h"
#include "ValueFormat.h"
#include "gui/Complaint.h"

namespace GUI {
CtrlC* StandardDialogC::Keep(std::unique_ptr<CtrlC> ctrl) { return static_cast<CtrlC*>(Own(std::move(ctrl))); }

bool StandardDialogC::AddCtrl(CtrlC* kept) { return Place(kept); }

bool StandardDialogC::InsertNew(CtrlC* placed, std::unique_ptr<CtrlC> ctrl) {
  if (!ctrl || !placed || placed->GetParentWidget() != this) return false;
  return InsertBeforeCtrl(placed, Keep(std::move(ctrl)));
}

bool StandardDialogC::InsertBeforeCtrl(CtrlC* placed, CtrlC* kept) {
  if (!placed || !Place(kept, placed)) return false;
  const CtrlC* before = nullptr;
  for (WidgetC* w = GetFirstChild(); w != kept; w = w->GetNextSibling()) before = dynamic_cast<CtrlC*>(w);
  kept->m_group = before && before->m_group == placed->m_group ? placed->m_group : 0;
  return true;
}

bool StandardDialogC::ReplaceCtrl(CtrlC* placed, CtrlC* kept) {
  if (!placed || !kept || placed->GetParentWidget() != this || kept->IsAdded() || !Owns(kept)) return false;
  KeepCtrlsC keep;
  placed->CancelEdit();
  const int group = placed->m_group;
  const bool focused = placed->HasFocus();
  if (!Place(kept, placed)) return false;  // the end of the edit has changed the page already
  kept->m_group = group;
  if (focused) kept->SetFocus();
  return RemoveCtrl(placed);
}

bool StandardDialogC::RemoveCtrl(CtrlC* ctrl) {
  if (!Unplace(ctrl)) return false;
  ctrl->m_group = 0;
  return true;
}

bool StandardDialogC::DeleteCtrl(CtrlC* ctrl) { return Destroy(ctrl); }

bool StandardDialogC::Group(CtrlC* first, CtrlC* last) {
  if (!first || !last || first->GetParentWidget() != this) return false;
  const WidgetC* end = first;
  while (end && end != last) end = end->GetNextSibling();
  if (!end) return false;
  ++m_groups;
  for (WidgetC* w = first;; w = w->GetNextSibling()) {
    if (auto* ctrl = dynamic_cast<CtrlC*>(w)) ctrl->m_group = m_groups;
    if (w == last) break;
  }
  Touch();
  return true;
}

bool StandardDialogC::Group(int firstId, int lastId) { return Group(GetCtrl(firstId), GetCtrl(lastId)); }

InputValidationC::ResultT StandardDialogC::ValidateInput(BaseCtrlC*& wrong) {
  wrong = nullptr;
  auto result = InputValidationC::VR_Ok;
  FocusC::Walk(*this, [&](CtrlC& ctrl) {
    auto* line = dynamic_cast<BaseCtrlC*>(&ctrl);
    auto* input = dynamic_cast<InputValidationC*>(&ctrl);
    if (!line || !input || !ctrl.IsEnabled() || line->GetCtrlState() < BaseCtrlC::CS_ReadOnly ||
        !FocusC::IsVisible(ctrl))
      return false;
    result = input->ValidateInput();
    if (result == InputValidationC::VR_Ok) return false;
    wrong = line;
    return true;
  });
  return result;
}

bool StandardDialogC::ConfirmInput() {
  BaseCtrlC* wrong = nullptr;
  const auto result = ValidateInput(wrong);
  if (result == InputValidationC::VR_Ok) return true;
  if (result == InputValidationC::VR_Empty) Complain(*this, GetValueWish(wrong));
  if (wrong) wrong->SetFocus();
  return false;
}
}
