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
  void Reset();
};
class InfoDialogC : public DialogC {             // scrollable text with title; about page of `MarkFeed`
public: void SetText(const StringC&); };
class BusyC {                                    // scope object: busy sign on from construction to destruction; nests
public: explicit BusyC(bool on = true);  ~BusyC();  void Pause();  void Resume(); };   // input is ignored while busy
}
