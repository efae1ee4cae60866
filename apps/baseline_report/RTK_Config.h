#pragma once
#include "RTK_Model.h"
#include "export/app/EXP_BaseConfigController.h"

namespace RTK {
class AsgConfigControllerC : public EXP::BaseConfigControllerC {
 public:
  explicit AsgConfigControllerC(AsgConfigModelC*);
};
}
