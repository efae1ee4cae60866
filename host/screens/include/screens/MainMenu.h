#pragma once
#include "base/Std.h"
#include "gui/Controller.h"

namespace ABL {
// The first screen of the program: all apps, then jobs and settings.
class MainMenuC : public GUI::ControllerC {
 public:
  MainMenuC();
  // Shows one on top of what is there. It does not count as a running app.
  static bool Open();

  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnChosen(int event, int entry);
  OBS::ObserverC m_chosen{this, &MainMenuC::OnChosen};
};
}
