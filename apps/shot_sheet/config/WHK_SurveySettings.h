#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "files/WHK_Units.h"
#include "gui/UnitsTrial.h"

namespace WHK {
// The settings of instrument and units that the survey needs.
class SurveySettingsC : public TBLEx::OwnMeasConfigC {
 public:
  SurveySettingsC();
  void OnActivated() override;
  void OnDeactivated() override;

  void ShowUnits(const FileUnitsS&);
  void UseRoundPrism();  // unless the user measures to surfaces
  // Of distances on the ground to those in the grid, in place of the job's own.
  void SetScaleFactor(double);
  void SetReflectorHeight(double);

 private:
  std::optional<GUI::UnitsTrialC::UnitsS> m_units;
  std::optional<GUI::UnitsTrialC> m_unitsTrial;  // while the app is in front
};
}
