#include "report/WPX_QvbToXml.h"

#include "brannlib/math/GMPEx_Point.h"
#include "brannlib/run/GUIEx_Util.h"
#include "geometry/Mat.h"
#include "gui/Config.h"
#include "job/Filters.h"
#include "job/SightedPoint.h"
#include "records/Version.h"

namespace WPX {
namespace {
constexpr int ANGLE_DECIMALS = 11;
using V = ODM::DbVariantC;

StringC FormatVersion(uint32_t number) {
  return SDI::VersionC(int(number >> 24), int(number >> 16 & 0xff), int(number & 0xffff)).GetText(0);
}

StringC FormatReal(const V& value) {
  const double real = value.GetReal();
  const double limit =
      value.GetValueType() == V::VT_Float ? std::numeric_limits<float>::max() : std::numeric_limits<double>::max();
  if (!(std::abs(real) < limit)) return {};  // how a missing value is kept
  if (value.GetValueType() == V::VT_Float) return StringC::Formatted(L"%f", real);
  switch (value.GetUnit()) {
    case 3:
    case V::U_Time:
      return GUIEx::TimeToIsoString(real);
    case 5:
    case 8:
    case 11:
    case 12:
      return StringC::Formatted(L"%.2f", real);
    case V::U_Angle:
    case 10:
      return StringC::Formatted(L"%.11f", real);
    default:
      return StringC::Formatted(L"%f", real);
  }
}

StringC FormatFieldValue(const V& value) {
  switch (value.GetValueType()) {
    case V::VT_Char:
      return StringC::Formatted(L"%c", int(value.GetLong()));
    case V::VT_UChar:
    case V::VT_Short:
    case V::VT_UShort:
    case V::VT_Long:
      return StringC::Formatted(L"%d", value.GetLong());
    case V::VT_ULong:
      return StringC::Formatted(L"%u", value.GetULong());
    case V::VT_Float:
    case V::VT_Real:
      return FormatReal(value);
    case V::VT_WString:
      return value.GetString();
    case V::VT_ASCIIString:
      return StringC(value.GetASCIIString());
    case V::VT_Boolean:
      return value.GetBoolean() ? L"true" : L"false";
    case V::VT_TechPointRef: {
      const auto point = value.GetTechPointRef();
      return point.IsValid() ? StringC::Formatted(L"%u", point.GetUniqueId()) : StringC();
    }
    default:
      return {};
  }
}

// The job has directions that are oriented; the orientation stands with the setup.
double GetCircleReading(const ODM::DbTPSMeasurementC& measurement) {
  const auto setup = measurement.GetInstrumentSetup();
  double reading = measurement.GetMeasData().GetHzAngle();
  if (setup.IsValid()) reading -= setup->GetSetupData().GetHzOrientationCorr();
  MAT::AdjustAngle(reading);
  return reading;
}

template <class F>
void ForEachField(const ODM::DbGenericResultC* record, F take) {
  std::string name;
  V value;
  if (record)
    for (bool more = record->First(name, value); more; more = record->Next(name, value)) take(name, value);
}
}

QvbToXml::QvbToXml(ODM::DbDatabaseC& job, IO::XmlStreamWriterC& xml, bool withMeasurements)
    : m_job(job), m_xml(xml), m_withMeasurements(withMeasurements) {
  for (const auto& record : ODM::DbPointResultExtentC(job).Select())
    if (const auto point = record->GetTechnicalPoint(); point.IsValid())
      m_resultsOfPoint[point.GetUniqueId()].push_back(record.GetUniqueId());
}

// ---- What is used

void QvbToXml::UsePoint(uint32_t id) {
  const auto point = m_job.Get<ODM::DbTechnicalPointC>(id);
  if (!point.IsValid() || !m_points.insert(id).second) return;
  m_pending.push_back(id);
  if (m_pending.size() > 1) return;  // a caller further up goes on with it: the chain of stations may be long
  for (size_t i = 0; i < m_pending.size(); ++i) UseAllOf(m_pending[i]);
  m_pending.clear();
}

void QvbToXml::UseAllOf(uint32_t id) {
  const auto point = m_job.Get<ODM::DbTechnicalPointC>(id);
  UseApplication(point->GetApplication());
  if (const auto results = m_resultsOfPoint.find(id); results != m_resultsOfPoint.end())
    for (const uint32_t result : results->second) UsePointResult(m_job.Get<ODM::DbPointResultC>(result));
  if (!m_withMeasurements) return;
  for (const auto& sight : ODM::GetSights(point)) UseMeasurement(sight);
}

void QvbToXml::UsePointResult(const ODM::DbPointResultRefC& result) {
  if (!result.IsValid() || !m_pointResults.insert(result.GetUniqueId()).second) return;
  if (const auto point = result->GetTechnicalPoint(); point.IsValid()) UsePoint(point.GetUniqueId());
  UseApplication(result->GetApplication());
  UseFields(result->GetGenericResult());
}

void QvbToXml::UseApplication(const ODM::DbApplicationRefC& application) {
  if (!application.IsValid() || !m_applications.insert(application.GetUniqueId()).second) return;
  UseSetup(application->GetInstrumentSetup());
  UseFields(application->GetSettings());
  UseFields(application->GetResults());
}

void QvbToXml::UseSetup(const ODM::DbTPSInstrumentSetupRefC& setup) {
  if (!setup.IsValid() || !m_setups.insert(setup.GetUniqueId()).second) return;
  if (const auto station = setup->GetStationPoint(); station.IsValid()) UsePoint(station.GetUniqueId());
}

void QvbToXml::UseMeasurement(const ODM::DbTPSMeasurementRefC& measurement) {
  if (!measurement.IsValid() || !m_measurements.insert(measurement.GetUniqueId()).second) return;
  UseSetup(measurement->GetInstrumentSetup());
  UseApplication(measurement->GetApplication());
  if (const auto correction = measurement->GetCorrection(); correction.IsValid())
    m_corrections.insert(correction.GetUniqueId());
}

void QvbToXml::UseFields(const ODM::DbGenericResultC* record) {
  ForEachField(record, [this](const std::string&, const V& value) {
    if (value.GetValueType() == V::VT_TechPointRef && value.GetTechPointRef().IsValid())
      UsePoint(value.GetTechPointRef().GetUniqueId());
  });
}

// ---- Sections

template <class T, class WriteT>
void QvbToXml::WriteRecords(const char* section, const char* element, const IdsT& ids, WriteT write) {
  m_xml.StartElement(section);
  for (const uint32_t id : ids) {
    const auto record = m_job.Get<T>(id);
    if (!record.IsValid()) continue;
    m_xml.StartElement(element).WriteAttribute("id", id);
    write(*record);
    m_xml.EndElement();
  }
}

template <class T, class WriteT>
void QvbToXml::WriteAll(const char* section, const char* element, WriteT write) {
  IdsT ids;
  for (const auto& record : ODM::ExtentC<T>(m_job).Select()) ids.insert(record.GetUniqueId());
  WriteRecords<T>(section, element, ids, write);
}

void QvbToXml::WriteJobInfo() {
  ODM::DbJobC& job = *m_job.GetJob();
  StringC comment = job.GetComment();
  comment.Replace(L"\n", L"/");
  m_xml.StartElement("Job").WriteAttribute("name", job.GetName());
  for (const auto& [name, text] : {std::pair("creator", job.GetCreator()),
                                   {"comment", comment},
                                   {"client", job.GetClient()},
                                   {"fieldParty", job.GetFieldParty()},
                                   {"street", job.GetStreet()},
                                   {"mapRef", job.GetMapRef()}})
    if (!text.IsEmpty()) m_xml.WriteAttribute(name, text);
  m_xml.WriteAttribute("created", GUIEx::TimeToIsoString(job.GetCreated()));
  m_xml.WriteAttribute("modified", GUIEx::TimeToIsoString(job.GetModified()));
  m_xml.WriteAttribute("size", m_job.GetSize());
  int leapSeconds = 0;
  double timeZone = 0;
  if (job.GetLeapSeconds(leapSeconds)) m_xml.WriteAttribute("leapSec", leapSeconds);
  if (job.GetTimeZone(timeZone)) m_xml.WriteAttribute("timeZone", timeZone, 2);
}

void QvbToXml::WriteUnitConfig() {
  static const std::map<int, const char*> distances{{0, "meter"},  {1, "intFoot"}, {3, "usFoot"},   {5, "kilometer"},
                                                    {6, "usMile"}, {19, "usInch"}, {20, "intInch"}, {21, "milimmeter"}};
  static const std::set<int> usFractions{4, 12, 13, 14, 15, 16, 18};
  static constexpr std::array angles{"gon", "degreeMinSec", "degreeDecimal", "mil", "mil6000"};
  static constexpr std::array dates{"DD.MM.YY", "MM/DD/YY", "YY/MM/DD"};
  static constexpr std::array times{"HH:mm:ss", "hh:mm:ss a"};
  const GUI::ConfigC& units = *GUI::ConfigC::Instance();
  const auto known = distances.find(units.GetDistanceUnit());
  const bool isFraction = known == distances.end();
  m_xml.StartElement("Units");
  m_xml.WriteAttribute("dist", !isFraction                                     ? known->second
                               : usFractions.contains(units.GetDistanceUnit()) ? "usFoot"
                                                                               : "intFoot");
  m_xml.WriteAttribute("distDecimalPlaces", units.GetDecimalPlacesDistance());
  if (isFraction && units.GetInchFraction() > 0) m_xml.WriteAttribute("distFootInchFraction", units.GetInchFraction());
  m_xml.WriteAttribute("flipEasting", units.GetFlipEasting());
  m_xml.WriteAttribute("flipNorthing", units.GetFlipNorthing());
  m_xml.WriteAttribute("angle", angles.at(size_t(units.GetAngleUnit())));
  m_xml.WriteAttribute("angleDecimalPlaces", units.GetDecimalPlacesAngle());
  m_xml.WriteAttribute("dateFormat", dates.at(size_t(units.GetDateFormat())));
  m_xml.WriteAttribute("timeFormat", times.at(size_t(units.GetTimeFormat())));
}

void QvbToXml::WriteApplicationsUsed() {
  WriteRecords<ODM::DbApplicationC>("Apps", "App", m_applications, [this](ODM::DbApplicationC& app) {
    if (const auto instrument = app.GetInstrument(); instrument.IsValid())
      m_xml.WriteAttribute("instId", instrument.GetUniqueId());
    if (const auto setup = app.GetInstrumentSetup(); setup.IsValid())
      m_xml.WriteAttribute("setupId", setup.GetUniqueId());
    m_xml.WriteAttribute("appType", app.GetApplType());
    m_xml.WriteAttribute("name", app.GetName());
    m_xml.WriteAttribute("created", GUIEx::TimeToIsoString(app.GetTime()));
    m_xml.WriteAttribute("modified", GUIEx::TimeToIsoString(app.GetModificationTime()));
    m_xml.WriteAttribute("version", FormatVersion(app.GetVersion()));
    WriteGenericRecord(app.GetSettings(), "Settings");
    WriteGenericRecord(app.GetResults(), "Results");
  });
}

void QvbToXml::WriteTechnicalPointsUsed() {
  WriteRecords<ODM::DbTechnicalPointC>("Pnts", "Pt", m_points, [this](ODM::DbTechnicalPointC& point) {
    m_xml.WriteAttribute("timeStamp", GUIEx::TimeToIsoString(point.GetTime()));
    if (const auto app = point.GetApplication(); app.IsValid()) m_xml.WriteAttribute("appId", app.GetUniqueId());
    m_xml.WriteAttribute("name", point.GetPointId());
    const SDI::PositionC& position = point.GetPosition();
    if (position.GetNumOfDimensions() != 3) return;
    const GMPEx::Point place(position);
    m_xml.WriteAttribute("e", place.x).WriteAttribute("n", place.y).WriteAttribute("h", place.z);
    double sigma = 0;  // the northing is the first coordinate
    for (const auto& [name, component] : {std::pair("cqE", 2), {"cqN", 1}, {"cqH", 3}})
      if (position.GetQuality().GetSigma(component, sigma)) m_xml.WriteAttribute(name, sigma);
  });
}

void QvbToXml::WriteInstrumentSetupsUsed() {
  WriteRecords<ODM::DbTPSInstrumentSetupC>("Setups", "Setup", m_setups, [this](ODM::DbTPSInstrumentSetupC& setup) {
    const SDI::TPSSetupDataC& data = setup.GetSetupData();
    if (const auto station = setup.GetStationPoint(); station.IsValid())
      m_xml.WriteAttribute("ptId", station.GetUniqueId());
    m_xml.WriteAttribute("timeStamp", GUIEx::TimeToIsoString(setup.GetTime()));
    if (const auto instrument = setup.GetInstrument(); instrument.IsValid())
      m_xml.WriteAttribute("instId", instrument.GetUniqueId());
    m_xml.WriteAttribute("instrHt", data.GetInstrumentHeight(), 3);
    m_xml.WriteAttribute("hzOrientationCorr", data.GetHzOrientationCorr(), ANGLE_DECIMALS);
    m_xml.WriteAttribute("stdDevOrientationCorr", data.GetStdDevOrientationCorr(), ANGLE_DECIMALS);
    m_xml.WriteAttribute("deltaAngleRightCorr", data.GetDeltaAngleRightCorr(), ANGLE_DECIMALS);
    m_xml.WriteAttribute("deltaAzCorr", data.GetDeltaAzimuthCorr(), ANGLE_DECIMALS);
    float accuracy = 0;
    if (data.GetCenteringPosAcc(accuracy)) m_xml.WriteAttribute("centeringPosAcc", accuracy);
    if (data.GetCenteringHgtAcc(accuracy)) m_xml.WriteAttribute("centeringHtAcc", accuracy);
  });
}

void QvbToXml::WritePointResultsUsed() {
  WriteRecords<ODM::DbPointResultC>("PntsRes", "PtRes", m_pointResults, [this](ODM::DbPointResultC& result) {
    if (const auto app = result.GetApplication(); app.IsValid()) m_xml.WriteAttribute("appId", app.GetUniqueId());
    if (const auto point = result.GetTechnicalPoint(); point.IsValid())
      m_xml.WriteAttribute("ptId", point.GetUniqueId());
    m_xml.WriteAttribute("timeStamp", GUIEx::TimeToIsoString(result.GetTime()));
    m_xml.WriteAttribute("role", result.GetRoleName()).WriteAttribute("sec", result.GetSection());
    ODM::DbGenericResultIteratorC it;
    result.GetGenericResults().Select(it);
    if (it.First()) WriteGenericRecord(&*it.GetCurrent(), "Results");
  });
}

void QvbToXml::WriteTpsMeasurementsUsed() {
  WriteRecords<ODM::DbTPSMeasurementC>("Obs", "Ob", m_measurements, [this](ODM::DbTPSMeasurementC& measurement) {
    const auto refer = [&](const char* name, const auto& record) {
      if (record.IsValid()) m_xml.WriteAttribute(name, record.GetUniqueId());
    };
    const SDI::TPSMeasDataC& data = measurement.GetMeasData();
    m_xml.WriteAttribute("timeStamp", GUIEx::TimeToIsoString(measurement.GetTime()));
    refer("setupId", measurement.GetInstrumentSetup());
    refer("appId", measurement.GetApplication());
    refer("ptId", measurement.GetResultTechPoint());
    refer("corId", measurement.GetCorrection());
    refer("calId", measurement.GetCalibration());
    m_xml.WriteAttribute("hz", GetCircleReading(measurement), ANGLE_DECIMALS)
        .WriteAttribute("vt", data.GetVAngle(), ANGLE_DECIMALS);
    m_xml.WriteAttribute("reflHt", data.GetReflectorHeight(), 3);
    if (data.GetValidFlags() & SDI::TPSMeasDataC::V_SlopeDist) m_xml.WriteAttribute("sd", data.GetSlopeDist());
    m_xml.WriteAttribute("inclLength", data.GetInclinationLength());
    m_xml.WriteAttribute("inclCross", data.GetInclinationCross());
  });
}

void QvbToXml::WriteTpsCorrectionsUsed() {
  const auto write = [this](ODM::DbTPSCorrectionC& correction) {
    const SDI::TPSCorrectionDataC& data = correction.GetData();
    m_xml.WriteAttribute("timeStamp", GUIEx::TimeToIsoString(correction.GetTime()));
    m_xml.WriteAttribute("referenceRadius", data.GetReferenceRadius());
    m_xml.WriteAttribute("offsetCM", data.GetMeridianOffset());
    m_xml.WriteAttribute("scaleFactorCM", data.GetMeridianScale());
    m_xml.WriteAttribute("dryTemp", data.GetDryTemperature(), 2);
    m_xml.WriteAttribute("wetTemp", data.GetWetTemperature(), 2);
    m_xml.WriteAttribute("pressure", data.GetPressure(), 2);
    m_xml.WriteAttribute("refractionCoeff", data.GetRefractionCoefficient(), 2);
    m_xml.WriteAttribute("prjPPM", data.GetPpmProjection());
    m_xml.WriteAttribute("htReductionPPM", data.GetPpmHeight());
    m_xml.WriteAttribute("projectionPPM", data.GetPpmProjection());
    m_xml.WriteAttribute("atmosphericPPM", data.GetPpmAtmospheric());
    m_xml.WriteAttribute("individualPPM", data.GetPpmIndividual());
  };
  WriteRecords<ODM::DbTPSCorrectionC>("Corrections", "TpsCorrection", m_corrections, write);
}

void QvbToXml::WriteInstrumentsInfo() {
  WriteAll<ODM::DbInstrumentC>("Instruments", "Instrument", [this](ODM::DbInstrumentC& instrument) {
    const SDI::InstrumentInfoC& data = instrument.GetData();
    m_xml.WriteAttribute("name", data.GetName()).WriteAttribute("serial", data.GetSerialNumber());
    m_xml.WriteAttribute("family", data.GetFamily()).WriteAttribute("type", data.GetType());
  });
}

void QvbToXml::WriteTpsCalibrations() {
  WriteAll<ODM::DbTPSCalibrationC>("Calibrations", "Calibration", [this](ODM::DbTPSCalibrationC& calibration) {
    const SDI::TPSCalibrationDataC& data = calibration.GetData();
    m_xml.WriteAttribute("timeStamp", GUIEx::TimeToIsoString(calibration.GetTime()));
    for (const auto& [name, value] : {std::pair("compLongIndexError", data.GetCompensatorLength()),
                                      {"compTransIndexError", data.GetCompensatorCross()},
                                      {"verticalIndexError", data.GetVerticalIndex()},
                                      {"hzCollimationError", data.GetHzCollimation()},
                                      {"tiltingAxisError", data.GetTiltingAxis()},
                                      {"atrHzError", data.GetAtrHz()},
                                      {"atrVtError", data.GetAtrV()},
                                      {"oacHz", data.GetCameraHz()},
                                      {"oacVt", data.GetCameraV()}})
      m_xml.WriteAttribute(name, value, ANGLE_DECIMALS);
  });
}

void QvbToXml::WriteGenericRecord(const ODM::DbGenericResultC* record, const char* element) {
  std::string first;
  V value;
  if (!record || !record->First(first, value)) return;
  m_xml.StartElement(element);
  if (!record->GetTypeName().empty()) m_xml.WriteAttribute("qvbType", record->GetTypeName());
  ForEachField(record, [this](const std::string& name, const V& field) {
    const StringC text = FormatFieldValue(field);
    if (!text.IsEmpty()) m_xml.StartElement("V").WriteAttribute("n", name).WriteAttribute("v", text).EndElement();
  });
  m_xml.EndElement();
}
}
