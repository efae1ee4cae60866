#include "survey/Resection.h"

namespace MAT {
ResultT ReadTargets(const std::vector<SDI::TPSMeasDataC>& observations, const std::vector<SDI::PositionC>& control,
                    size_t count, double instrumentHeight, const SDI::TPSCorrectionDataC& correction,
                    std::vector<TargetT>& targets) {
  for (size_t i = 0; i < std::min({count, observations.size(), control.size()}); ++i) {
    TargetT target{int(i), {}, ReadSight(observations[i], instrumentHeight, correction)};
    const ResultT result = Localise(control[i], target.control);
    if (result == MAT_NoSolution) continue;  // a control point without coordinates
    if (result != MAT_Ok) return result;
    targets.push_back(target);
  }
  return MAT_Ok;
}

MissT GetMiss(const TargetT& target, const SolutionT& s) {
  const double toControl = Azimuth(s.station, target.control), distance = PlanDistance(s.station, target.control);
  const double azimuth = target.HasDirection() ? target.sight.azimuth + s.turn : toControl;
  const double length = target.HasDistance() ? target.sight.distance * s.scale : distance;
  const PlaceT seen = Move(s.station, azimuth, length);
  const double north = seen.north - target.control.north, east = seen.east - target.control.east,
               miss = std::hypot(north, east);

  // Variance in the direction in which it lies off: that of the station, its turn and scale, and of the sight itself
  const double c = std::cos(azimuth), sn = std::sin(azimuth), un = miss > 0 ? north / miss : 1,
               ue = miss > 0 ? east / miss : 0;
  const double along = un * c + ue * sn, across = ue * c - un * sn;
  const double part[4] = {un, ue, target.HasDirection() ? length * across : 0,
                          target.HasDistance() ? target.sight.distance * along : 0};
  double variance = SIGMA_CENTRING * SIGMA_CENTRING;
  for (int i = 0; i < 4; ++i)
    for (int k = 0; k < 4; ++k) variance += part[i] * s.cofactors[i][k] * part[k];
  if (target.HasDirection()) variance += std::pow(across * length * SIGMA_DIRECTION, 2);
  if (target.HasDistance()) variance += std::pow(along * (0.001 + 1.5e-6 * length), 2);
  return {north, east, std::sqrt(variance)};
}

std::set<int> FindOutliers(std::vector<TargetT> targets, const SolveF& solve, double acceptance) {
  std::set<int> outliers;
  const size_t count = targets.size();
  while (2 * (outliers.size() + 1) < count) {
    SolutionT best;
    size_t suspect = 0;
    for (size_t i = 0; i < targets.size(); ++i) {
      std::vector<TargetT> others = targets;
      others.erase(others.begin() + i);
      const SolutionT solution = solve(others);
      if (solution.code != MAT_Ok || solution.redundancy < 1) continue;
      if (best.code == MAT_Ok && solution.squares >= best.squares) continue;
      best = solution;
      suspect = i;
    }
    if (best.code != MAT_Ok) break;
    const MissT miss = GetMiss(targets[suspect], best);
    if (std::hypot(miss.north, miss.east) <= std::max(acceptance, 3.29 * miss.sigma)) break;
    outliers.insert(targets[suspect].index);
    targets.erase(targets.begin() + suspect);
  }
  return outliers;
}

void WriteStation(const SolutionT& s, const SDI::TPSSetupDataC& oldSetup, SDI::PositionC& station,
                  SDI::TPSSetupDataC& setup, bool withPosition) {
  const double variance = s.GetSigma0() * s.GetSigma0();
  if (s.cofactors[2][2] > 0) {  // else there was no direction that gives the turn
    double orientation = oldSetup.GetHzOrientationCorr() + s.turn;
    AdjustAngle(orientation);
    setup.SetHzOrientationCorr(orientation);
    setup.SetStdDevOrientationCorr(std::sqrt(variance * s.cofactors[2][2]));
  }
  if (!withPosition) return;
  SDI::QualityC quality;
  quality.SetCovariance(
      {variance * s.cofactors[0][0], variance * s.cofactors[0][1], 0, variance * s.cofactors[1][1], 0, 0},
      SDI::QualityC::QV_First | SDI::QualityC::QV_Second);
  station.SetQuality(quality);
  station.SetCoordinates({s.station.north, s.station.east, station.GetOrd3()});
}

void WriteTables(const std::vector<TargetT>& targets, size_t count, const SolutionT& s, const std::set<int>& outliers,
                 std::vector<ResidualT>& direction, std::vector<ResidualT>& distance, std::vector<double>& east,
                 std::vector<double>& north) {
  Grow(direction, count), Grow(distance, count), Grow(east, count), Grow(north, count);
  std::fill_n(direction.begin(), count, ResidualT{});
  std::fill_n(distance.begin(), count, ResidualT{});
  std::fill_n(east.begin(), count, 0);
  std::fill_n(north.begin(), count, 0);
  for (const TargetT& t : targets) {
    if (!t.control.HasPlan()) continue;
    const uint16_t flag = outliers.count(t.index) ? 1 : 0;
    const MissT miss = GetMiss(t, s);
    direction[t.index] = {
        t.HasDirection() ? AngleDifference(Azimuth(s.station, t.control), t.sight.azimuth + s.turn) : 0, flag};
    distance[t.index] = {t.HasDistance() ? s.scale * t.sight.distance - PlanDistance(s.station, t.control) : 0, flag};
    east[t.index] = miss.east;
    north[t.index] = miss.north;
  }
}
}
