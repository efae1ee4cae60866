#include "VSC_Config.h"

#include "VSC_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace VSC {
ConfigModelC::ConfigModelC() {
  SetApplicationId(VSC_APP_ID);
  SetName(Text(TXT_Application));
  SetCaption(Text(TXT_Application));
  SetArchiveKey(1);
  SetArchiveVersion(1);
  Keep(displayCombinedScaleFactor);
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(VSC_APP_ID) {
  if (!Open(config, Text(TXT_Application))) return;
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddCheck(Text(TXT_ShowCombined), config->displayCombinedScaleFactor);
  GetTabbedDialog()->AddPage(std::move(page), HostText(HOST_General));
}
}
