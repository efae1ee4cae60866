#pragma once
#include "gui/Controller.h"
#include "gui/SimpleCtrls.h"

namespace WPX {
// What sending by mail is subject to. Closes with EC_KEY_CONT once the user has agreed; there is no other way to agree.
class AgreementTermsController : public GUI::ControllerC {
 public:
  AgreementTermsController(const StringC& address, std::function<void()> onAccepted);
  void OnF1Pressed() override;

 private:
  void ShowKeys(int = 0, int = 0);
  const std::function<void()> m_onAccepted;
  GUI::CheckBoxCtrlC* m_agrees;
  OBS::ObserverC m_onTick{this, &AgreementTermsController::ShowKeys};
};
}
