#include "geometry/Mat.h"

namespace MAT {
ResultT WeightedMean(int n, const double* values, const double* weights, double* residuals, double& mean,
                     double& sdMean, double& sdSingle, double& min, double& max) {
  mean = sdMean = sdSingle = min = max = GMP::NaN();
  double sum = 0, weight = 0;
  for (int i = 0; i < n; ++i) sum += weights[i] * values[i], weight += weights[i];
  const bool usable = n > 0 && weight > 0 && std::isfinite(sum) && std::isfinite(weight);
  if (!usable) {
    if (residuals && n > 0) std::fill_n(residuals, n, GMP::NaN());
    return MAT_NoSolution;
  }
  mean = sum / weight;
  double squares = 0;
  for (int i = 0; i < n; ++i) {
    const double residual = values[i] - mean;
    squares += weights[i] * residual * residual;
    if (residuals) residuals[i] = residual;
  }
  sdSingle = n > 1 ? std::sqrt(squares / (n - 1)) : 0;
  sdMean = sdSingle / std::sqrt(weight);
  min = *std::min_element(values, values + n);
  max = *std::max_element(values, values + n);
  return MAT_Ok;
}
}
