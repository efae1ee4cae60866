#include "VSC_Config.h"

#include "VSC_Texts.h"
#include "gui/TabbedDialog.h"

namespace VSC {
namespace {
class GeneralPageDialogC : public GUI::StandardDialogC {
 public:
  explicit GeneralPageDialogC(ConfigModelC* config)
      : m_config(config), m_combined(AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>())) {
    m_combined->SetId(1);
    m_combined->SetText(Text(TXT_ShowCombined));
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    m_combined->SetChecked(m_config->displayCombinedScaleFactor);
  }
  void UpdateData() override {
    StandardDialogC::UpdateData();
    m_config->displayCombinedScaleFactor = m_combined->IsChecked();
  }

 private:
  Ptr<ConfigModelC> m_config;
  GUI::CheckBoxCtrlC* m_combined;
};
}

ConfigControllerC::ConfigControllerC(GUI::ApplicationC* application, ConfigModelC* config)
    : AppConfigControllerC(application, VSC_APP_ID) {
  if (!Open(config, Text(TXT_Application))) return;
  GetTabbedDialog()->AddPage(std::make_unique<GeneralPageDialogC>(config), HostText(HOST_General));
}
void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  if (int(key) == GetConfig().GetArchiveKey() && archive) archive->Read(GetConfig().displayCombinedScaleFactor);
}
void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (int(key) == GetConfig().GetArchiveKey() && archive) archive->Write(GetConfig().displayCombinedScaleFactor);
}
void ConfigControllerC::OnF1Pressed() {
  AppConfigControllerC::OnF1Pressed();
  GetConfig().GetChangeSubject().Notify(1);
}
}
