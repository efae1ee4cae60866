#pragma once
#include "app/AppConfig.h"
#include "app/SettingsPage.h"

namespace VIZ {
// From which quality on an averaged point is worth a warning, and from which on it is an error. Metres.
class ToleranceModelC : public ABL::AppConfigModelC {
 public:
  ToleranceModelC();
  double PosMin = 0.01, PosMax = 0.04, HeightMin = 0.01, HeightMax = 0.04;
};

std::unique_ptr<ABL::SettingsPageC> CreateTolerancePage(ToleranceModelC&);
}
