#include "brannlib/survey/instrument/TBLEx_Direction.h"

#include "geometry/Mat.h"
#include "measure/Sensor.h"

namespace TBLEx {
bool DirectionToPoint(const SDI::PositionC& target, double reflectorHeight, const SDI::TPSSetupDataC& from, double& hz,
                      double& v) {
  TPI::InstrumentSetupC inForce;
  if (!inForce.Get() || from.GetSetupStatus() == TPI::InstrumentSetupC::ISS_NullState) return false;
  double azimuth, zenith, slope, horizontal, height;
  MAT::Inverse(azimuth, zenith, slope, horizontal, height, from.GetStationPosition(), target, MAT::DK_Grid,
               from.GetInstrumentHeight(), reflectorHeight);
  azimuth += inForce.GetHzOrientationCorr() - from.GetHzOrientationCorr();
  if (!MAT::AdjustAngle(azimuth)) return false;
  hz = TPI::SensorC::AzimuthToHz(azimuth);
  v = TPI::CorrectionsC::ZenithOnGround(zenith);
  return true;
}

bool DirectionToPoint(const SDI::PositionC& target, double reflectorHeight, double& hz, double& v) {
  TPI::InstrumentSetupC station;
  return station.Get() && DirectionToPoint(target, reflectorHeight, station, hz, v);
}
}
