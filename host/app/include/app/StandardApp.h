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
// Above an app the user may choose another measuring job, unless it holds its own. When he comes back, the app closes
// without a question and begins anew, as from the menu. Or he has edited points there, of which OnJobEdited tells.
class StandardAppC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  ~StandardAppC() override;
  static bool IsJobHeld();  // by an app beneath the one in front
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;

 protected:
  using ScreenT = std::unique_ptr<GUI::ControllerC>;
  // The app's own controllers take smaller numbers.
  enum StandardControllerT { CTL_Main = 30001, CTL_Settings };

  explicit StandardAppC(int appId);  // the number that starts it
  // Null: OnInitApplication of the app shows its first page itself.
  virtual ScreenT CreateMain();
  // Made anew each time that the user opens it, and once at the start to see whether there is one. Null: no key.
  virtual ScreenT CreateSettings();

  // Above it points, lines or results were corrected, renamed or deleted, or another design job was chosen: an app that
  // keeps something of them reads it again here. Its screens hear of the return after that. New points alone are no
  // edit.
  virtual void OnJobEdited();
  // True: who wants another measuring job reads that he has to close this app first. As long as it measures by itself,
  // or has sights that are in no job yet. Base: false.
  virtual bool HoldsJob() const;
  // True: another measuring job makes no difference to it, and is only told by OnJobEdited. Base: false.
  virtual bool GoesOnInOtherJob() const;
  // True: it works on the points of the data job, so another one of these begins it anew, too. Base: false.
  virtual bool UsesDataJob() const;

 private:
  void RememberJobs();
  void OnCovered() final;
  void OnReturned() final;
  std::filesystem::path m_job, m_dataJob;  // as they were at the start, or as the app itself has chosen them since
  // Stay open while the app is covered: its records are still good when it comes back.
  Ptr<ODM::DbDatabaseC> m_openJob, m_openDataJob;
  OBS::ObserverC m_onJob;
  unsigned m_edits = 0;
  const int m_start;
  bool m_beginsAnew = false;
};
}
