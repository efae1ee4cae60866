#pragma once
#include "app/AppConfig.h"
#include "app/SettingsPage.h"

namespace MKS {
class MksConfigModelC : public ABL::AppConfigModelC {
 public:
  MksConfigModelC();
  bool StakeoutAllPoints = false, UsePauseTime = true, AutoStore = false, UseLatestHeight = false;
  int PauseTime = 5, MaxIterations = 3;  // seconds; attempts at each point
  double PositionLimit = 0.005;          // metres
};

std::unique_ptr<ABL::SettingsPageC> CreateGeneralPage(MksConfigModelC&);
std::unique_ptr<ABL::SettingsPageC> CreatePositioningPage(MksConfigModelC&);

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(MksConfigModelC*);
};
}
