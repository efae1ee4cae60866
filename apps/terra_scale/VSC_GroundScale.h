#pragma once
#include "geometry/Cvt.h"

// A grid shortens distances by the scale of its projection and by the height above the ellipsoid. The ground factor
// undoes both.
namespace VSC {
struct ScalePointT {
  SDI::PositionC grid, geodetic;  // the same place
  double combinedFactor = 1;      // grid distance for one metre on the ground
};

// Takes the point in either form; its height counts. Throws CVT::ErrorC.
ScalePointT ComputeScale(const CVT::CoordSystemDefC&, const SDI::PositionC&);
bool IsUsableFactor(double);  // finite and positive

// Both forms of a place on the grid or the ellipsoid of that system. Throws CVT::ErrorC.
ScalePointT ConvertBoth(const CVT::CoordSystemDefC&, const SDI::PositionC&);
SDI::PositionC GridPosition(double northing, double easting, double height, bool orthometric);
SDI::PositionC GeodeticPosition(double latitude, double longitude, double height, bool orthometric);
}
