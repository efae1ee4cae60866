#include "Focus.h"
#include "Frame.h"
#include "gui/ComboBox.h"
#include "gui/SimpleCtrls.h"
#include "gui/Unattended.h"

namespace GUI {
// ---- selecting

bool FrameC::IsClosing(const AppBaseC& owner) const {
  for (const AppBaseC* o = &owner; o; o = Above(*o))
    if (Of(*o).closing) return true;
  return false;
}

// Settled: no hook of an activation is under way on the path, so that something can be shown at once.
bool FrameC::IsShownOn(const AppBaseC& owner, bool settled) const {
  const OwnerT& own = Of(owner);
  if (own.closing || own.removed || !own.activated || (settled && own.activating)) return false;
  if (dynamic_cast<const ApplicationC*>(&owner)) return GetFrontApp() == &owner;
  const AppBaseC* above = Above(owner);
  if (!above || Of(*above).stale || Of(*above).stack.empty() || !IsShownOn(*above, settled)) return false;
  const PlaceT& top = Of(*above).stack.back();
  if (!own.tabs) return static_cast<const AppBaseC*>(top.controller) == &owner;
  return top.dialog == own.tabs && static_cast<const AppBaseC*>(own.tabs->GetActivePageController()) == &owner;
}

bool FrameC::IsOnScreen(const AppBaseC& owner) const { return IsShownOn(owner, false); }

// Nobody may come for days to show what is begun beneath another page.
bool FrameC::GoesOnBeneath(const AppBaseC& owner) const {
  return UnattendedC::IsActive() && Of(owner).activated && !Of(owner).activating && !IsOnScreen(owner);
}

bool FrameC::Select(AppBaseC& owner, PlaceT child, bool show) {
  if (!IsThread()) return false;
  OwnerT& own = Of(owner);
  LifeT& life = Of(child);
  if (life.closing || IsClosing(owner)) return false;
  if (child.controller && !child.controller->CanRun(ControllerC::WTR_Window)) return false;
  ModalT* modal = show && IsPicker(owner) ? GetCurrentModal() : nullptr;
  if (modal && dynamic_cast<MessageDialogC*>(modal->dialog)) return false;  // its page would open unseen beneath
  ++own.selections;
  own.childClosed = false;
  if (std::exchange(own.stale, false)) own.stack.clear();
  if (own.home == PlaceT{}) own.home = child;
  if (own.stack.empty() || own.stack.back() != child) {
    std::erase(own.stack, child);
    own.stack.push_back(child);
    life.open = true;
    life.activated = false;
  }
  if (show && IsPicker(owner)) Hang(static_cast<ControllerC&>(owner), modal);
  if (show && !life.activated && IsShownOn(owner, true)) Show(&owner);
  if (child.controller && !life.activated && GoesOnBeneath(owner)) Activate(*child.controller);
  return true;
}

void FrameC::SelectHome(AppBaseC& owner) {
  OwnerT& own = Of(owner);
  if (own.closing || own.removed || (!own.stale && !own.stack.empty())) return;
  PlaceT home = own.home;
  if (home == PlaceT{} && !own.dialogs.empty()) home.dialog = own.dialogs.front().get();
  if (home == PlaceT{} && !own.controllers.empty() && dynamic_cast<ApplicationC*>(&owner))
    home.controller = own.controllers.front().get();
  if (home != PlaceT{}) Select(owner, home, false);
}

// A controller that a dialog owns as a control, or for one. Others without an owner are registered later.
bool FrameC::IsPicker(AppBaseC& owner) const {
  return !Above(owner) && dynamic_cast<ControllerC*>(&owner) &&
         (dynamic_cast<WidgetC*>(&owner) || dynamic_cast<ActivateSelectionI*>(&owner));
}

// Lays it over the page that opened it.
void FrameC::Hang(ControllerC& picker, ModalT* modal) {
  AppBaseC* host = GetInnermost();
  if (!host) host = GetFrontApp();
  if (!host || IsClosing(*host)) return;
  OwnerT& own = Of(picker);
  own.host = host;
  if (modal) modal->picker = &picker;
  own.open = own.activated = own.initialized = true;
  Of(*host).stack.push_back({&picker, nullptr});
  Cover(*AppOf(host));
}

bool FrameC::IsUnderPicker() const {
  const AppBaseC* owner = GetInnermost();
  while (owner && !Of(*owner).host) owner = Of(*owner).parent;
  return owner;
}

void FrameC::Unhang(ControllerC& picker, int result) {
  OwnerT& own = Of(picker);
  if (AppBaseC* host = std::exchange(own.host, nullptr)) std::erase(Of(*host).stack, PlaceT{&picker, nullptr});
  own.open = own.activated = own.closing = false;
  own.stale = true;
  if (auto* line = dynamic_cast<ActivateSelectionI*>(&picker)) line->OnSelectionDone(result);
}

// ---- showing

void FrameC::Show(AppBaseC* chosen) {
  const EnterC entered(*chosen);
  const PlaceT wanted = Of(*chosen).stack.back();
  while (ShowStep(chosen, wanted)) {
  }
}

FrameC::ReadinessT FrameC::Prepare(const PlaceT& place) {
  const LifeT& life = Of(place);
  if (life.closing || life.activating) return Busy;
  if (life.activated) return Ready;
  if (place.controller)
    Activate(*place.controller);
  else
    Activate(*place.dialog);
  return Prepared;
}

// Goes from the front application down to the page that is selected and runs the next hook that is due on the way.
// True: a hook ran, look again. After a selection in the middle of an event only what was chosen is shown; what comes
// back waits until the owners have heard of the closes.
bool FrameC::ShowStep(AppBaseC* chosen, const PlaceT& wanted) {
  ApplicationC* app = GetFrontApp();
  if (!app || m_apps.back()->starting) return false;
  if (!Of(*app).activated && !Of(*app).closing) {
    Activate(*app);
    return true;
  }
  if (Of(*app).covered && !Of(*app).closing && !IsUnderPicker()) {
    Of(*app).covered = false;
    const EnterC entered(*app);
    app->OnReturned();
    return true;
  }
  FrontT front;
  for (AppBaseC* owner = app;;) {
    const OwnerT& own = Of(*owner);
    if (own.closing || own.activating || (owner != chosen && IsReportWaiting(*owner))) return false;
    const bool empty = own.stale || own.stack.empty();
    if (owner == chosen && wanted != PlaceT{} && (empty || own.stack.back() != wanted)) return false;
    if (empty && !chosen && OnEmpty(*owner)) return true;
    if (empty) break;
    const PlaceT top = own.stack.back();
    if (const auto readiness = Prepare(top); readiness != Ready) return readiness == Prepared;
    if (top.controller) {
      owner = front.controller = top.controller;
      continue;
    }
    front.dialog = top.dialog;
    auto* tabs = dynamic_cast<TabbedDialogC*>(top.dialog);
    if (!tabs) break;
    front.pageController = tabs->GetActivePageController();
    if (front.pageController) {
      const PlaceT page{front.pageController, nullptr};
      if (const auto readiness = Prepare(page); readiness != Ready) return readiness == Prepared;
      const auto& steps = Of(*front.pageController).stack;
      if (!steps.empty() && steps.back().controller) {  // a step of the page covers the whole screen
        owner = std::exchange(front.pageController, nullptr);
        continue;
      }
    }
    front.page = tabs->GetShownPage();
    if (!front.page) break;
    if (const auto readiness = Prepare({nullptr, front.page}); readiness != Ready) return readiness == Prepared;
    break;
  }
  return BringToFront(front);
}

bool FrameC::BringToFront(const FrontT& now) {
  if (now == m_front) return false;
  const FrontT before = std::exchange(m_front, now);
  shift = false;
  if (before.controller && before.controller != now.controller) Of(*before.controller).covered = true;
  const bool appears = now.dialog && now.dialog != before.dialog;
  if (before.dialog && before.dialog != now.dialog) ShowMaps(*before.dialog, false);
  if (before.page && before.page != now.page) ShowMaps(*before.page, false);
  const bool isShown = now.controller != before.controller;
  if (now.controller) {
    const EnterC entered(*now.controller);
    if (std::exchange(Of(*now.controller).covered, false)) {
      now.controller->OnReturned();
      if (now.pageController && m_front == now) now.pageController->OnReturned();
    }
    if (isShown && m_front == now) now.controller->OnShown();
  }
  if (m_front == now && now.pageController) {
    const EnterC entered(*now.pageController);
    if (!std::exchange(Of(*now.pageController).pageShown, true)) now.pageController->OnPageShown();
    if (m_front == now && (isShown || now.pageController != before.pageController)) now.pageController->OnShown();
  }
  if (m_front == now && appears) {
    const EnterC entered(*now.dialog);
    now.dialog->OnShow();
  }
  if (m_front == now && now.page && (appears || now.page != before.page)) {
    const EnterC entered(*now.page);
    now.page->OnShow();
  }
  if (m_front == now && now.dialog) {
    ShowMaps(*now.dialog, true);
    if (now.page) ShowMaps(*now.page, true);
    FocusC::First(now.page ? *now.page : *now.dialog);
  }
  return true;
}

void FrameC::Activate(ApplicationC& app) {
  OwnerT& own = Of(app);
  const EnterC entered(app);
  own.activated = true;
  {
    const ScopedC activating(own.activating, true);
    app.OnApplicationActivated();
    SelectHome(app);
  }
}

void FrameC::Activate(ControllerC& controller) {
  OwnerT& own = Of(controller);
  own.activated = own.guarded = true;
  own.covered = own.touched = own.childClosed = false;
  own.nextGuard = 0;
  GoOnActivating(controller);
}

void FrameC::GoOnActivating(ControllerC& controller) {
  const EnterC entered(controller);
  try {
    if (RunGuards(controller)) Open(controller);
  } catch (const std::exception&) {
    Refuse(controller, EC_KEY_ESC);  // half made: back to the page beneath
    throw;
  }
}

// False: one of them said no, or is not ready yet; its close goes on from here.
bool FrameC::RunGuards(ControllerC& controller) {
  OwnerT& own = Of(controller);
  if (!std::exchange(own.initialized, true)) {
    const ScopedC activating(own.activating, true);
    controller.OnInitController();
  }
  while (!own.closing && !own.removed && own.nextGuard < own.guards.size()) {
    ControllerC& guard = *own.guards[own.nextGuard++];
    OwnerT& guarding = Of(guard);
    if (std::exchange(own.stale, false)) own.stack.clear();
    own.stack.push_back({&guard, nullptr});
    guarding.open = true;
    const ApplicationC* app = GetFrontApp();
    Activate(guard);
    if (!guarding.closing) {
      if (GetFrontApp() != app) guarding.covered = true;  // by an app that it started, before it ever was in front
      return false;
    }
    std::erase_if(m_reports, [&guard](const ReportT& report) { return report.closed.controller == &guard; });
    std::erase(own.stack, PlaceT{&guard, nullptr});
    guarding.open = guarding.activated = guarding.closing = false;
    guarding.stale = true;
    if (guarding.result != EC_KEY_CONT) Refuse(controller, guarding.result);
  }
  return !own.closing && !own.removed;
}

void FrameC::Open(ControllerC& controller) {
  OwnerT& own = Of(controller);
  own.guarded = false;
  {
    const ScopedC activating(own.activating, true);
    controller.OnControllerActivated();
    SelectHome(controller);
  }
  if (own.closing || own.removed) return;
  if (!own.stack.empty() && own.stack.back().dialog) Of(own.stack.back()).activated = false;
  const AppBaseC* above = Above(controller);
  if (above && Of(*above).listening) Listen(controller, true);
}

void FrameC::Activate(BaseDialogC& dialog) {
  DialogT& own = Of(dialog);
  const EnterC entered(dialog);
  const ScopedC activating(own.activating, true);
  own.activated = true;
  if (auto* tabs = dynamic_cast<TabbedDialogC*>(&dialog)) tabs->BeginVisit();
  if (!std::exchange(own.initialized, true)) dialog.OnInitDialog();
  if (own.closing || own.removed) return;
  ShowItems(dialog);
  own.refreshed = false;
  dialog.OnDialogActivated();
  if (own.closing || own.removed || own.refreshed) return;
  ShowItems(dialog);
  dialog.RefreshControls();
}

void FrameC::ShowMaps(BaseDialogC& dialog, bool shown) {
  auto* tabs = dynamic_cast<TabbedDialogC*>(&dialog);
  FocusC::Walk(dialog, [&](CtrlC& ctrl) {
    if (auto* map = dynamic_cast<GeospatialViewCtrlC*>(&ctrl)) map->ShowView(shown && (!tabs || tabs->IsMapShown()));
    return false;
  });
}

void FrameC::ShowItems(BaseDialogC& dialog) {
  if (ControllerC* controller = dialog.GetController()) controller->ShowItems(dialog);
}

BaseDialogC& FrameC::GetScreenOf(BaseDialogC& dialog) {
  const DialogT& own = Of(dialog);
  if (own.tabs) return *own.tabs;
  if (own.owner && Of(*own.owner).tabs) return *Of(*own.owner).tabs;
  return dialog;
}

void FrameC::ShowPage(TabbedDialogC& tabs) {
  changed = true;
  AppBaseC* owner = Of(tabs).owner;
  if (owner && IsShownOn(*owner, true) && Of(*owner).stack.back().dialog == &tabs && !Of(tabs).activating) Show(owner);
}

void FrameC::HidePage(TabbedDialogC& tabs) {
  ControllerC* page = tabs.GetActivePageController();
  if (!page || !std::exchange(Of(*page).pageShown, false)) return;
  const EnterC entered(*page);
  page->OnPageHidden();
}
}
