#include "run/FKB_Statistics.h"

#include "geometry/Mat.h"

namespace FKB {
namespace {
// 95 % quantiles of chi-square for 1, 2, ... degrees of freedom
constexpr double CHI_SQUARE[] = {3.84,  5.99,  7.82,  9.49,  11.07, 12.59, 14.07, 15.51, 16.92, 18.31,
                                 19.68, 21.03, 22.36, 23.68, 25.0,  26.3,  27.59, 28.87, 30.14, 31.41};
// modified Thompson tau at 5 % for 3, 4, ... values
constexpr double TAU[] = {1.1511, 1.425,  1.5712, 1.6563, 1.711,  1.7491, 1.777,  1.7984, 1.8153,
                          1.829,  1.8403, 1.8498, 1.8579, 1.8649, 1.871,  1.8764, 1.8811, 1.8853};

struct MomentsS {
  double mean, sigma;
};
MomentsS GetMoments(std::span<const double> values) {
  const double count = double(values.size());
  const double mean = std::accumulate(values.begin(), values.end(), 0.0) / count;
  double squares = 0;
  for (const double value : values) squares += (value - mean) * (value - mean);
  return {mean, count > 1 ? std::sqrt(squares / (count - 1)) : 0.0};
}

bool Counts(const SetS& set, int value) { return set.isUsed && !std::isnan(set.mean[value]); }

// Directions follow the first one across north.
std::vector<double> GetValues(const std::vector<SetS>& sets, int value) {
  std::vector<double> values;
  for (const SetS& set : sets) {
    if (!Counts(set, value)) continue;
    const double next = set.mean[value];
    const bool isDirection = value == V_Hz && !values.empty();
    values.push_back(isDirection ? values.front() + MAT::AngleDifference(values.front(), next) : next);
  }
  return values;
}

StatisticsS GetStatistics(const std::vector<SetS>& sets, int value, const ChecksS& checks) {
  StatisticsS result;
  const std::vector<double> values = GetValues(sets, value);
  if (values.empty()) return result;
  const MomentsS moments = GetMoments(values);
  result.mean = moments.mean;
  if (value == V_Hz) QTN_ASSERT(MAT::AdjustAngle(result.mean));
  for (const SetS& set : sets)
    if (Counts(set, value)) result.spread = std::fmax(result.spread, set.spread[value]);
  if (values.size() == 1) {  // one set says nothing about its own quality, unless its faces differ
    result.sigma = result.spread > 0 ? result.spread : checks.sigma[value];
    return result;
  }
  result.sigma = moments.sigma;
  if (checks.isOn)
    result.test = TestVariance95(checks.sigma[value], result.sigma, values.size() - 1) ? TE_Succeeded : TE_Failed;
  return result;
}

TargetStatisticsT GetStatistics(const std::vector<SetS>& sets, const ChecksS& checks) {
  TargetStatisticsT result;
  for (int value = 0; value < VALUE_COUNT; ++value) result[value] = GetStatistics(sets, value, checks);
  return result;
}
}

bool TestVariance95(double sigma0, double sigma, size_t dof) {
  if (dof == 0) return true;
  return double(dof) * sigma * sigma / (sigma0 * sigma0) <= CHI_SQUARE[std::min(dof, std::size(CHI_SQUARE)) - 1];
}

std::vector<bool> FindOutliers(double sigma0, std::span<const double> values) {
  constexpr size_t fewest = 3;
  constexpr double same = 1e-12;
  std::vector<bool> isOutlier(values.size());
  for (bool isFirst = true;; isFirst = false) {
    std::vector<size_t> left;
    std::vector<double> rest;
    for (size_t i = 0; i < values.size(); ++i) {
      if (isOutlier[i]) continue;
      left.push_back(i);
      rest.push_back(values[i]);
    }
    if (rest.size() < fewest) return isOutlier;
    const auto [mean, sigma] = GetMoments(rest);
    if (!isFirst && TestVariance95(sigma0, sigma, rest.size() - 1)) return isOutlier;
    const auto [low, high] = std::minmax_element(rest.begin(), rest.end());
    const auto farthest = mean - *low >= *high - mean ? low : high;
    const double tau = TAU[std::min(rest.size() - fewest, std::size(TAU) - 1)];
    if (std::abs(*farthest - mean) <= tau * sigma + same) return isOutlier;
    isOutlier[left[size_t(farthest - rest.begin())]] = true;
  }
}

// Hz before V before the distance: sets that fall out no longer count for what comes after.
TargetStatisticsT Evaluate(std::vector<SetS>& sets, const ChecksS& checks) {
  for (SetS& set : sets)
    if (set.isUsed) set.isOutlier = {};  // else it tells why not
  TargetStatisticsT result = GetStatistics(sets, checks);
  for (int value = 0; value < VALUE_COUNT; ++value) {
    if (result[value].test != TE_Failed) continue;
    const std::vector<bool> isOutlier = FindOutliers(checks.sigma[value], GetValues(sets, value));
    size_t i = 0;
    for (SetS& set : sets) {
      if (!Counts(set, value) || !isOutlier[i++]) continue;
      set.isOutlier[value] = true;
      if (!checks.disablesOutliers) continue;
      set.isUsed = false;
      set.isLeftOut = true;
    }
    if (checks.disablesOutliers) result = GetStatistics(sets, checks);
  }
  return result;
}
}
