#pragma once
#include "VSC_Model.h"
#include "gui/Application.h"

namespace VSC {
class TerraScaleApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
 public:
  TerraScaleApplicationC();
  ~TerraScaleApplicationC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;

 private:
  template <class ControllerT>
  void Show(int id);  // a step that was left forward keeps its state
};
}
