#pragma once
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"

namespace TGP {
enum MenuKindT { MENU_Standard = 0, MENU_Graphical = 1 };
struct NextMenuT {
  int menu = 0;       // -1 the main menu, else the number of a submenu; 0 none
  int selection = 0;  // entry to mark, 0 none
};

class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();
  NextMenuT startNext;  // where the app opens the next time, once
  int decimals = 6;
  MenuKindT menuKind = MENU_Graphical;
  bool useDefaultFile = true;
  ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::eNone;
  StringC fileName;
  StringC GetPathToFile() const;  // of the chosen file; "" when it is not there
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);
};
}
