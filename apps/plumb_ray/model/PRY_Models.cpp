#include "model/PRY_Models.h"

#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace PRY {
namespace {
double ToGon(double angle) { return ZETA::ConvertAngle(angle, 0, 1); }
}

AppModel::AppModel() : m_config(new AppConfigModel), m_survey(new TBL::SurveyModelC) {
  m_config->Load();
  if (TPI::InstrumentInfoC instrument; instrument.Get()) m_tiltingAxisError = instrument.GetTiltingAxisError();
}

void AppModel::SetReference(const ReferenceT& reference) {
  m_reference = reference;
  ResetResult();
}

bool AppModel::CalculateResult() {
  ResetResult();
  const SDI::PositionC& position = m_survey->GetPosition();
  const GMPEx::Point place = position.GetNumOfDimensions() < 2 ? GMPEx::Point() : GMPEx::Point(position);
  if (GMP::IsNAN(place.x)) return false;
  m_result = {.valid = true,
              .measurement = m_survey->GetMeasData(),
              .place = place,
              .deltaX = place.x - m_reference.place.x,
              .deltaY = place.y - m_reference.place.y,
              .deltaZ = place.z - m_reference.place.z};
  m_result.measurement.SetTime(BSS::ClockC::Instance().Now());
  const auto& r = m_result;
  auto& log = UTLEx::ThisAppC::Log();
  log.Write(LOG::Detail, "Result pos: (%.3f ; %.3f ; %.3f)", r.place.x, r.place.y, r.place.z);
  log.Write(LOG::Detail, "    deltas: (%.3f ; %.3f ; %.3f)", r.deltaX, r.deltaY, r.deltaZ);
  log.Write(LOG::Detail, "    angles: hz: %.4f vt: %.4f", ToGon(r.measurement.GetHzAngle()),
            ToGon(r.measurement.GetVAngle()));
  return true;
}

bool AppModel::IsOutOfTolerance() const {
  constexpr double sameLength = 1e-9;  // a deviation as large as the tolerance is outside, however it was rounded
  const auto& s = m_config->settings;
  return QTN_ASSERT(m_result.valid) && s.checkTolerance && GetHorizontalDeviation() >= s.tolerance - sameLength;
}

StringC AppModel::FormatLogLine(const PrismCalcResult& result) const {
  return PRY::FormatLogLine(m_survey->GetSetup().GetStationId(), m_survey->GetPointId(), result, m_tiltingAxisError);
}
}
