#include "AMB_Config.h"

#include "AMB_Texts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "gui/TabbedDialog.h"

namespace AMB {
namespace {
constexpr int ARCHIVE_KEY = 1;
const std::vector<uint32_t> STORED = {AppConfigModelC::MI_DeleteAuxPt, AppConfigModelC::MI_Autoclose};
}

AppConfigModelC::AppConfigModelC() {
  SetApplicationId(AMB_APP_ID);
  SetName(Text(EPMM_AMB_APP_NAME_MENU));
  SetCaption(Text(EPMM_AMB_APP_NAME_MENU));
  SetArchiveKey(ARCHIVE_KEY);
  SetArchiveVersion(1);
  for (const int item : STORED) QTN_ASSERT(AddItem(item, VT_Boolean));
  SetDefaults();
}
AppConfigModelC::~AppConfigModelC() = default;

void AppConfigModelC::SetDefaults() {
  for (const int item : STORED) QTN_ASSERT(SetItemVal(item, false));
}

bool AppConfigModelC::Get(ItemT item) const {
  bool value = false;
  QTN_ASSERT(GetItemVal(item, value));
  return value;
}

AppConfigControllerC::AppConfigControllerC(GUI::ApplicationC* application, AppConfigModelC* config)
    : ABL::AppConfigControllerC(application, AMB_APP_ID) {
  if (!Open(config, Text(EPMM_AMB_APP_NAME_MENU))) return;
  auto page = std::make_unique<GUI::StandardDialogC>();
  for (const auto& [item, text] : {std::pair{AppConfigModelC::MI_DeleteAuxPt, P_AMB_CFG_DELETE_AUX_PT},
                                   std::pair{AppConfigModelC::MI_Autoclose, P_AMB_CFG_AUTOCLOSE}}) {
    auto* box = page->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
    box->SetId(item);
    box->SetText(Text(text));
  }
  GetTabbedDialog()->AddPage(std::move(page), HostText(HOST_General));
}

void AppConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  ABL::AppConfigControllerC::UpdateModel(key, archive);
  if (key != ARCHIVE_KEY) return;
  if (!archive || !GUIEx::GModelPersistence().AddItems(STORED).ReadItems(&GetConfig(), archive))
    GetConfig().SetDefaults();
}

void AppConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  ABL::AppConfigControllerC::ReadModel(key, archive);
  if (key == ARCHIVE_KEY && archive)
    QTN_ASSERT(GUIEx::GModelPersistence().AddItems(STORED).WriteItems(archive, &GetConfig()));
}

void AppConfigControllerC::OnControllerClosed(int result) {
  ABL::AppConfigControllerC::OnControllerClosed(result);
  if (result != GUI::EC_KEY_CONT) QTN_ASSERT(LoadConfigData());  // ticks take effect at once
}
}
