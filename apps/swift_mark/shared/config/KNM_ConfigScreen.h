#pragma once
#include "app/AppConfig.h"
#include "app/SettingsPage.h"
#include "config/KNM_ConfigModel.h"

namespace KNM {
// The settings screen of both sensors. Its pages are made anew each time, for the jobs of that moment.
class KNM_API ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  struct OrientationsT {
    std::vector<STO::OrientationT> all;  // as they are offered
    std::vector<STO::OrientationT> few;  // on a device that has no large display
  };
  using PageT = std::unique_ptr<ABL::SettingsPageC>;

  // sensorPage: of the app's sensor module; empty: none.
  ConfigControllerC(ConfigModelC&, OrientationsT, std::function<PageT()> sensorPage = {});
  void OnControllerActivated() override;

 private:
  PageT MakeGeneralPage();
  PageT MakeGraphicsPage();
  PageT MakeChecksPage();

  ConfigModelC& m_config;
  STO::ConfigModelC& m_host;
  OrientationsT m_orientations;
  std::function<PageT()> m_sensorPage;
};
}
