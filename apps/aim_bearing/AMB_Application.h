#pragma once
#include "gui/Application.h"

namespace AMB {
class ApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {  // gives a point of the job a direction
 public:
  ApplicationC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;
};
}
