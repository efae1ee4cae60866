#pragma once
#include "base/Std.h"
#include "measure/IdGenerator.h"

namespace ABL {
class MeasResultsC {  // what a store writes
 public:
  virtual ~MeasResultsC();
  void SetStorePointResult(int flag);  // 1: link the role record; 0: not
  // 80 or 130 TPS point, 100 hidden point, 50 navigated or float, 51 fixed, 52 live GPS inspection:
  // coordinate source of the position
  void SetResultKind(int);
  void SetApplication(const ODM::DbApplicationRefC&);
  ODM::DbApplicationRefC GetApplication() const;
  void SetMode(int);  // 3: measured, ready to store
  void SetTime(double);
  // WRITES point, position, measurement, setup link, code, annotations, role record:
  // ODM::DbDatabaseC::StoreMeasuredPoint
  virtual bool Store();
  void SetRepeat(bool);  // one measurement, several points (SwiftMark): each Store() writes another one
  // off: further measurements of an id stand side by side. For runs that watch a point: a store takes no
  // longer after a day of them
  void SetAveraging(bool);
  bool IsStored() const;
  bool IsNull() const;
  // from PrepareStore on: a reserved record, IsInDB() only after Store (TwoRayFix, GirderCheck link to it
  // before)
  ODM::DbTechnicalPointRefC GetTechPointRef() const;
  ODM::DbPointResultRefC GetPointResultRef() const;
  ODM::DbTPSMeasurementRefC GetMeasRef() const;
  bool IsAveraged() const;
  int GetAveragingMode() const;
  AverageHelperC* GetAverageHelper() const;
  bool ShowPointStoreMessage();  // "stored" line and the sound POINT_STORED
  // after the app's own records: notify, disarm. What was stored and how it averaged stays readable until
  // the next PrepareStore
  virtual void Finish();
  virtual bool IsManualStakeout() const;  // quick stake-out answers true

 protected:
  virtual void OnStored(const ODM::MeasuredPointS&);  // after each point that was written

 private:
  friend class MeasBaseC;
  bool Write(ODM::DbDatabaseC&, const ODM::MeasuredPointS&);
  bool m_armed = false, m_stored = false, m_repeat = false, m_isAveraged = false, m_averages = true, m_storeRole = true;
  int m_kind = 0, m_mode = 0, m_existing = 0;
  double m_time = 0;
  // reserved ids until they are stored
  Ptr<SurveyModelC> m_source;
  ODM::DbApplicationRefC m_application;
  ODM::StoredPointS m_last;
  StringC m_lastId;
  AverageHelperC m_average;
};
}

namespace TBL {
// the survey model
class MeasResultsC : public ABL::MeasResultsC, public GUI::ModelHandlerC {
 public:
  // line to the serial output when switched on, by RLX::FormatMeasurement; PolarLiveFeed replaces it
  virtual bool WriteRlxOutput(const TPI::MeasDataC&);
  bool IsRlxOutputOn() const;

 protected:
  void OnStored(const ODM::MeasuredPointS&) override;

 private:
  // takes a picture of each stored point
  friend class MeasurementC;
  TPI::CameraC* m_camera = nullptr;
};

// port: ABL::ApplRemoteInterfaceC::ApplInterfaceT
struct RlxOutputS {
  bool on = false;
  int port = 1;
  bool wide = false;
  std::vector<int> words{11, 21, 22, 31, 51, 87, 81, 82, 83};
  // the user's choice, a setting of the system; false: never stored, not safely on disk
  bool Load();
  bool Store() const;
};
}
