#include "map/Calculator.h"

#include "app/SystemState.h"
#include "base/Clock.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "map/Values.h"
#include "measure/Sensor.h"

namespace GSV {
NavigationViewManagerC::NavigationViewManagerC() : m_calculator(std::make_unique<MAT::StakeCalculatorC>()) {}
NavigationViewManagerC::~NavigationViewManagerC() = default;
MAT::StakeCalculatorC* NavigationViewManagerC::GetStakeCalculator() { return m_calculator.get(); }
}

namespace MAT {
namespace {
constexpr double PI = std::numbers::pi, UNKNOWN = 10000.0;

double Azimuth(const GMP::VertexC& from, const GMP::VertexC& to) {
  return std::atan2(to.GetX() - from.GetX(), to.GetY() - from.GetY());
}
double HalfCircle(double angle) { return std::remainder(angle, 2 * PI); }
bool HasHeight(const GMP::VertexC& p) { return p.GetZ() > SDI::NO_HEIGHT; }

// Tangent as an azimuth, and where the foot lies.
bool Project(const GMP::CurveC& line, const GMP::Point3DC& p, double& tangent, double& along, double& offset) {
  GMP::Point3DC foot, before, behind;
  const auto both = GMP::CurveC::eExtendBoth;
  if (line.ProjectPointToCurve(p, foot, along, offset, GMP::CurveC::eProjAlongCurve, both) < 0) return false;
  const double step = 0.01;  // the chord of an arc is parallel to the tangent at its middle
  if (line.ComputePointAlongCurve(along - step, 0, before, GMP::CurveC::eProjAlongCurve, both) < 0 ||
      line.ComputePointAlongCurve(along + step, 0, behind, GMP::CurveC::eProjAlongCurve, both) < 0)
    return false;
  tangent = Azimuth(before, behind);
  return true;
}
}

StakeCalculatorC::StakeCalculatorC() = default;
StakeCalculatorC::~StakeCalculatorC() = default;

void StakeCalculatorC::Changed(bool setting) {
  m_stale = true;
  m_settingsChanged |= setting;
}
void StakeCalculatorC::SetOrientationMode(int mode) { m_orientation = mode, Changed(true); }
int StakeCalculatorC::GetOrientationMode() const { return m_orientation; }
void StakeCalculatorC::SetOrientationPoint(const GMP::Point3DC& p, const StringC& name) {
  m_orientationPoint = p, m_orientationName = name;
  Changed(true);
}
bool StakeCalculatorC::SetAlignment(const GMP::SegmentC& line, bool use) {
  if (line.IsEmpty() || !(line.GetLength() > 0)) return false;
  m_alignment = line.Clone();
  m_useAlignment = use;
  Changed(true);
  return true;
}
void StakeCalculatorC::SetStation(const GMP::Point3DC& p) {
  m_station.reset();
  if (p.HasPlan()) m_station = p;
  Changed();
}
void StakeCalculatorC::SetHeading(double azimuth) { m_heading = azimuth, Changed(); }
void StakeCalculatorC::ClearHeading() { m_heading.reset(), Changed(); }
void StakeCalculatorC::SetReverse(bool on) { m_reverse = on, Changed(true); }
void StakeCalculatorC::SetPolar(bool on) { m_polar = on, Changed(true); }
void StakeCalculatorC::SetBullsEye(bool on) { m_bullsEye = on, Changed(true); }
void StakeCalculatorC::SetPositionCheck(int mode, double limit1, double limit2) {
  m_positionCheck = mode, m_positionLimit1 = std::abs(limit1), m_positionLimit2 = std::abs(limit2);
  Changed(true);
}
void StakeCalculatorC::SetHeightCheck(bool on, double limit1, double limit2) {
  m_heightCheck = on, m_heightLow = std::min(limit1, limit2), m_heightHigh = std::max(limit1, limit2);
  Changed(true);
}
void StakeCalculatorC::SetAlongAcross(double along, double across) { m_alongAcross = {along, across}, Changed(); }
void StakeCalculatorC::SetTarget(const GMP::Point3DC& p, bool valid) {
  m_target.reset();
  if (valid && (p.HasPlan() || HasHeight(p))) m_target = p;
  Changed();
}
void StakeCalculatorC::SetCurrent(const GMP::Point3DC& p, bool valid) {
  m_current.reset();
  if (valid && p.HasPlan()) m_current = p;
  Changed();
}
bool StakeCalculatorC::GetCurrent(GMP::Point3DC& out) const {
  if (m_current) out = *m_current;
  return m_current.has_value();
}
bool StakeCalculatorC::GetTarget(GMP::Point3DC& out) const {
  if (!m_target || !m_target->HasPlan()) return false;
  out = *m_target;
  return true;
}
void StakeCalculatorC::SetTargetName(std::function<StringC()> name) { m_targetName = std::move(name); }
StringC StakeCalculatorC::GetTargetName() const { return m_targetName ? m_targetName() : StringC(); }
void StakeCalculatorC::Calculate(const SDI::PositionC& design, const SDI::PositionC& measured) {
  SetTarget(GMP::ToPoint(design), true);
  SetCurrent(GMP::ToPoint(measured), true);
  Update();
}

const StakeCalcResultC& StakeCalculatorC::GetResults() const { return m_results; }
void StakeCalculatorC::SetResults(const StakeCalcResultC& results) { m_results = results, m_stale = false; }
OBS::SubjectC& StakeCalculatorC::GetSubject() { return m_subject; }
double StakeCalculatorC::GetReferenceAzimuth() const { return m_reference; }
const StringC& StakeCalculatorC::GetReferenceName() const { return m_orientationName; }
bool StakeCalculatorC::IsBullsEye() const { return m_bullsEye; }

void StakeCalculatorC::Update() {
  if (std::exchange(m_stale, false)) {
    Compute();
    if (std::exchange(m_settingsChanged, false)) m_subject.Notify(NC_SettingsChanged);
    m_subject.Notify(NC_Calculated);
  }
  if (m_repaint) m_repaint();
}

StakeCalculatorC::VerdictT StakeCalculatorC::CheckPosition() const {
  const auto verdict = [](bool within) { return within ? CV_Within : CV_Beyond; };
  const auto& r = m_results;
  if (m_positionCheck == PC_Distance && r.HasDelta2D()) return verdict(r.GetDelta2D() <= m_positionLimit1);
  const bool guided = r.HasDeltaLength() && r.HasDeltaCross();
  if (m_positionCheck == PC_AlongAcross && guided)
    return verdict(std::abs(r.GetDeltaLength()) <= m_positionLimit1 && std::abs(r.GetDeltaCross()) <= m_positionLimit2);
  return CV_Unchecked;
}
StakeCalculatorC::VerdictT StakeCalculatorC::CheckHeight() const {
  if (!m_heightCheck || !m_results.HasDeltaHt()) return CV_Unchecked;
  return m_results.GetDeltaHt() >= m_heightLow && m_results.GetDeltaHt() <= m_heightHigh ? CV_Within : CV_Beyond;
}

double StakeCalculatorC::FindReference(const GMP::Point3DC& here, double aim) const {
  if (m_heading && m_orientation >= OM_North) return *m_heading;
  double azimuth = 0, along, offset;
  switch (m_orientation) {
    case OM_AtStation:
      return m_station ? Azimuth(*m_station, here) : 0;
    case OM_Station:
      return m_station ? Azimuth(here, *m_station) : 0;
    case OM_Point:
      return m_orientationPoint && m_orientationPoint->HasPlan() ? Azimuth(here, *m_orientationPoint) : 0;
    case OM_Alignment:
      return m_alignment && Project(dynamic_cast<const GMP::CurveC&>(*m_alignment), here, azimuth, along, offset)
                 ? azimuth
                 : 0;
    case OM_Arrow:
      return aim;
    case OM_Sun:
      return CalcSunAzimuth(here, azimuth) ? azimuth : 0;
    default:
      return 0;
  }
}

void StakeCalculatorC::Compute() {
  StakeCalcResultC& r = m_results = {};
  if (m_current && HasHeight(*m_current)) r.SetMeasHeight(m_current->GetZ());
  double tangent, along, across;
  const auto* line = m_useAlignment && m_alignment ? dynamic_cast<const GMP::CurveC*>(m_alignment.Get()) : nullptr;
  if (m_alongAcross) {
    if (m_alongAcross->first != UNKNOWN) r.SetAlong(m_alongAcross->first);
    if (m_alongAcross->second != UNKNOWN) r.SetAcross(m_alongAcross->second);
  } else if (line && m_current && Project(*line, *m_current, tangent, along, across)) {
    r.SetAlong(along), r.SetAcross(across);
  }
  if (!m_target) return;
  if (m_current && HasHeight(*m_target) && HasHeight(*m_current)) r.SetDeltaHt(m_target->GetZ() - m_current->GetZ());
  if (!m_target->HasPlan()) return;  // a benchmark

  const GMP::Point3DC& here = m_current ? *m_current : *m_target;  // the empty picture faces as beside the target
  const double aim = Azimuth(here, *m_target), distance = MAT::GetPlanDistance(here, *m_target);
  m_reference = FindReference(here, aim) + (m_reverse ? PI : 0);
  if (!m_current) return;
  const double turn = HalfCircle(aim - m_reference);
  r.SetDeltaNorthing(m_target->GetY() - m_current->GetY());
  r.SetDeltaEasting(m_target->GetX() - m_current->GetX());
  r.SetDelta2D(distance);
  r.SetDeltaLength(distance * std::cos(turn));
  r.SetDeltaCross(distance * std::sin(turn));
  if (m_station) r.SetHzAngle(HalfCircle(Azimuth(*m_station, *m_target) - Azimuth(*m_station, *m_current)));
  if (r.HasDeltaHt()) r.SetDelta3D(std::hypot(distance, r.GetDeltaHt()));
  if (m_polar) {
    r.SetGoDistance(distance), r.SetTurnLeftRight(turn);
  } else {
    r.SetGoInOut(r.GetDeltaLength()), r.SetGoLeftRight(r.GetDeltaCross());
  }
}

// By the mean longitude and the equation of the centre.
bool CalcSunAzimuth(const GMP::Point3DC& at, double& azimuth) {
  const double RAD = PI / 180;
  SDI::PositionC place = GMP::ToPosition({at.GetX(), at.GetY()});
  double convergence = 0;
  MeridianConvergence(place, convergence);
  try {
    CVT::ConverterC().ToWgs84Geodetic(place);
  } catch (const CVT::ErrorC&) {
    return false;
  }
  const double latitude = place.GetOrd1(), longitude = place.GetOrd2();
  const double days = BSS::ClockC::Instance().NowUtc() - 51544.5;  // since noon of 1 January 2000
  const double anomaly = (357.529 + 0.98560028 * days) * RAD;
  const double ecliptic =
      (280.459 + 0.98564736 * days + 1.915 * std::sin(anomaly) + 0.020 * std::sin(2 * anomaly)) * RAD;
  const double obliquity = (23.439 - 0.00000036 * days) * RAD;
  const double ascension = std::atan2(std::cos(obliquity) * std::sin(ecliptic), std::cos(ecliptic));
  const double declination = std::asin(std::sin(obliquity) * std::sin(ecliptic));
  const double hourAngle = (280.46062 + 360.98564737 * days) * RAD + longitude - ascension;
  azimuth = PI + std::atan2(std::sin(hourAngle),
                            std::cos(hourAngle) * std::sin(latitude) - std::tan(declination) * std::cos(latitude));
  azimuth = std::fmod(azimuth - convergence + 2 * PI, 2 * PI);
  return true;
}

namespace {
// Plan-like views take the station as it is; sections put it into their frame.
bool ToFrame(const SDI::PositionC& at, double height, const StationParamS& frame, SDI::PositionC& out) {
  if (at.GetNumOfDimensions() < 2) return false;
  const bool section = frame.view == GSV::GSV_CrossSection, profile = frame.view == GSV::GSV_Profile;
  out = at;
  if (!section && !profile) {
    out.SetCoordinates({at.GetOrd1(), at.GetOrd2(), height});
    return true;
  }
  if (!(height > SDI::NO_HEIGHT)) return false;
  const double n = at.GetOrd1() - frame.originN, e = at.GetOrd2() - frame.originE;
  const double along = n * std::cos(frame.azimuth) + e * std::sin(frame.azimuth);
  const double offset = e * std::cos(frame.azimuth) - n * std::sin(frame.azimuth);
  const double level = height + frame.heightOffset;
  out.SetCoordinates(section ? SDI::CoordinatePointC(along, offset, level)
                             : SDI::CoordinatePointC(level, along, SDI::NO_HEIGHT));
  return true;
}
}

int CalcStationTps(const SDI::PositionC& target, double targetHeight, const StationParamS& frame,
                   SDI::PositionC& station) {
  TPI::InstrumentSetupC setup;
  if (target.GetNumOfDimensions() == 0 || !setup.Get() || setup.GetSetupStatus() == SDI::TPSSetupDataC::ISS_NullState)
    return 1;
  const SDI::PositionC& at = setup.GetStationPosition();
  const double height = at.GetOrd3() > SDI::NO_HEIGHT ? at.GetOrd3() + setup.GetInstrumentHeight() : targetHeight;
  return ToFrame(at, height, frame, station) ? 0 : 1;
}
bool CalcStationGps(const SDI::PositionC& antenna, const StationParamS& frame, SDI::PositionC& station) {
  SDI::PositionC grid;
  return CVT::TryToLocalGrid(antenna, grid) && ToFrame(grid, grid.GetOrd3(), frame, station);
}
}
