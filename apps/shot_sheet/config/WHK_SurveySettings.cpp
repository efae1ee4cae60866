#include "config/WHK_SurveySettings.h"

namespace WHK {
namespace {
constexpr int DECIMALS_Angle = 4, DECIMALS_Distance = 3;
enum HostDistanceT { HD_Metre = 0, HD_Foot = 1, HD_UsFoot = 3 };
const StringC ROUND_PRISM = L"Orrin Round Prism";
}

void SurveySettingsC::OnActivated() {
  m_isInFront = true;
  if (m_units) m_unitsTrial.emplace(*m_units);
  m_onInstrument.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Power));
  m_onSettings.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Settings));
  ComeIntoForce(0, 0);
}

void SurveySettingsC::OnDeactivated() {
  if (!std::exchange(m_isInFront, false)) return;
  m_unitsTrial.reset();
  m_isInForce = false;
  m_onInstrument.Detach();
  m_onSettings.Detach();
  m_usersInstrument.Restore();
}

void SurveySettingsC::ComeIntoForce(int, int) {
  if (!TPI::Sensor()->IsConnected()) return;
  if (!m_isInForce && m_usersInstrument.Keep()) {
    const auto own = m_instrument;
    m_isInForce = true;
    if (own)
      own->Activate();
    else if (TPI::MeasConfigC config; config.Get() && config.SetEDMMode(TPI::MeasDataC::EM_Standard))
      QTN_ASSERT(config.SetReflector(ROUND_PRISM) && config.Activate());
  }
  SetScaleFactor(m_scaleFactor);
}

// The instrument may go off before the app does.
void SurveySettingsC::OnSettings(int, int) {
  TPI::MeasConfigC now;
  if (m_isInForce && now.Get()) m_instrument = now;
}

void SurveySettingsC::ShowUnits(const FileUnitsS& units) {
  const int distance = units.distance == DU_Metre ? HD_Metre : units.distance == DU_UsFoot ? HD_UsFoot : HD_Foot;
  m_units = {distance, DECIMALS_Distance, units.angle == AU_Gon ? 0 : 1, DECIMALS_Angle};
  if (m_isInFront) m_unitsTrial.emplace(*m_units);
}

void SurveySettingsC::UseRoundPrism() {
  TPI::MeasConfigC config;
  if (!m_isInForce || !config.Get() || config.GetEDMKind() == TPI::MeasDataC::EK_RL) return;
  if (!(config.GetReflectorName() == ROUND_PRISM)) QTN_ASSERT(config.SetReflector(ROUND_PRISM) && config.Activate());
}

void SurveySettingsC::SetScaleFactor(double factor) {
  m_scaleFactor = factor;
  TPI::CorrectionsC corrections;
  if (!m_isInForce || !corrections.Get()) return;
  corrections.UpdateFlags(corrections.CF_Individual, corrections.CF_SeaLevel | corrections.CF_Projection);
  corrections.SetScaleFactor(factor);
  corrections.Activate();
}

void SurveySettingsC::SetReflectorHeight(double height) {
  TPI::MeasConfigC config;
  if (!m_isInForce || !config.Get()) return;
  config.SetReflectorHeight(float(height));
  config.Activate();
}
}
