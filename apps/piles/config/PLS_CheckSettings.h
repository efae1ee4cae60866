#pragma once
#include "config/PLS_ConfigModel.h"
#include "gui/TabbedController.h"

namespace PLS {
// The settings of the check. F1 stores them; the model's GetCheckSubject() tells.
class CheckPilesConfigControllerC : public GUI::TabbedControllerC {
 public:
  explicit CheckPilesConfigControllerC(PilesConfigModelC&);
  void OnF1Pressed() override;

 private:
  const Ptr<PilesConfigModelC> m_config;
  PilesConfigModelC::CheckT m_edited;
};
}
