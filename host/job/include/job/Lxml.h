#pragma once
#include "base/Std.h"
#include "geometry/Line.h"
#include "job/Measurement.h"
#include "job/Values.h"
#include "records/Version.h"

namespace QVB {
// knows what is open, escapes once, checks every write
class XmlOutC {
 public:
  // UTF-8, no byte-order mark; the declaration comes with the first output; the destructor writes nothing
  explicit XmlOutC(std::ostream& out) : m_out(out) {}

  XmlOutC& Instruction(const char* target, const char* text);  // before the root: a style sheet
  XmlOutC& Open(const char* element);
  XmlOutC& Close();

  size_t GetDepth() const { return m_open.size(); }

  void CloseTo(size_t depth);
  XmlOutC& Attr(const char* name, const StringC&);
  XmlOutC& Attr(const char*, const char* ascii);

  XmlOutC& Attr(const char* name, std::integral auto value) { return Attr(name, std::to_string(value).c_str()); }

  XmlOutC& Attr(const char* name, double, int decimals);  // "NaN", "INF"; point as separator in every locale
  // 2024-01-02T08:00:00; no attribute for a time that is unset or impossible
  XmlOutC& Time(const char* name, double day);
  // numbers parted by a blank
  XmlOutC& Text(const StringC&);
  XmlOutC& Text(double, int decimals);

  bool IsGood() const { return m_out.good(); }

 private:
  void Begin();
  void EndTag();

  struct ElementS {
    std::string name;
    bool hasElements = false, hasText = false;
  };

  std::ostream& m_out;
  std::vector<ElementS> m_open;
  bool m_isBegun = false, m_isInTag = false;
};

// plain values; LxmlModelC and the job's XML hold one each
struct LxmlConfigModelC {
  int version = 2;                            // 0, 1, 2: LandXML 1.0, 1.1, 1.2
  int linearUnit = 0;                         // 0 metre, 1 international foot, 3 US survey foot, 6 US mile
  int angleUnit = 2, latLongUnit = 2;         // 0 gon, 1 degree.minute-second, 2 decimal degree, 3 radian
  int temperatureUnit = 0, pressureUnit = 0;  // Celsius, Fahrenheit, Kelvin; hPa, mbar, mmHg, mmHg, inHg
  bool heights = true;
  bool extension = true;  // the TesXML part follows, `Feature` and `Property` are left out
  bool codes = false;     // codes, annotations and line work as features
  bool images = false;    // names of a point's pictures in the TesXML part
  StringC stylesheet;
  int tesVersion = 2;       // 0 to 4: TesXML 1.6 to 2.0
  int attributeLimit = 15;  // a point's attributes longer than 16 are cut to this; 0: whole
  // the user's settings by their numbers; imperial lengths bring Fahrenheit and inHg
  void SetUnits(int distanceUnit, int angleUnit);
};

struct AlignmentS {
  StringC name;
  double start = 0, shift = 0;
  std::vector<double> partStarts;
  Ptr<GMP::Polyline3DC> line;
  std::vector<std::pair<int32_t, int32_t>> equations;  // ahead, back; 1/10000 m
};

// NaN: unknown
struct LevelSightS {
  int purpose = 0 /* 0 backsight, 1 foresight, 2 sideshot */;
  ODM::DbTechnicalPointRefC point;
  double time, reading, distance;
};

struct LevelSetupS {
  uint32_t id = 0;
  double time, horizon, heightDiff, distance, balance, lineBalance;
  std::vector<LevelSightS> sights;
};

struct LevelLineS {
  uint32_t id = 0;
  StringC name;
  double time, heightDiff, distance, balance;
  ODM::DbTechnicalPointRefC from, to;
  std::vector<LevelSetupS> setups;
};

class LxmlWriterC {
 public:
  LxmlWriterC(XmlOutC&, const LxmlConfigModelC&, ODM::DbDatabaseC&, const PointNamesC&);
  virtual ~LxmlWriterC();
  // every operation: true when it wrote; false for a null reference. Elements that hold others stay open until their
  // ...Close
  bool WriteTagHeader(double time);
  bool WriteTagFooter();
  bool WriteTagUnits();
  bool WriteTagApplication(const StringC& name, const SDI::VersionC&, double time);
  virtual bool WriteTagCoordinateSystem();
  bool WriteTagOrrinTransformation(const char* code, const ODM::DbTransformationRefC&);
  bool WriteTagOrrinProjection(const ODM::DbProjectionRefC&);
  virtual bool WriteTagOrrinEllipsoid(const ODM::DbEllipsoidRefC&);
  virtual bool WriteTagOrrinGeoidModel(const ODM::DbGeoidModelRefC&);
  virtual bool WriteTagOrrinGridShiftModel(const ODM::DbGridShiftModelRefC&);
  bool WriteTagCgPoints();
  bool WriteTagCgPointsClose();
  virtual bool WriteTagCgPoint(const ODM::DbTechnicalPointRefC&);
  virtual bool WriteTagSurvey(const StringC& job, unsigned& counter);
  bool WriteTagSurveyClose();
  bool WriteTagPlanFeatures();
  bool WriteTagPlanFeaturesClose();
  bool WriteTagParcels();
  bool WriteTagParcelsClose();
  bool WriteTagPlanFeature(const ODM::DbFeatureRefC&);
  bool WriteTagEquipmentTps(const ODM::DbTPSCalibrationRefC&);
  bool WriteTagCorrections();
  bool WriteTagEquipmentGps(const ODM::DbInstrumentRefC&);
  bool WriteTagEquipmentGpsUnknown(const StringC& id);
  bool WriteTagGPSSetup(const ODM::DbReferenceStationRefC&);
  virtual bool WriteTagRoverGPSSetup(const ODM::DbTechnicalPointRefC&);
  virtual bool WriteTagGPSPosition(const ODM::DbTechnicalPointRefC&);
  bool WriteTagGPSVector(const ODM::DbTechnicalPointRefC&);
  bool WriteTagStation(const ODM::DbTPSMeasurementRefC&);  // from which it was made
  virtual bool WriteTagRawObservation(const ODM::DbTPSMeasurementRefC&);
  // last: filled by who holds a road
  bool WriteTagAlignments(const StringC& name);
  bool WriteTagAlignment(const AlignmentS&);
  bool WriteTagAlignmentsClose();

 protected:
  enum UnitT { U_Number, U_Length, U_Area, U_Angle, U_LatLong, U_Temperature, U_Pressure, U_Scale };

  // false: not possible, the position is as it was
  bool Convert(SDI::PositionC&, void (CVT::ConverterC::*to)(SDI::PositionC&) const) const;
  double Convert(UnitT, double) const;
  static int DecimalsOf(UnitT);
  XmlOutC& Attr(const char* name, UnitT, double);         // in the file's unit
  XmlOutC& AttrIfKnown(const char* name, UnitT, double);  // none for a value that is not a number
  void WritePosition(const SDI::PositionC&);              // text: north, east, height in the local grid
  // of a benchmark with the plan that was measured
  SDI::PositionC GetPlace(const ODM::DbTechnicalPointRefC&) const;
  // with name, reference and position
  void WritePoint(const char* element, const ODM::DbTechnicalPointRefC&, double time = 0);
  // these three write nothing when the extension follows
  void OpenFeature(const char* code, const StringC& name = {});
  void Property(const char* label, const StringC&);
  void Property(const char* label, double, int decimals = 6);
  void Property(const StringC& label, const StringC&);
  void Property(const ParamT&);
  void CloseFeature();
  ODM::DbTransformationSetRefC GetCoordinateSystem() const;  // null without one that counts
  // annotation1 to annotation4, lineWorkFlag, as far as there
  static std::vector<std::pair<std::string, StringC>> ReadNotes(const ODM::DbTechnicalPointRefC&);
  ODM::DbApplicationRefC FindSetupApplication(const ODM::DbTPSInstrumentSetupRefC&) const;
  XmlOutC& m_out;
  const LxmlConfigModelC& m_config;
  ODM::DbDatabaseC& m_job;
  const PointNamesC& m_names;
  CVT::ConverterC m_converter;  // of the job's coordinate system, whatever job is active

 private:
  bool HasFeatures() const;  // of points, lines and areas
  void WriteFeatures(const ODM::DbTechnicalPointRefC&);
  void WriteCode(const CodeT&, const StringC& name, const SDI::DisplayAttributesC* display, bool isArea);
  void WriteCurve(const GMP::CurveC&);
  void WriteSegment(const GMP::SegmentC&, const double* chainage);
  void WriteVertex(const char* element, const GMP::VertexC&, bool withReference = true);
  void WriteProfile(const GMP::Polyline2DC&, double offset);
  void WriteEquations(const AlignmentS&);
};

// the same operations in the other dialect, and some for what LandXML has no place for
class TesLxmlWriterC : public LxmlWriterC {
 public:
  using LxmlWriterC::LxmlWriterC;
  bool WriteTagTesRoot();
  bool WriteTagTesRootClose();
  bool WriteTagLevelSetups(const LevelLineS&);
  // a setup has the measurements of the calibration given last
  bool WriteTagTPSCorrections(const ODM::DbTPSCalibrationRefC&);
  bool WriteTagInstrumentSetup(const ODM::DbTPSInstrumentSetupRefC&);
  bool WriteTagTPSSetupResult(const ODM::DbApplicationRefC&);
  bool WriteTagAppRecord(const ODM::DbApplicationRefC&);    // with all that hangs on its point results
  bool WriteTagAppRecord(const ODM::DbGenericResultRefC&);  // one that stands alone
  // codes and looks; the geometry stands in the LandXML part
  bool WriteTagPlanFeature(const ODM::DbFeatureRefC&);
  bool WriteTagParcel(const ODM::DbFeatureRefC&);

  bool WriteTagCoordinateSystem() override;
  bool WriteTagOrrinEllipsoid(const ODM::DbEllipsoidRefC&) override;
  bool WriteTagOrrinGeoidModel(const ODM::DbGeoidModelRefC&) override;
  bool WriteTagOrrinGridShiftModel(const ODM::DbGridShiftModelRefC&) override;
  bool WriteTagCgPoint(const ODM::DbTechnicalPointRefC&) override;
  bool WriteTagSurvey(const StringC& job, unsigned& counter) override;
  bool WriteTagRoverGPSSetup(const ODM::DbTechnicalPointRefC&) override;
  bool WriteTagGPSPosition(const ODM::DbTechnicalPointRefC&) override;
  bool WriteTagRawObservation(const ODM::DbTPSMeasurementRefC&) override;

 private:
  void WriteCoordinates(const SDI::PositionC&);
  void WriteGeodeticOrGrid(const char* element, const SDI::PositionC&);
  void WriteAttributes(const CodeT&, bool cut);
  void WriteFields(const ODM::DbGenericResultC*);
  void OpenAppRecord(const StringC& name, int kind, const ODM::DbApplicationRefC&,
                     const ODM::DbTechnicalPointRefC& = {});
  void WriteTransformation(const ODM::DbTransformationRefC&);
  void WriteParam(const ParamT&);  // an attribute
  bool WriteFeature(const char* element, const char* codeElement, const ODM::DbFeatureRefC&);
  // results of the application that has set up a station
  void WriteKnownBacksight(const ODM::DbApplicationRefC&);
  void WriteHeightTransfer(const ODM::DbApplicationRefC&);
  void WriteResection(const ODM::DbApplicationRefC&);
  void WriteScale(const ODM::DbApplicationRefC&);
  void WriteBacksights(const ODM::DbApplicationRefC&);
  void WriteOrientation(const ODM::DbApplicationRefC&);
  void WriteHeightResults(const ODM::DbApplicationRefC&);
  uint32_t m_calibration = 0;
};
}
