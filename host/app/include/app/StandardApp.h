#pragma once
#include "base/Std.h"
#include "gui/Application.h"

namespace ABL {
// An app with one screen, and its settings on the key SHIFT F1 of every page. It ends with the screen.
//
// An app of several steps overrides OnActiveControllerClosed for the way between them. There it calls the base first,
// which ends the app when the user quits, and closes the settings; then it shows the next step with Run(id, make).
class StandardAppC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  ~StandardAppC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;

 protected:
  using ScreenT = std::unique_ptr<GUI::ControllerC>;
  // The app's own controllers take smaller numbers.
  enum StandardControllerT { CTL_Main = 30001, CTL_Settings };

  explicit StandardAppC(int appId);
  // Null: OnInitApplication of the app shows its first page itself.
  virtual ScreenT CreateMain();
  // Made anew each time that the user opens it, and once at the start to see whether there is one. Null: no key.
  virtual ScreenT CreateSettings();
};
}
