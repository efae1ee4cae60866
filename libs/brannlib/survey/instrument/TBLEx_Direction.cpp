#include "brannlib/survey/instrument/TBLEx_Direction.h"

#include "geometry/Mat.h"
#include "measure/Sensor.h"

namespace TBLEx {
bool DirectionToPoint(const SDI::PositionC& target, double reflectorHeight, double& hz, double& v) {
  TPI::InstrumentSetupC station;
  if (!station.Get() || station.GetSetupStatus() == TPI::InstrumentSetupC::ISS_NullState) return false;
  double azimuth, zenith, slope, horizontal, height;
  MAT::Inverse(azimuth, zenith, slope, horizontal, height, station.GetStationPosition(), target, MAT::DK_Grid,
               station.GetInstrumentHeight(), reflectorHeight);
  if (!std::isfinite(azimuth)) return false;
  hz = TPI::SensorC::AzimuthToHz(azimuth);
  v = zenith;
  return true;
}
}
