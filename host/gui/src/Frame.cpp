#include "Frame.h"

#include "Focus.h"
#include "base/Log.h"
#include "base/Queue.h"
#include "base/TestHost.h"
#include "gui/ComboBox.h"
#include "gui/Progress.h"
#include "gui/Script.h"
#include "gui/SimpleCtrls.h"
#include "gui/TabbedController.h"

namespace GUI {
namespace {
BSS::EventQueueC& Queue() { return BSS::EventQueueC::Ui(); }

template <class T>
class ScopedC {  // sets a value for a scope and puts the former one back
 public:
  ScopedC(T& place, T value) : m_place(place), m_former(std::exchange(place, std::move(value))) {}
  ScopedC(const ScopedC&) = delete;
  ~ScopedC() { m_place = m_former; }

 private:
  T& m_place;
  T m_former;
};

const bool s_resets = (BSS::TestHostC::AtReset([] { FrameC::Get().Reset(); }), true);
}

LifeT::LifeT() : birth(FrameC::Get().NextBirth()) {}

EnterC::~EnterC() {
  for (const auto& entries : m_entries) --*entries;
  FrameC::Get().m_running = m_former;
}

void EnterC::Add(const LifeT& life) {
  ++*life.entries;
  m_entries.push_back(life.entries);
}

void EnterC::Add(const AppBaseC* owner) {
  for (; owner; owner = FrameC::Above(*owner)) {
    const OwnerT& own = FrameC::Of(*owner);
    Add(static_cast<const LifeT&>(own));
    if (own.tabs) Add(static_cast<const LifeT&>(FrameC::Of(*own.tabs)));
    if (auto* app = dynamic_cast<const ApplicationC*>(owner)) FrameC::Get().m_running = const_cast<ApplicationC*>(app);
  }
}

void EnterC::Add(const BaseDialogC& dialog) {
  const DialogT& own = FrameC::Of(dialog);
  Add(static_cast<const LifeT&>(own));
  if (own.tabs)
    Add(*own.tabs);
  else
    Add(own.owner);
}

FrameC& FrameC::Get() {
  static auto* frame = new FrameC;  // objects of apps may outlive every static one
  return *frame;
}

bool FrameC::IsThread() { return QTN_ASSERT(BSS::EventQueueC::Ui().IsUiThread()); }

ApplicationC* FrameC::AppOf(const AppBaseC* owner) {
  for (; owner; owner = Above(*owner))
    if (auto* app = dynamic_cast<const ApplicationC*>(owner)) return const_cast<ApplicationC*>(app);
  return nullptr;
}

// ---- applications

bool FrameC::Start(std::unique_ptr<ApplicationC> app, int id, int command, int kind) {
  if (!IsThread() || !QTN_ASSERT(app)) return false;
  ApplicationC& started = *app;
  if (id != 0) started.SetApplId(id);
  auto entry = std::make_unique<AppT>(AppT{std::move(app), started.GetApplId(), command, kind, GetFrontApp()});
  AppT& running = *entry;
  CoverFront();
  m_apps.push_back(std::move(entry));
  OwnerT& own = Of(started);
  own.open = own.initialized = true;
  const EnterC entered(started);
  TellListeners();
  try {
    started.OnInitApplication();
    appStarted.Notify(running.id, command);
  } catch (...) {
    running.starting = false;
    CloseOwner(started, EC_KEY_QUIT);
    throw;
  }
  running.starting = false;
  if (own.closing) return true;  // the end of the turn completes it
  while (ShowStep(&started, {})) {
  }
  TellListeners();
  if (Queue().GetDepth() == 0) Queue().Post([] {});  // somebody has to end a turn
  return true;
}

bool FrameC::Raise(int id) {
  const auto found = std::find_if(m_apps.begin(), m_apps.end(), [id](const auto& entry) { return entry->id == id; });
  if (!IsThread() || id == 0 || found == m_apps.end() || Of(*(*found)->app).closing) return false;
  if (found + 1 == m_apps.end()) return true;
  CoverFront();
  std::rotate(found, found + 1, m_apps.end());
  Queue().Post([] {});  // shown at the end of this turn, or of the next one
  return true;
}

ControllerC* FrameC::GetInnermost() const {
  ControllerC* innermost = nullptr;
  for (const AppBaseC* owner = GetFrontApp(); owner;) {
    const OwnerT& own = Of(*owner);
    if (own.stale || own.stack.empty()) break;
    if (ControllerC* controller = own.stack.back().controller)
      owner = innermost = controller;
    else if (auto* tabs = dynamic_cast<TabbedDialogC*>(own.stack.back().dialog)) {
      owner = tabs->GetActivePageController();  // a step that it opened covers the whole screen
      if (!owner || Of(*owner).stack.empty() || !Of(*owner).stack.back().controller) break;
    } else
      break;
  }
  return innermost;
}

void FrameC::CloseAll(int result) {
  if (!IsThread()) return;
  for (ModalT* modal : std::vector(m_modals)) CloseModalsOf(modal->askedBy, MessageDialogC::MBR_TimeOut);
  for (auto i = m_apps.size(); i-- > 0;)
    if (!Of(*m_apps[i]->app).closing) CloseOwner(*m_apps[i]->app, result);
}

void FrameC::SendClosed(int id, int command, ApplicationC* over) {
  if (id == 0 && command == 0) return;
  ++m_noticesWaiting;
  Queue().Post([this, id, command, over] {
    struct DoneT {
      int& waiting;
      ~DoneT() { waiting = std::max(0, waiting - 1); }
    } const done{m_noticesWaiting};
    appClosed.Notify(id, command);
    const bool runs =
        std::any_of(m_apps.begin(), m_apps.end(), [over](const auto& entry) { return entry->app.get() == over; });
    if (!runs) return;
    const EnterC entered(*over);
    over->GetSubject().Notify(command, id);
  });
}

void FrameC::CoverFront() {
  if (m_front.controller) Of(*m_front.controller).covered = true;
  if (m_front.dialog) ShowMaps(*m_front.dialog, false);
  if (m_front.page) ShowMaps(*m_front.page, false);
  m_front = {};
}

// ---- activation listeners

void FrameC::AddListener(AppBaseC& owner, ActivateListenerI& listener, std::unique_ptr<ActivateListenerI> owned) {
  OwnerT& own = Of(owner);
  own.listeners.push_back(std::make_shared<ListenerT>(ListenerT{&listener, std::move(owned), listener.m_life}));
  if (!own.listening) return;
  Queue().Post([own = std::weak_ptr(owner.m_own), added = std::weak_ptr(own.listeners.back())] {
    const auto owner = own.lock();
    const auto listener = added.lock();
    if (!owner || !listener || !owner->listening || listener->told || listener->life.expired()) return;
    listener->told = true;
    listener->listener->OnActivated();
  });
}

void FrameC::Listen(AppBaseC& owner, bool on) {
  const auto own = owner.m_own;
  if (own->listening == on) return;
  own->listening = on;
  for (const auto& listener : std::vector(own->listeners)) {
    if (listener->told == on || listener->life.expired()) continue;
    listener->told = on;
    on ? listener->listener->OnActivated() : listener->listener->OnDeactivated();
  }
  for (const PlaceT& place : std::vector(own->stack)) {
    const auto follow = [on](ControllerC* controller) {
      if (controller && (!on || (Of(*controller).activated && !Of(*controller).guarded))) Get().Listen(*controller, on);
    };
    follow(place.controller);
    if (auto* tabs = dynamic_cast<TabbedDialogC*>(place.dialog))
      for (int i = 0; i < tabs->GetPageCount(); ++i) follow(tabs->GetPageController(i));
  }
}

void FrameC::TellListeners() {
  std::vector<ApplicationC*> on, off;
  bool front = true;
  for (auto entry = m_apps.rbegin(); entry != m_apps.rend(); ++entry) {
    ApplicationC* app = (*entry)->app.get();
    const OwnerT& own = Of(*app);
    if (own.listening != (front && own.activated)) (own.listening ? off : on).push_back(app);
    // a single screen without a number is part of the app beneath
    if ((*entry)->id != 0 || !dynamic_cast<SingleControllerAppC*>(app)) front = false;
  }
  for (ApplicationC* app : off) Listen(*app, false);
  for (ApplicationC* app : on) Listen(*app, true);
}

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

bool FrameC::Select(AppBaseC& owner, PlaceT child, bool show) {
  if (!IsThread()) return false;
  OwnerT& own = Of(owner);
  LifeT& life = Of(child);
  if (life.closing || IsClosing(owner)) return false;
  if (child.controller && !child.controller->CanRun(ControllerC::WTR_Window)) return false;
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
  if (show) Hang(owner);
  if (show && !life.activated && IsShownOn(owner, true)) Show(&owner);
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

// A controller that nobody registered lies over the page that opened it.
void FrameC::Hang(AppBaseC& owner) {
  auto* box = dynamic_cast<ControllerC*>(&owner);
  if (!box || Above(owner) || !GetFrontApp() || Of(owner).removed) return;
  OwnerT& own = Of(owner);
  // Only what a dialog owns as a control, or for one. Others are registered later, and their constructors select pages,
  // too.
  if (!dynamic_cast<WidgetC*>(&owner) && !dynamic_cast<ActivateSelectionI*>(&owner)) return;
  AppBaseC* host = GetInnermost();
  if (!host) host = GetFrontApp();
  if (IsClosing(*host)) return;
  own.host = host;
  own.open = own.activated = own.initialized = true;
  Of(*host).stack.push_back({box, nullptr});
}

void FrameC::Unhang(ControllerC& box, int result) {
  OwnerT& own = Of(box);
  if (AppBaseC* host = std::exchange(own.host, nullptr)) std::erase(Of(*host).stack, PlaceT{&box, nullptr});
  own.open = own.activated = own.closing = false;
  own.stale = true;
  if (auto* line = dynamic_cast<ActivateSelectionI*>(&box)) line->OnSelectionDone(result);
}

// ---- showing

void FrameC::Show(AppBaseC* chosen) {
  const EnterC entered(*chosen);
  const PlaceT wanted = Of(*chosen).stack.back();
  while (ShowStep(chosen, wanted)) {
  }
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
  FrontT front;
  for (AppBaseC* owner = app;;) {
    OwnerT& own = Of(*owner);
    if (own.closing || own.activating) return false;
    if (owner != chosen && IsReportWaiting(*owner)) return false;
    if (owner == chosen && wanted != PlaceT{} && (own.stack.empty() || own.stack.back() != wanted)) return false;
    if (own.stale || own.stack.empty()) {
      if (!chosen && OnEmpty(*owner)) return true;
      break;
    }
    const PlaceT top = own.stack.back();
    const LifeT& life = Of(top);
    if (life.closing || life.activating) return false;
    if (top.controller) {
      if (!life.activated) {
        Activate(*top.controller);
        return true;
      }
      owner = front.controller = top.controller;
      continue;
    }
    if (!life.activated) {
      Activate(*top.dialog);
      return true;
    }
    front.dialog = top.dialog;
    auto* tabs = dynamic_cast<TabbedDialogC*>(top.dialog);
    if (!tabs) break;
    if (ControllerC* page = tabs->GetActivePageController()) {
      const OwnerT& paged = Of(*page);
      if (paged.closing || paged.activating) return false;
      if (!paged.activated) {
        Activate(*page);
        return true;
      }
      if (!paged.stack.empty() && paged.stack.back().controller) {
        owner = page;
        continue;
      }
      front.pageController = page;
    }
    front.page = tabs->GetShownPage();
    if (front.page && Of(*front.page).activating) return false;
    if (front.page && !Of(*front.page).activated) {
      Activate(*front.page);
      return true;
    }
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
  if (now.controller) {
    const EnterC entered(*now.controller);
    if (std::exchange(Of(*now.controller).covered, false)) {
      now.controller->OnReturned();
      if (now.pageController && m_front == now) now.pageController->OnReturned();
    }
  }
  if (m_front == now && now.pageController && !std::exchange(Of(*now.pageController).pageShown, true)) {
    const EnterC entered(*now.pageController);
    now.pageController->OnPageShown();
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
  const EnterC entered(controller);
  own.activated = own.guarded = true;
  own.covered = own.touched = own.childClosed = false;
  own.nextGuard = 0;
  if (!std::exchange(own.initialized, true)) {
    const ScopedC activating(own.activating, true);
    controller.OnInitController();
  }
  GoOnActivating(controller);
}

void FrameC::GoOnActivating(ControllerC& controller) {
  OwnerT& own = Of(controller);
  const EnterC entered(controller);
  while (own.nextGuard < own.guards.size()) {
    if (own.closing || own.removed) return;
    ControllerC& guard = *own.guards[own.nextGuard++];
    OwnerT& guarding = Of(guard);
    if (std::exchange(own.stale, false)) own.stack.clear();
    own.stack.push_back({&guard, nullptr});
    guarding.open = true;
    Activate(guard);
    if (!guarding.closing) return;  // it asks the user, or measures: its close goes on from here
    std::erase_if(m_reports, [&guard](const ReportT& report) { return report.closed.controller == &guard; });
    std::erase(own.stack, PlaceT{&guard, nullptr});
    guarding.open = guarding.activated = guarding.closing = false;
    guarding.stale = true;
    if (guarding.result != EC_KEY_CONT) return Refuse(controller, guarding.result);
  }
  if (own.closing || own.removed) return;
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

// ---- closing

bool FrameC::IsReportWaiting(const AppBaseC& owner) const {
  return std::any_of(m_reports.begin(), m_reports.end(),
                     [&owner](const ReportT& report) { return report.owner == &owner; });
}

void FrameC::DropReports(const AppBaseC& owner) {
  std::erase_if(m_reports, [&owner](const ReportT& report) { return report.owner == &owner; });
}

void FrameC::CloseOwner(AppBaseC& owner, int result) {
  OwnerT& own = Of(owner);
  own.closing = true;
  own.result = result;
  const int depth = std::max(1, GetDepth());
  if (auto* app = dynamic_cast<ApplicationC*>(&owner)) {
    m_reports.push_back({{}, app, nullptr, depth});
    CloseModalsOf(app, MessageDialogC::MBR_TimeOut);
  } else if (auto* controller = dynamic_cast<ControllerC*>(&owner)) {
    const EnterC entered(owner);
    m_reports.push_back({{controller, nullptr}, nullptr, Above(owner), depth});
    CloseChildren(owner, result);
    if (own.activated && !own.host) controller->OnControllerClosed(result);
    if (m_front.controller == controller) m_front = {};
  }
  if (Queue().GetDepth() == 0) Queue().Post([] {});
}

void FrameC::CloseChildren(AppBaseC& owner, int result) {
  OwnerT& own = Of(owner);
  DropReports(owner);
  const auto stack = own.stale ? std::vector<PlaceT>() : own.stack;
  for (auto place = stack.rbegin(); place != stack.rend(); ++place) {
    if (std::find(own.stack.begin(), own.stack.end(), *place) == own.stack.end()) continue;  // removed meanwhile
    LifeT& life = Of(*place);
    const bool tell = life.activated && !life.closing;
    life.closing = true;
    if (ControllerC* controller = place->controller) {
      const EnterC entered(*controller);
      if (tell) {
        CloseChildren(*controller, result);
        if (Of(*controller).host)
          Unhang(*controller, result);
        else if (!Of(*controller).guarded)
          controller->OnControllerClosed(result);
      }
      Listen(*controller, false);
      Of(*controller).stale = true;
      if (m_front.controller == controller) m_front = {};
    } else {
      const EnterC entered(*place->dialog);
      if (tell) {
        if (auto* tabs = dynamic_cast<TabbedDialogC*>(place->dialog)) CloseTabs(*tabs, result);
        ShowMaps(*place->dialog, false);
        place->dialog->OnDialogClosed(result);
      }
      if (m_front.dialog == place->dialog) m_front.dialog = m_front.page = nullptr;
    }
    life.open = life.activated = life.closing = false;
  }
  own.stale = true;
}

void FrameC::CloseTabs(TabbedDialogC& tabs, int result) {
  HidePage(tabs);
  for (int i = tabs.GetPageCount(); i-- > 0;) {
    if (ControllerC* page = tabs.GetPageController(i)) {
      OwnerT& own = Of(*page);
      if (!std::exchange(own.activated, false)) continue;
      const EnterC entered(*page);
      CloseChildren(*page, result);
      if (!own.guarded) page->OnControllerClosed(result);
      Listen(*page, false);
    } else if (BaseDialogC* page = tabs.GetPage(i); page && std::exchange(Of(*page).activated, false)) {
      const EnterC entered(*page);
      ShowMaps(*page, false);
      page->OnDialogClosed(result);
    }
  }
}

bool FrameC::CloseDialog(BaseDialogC& dialog, int result, bool validate) {
  if (!IsThread()) return false;
  DialogT& own = Of(dialog);
  const EnterC entered(dialog);
  ModalT* modal = GetModal(dialog);
  if (!modal && own.tabs) return own.tabs->Close(result, validate);
  if (!modal && own.owner && Of(*own.owner).tabs && Of(*own.owner).stack.size() <= 1)
    return Of(*own.owner).tabs->Close(result, validate);
  const auto isOver = [&] { return modal ? modal->closed : !own.open || own.closing || IsClosing(*own.owner); };
  if (isOver()) return true;
  if (validate) {
    const bool esc = result == EC_KEY_ESC;
    auto* controller = modal || Of(*own.owner).stack.size() > 1 ? nullptr : dynamic_cast<ControllerC*>(own.owner);
    if (!(controller ? controller->ConfirmClose(esc) : dialog.ConfirmClose(esc))) return false;
    if (!isOver() && !esc && result != EC_KEY_QUIT) dialog.UpdateData();
    if (isOver()) return true;
  }
  own.result = result;
  if (modal) {
    modal->closed = true;
    modal->result = result;
    own.open = own.activated = false;
  } else {
    own.closing = true;
    std::erase(Of(*own.owner).stack, PlaceT{nullptr, &dialog});
    if (m_front.dialog == &dialog) m_front.dialog = nullptr;
    if (!m_front.dialog || m_front.page == &dialog) m_front.page = nullptr;
    m_reports.push_back({{nullptr, &dialog}, nullptr, own.owner, std::max(1, GetDepth())});
    if (Queue().GetDepth() == 0) Queue().Post([] {});
  }
  if (auto* tabs = dynamic_cast<TabbedDialogC*>(&dialog)) CloseTabs(*tabs, result);
  ShowMaps(dialog, false);
  dialog.OnDialogClosed(result);
  return true;
}

void FrameC::CloseModalsOf(const ApplicationC* app, int result) {
  for (ModalT* modal : std::vector(m_modals)) {
    if (modal->closed || modal->askedBy != app) continue;
    modal->closed = true;
    modal->result = result;
    const EnterC entered(*modal->dialog);
    modal->dialog->OnDialogClosed(result);
  }
}

// Completes the oldest close that was asked for at this depth or deeper, and whose object has no code on the stack any
// more.
bool FrameC::CompleteOne(int depth) {
  const auto found = std::find_if(m_reports.begin(), m_reports.end(), [depth](const ReportT& report) {
    const LifeT& life = report.app ? Of(*report.app) : Of(report.closed);
    return report.depth >= depth && *life.entries == 0;
  });
  if (found == m_reports.end()) return false;
  const ReportT report = *found;
  m_reports.erase(found);
  if (report.app)
    Complete(*report.app);
  else if (report.closed.controller)
    Complete(*report.closed.controller, report.owner);
  else {
    DialogT& own = Of(*report.closed.dialog);
    own.open = own.activated = own.closing = false;
    Report(*report.owner, report.closed, own.id, own.result);
  }
  return true;
}

void FrameC::Complete(ControllerC& controller, AppBaseC* owner) {
  OwnerT& own = Of(controller);
  own.open = own.activated = own.closing = false;
  own.stale = true;
  Listen(controller, false);
  if (own.host) return Unhang(controller, own.result);
  if (!owner) return;
  OwnerT& above = Of(*owner);
  std::erase(above.stack, PlaceT{&controller, nullptr});
  const bool guard =
      std::any_of(above.guards.begin(), above.guards.end(), [&](const auto& g) { return g.get() == &controller; });
  if (!guard) {
    above.lastClosed = own.id;
    above.lastTouched = own.touched;
    closed.push_back({dynamic_cast<ApplicationC*>(owner) ? -1 : above.id, own.id, own.result});
    Report(*owner, {&controller, nullptr}, own.id, own.result);
  } else if (own.result == EC_KEY_CONT)
    GoOnActivating(static_cast<ControllerC&>(*owner));
  else
    Refuse(static_cast<ControllerC&>(*owner), own.result);
}

// A guard said no: closed without ever having been activated.
void FrameC::Refuse(ControllerC& controller, int result) {
  OwnerT& own = Of(controller);
  if (own.closing || own.removed) return;
  own.closing = true;
  own.result = result;
  if (m_front.controller == &controller) m_front = {};
  m_reports.push_back({{&controller, nullptr}, nullptr, Above(controller), std::max(1, GetDepth())});
}

void FrameC::Report(AppBaseC& owner, PlaceT child, int id, int result) {
  const auto own = owner.m_own;
  const EnterC entered(owner);
  own->childClosed = true;
  own->lastResult = result;
  own->quitAsked = false;
  const unsigned selections = own->selections;
  if (child.dialog)
    owner.OnActiveDialogClosed(id, result);
  else
    owner.OnActiveControllerClosed(id, result);
  if (own->quitAsked && own->selections == selections && !own->closing) owner.Close(EC_KEY_QUIT);
}

void FrameC::Complete(ApplicationC& app) {
  const auto own = app.m_own;
  {
    const EnterC entered(app);
    CloseChildren(app, own->result);
    if (own->initialized) app.OnApplicationClosed(own->result);
    Listen(app, false);
  }
  CloseModalsOf(&app, MessageDialogC::MBR_TimeOut);
  const auto found =
      std::find_if(m_apps.begin(), m_apps.end(), [&app](const auto& entry) { return entry->app.get() == &app; });
  if (found == m_apps.end()) return;
  if (found + 1 == m_apps.end()) m_front = {};
  const auto entry = std::move(*found);
  m_apps.erase(found);
  own->removed = true;
  SendClosed(entry->id, entry->command, entry->over);
  Bury({nullptr, nullptr, std::move(entry->app)});
}

// Nothing is shown in this owner any more. True when something was done about it.
bool FrameC::OnEmpty(AppBaseC& owner) {
  OwnerT& own = Of(owner);
  if (!std::exchange(own.childClosed, false)) return false;
  const EnterC entered(owner);
  if (own.host) {
    Unhang(static_cast<ControllerC&>(owner), own.lastResult);
    return true;
  }
  // A menu comes back after a command that opened nothing. What closed before the user could act would do so for ever.
  const bool again = dynamic_cast<ApplicationC*>(&owner) && own.lastTouched && owner.GetController(own.lastClosed);
  if (!again || !owner.SetActiveController(own.lastClosed, false)) owner.Close(own.lastResult);
  return true;
}

// ---- deleting

bool FrameC::CanDie(const LifeT& life) const {
  if (*life.entries > 0) return false;
  for (std::size_t depth = 1; depth <= std::size_t(GetDepth()); ++depth) {
    const LevelT level = depth < m_levels.size() ? m_levels[depth] : LevelT{};
    if (!level.known && life.birth <= level.start) return false;  // a timer or a post may be running its code
  }
  return true;
}

void FrameC::Remove(AppBaseC& owner, PlaceT child) {
  if (!IsThread()) return;
  OwnerT& own = Of(owner);
  LifeT& life = Of(child);
  GraveT grave;
  if (child.controller) {
    const auto found = std::find_if(own.controllers.begin(), own.controllers.end(),
                                    [&](const auto& c) { return c.get() == child.controller; });
    grave.controller = std::move(*found);
    own.controllers.erase(found);
    if (IsOnScreen(*child.controller)) m_front = {};
    Listen(*child.controller, false);
    DropReports(*child.controller);
  } else {
    const auto found =
        std::find_if(own.dialogs.begin(), own.dialogs.end(), [&](const auto& d) { return d.get() == child.dialog; });
    grave.dialog = std::move(*found);
    own.dialogs.erase(found);
    if (m_front.dialog == child.dialog) m_front.dialog = m_front.page = nullptr;
  }
  life.removed = true;
  life.open = false;
  std::erase(own.stack, child);
  if (own.home == child) own.home = {};
  std::erase_if(m_reports, [&child](const ReportT& report) { return !report.app && report.closed == child; });
  Bury(std::move(grave));
}

void FrameC::Bury(GraveT grave) {
  const LifeT& life = grave.app          ? Of(*grave.app)
                      : grave.controller ? Of(*grave.controller)
                                         : static_cast<const LifeT&>(Of(*grave.dialog));
  if (!CanDie(life)) {
    m_graves.push_back(std::move(grave));
    return;
  }
  if (grave.controller) Destroy(std::move(grave.controller));
  if (grave.app) DestroyChildren(*grave.app);
}

void FrameC::BuryAll() {
  std::list<GraveT> waiting;
  waiting.swap(m_graves);
  while (!waiting.empty()) {
    GraveT grave = std::move(waiting.front());
    waiting.pop_front();
    Bury(std::move(grave));
  }
}

void FrameC::DestroyChildren(AppBaseC& owner) {
  OwnerT& own = Of(owner);
  for (auto* controllers : {&own.guards, &own.controllers})
    while (!controllers->empty()) {
      auto last = std::move(controllers->back());
      controllers->pop_back();
      Destroy(std::move(last));
    }
  while (!own.dialogs.empty()) {
    auto last = std::move(own.dialogs.back());
    own.dialogs.pop_back();
  }
  own.listeners.clear();
}

void FrameC::Destroy(std::unique_ptr<ControllerC> controller) {
  if (controller) DestroyChildren(*controller);
}

void FrameC::Discard(std::unique_ptr<ControllerC> controller) {
  Listen(*controller, false);
  Of(*controller).removed = true;
  DropReports(*controller);
  Bury({std::move(controller), nullptr, nullptr});
}

void FrameC::Forget(const AppBaseC& owner) {
  DestroyChildren(const_cast<AppBaseC&>(owner));
  OwnerT& own = Of(owner);
  Queue().Cancel(&own);
  const auto is = [&owner](const PlaceT& place) { return static_cast<const AppBaseC*>(place.controller) == &owner; };
  if (AppBaseC* above = Above(owner)) {
    std::erase_if(Of(*above).stack, is);
    if (is(Of(*above).home)) Of(*above).home = {};
  }
  for (const PlaceT& place : own.stack)  // an unowned controller that still hangs over it
    if (place.controller && Of(*place.controller).host == &owner) Of(*place.controller).host = nullptr;
  for (GraveT& grave : m_graves) {
    if (grave.controller && Of(*grave.controller).parent == &owner) Of(*grave.controller).parent = nullptr;
    if (grave.dialog && Of(*grave.dialog).owner == &owner) Of(*grave.dialog).owner = nullptr;
  }
  std::erase_if(m_reports, [&](const ReportT& report) {
    return report.owner == &owner || is(report.closed) || static_cast<const AppBaseC*>(report.app) == &owner;
  });
  if (static_cast<const AppBaseC*>(m_front.controller) == &owner ||
      static_cast<const AppBaseC*>(m_front.pageController) == &owner)
    m_front = {};
  if (static_cast<const AppBaseC*>(m_running) == &owner) m_running = nullptr;
  for (const auto& entry : m_apps)
    if (static_cast<const AppBaseC*>(entry->over) == &owner) entry->over = nullptr;
  for (ModalT* modal : m_modals)
    if (static_cast<const AppBaseC*>(modal->askedBy) == &owner) modal->askedBy = nullptr;
}

void FrameC::Forget(const BaseDialogC& dialog) {
  const DialogT& own = Of(dialog);
  Queue().Cancel(&own);
  if (own.owner) {
    std::erase_if(Of(*own.owner).stack, [&dialog](const PlaceT& place) { return place.dialog == &dialog; });
    if (Of(*own.owner).home.dialog == &dialog) Of(*own.owner).home = {};
  }
  std::erase_if(m_reports, [&dialog](const ReportT& report) { return report.closed.dialog == &dialog; });
  if (m_front.dialog == &dialog || m_front.page == &dialog) m_front.dialog = m_front.page = nullptr;
}

// ---- dialogs and input

ModalT* FrameC::GetModal(const BaseDialogC& dialog) const {
  for (ModalT* modal : m_modals)
    if (modal->dialog == &dialog) return modal;
  return nullptr;
}

BaseDialogC* FrameC::GetCurrentDialog() const {
  for (auto modal = m_modals.rbegin(); modal != m_modals.rend(); ++modal)
    if (!(*modal)->closed) return (*modal)->dialog;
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

int FrameC::RunModal(BaseDialogC& dialog) {
  if (!IsThread() || !QTN_ASSERT(!GetModal(dialog))) return 0;
  ModalT modal{&dialog, m_running ? m_running : GetFrontApp()};
  modal.busy = std::exchange(busy, 0);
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
  if (IsWorking())
    layers = {progress.back()};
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

// A progress dialog keeps the page beneath from all input; its own key is the only one.
bool FrameC::IsWorking() const { return m_modals.empty() && !progress.empty(); }

bool FrameC::Input(const std::function<bool(BaseDialogC*)>& handle) {
  if (!IsThread() || busy > 0 || IsWorking()) return false;
  bool done = false;
  Queue().RunNow([&] {
    m_levels.resize(std::max(m_levels.size(), std::size_t(GetDepth() + 1)));
    m_levels[GetDepth()].known = true;
    try {
      done = handle(GetCurrentDialog());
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
  std::optional<EnterC> owner;
  if (auto* base = dynamic_cast<AppBaseC*>(definition.poOwner))
    owner.emplace(*base);
  else if (auto* page = dynamic_cast<BaseDialogC*>(definition.poOwner))
    owner.emplace(*page);
  definition.poOwner->Press(FncKeys(key));
  return true;
}

bool FrameC::Quit() {
  ApplicationC* app = GetFrontApp();
  if (!app) return false;
  const EnterC entered(*app);
  if (!app->OnCloseRequest() || !app->ConfirmClose(false)) return true;
  if (ControllerC* innermost = GetInnermost())
    innermost->Close(EC_KEY_QUIT, true);
  else
    app->Close(EC_KEY_QUIT);
  return true;
}

// ---- turns

int FrameC::GetDepth() const { return Queue().GetDepth() + m_endings; }

void FrameC::RunUntil(const std::function<bool()>& done) {
  const ScopedC<ApplicationC*> running(m_running, nullptr);
  m_levels.resize(GetDepth() + 2);
  m_levels.back() = {m_births, false};
  while (!done()) {
    if (Queue().RunOne()) continue;
    DrawIfChanged();
    if (!frontEnd) throw std::logic_error("Nobody is there to wait for");
    if (frontEnd->OnIdle(Queue().GetNextTimer()) == FrontEndI::Exhausted) throw ScriptEndedErrorC{DumpScreen()};
  }
}

void FrameC::OnTurnEnd(int queueDepth) {
  const int depth = queueDepth + m_endings;
  const ScopedC endings(m_endings, m_endings + 1);
  m_levels.resize(std::max(m_levels.size(), std::size_t(depth + 1)));
  m_levels[depth].known = true;  // from here on only this module's calls run
  for (int rounds = 0; QTN_ASSERT(rounds < 10000); ++rounds) {
    try {
      BuryAll();
      if (CompleteOne(depth)) continue;
      if (m_noticesWaiting > 0) break;  // who waits for the end of an app hears of it before the next one shows
      TellListeners();
      if (!ShowStep(nullptr, {})) break;
    } catch (const std::exception&) {
      OnException();
    }
  }
  BuryAll();
  m_levels.resize(depth + 1);
  m_levels[depth] = {m_births, false};
  if (depth == 1) escPending = false;
  DrawIfChanged();
}

void FrameC::OnException() {
  std::string text;
  try {
    throw;
  } catch (const std::exception& error) {
    text = error.what();
  }
  if (exceptionSink) return exceptionSink(std::current_exception());
  LOG::ChannelC::Get("Vireo").Write(LOG::Error, "Exception in a handler: %s", text);
  Queue().Post([text] { ShowMessage(MessageDialogC::MT_Error, 0, StringC::FromUtf8(text)); });
}

void FrameC::DrawIfChanged() {
  static std::uint64_t drawn = 0;
  static ScreenC last;
  const auto isSame = [](const FKDef& a, const FKDef& b) {
    return a.strText == b.strText && a.bEnabled == b.bEnabled && a.poOwner == b.poOwner;
  };
  const ScreenC& now = Screen();
  const bool same = !changed && drawn == WidgetC::GetLastRevision() && last.dialog == now.dialog &&
                    last.title == now.title && last.messageText == now.messageText && last.infoText == now.infoText &&
                    last.shift == now.shift && last.busy == now.busy && last.modalDepth == now.modalDepth &&
                    std::equal(last.keys.begin(), last.keys.end(), now.keys.begin(), isSame);
  if (same || !frontEnd) return;
  changed = false;
  drawn = WidgetC::GetLastRevision();
  last = now;
  frontEnd->ScreenChanged();
}

void FrameC::Reset() {
  m_reports.clear();
  m_front = {};
  for (auto& entry : std::exchange(m_apps, {})) DestroyChildren(*entry->app);
  for (GraveT& grave : std::exchange(m_graves, {})) {
    if (grave.app) DestroyChildren(*grave.app);
    Destroy(std::move(grave.controller));
  }
  m_noticesWaiting = m_endings = busy = 0;
  m_running = nullptr;
  m_levels.clear();
  progress.clear();
  infos.clear();
  closed.clear();
  infoText = {};
  shift = escPending = false;
  changed = true;
}
}
