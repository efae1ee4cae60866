#pragma once
#include "base/Std.h"
#include "gui/Controller.h"

namespace ABL {
// first screen of the program: the apps, then jobs and settings
class MainMenuC : public GUI::ControllerC {
 public:
  MainMenuC();
  static bool Open();  // below everything else; does not count as a running app
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnChosen(int event, int entry);
  OBS::ObserverC m_chosen{this, &MainMenuC::OnChosen};
};
}
