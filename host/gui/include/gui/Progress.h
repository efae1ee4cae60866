#pragma once
#include "base/Std.h"
#include "gui/Layout.h"

namespace GUI {
class ProgressDialogC : public DialogC {         // modeless: shown over the page while a long operation runs
public:
  ProgressDialogC();                             // appears with the first SetProgress or Show
  void Show();  void SetProgress(int percent);  int GetProgress() const;
  void SetText(const StringC&);
  void ShowCancelKey(bool);  bool IsAborted() const;   // F6, caption 5045; sticky until Reset
  void Reset();                                  // as new: hidden, nothing done, not aborted
  ~ProgressDialogC() override;
  const StringC& GetText() const;  bool HasCancelKey() const;
  bool Close(int result, bool validate = false) override;  // hides it
  void OnF6Pressed() override;                   // the cancel key
private:
  void Draw() const;
  StringC m_text;
  int m_percent = 0;
  bool m_cancelKey = false;
  mutable bool m_aborted = false;
  mutable std::chrono::steady_clock::time_point m_drawn;
};
class InfoDialogC : public DialogC {             // scrollable text with title; about page of `MarkFeed`
public: InfoDialogC();  void SetText(const StringC&);
private: class TextCtrlC* m_text; };
class BusyC {                                    // scope object: busy sign on from construction to destruction; nests
public: explicit BusyC(bool on = true);  ~BusyC();  void Pause();  void Resume();
private: bool m_on = false; };   // input is ignored while busy
}
