#include "model/PRY_Models.h"

#include "PRY_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "measure/Setup.h"

namespace PRY {
namespace {
double ToGon(double angle) { return ZETA::ConvertAngle(angle, 0, 1); }

bool IsSame(const GMPEx::Point& a, const GMPEx::Point& b) {
  constexpr double same = 1e-6;
  const bool hasHeight = !GMP::IsNAN(a.z) && !GMP::IsNAN(b.z);
  return a.Distance2DTo(b) < same && (hasHeight ? std::abs(a.z - b.z) < same : GMP::IsNAN(a.z) && GMP::IsNAN(b.z));
}

// A benchmark is where it was measured.
GMPEx::Point GetOwnPlace(const ODM::DbTechnicalPointRefC& point) {
  SDI::PositionC place;
  return ABL::DBCommonFunctionsC::GetPosition(point, place) ? GMPEx::Point(place) : GMPEx::Point();
}

bool IsMeasuredHere(const ODM::DbTechnicalPointC& point) {
  const ODM::DbApplicationRefC survey = point.GetApplication();
  return survey.IsValid() && survey->GetApplType() == PRY_APP_ID;
}
}

ODM::KeptPointC FindReferencePoint(int sourceKind, const StringC& kept) {
  auto jobs = TBL::STP::SetupHelperC::GetJobsOfMarks();
  if (sourceKind == 0 || jobs.empty()) jobs = {ABL::GetMeasJob()};
  for (ODM::DbDatabaseC* job : jobs)
    if (ODM::KeptPointC point = job ? ODM::KeptPointC(*job, kept) : ODM::KeptPointC(); !point.GetId().IsEmpty())
      return point;
  return {};
}

GMPEx::Point GetPlace(const ODM::DbTechnicalPointRefC& point) {
  TPI::InstrumentSetupC station;
  if (TBL::STP::SetupHelperC::GetStationPoint() == point && station.Get())
    return GMPEx::Point(station.GetStationPosition());
  return GetOwnPlace(point);
}

AppModel::AppModel() : m_config(new AppConfigModel), m_survey(new TBL::SurveyModelC) {
  m_config->Load();
  if (TPI::InstrumentInfoC instrument; instrument.Get()) m_tiltingAxisError = instrument.GetTiltingAxisError();
}

void AppModel::SetReference(const ReferenceT& reference) {
  m_reference = reference;
  ResetResult();
}

bool AppModel::FollowReference() {
  ODM::KeptPointC now = m_reference.point;
  const ODM::DbTechnicalPointRefC& point = now.Find(SDI::PositionC::CCF_Control | SDI::PositionC::CCF_Measured);
  // What was measured up there may have the id of a deleted reference.
  if (!point.IsValid() || (!m_reference.point.Get().IsValid() && IsMeasuredHere(*point))) return false;
  m_reference.point = now;
  const StringC name = point->GetPointId();
  const GMPEx::Point place = GetPlace(point);
  const bool isMoved = !IsSame(place, m_reference.place);
  if (GMP::IsNAN(place.x) || (name == m_reference.name && !isMoved)) return false;
  m_reference.name = name;
  m_reference.place = place;
  if (isMoved && TBL::STP::SetupHelperC::GetStationPoint() == point)
    ResetResult();  // it was measured from the former one
  else
    Compare();
  return true;
}

bool AppModel::FollowStation() {
  TPI::InstrumentSetupC now;
  if (!m_result.valid || !now.Get() || now.IsSameStation(m_station)) return false;
  ResetResult();
  return true;
}

void AppModel::Compare() {
  m_result.deltaX = m_result.place.x - m_reference.place.x;
  m_result.deltaY = m_result.place.y - m_reference.place.y;
  m_result.deltaZ = m_result.place.z - m_reference.place.z;
}

bool AppModel::CalculateResult() {
  ResetResult();
  const SDI::PositionC& position = m_survey->GetPosition();
  const GMPEx::Point place = position.GetNumOfDimensions() < 2 ? GMPEx::Point() : GMPEx::Point(position);
  if (GMP::IsNAN(place.x)) return false;
  m_result = {.valid = true, .measurement = m_survey->GetMeasData(), .place = place};
  m_station.Get();
  Compare();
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
