#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "files/WHK_Units.h"
#include "gui/AppBase.h"
#include "gui/UnitsTrial.h"

namespace WHK {
// The settings of instrument and units that the survey needs. They hold while the app is in front; whenever it goes,
// and however, the user has his own back.
class SurveySettingsC : public GUI::ActivateListenerI {
 public:
  void OnActivated() override;
  void OnDeactivated() override;
  bool IsInForce() const { return m_isInForce; }  // else the instrument has the user's, or there is none

  void ShowUnits(const FileUnitsS&);
  void UseRoundPrism();  // unless the user measures to surfaces
  // Of distances on the ground to those in the grid, in place of the job's own. Without an instrument the next one that
  // connects gets it.
  void SetScaleFactor(double);
  void SetReflectorHeight(double);

 private:
  void ComeIntoForce(int, int);  // as soon as there is an instrument
  void OnSettings(int, int);
  bool m_isInFront = false, m_isInForce = false;
  double m_scaleFactor = 1;
  TBLEx::MeasConfigGuardC m_usersInstrument;
  std::optional<TPI::MeasConfigC> m_instrument;  // the survey's own, as they were last
  std::optional<GUI::UnitsTrialC::UnitsS> m_units;
  std::optional<GUI::UnitsTrialC> m_unitsTrial;  // while the app is in front
  OBS::ObserverC m_onInstrument{this, &SurveySettingsC::ComeIntoForce};
  OBS::ObserverC m_onSettings{this, &SurveySettingsC::OnSettings};
};
}
