#pragma once
#include "gui/Application.h"

namespace DZH {
enum ControllerIdT { CTL_Measurement = 1, CTL_Config = 2 };

// Measures points on which no reflector can stand: it is held beside them, and the offset goes with the measurement.
class DzhApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  DzhApplicationC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;
};
}
