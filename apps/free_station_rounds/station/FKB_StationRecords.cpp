#include "station/FKB_StationRecords.h"

#include <algorithm>

#include "FKB_Texts.h"
#include "geometry/Mat.h"
#include "measure/Setup.h"
#include "run/FKB_Records.h"

namespace FKB {
namespace {
struct ScaleRecordC : ODM::DbGenericResultAccessorC {
  const char* GetAccessorName() const override { return "TPS_SCALE"; }
};
}

SDI::QualityC GetPolarQuality(const SDI::TPSMeasDataC& sight, const ValuesT& sigma, int dimensions) {
  const auto square = [](double v) { return std::isnan(v) ? 0 : v * v; };
  const double sinHz = square(std::sin(sight.GetHzAngle())), cosHz = 1 - sinHz;
  const double sinV = square(std::sin(sight.GetVAngle())), cosV = 1 - sinV;
  const double d = square(sight.GetSlopeDist());
  const double hz = square(sigma[V_Hz]), v = square(sigma[V_Vertical]), dist = square(sigma[V_Dist]);
  const double east = d * (sinHz * cosV * v + sinV * cosHz * hz) + sinV * sinHz * dist;
  const double north = d * (cosHz * cosV * v + sinV * sinHz * hz) + sinV * cosHz * dist;
  const double height = d * sinV * v + cosV * dist;
  unsigned valid = SDI::QualityC::QV_First | SDI::QualityC::QV_Second;
  if (dimensions == 3) valid |= SDI::QualityC::QV_Height;
  SDI::QualityC quality;
  quality.SetCovariance({north, 0, 0, east, 0, dimensions == 3 ? height : 0}, valid);
  return quality;
}

StationRecordsC::StationRecordsC(WZD::ResectionResultsModel& results, const SurveyModelC& run)
    : DbManager(&results, {L"FreeStationRounds", FKB_APP_ID}),
      m_results(results),
      m_run(run),
      m_corrections(run.GetCorrections()) {
  m_corrections.Get();
}

void StationRecordsC::CompleteTargetPoint(size_t i, SDI::PositionC& position, double& time) {
  const TargetRowDataC& target = *m_run.m_targets.at(i);
  ValuesT sigma;
  for (int value = 0; value < VALUE_COUNT; ++value) sigma[value] = target.statistics[value].sigma;
  position.SetQuality(GetPolarQuality(m_results.GetNewSight(target), sigma, position.GetNumOfDimensions()));
  for (const SetS& set : target.sets)  // others take the latest position: that is the mean, not a sight in one face
    for (const auto& record : {set.face1, set.face2})
      if (record.IsValid() && record->GetResultTechPoint().IsValid())
        time = std::max(time, record->GetResultTechPoint()->GetTime());
}

void StationRecordsC::TurnSight(const ODM::DbTPSMeasurementRefC& record, const ODM::DbTPSInstrumentSetupRefC& setup,
                                int positionClass) {
  if (!record.IsValid()) return;
  SDI::TPSMeasDataC sight = record->GetMeasData();
  sight.SetHzAngle(m_results.GetNewDirection(sight.GetHzAngle()));
  const SDI::TPSSetupDataC& station = setup->GetSetupData();
  if (sight.IsSlopeDistValid() && sight.IsVerticalAngleValid()) {  // scale and instrument height may be corrected since
    WZD::ReduceSight(sight, m_corrections, station.GetInstrumentHeight());
    sight.SetHorizontalDist(sight.GetHorizontalDist() * m_results.GetScaleChange());
    record->SetCorrection(GetCorrection(record));
  }
  record->SetMeasData(sight);
  record->SetInstrumentSetup(setup);

  const auto point = record->GetResultTechPoint();
  SDI::PositionC place = point.IsValid() ? point->GetPosition() : SDI::PositionC();
  if (place.GetNumOfDimensions() < 2) return;  // angles alone
  MAT::ConvertToFace1(sight);
  MAT::PolarPoint(place, station.GetStationPosition(), sight, 0, station.GetInstrumentHeight());
  place.SetQuality(Turn(place.GetQuality()));
  place.SetCoordinateClass(positionClass);
  point->SetPosition(place);
}

void StationRecordsC::OnStored(const ODM::DbApplicationRefC& station, const ODM::DbTPSInstrumentSetupRefC& setup) {
  if (TBL::STP::SetupResultsC results; QTN_ASSERT(results.AttachResults(station)))
    results.SetText("_CtrlJobName", m_run.m_oFixPointJobHelper.GetDatabase()->GetInfo().GetJobName());
  const double turn = m_results.GetResection()->GetOrientationCorrection();
  m_run.m_refAppl->SetInstrumentSetup(setup);  // no other survey replaces its sights
  for (size_t i = 0; i < m_run.m_targets.size(); ++i) {
    const TargetT& target = m_run.m_targets[i];
    const ODM::DbAbstractPointRefC named = GetNamedPoint(i);
    // a known point that was measured itself keeps its coordinates: newer ones of the same class would hide them, or
    // change their mean
    const auto shown = station->GetDatabase()->FindTechnicalPoint(named->GetPointId(), SDI::PositionC::CCF_All);
    const bool isBetter = shown.IsValid() && shown->GetCoordinateClass() < SDI::PositionC::CC_Averaged;
    const int positionClass = isBetter ? SDI::PositionC::CC_Measured : SDI::PositionC::CC_Null;
    for (const SetS& set : target->sets) {
      TurnSight(set.face1, setup, positionClass);
      TurnSight(set.face2, setup, positionClass);
      WriteSet(set, turn);
    }
    for (const auto& sight : target->dropped) TurnSight(sight, setup, SDI::PositionC::CC_Null);
    target->result->SetTechnicalPoint(GetComputedPoint(i));
    WriteTarget(*target, turn, GetKnownPoint(i));
  }
  if (!m_results.GetNewCorrections()) return;
  ScaleRecordC scale;
  if (QTN_ASSERT(scale.Attach(*station->GetDatabase()))) scale.StoreValue("USE_TPS_SCALE", ODM::DbVariantC(true));
}
}
