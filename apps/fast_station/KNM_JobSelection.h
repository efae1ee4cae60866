#pragma once
#include "KNM_Model.h"
#include "gui/Controller.h"

namespace KNM {
class JobSelectionControllerC
    : public GUI::ControllerC {  // the job that gets the station; scale and atmosphere beside it
 public:
  explicit JobSelectionControllerC(FastSetupModelC*);
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnSHF1Pressed() override;

 private:
  Ptr<FastSetupModelC> m_model;
};
}
