#pragma once
#include "config/KRY_ConfigModel.h"
#include "gui/Application.h"

namespace KRY {
enum ControllerIdT { CTL_Measurement = 2, CTL_Config = 3 };

// Points that can only be sighted: found from the angles measured to them on two or more stations.
class TwoRayFixAppC : public GUI::ApplicationC {
 public:
  TwoRayFixAppC();
  ~TwoRayFixAppC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;

 private:
  const Ptr<ConfigModelC> m_config;
};
}
