#pragma once
#include "gui/AppMgnt.h"
#include "gui/BaseDialog.h"
#include "gui/FrontEnd.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace GUI {
constexpr Key KEY_ESCAPE = 0x01000000, KEY_HOME = 0x01000010, KEY_F1 = 0x01000030;

// Where an owner, a dialog or an application stands in its life.
struct LifeT {
  LifeT();
  const std::uint64_t birth;
  std::shared_ptr<int> entries =
      std::make_shared<int>(0);  // calls of this module into the object that have not returned
  int id = -1;
  bool initialized = false;  // its OnInit... was called
  bool open = false;         // selected in its owner, until its close has been reported
  bool activated = false;    // since it was selected last
  bool activating = false;   // one of the hooks of its activation runs
  bool closing = false;      // closed, the report waits for the end of the event
  bool removed = false;      // unregistered, only kept because its code may be running
  int result = 0;
};

// One of the shown children of an owner.
struct PlaceT {
  ControllerC* controller = nullptr;
  BaseDialogC* dialog = nullptr;
  bool operator==(const PlaceT&) const = default;
};

struct ListenerT {
  ActivateListenerI* listener;
  std::unique_ptr<ActivateListenerI> owned;
  std::weak_ptr<char> life;
  bool told = false;
};

// What AppBaseC keeps.
struct OwnerT : LifeT {
  AppBaseC* parent = nullptr;
  AppBaseC* host = nullptr;       // of a controller without an owner: what it hangs over
  TabbedDialogC* tabs = nullptr;  // of a page controller: the dialog that shows it
  std::vector<std::unique_ptr<ControllerC>> controllers, guards;
  std::vector<std::unique_ptr<BaseDialogC>> dialogs;
  std::vector<PlaceT> stack;  // the last one shows
  bool stale = false;         // closed: the stack only tells what was shown, and the next selection starts afresh
  PlaceT home;                // selected first; shown again when it is activated and nothing else is selected
  std::size_t nextGuard = 0;
  bool guarded = false;  // the guards have not all agreed yet
  bool covered = false;  // its page was in front and something else came over it; of an app: something foreign
  bool touched = false;  // the user has acted on it since its activation
  bool pageShown = false;
  bool quitAsked = false;
  unsigned selections = 0;
  bool childClosed = false;  // and nothing was selected since
  int lastClosed = -1, lastResult = 0;
  bool lastTouched = false;
  int appId = 0, textAppId = -1;
  StringC title;
  std::vector<std::shared_ptr<ListenerT>> listeners;
  bool listening = false;
};

// What BaseDialogC keeps.
struct DialogT : LifeT {
  AppBaseC* owner = nullptr;
  TabbedDialogC* tabs = nullptr;  // of a page
  StringC title, message;
  StringC complaint;  // over the message, until the next key
  int context = 0;
  bool refreshed = false;  // the base of OnDialogActivated has run
};

struct AppT {
  std::unique_ptr<ApplicationC> app;
  int id, command, kind;
  ApplicationC* over;    // what was in front when it began
  bool starting = true;  // OnInitApplication runs
};

struct ModalT {
  BaseDialogC* dialog;
  ApplicationC* askedBy;
  bool closed = false;
  int result = 0;
  int busy = 0;                         // busy signs that it suspends
  size_t progress = 0;                  // progress dialogs that it covers
  const ControllerC* picker = nullptr;  // opened by a line of it, and in front as long as it hangs over a page
};

// The running applications and what is in front. All rules of selecting, closing and deleting live here; the public
// classes hand their calls over.
class FrameC {
 public:
  static FrameC& Get();
  static OwnerT& Of(const AppBaseC& owner) { return *owner.m_own; }
  static DialogT& Of(const BaseDialogC& dialog) { return *dialog.m_own; }
  static LifeT& Of(const PlaceT& place) {
    return place.controller ? static_cast<LifeT&>(Of(*place.controller)) : Of(*place.dialog);
  }
  static AppBaseC* Above(const AppBaseC& owner) { return Of(owner).parent ? Of(owner).parent : Of(owner).host; }
  static ApplicationC* AppOf(const AppBaseC*);
  static bool IsThread();

  // applications
  bool Start(std::unique_ptr<ApplicationC>, int id, int command, int kind);
  bool Raise(int id);
  ApplicationC* GetFrontApp() const { return m_apps.empty() ? nullptr : m_apps.back()->app.get(); }
  ControllerC* GetInnermost() const;
  void CloseAll(int result);
  void SendClosed(int id, int command, ApplicationC* over);
  void StartNext(std::function<void()>);
  const std::vector<std::unique_ptr<AppT>>& Apps() const { return m_apps; }

  // selecting
  bool Select(AppBaseC& owner, PlaceT child, bool show);
  void SelectHome(AppBaseC& owner);
  bool IsOnScreen(const AppBaseC&) const;
  void ShowPage(TabbedDialogC&);  // after a change of the tab
  void HidePage(TabbedDialogC&);
  void AddListener(AppBaseC&, ActivateListenerI&, std::unique_ptr<ActivateListenerI> owned);
  static void ShowMaps(BaseDialogC&, bool shown);  // tells the map views of a dialog whether they can be seen
  static void ShowItems(BaseDialogC&);             // bound model items, when its controller has some

  // closing
  void CloseOwner(AppBaseC&, int result);
  bool CloseDialog(BaseDialogC&, int result, bool validate);
  void Remove(AppBaseC& owner, PlaceT child);
  void Discard(std::unique_ptr<ControllerC>);  // as soon as none of its code can be on the stack
  void Destroy(std::unique_ptr<ControllerC>);  // at once, its children first
  void Forget(const AppBaseC&);                // from the destructors
  void Forget(const BaseDialogC&);

  // dialogs
  BaseDialogC* GetCurrentDialog() const;
  BaseDialogC* GetActivePage(BaseDialogC&) const;     // of a tabbed dialog: the page in front; else the dialog itself
  static BaseDialogC* GetPageOf(const ControllerC&);  // what a page controller shows, or will show first
  static BaseDialogC& GetScreenOf(BaseDialogC&);      // of a page: the dialog with the tabs; else the dialog itself
  int RunModal(BaseDialogC&);
  ModalT* GetModal(const BaseDialogC&) const;
  ModalT* GetCurrentModal() const;  // the uppermost one that waits for an answer; null beneath the list of a line
  const std::vector<ModalT*>& Modals() const { return m_modals; }
  // One turn; the dialog that gets it, null when there is none. A release only ends the key before it.
  bool Input(const std::function<bool(BaseDialogC*)>&, bool isRelease = false);
  ProgressDialogC* GetProgress() const;  // in front of all: there is no other input than its own key. Null: none
  std::array<FKDef, FK_COUNT> GetKeys(const BaseDialogC*) const;
  bool PressKey(BaseDialogC&, int key);
  // The function key (FK1 to FK6, with or without SHIFT) whose effect the user cannot have seen yet; -1: none.
  int GetFreshKey() const;
  bool Quit();
  bool MayQuit();
  bool MayQuitBeneath(AppBaseC& owner);
  void Touch(const BaseDialogC&);

  // turns
  void RunUntil(const std::function<bool()>& done);
  void OnTurnEnd(int depth);
  int GetDepth() const;
  void OnException();  // from within a catch: logs it and tells the user, or hands it to the script
  std::uint64_t NextBirth() { return ++m_births; }
  void Reset();

  struct ClosedT {
    int owner, id, result;
  };
  FrontEndI* frontEnd = nullptr;
  std::function<void(std::exception_ptr)> exceptionSink;
  std::function<bool(int)> userKeyHandler;
  std::vector<ClosedT> closed;
  OBS::SubjectC appStarted, appClosed;
  bool shift = false;
  int busy = 0;
  const BaseDialogC* eventSource = nullptr;  // whose control event is being delivered
  std::vector<ProgressDialogC*> progress;    // visible ones
  std::vector<StringC> infos;
  StringC infoText;
  bool changed = true;  // something that no widget tells

 private:
  friend class EnterC;
  struct ReportT {
    PlaceT closed;
    ApplicationC* app;
    AppBaseC* owner;
    int depth;
  };
  struct FrontT {
    ControllerC* controller = nullptr;
    BaseDialogC* dialog = nullptr;
    BaseDialogC* page = nullptr;  // of a tabbed dialog
    ControllerC* pageController = nullptr;
    bool operator==(const FrontT&) const = default;
  };
  struct LevelT {
    std::uint64_t start = ~std::uint64_t(0);
    bool known = false;  // its code was entered through this module only
  };
  struct GraveT {
    std::unique_ptr<ControllerC> controller;
    std::unique_ptr<BaseDialogC> dialog;
    std::unique_ptr<ApplicationC> app;
  };

  enum ReadinessT { Busy, Prepared, Ready };
  ReadinessT Prepare(const PlaceT&);
  void Show(AppBaseC* chosen);
  bool ShowStep(AppBaseC* chosen, const PlaceT& wanted);
  bool BringToFront(const FrontT&);
  void Activate(ApplicationC&);
  void Activate(ControllerC&);
  void GoOnActivating(ControllerC&);
  bool RunGuards(ControllerC&);
  void Open(ControllerC&);
  void Activate(BaseDialogC&);
  void Refuse(ControllerC&, int result);
  void DropComplaint(BaseDialogC&);
  bool OnEmpty(AppBaseC&);
  bool IsPicker(AppBaseC&) const;
  void Hang(ControllerC& picker, ModalT* modal);
  void Unhang(ControllerC& picker, int result);
  void Cover(ApplicationC&);
  void CoverFront();
  bool IsUnderPicker() const;
  bool IsReportWaiting(const AppBaseC& owner) const;
  bool IsClosing(const AppBaseC&) const;
  bool IsShownOn(const AppBaseC&, bool settled) const;
  bool GoesOnBeneath(const AppBaseC&) const;
  bool CompleteOne(int depth);
  void Complete(ControllerC&, AppBaseC* owner);
  void Complete(ApplicationC&);
  void Report(AppBaseC& owner, PlaceT child, int id, int result);
  void CloseChildren(AppBaseC&, int result);
  void CloseTabs(TabbedDialogC&, int result);
  void CloseModalsOf(const ApplicationC*, int result);
  void Listen(AppBaseC&, bool on);
  void TellListeners();
  bool CanDie(const LifeT&) const;
  void Bury(GraveT);
  void BuryAll();
  void DestroyChildren(AppBaseC&);
  void DropReports(const AppBaseC& owner);
  void DrawIfChanged();

  std::vector<std::unique_ptr<AppT>> m_apps;  // the last one is in front
  std::vector<ReportT> m_reports;
  std::vector<ModalT*> m_modals;
  std::vector<std::function<void()>> m_startsHeld;  // until the message in front is answered
  std::list<GraveT> m_graves;
  std::vector<LevelT> m_levels;  // by depth
  FrontT m_front;
  ApplicationC* m_running = nullptr;  // whose code was entered last
  int m_endings = 0;                  // turn ends on the stack
  int m_noticesWaiting = 0;           // and starts; what lies beneath shows after them
  int m_pressedKey = -1;
  std::optional<BSS::ClockTimeT> m_idleSince;  // first time that the user could press another key after that one
  std::uint64_t m_births = 0;
};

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

// For lists that tests read and that grow while an app runs for weeks.
template <class T>
void Keep(std::vector<T>& list, const T& entry) {
  if (list.size() >= 1000) list.erase(list.begin());
  list.push_back(entry);
}

std::string DumpScreen();  // readable picture of what the user sees

// Keeps an object and everything that owns it alive while its code runs.
class EnterC {
 public:
  explicit EnterC(const AppBaseC& owner) : m_former(FrameC::Get().m_running) { Add(&owner); }
  explicit EnterC(const BaseDialogC& dialog) : m_former(FrameC::Get().m_running) { Add(dialog); }
  EnterC(const EnterC&) = delete;
  ~EnterC();

 private:
  void Add(const AppBaseC*);
  void Add(const BaseDialogC&);
  void Add(const LifeT&);
  std::vector<std::shared_ptr<int>> m_entries;
  ApplicationC* m_former;
};
}
