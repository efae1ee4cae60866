#pragma once
#include "run/FKB_SurveyModel.h"

namespace FKB {
// The records of the new station. What was measured for it is turned to it: directions, means and points.
class StationRecordsC : public WZD::DbManager {
 public:
  StationRecordsC(WZD::ResectionResultsModel&, const SurveyModelC&);

 protected:
  void CompleteTargetPoint(size_t target, SDI::PositionC&, double& time) override;
  void OnStored(const ODM::DbApplicationRefC&, const ODM::DbTPSInstrumentSetupRefC&) override;

 private:
  void TurnSight(const ODM::DbTPSMeasurementRefC&, const ODM::DbTPSInstrumentSetupRefC&, int positionClass);
  WZD::ResectionResultsModel& m_results;
  const SurveyModelC& m_run;
  TPI::CorrectionsC m_corrections;
};

// Of a point that was measured by polar coordinates with these standard deviations.
SDI::QualityC GetPolarQuality(const SDI::TPSMeasDataC&, const ValuesT& sigma, int dimensions);
}
