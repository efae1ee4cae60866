#pragma once
#include "base/Std.h"
#include "base/TestHost.h"
#include "gui/Application.h"
#include "gui/FrontEnd.h"
#include "gui/Message.h"

namespace GUI {
// The program's end while something still waited. No std::exception, so that no handler takes it for a failure of its
// own.
struct ScriptEndedErrorC {
  std::string dump;
};

// What a call could not do or did not find, and the screen.
struct ScriptErrorC : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Drives apps as a user does, for tests: presses keys, answers boxes, reads the screen. One for each test case.
// Whatever a user could not do now is an error. The clock stands still except in Advance and WaitFor.
class ScriptC : public FrontEndI {
 public:
  ScriptC();
  ~ScriptC();                // ends everything; Finish reports what was left open
  BSS::TestHostC& Host();    // made by the constructor: root folder, clock, devices
  void Finish();             // nothing may be left open
  std::string Dump() const;  // readable picture of the screen; part of every failure

  // ---- Starting

  void Start(int appId);                                     // an app of a library
  void Start(std::unique_ptr<ApplicationC>, int appId = 0);  // one that is linked into the test program
  static void SetStarter(std::function<bool(int)>);          // set by the application layer
  void Invoke(std::function<void()>);                        // runs code as one turn: calls that show or close things

  // ---- Keys. Typing, choosing and ticking are words: see Do

  void F(int n);  // 1 to 6
  void ShF(int n);
  void Back();
  void Quit();
  void Key(GUI::Key);
  void Menu(int entryId);
  void Tab(int index);

  // ---- Message boxes

  void Answer(int value);                    // of the current one: a button's value, or the index of a key of its own
  void Answer(int number, int value);        // the same, and it must be that message
  void AnswerAlways(int number, int value);  // standing rule, for boxes that may or may not come
  void ExpectMessage(int number);

  // ---- Time

  void Advance(double seconds);                             // timers tick in order, a settled turn after each
  bool WaitFor(std::function<bool()>, double realSeconds);  // for worker threads and sockets
  // Presses the cancel key of the next progress dialog that gets so far.
  void CancelAt(int percent);

  // ---- What has happened

  const std::vector<StringC>& Infos() const;  // lines of ShowInfo
  const std::vector<MessageInfoC>& Messages() const;

  // owner: controller id, -1 = application
  struct ClosedC {
    int owner, id, result;
  };

  const std::vector<ClosedC>& Closed() const;  // the flow of the app, in order

  // ---- Words: one line a call, as script files have them

  void Do(std::string_view line);
  void RunFile(const std::filesystem::path&);  // # begins a comment; errors name file and line
  // Answers nothing when done, else what is wrong: the line fails with it and the picture of the screen.
  using WordFn = std::function<std::string(ScriptC&, std::string_view rest)>;
  static void AddWord(const std::string& word, WordFn);  // also at static initialisation

  // ---- For words

  [[noreturn]] void Fail(const std::string& what) const;  // throws ScriptErrorC
  // User input for the page in front; false of the function fails with `what`.
  void Input(const std::string& what, std::function<bool()>);
  // At blanks; a quoted part is one, with its quotation marks.
  static std::vector<std::string> Split(std::string_view rest);
  // "words", the numbers of an app and its text as 0/102, or the name of a text of the app in front.
  static StringC Text(const std::string& part);

  // ---- Calls of the loop

  IdleT OnIdle(std::optional<BSS::ClockTimeT>) override;
  void Wake() override;
  void ScreenChanged() override;
  bool DrawNow() override;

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
