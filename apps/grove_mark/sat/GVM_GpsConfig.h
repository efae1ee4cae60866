#pragma once
#include "config/GVM_ConfigController.h"

namespace GVM {
class GpsGroveMarkConfigModelC : public STO::GPS::StoGpsConfigModelC, public GroveMarkConfigModelC {};

class GpsConfigControllerC : public ConfigControllerC {
 public:
  explicit GpsConfigControllerC(STO::GPS::StoGpsConfigModelC*);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  OrientationsT GetOrientations() const override;
};
}
