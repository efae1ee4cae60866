#include "causeway/measure/CW_TpsInformation.h"

#include "measure/Sensor.h"

namespace CW {
namespace {
TPI::InstrumentSetupC GetSetup() {
  TPI::InstrumentSetupC setup;
  QTN_ASSERT(setup.Get());
  return setup;
}
}

const TpsInformationC* TpsInformationC::Instance() {
  static const TpsInformationC s_instance;
  return &s_instance;
}
GMP::Point3DC TpsInformationC::GetInstrumentPosition() const {
  GMP::Point3DC station;
  QTN_ASSERT(ABL::DBCommonFunctionsC::MapPosition2GeoPoint(GetSetup().GetStationPosition(), station));
  return station;
}
double TpsInformationC::GetInstrumentHeight() const { return GetSetup().GetInstrumentHeight(); }
double TpsInformationC::GetReflectorHeight() const {
  TPI::MeasConfigC config;
  QTN_ASSERT(config.Get());
  return config.GetReflectorHeight();
}
}
