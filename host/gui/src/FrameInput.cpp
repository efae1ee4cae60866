#include "Focus.h"
#include "Frame.h"
#include "gui/Progress.h"

namespace GUI {
// ---- dialogs and input

ModalT* FrameC::GetModal(const BaseDialogC& dialog) const {
  for (ModalT* modal : m_modals)
    if (modal->dialog == &dialog) return modal;
  return nullptr;
}

ModalT* FrameC::GetCurrentModal() const {
  const auto waiting = std::find_if(m_modals.rbegin(), m_modals.rend(), [](const ModalT* m) { return !m->closed; });
  const bool isCovered = waiting != m_modals.rend() && (*waiting)->picker && Of(*(*waiting)->picker).host;
  return waiting == m_modals.rend() || isCovered ? nullptr : *waiting;
}

BaseDialogC* FrameC::GetCurrentDialog() const {
  if (const ModalT* modal = GetCurrentModal()) return modal->dialog;
  const AppBaseC* owner = GetInnermost();
  if (!owner) owner = GetFrontApp();
  if (!owner || Of(*owner).stale || Of(*owner).stack.empty()) return nullptr;
  BaseDialogC* dialog = Of(*owner).stack.back().dialog;
  return dialog && Of(*dialog).activated ? dialog : nullptr;
}

BaseDialogC* FrameC::GetActivePage(BaseDialogC& dialog) const {
  auto* tabs = dynamic_cast<TabbedDialogC*>(&dialog);
  BaseDialogC* page = tabs ? tabs->GetShownPage() : nullptr;
  return page ? page : &dialog;
}

BaseDialogC* FrameC::GetPageOf(const ControllerC& controller) {
  BaseDialogC* active = controller.GetActiveDialog();
  const OwnerT& own = Of(controller);
  return active || own.dialogs.empty() ? active : own.dialogs.front().get();
}

int FrameC::RunModal(BaseDialogC& dialog) {
  if (!IsThread() || !QTN_ASSERT(!GetModal(dialog))) return 0;
  ModalT modal{&dialog, m_running ? m_running : GetFrontApp()};
  modal.busy = std::exchange(busy, 0);
  modal.progress = progress.size();
  m_modals.push_back(&modal);
  struct DoneT {
    FrameC& frame;
    ModalT& modal;
    ~DoneT() {
      std::erase(frame.m_modals, &modal);
      frame.busy += modal.busy;
      frame.changed = true;
      FrameC::Of(*modal.dialog).open = FrameC::Of(*modal.dialog).activated = false;
    }
  } const done{*this, modal};
  const EnterC entered(dialog);
  shift = false;
  Of(dialog).open = true;
  Activate(dialog);
  if (!modal.closed) dialog.OnShow();
  if (!modal.closed) FocusC::First(*GetActivePage(dialog));
  RunUntil([&modal] { return modal.closed; });
  return modal.result;
}

std::array<FKDef, FK_COUNT> FrameC::GetKeys(const BaseDialogC* dialog) const {
  std::vector<const FunctionKeyEventI*> layers;
  if (const ProgressDialogC* working = GetProgress())
    layers = {working};
  else if (dialog && GetModal(*dialog))
    layers = {dialog};
  else {
    if (dialog && Of(*dialog).tabs) dialog = Of(*dialog).tabs;
    const AppBaseC* owner = dialog ? Of(*dialog).owner : GetFrontApp();
    if (owner && Of(*owner).tabs) {
      dialog = Of(*owner).tabs;
      owner = Of(*dialog).owner;
    }
    if (auto* tabs = dynamic_cast<const TabbedDialogC*>(dialog)) {
      if (const BaseDialogC* page = tabs->GetShownPage()) layers.push_back(page);
      if (const ControllerC* page = tabs->GetActivePageController()) layers.push_back(page);
    }
    if (dialog) layers.push_back(dialog);
    if (owner) layers.push_back(owner);
    if (const ApplicationC* app = AppOf(owner)) layers.push_back(app);
  }
  std::array<FKDef, FK_COUNT> keys;
  for (int key = 0; key < FK_COUNT; ++key) {
    keys[key].bEnabled = false;
    const auto layer =
        std::find_if(layers.begin(), layers.end(), [key](const auto* l) { return l->HasFunctionKey(key); });
    if (layer != layers.end()) keys[key] = (*layer)->GetFunctionKey(key);
  }
  return keys;
}

void FrameC::Touch(const BaseDialogC& dialog) {
  const DialogT& own = Of(dialog);
  for (const AppBaseC* owner = own.tabs ? Of(*own.tabs).owner : own.owner; owner; owner = Above(*owner))
    Of(*owner).touched = true;
}

ProgressDialogC* FrameC::GetProgress() const {
  const size_t covered = m_modals.empty() ? 0 : m_modals.back()->progress;
  return progress.size() > covered ? progress.back() : nullptr;
}

void FrameC::DropComplaint(BaseDialogC& dialog) {
  for (BaseDialogC* page : {&dialog, GetActivePage(dialog)}) {
    changed = changed || !Of(*page).complaint.IsEmpty();
    Of(*page).complaint.Empty();
  }
}

bool FrameC::Input(const std::function<bool(BaseDialogC*)>& handle, bool isRelease) {
  if (!IsThread() || busy > 0 || GetProgress()) return false;
  bool done = false;
  BSS::EventQueueC::Ui().RunNow([&] {
    m_levels.resize(std::max(m_levels.size(), std::size_t(GetDepth() + 1)));
    m_levels[GetDepth()].known = true;
    try {
      BaseDialogC* dialog = GetCurrentDialog();
      if (dialog && !isRelease) DropComplaint(*dialog);
      done = handle(dialog);
    } catch (const std::exception&) {
      OnException();
    }
  });
  return done;
}

bool FrameC::PressKey(BaseDialogC& dialog, int key) {
  const EnterC entered(dialog);
  const KeepCtrlsC keep;
  CtrlC* focused = FocusC::Get(*GetActivePage(dialog));
  if (focused && !focused->FinishEdit()) return false;
  const FKDef definition = GetKeys(&dialog)[key];
  if (!definition.bEnabled || !definition.poOwner) return false;
  if (!GetModal(dialog)) Touch(dialog);
  shift = false;
  m_pressedKey = key % SHFK1;
  m_idleSince.reset();
  std::optional<EnterC> owner;
  if (auto* base = dynamic_cast<AppBaseC*>(definition.poOwner))
    owner.emplace(*base);
  else if (auto* page = dynamic_cast<BaseDialogC*>(definition.poOwner))
    owner.emplace(*page);
  definition.poOwner->Press(FncKeys(key));
  return true;
}

int FrameC::GetFreshKey() const {
  constexpr auto reaction = std::chrono::seconds(1);
  const bool isSeen = m_idleSince && BSS::ClockC::Instance().Tick() - *m_idleSince >= reaction;
  return isSeen ? -1 : m_pressedKey;
}

// What lies beneath the settings or the like ends, too. The one in front is asked as it closes.
bool FrameC::MayQuitBeneath(AppBaseC& owner) {
  const OwnerT& own = Of(owner);
  const auto stack = own.stale ? std::vector<PlaceT>() : own.stack;
  for (auto place = stack.rbegin(); place != stack.rend(); ++place) {
    if (std::find(own.stack.begin(), own.stack.end(), *place) == own.stack.end()) continue;  // removed meanwhile
    ControllerC* controller = place->controller;
    if (!controller) continue;
    const EnterC entered(*controller);
    if (!MayQuitBeneath(*controller)) return false;
    if (controller != GetInnermost() && !controller->ConfirmClose(false)) return false;
  }
  return true;
}

bool FrameC::MayQuit() {
  ApplicationC* app = GetFrontApp();
  if (!app || IsUnderPicker()) return true;  // a list over a page closes alone
  const EnterC entered(*app);
  return app->ConfirmClose(false) && MayQuitBeneath(*app);
}

bool FrameC::Quit() {
  ApplicationC* app = GetFrontApp();
  if (!app) return false;
  const EnterC entered(*app);
  if (!IsUnderPicker() && !app->OnCloseRequest()) return true;
  if (ControllerC* innermost = GetInnermost())
    innermost->Close(EC_KEY_QUIT, true);
  else if (MayQuit())
    app->Close(EC_KEY_QUIT);
  return true;
}
}
