#pragma once
#include "gui/StandardDialog.h"
#include "measure/Sensor.h"
#include "model/VIZ_BaseSurveyModel.h"

namespace VIZ::TPS {
// Before a survey the user says how the instrument gets its station, or that it has the right one. Closes with
// EC_KEY_CONT when there is one, with EC_GoOnWithGps when he has changed to the satellites.
class SetupControllerC : public GUI::ControllerC {
 public:
  SetupControllerC();
  void OnF1Pressed() override;
  void OnF6Pressed() override;  // on the page of the backsight
  void OnActiveControllerClosed(int id, int result) override;
  void OnShown() override;  // another station may have been set up, or the other instrument chosen

 private:
  void RunQuickSetup();
  void RunNewSetup();
  void OnSetupAppClosed(int, int);
  void OnSystemState(int, int);
  void Accept();

  TPI::InstrumentSetupC m_former;  // the station from before a new one
  OBS::ObserverC m_onSetupApp{this, &SetupControllerC::OnSetupAppClosed},
      m_onSystemState{this, &SetupControllerC::OnSystemState};
};
}
