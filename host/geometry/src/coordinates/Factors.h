#pragma once
// Properties of the active projection at a place of its grid.
namespace CVT {
double GetGridFactor(double northing, double easting,
                     double height);  // grid distance / ground distance; 1 without a projection. Height may be NaN
bool GetConvergence(double northing, double easting,
                    double& gamma);  // true azimuth - grid azimuth; false without a projection
}
