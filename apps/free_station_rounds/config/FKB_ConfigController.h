#pragma once
#include "config/FKB_Config.h"

namespace FKB {
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);

 protected:
  void OnF1Pressed() override;  // tells the model's observers when results depend on what has changed

 private:
  ConfigModelC& m_config;
};
}
