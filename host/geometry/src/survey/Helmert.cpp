// Station by similarity transformation of the measured points onto the control points, in closed form, all with equal
// weights.
#include "survey/Heights.h"
#include "survey/Resection.h"

namespace MAT {
namespace {
SolutionT Fit(const std::vector<TargetT>& targets, bool withScale) {
  SolutionT s;
  const double n = double(targets.size());
  s.redundancy = int(2 * targets.size()) - (withScale ? 4 : 3);
  if (targets.size() < 2) return s;
  double an = 0, ae = 0, bn = 0, be = 0;  // centres of the measured and of the control points
  std::vector<PlaceT> seen;
  for (const TargetT& t : targets) {
    seen.push_back(Move({0, 0}, t.sight.azimuth, t.sight.distance));
    an += seen.back().north / n, ae += seen.back().east / n, bn += t.control.north / n, be += t.control.east / n;
  }
  double same = 0, across = 0, spread = 0;
  for (size_t i = 0; i < targets.size(); ++i) {
    const double pn = seen[i].north - an, pe = seen[i].east - ae, qn = targets[i].control.north - bn,
                 qe = targets[i].control.east - be;
    same += pn * qn + pe * qe;
    across += pn * qe - pe * qn;
    spread += pn * pn + pe * pe;
  }
  if (spread < SAME_PLACE * SAME_PLACE || std::hypot(same, across) == 0) return s.code = MAT_Singular, s;
  s.turn = std::atan2(across, same);
  AdjustAngle(s.turn);
  if (withScale) s.scale = std::hypot(same, across) / spread;
  const double c = s.scale * std::cos(s.turn), sn = s.scale * std::sin(s.turn);
  s.station = {bn - c * an + sn * ae, be - sn * an - c * ae, GMP::NaN()};

  constexpr double sigma = 0.0015;  // of a measured point, metres
  for (size_t i = 0; i < targets.size(); ++i) {
    const double dn = s.station.north + c * seen[i].north - sn * seen[i].east - targets[i].control.north;
    const double de = s.station.east + sn * seen[i].north + c * seen[i].east - targets[i].control.east;
    s.squares += (dn * dn + de * de) / (sigma * sigma);
  }
  // The centre is known to sigma^2 / n; the station hangs on it by an arm that turns and stretches with the spread of
  // the points.
  const double armNorth = s.station.north - bn, armEast = s.station.east - be, turn = sigma * sigma / spread,
               stretch = withScale ? turn : 0;
  s.cofactors[0] = {sigma * sigma / n + armEast * armEast * turn + armNorth * armNorth * stretch,
                    armNorth * armEast * (stretch - turn), -armEast * turn, armNorth * stretch};
  s.cofactors[1] = {s.cofactors[0][1], sigma * sigma / n + armNorth * armNorth * turn + armEast * armEast * stretch,
                    armNorth * turn, armEast * stretch};
  s.cofactors[2] = {s.cofactors[0][2], s.cofactors[1][2], turn, 0};
  s.cofactors[3] = {s.cofactors[0][3], s.cofactors[1][3], 0, stretch};
  s.code = MAT_Ok;
  return s;
}
}

ResultT CalcFreeStationHelmert(SDI::PositionC& station, SDI::TPSSetupDataC& setup, std::vector<ResidualT>& direction,
                               std::vector<ResidualT>& distance, std::vector<ResidualT>& height,
                               std::vector<double>& east, std::vector<double>& north, double& scale,
                               const std::vector<SDI::TPSMeasDataC>& observations,
                               const std::vector<SDI::PositionC>& control, uint16_t count,
                               const SDI::TPSSetupDataC& oldSetup, unsigned mask, unsigned heightWeighting) {
  enum { Plan = 3, Scale = 4, Height = 8 };
  constexpr double acceptance = 0.010;
  std::vector<TargetT> all, used;
  if (const ResultT result = ReadTargets(observations, control, count, oldSetup.GetInstrumentHeight(), {}, all);
      result != MAT_Ok)
    return result;
  if (mask & Height) {
    const auto weight = [&](double s) { return heightWeighting == 0 ? 1 / s : 1 / (s * s); };
    const ResultT result = AdjustHeight(all, count, acceptance, false, weight, station, height);
    if (result != MAT_OneSolution || !(mask & Plan)) return result;
  }
  std::copy_if(all.begin(), all.end(), std::back_inserter(used),
               [](const TargetT& t) { return t.control.HasPlan() && t.HasDirection() && t.HasDistance(); });
  const auto solve = [&](const std::vector<TargetT>& targets) { return Fit(targets, (mask & Scale) != 0); };
  const SolutionT s = solve(used);
  if (s.code != MAT_Ok) return s.code;
  WriteTables(used, count, s, FindOutliers(used, solve, acceptance), direction, distance, east, north);
  WriteStation(s, oldSetup, station, setup, true);
  if (mask & Scale) scale = s.scale;
  return MAT_OneSolution;
}
}
