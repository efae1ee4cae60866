#pragma once
#include "app/AppConfig.h"

namespace TBU {
class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();
  StringC ProgramPath;                                        // of Tabuloplan, absolute. Empty: the user starts it
  StringC PictureFolder;                                      // its pictures go there and below
  int ProjectPort = 40050, TpsPort = 40100, GpsPort = 40200;  // on this machine
};

std::unique_ptr<GUI::ControllerC> CreateConfigController(ConfigModelC*);
}
