#include "config/WHK_SurveySettings.h"

namespace WHK {
namespace {
constexpr int DECIMALS_Angle = 4, DECIMALS_Distance = 3;
enum HostDistanceT { HD_Metre = 0, HD_Foot = 1, HD_UsFoot = 3 };
const StringC ROUND_PRISM = L"Orrin Round Prism";
}

SurveySettingsC::SurveySettingsC()
    : OwnMeasConfigC(TBLEx::MeasConfigGuardC::Measuring | TBLEx::MeasConfigGuardC::Scale, [this] {
        TPI::MeasConfigC config;
        config.Get();
        QTN_ASSERT(config.SetEDMMode(TPI::MeasDataC::EM_Standard) && config.SetReflector(ROUND_PRISM));
        config.Activate();
        SetScaleFactor(1);
      }) {}

void SurveySettingsC::OnActivated() {
  if (m_units) m_unitsTrial.emplace(*m_units);
  OwnMeasConfigC::OnActivated();
}

void SurveySettingsC::OnDeactivated() {
  m_unitsTrial.reset();
  OwnMeasConfigC::OnDeactivated();
}

void SurveySettingsC::ShowUnits(const FileUnitsS& units) {
  const int distance = units.distance == DU_Metre ? HD_Metre : units.distance == DU_UsFoot ? HD_UsFoot : HD_Foot;
  m_units = {distance, DECIMALS_Distance, units.angle == AU_Gon ? 0 : 1, DECIMALS_Angle};
  if (IsInForce()) m_unitsTrial.emplace(*m_units);
}

void SurveySettingsC::UseRoundPrism() {
  TPI::MeasConfigC config;
  config.Get();
  if (!IsInForce() || config.GetEDMKind() == TPI::MeasDataC::EK_RL || config.GetReflectorName() == ROUND_PRISM) return;
  QTN_ASSERT(config.SetReflector(ROUND_PRISM));
  config.Activate();
}

void SurveySettingsC::SetScaleFactor(double factor) {
  if (!IsInForce()) return;
  TPI::CorrectionsC corrections;
  corrections.Get();
  corrections.UpdateFlags(corrections.CF_Individual, corrections.CF_SeaLevel | corrections.CF_Projection);
  corrections.SetScaleFactor(factor);
  corrections.Activate();
}

void SurveySettingsC::SetReflectorHeight(double height) {
  if (!IsInForce()) return;
  TPI::MeasConfigC config;
  config.Get();
  config.SetReflectorHeight(float(height));
  config.Activate();
}
}
