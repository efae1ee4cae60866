#pragma once
#include "gui/Application.h"

namespace VIZ {
class ApplicationC : public GUI::ApplicationC {
 public:
  ApplicationC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
};
}
