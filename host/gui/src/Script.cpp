#include "gui/Script.h"

#include <condition_variable>
#include <fstream>
#include <thread>

#include "Frame.h"
#include "Stack.h"
#include "gui/CtrlInput.h"
#include "gui/Menu.h"
#include "gui/Progress.h"

namespace GUI {
namespace {
constexpr int MOST_ANSWERS = 100;                       // of one standing rule in one call
constexpr auto LONGEST_TURN = std::chrono::minutes(5);  // a busy machine takes its time, too

std::function<bool(int)>& Starter() {
  static std::function<bool(int)> starter;
  return starter;
}

// Ends the program when the user-interface thread does not come back: a test would hang without a word.
class WatchdogC {
 public:
  WatchdogC() : m_thread([this] { Watch(); }) {}
  ~WatchdogC() {
    Set({}, true);
    m_thread.join();
  }
  void Begin(const std::string& what) { Set(what, false); }
  void End() { Set({}, false); }

 private:
  void Set(const std::string& what, bool over) {
    const std::lock_guard lock(m_mutex);
    m_what = what;
    m_over = over;
    m_since = std::chrono::steady_clock::now();
    if (over) m_changed.notify_one();
  }
  void Watch() {
    std::unique_lock lock(m_mutex);
    while (!m_changed.wait_for(lock, std::chrono::seconds(1), [this] { return m_over; })) {
      if (m_what.empty() || std::chrono::steady_clock::now() - m_since < LONGEST_TURN) continue;
      std::fprintf(stderr, "Script: \"%s\" does not return\n", m_what.c_str());
      std::abort();
    }
  }
  std::mutex m_mutex;
  std::condition_variable m_changed;
  std::string m_what;
  bool m_over = false;
  std::chrono::steady_clock::time_point m_since;
  std::thread m_thread;
};

std::string Quoted(const StringC& text) {
  StringC line = text;
  line.Replace(L"\n", L"\\n");
  return '"' + line.ToUtf8() + '"';
}

// Never throws: it describes failures, and a list may fail when it is asked for its rows.
void DumpContent(std::ostream& out, const BaseDialogC& dialog) {
  try {
    if (auto* menu = dynamic_cast<const GraphMenuDialogC*>(&dialog)) {
      for (const auto& item : menu->GetItems())
        out << "menu " << item.id << ' ' << Quoted(item.text) << (menu->IsItemEnabled(item.id) ? "" : " grey") << '\n';
    }
    out << DumpDialog(dialog);
  } catch (const std::exception& error) {
    out << "(" << error.what() << ")\n";
  }
}
}

std::string DumpScreen() {
  const ScreenC& screen = Screen();
  std::ostringstream out;
  out << "app " << screen.appId << ", controller " << screen.controllerId << ", dialog " << screen.dialogId << ' '
      << Quoted(screen.title) << '\n';
  if (const MessageInfoC* box = screen.message) out << "message " << box->number << ' ' << Quoted(box->text) << '\n';
  if (screen.progress)
    out << "progress " << screen.progress->GetProgress() << "% " << Quoted(screen.progress->GetText()) << '\n';
  if (screen.busy) out << "busy\n";
  if (auto* tabs = dynamic_cast<const TabbedDialogC*>(screen.dialog)) {
    for (int i = 0; i < tabs->GetPageCount(); ++i)
      if (!tabs->IsTabInvisible(i))
        out << "tab " << i << ' ' << Quoted(tabs->GetPageCaption(i))
            << (i == tabs->GetActivePage() && !tabs->IsMapShown() ? " *\n" : "\n");
    if (tabs->GetMapCtrl()) out << "tab " << tabs->GetPageCount() << " map" << (tabs->IsMapShown() ? " *\n" : "\n");
    if (const BaseDialogC* page = FrameC::Get().GetActivePage(*screen.dialog); page != screen.dialog)
      DumpContent(out, *page);
  } else if (screen.dialog)
    DumpContent(out, *screen.dialog);
  if (!screen.messageText.IsEmpty()) out << "line " << Quoted(screen.messageText) << '\n';
  if (!screen.infoText.IsEmpty()) out << "info " << Quoted(screen.infoText) << '\n';
  for (int key = 0; key < FK_COUNT; ++key) {
    const FKDef& definition = screen.keys[key];
    if (!definition.poOwner && definition.strText.IsEmpty()) continue;
    out << (key < SHFK1 ? "f" : "shf") << key % 6 + 1 << ' ' << Quoted(definition.strText)
        << (definition.bEnabled && definition.poOwner ? "" : " grey") << '\n';
  }
  return out.str();
}

struct ScriptC::StateT {
  BSS::TestHostC host;
  std::unique_ptr<StackC> loop;
  std::function<void()> input;
  std::exception_ptr error;
  std::map<int, int> rules, answered;
  int cancelAt = -1;
  bool ending = false;
  std::vector<MessageInfoC> messages;
  std::vector<ClosedC> closed;
  std::unique_ptr<OBS::ObserverC> onMessage;
  WatchdogC watchdog;
};

ScriptC::ScriptC() : m(std::make_shared<StateT>()) {
  m->onMessage = std::make_unique<OBS::ObserverC>([state = m.get()](int, int, const BSS::TSK::MsgPtr& message) {
    if (auto* info = dynamic_cast<const MessageInfoC*>(message.get())) state->messages.push_back(*info);
  });
  m->onMessage->Attach(MessageRaisedSubject());
  FrameC::Get().exceptionSink = [state = m.get()](std::exception_ptr error) {
    if (!state->error) state->error = error;
  };
  SetFrontEnd(this);
  m->loop = std::make_unique<StackC>([state = m.get()] {
    FrameC& frame = FrameC::Get();
    const auto run = [state](const std::function<void()>& part) {
      try {
        part();
      } catch (const ScriptEndedErrorC&) {
      } catch (...) {
        if (!state->error) state->error = std::current_exception();
      }
    };
    while (!state->ending) run([&frame] { frame.RunUntil([] { return false; }); });
    run([&frame] { BSS::EventQueueC::Ui().RunNow([&frame] { frame.CloseAll(EC_KEY_QUIT); }); });
    bool more = true;
    for (int turns = 0; more && turns < 10000; ++turns)
      run([&more] { more = false, more = BSS::EventQueueC::Ui().RunOne(); });
  });
  m->loop->Resume();  // to where it waits for the first input
}

ScriptC::~ScriptC() {
  End();
  FrameC::Get().exceptionSink = nullptr;
  SetFrontEnd(nullptr);
}

void ScriptC::End() {
  if (m->loop->HasReturned()) return;
  m->ending = true;
  m->watchdog.Begin("end");
  m->loop->Resume();
  m->watchdog.End();
  FrameC::Get().Reset();
}

BSS::TestHostC& ScriptC::Host() { return m->host; }

// ---- the front end

FrontEndI::IdleT ScriptC::OnIdle(std::optional<BSS::ClockTimeT>) {
  if (m->ending) return Exhausted;
  if (AnswerByRule()) return Acted;
  if (!m->loop->IsInside()) Fail("Nobody can answer here: call this through Invoke");
  m->loop->Suspend();
  if (m->ending) return Exhausted;
  const auto input = std::exchange(m->input, nullptr);
  try {
    if (input) input();
  } catch (const std::exception&) {
    if (!m->error) m->error = std::current_exception();
  }
  return Acted;
}

void ScriptC::Wake() {}  // nobody sleeps here: WaitFor looks again by itself
void ScriptC::ScreenChanged() {}

bool ScriptC::DrawNow() {
  const ProgressDialogC* progress = FrameC::Get().progress.empty() ? nullptr : FrameC::Get().progress.back();
  const bool offered = progress ? progress->HasCancelKey() : FrameC::Get().busy == 0;
  if (m->cancelAt < 0 || !offered || (progress ? progress->GetProgress() : 0) < m->cancelAt) return false;
  m->cancelAt = -1;
  return true;
}

bool ScriptC::AnswerByRule() {
  const MessageInfoC* box = GetBox();
  const auto rule = box && !m->error ? m->rules.find(box->number) : m->rules.end();
  if (rule == m->rules.end()) return false;
  const auto& answers = static_cast<MessageDialogC*>(Screen().dialog)->m_answers;
  const auto key = std::find(answers.begin(), answers.end(), rule->second);
  const bool often = ++m->answered[box->number] > MOST_ANSWERS;
  if (!often && key != answers.end() && InputC::FunctionKey(int(key - answers.begin()))) return true;
  const std::string what = often ? " comes again and again" : " has no answer " + std::to_string(rule->second);
  m->error = std::make_exception_ptr(ScriptErrorC("Message " + std::to_string(box->number) + what + '\n' + Dump()));
  return false;
}

// ---- running

void ScriptC::Run(const std::string& what, std::function<void()> input) {
  if (m->loop->HasReturned()) Fail(what + ": the script has ended");
  if (!QTN_ASSERT(!m->loop->IsInside())) throw ScriptErrorC(what + ": called by the program that the script drives");
  m->input = std::move(input);
  m->answered.clear();
  m->watchdog.Begin(what);
  m->loop->Resume();
  m->watchdog.End();
  if (m->error) std::rethrow_exception(std::exchange(m->error, nullptr));
}

void ScriptC::Invoke(std::function<void()> code) {
  Run("invoke", [code = std::move(code)] {
    BSS::EventQueueC::Ui().RunNow([&code] {
      try {
        code();
      } catch (const std::exception&) {
        FrameC::Get().OnException();
      }
    });
  });
}

void ScriptC::Input(const std::string& what, std::function<bool()> input) {
  const auto refused = std::make_shared<bool>(false);  // the call returns earlier when a box opens
  Run(what, [refused, input = std::move(input)] { *refused = !input(); });
  if (*refused) Fail(what);
}

void ScriptC::SetStarter(std::function<bool(int)> starter) { Starter() = std::move(starter); }

void ScriptC::Start(int appId) {
  const std::string what = "App " + std::to_string(appId) + " does not start";
  if (!Starter()) Fail(what + ": nobody can start apps by number here");
  const auto refused = std::make_shared<bool>(false);
  Invoke([refused, appId] { *refused = !Starter()(appId); });
  if (*refused) Fail(what);
}

void ScriptC::Start(std::unique_ptr<ApplicationC> app, int appId) {
  const auto held = std::make_shared<std::unique_ptr<ApplicationC>>(std::move(app));
  Invoke([held, appId] { AppMgntC::Instance()->SetActiveApp(std::move(*held), appId); });
}

void ScriptC::Advance(double seconds) {
  BSS::ClockC& clock = BSS::ClockC::Instance();
  const BSS::ClockTimeT end = clock.Tick() + std::chrono::milliseconds(std::llround(seconds * 1000));
  Run("advance", nullptr);
  for (auto next = BSS::EventQueueC::Ui().GetNextTimer(); next && *next <= end;
       next = BSS::EventQueueC::Ui().GetNextTimer()) {
    if (*next > clock.Tick()) clock.AdvanceTo(*next);
    Run("advance", nullptr);
  }
  if (end > clock.Tick()) clock.AdvanceTo(end);
  Run("advance", nullptr);
}

bool ScriptC::WaitFor(std::function<bool()> condition, double realSeconds) {
  // Turns are counted, not seconds: on a busy machine those that are waited for take longer, and so do the turns.
  for (auto left = std::llround(realSeconds * 1000);; --left) {
    Run("wait", nullptr);
    if (condition()) return true;
    if (left <= 0) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

// ---- what the user does

void ScriptC::Press(int key) {
  const std::string name = (key < SHFK1 ? "F" : "SHIFT+F") + std::to_string(key % 6 + 1);
  if (const MessageInfoC* box = GetBox())
    Fail(name + ": message " + std::to_string(box->number) + " waits for an answer");
  Input(name + " cannot be pressed", [key] { return InputC::FunctionKey(key); });
}

void ScriptC::F(int n) { Press(n - 1); }
void ScriptC::ShF(int n) { Press(n + 5); }

void ScriptC::Back() {
  if (const MessageInfoC* box = GetBox()) Fail("Back: message " + std::to_string(box->number) + " waits for an answer");
  Input("Back is not possible", InputC::Back);
}

void ScriptC::Quit() {
  if (const MessageInfoC* box = GetBox()) Fail("Quit: message " + std::to_string(box->number) + " waits for an answer");
  Input("Quit is not possible", InputC::Quit);
}

void ScriptC::Key(GUI::Key key) {
  Input("Key " + std::to_string(key) + " reaches nothing",
        [key] { return InputC::KeyPress(key) && (InputC::KeyRelease(key), true); });
}

void ScriptC::Menu(int entryId) {
  Input("Menu entry " + std::to_string(entryId) + " cannot be chosen", [entryId] { return InputC::MenuItem(entryId); });
}

void ScriptC::Tab(int index) {
  Input("Tab " + std::to_string(index) + " does not open", [index] { return InputC::SelectTab(index); });
}

const MessageInfoC* ScriptC::GetBox() const { return Screen().message; }

void ScriptC::Answer(int value) {
  const MessageInfoC* box = GetBox();
  if (!box) Fail("Answer " + std::to_string(value) + ": no message is shown");
  const auto& answers = static_cast<MessageDialogC*>(Screen().dialog)->m_answers;
  const auto key = std::find(answers.begin(), answers.end(), value);
  const std::string what = "Message " + std::to_string(box->number) + " has no answer " + std::to_string(value);
  if (value < 0 || key == answers.end()) Fail(what);
  Input(what, [index = int(key - answers.begin())] { return InputC::FunctionKey(index); });
}

void ScriptC::Answer(int number, int value) {
  ExpectMessage(number);
  Answer(value);
}

void ScriptC::AnswerAlways(int number, int value) { m->rules[number] = value; }

void ScriptC::ExpectMessage(int number) {
  const MessageInfoC* box = GetBox();
  if (!box || box->number != number) Fail("Expected message " + std::to_string(number));
}

void ScriptC::CancelAt(int percent) { m->cancelAt = percent; }

// ---- reports

std::string ScriptC::Dump() const { return DumpScreen(); }
const std::vector<StringC>& ScriptC::Infos() const { return FrameC::Get().infos; }
const std::vector<MessageInfoC>& ScriptC::Messages() const { return m->messages; }

const std::vector<ScriptC::ClosedC>& ScriptC::Closed() const {
  m->closed.clear();
  for (const auto& closed : FrameC::Get().closed) m->closed.push_back({closed.owner, closed.id, closed.result});
  return m->closed;
}

void ScriptC::Fail(const std::string& what) const { throw ScriptErrorC(what + '\n' + Dump()); }

std::string ScriptC::GetOpen() const {
  std::string open;
  const FrameC& frame = FrameC::Get();
  for (const ModalT* modal : frame.Modals()) {
    const auto* box = dynamic_cast<const MessageDialogC*>(modal->dialog);
    open += box ? "message " + std::to_string(box->GetInfo().number) + ' ' + Quoted(box->GetInfo().text) + '\n'
                : std::string("a modal dialog\n");
  }
  for (const auto& entry : frame.Apps()) {
    open += "app " + std::to_string(entry->id);
    for (const AppBaseC* owner = entry->app.get(); owner && owner->GetActiveController();
         owner = owner->GetActiveController())
      open += " > controller " + std::to_string(owner->GetActiveControllerID());
    open += '\n';
  }
  return open;
}

void ScriptC::Finish() {
  if (!m->loop->HasReturned()) Run("finish", nullptr);
  const std::string open = GetOpen(), dump = Dump();
  End();
  if (!open.empty()) throw ScriptErrorC("Left open at the end:\n" + open + dump);
  if (m->error) std::rethrow_exception(std::exchange(m->error, nullptr));
  std::string failed;
  for (const auto& entry : QTN::AssertLogC::Entries())
    failed += entry.unit + ':' + std::to_string(entry.line) + ": " + entry.expression + '\n';
  if (!failed.empty()) throw ScriptErrorC("Assertions that the test did not expect:\n" + failed);
}
}
