#include "app/SystemState.h"
#include "geometry/Cvt.h"
#include "map/MapCtrl.h"
#include "measure/SurveyModel.h"

namespace GSV {
TargetDataProviderC::~TargetDataProviderC() = default;

bool TargetDataProviderC::GetTargetPosition(SDI::PositionC& out) {
  const auto* model = dynamic_cast<const ABL::SurveyModelPositionI*>(ABL::SurveyModelC::GetActive());
  return model && model->GetPosition().GetNumOfDimensions() >= 2 && CVT::TryToLocalGrid(model->GetPosition(), out);
}
bool TargetDataProviderC::GetStationPosition(SDI::PositionC& out) {
  return ABL::SystemStateC::Instance()->Query1() ? CalcStationFromGps(out) : CalcStationFromTps(out);
}
bool TargetDataProviderC::CalcStationFromGps(SDI::PositionC& out) {
  SDI::PositionC antenna;
  return GetSensorPosition(antenna) && MAT::CalcStationGps(antenna, m_frame, out);
}
bool TargetDataProviderC::CalcStationFromTps(SDI::PositionC& out) {
  SDI::PositionC target;
  return GetTargetPosition(target) && MAT::CalcStationTps(target, target.GetOrd3(), m_frame, out) == 0;
}
GeospatialViewTypeT TargetDataProviderC::GetViewType() const { return static_cast<GeospatialViewTypeT>(m_frame.view); }
bool TargetDataProviderC::GetSensorPosition(SDI::PositionC& out) const {
  const auto* model = dynamic_cast<const GBL::SurveyModelC*>(ABL::SurveyModelC::GetActive());
  if (model) out = model->GetPosition();
  return model && out.GetNumOfDimensions() >= 2;
}

namespace {
bool GetSetup(TPI::InstrumentSetupC& setup) {
  return ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps) && setup.Get() &&
         setup.GetSetupStatus() != SDI::TPSSetupDataC::ISS_NullState;
}
}
StationDataProviderC::~StationDataProviderC() = default;
bool StationDataProviderC::GetStationId(StringC& out) {
  TPI::InstrumentSetupC setup;
  if (!GetSetup(setup)) return false;
  out = setup.GetStationId();
  return true;
}
bool StationDataProviderC::GetStationPosition(SDI::PositionC& out) {
  TPI::InstrumentSetupC setup;
  if (!GetSetup(setup)) return false;
  out = setup.GetStationPosition();
  return out.GetNumOfDimensions() >= 2;
}
bool StationDataProviderC::GetInstrumentHeight(float& out) {
  TPI::InstrumentSetupC setup;
  if (!GetSetup(setup)) return false;
  out = setup.GetInstrumentHeight();
  return true;
}
}
