#include "panel/TBU_Config.h"

#include "TBU_Texts.h"
#include "app/SettingsPage.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "gui/TabbedDialog.h"

namespace TBU {
ConfigModelC::ConfigModelC() : PictureFolder(IO::Utils::GetFolderPath(1, IO::F_Data) + L"Tabuloplan") {
  SetApplicationId(TBU_APP_ID);
  SetArchiveKey(1);
  SetArchiveVersion(1);
  Keep(ProgramPath);
  Keep(PictureFolder);
  for (int* port : {&ProjectPort, &TpsPort, &GpsPort}) Keep(*port, 1, 65535);
}

namespace {
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(TBU_APP_ID) {
    constexpr int longestPath = 255;
    if (!Open(config, Text(T_TBU_SETTINGS))) return;
    auto page = std::make_unique<ABL::SettingsPageC>();
    page->AddText(Text(P_TBU_PROGRAM), longestPath, config->ProgramPath);
    page->AddText(Text(P_TBU_PICTURES), longestPath, config->PictureFolder);
    GetTabbedDialog()->AddPage(std::move(page), HostText(HOST_General));
  }
};
}

std::unique_ptr<GUI::ControllerC> CreateConfigController(ConfigModelC* config) {
  return std::make_unique<ConfigControllerC>(config);
}
}
