#include "VSC_GroundScale.h"

namespace VSC {
namespace {
using CrsC = SDI::CrsC;
SDI::PositionC MakePosition(int system, double first, double second, double height, bool orthometric) {
  SDI::PositionC position;
  position.GetCRS() = {system, CrsC::GD_Local, orthometric ? CrsC::HK_Orthometric : CrsC::HK_Ellipsoidal};
  position.SetCoordinates({first, second, height});
  return position;
}
}

SDI::PositionC GridPosition(double northing, double easting, double height, bool orthometric) {
  return MakePosition(CrsC::CS_Grid, northing, easting, height, orthometric);
}
SDI::PositionC GeodeticPosition(double latitude, double longitude, double height, bool orthometric) {
  return MakePosition(CrsC::CS_Geodetic, latitude, longitude, height, orthometric);
}

ScalePointT ConvertBoth(const CVT::CoordSystemDefC& system, const SDI::PositionC& point) {
  CVT::ConverterC converter;
  converter.SetDefinition(system);
  ScalePointT both{point, point};
  converter.ToLocalGrid(both.grid);
  both.geodetic = both.grid;
  converter.ToLocalGeodetic(both.geodetic);
  return both;
}

bool IsUsableFactor(double factor) { return std::isfinite(factor) && factor > 0; }

ScalePointT ComputeScale(const CVT::CoordSystemDefC& system, const SDI::PositionC& point) {
  ScalePointT scale = ConvertBoth(system, point);
  CVT::ConverterC converter;
  converter.SetDefinition(system);
  converter.ToEllipsoidal(scale.geodetic);
  const CVT::EllipsoidC ellipsoid = system.ellipsoid.value_or(CVT::EllipsoidC());
  const double e2 = ellipsoid.f * (2 - ellipsoid.f), second = e2 / (1 - e2);
  const double v = std::sqrt(1 + second * std::pow(std::cos(scale.geodetic.GetOrd1()), 2));
  const double polar = ellipsoid.a / (1 - ellipsoid.f);
  const double radius = std::sqrt(polar / std::pow(v, 3) * polar / v);  // of the sphere that fits best there
  const double elevation = radius / (radius + scale.geodetic.GetOrd3());
  scale.combinedFactor = converter.GetPointScale(scale.grid.GetOrd1(), scale.grid.GetOrd2()) * elevation;
  return scale;
}
}
