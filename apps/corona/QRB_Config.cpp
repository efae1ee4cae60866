#include "QRB_Config.h"

#include "QRB_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace QRB {
namespace {
constexpr double MIN_TOLERANCE = 0.001, MAX_TOLERANCE = 100;
constexpr GUI::Key UNLOCK_KEY = '#';
constexpr int UNLOCK_PRESSES = 3;

class ConfigGeneralDialogC : public ABL::SettingsPageC {
 public:
  explicit ConfigGeneralDialogC(ConfigModelC& config)
      : m_tolerance(AddLength(Text(P_QRB_TOLERANCE_3D_CQ), MIN_TOLERANCE, MAX_TOLERANCE, config.Tolerance)) {}
  // The key back to the default shows only to somebody who knows how to call it.
  bool OnKeyPress(GUI::Key key) override {
    if (key != UNLOCK_KEY || HasFunctionKey(GUI::FK5)) {
      m_presses = 0;
      return SettingsPageC::OnKeyPress(key);
    }
    if (++m_presses == UNLOCK_PRESSES) {
      SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
      RefreshFunctionKeys();
      m_presses = 0;
    }
    return false;
  }
  void OnF5Pressed() override { m_tolerance->GetValueInputCtrl()->SetValue(ConfigModelC().Tolerance); }

 private:
  GUI::ComboLineCtrlC* m_tolerance;
  int m_presses = 0;
};
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(QRB_APP_ID);
  SetName(Text(EPMM_QRB_APPLICATION_NAME));
  SetCaption(Text(EPMM_QRB_APPLICATION_NAME));
  SetArchiveKey(1);
  SetArchiveVersion(1);
  Keep(Tolerance, MIN_TOLERANCE, MAX_TOLERANCE);
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(QRB_APP_ID) {
  if (!Open(config, Text(EPMM_QRB_APPLICATION_NAME))) return;
  GetTabbedDialog()->AddPage(std::make_unique<ConfigGeneralDialogC>(*config), HostText(HOST_General));
}
}
