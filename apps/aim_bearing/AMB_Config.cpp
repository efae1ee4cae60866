#include "AMB_Config.h"

#include "AMB_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace AMB {
AppConfigModelC::AppConfigModelC() {
  SetApplicationId(AMB_APP_ID);
  SetName(Text(EPMM_AMB_APP_NAME_MENU));
  SetCaption(Text(EPMM_AMB_APP_NAME_MENU));
  SetArchiveKey(1);
  SetArchiveVersion(1);
  Keep(DeleteAuxPt);
  Keep(Autoclose);
}

AppConfigControllerC::AppConfigControllerC(AppConfigModelC* config) : ABL::AppConfigControllerC(AMB_APP_ID) {
  if (!Open(config, Text(EPMM_AMB_APP_NAME_MENU))) return;
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddCheck(Text(P_AMB_CFG_DELETE_AUX_PT), config->DeleteAuxPt);
  page->AddCheck(Text(P_AMB_CFG_AUTOCLOSE), config->Autoclose);
  GetTabbedDialog()->AddPage(std::move(page), HostText(HOST_General));
}
}
