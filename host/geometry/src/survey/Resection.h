#pragma once
// What the computations of a free station share: targets, solutions, and the search for control points that lie off.
#include "survey/Place.h"

namespace MAT {
constexpr double SIGMA_DIRECTION = 4.7e-6;  // radians, 0.3 mgon
constexpr double SIGMA_CENTRING = 0.001;

struct TargetT {
  int index;  // of its observation
  PlaceT control;
  SightT sight;  // NaN: not measured or not to be used
  bool HasDirection() const { return !std::isnan(sight.azimuth); }
  bool HasDistance() const { return !std::isnan(sight.distance); }
};
ResultT ReadTargets(const std::vector<SDI::TPSMeasDataC>&, const std::vector<SDI::PositionC>&, size_t count,
                    double instrumentHeight, const SDI::TPSCorrectionDataC&, std::vector<TargetT>&);  // 0, 17 to 21

struct SolutionT {
  ResultT code = MAT_TooFewData;  // 0: solved
  PlaceT station;
  double turn = 0, scale = 1;  // of the readings; grid distance = scale * measured distance
  double squares = 0;          // weighted, of the residuals
  int redundancy = 0;
  std::array<std::array<double, 4>, 4> cofactors{};  // of north, east, turn, scale
  double GetSigma0() const { return redundancy > 0 ? std::max(1.0, std::sqrt(squares / redundancy)) : 1; }
};

struct MissT {
  double north, east, sigma;
};  // place of the control point as seen from the station - its given place; sigma of that difference
MissT GetMiss(const TargetT&, const SolutionT&);

// Leaves out one target after the other. The one without which the rest fits best is marked when it lies further off
// than accepted and than chance explains; then the rest is tested again, while fewer than half are marked. `solve`: the
// solution without the marked ones.
using SolveF = std::function<SolutionT(const std::vector<TargetT>&)>;
std::set<int> FindOutliers(std::vector<TargetT>, const SolveF& solve, double acceptance);

template <class T>
void Grow(std::vector<T>& table, size_t count) {
  if (table.size() < count) table.resize(count);
}
void WriteStation(const SolutionT&, const SDI::TPSSetupDataC& oldSetup, SDI::PositionC&, SDI::TPSSetupDataC&,
                  bool withPosition);
void WriteTables(const std::vector<TargetT>&, size_t count, const SolutionT&, const std::set<int>& outliers,
                 std::vector<ResidualT>& direction, std::vector<ResidualT>& distance, std::vector<double>& east,
                 std::vector<double>& north);
}
