#pragma once
#include "base/Std.h"
#include "job/Application.h"
#include "records/Gnss.h"
#include "records/Tps.h"

namespace ODM {
// A point as the user knows it, by its name. It has positions from several sources, and codes.
class DbAbstractPointC : public DbObjectC {
 public:
  static constexpr int MAX_POINT_ID_SIZE = 16;

  StringC GetPointId() const { return m_name; }
  // EC_Constraint when another point of the job has it
  void SetPointId(const StringC&);

  StringC GetName() const { return m_name; }
  SetC<DbTechnicalPointC> GetTechnicalPoints() const;
  SetC<DbCodeInstanceC> GetCodeInstances() const;

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
};

// One position of a named point, measured, entered or computed.
class DbTechnicalPointC : public DbObjectC {
 public:
  enum StatusT { TS_Deleted = 1, TS_Filtered = 2, TS_ToStake = 4, TS_Staked = 8 };

  const SDI::PositionC& GetPosition() const { return m_position; }
  // a position without a class (CC_Null) keeps the one that was set before
  void SetPosition(const SDI::PositionC&);

  // the position's own
  int GetCoordinateClass() const { return m_position.GetCoordinateClass(); }
  void SetCoordinateClass(int);

  DbAbstractPointRefC GetAbstractPoint() const;
  void SetAbstractPoint(const DbAbstractPointRefC&);

  StringC GetPointId() const;  // of the abstract point; empty when there is none yet

  DbApplicationRefC GetApplication() const;
  void SetApplication(const DbApplicationRefC&);

  bool HasGpsMeasData() const { return !m_gps.empty(); }

  bool GetGpsMeasData(SDI::GPSMeasDataC&) const;
  void SetGpsMeasData(const SDI::GPSMeasDataC&);

  // intermediate points of a many-point arc that starts here; null: none
  const std::vector<uint32_t>* GetArcPoints() const { return m_arcPoints.empty() ? nullptr : &m_arcPoints; }
  void SetArcPoints(const std::vector<uint32_t>& v) { Change(m_arcPoints, v); }

  DbGenericResultC* GetGenericResult(const char* typeName = "", bool create = false) {
    return NamedRecord(PL_Named, typeName, create);
  }
  void SetGenericResult(const DbGenericResultC* v) { SetNamedRecord(PL_Named, v); }  // a copy is kept

  SetC<DbPointResultC> GetPointResults() const;    // the roles it plays, in all applications
  SetC<DbCodeInstanceC> GetCodeInstances() const;  // those of its abstract point

 private:
  void Visit(ColumnsC&) override;
  void OnAdded() override;
  SDI::PositionC m_position;
  uint32_t m_point = 0, m_application = 0;
  std::vector<std::byte> m_gps;
  std::vector<uint32_t> m_arcPoints;
};

// The records of a point that was stored.
struct StoredPointS {
  DbTechnicalPointRefC point;
  DbTPSMeasurementRefC measurement;
  DbPointResultRefC result;
};

// A point with all that belongs to it, for DbDatabaseC::StoreMeasuredPoint. What is not set is not written.
struct MeasuredPointS {
  StringC pointId;
  SDI::PositionC position;
  double time = 0;
  DbApplicationRefC application;
  std::optional<SDI::TPSMeasDataC> tps;
  DbTPSInstrumentSetupRefC setup;
  DbTPSCorrectionRefC correction;
  DbTPSCalibrationRefC calibration;
  int measKind = 0;  // 1: a sight for the orientation
  std::optional<SDI::GPSMeasDataC> gps;
  std::vector<DbCodeDescriptorRefC> codes;
  std::vector<DbVariantC> attributes;  // of the first code, in the order of its descriptors
  std::array<StringC, 4> annotations;
  // a role makes a point result under the application
  std::string role;
  int section = 0;
  std::vector<DbGenericResultC> measResults;  // named records for the measurement
  StoredPointS reserved;                      // from DbDatabaseC::Reserve: the records get these ids
};

// The annotations of a point.
class DbTechnicalPointGenResultAccessorC {
 public:
  enum { RARC_OK = 0, RARC_NoPoint = 1, RARC_NoValue = 2, RARC_BadIndex = 3 };

  DbTechnicalPointGenResultAccessorC() = default;

  explicit DbTechnicalPointGenResultAccessorC(const DbTechnicalPointRefC& point) { Attach(point); }

  int Attach(const DbTechnicalPointRefC&);

  // index 0 to 3: what users know as annotation 1 to 4. 4: the object of a building model that the point lies on
  int GetPointAnnotation(int index, StringC&) const;
  int SetPointAnnotation(int index, const wchar_t*);  // an empty text removes the field
  // Of a text that an app has made of where the point lies: it goes when the point is measured anew.
  int SetComputedAnnotation(int index, const wchar_t*);
  bool IsComputed(int index) const;

 private:
  DbTechnicalPointRefC m_point;
};

// A point that was found through others, where no reflector could stand.
struct HiddenPointS {
  enum MethodT { BearingAndDistance = 1, BackBearingAndDistance, TwoDistances, TwoBearings, ChainageAndOffset };

  MethodT method = BearingAndDistance;
  bool isGnss = false;
  DbTechnicalPointRefC point, aux1, aux2;  // the hidden one; those it was found from
  double bearing1 = 0, bearing2 = 0, distance1 = 0, distance2 = 0, chainage = 0, offset = 0;
  int location = 0;  // 0 right, 1 left of the way from aux1 to aux2
  // Bit 1: the first point gave the height, bit 2: the second. Differences: hidden point minus that one
  unsigned heightFrom = 0;
  double heightDiff1 = 0, heightDiff2 = 0;

  bool LiesAtFirst() const { return method == BearingAndDistance && distance1 == 0 && heightFrom == 0; }
};

bool ReadHiddenPoint(const DbApplicationRefC&, HiddenPointS&);  // false: no hidden point
}
