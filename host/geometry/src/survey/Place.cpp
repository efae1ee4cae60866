#include "survey/Place.h"

#include "coordinates/Factors.h"
#include "geometry/Cvt.h"

namespace MAT {
namespace {
ResultT ResultOf(const CVT::ErrorC& error) {
  switch (error.GetErrorCode()) {
    case 11:
    case 12:
      return MAT_NoCoordSystem;
    case 21:
      return MAT_OutsideProjection;
    case 61:
      return MAT_OutsideGeoid;
    case 71:
      return MAT_OutsideGridShift;
    default:
      return MAT_ConversionFailed;
  }
}
}

ResultT Localise(const SDI::PositionC& position, PlaceT& place) {
  place = {};
  SDI::PositionC local = position;
  if (local.GetNumOfDimensions() == 0) return MAT_NoSolution;
  try {
    CVT::ConverterC().ToLocalGrid(local);
  } catch (const CVT::ErrorC& error) {
    return ResultOf(error);
  }
  const int dimensions = local.GetNumOfDimensions();
  if (dimensions >= 2) place.north = local.GetOrd1(), place.east = local.GetOrd2();
  if (dimensions == 1 || dimensions == 3) place.height = local.GetOrd3();
  return dimensions == 0 ? MAT_NoSolution : MAT_Ok;
}
ResultT Put(SDI::PositionC& out, const PlaceT& place) {
  out.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Grid, SDI::CrsC::GD_Local,
                           place.HasHeight() ? SDI::CrsC::HK_Orthometric : SDI::CrsC::HK_Undefined);
  out.SetCoordinates({place.north, place.east, place.HasHeight() ? place.height : SDI::NO_HEIGHT});
  return place.HasHeight() ? MAT_3DSolution : MAT_2DSolution;
}

double Azimuth(const PlaceT& from, const PlaceT& to) {
  double azimuth = std::atan2(to.east - from.east, to.north - from.north);
  AdjustAngle(azimuth);
  return azimuth;
}
PlaceT Move(const PlaceT& from, double azimuth, double distance) {
  return {from.north + distance * std::cos(azimuth), from.east + distance * std::sin(azimuth), from.height};
}
ResultT GroundToGrid(const PlaceT& a, const PlaceT& b, double& factor) {
  const double height = a.HasHeight() && b.HasHeight() ? (a.height + b.height) / 2
                        : a.HasHeight()                ? a.height
                                                       : b.height;
  try {
    factor = CVT::GetGridFactor((a.north + b.north) / 2, (a.east + b.east) / 2, height);
    return MAT_Ok;
  } catch (const CVT::ErrorC& error) {
    return ResultOf(error);
  }
}
}
