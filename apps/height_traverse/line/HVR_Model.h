#pragma once
#include "app/JobHelper.h"
#include "config/HVR_Config.h"
#include "line/HVR_LevelPoint.h"
#include "line/HVR_Records.h"
#include "measure/SurveyModel.h"

namespace HVR {
// The levelling line that is measured, and the station where the instrument stands. A station is a record of the job
// alone: the one in force on the instrument is the user's and stays.
//
// What stores asks first, then writes everything in one transaction. False: nothing was written, the user knows why,
// and the sights are as they were.
class ModelC : public TBL::SurveyModelC {
 public:
  ModelC(Ptr<ConfigModelC>, Ptr<StateC>);
  ConfigModelC& GetConfigModel() const { return *m_config; }
  StateC& GetState() const { return *m_state; }
  ABL::JobHelperC& GetMeasJobHelper() { return m_measJob; }
  ODM::DbDatabaseC* OpenDataJob();  // the one of now, with the points of known height

  // ---- The line

  ODM::DbApplicationRefC GetApplication() const { return m_line; }
  void SetApplication(const ODM::DbApplicationRefC&);
  void Propose();  // this line at the next start, too
  ODM::DbApplicationRefC CreateLine(const StringC& id, const StringC& description, const StringC& operatorName);
  bool IsLineEmpty() const;
  bool CanGoOn() const;  // false: the point where the next station begins has been deleted, and the user knows
  bool EndLine();

  // ---- The known point where a line begins

  // Copied into the measuring job when it is from another one.
  bool SetFirstBacksight(const ODM::DbTechnicalPointRefC&);
  bool SetFirstBacksight(const StringC& id, double elevation);
  ODM::DbTechnicalPointRefC GetFirstBacksight() const;  // null: none yet

  // ---- The station

  // Begins the next one at the last foresight, or stands in the one that was left without a foresight.
  void InitNewStation();
  bool ReadBacksight();  // its id and height as they are now; false: it was deleted, and not typed anew
  bool HasOpenStation() const { return m_station.has_value(); }  // sights of it are stored, the foresight is not
  SightTypeT GetSightType() const { return m_sightType; }
  void SetSightType(SightTypeT type) { m_sightType = type; }
  // Of the sight that follows the backsight: ST_Intermediate while such ones are measured, else ST_Foresight.
  SightTypeT GetForwardType() const { return m_sightType == ST_Intermediate ? ST_Intermediate : ST_Foresight; }
  LevelPointC& GetPoint(SightTypeT type) { return m_points[size_t(type) - 1]; }
  LevelPointC& GetCurrentPoint() { return GetPoint(m_sightType); }
  LevelPointC& GetForwardPoint() { return GetPoint(GetForwardType()); }
  bool HasBacksight() const { return HasOpenStation() || m_points[ST_Backsight - 1].IsComplete(); }
  bool HasNewSights() const;               // that are not stored
  double GetInstrumentElevation() const;   // NaN: the backsight is not measured
  double GetElevation(SightTypeT) const;   // of that point; NaN as long as it is not known
  bool CheckHeightDifference(SightTypeT);  // of its faces, if the settings want it. False: the user declines it
  bool StoreIntermediateSight();           // any number of them, before the foresight
  bool StoreForesight();                   // ends the station
  ODM::DbTechnicalPointRefC GetStoredPoint() const { return m_storedPoint; }  // of the sight that was stored last
  bool DiscardLastStation();                                                  // with all its sights; the totals follow

 private:
  struct StationS {
    StringC id;
    double elevation;  // of the axis
    ODM::DbTPSInstrumentSetupRefC setup;
    ODM::DbPointResultRefC backsight;
  };

  ODM::DbDatabaseC* GetJob() const { return m_measJob.GetDatabase(); }
  bool FindLastSight(ODM::DbPointResultIteratorC&) const;  // intermediate ones do not count
  bool FindStationId(StringC&) const;
  StationS CreateStation(const StringC& id, double now);
  ODM::DbPointResultRefC StoreSight(SightTypeT, const StationS&, double now);
  ODM::DbTPSMeasurementRefC CreateMeasurement(const LevelPointC&, int face, const StationS&);
  ODM::DbTechnicalPointRefC CreateHeightPoint(const StringC& id, double elevation, double time);
  bool StoreSights(SightTypeT last);

  const Ptr<ConfigModelC> m_config;
  const Ptr<StateC> m_state;
  ABL::JobHelperC m_measJob, m_dataJob;
  ODM::DbApplicationRefC m_line;
  ODM::DbTechnicalPointRefC m_firstBacksight, m_backsight, m_storedPoint;
  SightTypeT m_sightType = ST_None;
  std::array<LevelPointC, 3> m_points;
  std::optional<StationS> m_station;
  StringC m_lastStationId;
};

// Of a point that may be the start of a line. NaN: it has none, and the user is told.
double GetPointHeight(const ODM::DbTechnicalPointRefC&);
// The same without a word.
double ReadPointHeight(const ODM::DbTechnicalPointRefC&);
}
