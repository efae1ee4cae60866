#pragma once
#include "app/JobHelper.h"
#include "model/HYB_AppConfigModel.h"

namespace HYB {
// The settings: which points of the design job are columns.
class AppConfigController : public ABL::AppConfigControllerC {
 public:
  explicit AppConfigController(AppConfigModel&);

 private:
  ABL::JobHelperC m_designJob;
};
}
