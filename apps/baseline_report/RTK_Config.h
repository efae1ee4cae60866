#pragma once
#include "RTK_Model.h"
#include "export/app/EXP_BaseConfigController.h"

namespace RTK {
class ReportConfigControllerC : public EXP::BaseConfigControllerC {
 public:
  explicit ReportConfigControllerC(ReportConfigModelC*);
};
}
