#pragma once
#include "results/SAU_ResultsView.h"

namespace SAU {
// The results: map, values of the tapped point, colours.
class ResultsController : public GUI::TabbedControllerC {
 public:
  struct ActionsS {
    std::function<void()> measure, defineReference;
  };
  ResultsController(AppModel&, ActionsS);
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;  // measures more points
  void OnF5Pressed() override;
  void OnSHF2Pressed() override;

 private:
  ActionsS m_actions;
  ResultsViewC m_view;
};
}
