/*
 * Supplies the default hooks of controllers and, in GControllerC, ties model items to controls
 * with the same id. Values flow both ways: SetModel and OnItemChanged carry items to the controls,
 * OnUserEvent carries a control's value to its item. FrameC holds the dialogs, guards and parents
 * that the methods here look up.
 */
#include "gui/Controller.h"

#include "Focus.h"
#include "Frame.h"
#include "gui/Binding.h"

namespace GUI {
ControllerC::ControllerC() = default;
ControllerC::~ControllerC() = default;

bool ControllerC::CanRun(WhereToRunFlagT) const { return true; }
void ControllerC::OnInitController() {}
void ControllerC::OnControllerActivated() { FrameC::Get().SelectHome(*this); }
void ControllerC::OnReturned() {}
void ControllerC::OnShown() {}
void ControllerC::OnControllerClosed(int) {}
void ControllerC::OnPageShown() {}
void ControllerC::OnPageHidden() {}
void ControllerC::OnUserEvent(int, int) {}

bool ControllerC::RegisterGuard(int id, std::unique_ptr<ControllerC> guard) {
  if (!FrameC::IsThread() || !guard) return false;
  // Id and parent are set while the guard can still be reached through the pointer, which the push
  // below empties. A refused guard is destroyed on return.
  FrameC::Of(*guard).id = id;
  FrameC::Of(*guard).parent = this;
  FrameC::Of(*this).guards.push_back(std::move(guard));
  return true;
}

ApplicationC* ControllerC::GetApplication() const { return FrameC::AppOf(this); }
AppBaseC* ControllerC::GetParent() const { return FrameC::Of(*this).parent; }

void ControllerC::AddUserEventHandler(std::unique_ptr<UserEventHandlerC> handler) {
  if (!QTN_ASSERT(handler)) return;
  handler->m_owner = this;
  m_userEventHandlers.push_back(std::move(handler));
}

void ControllerC::TakeUserEvent(int event, int id) {
  bool told = false;
  // Counted by index because a handler may add another one while it runs, which would invalidate
  // iterators.
  for (std::size_t i = 0; i < m_userEventHandlers.size(); ++i) {
    UserEventHandlerC& handler = *m_userEventHandlers[i];
    // Handlers with their own m_handle all run; of those without, only the first does. For plain,
    // own, plain the third is skipped.
    if (handler.m_handle || !std::exchange(told, true)) handler.Handle(event, id);
  }
}

void ControllerC::OnF1Pressed() {
  const OwnerT& own = FrameC::Of(*this);
  // Without a usable dialog on the stack the key closes the controller itself.
  BaseDialogC* dialog = own.stale || own.stack.empty() ? nullptr : own.stack.back().dialog;
  if (dialog)
    dialog->Close(EC_KEY_CONT, true);
  else
    Close(EC_KEY_CONT, true);
}

// Added first, so it takes the one turn that handlers without m_handle share.
GControllerC::GControllerC() { AddUserEventHandler(std::make_unique<UserEventHandlerC>()); }

GControllerC::~GControllerC() = default;

bool GControllerC::SetModel(ModelC* model) {
  if (!ControllerC::SetModel(model)) return false;
  // The items of the former model must be let go before ShowItems attaches to those of the new
  // one.
  m_itemObserver.Detach();
  for (const auto& dialog : FrameC::Of(*this).dialogs)
    if (FrameC::Of(*dialog).initialized) ShowItems(*dialog);
  return true;
}

void GControllerC::ShowItems(BaseDialogC& dialog) {
  auto* model = dynamic_cast<GModelC*>(GetModel());
  if (!model) return;
  ItemsToDialog(*model, dialog);
  FocusC::Walk(
      dialog,
      [&](CtrlC& ctrl) {
        // Only items that have a control on the dialog are observed. Returning false keeps the
        // walk going through the remaining controls.
        if (model->HasItem(ctrl.GetId())) m_itemObserver.Attach(model->GetItemSubject(ctrl.GetId()));
        return false;
      },
      true);
}

void GControllerC::OnItemChanged(int item, int) {
  auto* model = dynamic_cast<GModelC*>(GetModel());
  for (const auto& dialog : FrameC::Of(*this).dialogs)
    FocusC::Walk(
        *dialog,
        [&](CtrlC& ctrl) {
          if (model && ctrl.GetId() == item) ItemToCtrl(*model, ctrl);
          return false;
        },
        true);
}

void GControllerC::OnUserEvent(int event, int ctrlId) {
  auto* model = dynamic_cast<GModelC*>(GetModel());
  // The dialog that sent the event goes before the active one, since the same id may stand on
  // both.
  const BaseDialogC* dialog = FrameC::Get().eventSource ? FrameC::Get().eventSource : GetActiveDialog();
  CtrlC* ctrl = model && dialog && model->HasItem(ctrlId) ? FocusC::Find(*dialog, ctrlId) : nullptr;
  if (ctrl) CtrlToItem(*model, *ctrl, event);
}
}
