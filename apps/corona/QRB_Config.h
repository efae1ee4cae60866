#pragma once
#include "app/AppConfig.h"

namespace QRB {
class ConfigModelC : public ABL::AppConfigModelC {
 public:
  static constexpr double MIN_TOLERANCE = 0.001, MAX_TOLERANCE = 100;
  ConfigModelC();
  ~ConfigModelC() override;
  void SetDefaults() { m_tolerance = 0.03; }
  double GetTolerance() const { return m_tolerance; }  // metres; the 3D quality of a microphone must be below it
  void SetTolerance(double tolerance) { m_tolerance = tolerance; }

 private:
  double m_tolerance = 0.03;
};

class ConfigControllerC : public ABL::AppConfigControllerC {  // reads the stored settings when that has not been done
 public:
  template <class OwnerT>
  ConfigControllerC(OwnerT* owner, ConfigModelC* config) : AppConfigControllerC(owner, APP) {
    SetUp(config);
  }

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;

 private:
  static constexpr int APP = 15033;
  void SetUp(ConfigModelC*);
  ConfigModelC& GetConfig() const { return dynamic_cast<ConfigModelC&>(*GetModel()); }
};
}
