#pragma once
#include "base/Std.h"
#include "gui/Layout.h"

namespace GUI {
// modeless: shown over the page while a long operation runs
class ProgressDialogC : public DialogC {
 public:
  ProgressDialogC();  // appears with the first SetProgress or Show
  void Show();
  void SetProgress(int percent);
  int GetProgress() const;
  void SetText(const StringC&);
  // F6, caption 5045; sticky until Reset
  void ShowCancelKey(bool);
  bool IsAborted() const;
  void Reset();  // as new: hidden, nothing done, not aborted
  ~ProgressDialogC() override;
  const StringC& GetText() const;
  bool HasCancelKey() const;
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

// scrollable text with title; about page of `MarkFeed`
class InfoDialogC : public DialogC {
 public:
  InfoDialogC();
  void SetText(const StringC&);

 private:
  class TextCtrlC* m_text;
};

// scope object: busy sign on from construction to destruction; nests
class BusyC {
 public:
  explicit BusyC(bool on = true);
  ~BusyC();
  void Pause();
  void Resume();

 private:
  // input is ignored while busy
  bool m_on = false;
};
}
