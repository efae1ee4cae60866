#pragma once
#include "base/Std.h"
#include "job/Values.h"
#include "job/Measurement.h"
#include "records/Version.h"
#include "geometry/Line.h"

namespace QVB {
class XmlOutC {                                  // knows what is open, escapes once, checks every write
 public:
  explicit XmlOutC(std::ostream&);               // UTF-8, no byte-order mark; the destructor writes nothing
  XmlOutC& Open(const char* element);  XmlOutC& Close();  size_t GetDepth() const;  void CloseTo(size_t depth);
  XmlOutC& Attr(const char* name, const StringC&);  XmlOutC& Attr(const char*, const char* ascii);  XmlOutC& Attr(const char*, int64_t);
  XmlOutC& Attr(const char* name, double, int decimals);     // "NaN", "INF"; point as separator in every locale
  XmlOutC& Time(const char* name, double day);   // 2024-01-02T08:00:00; no attribute for a time that is unset or impossible
  XmlOutC& Text(const StringC&);  XmlOutC& Text(double, int decimals);        // numbers parted by a blank
  bool IsGood() const;
};
struct LxmlConfigModelC {                        // plain values; LxmlModelC and the job's XML hold one each
  int version = 2;                               // 0, 1, 2: LandXML 1.0, 1.1, 1.2
  int linearUnit = 0;                            // 0 metre, 1 international foot, 3 US survey foot, 6 US mile
  int angleUnit = 2, latLongUnit = 2;            // 0 gon, 1 degree.minute-second, 2 decimal degree, 3 radian
  int temperatureUnit = 0, pressureUnit = 0;     // Celsius, Fahrenheit, Kelvin; hPa, mbar, mmHg, mmHg, inHg
  bool heights = true, extension = true;         // extension: the TesXML part follows, `Feature` and `Property` are left out
  bool codes = false;  StringC stylesheet;  int tesVersion = 2;  int attributeLimit = 15;    // longer than 16: cut to this; 0: whole
  void SetUnits(int distanceUnit, int angleUnit);            // the user's settings by their numbers; imperial lengths bring Fahrenheit and inHg
};
}

namespace QVB {
struct AlignmentS { StringC name;  double start = 0, shift = 0;  std::vector<double> partStarts;  Ptr<GMP::Polyline3DC> line;  std::vector<std::pair<int32_t, int32_t>> equations; };   // ahead, back in 1/10000 m
struct LevelSightS { int purpose = 0 /* 0 backsight, 1 foresight, 2 sideshot */;  ODM::DbTechnicalPointRefC point;  double time, reading, distance; };                        // NaN: unknown
struct LevelSetupS { uint32_t id = 0;  double time, horizon, heightDiff, distance, balance, lineBalance;  std::vector<LevelSightS> sights; };
struct LevelLineS  { uint32_t id = 0;  StringC name;  double time, heightDiff, distance, balance;  ODM::DbTechnicalPointRefC from, to;  std::vector<LevelSetupS> setups; };
class LxmlWriterC {
 public:
  LxmlWriterC(XmlOutC&, const LxmlConfigModelC&, ODM::DbDatabaseC&, const PointNamesC&);   virtual ~LxmlWriterC();
  // every operation: true when it wrote; false for a null reference. Elements that hold others stay open until their ...Close
  bool WriteTagHeader(double time), WriteTagFooter(), WriteTagUnits(), WriteTagApplication(const StringC& name, const SDI::VersionC&, double time);
  virtual bool WriteTagCoordinateSystem();       // + WriteTagOrrinTransformation, ...Projection, ...Ellipsoid, ...GeoidModel, ...GridShiftModel
  bool WriteTagCgPoints(), WriteTagCgPointsClose();  virtual bool WriteTagCgPoint(const ODM::DbTechnicalPointRefC&);
  virtual bool WriteTagSurvey(const StringC& job, unsigned& counter);  bool WriteTagSurveyClose();
  bool WriteTagPlanFeatures(), WriteTagPlanFeaturesClose(), WriteTagParcels(), WriteTagParcelsClose(), WriteTagPlanFeature(const ODM::DbFeatureRefC&);
  bool WriteTagEquipmentTps(const ODM::DbTPSCalibrationRefC&), WriteTagCorrections(), WriteTagEquipmentGps(const ODM::DbInstrumentRefC&), WriteTagEquipmentGpsUnknown(const StringC& id);
  bool WriteTagGPSSetup(const ODM::DbReferenceStationRefC&);  virtual bool WriteTagRoverGPSSetup(const ODM::DbTechnicalPointRefC&), WriteTagGPSPosition(const ODM::DbTechnicalPointRefC&);
  bool WriteTagGPSVector(const ODM::DbTechnicalPointRefC&);  virtual bool WriteTagRawObservation(const ODM::DbTPSMeasurementRefC&);
  bool WriteTagAlignments(const StringC& name), WriteTagAlignment(const AlignmentS&), WriteTagAlignmentsClose();     // last: filled by who holds a road
};
class TesLxmlWriterC : public LxmlWriterC {      // the same operations in the other dialect, and
 public:
  bool WriteTagTesRoot(), WriteTagTesRootClose();
  bool WriteTagLevelSetups(const LevelLineS&);
  bool WriteTagTPSCorrections(const ODM::DbTPSCalibrationRefC&), WriteTagInstrumentSetup(const ODM::DbTPSInstrumentSetupRefC&), WriteTagTPSSetupResult(const ODM::DbApplicationRefC&);
  bool WriteTagParcel(const ODM::DbFeatureRefC&), WriteTagAppRecord(const ODM::DbApplicationRefC&);
};
}
