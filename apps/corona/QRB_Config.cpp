#include "QRB_Config.h"

#include "QRB_Texts.h"
#include "gui/TabbedDialog.h"

namespace QRB {
namespace {
constexpr unsigned ARCHIVE_KEY = 1;
constexpr GUI::Key UNLOCK_KEY = '#';
constexpr int UNLOCK_PRESSES = 3;

class ConfigGeneralDialogC : public GUI::StandardDialogC {
 public:
  explicit ConfigGeneralDialogC(ConfigModelC* config)
      : m_config(config),
        m_tolerance(AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Distance))) {
    m_tolerance->SetId(1);
    m_tolerance->SetCaption(Text(P_QRB_TOLERANCE_3D_CQ));
    m_tolerance->GetValueInputCtrl()->SetRangeStd(ConfigModelC::MIN_TOLERANCE, ConfigModelC::MAX_TOLERANCE);
  }
  void RefreshControls() override {
    StandardDialogC::RefreshControls();
    m_tolerance->GetValueInputCtrl()->SetValue(m_config->GetTolerance());
  }
  void UpdateData() override {
    StandardDialogC::UpdateData();
    m_config->SetTolerance(m_tolerance->GetValueInputCtrl()->GetValue());
  }
  // The key back to the defaults shows only to somebody who knows how to call it.
  bool OnKeyPress(GUI::Key key) override {
    if (key != UNLOCK_KEY || HasFunctionKey(GUI::FK5)) {
      m_presses = 0;
      return StandardDialogC::OnKeyPress(key);
    }
    if (++m_presses == UNLOCK_PRESSES) {
      SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
      RefreshFunctionKeys();
      m_presses = 0;
    }
    return false;
  }
  void OnF5Pressed() override {
    m_config->SetDefaults();
    RefreshControls();
  }

 private:
  Ptr<ConfigModelC> m_config;
  GUI::ComboLineCtrlC* m_tolerance;
  int m_presses = 0;
};
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(QRB_APP_ID);
  SetName(Text(EPMM_QRB_APPLICATION_NAME));
  SetCaption(Text(EPMM_QRB_APPLICATION_NAME));
  SetArchiveKey(ARCHIVE_KEY);
  SetArchiveVersion(1);
}
ConfigModelC::~ConfigModelC() = default;

void ConfigControllerC::SetUp(ConfigModelC* config) {
  if (!Open(config, Text(EPMM_QRB_APPLICATION_NAME))) return;
  GetTabbedDialog()->AddPage(std::make_unique<ConfigGeneralDialogC>(config), HostText(HOST_General));
}

void ConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::UpdateModel(key, archive);
  if (key != ARCHIVE_KEY) return;
  double tolerance = 0;
  if (archive && GetConfig().GetStoredVersion() == 1 && archive->Read(tolerance) &&
      tolerance >= ConfigModelC::MIN_TOLERANCE && tolerance <= ConfigModelC::MAX_TOLERANCE)
    GetConfig().SetTolerance(tolerance);
  else
    GetConfig().SetDefaults();
}

void ConfigControllerC::ReadModel(unsigned key, CPI::ArchiveC* archive) {
  AppConfigControllerC::ReadModel(key, archive);
  if (key == ARCHIVE_KEY && archive) archive->Write(GetConfig().GetTolerance());
}
}
