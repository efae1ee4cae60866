#pragma once
#include "base/Std.h"
#include "measure/IdGenerator.h"

namespace ABL {
// Writes a measured point into the job, with measurement, station, code, annotations and role. PrepareStore() of a
// measuring base arms it.
class MeasResultsC {
 public:
  virtual ~MeasResultsC();

  // ---- What is written with the point

  // Source of the coordinates: 80 or 130 total station, 100 hidden point, 50 GNSS, 51 GNSS fixed, 52 live inspection.
  void SetResultKind(int);
  void SetApplication(const ODM::DbApplicationRefC&);  // counts only in its job
  ODM::DbApplicationRefC GetApplication() const;
  void SetTime(double);

  // ---- Store

  // Takes id, measurement, position and code from the survey model at this moment. A second call for the same armed
  // data answers true and writes nothing. Errors of the job go the way that they go in WriteToJob.
  virtual bool Store();
  // On: each Store() writes another point, from one measurement. Off: what was written is the first one again.
  void SetRepeat(bool);
  // Off: further measurements of an id stand side by side, so that a store takes no longer after a day of them.
  void SetAveraging(bool);
  void SetReplacing(bool);  // on: they take the place of the former one
  // Off: the station in force may stand elsewhere, and gets neither sight nor point in the job.
  void SetHasStation(bool);
  // After the app's own records: tells the observers. What was stored can be read until the next PrepareStore().
  virtual void Finish();
  bool ShowPointStoreMessage();  // "stored", with its sound
  // After it: what the point is measured for. Who measures and stores with one press has not seen it. NaN: nothing.
  void TellResult(const StringC& caption, double metres) const;

  // ---- What was written

  bool IsStored() const;
  bool IsNull() const;
  // There since PrepareStore(), to link to; IsInDB() only after Store().
  ODM::DbTechnicalPointRefC GetTechPointRef() const;
  ODM::DbPointResultRefC GetPointResultRef() const;
  ODM::DbTPSMeasurementRefC GetMeasRef() const;
  bool IsAveraged() const;  // the id had been measured before
  int GetAveragingMode() const;
  AverageHelperC* GetAverageHelper() const;

 protected:
  virtual void OnStored(const ODM::MeasuredPointS&);  // after each point

 private:
  friend class MeasBaseC;
  void Write(ODM::DbDatabaseC&, ODM::MeasuredPointS);
  void TellModel();
  void TellLast(const StringC&) const;
  bool m_stored = false, m_repeat = false, m_isAveraged = false, m_averages = true, m_replaces = false,
       m_hasStation = true;
  int m_kind = 0, m_existing = 0;
  std::vector<ODM::DbFeatureRefC> m_left;  // lines and areas that a point leaves when it is overwritten
  double m_time = 0;
  Ptr<SurveyModelC> m_source;  // while it is armed
  ODM::DbApplicationRefC m_application;
  ODM::DbDatabaseInfoC m_jobOfApplication;
  ODM::StoredPointS m_last;       // reserved records until they are stored
  StringC m_lastId, m_whatStays;  // what was found from the point that was measured again
  std::tuple<ODM::StoredPointS, StringC, StringC> m_first;
  AverageHelperC m_average;
};
}

namespace TBL {
// Of the total station: a line to the serial output and a picture go with each point when they are on.
class MeasResultsC : public ABL::MeasResultsC, public GUI::ModelHandlerC {
 public:
  bool IsRlxOutputOn() const;
  void SetRlxOutput(bool byHost) { m_hasRlxOutput = byHost; }  // false: the app sends the line itself

 protected:
  void OnStored(const ODM::MeasuredPointS&) override;

 private:
  friend class MeasurementC;
  bool WriteRlxOutput(const TPI::MeasDataC&);  // by RLX::FormatMeasurement
  TPI::CameraC* m_camera = nullptr;
  bool m_hasRlxOutput = true;
};

// The serial output of each stored point; a setting of the device.
struct RlxOutputS {
  bool on = false;
  int port = 1;  // ABL::ApplRemoteInterfaceC::ApplInterfaceT
  bool wide = false;
  std::vector<int> words{11, 21, 22, 31, 51, 87, 81, 82, 83};
  bool Load();  // false: never stored
  bool Store() const;
};
}
