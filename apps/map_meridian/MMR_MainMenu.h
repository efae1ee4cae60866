#pragma once
#include "gui/Controller.h"
#include "gui/Model.h"

namespace MMR {
enum MenuEntryT {
  MENU_SetupGrid = 10,
  MENU_SetupTrueNorth,
  MENU_SetupCompass,
  MENU_SetupResection,
  MENU_Survey,
  MENU_Inverse,
  MENU_Exit
};

class MainMenuControllerC : public GUI::ControllerC {  // closes with the entry that was chosen
 public:
  explicit MainMenuControllerC(GUI::ModelC*);

 private:
  OBS::ObserverC m_menuEvents;
};
}
