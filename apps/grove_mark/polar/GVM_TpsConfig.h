#pragma once
#include "config/GVM_ConfigController.h"

namespace GVM {
class TpsGroveMarkConfigModelC : public STO::TPS::TpsConfigModelC, public GroveMarkConfigModelC {};

class TpsConfigControllerC : public ConfigControllerC {
 public:
  explicit TpsConfigControllerC(STO::TPS::TpsConfigModelC*);

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;
  OrientationsT GetOrientations() const override;
  void AddSensorPage() override;

 private:
  STO::TPS::TpsConfigModelC& m_config;
};
}
