#include "resection/WZD_Resection.h"

#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Mat.h"
#include "measure/ScaleChange.h"

namespace WZD {
namespace {
using MeasT = SDI::TPSMeasDataC;
using QualityT = SDI::QualityC;

constexpr double NOT_COMPUTED = std::numeric_limits<double>::quiet_NaN();
constexpr ResectionResults::ResidualsS NO_PART{NOT_COMPUTED, NOT_COMPUTED, NOT_COMPUTED, NOT_COMPUTED,
                                               NOT_COMPUTED, false,        false};

double Gon(double angle) { return ZETA::ConvertAngle(angle, 0, 1); }
double Sigma(const SDI::PositionC& station, int component) {
  double sigma = NOT_COMPUTED;
  station.GetQuality().GetSigma(component, sigma);
  return sigma;
}
bool HasDistance(const MeasT& sight) { return sight.GetValidFlags() & (MeasT::V_HzDist | MeasT::V_SlopeDist); }
bool IsFull(const MeasT& sight) { return sight.IsHorizontalAngleValid() && HasDistance(sight); }
}

// ---- results

ResectionResults::ResectionResults() { Reset(0, false); }

void ResectionResults::Reset(size_t targets, bool helmert) {
  m_solutions = {};
  m_residuals.assign(targets, NO_PART);
  m_hasPosition = m_hasOrientation = m_hasHeight = m_hasScale = m_hasTwo = m_isSecond = false;
  m_isHelmert = helmert;
  m_positionCode = m_heightCode = MAT::MAT_TooFewData;
  m_positionCount = m_heightCount = 0;
  m_scale = 1;
}

void ResectionResults::Choose(bool second) {
  m_isSecond = second;
  for (size_t i = 0; i < GetChosen().east.size(); ++i) {
    m_residuals[i].east = GetChosen().east[i];
    m_residuals[i].north = GetChosen().north[i];
  }
}

ResectionResults::StatusT ResectionResults::ClassifyResultCode(int hostCode) {
  switch (hostCode) {
    case MAT::MAT_OneSolution:
    case MAT::MAT_TwoSolutions:
    case MAT::MAT_2DSolution:
    case MAT::MAT_3DSolution:
      return RS_Ok;
    case 1:
    case MAT::MAT_Singular:
    case MAT::MAT_NoSolution:
    case MAT::MAT_TooFewData:
      return RS_NotComputable;
    case MAT::MAT_NoCoordSystem:
    case MAT::MAT_OutsideProjection:
    case MAT::MAT_OutsideGeoid:
    case MAT::MAT_OutsideGridShift:
    case MAT::MAT_ConversionFailed:
      return RS_Refused;
    default:
      return RS_Failed;
  }
}

bool ResectionResults::IsScaleValid() const { return m_hasScale && m_scale >= 0.999 && m_scale <= 1.001; }

const ResectionResults::ResidualsS& ResectionResults::GetResiduals(size_t target) const {
  return target < m_residuals.size() ? m_residuals[target] : NO_PART;
}

bool ResectionResults::HasOrientationWarnings() const {
  return std::any_of(m_residuals.begin(), m_residuals.end(),
                     [](const ResidualsS& r) { return r.outlier && !std::isnan(r.direction); });
}
bool ResectionResults::HasPositionWarnings() const {
  return std::any_of(m_residuals.begin(), m_residuals.end(),
                     [](const ResidualsS& r) { return r.outlier && !std::isnan(r.distance); });
}
bool ResectionResults::HasHeightWarnings() const {
  return std::any_of(m_residuals.begin(), m_residuals.end(), [](const ResidualsS& r) { return r.heightOutlier; });
}

bool ResectionResults::IsOrientationInTolerance(double tolerance) const {
  return m_hasOrientation && GetChosen().orientationSigma < m_toleranceFactor * tolerance;
}
bool ResectionResults::IsPositionInTolerance(double tolerance) const {
  double sigma;
  return m_hasPosition && GetChosen().station.GetQuality().GetCQ(2, sigma) && sigma < m_toleranceFactor * tolerance;
}
bool ResectionResults::IsHeightInTolerance(double tolerance) const {
  double sigma;
  return m_hasHeight && GetChosen().station.GetQuality().GetCQ(1, sigma) && sigma < m_toleranceFactor * tolerance;
}

// ---- settings

void Resection::SetCalculateScale(bool calculate) {
  m_components = calculate ? m_components | C_Scale : m_components & ~C_Scale;
}

void Resection::SetCenteringAccuracy(double position, double height) {
  m_positionAccuracy = position;
  m_heightAccuracy = height;
}

void Resection::SetSetupOld(const SDI::TPSSetupDataC& setup) { static_cast<SDI::TPSSetupDataC&>(m_setupOld) = setup; }

const TPI::InstrumentSetupC& Resection::GetSetupOld() const {
  if (m_setupOld.GetSetupStatus() == SDI::TPSSetupDataC::ISS_NullState) m_setupOld.Get();
  return m_setupOld;
}

void Resection::SetInstrumentHeight(double height) {
  const float before = GetSetupOld().GetInstrumentHeight(), now = float(height);
  if (now == before) return;
  for (size_t i = 0; i < m_targets.Count(); ++i) {
    const auto target = m_targets.Get(i);
    MeasT measurement = target->GetMeasurement();
    measurement.SetHeightDiff(measurement.GetHeightDiff() + (double(now) - double(before)));
    target->SetObservation(measurement, SDI::PositionC(target->GetMeasuredPoint()));
  }
  m_setupOld.SetInstrumentHeight(now);
}

// ---- computation

// Once more, with the distances as they are where the instrument turned out to stand. A computed scale holds the
// difference by itself.
void Resection::Calculate(bool helmert) {
  m_scaleChange = 1;
  CalculateOnce(helmert);
  if (!m_results.IsPositionValid()) return;
  m_scaleChange = TPI::GetScaleChange(m_results.GetChosen().station);
  if (m_scaleChange != 1 && !GetCalculateScale()) CalculateOnce(helmert);
}
void Resection::CalculateOnce(bool helmert) {
  if (helmert) {
    CalculateHelmert();
    CalculateHelmertHeight();
  } else {
    CalculateFreeStation();
    CalculateTransferHeight();
  }
  if (m_results.IsPositionValid() || m_results.IsHeightValid()) LogResiduals();
}
void Resection::Calculate() { Calculate(m_results.IsHelmert()); }

void Resection::Begin(bool helmert) {
  GetSetupOld();
  if (!m_correction) {
    TPI::CorrectionsC correction;
    if (correction.Get()) m_correction = correction;
  }
  m_results.Reset(m_targets.Count(), helmert);
}

// Only what takes part: the bits of everything else are cleared in the copies.
Resection::ObservationsS Resection::Collect(UsageT part) const {
  enum { NoDistance = 8, NoDirection = 16 };
  ObservationsS all;
  for (size_t i = 0; i < m_targets.Count(); ++i) {
    const auto target = m_targets.Get(i);
    const int dimensions = target->GetControlPoint().GetNumOfDimensions();
    const bool known = part == U_Height ? dimensions == 1 || dimensions == 3 : dimensions >= 2;
    if (!(target->GetUsage() & part) || !known) continue;

    MeasT sight = target->GetMeasurement();
    if (part == U_Position) {
      unsigned valid = sight.GetValidFlags();
      sight.SetHorizontalDist(sight.GetHorizontalDist() * m_scaleChange);
      if (target->GetUsage() & NoDistance) valid &= ~(MeasT::V_SlopeDist | MeasT::V_HzDist);
      if (target->GetUsage() & NoDirection) valid &= ~MeasT::V_HzAngle;
      sight.SetValidFlags(valid);
      const bool counts =
          !(m_components & C_Position) ? sight.IsHorizontalAngleValid() : !m_results.IsHelmert() || IsFull(sight);
      if (!counts) continue;
    }
    all.targets.push_back(i);
    all.sights.push_back(sight);
    all.control.push_back(target->GetControlPoint());
  }
  return all;
}

// Where the instrument was taken to stand, as a start for the computation.
SDI::PositionC Resection::MakeStation() const {
  SDI::PositionC station = m_setupOld.GetStationPosition();
  const bool isLocal = ResectionTarget::ConvertToLocalGrid(station), isSought = m_components & C_Position;
  const int source = m_results.IsHelmert() ? SDI::PositionC::CSRC_Helmert : SDI::PositionC::CSRC_Resection;
  if (isLocal || isSought)  // else the computation refuses it
    station.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Grid, SDI::CrsC::GD_Local, SDI::CrsC::HK_Orthometric);
  station.SetQuality({});
  station.SetCoordinateClass(SDI::PositionC::CC_Reference);
  station.SetCoordinateSubClass(SDI::PositionC::CSC_TPS);
  station.SetInstrumentGroup(SDI::PositionC::IG_TPS);
  station.SetCoordinateSourcePos(source);
  station.SetCoordinateSourceHgt(source);
  return station;
}

bool Resection::IsEnough(const ObservationsS& seen) const {
  const size_t needed = m_components & C_Position ? 2 : 1;
  if (seen.targets.size() >= needed && std::ranges::count_if(seen.sights, IsFull) >= m_fullTargetsNeeded) return true;
  UTLEx::ThisAppC::Log().Write(LOG::Info, "Not enough observations...");
  return false;
}

void Resection::CalculateFreeStation() {
  UTLEx::ThisAppC::Log().Write(LOG::Info, "CalculateFreeStation...");
  Begin(false);
  SolvePosition();
}

void Resection::CalculateHelmert() {
  UTLEx::ThisAppC::Log().Write(LOG::Info, "CalculateHelmert...");
  Begin(true);
  SolvePosition();
}

void Resection::SolvePosition() {
  const bool wantsPosition = m_components & C_Position;
  if (wantsPosition || (m_components & C_Orientation)) {
    const ObservationsS seen = Collect(U_Position);
    m_results.m_positionCount = int(seen.targets.size());
    LogObservations(seen);
    if (IsEnough(seen))
      Solve(seen, wantsPosition ? m_components & (C_Position | C_Orientation | C_Scale) : unsigned(C_Orientation));
  }
  ChooseNearest();
}

void Resection::Solve(const ObservationsS& seen, unsigned mask) {
  const bool wantsPosition = m_components & C_Position, helmert = m_results.IsHelmert() && wantsPosition;
  const uint16_t count = uint16_t(seen.targets.size());
  std::array<SDI::PositionC, 2> stations{MakeStation(), MakeStation()};
  std::array<SDI::TPSSetupDataC, 2> setups{m_setupOld, m_setupOld};
  std::array<std::vector<double>, 2> east, north;
  std::vector<MAT::ResidualT> direction, distance, height;
  double scale = 1;
  const int code =
      helmert
          ? MAT::CalcFreeStationHelmert(stations[0], setups[0], direction, distance, height, east[0], north[0], scale,
                                        seen.sights, seen.control, count, m_setupOld, mask, unsigned(m_heightWeighting))
          : MAT::CalcFreeStation(stations[0], stations[1], setups[0], setups[1], direction, distance, east[0], east[1],
                                 north[0], north[1], scale, seen.sights, seen.control, count,
                                 m_correction.value_or(SDI::TPSCorrectionDataC()), m_setupOld, m_positionAccuracy, mask,
                                 m_isRobust && std::ranges::count_if(seen.sights, IsFull) >= 3);
  m_results.m_positionCode = code;
  if (ResectionResults::ClassifyResultCode(code) != ResectionResults::RS_Ok) {
    UTLEx::ThisAppC::Log().Write(
        LOG::Info, helmert ? "CalcFreeStationHelmert ERROR result: %d" : "CalcFreeStation ERROR result: %d", code);
    return;
  }

  m_results.m_hasOrientation = std::any_of(seen.sights.begin(), seen.sights.end(),
                                           [](const MeasT& sight) { return sight.IsHorizontalAngleValid(); });
  m_results.m_hasPosition = wantsPosition;
  m_results.m_hasTwo = code == MAT::MAT_TwoSolutions;
  m_results.m_hasScale = mask & C_Scale;
  m_results.m_scale = scale;
  for (size_t s = 0; s < (m_results.m_hasTwo ? 2u : 1u); ++s) {
    ResectionResults::SolutionS& solution = m_results.m_solutions[s];
    if (wantsPosition) {
      solution.station = stations[s];
      solution.station.SetCoordinates({stations[s].GetOrd1(), stations[s].GetOrd2(), SDI::NO_HEIGHT});
      UTLEx::ThisAppC::Log().Write(LOG::Info,
                                   helmert  ? "Helmert position: (%f;%f) Sigmas (%f;%f)"
                                   : s == 0 ? "Free station solution ONE: (%f;%f) Sigmas (%f;%f)"
                                            : "Free station solution TWO: (%f;%f) Sigmas (%f;%f)",
                                   stations[s].GetOrd2(), stations[s].GetOrd1(), Sigma(stations[s], 2),
                                   Sigma(stations[s], 1));
    }
    solution.orientation = setups[s].GetHzOrientationCorr();
    solution.orientationSigma = setups[s].GetStdDevOrientationCorr();
    solution.east.assign(m_targets.Count(), NOT_COMPUTED);
    solution.north = solution.east;
    for (size_t i = 0; i < count; ++i) {
      if (!IsFull(seen.sights[i])) continue;  // it shows no place
      solution.east[seen.targets[i]] = east[s][i];
      solution.north[seen.targets[i]] = north[s][i];
    }
  }
  for (size_t i = 0; i < count; ++i) {
    ResectionResults::ResidualsS& residuals = m_results.m_residuals[seen.targets[i]];
    if (seen.sights[i].IsHorizontalAngleValid()) residuals.direction = direction[i].value;
    if (HasDistance(seen.sights[i])) residuals.distance = distance[i].value;
    residuals.outlier = direction[i].flag || distance[i].flag;
  }
}

void Resection::CalculateTransferHeight() {
  UTLEx::ThisAppC::Log().Write(LOG::Info, "CalculateTransferHeight...");
  SolveHeight();
}
void Resection::CalculateHelmertHeight() {
  UTLEx::ThisAppC::Log().Write(LOG::Info, "CalculateHelmertHeight...");
  SolveHeight();
}

void Resection::SolveHeight() {
  enum { Height = 8 };
  if (!(m_components & C_Height)) return;
  const ObservationsS seen = Collect(U_Height);
  const uint16_t count = uint16_t(seen.targets.size());
  m_results.m_heightCount = count;
  if (m_results.m_residuals.size() < m_targets.Count()) m_results.m_residuals.resize(m_targets.Count(), NO_PART);
  if (count == 0) {
    UTLEx::ThisAppC::Log().Write(LOG::Info, "Not enough observations...");
    return;
  }
  SDI::PositionC station = MakeStation();
  std::vector<MAT::ResidualT> height;
  if (m_results.IsHelmert()) {
    SDI::TPSSetupDataC setup;
    std::vector<MAT::ResidualT> direction, distance;
    std::vector<double> east, north;
    double scale = 1;
    m_results.m_heightCode =
        MAT::CalcFreeStationHelmert(station, setup, direction, distance, height, east, north, scale, seen.sights,
                                    seen.control, count, m_setupOld, Height, unsigned(m_heightWeighting));
  } else {
    m_results.m_heightCode = MAT::TransferHeight(station, height, seen.sights, seen.control, count,
                                                 m_correction.value_or(SDI::TPSCorrectionDataC()), m_setupOld,
                                                 m_heightAccuracy, m_isRobust && count >= 3);
  }
  if (m_results.GetHeightStatus() != ResectionResults::RS_Ok) {
    UTLEx::ThisAppC::Log().Write(
        LOG::Info,
        m_results.IsHelmert() ? " CalcFreeStationHelmert ERROR result: %d" : "TransferHeight ERROR result: %d",
        m_results.m_heightCode);
    return;
  }

  m_results.m_hasHeight = true;
  for (size_t i = 0; i < count; ++i) {
    m_results.m_residuals[seen.targets[i]].height = height[i].value;
    m_results.m_residuals[seen.targets[i]].heightOutlier = height[i].flag != 0;
  }
  for (ResectionResults::SolutionS& solution : m_results.m_solutions) TakeHeight(station, solution.station);
  UTLEx::ThisAppC::Log().Write(
      LOG::Info,
      m_results.IsHelmert() ? "Helmert height: (%f) Sigma: (%f)" : "TransferHeight ONE solution: (%f) Sigma: (%f)",
      station.GetOrd3(), Sigma(station, 3));
  Choose(m_results.m_isSecond);
}

void Resection::TakeHeight(const SDI::PositionC& from, SDI::PositionC& station) {
  const bool hasPlan = station.GetNumOfDimensions() >= 2;
  std::array<double, 6> covariance = station.GetQuality().GetCovariance();
  covariance[5] = from.GetQuality().GetCovariance()[5];
  SDI::QualityC quality;
  quality.SetCovariance(covariance, station.GetQuality().GetValidFlags() | QualityT::QV_Height);
  const SDI::CoordinatePointC plan = station.GetCoordinates();
  if (!hasPlan) {
    station = from;
    station.GetCRS().SetSystemKind(SDI::CrsC::CS_Vertical);
  }
  station.SetQuality(quality);
  station.SetCoordinates({plan.GetOrd1(), plan.GetOrd2(), from.GetOrd3()});
}

// ---- the solution that counts

void Resection::ChooseNearest() {
  const auto& solutions = m_results.m_solutions;
  Choose(m_results.FoundTwoSolutions() && m_lastPlace &&
         MAT::GetPlanDistance(solutions[1].station, *m_lastPlace) <
             MAT::GetPlanDistance(solutions[0].station, *m_lastPlace));
}

void Resection::Choose(bool second) {
  m_results.Choose(second);
  const ResectionResults::SolutionS& chosen = m_results.GetChosen();
  if (m_results.IsPositionValid()) m_lastPlace = chosen.station;

  const StringC id = m_setupComputed.GetStationId();
  m_setupComputed = m_setupOld;
  m_setupComputed.SetStationId(id);
  m_setupComputed.SetBacksightId({});
  m_setupComputed.SetStationPosition(chosen.station);
  m_setupComputed.SetDeltaAzimuthCorr(0);
  m_setupComputed.SetDeltaAngleRightCorr(0);
  m_setupComputed.SetSetupMethod(m_results.IsHelmert() ? SDI::TPSSetupDataC::SM_ResectionHelmert
                                                       : SDI::TPSSetupDataC::SM_Resection);
  if (m_results.m_hasOrientation && (m_components & C_Orientation)) {
    m_setupComputed.SetHzOrientationCorr(chosen.orientation);
    m_setupComputed.SetStdDevOrientationCorr(chosen.orientationSigma);
  }
}

bool Resection::SelectFirstSolution() {
  if (m_results.GetPositionStatus() != ResectionResults::RS_Ok) return false;
  Choose(false);
  return true;
}

bool Resection::SelectSecondSolution() {
  if (!m_results.FoundTwoSolutions()) return false;
  Choose(true);
  return true;
}

double Resection::GetOrientationCorrection() const {
  if (m_setupComputed.GetSetupStatus() == SDI::TPSSetupDataC::ISS_NullState) return 0;
  return MAT::AngleDifference(GetSetupOld().GetHzOrientationCorr(), m_setupComputed.GetHzOrientationCorr());
}

// ---- log

void Resection::LogObservations(const ObservationsS& seen) const {
  UTLEx::ThisAppC::Log().Write(LOG::Info, "Resection data:");
  UTLEx::ThisAppC::Log().Write(LOG::Info, " Instrument height: %.3f", m_setupOld.GetInstrumentHeight());
  UTLEx::ThisAppC::Log().Write(LOG::Info, " Target count     : %d", int(seen.targets.size()));
  for (size_t i = 0; i < seen.targets.size(); ++i) {
    const MeasT& m = seen.sights[i];
    UTLEx::ThisAppC::Log().Write(LOG::Detail,
                                 "\tHz: %8.4f ; V: %8.4f ; SD: %.5f Rfl.Ht:%.3f HtDiff:%.5f Refl:%S Refl.Const:%f",
                                 Gon(m.GetHzAngle()), Gon(m.GetVAngle()), m.GetSlopeDist(), m.GetReflectorHeight(),
                                 m.GetHeightDiff(), m.GetReflectorName(), m.GetReflectorConstant());
    const SDI::PositionC& c = seen.control[i];
    UTLEx::ThisAppC::Log().Write(LOG::Detail, "\t Target Point (%f;%f;%f)", c.GetOrd2(), c.GetOrd1(), c.GetOrd3());
  }
}

void Resection::LogResiduals() const {
  UTLEx::ThisAppC::Log().Write(LOG::Info, "Residuals:");
  for (size_t i = 0; i < m_targets.Count(); ++i) {
    const ResectionResults::ResidualsS& r = m_results.GetResiduals(i);
    UTLEx::ThisAppC::Log().Write(LOG::Info, "\t%2d residuals: E:%+f N:%+f H:%+f Dist:%+f (%s) Dir:%+f", int(i + 1),
                                 r.east, r.north, r.height, r.distance, r.outlier ? "OUTLIER" : "OK", Gon(r.direction));
  }
}

void Resection::LogSetup(const SDI::TPSSetupDataC* setup) const {
  if (!setup) {
    UTLEx::ThisAppC::Log().Write(LOG::Info, "ERR: Can not log a null setup");
    return;
  }
  const SDI::PositionC& station = setup->GetStationPosition();
  float accuracy = 0;
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "StationId: %S (%f ; %f ; %f)", setup->GetStationId(), station.GetOrd2(),
                               station.GetOrd1(), station.GetOrd3());
  UTLEx::ThisAppC::Log().Write(LOG::Detail, " Instrument height: %.3f", setup->GetInstrumentHeight());
  UTLEx::ThisAppC::Log().Write(LOG::Detail, " Inst. Height source: %d", setup->GetInstrHeightSource());
  if (setup->GetCenteringPosAcc(accuracy))
    UTLEx::ThisAppC::Log().Write(LOG::Detail, " Centering Position Accuracy     : %f", accuracy);
  if (setup->GetCenteringHgtAcc(accuracy))
    UTLEx::ThisAppC::Log().Write(LOG::Detail, " Centering Height Accuracy       : %f", accuracy);
  UTLEx::ThisAppC::Log().Write(LOG::Detail, " Delta Azimuth Correction        : %.4f",
                               Gon(setup->GetDeltaAzimuthCorr()));
  UTLEx::ThisAppC::Log().Write(LOG::Detail, " Delta AngleRight Correction     : %.4f",
                               Gon(setup->GetDeltaAngleRightCorr()));
  UTLEx::ThisAppC::Log().Write(LOG::Detail, " Orientation Standard Dev. Corr. : %f", setup->GetStdDevOrientationCorr());
  UTLEx::ThisAppC::Log().Write(LOG::Detail, " Sigma East   : %f", Sigma(station, 2));
  UTLEx::ThisAppC::Log().Write(LOG::Detail, " Sigma North  : %f", Sigma(station, 1));
  UTLEx::ThisAppC::Log().Write(LOG::Detail, " Sigma Height : %f", Sigma(station, 3));
}
}
