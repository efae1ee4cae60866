#include "config/WHK_SurveySettings.h"

#include "gui/Config.h"
#include "measure/SurveyModel.h"

namespace WHK {
namespace {
using CorrectionsT = TPI::CorrectionsC;
constexpr int DECIMALS_Angle = 4, DECIMALS_Distance = 3;
enum HostDistanceT { HD_Metre = 0, HD_Foot = 1, HD_UsFoot = 3 };
const StringC ROUND_PRISM = L"Orrin Round Prism";
}

SurveySettingsC::UnitsS SurveySettingsC::UnitsS::Get() {
  const GUI::ConfigC& config = *GUI::ConfigC::Instance();
  return {config.GetDistanceUnit(), config.GetDecimalPlacesDistance(), config.GetAngleUnit(),
          config.GetDecimalPlacesAngle()};
}
void SurveySettingsC::UnitsS::Show() const {
  GUI::ConfigC& config = *GUI::ConfigC::Instance();
  config.SetDistanceUnit(distance);
  config.SetDecimalPlacesDistance(distanceDecimals);
  config.SetAngleUnit(angle);
  config.SetDecimalPlacesAngle(angleDecimals);
}

void SurveySettingsC::OnActivated() {
  m_isInFront = true;
  m_usersUnits = UnitsS::Get();
  if (m_units) m_units->Show();
  if (!m_instrument) {
    TPI::MeasConfigC config;
    if (IsHolding() && config.Get() && config.SetEDMMode(TPI::MeasDataC::EM_Standard))
      QTN_ASSERT(config.SetReflector(ROUND_PRISM) && config.Activate());
    SetScaleFactor(1);
  } else if (IsHolding()) {
    m_instrument->first.Activate();
    m_instrument->second.Activate();
  }
}

void SurveySettingsC::OnDeactivated() {
  if (!std::exchange(m_isInFront, false)) return;
  if (m_units) m_usersUnits.Show();
  std::pair<TPI::MeasConfigC, CorrectionsT> own;
  if (own.first.Get() && own.second.Get()) m_instrument = own;
  m_usersInstrument.Restore();
  if (TPI::MeasConfigC users; users.Get())
    MakePtr<TBL::SurveyModelC>()->SetMeasConfig(users, true, false);  // lines of the survey have kept theirs
}

bool SurveySettingsC::IsHolding() { return m_isInFront && m_usersInstrument.Keep(); }

void SurveySettingsC::ShowUnits(const FileUnitsS& units) {
  const int distance = units.distance == DU_Metre ? HD_Metre : units.distance == DU_UsFoot ? HD_UsFoot : HD_Foot;
  m_units = {distance, DECIMALS_Distance, units.angle == AU_Gon ? 0 : 1, DECIMALS_Angle};
  if (m_isInFront) m_units->Show();
}

void SurveySettingsC::UseRoundPrism() {
  TPI::MeasConfigC config;
  if (!IsHolding() || !config.Get() || config.GetEDMKind() == TPI::MeasDataC::EK_RL) return;
  if (!(config.GetReflectorName() == ROUND_PRISM)) QTN_ASSERT(config.SetReflector(ROUND_PRISM) && config.Activate());
}

bool SurveySettingsC::SetScaleFactor(double factor) {
  CorrectionsT corrections;
  if (!IsHolding() || !corrections.Get()) return false;
  corrections.UpdateFlags(CorrectionsT::CF_Individual, CorrectionsT::CF_SeaLevel | CorrectionsT::CF_Projection);
  corrections.SetScaleFactor(factor);
  return corrections.Activate();
}

bool SurveySettingsC::SetReflectorHeight(double height) {
  TPI::MeasConfigC config;
  if (!IsHolding() || !config.Get()) return false;
  config.SetReflectorHeight(float(height));
  return config.Activate();
}
}
