#include "KNM_Config.h"

#include "KNM_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace KNM {
ConfigModelC::ConfigModelC() {
  SetApplicationId(KNM_APP_ID);
  SetName(Text(EPMM_KNM_APPLICATION_NAME));
  SetCaption(Text(EPMM_KNM_APPLICATION_NAME));
  SetArchiveKey(1);
  SetArchiveVersion(1);
  SetReleaseDate(53887);  // 1 June 2006
  Keep(m_bMeasOrientation);
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(KNM_APP_ID) {
  if (!Open(config, Text(EPMM_KNM_APPLICATION_NAME))) return;
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddCheck(Text(P_KNM_MEAS_ORIENTATION), config->m_bMeasOrientation);
  GetTabbedDialog()->AddPage(std::move(page), HostText(HOST_General));
  GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(config), HostText(HOST_Log));
}
}
