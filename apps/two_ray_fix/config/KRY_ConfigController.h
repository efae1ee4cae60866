#pragma once
#include "config/KRY_ConfigModel.h"

namespace KRY {
class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(Ptr<ConfigModelC>);

 protected:
  void OnF1Pressed() override;

 private:
  const Ptr<ConfigModelC> m_config;
};
}
