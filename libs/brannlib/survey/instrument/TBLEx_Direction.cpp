#include "brannlib/survey/instrument/TBLEx_Direction.h"

#include "geometry/Mat.h"
#include "measure/Sensor.h"

namespace TBLEx {
namespace {
// On the ground the way to the target is longer than in the grid, and the sight to it flatter.
double ToGround(double gridZenith) {
  TPI::CorrectionsC corrections;
  if (!corrections.Get()) return gridZenith;
  const double ppm =
      double(corrections.GetPpmProjection()) + corrections.GetPpmHeight() + corrections.GetPpmIndividual();
  return std::atan2(std::sin(gridZenith) / TPI::CorrectionsC::ConvertPPMToScaleFactor(ppm), std::cos(gridZenith));
}
}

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
  v = ToGround(zenith);
  return true;
}

bool DirectionToPoint(const SDI::PositionC& target, double reflectorHeight, double& hz, double& v) {
  TPI::InstrumentSetupC station;
  return station.Get() && DirectionToPoint(target, reflectorHeight, station, hz, v);
}
}
