#pragma once
#include "base/Std.h"
#include "base/TestHost.h"
#include "gui/Application.h"
#include "gui/FrontEnd.h"
#include "gui/Message.h"

namespace GUI {
// no std::exception
struct ScriptEndedErrorC {
  std::string dump;
};

// what a call could not do or did not find, and the screen
struct ScriptErrorC : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// one per test case
class ScriptC : public FrontEndI {
 public:
  IdleT OnIdle(std::optional<BSS::ClockTimeT>) override;
  void Wake() override;
  void ScreenChanged() override;
  bool DrawNow() override;
  // the destructor ends everything; Finish() reports what was left open
  ScriptC();
  ~ScriptC();
  BSS::TestHostC& Host();                                    // made by the constructor: root folder, clock, devices
  void Start(int appId);                                     // through the starter
  static void SetStarter(std::function<bool(int)>);          // set by the application layer
  void Start(std::unique_ptr<ApplicationC>, int appId = 0);  // apps linked into the test program
  void Invoke(std::function<void()>);  // run code as one turn: own controllers, calls that close things

  // 1..6; an undefined or disabled key is an error, not a no-op
  void F(int n);
  void ShF(int n);
  void Back();
  void Quit();
  void Key(GUI::Key);
  // typing, choosing and ticking are words
  void Menu(int entryId);
  void Tab(int index);
  void Answer(int value);                    // the current message box: bit value, or key index of own keys
  void Answer(int number, int value);        // the same, and it must be that message
  void AnswerAlways(int number, int value);  // standing rule, for boxes that may or may not come
  void ExpectMessage(int number);
  // the cancel key of the next progress dialog that gets so far: long work runs inside one call
  void CancelAt(int percent);
  void Advance(double seconds);  // manual clock: timers tick in order, a settled turn after each
  bool WaitFor(std::function<bool()>, double realSeconds);  // worker threads, sockets

  std::string Dump() const;  // readable picture of the screen; part of every failure
  const std::vector<StringC>& Infos() const;
  const std::vector<MessageInfoC>& Messages() const;

  // owner: controller id, -1 = application
  struct ClosedC {
    int owner, id, result;
  };

  const std::vector<ClosedC>& Closed() const;  // the flow of the app, in order
  void Finish();                               // nothing may be left open

  void Do(std::string_view line);              // the same in words
  void RunFile(const std::filesystem::path&);  // one line a call, # comments; errors name file and line
  // empty: done; else what is wrong: the line fails with it and the dump
  using WordFn = std::function<std::string(ScriptC&, std::string_view rest)>;
  static void AddWord(const std::string& word, WordFn);  // also at static initialisation

  // for words
  [[noreturn]] void Fail(const std::string& what) const;  // throws ScriptErrorC with the dump
  // user input for the page in front; false of the function fails with `what`
  void Input(const std::string& what, std::function<bool()>);
  // at blanks; a quoted part is one, with its quotation marks
  static std::vector<std::string> Split(std::string_view rest);
  // "words", 15054/102 or the name of a token of the app in front
  static StringC Text(const std::string& part);

 private:
  struct StateT;
  void Press(int key);
  void Run(const std::string& what, std::function<void()>);
  void End();
  bool AnswerByRule();
  const MessageInfoC* GetBox() const;
  std::string GetOpen() const;
  std::shared_ptr<StateT> m;
};
}
