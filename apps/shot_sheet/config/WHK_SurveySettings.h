#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "files/WHK_Units.h"
#include "gui/AppBase.h"

namespace WHK {
// The settings of instrument and units that the survey needs. They hold while the app is in front; whenever it goes,
// and however, the user has his own back.
class SurveySettingsC : public GUI::ActivateListenerI {
 public:
  void OnActivated() override;
  void OnDeactivated() override;

  void ShowUnits(const FileUnitsS&);
  void UseRoundPrism();  // unless the user measures to surfaces
  // Of distances on the ground to those in the grid, in place of the job's own. False: no instrument.
  bool SetScaleFactor(double);
  bool SetReflectorHeight(double);

 private:
  struct UnitsS {
    int distance, distanceDecimals, angle, angleDecimals;
    static UnitsS Get();
    void Show() const;
  };
  bool IsHolding();  // from now on there is something to bring back
  bool m_isInFront = false;
  TBLEx::MeasConfigGuardC m_usersInstrument;
  UnitsS m_usersUnits{};
  std::optional<UnitsS> m_units;
  std::optional<std::pair<TPI::MeasConfigC, TPI::CorrectionsC>> m_instrument;  // while another app is in front
};
}
