// Station and orientation from directions and distances to known points: least squares by Gauss-Newton steps.
//   reading + turn = azimuth(station -> target)        scale * distance = plan distance(station, target)
#include <Eigen/Dense>

#include "survey/Resection.h"

namespace MAT {
namespace {
struct UnknownsT {
  bool position, turn, scale;
};

struct EquationT {
  std::array<double, 4> factors;  // of north, east, turn, scale
  double value, sigma;            // computed - observed
};
std::vector<EquationT> MakeEquations(const std::vector<TargetT>& targets, const SolutionT& s, UnknownsT unknowns) {
  std::vector<EquationT> equations;
  for (const TargetT& t : targets) {
    const double azimuth = Azimuth(s.station, t.control), d = PlanDistance(s.station, t.control), c = std::cos(azimuth),
                 sn = std::sin(azimuth);
    if (t.HasDirection())
      equations.push_back({{sn / d, -c / d, -1, 0},
                           AngleDifference(t.sight.azimuth + s.turn, azimuth),
                           std::hypot(SIGMA_DIRECTION, SIGMA_CENTRING / d)});
    if (t.HasDistance() && unknowns.position)
      equations.push_back({{-c, -sn, 0, -t.sight.distance},
                           d - s.scale * t.sight.distance,
                           std::hypot(0.001 + 1.5e-6 * d, SIGMA_CENTRING)});
  }
  return equations;
}

std::vector<int> GetColumns(UnknownsT unknowns) {
  std::vector<int> columns;
  if (unknowns.position) columns = {0, 1};
  if (unknowns.turn) columns.push_back(2);
  if (unknowns.scale) columns.push_back(3);
  return columns;
}

// Least squares. `damping` of the weights, one for each equation; none: 1.
SolutionT Adjust(const std::vector<TargetT>& targets, SolutionT s, UnknownsT unknowns, Eigen::VectorXd damping = {}) {
  const std::vector<int> columns = GetColumns(unknowns);
  const int n = int(MakeEquations(targets, s, unknowns).size()), u = int(columns.size());
  s.redundancy = n - u;
  if (n < u) return s.code = MAT_TooFewData, s;
  if (damping.size() == 0) damping = Eigen::VectorXd::Ones(n);

  constexpr int mostSteps = 20;
  Eigen::MatrixXd a(n, u);
  Eigen::VectorXd values(n);
  bool settled = false;
  for (int step = 0; step < mostSteps && !settled; ++step) {
    const auto equations = MakeEquations(targets, s, unknowns);
    for (int i = 0; i < n; ++i) {
      const double root = std::sqrt(damping(i)) / equations[i].sigma;
      values(i) = equations[i].value * root;
      for (int k = 0; k < u; ++k) a(i, k) = equations[i].factors[columns[k]] * root;
    }
    if (!a.allFinite() || !values.allFinite()) return s.code = MAT_Singular, s;  // on top of a target
    const Eigen::VectorXd lengths = a.colwise().norm();
    if (lengths.minCoeff() == 0) return s.code = MAT_Singular, s;
    const Eigen::MatrixXd scaled = a * lengths.cwiseInverse().asDiagonal();
    Eigen::ColPivHouseholderQR<Eigen::MatrixXd> qr(scaled);
    qr.setThreshold(1e-8);
    if (qr.rank() < u) return s.code = MAT_Singular, s;
    const Eigen::VectorXd change = (-qr.solve(values)).cwiseQuotient(lengths);
    double* const places[4] = {&s.station.north, &s.station.east, &s.turn, &s.scale};
    for (int k = 0; k < u; ++k) *places[columns[k]] += change(k);
    settled = (unknowns.position ? std::hypot(change(0), change(1)) : std::abs(change(0))) < 1e-6;
    const Eigen::MatrixXd inverse = (scaled.transpose() * scaled).inverse();
    s.cofactors = {};
    for (int i = 0; i < u; ++i)
      for (int k = 0; k < u; ++k) s.cofactors[columns[i]][columns[k]] = inverse(i, k) / (lengths(i) * lengths(k));
  }
  if (!settled) return s.code = MAT_NotConverged, s;

  s.squares = 0;
  const auto equations = MakeEquations(targets, s, unknowns);
  for (int i = 0; i < n; ++i) s.squares += damping(i) * std::pow(equations[i].value / equations[i].sigma, 2);
  s.code = MAT_Ok;
  AdjustAngle(s.turn);
  return s;
}

// What lies further off than twice its sigma counts the less, the further off it lies. The first judgement comes from a
// station without the marked targets: one that they have pulled away would damp the good ones.
SolutionT AdjustRobust(const std::vector<TargetT>& targets, const SolutionT& plain, UnknownsT unknowns,
                       const std::set<int>& marked) {
  std::vector<TargetT> good;
  std::copy_if(targets.begin(), targets.end(), std::back_inserter(good),
               [&](const TargetT& t) { return !marked.count(t.index); });
  SolutionT s = Adjust(good, plain, unknowns);
  if (s.code != MAT_Ok) s = plain;

  constexpr int mostRounds = 10;
  constexpr double limit = 2, negligible = 1e-6, same = 1e-3;
  Eigen::VectorXd damping;
  for (int round = 0; round < mostRounds; ++round) {
    const auto equations = MakeEquations(targets, s, unknowns);
    Eigen::VectorXd next = Eigen::VectorXd::Ones(Eigen::Index(equations.size()));
    for (size_t i = 0; i < equations.size(); ++i) {
      const EquationT& e = equations[i];
      double variance = e.sigma * e.sigma;  // of the residual, with all weights undamped
      for (int k = 0; k < 4; ++k)
        for (int m = 0; m < 4; ++m) variance -= e.factors[k] * plain.cofactors[k][m] * e.factors[m];
      if (variance > negligible * e.sigma * e.sigma)
        next(Eigen::Index(i)) = 1 / std::max(1.0, std::abs(e.value) / std::sqrt(variance) / limit);
    }
    if (damping.size() > 0 && (next - damping).cwiseAbs().maxCoeff() < same) break;
    damping = next;
    const SolutionT damped = Adjust(targets, s, unknowns, damping);
    if (damped.code != MAT_Ok) return plain;
    s = damped;
  }
  return s;
}

struct CircleT {
  double north, east, radius;
};

// Each distance puts the station on a circle, and so does the angle between two directions.
std::vector<CircleT> FindCircles(const std::vector<TargetT>& targets) {
  std::vector<CircleT> circles;
  const TargetT* first = nullptr;
  for (const TargetT& t : targets) {
    if (t.HasDistance()) circles.push_back({t.control.north, t.control.east, t.sight.distance});
    if (!t.HasDirection()) continue;
    if (!first) {
      first = &t;
      continue;
    }
    const double angle = t.sight.azimuth - first->sight.azimuth, dn = t.control.north - first->control.north,
                 de = t.control.east - first->control.east;
    const double sine =
        std::copysign(std::max(std::abs(std::sin(angle)), 1e-7), std::sin(angle));  // a straight is a very large circle
    const double half = std::cos(angle) / sine / 2;  // the centre lies to the right of the chord
    circles.push_back({first->control.north + dn / 2 - half * de, first->control.east + de / 2 + half * dn,
                       std::hypot(dn, de) / std::abs(sine) / 2});
  }
  return circles;
}

std::vector<PlaceT> FindPlaces(const std::vector<TargetT>& targets) {
  std::vector<PlaceT> places;
  const auto circles = FindCircles(targets);
  for (size_t i = 0; i < circles.size(); ++i)
    for (size_t k = i + 1; k < circles.size(); ++k) {
      const CircleT &a = circles[i], &b = circles[k];
      const double dn = b.north - a.north, de = b.east - a.east, d = std::hypot(dn, de),
                   slack = 0.1 + 1e-3 * std::min(a.radius, b.radius);
      if (d < SAME_PLACE || d > a.radius + b.radius + slack || d < std::abs(a.radius - b.radius) - slack) continue;
      const double along = (d + (a.radius - b.radius) * (a.radius + b.radius) / d) / 2;
      const double across = std::sqrt(std::max(0.0, (a.radius - along) * (a.radius + along)));
      for (double side : {across, -across})
        places.push_back({a.north + (along * dn - side * de) / d, a.east + (along * de + side * dn) / d, GMP::NaN()});
    }
  for (size_t i = 0; i < targets.size(); ++i)  // two full targets fix it wherever it stands, also on their line
    for (size_t k = i + 1; k < targets.size(); ++k) {
      const TargetT &a = targets[i], &b = targets[k];
      if (!a.HasDirection() || !a.HasDistance() || !b.HasDirection() || !b.HasDistance()) continue;
      const PlaceT pa = Move({0, 0}, a.sight.azimuth, a.sight.distance),
                   pb = Move({0, 0}, b.sight.azimuth, b.sight.distance);
      const double turn = Azimuth(a.control, b.control) - Azimuth(pa, pb);
      places.push_back(Move(a.control, a.sight.azimuth + turn + std::numbers::pi, a.sight.distance));
    }
  return places;
}

// Start values, the most likely first. A bad target spoils some of them, so they are judged by sums, not by squares.
std::vector<SolutionT> FindStarts(const std::vector<TargetT>& targets, UnknownsT unknowns) {
  constexpr size_t enough = 8, most = 12;
  std::vector<std::pair<double, SolutionT>> starts;
  const std::vector<TargetT> some(targets.begin(), targets.begin() + std::min(enough, targets.size()));
  for (const PlaceT& place : FindPlaces(some)) {
    SolutionT start;
    double best = std::numeric_limits<double>::infinity();
    for (const TargetT& t : some) {
      if (unknowns.turn && !t.HasDirection()) continue;
      SolutionT s;
      s.station = place;
      if (unknowns.turn) s.turn = AngleDifference(t.sight.azimuth, Azimuth(place, t.control));
      double cost = 0;
      for (const EquationT& e : MakeEquations(targets, s, unknowns)) cost += std::abs(e.value) / e.sigma;
      if (cost < best) best = cost, start = s;
    }
    if (std::isfinite(best)) starts.emplace_back(best, start);
  }
  std::stable_sort(starts.begin(), starts.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  std::vector<SolutionT> distinct;
  for (const auto& [cost, s] : starts) {
    const bool isNew = std::none_of(distinct.begin(), distinct.end(), [&, &s = s](const SolutionT& o) {
      return PlanDistance(o.station, s.station) < 0.05;
    });
    if (isNew && distinct.size() < most) distinct.push_back(s);
  }
  return distinct;
}

bool DoTargetsFit(const std::vector<TargetT>& targets, const SolutionT& s, double acceptance) {
  return std::all_of(targets.begin(), targets.end(), [&](const TargetT& t) {
    const MissT miss = GetMiss(t, s);
    return std::hypot(miss.north, miss.east) <= std::max(acceptance, 3.29 * miss.sigma);
  });
}

// The best station that all targets fit; none: empty.
std::vector<SolutionT> FindFitting(const std::vector<TargetT>& targets, UnknownsT unknowns, double acceptance) {
  std::vector<SolutionT> best;
  for (const SolutionT& start : FindStarts(targets, unknowns)) {
    const SolutionT s = Adjust(targets, start, unknowns);
    if (s.code != MAT_Ok || s.redundancy < 1 || !DoTargetsFit(targets, s, acceptance)) continue;
    if (best.empty() || s.squares < best[0].squares) best = {s};
  }
  return best;
}

// A target that was taken for another one can keep all steps from settling, though the others give the station. Two
// that were taken for each other fit as well, and the third one would be blamed: then there is none.
std::vector<SolutionT> AdjustWithoutOne(const std::vector<TargetT>& targets, UnknownsT unknowns, double acceptance) {
  std::vector<SolutionT> best;
  for (size_t i = 0; i < targets.size(); ++i) {
    std::vector<TargetT> others = targets;
    others.erase(others.begin() + i);
    const auto found = FindFitting(others, unknowns, acceptance);
    if (found.empty() || (!best.empty() && best[0].squares <= found[0].squares)) continue;
    best = found;
    if (others.size() > 2) continue;
    std::swap(others[0].control, others[1].control);
    others.push_back(targets[i]);
    if (!FindFitting(others, unknowns, acceptance).empty()) return {};
  }
  return best;
}
}

ResultT CalcFreeStation(SDI::PositionC& station1, SDI::PositionC& station2, SDI::TPSSetupDataC& setup1,
                        SDI::TPSSetupDataC& setup2, std::vector<ResidualT>& direction, std::vector<ResidualT>& distance,
                        std::vector<double>& east1, std::vector<double>& east2, std::vector<double>& north1,
                        std::vector<double>& north2, double& scale, const std::vector<SDI::TPSMeasDataC>& observations,
                        const std::vector<SDI::PositionC>& control, uint16_t count,
                        const SDI::TPSCorrectionDataC& correction, const SDI::TPSSetupDataC& oldSetup,
                        double acceptance, unsigned mask, unsigned robust) {
  enum { Position = 1, Orientation = 2, Scale = 4 };
  std::vector<TargetT> all, used;
  if (const ResultT result = ReadTargets(observations, control, count, oldSetup.GetInstrumentHeight(), correction, all);
      result != MAT_Ok)
    return result;
  std::copy_if(all.begin(), all.end(), std::back_inserter(used),
               [](const TargetT& t) { return t.control.HasPlan() && (t.HasDirection() || t.HasDistance()); });

  // Distances alone give a position, but no turn.
  const bool position = mask & Position,
             turn = (mask & Orientation) ||
                    std::any_of(used.begin(), used.end(), [](const TargetT&t) { return t.HasDirection(); });
  const UnknownsT unknowns{position, turn, position && (mask & Scale)};

  std::vector<SolutionT> starts(1);
  if (unknowns.position) {
    if (MakeEquations(used, starts[0], unknowns).size() < GetColumns(unknowns).size()) return MAT_TooFewData;
    starts = FindStarts(used, unknowns);
  } else {
    if (const ResultT result = Localise(station1, starts[0].station); result != MAT_Ok || !starts[0].station.HasPlan())
      return result != MAT_Ok ? result : MAT_NoSolution;
    const auto sighted = std::find_if(used.begin(), used.end(), [](const TargetT& t) { return t.HasDirection(); });
    if (sighted == used.end()) return MAT_TooFewData;
    starts[0].turn = AngleDifference(sighted->sight.azimuth, Azimuth(starts[0].station, sighted->control));
  }

  ResultT failure = MAT_Singular;
  std::vector<SolutionT> found;
  for (const SolutionT& start : starts) {
    const SolutionT s = Adjust(used, start, unknowns);
    if (s.code != MAT_Ok) {
      if (found.empty()) failure = s.code;
      continue;
    }
    if (std::none_of(found.begin(), found.end(),
                     [&](const SolutionT& o) { return PlanDistance(o.station, s.station) < 0.01; }))
      found.push_back(s);
  }
  if (found.empty() && unknowns.position) found = AdjustWithoutOne(used, unknowns, acceptance);
  if (found.empty()) return failure;
  std::stable_sort(found.begin(), found.end(),
                   [](const SolutionT& a, const SolutionT& b) { return a.squares < b.squares; });

  const auto solve = [&](const std::vector<TargetT>& others) { return Adjust(others, found[0], unknowns); };
  const std::set<int> marked = FindOutliers(used, solve, acceptance);
  SolutionT first = robust ? AdjustRobust(used, found[0], unknowns, marked) : found[0];
  if (robust && unknowns.position && !marked.empty()) {  // one that was taken for another can pull it away by metres
    std::vector<TargetT> good = used;
    std::erase_if(good, [&](const TargetT& t) { return marked.count(t.index) > 0; });
    if (const auto fitting = FindFitting(good, unknowns, acceptance); !fitting.empty()) first = fitting[0];
  }
  WriteTables(all, count, first, marked, direction, distance, east1, north1);
  WriteStation(first, oldSetup, station1, setup1, unknowns.position);
  if (unknowns.scale) scale = first.scale;

  for (size_t i = 1; i < found.size(); ++i) {
    if (!DoTargetsFit(used, found[i], acceptance)) continue;
    std::vector<ResidualT> ignored, ignoredToo;
    WriteTables(all, count, found[i], {}, ignored, ignoredToo, east2, north2);
    WriteStation(found[i], oldSetup, station2, setup2, true);
    return MAT_TwoSolutions;
  }
  return MAT_OneSolution;
}
}
