#pragma once
#include "gui/Controller.h"
#include "sun/WHK_SunShotModel.h"

namespace WHK {
// File and station, time and air, then the shots themselves.
class SunShotControllerC : public GUI::ControllerC {
 public:
  explicit SunShotControllerC(ConfigModelC&);
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;

 private:
  const Ptr<SunShotModelC> m_model;
  class SunShotSetupDialogC* m_setup = nullptr;
  class SunShotDataDialogC* m_data = nullptr;
};
}
