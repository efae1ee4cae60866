#pragma once
#include "app/AppConfig.h"

namespace RLK {
enum MethodT { METHOD_HeightDiff = 1, METHOD_Ratio = 2 };

class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();
  ~ConfigModelC() override;
  int Method = METHOD_Ratio;
  double PositionLimit = 1;           // metres: a measurement belongs to a point that is nearer
  double HeightDiffTolerance = 0.01;  // metres
  double RatioTolerance = 10;         // percent
};

class GeneralDialogC : public GUI::StandardDialogC {
 public:
  explicit GeneralDialogC(ConfigModelC*);
  void RefreshControls() override;
  void UpdateData() override;

 private:
  Ptr<ConfigModelC> m_config;
};

class ConfigControllerC : public ABL::AppConfigControllerC {  // made for an application it reads the stored settings
 public:
  template <class OwnerT>
  ConfigControllerC(OwnerT* owner, ConfigModelC* config) : AppConfigControllerC(owner, APP) {
    SetUp(config);
  }

 protected:
  void UpdateModel(unsigned key, CPI::ArchiveC*) override;
  void ReadModel(unsigned key, CPI::ArchiveC*) override;

 private:
  static constexpr int APP = 15039;
  void SetUp(ConfigModelC*);
};
}
