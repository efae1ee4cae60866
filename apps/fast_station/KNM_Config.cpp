#include "KNM_Config.h"

#include "KNM_Texts.h"
#include "gui/TabbedDialog.h"

namespace KNM {
namespace {
constexpr int ARCHIVE_KEY = 1;

class ConfigGeneralDialogC : public GUI::StandardDialogC {
 public:
  explicit ConfigGeneralDialogC(ConfigModelC* config)
      : m_config(config), m_orientation(AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>())) {
    m_orientation->SetId(1);
    m_orientation->SetText(Text(P_KNM_MEAS_ORIENTATION));
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    m_orientation->SetChecked(m_config->m_bMeasOrientation);
  }
  void UpdateData() override {
    StandardDialogC::UpdateData();
    m_config->m_bMeasOrientation = m_orientation->IsChecked();
  }

 private:
  Ptr<ConfigModelC> m_config;
  GUI::CheckBoxCtrlC* m_orientation;
};
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(KNM_APP_ID);
  SetName(Text(EPMM_KNM_APPLICATION_NAME));
  SetCaption(Text(EPMM_KNM_APPLICATION_NAME));
  SetArchiveKey(ARCHIVE_KEY);
  SetArchiveVersion(1);
  SetReleaseDate(53887);  // 1 June 2006
}
ConfigModelC::~ConfigModelC() = default;

void ConfigControllerC::SetUp(ConfigModelC* config) {
  if (!Open(config, Text(EPMM_KNM_APPLICATION_NAME))) return;
  GetTabbedDialog()->AddPage(std::make_unique<ConfigGeneralDialogC>(config), HostText(HOST_General));
  GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(config), HostText(HOST_Log));
}

void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  auto& config = dynamic_cast<ConfigModelC&>(*GetModel());
  if (key == ARCHIVE_KEY && archive && config.GetStoredVersion() == 1) archive->Read(config.m_bMeasOrientation);
}

void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (key == ARCHIVE_KEY && archive) archive->Write(dynamic_cast<ConfigModelC&>(*GetModel()).m_bMeasOrientation);
}
}
