#pragma once
#include "base/Std.h"
#include "job/Application.h"
#include "records/Tps.h"
#include "records/Gnss.h"

namespace ODM {
class DbAbstractPointC : public DbObjectC {    // the named point; owns its codes
 public:
  static constexpr int MAX_POINT_ID_SIZE = 16;
  StringC GetPointId() const;  void SetPointId(const StringC&);   // GetName: the same. Unique in the job; else EC_Constraint
  SetC<DbTechnicalPointC> GetTechnicalPoints() const;  SetC<DbCodeInstanceC> GetCodeInstances() const;
};
class DbTechnicalPointC : public DbObjectC {   // one position of a named point, from one source
 public:
  enum StatusT { TS_Deleted=1, TS_Filtered=2, TS_ToStake=4, TS_Staked=8 };
  const SDI::PositionC& GetPosition() const;  void SetPosition(const SDI::PositionC&);
  int  GetCoordinateClass() const;  void SetCoordinateClass(int); // "point class": one value with the position's own class
  DbAbstractPointRefC GetAbstractPoint() const;  void SetAbstractPoint(const DbAbstractPointRefC&);
  StringC GetPointId() const;                  // of the abstract point; empty when there is none yet
  DbApplicationRefC GetApplication() const;  void SetApplication(const DbApplicationRefC&);
  bool HasGpsMeasData() const;  bool GetGpsMeasData(SDI::GPSMeasDataC&) const;  void SetGpsMeasData(const SDI::GPSMeasDataC&);
  const std::vector<uint32_t>* GetArcPoints() const;              // intermediate points of a many-point arc that starts here
  DbGenericResultC* GetGenericResult(const char* typeName="", bool create=false);
  SetC<DbPointResultC> GetPointResults() const;                   // the roles it plays, in all applications
};
}

namespace ODM {
struct MeasuredPointS {                        // what is not set is not written
  StringC pointId;  SDI::PositionC position;  double time = 0;  DbApplicationRefC application;
  std::optional<SDI::TPSMeasDataC> tps;  DbTPSInstrumentSetupRefC setup;  DbTPSCorrectionRefC correction;  DbTPSCalibrationRefC calibration;  int measKind = 0;
  std::optional<SDI::GPSMeasDataC> gps;
  std::vector<DbCodeDescriptorRefC> codes;  std::vector<DbVariantC> attributes;   // of the first code, in the order of its descriptors
  std::array<StringC, 4> annotations;
  std::string role;  int section = 0;          // a role makes a point result under the application
  std::vector<DbGenericResultC> measResults;   // named records for the measurement
};
struct StoredPointS { DbTechnicalPointRefC point;  DbTPSMeasurementRefC measurement;  DbPointResultRefC result; };
}

namespace ODM {
class DbTechnicalPointGenResultAccessorC {     // annotations
 public:
  enum { RARC_OK=0, RARC_NoPoint=1, RARC_NoValue=2, RARC_BadIndex=3 };
  int Attach(const DbTechnicalPointRefC&);     // also by constructor
  int GetPointAnnotation(int index, StringC&) const;              // 0..3 shown as annotation 1..4; 4: identifier of an IFC object
  int SetPointAnnotation(int index, const wchar_t*);              // an empty text removes the field
};
}
