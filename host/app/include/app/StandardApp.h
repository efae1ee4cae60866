#pragma once
#include "base/Std.h"
#include "gui/Application.h"

namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// An app with one screen, and its settings on the key SHIFT F1 of every page. It ends with the screen.
//
// An app of several steps overrides OnActiveControllerClosed for the way between them. There it calls the base first,
// which ends the app when the user quits, and closes the settings; then it shows the next step with Run(id, make).
//
// Above an app the user may choose another measuring job, or another coordinate system for it. When he comes back, the
// app closes without a question and begins anew, as from the menu. When he has only edited points there, OnJobEdited
// tells it.
class StandardAppC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  ~StandardAppC() override;
  static bool IsJobHeld();  // by an app beneath the one in front
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;
  bool ConfirmClose(bool esc) override;

 protected:
  using ScreenT = std::unique_ptr<GUI::ControllerC>;
  // The app's own controllers take smaller numbers.
  enum StandardControllerT { CTL_Main = 30001, CTL_Settings };

  explicit StandardAppC(int appId);  // the number that starts it
  // Null: OnInitApplication of the app shows its first page itself.
  virtual ScreenT CreateMain();
  // Made anew each time that the user opens it, and once at the start to see whether there is one. Null: no key.
  virtual ScreenT CreateSettings();

  // Points, lines or results were corrected, renamed or deleted above it, or another design job was chosen: an app that
  // keeps something of them reads it again here. Its screens hear of the return after that. New points alone are no
  // edit, unless one was deleted before.
  virtual void OnJobEdited();
  // True as long as sights would have to be measured again after its end: the quit key asks first. Base: false.
  virtual bool LosesSights() const;
  virtual StringC GetQuitQuestion() const;  // in the app's own words, if it has some
  // True as long as it measures by itself, or would lose sights: who wants another measuring job reads that he has to
  // close this app first. Base: LosesSights().
  virtual bool HoldsJob() const;
  // True: another measuring job makes no difference to it. It goes on, and OnJobEdited is called. Base: false.
  virtual bool GoesOnInOtherJob() const;
  // True: it works on points of the data job. In another one it begins anew, too, unless it holds its job. Base: false.
  virtual bool UsesDataJob() const;

 private:
  friend void TellEditsToCoveredApps();
  void TellEdits();
  bool IsOfFormerJob() const;
  void KeepJobs();
  void OnJobChosen(int, int);
  void OnCovered() final;
  void OnReturned() final;
  // Those that it was covered in. They stay open, so that its records are still good when it comes back.
  Ptr<ODM::DbDatabaseC> m_job, m_dataJob;
  std::string m_coordSystem;  // that its job had then
  OBS::ObserverC m_onJobChosen{this, &StandardAppC::OnJobChosen};
  unsigned m_edits = 0;
  const int m_start;
  bool m_beginsAnew = false;
};
}
