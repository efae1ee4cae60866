#pragma once
#include "VSC_Model.h"

namespace VSC {
struct ConfigControllerC : ABL::AppConfigControllerC {
  explicit ConfigControllerC(ConfigModelC*);
};
}
