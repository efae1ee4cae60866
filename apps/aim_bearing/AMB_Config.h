#pragma once
#include "app/AppConfig.h"

namespace AMB {
struct AppConfigModelC : ABL::AppConfigModelC {
  AppConfigModelC();

  bool DeleteAuxPt = false;  // the measured orientation point goes when it has served
  bool Autoclose = false;    // the app ends when a direction is stored
};

struct AppConfigControllerC : ABL::AppConfigControllerC {
  explicit AppConfigControllerC(AppConfigModelC*);
};
}
