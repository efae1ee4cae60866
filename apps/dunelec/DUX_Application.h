#pragma once
#include "gui/Application.h"

namespace DUX {
class DunelecAppC : public GUI::ApplicationC {
 public:
  DunelecAppC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
};
}
