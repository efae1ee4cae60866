#include "survey/Heights.h"

namespace MAT {
namespace {
struct HeightT {
  int index;
  double value, sigma, weight;
};  // of the station, as one target gives it

double Mean(const std::vector<HeightT>& heights) {
  double sum = 0, weight = 0;
  for (const HeightT& h : heights) sum += h.weight * h.value, weight += h.weight;
  return sum / weight;
}

// As in plan: each one against the mean of the others, while fewer than half are marked.
std::set<int> FindOutliers(std::vector<HeightT> heights, double acceptance) {
  std::set<int> outliers;
  const size_t count = heights.size();
  while (2 * (outliers.size() + 1) < count) {
    size_t suspect = 0;
    double fewest = std::numeric_limits<double>::infinity(), miss = 0, sigma = 0;
    for (size_t i = 0; i < heights.size(); ++i) {
      std::vector<HeightT> others = heights;
      others.erase(others.begin() + i);
      const double mean = Mean(others);
      double squares = 0, weight = 0, variance = 0;
      for (const HeightT& h : others) {
        squares += h.weight * std::pow(h.value - mean, 2), weight += h.weight;
        variance += std::pow(h.weight * h.sigma, 2);
      }
      if (squares >= fewest) continue;
      fewest = squares, suspect = i, miss = std::abs(heights[i].value - mean);
      sigma = std::hypot(heights[i].sigma, std::sqrt(variance) / weight);
    }
    if (miss <= std::max(acceptance, 3.29 * sigma)) break;
    outliers.insert(heights[suspect].index);
    heights.erase(heights.begin() + suspect);
  }
  return outliers;
}
}

ResultT AdjustHeight(const std::vector<TargetT>& targets, size_t count, double acceptance, bool robust,
                     const std::function<double(double)>& weight, SDI::PositionC& station,
                     std::vector<ResidualT>& height) {
  std::vector<HeightT> heights;
  for (const TargetT& t : targets) {
    if (!t.control.HasHeight() || std::isnan(t.sight.heightDiff)) continue;
    const double distance = t.HasDistance() ? std::max(t.sight.distance, 0.1) : 1;
    heights.push_back({t.index, t.control.height - t.sight.heightDiff, std::hypot(0.001, distance * SIGMA_DIRECTION),
                       weight(distance)});
  }
  if (heights.empty()) return MAT_TooFewData;
  const std::set<int> outliers = FindOutliers(heights, acceptance);

  std::vector<HeightT> weighted = heights;
  double mean = Mean(weighted);
  for (int round = 0; robust && round < 10; ++round) {
    for (size_t i = 0; i < heights.size(); ++i)
      weighted[i].weight = heights[i].weight / std::max(1.0, std::abs(heights[i].value - mean) / heights[i].sigma / 2);
    const double next = Mean(weighted);
    if (std::abs(std::exchange(mean, next) - next) < 1e-6) break;
  }

  double variance = 0, weights = 0, squares = 0;
  for (size_t i = 0; i < heights.size(); ++i) {
    const HeightT& h = weighted[i];
    variance += std::pow(h.weight * h.sigma, 2), weights += h.weight;
    squares += std::pow((h.value - mean) / h.sigma, 2) * h.weight / heights[i].weight;
  }
  variance /= weights * weights;
  if (heights.size() > 1) variance *= std::max(1.0, squares / double(heights.size() - 1));

  Grow(height, count);
  std::fill_n(height.begin(), count, ResidualT{});
  for (const HeightT& h : heights) height[h.index] = {mean - h.value, uint16_t(outliers.count(h.index))};
  SDI::QualityC quality = station.GetQuality();
  std::array<double, 6> covariance = quality.GetCovariance();
  covariance[2] = covariance[4] = 0;
  covariance[5] = variance;
  quality.SetCovariance(covariance, quality.GetValidFlags() | SDI::QualityC::QV_Height);
  station.SetQuality(quality);
  station.SetCoordinates({station.GetOrd1(), station.GetOrd2(), mean});
  return MAT_OneSolution;
}

ResultT TransferHeight(SDI::PositionC& station, std::vector<ResidualT>& height,
                       const std::vector<SDI::TPSMeasDataC>& observations, const std::vector<SDI::PositionC>& control,
                       uint16_t count, const SDI::TPSCorrectionDataC& correction, const SDI::TPSSetupDataC& oldSetup,
                       double heightAcceptance, unsigned robust) {
  std::vector<TargetT> targets;
  if (const ResultT result =
          ReadTargets(observations, control, count, oldSetup.GetInstrumentHeight(), correction, targets);
      result != MAT_Ok)
    return result;
  const auto weight = [](double s) { return 1 / (0.001 * 0.001 + std::pow(s * SIGMA_DIRECTION, 2)); };
  return AdjustHeight(targets, count, heightAcceptance, robust != 0, weight, station, height);
}
}
