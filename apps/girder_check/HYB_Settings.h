#pragma once
#include "model/HYB_AppModel.h"

namespace HYB {
// The settings: which points of the design job are columns.
class AppConfigController : public ABL::AppConfigControllerC {
 public:
  explicit AppConfigController(AppModel&);
};
}
