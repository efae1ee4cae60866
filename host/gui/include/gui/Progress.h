#pragma once
#include "base/Std.h"
#include "gui/Layout.h"

namespace GUI {
// Shows over the page how far long work is. The work runs inside one handler; each call here draws and takes the cancel
// key, and lets no other input, timer or event in.
class ProgressDialogC : public DialogC {
 public:
  ProgressDialogC();  // appears with the first SetProgress or Show
  ~ProgressDialogC() override;
  void Show();
  void SetProgress(int percent);
  int GetProgress() const;
  void SetText(const StringC&);
  const StringC& GetText() const;
  void ShowCancelKey(bool);  // on F6
  bool HasCancelKey() const;
  bool IsAborted() const;  // the user has cancelled; stays true until Reset
  void Reset();            // as new: hidden, nothing done, not aborted

  bool Close(int result, bool validate = false) override;  // hides it
  void OnF6Pressed() override;                             // the cancel key

 private:
  void Draw() const;
  StringC m_text;
  int m_percent = 0;
  bool m_cancelKey = false;
  mutable bool m_aborted = false;
  mutable std::chrono::steady_clock::time_point m_drawn;
};

// For work that cannot tell how far it is, but asks again and again whether to go on: after a second a box with a
// cancel key appears. The answer is false once that was pressed.
std::function<bool()> AskUserToGoOn();

// A text to read, with a title; it scrolls.
class InfoDialogC : public DialogC {
 public:
  InfoDialogC();
  void SetText(const StringC&);

 private:
  class TextCtrlC* m_text;
};

// The busy sign, as long as the object lives. Input is ignored meanwhile; a message box suspends it. Nests.
class BusyC {
 public:
  explicit BusyC(bool on = true);
  ~BusyC();
  void Pause();
  void Resume();

 private:
  bool m_on = false;
};
}
