#include "measure/Sensor.h"

#include "AtLoad.h"
#include "Instrument.h"
#include "base/Cpi.h"
#include "measure/Business.h"

namespace TPI {
SensorC* SensorC::Instance() {
  static SensorC sensor;
  return &sensor;
}
SensorC* Sensor() { return SensorC::Instance(); }

bool SensorC::IsConnected() const { return SIM::Scene().hasTps; }
bool SensorC::IsBusy() const { return InstrumentC::Instance().IsBusy(); }
uint16_t SensorC::GetMeasHandleLast() const { return InstrumentC::Instance().GetLastHandle(); }
bool SensorC::GetMeasurement(uint16_t handle, MeasDataC& out) const {
  return InstrumentC::Instance().Find(handle, out);
}

bool SensorC::GetMeasurementRunning(uint16_t handle, MeasDataC& out) const {
  const InstrumentC& instrument = InstrumentC::Instance();
  if (!IsConnected() || handle != instrument.GetLastHandle()) return false;
  const MeasDataC now = instrument.ReadAngles();
  if (!instrument.Find(handle, out)) out = now;
  out.SetHzAngle(now.GetHzAngle());
  out.SetVAngle(now.GetVAngle());
  out.SetFaceKind(now.GetFaceKind());
  out.SetInclinationLength(now.GetInclinationLength());
  out.SetInclinationCross(now.GetInclinationCross());
  out.SetTimeStampMs(now.GetTimeStampMs());
  return true;
}

bool SensorC::GetPosition(uint16_t handle, SDI::PositionC& out) const {
  MeasDataC data;
  return GetMeasurement(handle, data) && ComputePosition(data, InstrumentC::Instance().InForce().setup, out);
}

bool SensorC::GetAngles(double& hz, double& v) const {
  if (!IsConnected()) return false;
  InstrumentC::Instance().GetReading(hz, v);
  return true;
}
int SensorC::GetFace() const { return InstrumentC::Instance().GetFace(); }

void SensorC::ConvertToFace(int face, double& hz, double& v) {
  if ((face == 2) == (v > ZETA::PI)) return;
  hz = SIM::Turned(hz + ZETA::PI);
  v = 2 * ZETA::PI - v;
}
double SensorC::AzimuthToHz(double azimuth) { return azimuth; }
double SensorC::HzToAzimuth(double hz) { return hz; }

bool SensorC::IsTrackDistance() const { return InstrumentC::Instance().IsTracking(); }
void SensorC::ResetDistance() { InstrumentC::Instance().ResetDistance(); }

bool SensorC::MeasAngleOfAim(double& hz, double& correction) {
  if (!InstrumentC::Instance().Has(TPI::CAP_Aiming)) return false;
  double v;
  InstrumentC::Instance().GetReading(hz, v);
  correction = InstrumentC::Instance().GetAimResidual();
  return true;
}

int SensorC::ActivateLaserPointer() {
  InstrumentC& instrument = InstrumentC::Instance();
  if (!instrument.Has(TPI::CAP_LaserPointer)) return CPI::RC_NOT_AVAILABLE;
  instrument.SetLight(instrument.laser, true);
  return CPI::RC_OK;
}
int SensorC::DeactivateLaserPointer() {
  InstrumentC& instrument = InstrumentC::Instance();
  instrument.SetLight(instrument.laser, false);  // one that is lost at the moment comes back without it
  return instrument.Has(TPI::CAP_LaserPointer) ? CPI::RC_OK : CPI::RC_NOT_AVAILABLE;
}
bool SensorC::IsLaserPointerOn() const { return InstrumentC::Instance().laser; }
int SensorC::SetGuideLight(bool on) {
  if (!IsConnected()) return CPI::RC_NOT_AVAILABLE;
  InstrumentC& instrument = InstrumentC::Instance();
  instrument.SetLight(instrument.guideLight, on);
  return CPI::RC_OK;
}
bool SensorC::IsGuideLightOn() const { return InstrumentC::Instance().guideLight; }

OBS::SubjectC& SensorC::GetSubject(int kind) { return InstrumentC::Instance().GetSubject(kind); }

namespace {
// What the field software learns of the connected instruments.
const bool s_source = AtLoad([] {
  CPI::SensorC::SetInstrumentSource([](CPI::SensorC::InstrumentT& out) {
    const auto& scene = SIM::Scene();
    if (!scene.hasTps && !scene.hasReceiver) return;
    out.serialNumber = scene.hasTps ? L"1000001" : L"2000001";
    out.id = scene.hasTps ? L"SIM-TPS" : L"SIM-GNSS";
    out.sensorKind = scene.hasTps ? 2 : 1;
    out.features = scene.features;
    if (!scene.hasTps) {
      out.features.erase(CPI::FEATURE_OverviewCamera);
      out.features.erase(CPI::FEATURE_TelescopeCamera);
    }
  });
});
}
}
