#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Progress.h"
#include "job/Transaction.h"

namespace GUIEx {
class ProgressI {
 public:
  virtual ~ProgressI();
  virtual void UpdateProgress(float percent) = 0;
  virtual bool IsAborted() = 0;

  virtual void SetCaption(const StringC&) {}
};

class ProgressDialog : public ProgressI {
 public:
  void UpdateProgress(float) override;
  bool IsAborted() override;
  void SetCaption(const StringC&) override;
  void ShowCancelKey();
  void HideCancelKey();
  void Close();  // closes with its destruction

 private:
  GUI::ProgressDialogC m_dialog;
};

// nothing shown, never aborted
class ProgressDummy : public ProgressI {
 public:
  void UpdateProgress(float) override;
  bool IsAborted() override;
};

// between a counting loop and the dialog
class ProgressManager {
 public:
  explicit ProgressManager(ProgressI* = nullptr);  // null works like the dummy
  void SetMaximum(uint64_t);
  uint64_t GetMaximum() const;
  float GetPercent() const;
  ProgressI* GetProgress() const;
  void Update();
  // false: the user cancelled. Increment reports 100 to 200 times in all, the others always
  bool Increment();
  bool Add(uint64_t);
  bool SetPosition(uint64_t);

 private:
  bool Report();
  ProgressI* m_progress;
  uint64_t m_total = 0, m_current = 0, m_interval = 1;
};
}

namespace ODMEx {
class GUIAbortTestAdapter : public ODM::DbAbortTesterI {
 public:
  explicit GUIAbortTestAdapter(GUIEx::ProgressI*);
  bool TestAbort() override;

 private:
  // long database reads
  GUIEx::ProgressI* m_progress;
};
}
