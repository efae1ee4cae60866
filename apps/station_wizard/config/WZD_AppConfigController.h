#pragma once
#include "config/WZD_AppConfig.h"

namespace WZD {
class AppConfigController : public ABL::AppConfigControllerC {
 public:
  explicit AppConfigController(AppConfigModel*);
};
}
