#pragma once
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "brannlib/pages/GUIEx_Containers.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"

namespace TGP {
enum MenuKindT { MENU_Standard = 0, MENU_Graphical = 1 };
struct NextMenuT {
  int menu = 0;       // -1 the main menu, else the number of a submenu; 0 none
  int selection = 0;  // entry to mark, 0 none
};

class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();
  ~ConfigModelC() override;
  NextMenuT startNext;  // where the app opens the next time, once
  int decimals = 6, menuKind = MENU_Graphical;
  bool useDefaultFile = true;
  ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::eNone;
  StringC fileName;
  StringC GetPathToFile() const;  // of the chosen file; "" when it is not there
  bool StoreConfigData();         // now, from outside the settings page
};

class ConfigDialogC : public GUI::StandardDialogC {
 public:
  explicit ConfigDialogC(ConfigModelC*);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  Ptr<ConfigModelC> m_config;
  GUIEx::CheckBoxContainerCtrl* m_choose;
  ABL::MemoryDeviceCtrlC* m_device;
  GUIEx::FileComboLineCtrlC* m_file;
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  ConfigControllerC(GUI::ApplicationC*, ConfigModelC*);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;

 private:
  ConfigModelC& GetConfig() const { return dynamic_cast<ConfigModelC&>(*GetModel()); }
};
}
