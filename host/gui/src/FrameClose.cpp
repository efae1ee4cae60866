#include "Frame.h"
#include "gui/ComboBox.h"

namespace GUI {
namespace {
BSS::EventQueueC& Queue() { return BSS::EventQueueC::Ui(); }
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
    Keep(closed, ClosedT{dynamic_cast<ApplicationC*>(owner) ? -1 : above.id, own.id, own.result});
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
  if (child.dialog) own->lastClosed = -1;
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
  const auto run = [this, &app](const std::function<void()>& part) {  // it ends, whatever its hooks throw
    try {
      const EnterC entered(app);
      part();
    } catch (const std::exception&) {
      OnException();
    }
  };
  run([&] { CloseChildren(app, own->result); });
  run([&] { app.OnApplicationClosed(own->result); });
  run([&] { Listen(app, false); });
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
  for (ModalT* modal : m_modals) {
    if (static_cast<const AppBaseC*>(modal->askedBy) == &owner) modal->askedBy = nullptr;
    if (static_cast<const AppBaseC*>(modal->picker) == &owner) modal->picker = nullptr;
  }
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
}
