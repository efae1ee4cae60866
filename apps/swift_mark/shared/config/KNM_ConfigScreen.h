#pragma once
#include "app/AppConfig.h"
#include "app/SettingsPage.h"
#include "config/KNM_ConfigModel.h"

namespace KNM {
// The settings screen of both sensors.
class KNM_API ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  struct OrientationsT {
    std::vector<STO::OrientationT> all;  // as they are offered
    std::vector<STO::OrientationT> few;  // on a device that has no large display
  };
  using PageT = std::unique_ptr<ABL::SettingsPageC>;

  ConfigControllerC(ConfigModelC&, const OrientationsT&, PageT ofSensor = {});

 private:
  PageT MakeGeneralPage();
  PageT MakeGraphicsPage(const OrientationsT&);
  PageT MakeChecksPage();

  ConfigModelC& m_config;
  STO::ConfigModelC& m_host;
};
}
