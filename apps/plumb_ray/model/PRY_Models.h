#pragma once
#include "brannlib/math/GMPEx_Point.h"
#include "config/PRY_Config.h"
#include "job/KeptPoint.h"
#include "measure/Sensor.h"
#include "measure/SurveyModel.h"
#include "model/PRY_PlumbLog.h"

// X is easting, Y northing and Z height, in the job's grid.
namespace PRY {
struct ReferenceT {
  StringC name;
  GMPEx::Point place;  // its height may be undefined
  int sourceKind = 0;  // 0 station or measuring job, 1 data job or control jobs
  ODM::KeptPointC point{};
};
// What ODM::KeptPointC::ToText has kept of it.
ODM::KeptPointC FindReferencePoint(int sourceKind, const StringC&);

// Beneath the instrument it is where the station measures from, also while its point has other coordinates already.
GMPEx::Point GetPlace(const ODM::DbTechnicalPointRefC&);

class AppModel : public GUI::ModelC {
 public:
  AppModel();

  AppConfigModel& GetConfigModel() const { return *m_config; }
  TBL::SurveyModelC* GetSurveyModel() const { return m_survey.Get(); }

  const ReferenceT& GetReference() const { return m_reference; }
  void SetReference(const ReferenceT&);  // forgets the result
  bool FollowReference();                // true: its point was corrected or renamed. The result is that of now
  bool FollowStation();                  // true: it is a new one. What was measured from the former one counts no more

  void ResetResult() { m_result = {}; }
  bool CalculateResult();  // of what the survey model holds; false, and no result, without a position
  const PrismCalcResult& GetCalcResult() const { return m_result; }
  double GetHorizontalDeviation() const { return std::hypot(m_result.deltaX, m_result.deltaY); }
  bool IsOutOfTolerance() const;  // never while the deviation is not watched. The height takes no part

  double GetNextMeasTime() const { return m_nextMeasTime; }  // local day value of the automatic run; below 0: none
  void SetNextMeasTime(double day) { m_nextMeasTime = day; }

  StringC FormatLogLine(const PrismCalcResult&) const;
  PlumbLogC& GetLog() { return m_log; }

 private:
  void Compare();  // the place of the result with the reference
  Ptr<AppConfigModel> m_config;
  Ptr<TBL::SurveyModelC> m_survey;
  ReferenceT m_reference;
  PrismCalcResult m_result;
  TPI::InstrumentSetupC m_station;  // that has measured it
  double m_nextMeasTime = -1, m_tiltingAxisError = 0;
  PlumbLogC m_log;
};
}
