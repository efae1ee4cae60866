#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Progress.h"
#include "job/Transaction.h"

namespace GUIEx {
// Where long work reports how far it is, and hears whether it should stop.
class ProgressI {
 public:
  virtual ~ProgressI();
  virtual void UpdateProgress(float percent) = 0;
  virtual bool IsAborted() = 0;

  virtual void SetCaption(const StringC&) {}
};

// A box with a bar.
class ProgressDialog : public ProgressI {
 public:
  void UpdateProgress(float) override;
  bool IsAborted() override;
  void SetCaption(const StringC&) override;
  void ShowCancelKey();
  void HideCancelKey();
  void Close();  // its destruction does it, too

 private:
  GUI::ProgressDialogC m_dialog;
};

// Shows nothing and never stops the work.
class ProgressDummy : public ProgressI {
 public:
  void UpdateProgress(float) override;
  bool IsAborted() override;
};

// Stands between a counting loop and its progress, so that the loop need not think of it.
class ProgressManager {
 public:
  explicit ProgressManager(ProgressI* = nullptr);  // null works like the dummy
  void SetMaximum(uint64_t);
  uint64_t GetMaximum() const;
  float GetPercent() const;
  ProgressI* GetProgress() const;
  void Update();
  // False: the user cancelled. Increment reports 100 to 200 times in all, the other two each time.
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
// The same for long reads in a job.
class GUIAbortTestAdapter : public ODM::DbAbortTesterI {
 public:
  explicit GUIAbortTestAdapter(GUIEx::ProgressI*);
  bool TestAbort() override;

 private:
  GUIEx::ProgressI* m_progress;
};
}
