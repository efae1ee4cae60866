#include "model/KRY_IntersectionCalc.h"

#include "geometry/Mat.h"

namespace KRY {
namespace {
using SDI::PositionC;
constexpr int SOURCE_Intersection = 31;
using ObservationsT = std::vector<ObservationDataC*>;

PositionC MakePosition(double north, double east, double height = SDI::NO_HEIGHT) {
  auto position = PositionC::InGrid(north, east, height);
  if (position.GetNumOfDimensions() == 2) position.GetCRS().SetHeightKind(SDI::CrsC::HK_Undefined);
  position.SetCoordinateClass(PositionC::CC_Adjusted);
  position.SetCoordinateSourcePos(SOURCE_Intersection);
  position.SetCoordinateSourceHgt(SOURCE_Intersection);
  position.SetInstrumentGroup(PositionC::IG_TPS);
  return position;
}

struct LineOfSightC {  // from the tilting axis to the point as computed
  double azimuth = 0, distance = 0;
};
bool Look(const ObservationDataC& from, const PositionC& to, LineOfSightC& sight) {
  double zenith, slopeDist, heightDiff;
  const auto result = MAT::Inverse(sight.azimuth, zenith, slopeDist, sight.distance, heightDiff, from.station, to,
                                   MAT::DK_Grid, double(from.instrumentHeight));
  return result == MAT::MAT_2DSolution || result == MAT::MAT_3DSolution;
}

// ---- least squares of one or two unknowns

struct EquationC {
  std::array<double, 2> coefficients{};
  double misclosure = 0, distance = 0;  // near stations weigh more
};
struct SolutionC {
  std::array<double, 2> correction{}, deviation{};
  double covariance = 0;
};

bool Solve(const std::vector<EquationC>& equations, int unknowns, SolutionC& solution) {
  const int count = int(equations.size());
  if (count <= unknowns) return false;
  MAT::MatrixC a(count, unknowns), l(count, 1), p(count, count);
  for (int row = 0; row < count; ++row) {
    const EquationC& equation = equations[row];
    for (int i = 0; i < unknowns; ++i) a(row, i) = equation.coefficients[i];
    l(row, 0) = equation.misclosure;
    p(row, row) = equations.front().distance / equation.distance;
  }
  const MAT::MatrixC atp = a.Transpose() * p, normal = atp * a;
  constexpr double SINGULAR = 1e-12;
  if (unknowns == 2) {
    const double size = normal(0, 0) * normal(1, 1);
    if (!(size - normal(0, 1) * normal(1, 0) > SINGULAR * size)) return false;
  }
  const MAT::MatrixC q = normal.Inverse(), x = q * (atp * l), v = a * x - l;
  const double variance = (v.Transpose() * p * v)(0, 0) / (count - unknowns);
  for (int i = 0; i < unknowns; ++i) {
    solution.correction[i] = x(i, 0);
    solution.deviation[i] = std::sqrt(q(i, i) * variance);
    if (!std::isfinite(solution.correction[i]) || !std::isfinite(solution.deviation[i])) return false;
  }
  if (unknowns == 2) solution.covariance = q(0, 1) * variance;
  return true;
}

// ---- plan

bool IsGlancing(const ObservationDataC& a, const ObservationDataC& b, const PositionC& point, double limit) {
  double angle = 0;
  return MAT::AngleAtPoint(a.station, point, b.station, angle) && std::min(angle, ZETA::PI - angle) < limit;
}

// Mean of the points in which the pairs of rays meet. Glancing pairs count only when there is no other.
bool MeetRays(const ObservationsT& rays, const ConfigDataC& config, PositionC& point, bool& glancing) {
  struct MeetingsS {
    double north = 0, east = 0;
    int count = 0;
  } clear, narrow;
  for (size_t i = 0; i < rays.size(); ++i) {
    for (size_t j = i + 1; j < rays.size(); ++j) {
      PositionC meeting;
      if (MAT::IntersectRays(meeting, rays[i]->station, rays[j]->station, rays[i]->measurement.GetHzAngle(),
                             rays[j]->measurement.GetHzAngle()) != MAT::MAT_Ok)
        continue;
      const bool isGlancing = IsGlancing(*rays[i], *rays[j], meeting, config.glancingAngle);
      glancing |= isGlancing;
      MeetingsS& meetings = isGlancing ? narrow : clear;
      meetings.north += meeting.GetOrd1();
      meetings.east += meeting.GetOrd2();
      ++meetings.count;
    }
  }
  const auto& [north, east, count] = clear.count ? clear : narrow;
  if (!count) return false;
  point = MakePosition(north / count, east / count);
  return true;
}

bool AdjustPosition(const ObservationsT& rays, PositionC& point) {
  std::vector<EquationC> equations;
  for (const ObservationDataC* ray : rays) {
    LineOfSightC sight;
    if (!Look(*ray, point, sight)) continue;
    const double square = sight.distance * sight.distance;
    const double north = point.GetOrd1() - ray->station.GetOrd1(), east = point.GetOrd2() - ray->station.GetOrd2();
    equations.push_back({{std::atan(north / square), std::atan(-east / square)},
                         MAT::AngleDifference(sight.azimuth, ray->measurement.GetHzAngle()),
                         sight.distance});
  }
  SolutionC solution;
  if (!Solve(equations, 2, solution)) return false;
  const auto& [east, north] = solution.correction;
  const auto& [eastDeviation, northDeviation] = solution.deviation;
  point = MakePosition(point.GetOrd1() + north, point.GetOrd2() + east);
  SDI::QualityC quality;
  quality.SetCovariance({northDeviation * northDeviation, solution.covariance, 0, eastDeviation * eastDeviation, 0, 0},
                        SDI::QualityC::QV_First | SDI::QualityC::QV_Second);
  point.SetQuality(quality);
  for (ObservationDataC* ray : rays) {
    LineOfSightC sight;
    if (!Look(*ray, point, sight)) continue;
    ray->result.hzAdjusted = sight.azimuth;
    ray->result.hzResidual = MAT::AngleDifference(ray->measurement.GetHzAngle(), sight.azimuth);
  }
  return true;
}

// ---- height

void SetHeight(PositionC& point, double height, double deviation) {
  const SDI::QualityC plan = point.GetQuality();
  PositionC high = MakePosition(point.GetOrd1(), point.GetOrd2(), height);
  auto covariance = plan.GetCovariance();
  SDI::QualityC quality;
  if (std::isfinite(deviation)) covariance[5] = deviation * deviation;
  quality.SetCovariance(covariance,
                        plan.GetValidFlags() | (std::isfinite(deviation) ? unsigned(SDI::QualityC::QV_Height) : 0));
  high.SetQuality(quality);
  point = high;
}

// From the tilting axis to the point: up by as much as a reflector there would be.
double GetRise(const ObservationDataC& from, double distance) {
  const double zenith = from.measurement.GetVAngle(), slope = distance / std::sin(zenith);
  double reached, rise;
  MAT::ReduceDistance(slope, zenith, from.corrections, reached, rise);
  MAT::ReduceDistance(slope * distance / reached, zenith, from.corrections, reached, rise);
  return rise;
}

// Each zenith angle gives a height; they are adjusted about their mean.
bool ComputeHeight(const ObservationsT& sights, PositionC& point) {
  struct HeightC {
    double height, distance;
  };
  std::vector<HeightC> heights;
  for (const ObservationDataC* from : sights) {
    LineOfSightC sight;
    if (!Look(*from, point, sight)) continue;
    const double height = from->station.GetOrd3() + double(from->instrumentHeight) + GetRise(*from, sight.distance);
    if (std::isfinite(height)) heights.push_back({height, sight.distance});
  }
  if (heights.empty()) return false;
  double mean = 0;
  for (const HeightC& one : heights) mean += one.height / double(heights.size());
  std::vector<EquationC> equations;
  for (const HeightC& one : heights) equations.push_back({{1, 0}, one.height - mean, one.distance});
  SolutionC solution;
  if (!Solve(equations, 1, solution)) {
    SetHeight(point, mean, GMP::NaN());
    return true;
  }
  SetHeight(point, mean + solution.correction[0], solution.deviation[0]);
  for (ObservationDataC* from : sights) {
    LineOfSightC sight;
    if (!Look(*from, point, sight)) continue;
    const double rise = point.GetOrd3() - from->station.GetOrd3() - double(from->instrumentHeight);
    double slope;
    MAT::MeasuredDistance(sight.distance, rise, from->corrections, slope, from->result.vtAdjusted);
    from->result.vtResidual = MAT::AngleDifference(from->measurement.GetVAngle(), from->result.vtAdjusted);
  }
  return true;
}

ObservationsT Select(IntersectInfoC& point, bool (ObservationDataC::*counts)() const) {
  ObservationsT selected;
  for (ObservationDataC& observation : point.observations)
    if ((observation.*counts)()) selected.push_back(&observation);
  return selected;
}
}

std::vector<NoticeT> Calculate(IntersectInfoC& point, const ConfigDataC& config) {
  point.status = 0;
  point.position = {};
  for (ObservationDataC& observation : point.observations) observation.result = {};
  std::vector<NoticeT> notices;

  const ObservationsT rays = Select(point, &ObservationDataC::CountsForPosition);
  if (rays.size() < 2) return notices;
  bool glancing = false;
  PositionC position;
  const bool met = MeetRays(rays, config, position, glancing);
  if (glancing && config.warningGlancing) notices.push_back(NoticeT::Glancing);
  if (!met || (rays.size() > 2 && !AdjustPosition(rays, position))) {
    notices.push_back(NoticeT::NoPosition);
    return notices;
  }
  point.status = ST_Position;

  const ObservationsT sights = Select(point, &ObservationDataC::CountsForHeight);
  if (ComputeHeight(sights, position))
    point.status |= ST_Height;
  else if (!sights.empty())
    notices.push_back(NoticeT::NoHeight);
  point.position = position;
  if (config.useTolerances) point.CheckAccuracy(config.positionTolerance, config.heightTolerance);
  return notices;
}
}
