#include "Frame.h"

#include "base/Log.h"
#include "base/Queue.h"
#include "base/TestHost.h"
#include "gui/Progress.h"
#include "gui/Script.h"

namespace GUI {
namespace {
BSS::EventQueueC& Queue() { return BSS::EventQueueC::Ui(); }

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
  const int awaited = id != 0 || command != 0;  // else only the app beneath hears of it
  m_noticesWaiting += awaited;
  Queue().Post([this, id, command, over, awaited] {
    struct DoneT {
      int &waiting, awaited;
      ~DoneT() { waiting = std::max(0, waiting - awaited); }
    } const done{m_noticesWaiting, awaited};
    if (awaited) appClosed.Notify(id, command);
    const bool runs =
        std::any_of(m_apps.begin(), m_apps.end(), [over](const auto& entry) { return entry->app.get() == over; });
    if (!runs) return;
    const EnterC entered(*over);
    over->GetSubject().Notify(command, id);
  });
}

void FrameC::StartNext(std::function<void()> start) {
  ++m_noticesWaiting;
  Queue().Post([this, start = std::move(start)] {
    m_noticesWaiting = std::max(0, m_noticesWaiting - 1);
    AppMgntC::Instance()->IsInputBlocked() ? m_startsHeld.push_back(start) : start();
  });
}

void FrameC::Cover(ApplicationC& app) {
  if (std::exchange(Of(app).covered, true)) return;
  const EnterC entered(app);
  app.OnCovered();
}

void FrameC::CoverFront() {
  if (ApplicationC* app = GetFrontApp()) Cover(*app);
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

// On the way out in the opposite order: what an inner screen has changed comes back before what its owner has.
void FrameC::Listen(AppBaseC& owner, bool on) {
  const auto own = owner.m_own;
  if (own->listening == on) return;
  own->listening = on;
  const auto inOrder = [on](auto all) {
    if (!on) std::reverse(all.begin(), all.end());
    return all;
  };
  const auto tell = [&] {
    for (const auto& listener : inOrder(own->listeners)) {
      if (listener->told == on || listener->life.expired()) continue;
      listener->told = on;
      on ? listener->listener->OnActivated() : listener->listener->OnDeactivated();
    }
  };
  if (on) tell();
  for (const PlaceT& place : inOrder(own->stack)) {
    const auto follow = [on](ControllerC* controller) {
      if (controller && (!on || (Of(*controller).activated && !Of(*controller).guarded))) Get().Listen(*controller, on);
    };
    follow(place.controller);
    if (auto* tabs = dynamic_cast<TabbedDialogC*>(place.dialog))
      for (int i = 0; i < tabs->GetPageCount(); ++i) follow(tabs->GetPageController(i));
  }
  if (!on) tell();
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
    if (!m_idleSince) m_idleSince = BSS::ClockC::Instance().Tick();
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
      if (!m_startsHeld.empty()) {
        if (AppMgntC::Instance()->IsInputBlocked()) break;
        for (auto& start : std::exchange(m_startsHeld, {})) StartNext(std::move(start));
      }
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
  m_startsHeld.clear();
  m_noticesWaiting = m_endings = busy = 0;
  m_running = nullptr;
  m_pressedKey = -1;
  m_levels.clear();
  progress.clear();
  infos.clear();
  closed.clear();
  infoText = {};
  shift = false;
  changed = true;
}
}
