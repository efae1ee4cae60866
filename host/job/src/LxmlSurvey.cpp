#include "LxmlParts.h"
#include "geometry/Cvt.h"
#include "job/Filters.h"
#include "job/SightedPoint.h"

// Instruments, setups and observations of a LandXML document
namespace QVB {
using namespace ODM;

namespace {
constexpr const char* MAKER = "Orrin";
std::string Id(const char* prefix, uint32_t number) { return prefix + std::to_string(number); }

std::string SetupId(const DbTPSMeasurementC& measurement) {
  return Id("TPSSetupID_", NumberOf(measurement.GetInstrumentSetup())) +
         Id("_", NumberOf(measurement.GetCalibration()));
}
}

bool LxmlWriterC::WriteTagSurvey(const StringC& job, unsigned& counter) {
  m_out.Open("Survey").Open("SurveyHeader").Attr("name", job + StringC("_" + std::to_string(counter++))).Close();
  return true;
}
bool LxmlWriterC::WriteTagSurveyClose() { return m_out.Close(), true; }

bool LxmlWriterC::WriteTagEquipmentTps(const DbTPSCalibrationRefC& calibration) {
  const DbInstrumentRefC instrument = calibration.IsValid() ? calibration->GetInstrument() : DbInstrumentRefC();
  if (instrument.IsNull()) return false;
  m_out.Open("Equipment")
      .Open("InstrumentDetails")
      .Attr("id", Id("TPS_", calibration.GetUniqueId()).c_str())
      .Attr("manufacturer", MAKER);
  m_out.Attr("model", instrument->GetData().GetName()).Attr("serialNumber", instrument->GetData().GetSerialNumber());
  Attr("horizCollimation", U_Angle, calibration->GetData().GetHzCollimation());
  Attr("vertCollimation", U_Angle, calibration->GetData().GetVerticalIndex());
  WriteTagCorrections();
  m_out.Close().Close();
  return true;
}

bool LxmlWriterC::WriteTagCorrections() {
  m_out.Open("Corrections");
  for (const auto& record : DbTPSCorrectionExtentC(m_job).Select()) {
    const SDI::TPSCorrectionDataC& data = record->GetData();
    OpenFeature("TPSCorrection");
    Property("oID", record.GetUniqueId(), 0);
    Property("referenceRadius", Convert(U_Length, data.GetReferenceRadius()));
    Property("offsetCentralMeridian", Convert(U_Length, data.GetMeridianOffset()));
    Property("scaleFactorCentralMeridian", data.GetMeridianScale());
    Property("dryTemperature", Convert(U_Temperature, data.GetDryTemperature()));
    Property("wetTemperature", Convert(U_Temperature, data.GetWetTemperature()));
    Property("pressure", Convert(U_Pressure, data.GetPressure()));
    Property("refractionCoefficient", data.GetRefractionCoefficient());
    Property("atmosphericPPM", data.GetPpmAtmospheric());
    Property("projectionPPM", data.GetPpmProjection());
    Property("heightReductionPPM", data.GetPpmHeight());
    Property("individualPPM", data.GetPpmIndividual());
    CloseFeature();
  }
  m_out.Close();
  return true;
}

bool LxmlWriterC::WriteTagEquipmentGps(const DbInstrumentRefC& instrument) {
  if (!instrument.IsValid()) return false;
  m_out.Open("Equipment")
      .Open("GPSReceiverDetails")
      .Attr("id", Id("GPS_", instrument.GetUniqueId()).c_str())
      .Attr("manufacturer", MAKER);
  m_out.Attr("model", instrument->GetData().GetName())
      .Attr("serialNumber", instrument->GetData().GetSerialNumber())
      .Close()
      .Close();
  return true;
}
bool LxmlWriterC::WriteTagEquipmentGpsUnknown(const StringC& id) {
  m_out.Open("Equipment").Open("GPSReceiverDetails").Attr("id", id).Attr("manufacturer", MAKER).Close().Close();
  return true;
}

// ---------------------------------------------------------------- GNSS

bool LxmlWriterC::WriteTagGPSSetup(const DbReferenceStationRefC& station) {
  if (!station.IsValid()) return false;
  const DbTechnicalPointRefC point = station->GetStationPoint();
  m_out.Open("GPSSetup").Attr("id", Id("RefStationId-", station.GetUniqueId()).c_str());
  Attr("antennaHeight", U_Length, station->GetAntennaHeight())
      .Attr("stationName", point.IsNull() ? StringC() : point->GetPointId());
  LxmlWriterC::WriteTagGPSPosition(point);
  m_out.Close();
  return true;
}

bool LxmlWriterC::WriteTagRoverGPSSetup(const DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return false;
  SDI::GPSMeasDataC data;
  double antennaHeight = 0;
  if (point->GetGpsMeasData(data)) data.GetAntennaHeight(antennaHeight);
  m_out.Open("GPSSetup").Attr("id", Id("GPSSetupID_", point.GetUniqueId()).c_str());
  Attr("antennaHeight", U_Length, antennaHeight).Attr("stationName", point->GetPointId());
  WriteTagGPSPosition(point);
  m_out.Close();
  return true;
}

bool LxmlWriterC::WriteTagGPSPosition(const DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return false;
  const SDI::PositionC& position = point->GetPosition();
  m_out.Open("GPSPosition").Attr("pntRef", m_names.Get(point));
  if (SDI::PositionC wgs = position; Convert(wgs, &CVT::ConverterC::ToWgs84Geodetic)) {
    Attr("wgsLatitude", U_LatLong, wgs.GetOrd1());
    Attr("wgsLongitude", U_LatLong, wgs.GetOrd2());
    if (wgs.GetOrd3() > SDI::NO_HEIGHT) Attr("wgsHeight", U_Length, wgs.GetOrd3());
  }
  WritePoint("TargetPoint", point);
  if (point->GetCoordinateClass() == SDI::PositionC::CC_Measured) {
    constexpr const char* names[] = {"covarianceXX", "covarianceXY", "covarianceXZ",
                                     "covarianceYY", "covarianceYZ", "covarianceZZ"};
    const SDI::QualityC& quality = position.GetQuality();
    m_out.Open("GPSQCInfoLevel2");
    for (size_t i = 0; i < 6; ++i) m_out.Attr(names[i], quality.GetCovariance()[i], 10);
    if (double rms; quality.GetCQ(3, rms)) Attr("RMS", U_Length, rms);
    m_out.Close();
    SDI::GPSMeasDataC data;
    if (point->GetGpsMeasData(data)) {
      if (SDI::GPSMeasDataC::DopsT dops; data.GetDOPs(dops)) {
        OpenFeature("GPSQuality");
        Property("HDOP", dops.hdop, 1), Property("GDOP", dops.gdop, 1), Property("PDOP", dops.pdop, 1);
        Property("VDOP", dops.vdop, 1), Property("TDOP", dops.tdop, 1);
        CloseFeature();
      }
      OpenFeature("satelliteInfo");
      ForSatellites(data, [this](const char* name, int count) { Property(name, count, 0); });
      CloseFeature();
    }
  }
  m_out.Close();
  return true;
}

bool LxmlWriterC::WriteTagGPSVector(const DbTechnicalPointRefC& point) {
  SDI::GPSMeasDataC data;
  uint16_t id;
  uint32_t record;
  if (!point.IsValid() || !point->GetGpsMeasData(data) || !data.GetReference(0, id, record)) return false;
  const DbReferenceStationRefC station = m_job.Get<DbReferenceStationC>(record);
  const DbTechnicalPointRefC from = station.IsNull() ? DbTechnicalPointRefC() : station->GetStationPoint();
  if (from.IsNull()) return false;
  SDI::PositionC a = from->GetPosition(), b = point->GetPosition();
  if (!Convert(a, &CVT::ConverterC::ToWgs84Cartesian) || !Convert(b, &CVT::ConverterC::ToWgs84Cartesian)) return false;
  m_out.Open("GPSVector")
      .Attr("setupID_A", Id("RefStationId-", record).c_str())
      .Attr("setupID_B", Id("GPSSetupID_", point.GetUniqueId()).c_str());
  Attr("dX", U_Length, b.GetOrd1() - a.GetOrd1());
  Attr("dY", U_Length, b.GetOrd2() - a.GetOrd2());
  Attr("dZ", U_Length, b.GetOrd3() - a.GetOrd3());
  WritePoint("TargetPoint", point);
  m_out.Close();
  return true;
}

// ---------------------------------------------------------------- total station

DbApplicationRefC LxmlWriterC::FindSetupApplication(const DbTPSInstrumentSetupRefC& setup) const {
  DbApplicationTypeFilterC types({10071, 10072, 10073, 10074, 10075, 10076, 10077, 10078});
  const DbApplicationFilterListC filters{&types};
  for (const auto& record : DbApplicationExtentC(m_job).Select(&filters))
    if (record->GetInstrumentSetup() == setup) return record;
  return DbApplicationRefC();
}

namespace {
// The known point that a station was set up from; a resection has several.
DbTechnicalPointRefC FindBacksight(const DbTPSMeasurementC& sight) {
  if (const auto known = GetKnownPoint(sight); known.IsValid()) return known;
  const DbTechnicalPointRefC measured = sight.GetResultTechPoint();
  const DbTPSInstrumentSetupRefC setup = sight.GetInstrumentSetup();
  if (setup.IsNull() || setup->GetBacksightPoint().IsNull()) return {};
  return measured.IsNull() ? setup->GetBacksightPoint() : measured;
}

const char* GetPurpose(uint32_t application) {  // of what that one measures
  switch (application) {
    case 10071:
    case 10072:
    case 10075:
      return "backsight";
    case 10073:
    case 10074:
    case 10078:
      return "resection";
    case 10076:
    case 10077:
    case 10080:
      return "unknown";
    default:
      return "normal";
  }
}
}

bool LxmlWriterC::WriteTagStation(const DbTPSMeasurementRefC& measurement) {
  const DbTPSInstrumentSetupRefC setup = measurement->GetInstrumentSetup();
  if (setup.IsNull()) return false;
  const SDI::TPSSetupDataC& data = setup->GetSetupData();
  const DbTechnicalPointRefC point = setup->GetStationPoint();
  m_out.Open("InstrumentSetup")
      .Attr("id", SetupId(*measurement).c_str())
      .Attr("stationName", point.IsNull() ? data.GetStationId() : point->GetPointId());
  Attr("instrumentHeight", U_Length, data.GetInstrumentHeight());
  if (!point.IsNull()) WritePoint("InstrumentPoint", point);
  m_out.Close();
  return true;
}

bool LxmlWriterC::WriteTagRawObservation(const DbTPSMeasurementRefC& measurement) {
  if (!measurement.IsValid()) return false;
  const SDI::TPSMeasDataC& data = measurement->GetMeasData();
  const DbTPSInstrumentSetupRefC setup = measurement->GetInstrumentSetup();
  DbApplicationRefC application = measurement->GetApplication();
  uint32_t type = application.IsNull() ? 0 : application->GetApplType();
  if (type == 10080 && !setup.IsNull() &&
      setup->GetBacksightPoint() == measurement->GetResultTechPoint()) {  // a check of that setup
    if (const DbApplicationRefC made = FindSetupApplication(setup); !made.IsNull()) type = made->GetApplType();
  }
  using SetupT = SDI::TPSSetupDataC;
  const int method = setup.IsNull() ? 0 : int(setup->GetSetupData().GetSetupMethod());
  const bool isResection = type == 10071 && (method == SetupT::SM_Resection || method == SetupT::SM_ResectionHelmert);
  const std::string setupId = SetupId(*measurement), purpose = isResection ? "resection" : GetPurpose(type);
  if (purpose == "backsight" || purpose == "resection") {
    m_out.Open("Backsight");
    Attr("azimuth", U_Angle, data.GetHzAngle());
    Attr("targetHeight", U_Length, data.GetReflectorHeight());
    Attr("circle", U_Angle, data.GetHzAngle()).Attr("setupID", setupId.c_str());
    if (const auto point = FindBacksight(*measurement); point.IsValid()) WritePoint("BacksightPoint", point);
    m_out.Close();
  }
  m_out.Open("RawObservation").Attr("setupID", setupId.c_str()).Attr("purpose", purpose.c_str());
  Attr("targetHeight", U_Length, data.GetReflectorHeight());
  Attr("horizAngle", U_Angle, data.GetHzAngle());
  Attr("zenithAngle", U_Angle, data.GetVAngle());
  if (data.IsHorizontalDistValid()) Attr("horizDistance", U_Length, data.GetHorizontalDist());
  const DbTPSCorrectionRefC correction = measurement->GetCorrection();
  const double ppm =
      correction.IsNull() ? 0 : correction->GetData().GetPpmAtmospheric();  // the raw distance is without it
  if (data.IsSlopeDistValid()) Attr("slopeDistance", U_Length, data.GetSlopeDist() / (1 + ppm * 1e-6));
  m_out.Attr("directFace", data.GetFaceKind() == SDI::TPSMeasDataC::FK_Face2 ? "false" : "true")
      .Time("timeStamp", data.GetTime());
  if (const DbTechnicalPointRefC point = measurement->GetResultTechPoint(); !point.IsNull())
    WritePoint("TargetPoint", point);
  if (data.GetValidFlags() & SDI::TPSMeasDataC::V_Offsets) {
    m_out.Open("OffsetVals");
    Attr("offsetInOut", U_Length, data.GetOffsetLength());
    Attr("offsetLeftRight", U_Length, data.GetOffsetRight());
    Attr("offsetUpDown", U_Length, data.GetOffsetUp()).Close();
  }
  constexpr const char* edm[] = {"unknown", "none", "reflector", "reflectorLess", "longRange"};
  OpenFeature("observationInfo");
  if (!correction.IsNull()) Property("TPSCorrectionRef", correction.GetUniqueId(), 0);
  Property("EDMType", StringC(Word(edm, data.GetEDMKind(), "none")));
  Property("reflectorName", data.GetReflectorName());
  Property("reflectorConstant", Convert(U_Length, data.GetReflectorConstant()));
  CloseFeature();
  m_out.Close();
  return true;
}
}
