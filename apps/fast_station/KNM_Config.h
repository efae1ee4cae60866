#pragma once
#include "app/AppConfig.h"

namespace KNM {
class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();
  ~ConfigModelC() override;
  bool m_bMeasOrientation = true;  // the setup takes a backsight and an azimuth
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
  static constexpr int APP = 15029;
  void SetUp(ConfigModelC*);
};
}
