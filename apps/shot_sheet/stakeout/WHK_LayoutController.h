#pragma once
#include "gui/Controller.h"
#include "stakeout/WHK_LayoutModel.h"

namespace WHK {
// Stakes receivers and sources: which one, then the way to it, one after another.
class LayoutControllerC : public GUI::ControllerC {
 public:
  explicit LayoutControllerC(ConfigModelC&);
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnSHF2Pressed() override;

 private:
  void Measure();
  const Ptr<LayoutModelC> m_model;
  class LayoutDialogC* m_dialog = nullptr;
};
}
