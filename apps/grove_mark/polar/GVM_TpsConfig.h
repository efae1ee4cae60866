#pragma once
#include "config/GVM_Config.h"

namespace GVM {
class TpsGroveMarkConfigModelC : public GridConfigModelT<STO::TPS::TpsConfigModelC> {
 public:
  TpsGroveMarkConfigModelC();
};

using TpsConfigControllerC = GridConfigControllerT<STO::TPS::TpsConfigControllerC>;
}
