#include "LxmlParts.h"
#include "base/Xml.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/Filters.h"
#include "job/Media.h"
#include "job/SightedPoint.h"

// The part of a document in the dialect that keeps what a job knows beyond LandXML
namespace QVB {
using namespace ODM;

namespace {
std::string Id(const char* prefix, uint32_t a, uint32_t b) {
  return prefix + std::to_string(a) + "_" + std::to_string(b);
}
double Number(const DbGenericResultC* record, const char* name) {
  DbVariantC value;
  return record && record->GetField(name, value) ? value.GetReal() : std::numeric_limits<double>::quiet_NaN();
}
}

bool TesLxmlWriterC::WriteTagTesRoot() {
  constexpr const char* versions[] = {"1.6", "1.7", "1.8", "1.9", "2.0"};
  const std::string space = std::string(XML::TES_SCHEMA_BASE) + Word(versions, m_config.tesVersion, "1.8");
  m_out.Open("TesselLandXML")
      .Attr("xmlns", space.c_str())
      .Attr("xsi:schemaLocation", (space + " " + space + ".xsd").c_str());
  m_out.Attr("xmlns:landxml", "http://www.landxml.org/schema/LandXML-1.2");
  return true;
}
bool TesLxmlWriterC::WriteTagTesRootClose() { return m_out.Close(), true; }

// ---------------------------------------------------------------- coordinate system

bool TesLxmlWriterC::WriteTagCoordinateSystem() {
  constexpr const char* types[] = {nullptr, "classic", "1step", "2step"};
  constexpr const char* residuals[] = {"no distribution", "distribution with 1/distance",
                                       "distribution with 1/distance^2", "distribution with 1/distance^(3/2)",
                                       "multi quadratic distribution"};
  const DbTransformationSetRefC system = GetCoordinateSystem();
  const char* type = system.IsNull() ? nullptr : Word(types, system->GetSystemType(), nullptr);
  m_out.Open("CoordinateSystem");
  if (!type) {
    m_out.Attr("name", "None")
        .Open("Ellipsoid")
        .Attr("name", "None")
        .Attr("SemiMajorAxis", 0.0, 6)
        .Attr("ReciprocFlattening", 270.0, 6)
        .Close()
        .Close();
    return true;
  }
  m_out.Attr("name", system->GetName()).Attr("type", type);
  m_out.Attr("residualDistributionKind", Word(residuals, system->GetResidualDistribution(), "unknown"));
  WriteTagOrrinEllipsoid(system->GetEllipsoid());
  if (const auto datum = system->GetDatumTransformation(); !datum.IsNull()) {
    m_out.Open("DatumTransformation").Attr("name", datum->GetName());
    WriteTransformation(datum);
    m_out.Close();
  }
  const auto projection = system->GetProjection();
  if (!projection.IsNull() && projection->GetProjectionKind() != 12) {
    constexpr const char* elements[] = {nullptr,
                                        "TransverseMercatorProjection",
                                        "UTMProjection",
                                        "LambertConformalConicProjection",
                                        "CustomizedProjection",
                                        "ObliqueMercator",
                                        "Cassini-SoldnerProjection",
                                        "MercatorProjection",
                                        "LambertProjectionWithoutScale",
                                        "PolarStereographicProjection",
                                        "RectifiedSkewedOrthometricProjection",
                                        "DoubleStereographicProjection"};
    m_out.Open("Projection").Attr("name", projection->GetName());
    if (const char* element = Word(elements, projection->GetProjectionKind(), nullptr)) {
      m_out.Open(element);
      for (const ParamT& p : DescribeProjection(projection)) WriteParam(p);
      m_out.Close();
    }
    m_out.Close();
  }
  if (const auto projected = system->GetProjectedTransformation(); !projected.IsNull()) {
    m_out.Open("ProjectedTransformation").Attr("name", projected->GetName());
    WriteTransformation(projected);
    m_out.Close();
  }
  WriteTagOrrinGeoidModel(system->GetGeoidModel());
  WriteTagOrrinGridShiftModel(system->GetGridShiftModel());
  m_out.Close();
  return true;
}

void TesLxmlWriterC::WriteParam(const ParamT& p) {
  switch (p.kind) {
    case PK_Text:
      m_out.Attr(p.name, p.text == L"Finnish KKJ" ? StringC(L"Finish KKJ") : p.text);  // the dialect's own spelling
      break;
    case PK_Integer:
      m_out.Attr(p.name, int64_t(p.value));
      break;
    case PK_Number:
      Attr(p.name, U_Scale, p.value);
      break;
    default:
      Attr(p.name, p.kind == PK_Length ? U_Length : p.kind == PK_Angle ? U_Angle : U_LatLong, p.value);
  }
}

void TesLxmlWriterC::WriteTransformation(const DbTransformationRefC& record) {
  constexpr const char* elements[] = {nullptr,
                                      "Helmert3DTransformation",
                                      "Helmert2DTransformation",
                                      "Affine2DTransformation",
                                      "Approx1DTransformation",
                                      "Hybrid3DTransformation",
                                      "Affine3DTransformationWithCollocation"};
  const char* element = record.IsNull() ? nullptr : Word(elements, record->GetTransformationKind(), nullptr);
  if (!element) return;
  m_out.Open(element);
  for (const ParamT& p : DescribeTransformation(record)) WriteParam(p);
  if (const auto* hybrid = dynamic_cast<const DbHybrid3dTrfParamC*>(record->GetParameter()))
    for (const auto& part : {hybrid->GetLocationTransformation(), hybrid->GetHeightTransformation()})
      if (!part.IsNull() && part->GetTransformationKind() != 5) WriteTransformation(part);
  m_out.Close();
}

bool TesLxmlWriterC::WriteTagOrrinEllipsoid(const DbEllipsoidRefC& record) {
  if (record.IsNull()) return false;
  m_out.Open("Ellipsoid").Attr("name", record->GetName());
  Attr("SemiMajorAxis", U_Length, record->GetSemiMajorAxis());
  Attr("ReciprocFlattening", U_Scale, 1 / record->GetFlattening()).Close();
  return true;
}

bool TesLxmlWriterC::WriteTagOrrinGeoidModel(const DbGeoidModelRefC& record) {
  if (record.IsNull()) return false;
  constexpr const char* datums[] = {"WGS84", "Local"};
  constexpr const char* systems[] = {"undefined", "cartesian", "ellipsoidal", "grid", "vertical"};
  m_out.Open("GeoidModel")
      .Attr("name", record->GetName())
      .Attr("geodeticDatumKind", Word(datums, record->GetDatumKind(), "unknown"));
  m_out.Attr("coordinateSystemKind", Word(systems, record->GetSystemKind(), "unknown"));
  m_out.Open("landxml:DocFileRef").Attr("name", record->GetFileName()).Attr("location", "-").Close().Close();
  return true;
}

bool TesLxmlWriterC::WriteTagOrrinGridShiftModel(const DbGridShiftModelRefC& record) {
  if (record.IsNull()) return false;
  constexpr const char* kinds[] = {nullptr, "cartesian", "geodetic", "grid", "ellipsoidal"};
  m_out.Open("GridShiftModel")
      .Attr("name", record->GetName())
      .Attr("csCsModelKind", Word(kinds, record->GetModelKind(), "unknown"));
  m_out.Open("landxml:DocFileRef").Attr("name", record->GetFileName()).Attr("location", "-").Close().Close();
  return true;
}

// ---------------------------------------------------------------- points

bool TesLxmlWriterC::WriteTagCgPoint(const DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return false;
  constexpr const char* subClasses[] = {nullptr,      "TPS",          "GPS code",          "GPS float",
                                        "GPS phase",  "level",        "GPS hidden point",  "coordGeom",
                                        "heightOnly", "positionOnly", "positionAndHeight", "GPS phase extended RTK"};
  std::string word = EXP::GetClassWord(point->GetCoordinateClass());
  for (char& c : word) c = char(std::tolower(c));
  m_out.Open("Point").Attr("uniqueID", m_names.Get(point)).Attr("class", word.empty() ? "indefinite" : word.c_str());
  m_out.Attr("subclass", Word(subClasses, point->GetPosition().GetCoordinateSubClass(), "none"));
  auto notes = ReadNotes(point);
  if (!notes.empty() && notes.back().first == "lineWorkFlag") {
    m_out.Attr("lineworkFlag", notes.back().second);
    notes.pop_back();
  }
  WriteCoordinates(GetPlace(point));

  if (const CodeT code = ReadCode(point); !code.name.IsEmpty()) {
    m_out.Open("PointCode").Attr("code", code.name);
    if (!code.description.IsEmpty()) m_out.Attr("codeDesc", code.description);
    if (!code.group.IsEmpty()) m_out.Attr("codeGroup", code.group);
    m_out.Attr("codeLinework", code.lineWork == 1 ? "open line" : code.lineWork == 2 ? "open area" : "none");
    WriteAttributes(code, true);
    m_out.Close();
  }
  if (m_config.images) {
    DbImgInstOwnerFilterC ofPoint(DbImgImageInstanceC::IOT_POINT, point.GetUniqueId());
    const DbImgImageInstanceFilterListC filters{&ofPoint};
    for (const auto& record : DbImgImageInstanceExtentC(m_job).Select(&filters))
      if (const DbImgImageRefC image = record->GetImage(); !image.IsNull())
        m_out.Open("OnboardImage")
            .Attr("name", image->GetFileName() + StringC(SDI::ImgImageC::ExtensionOf(image->GetFileKind())))
            .Time("timeStamp", image->GetTime())
            .Close();
  }
  if (!notes.empty()) {
    m_out.Open("Annotations");
    for (const auto& [name, text] : notes) m_out.Attr(name.c_str(), text);
    m_out.Close();
  }
  m_out.Close();
  return true;
}

void TesLxmlWriterC::WriteAttributes(const CodeT& code, bool cut) {
  for (const AttributeT& attribute : code.attributes) {
    if (!attribute.hasText) continue;
    const bool isLong = cut && m_config.attributeLimit > 0 && attribute.text.GetLength() > 16;
    m_out.Open("Attribute")
        .Attr("name", attribute.name)
        .Attr("value", isLong ? attribute.text.Left(m_config.attributeLimit) : attribute.text)
        .Close();
  }
}

void TesLxmlWriterC::WriteCoordinates(const SDI::PositionC& position) {
  using CrsC = SDI::CrsC;
  constexpr const char* systems[] = {"Undefined", "Cartesian", "Ellipsoidal", "Grid", "Vertical"};
  constexpr const char* datums[] = {"WGS84", "Local"};
  constexpr const char* heights[] = {"undefined", "ellipsoidal", "orthometric"};
  const CrsC& crs = position.GetCRS();
  m_out.Open("Coordinates").Attr("originalCoordSysKind", Word(systems, crs.GetSystemKind(), "Undefined"));
  m_out.Attr("originalGeodeticDatumKind", Word(datums, crs.GetDatumKind(), "Unknown"));
  if (const char* height = Word(heights, crs.GetHeightKind(), nullptr)) m_out.Attr("originalHeightKind", height);

  struct ChildS {
    const char* element;
    CrsC::SystemKindT system;
    void (CVT::ConverterC::*convert)(SDI::PositionC&) const;
  };
  const auto section = [&](const char* name, int datum, std::initializer_list<ChildS> children) {
    bool isOpen = false;
    for (const ChildS& child : children) {
      SDI::PositionC converted = position;
      const bool isStored = crs.GetSystemKind() == child.system && crs.GetDatumKind() == datum;
      if (!isStored && !Convert(converted, child.convert)) continue;
      if (!std::exchange(isOpen, true)) m_out.Open(name);
      if (child.system == CrsC::CS_Cartesian) {
        m_out.Open("Cartesian");
        Attr("x", U_Length, converted.GetOrd1());
        Attr("y", U_Length, converted.GetOrd2());
        Attr("z", U_Length, converted.GetOrd3()).Close();
      } else {
        WriteGeodeticOrGrid(child.element, converted);
      }
    }
    if (isOpen) m_out.Close();
  };
  if (position.GetCoordinateClass() != SDI::PositionC::CC_Null && position.GetNumOfDimensions() > 0) {
    if (crs.GetSystemKind() == CrsC::CS_Vertical) {
      if (SDI::PositionC local = position;
          crs.GetHeightKind() == CrsC::HK_Orthometric || m_converter.ToLocalHeight(local)) {
        m_out.Open("Local").Open("Grid");
        Attr("hghthO", U_Length, local.GetOrd3()).Close().Close();
      }
    } else {
      section("WGS84", CrsC::GD_WGS84,
              {{"Cartesian", CrsC::CS_Cartesian, &CVT::ConverterC::ToWgs84Cartesian},
               {"Geodetic", CrsC::CS_Geodetic, &CVT::ConverterC::ToWgs84Geodetic}});
      section("Local", CrsC::GD_Local,
              {{"Cartesian", CrsC::CS_Cartesian, &CVT::ConverterC::ToLocalCartesian},
               {"Geodetic", CrsC::CS_Geodetic, &CVT::ConverterC::ToLocalGeodetic},
               {"Grid", CrsC::CS_Grid, &CVT::ConverterC::ToLocalGrid}});
    }
  }
  m_out.Close();
}

void TesLxmlWriterC::WriteGeodeticOrGrid(const char* element, const SDI::PositionC& position) {
  const bool isGrid = position.GetCRS().GetSystemKind() == SDI::CrsC::CS_Grid;
  m_out.Open(element);
  if (isGrid) {
    Attr("e", U_Length, position.GetOrd2());
    Attr("n", U_Length, position.GetOrd1());
  } else {
    Attr("lat", U_LatLong, position.GetOrd1());
    Attr("lon", U_LatLong, position.GetOrd2());
  }
  if (position.GetOrd3() > SDI::NO_HEIGHT) {
    const int kind = position.GetCRS().GetHeightKind();
    SDI::PositionC other = position;
    const auto convert = [&](bool (CVT::ConverterC::*to)(SDI::PositionC&) const) {
      try {
        return (m_converter.*to)(other);
      } catch (const CVT::ErrorC&) {
        return false;
      }
    };
    if (kind == SDI::CrsC::HK_Ellipsoidal) {
      Attr("hghtE", U_Length, position.GetOrd3());
      if (convert(&CVT::ConverterC::ToOrthometric)) Attr("hghthO", U_Length, other.GetOrd3());
    } else if (kind == SDI::CrsC::HK_Orthometric) {
      if (convert(&CVT::ConverterC::ToEllipsoidal)) Attr("hghtE", U_Length, other.GetOrd3());
      Attr("hghthO", U_Length, position.GetOrd3());
    }
  }
  m_out.Close();
}

bool TesLxmlWriterC::WriteTagSurvey(const StringC& job, unsigned& counter) {
  m_out.Open("Survey").Attr("name", job + StringC("_" + std::to_string(counter)));
  return true;
}

// ---------------------------------------------------------------- levelling

bool TesLxmlWriterC::WriteTagLevelSetups(const LevelLineS& line) {
  const auto attr = [this](const char* name, double v) {  // known or not, it stands there
    std::isnan(v) ? m_out.Attr(name, "") : Attr(name, U_Length, v);
  };
  const auto point = [this](const char* element, const char* role, const DbTechnicalPointRefC& p) {
    m_out.Open(element).Attr("name", p.IsValid() ? p->GetPointId() : StringC()).Attr("pntRef", m_names.Get(p));
    if (p.IsValid()) {
      if (role) m_out.Attr("role", role);
      m_out.Time("timeStamp", p->GetTime());
      WritePosition(p->GetPosition());
    }
    m_out.Close();
  };
  m_out.Open("LevelSetups").Attr("uniqueID", line.id).Attr("name", line.name).Time("timeStamp", line.time);
  m_out.Attr("levelMethod", "BF").Attr("staff1", "").Attr("staff2", "");
  attr("dHeightTotal", line.heightDiff);
  attr("distanceBalance", line.balance);
  attr("distanceTotal", line.distance);
  point("landxml:Start", "user entered point", line.from);
  for (const LevelSetupS& setup : line.setups) {
    m_out.Open("LevelSetup").Attr("uniqueID", setup.id).Time("timeStamp", setup.time);
    attr("instrumentHorizon", setup.horizon);
    attr("distanceBalance", setup.lineBalance);
    attr("deltaHeight", setup.heightDiff);
    attr("distanceTotal", setup.distance);
    attr("distanceBalanceStn", setup.balance);
    for (const LevelSightS& sight : setup.sights) {
      constexpr const char* purposes[] = {"backsight", "foresight", "sideshot"};
      m_out.Open("LevelRawObservation")
          .Attr("purpose", Word(purposes, sight.purpose, "unknown"))
          .Time("timeStamp", sight.time);
      m_out.Attr("manualEntered", "false").Attr("measuredMode", "Single");
      attr("staffReading", sight.reading);
      attr("horizDistance", sight.distance);
      m_out.Attr("numRepMeasurements", "1").Attr("bReduced", "false").Attr("bStaffUpsideDown", "false");
      point("TargetPoint", nullptr, sight.point);
      m_out.Close();
    }
    const DbTPSInstrumentSetupRefC record = m_job.Get<DbTPSInstrumentSetupC>(setup.id);
    point("landxml:InstrumentPoint", nullptr, record.IsNull() ? DbTechnicalPointRefC() : record->GetStationPoint());
    m_out.Close();
  }
  if (line.to.IsValid()) point("landxml:End", "measured", line.to);
  m_out.Close();
  return true;
}

// ---------------------------------------------------------------- total station

bool TesLxmlWriterC::WriteTagTPSCorrections(const DbTPSCalibrationRefC& calibration) {
  m_calibration = NumberOf(calibration);
  for (const auto& record : DbTPSCorrectionExtentC(m_job).Select()) {
    const SDI::TPSCorrectionDataC& data = record->GetData();
    m_out.Open("TPSCorrection").Attr("instrumentDetailsID", ("TPS_" + std::to_string(m_calibration)).c_str());
    m_out.Attr("uniqueID", Id("", record.GetUniqueId(), m_calibration).c_str());
    Attr("referenceRadius", U_Length, data.GetReferenceRadius());
    Attr("offsetCentralMeridian", U_Length, data.GetMeridianOffset());
    Attr("scaleFactorCentralMeridian", U_Scale, data.GetMeridianScale());
    Attr("dryTemperature", U_Temperature, data.GetDryTemperature());
    Attr("wetTemperature", U_Temperature, data.GetWetTemperature());
    Attr("pressure", U_Pressure, data.GetPressure());
    Attr("refractionCoefficient", U_Number, data.GetRefractionCoefficient());
    Attr("atmosphericPPM", U_Number, data.GetPpmAtmospheric());
    Attr("projectionPPM", U_Number, data.GetPpmProjection());
    Attr("heightReductionPPM", U_Number, data.GetPpmHeight());
    Attr("individualPPM", U_Number, data.GetPpmIndividual()).Close();
  }
  return true;
}

bool TesLxmlWriterC::WriteTagInstrumentSetup(const DbTPSInstrumentSetupRefC& setup) {
  if (!setup.IsValid()) return false;
  const DbApplicationRefC application = FindSetupApplication(setup);
  std::vector<DbTPSMeasurementRefC> measurements;
  for (const auto& record : SetC<DbTPSMeasurementC>(*setup, "t.setup=?1").Select()) {
    const DbTechnicalPointRefC target = record->GetResultTechPoint();
    const bool isDeleted = !target.IsNull() && (target->GetStatus() & DbTechnicalPointC::TS_Deleted);
    if (NumberOf(record->GetCalibration()) == m_calibration && !isDeleted) measurements.push_back(record);
  }
  if (measurements.empty() && application.IsNull()) return false;

  const char* method = "unknown";
  switch (setup->GetSetupData().GetSetupMethod()) {
    case SDI::TPSSetupDataC::SM_KnownBacksight:
      method = "knownBacksight";
      break;
    case SDI::TPSSetupDataC::SM_Resection:
    case SDI::TPSSetupDataC::SM_ResectionHelmert:
      method = "resection";
      break;
    case SDI::TPSSetupDataC::SM_HeightTransfer:
      if (!application.IsNull()) method = application->GetApplType() == 10075 ? "multipleBacksights" : "heightTransfer";
      break;
    case SDI::TPSSetupDataC::SM_LocalResection:
      method = "orientateLine";
      break;
    case SDI::TPSSetupDataC::SM_SetOrientation:
      method = "azimuthFix";
      break;
    default:
      break;
  }
  m_out.Open("InstrumentSetup")
      .Attr("uniqueID", Id("TPSSetupID_", setup.GetUniqueId(), m_calibration).c_str())
      .Attr("tpsSetupMethod", method);
  for (const DbTPSMeasurementRefC& measurement : measurements) WriteTagRawObservation(measurement);
  WriteTagTPSSetupResult(application);
  m_out.Close();
  return true;
}

bool TesLxmlWriterC::WriteTagRawObservation(const DbTPSMeasurementRefC& measurement) {
  const DbTechnicalPointRefC target =
      measurement.IsValid() ? measurement->GetResultTechPoint() : DbTechnicalPointRefC();
  if (target.IsNull()) return false;
  constexpr const char* kinds[] = {"unknown", "none", "reflector", "reflectorless", "longRange"};
  constexpr const char* modes[] = {"unknown",        "standard",  "fast",      "tracking",
                                   "rapid tracking", "averaging", "synctrack", "precise"};
  constexpr const char* atr[] = {"ATR off", "ATR on", "ATR lock"};
  const SDI::TPSMeasDataC& data = measurement->GetMeasData();
  m_out.Open("RawObservation").Attr("targetPntRef", m_names.Get(target));
  if (const auto correction = measurement->GetCorrection(); !correction.IsNull())
    m_out.Attr("tpsCorrectionRef", Id("", correction.GetUniqueId(), m_calibration).c_str());
  m_out.Attr("meanFace", data.GetFaceKind() == SDI::TPSMeasDataC::FK_Mean ? "true" : "false")
      .Attr("edmKind", Word(kinds, data.GetEDMKind(), "none"));
  m_out.Attr("edmMode", Word(modes, data.GetEDMMode(), "none"))
      .Attr("atrMode", Word(atr, data.GetATRMode(), "unknown"));
  m_out.Attr("reflectorName", data.GetReflectorName());
  Attr("reflectorConstant", U_Length, data.GetReflectorConstant()).Close();
  return true;
}

// ---------------------------------------------------------------- results of a station setup

namespace {
DbGenericResultC* TargetResult(const DbPointResultRefC& result) { return result->GetGenericResult("SetupTarget"); }
}

void TesLxmlWriterC::WriteBacksights(const DbApplicationRefC& application) {
  bool hasAny = false;
  const auto write = [&](const DbTechnicalPointRefC& known, double usage, double hz, double distance, double height) {
    hasAny = true;
    const bool is3d = usage == 1, is2d = usage == 2, is1d = usage == 4;
    const auto flag = [](bool v) { return v ? "true" : "false"; };
    m_out.Open("BacksightResults").Attr("id", m_names.Get(known));
    m_out.Attr("useKind", is3d ? "3d" : is2d ? "2d" : is1d ? "1d" : "none");
    AttrIfKnown("deltaHz", U_LatLong, hz);
    AttrIfKnown("deltaHzDist", U_Length, distance);
    AttrIfKnown("deltaHgt", U_Length, height);
    m_out.Open("UseObs").Attr("bUseHz", flag(is3d || is2d)).Attr("bUseHzDist", flag(is3d || is2d));
    m_out.Attr("bUseVz", flag(is3d || is1d)).Attr("bUseVzDist", flag(is3d || is1d)).Close().Close();
  };
  for (const auto& record : application->GetPointResults().Select())
    if (const DbGenericResultC* target = TargetResult(record))
      write(GetKnownPoint(record), Number(target, "_Usage"), Number(target, "_DeltaHz"), Number(target, "_DeltaDist"),
            Number(target, "_DeltaHt"));
  const DbTPSInstrumentSetupRefC setup = application->GetInstrumentSetup();
  if (!hasAny && setup->GetSetupData().GetSetupMethod() == SDI::TPSSetupDataC::SM_Resection)
    for (const auto& sight : GetOrientationSights(setup)) {  // the setup screen of the host notes just these
      const DbTechnicalPointRefC known = sight->GetResultTechPoint();
      if (!known.IsValid()) continue;
      SDI::PositionC place = known->GetPosition();
      Convert(place, &CVT::ConverterC::ToLocalGrid);
      SDI::TPSMeasDataC seen = sight->GetMeasData();
      MAT::ConvertToFace1(seen);
      double azimuth, zenith, slope, distance, height;
      MAT::Inverse(azimuth, zenith, slope, distance, height, setup->GetSetupData().GetStationPosition(), place);
      if (!seen.IsHorizontalDistValid()) distance = height = std::numeric_limits<double>::quiet_NaN();
      const double hz = MAT::AngleDifference(azimuth, seen.GetHzAngle()), up = seen.GetHeightDiff() - height;
      write(known, std::isnan(up) ? 2 : std::isnan(hz) ? 4 : 1, hz, seen.GetHorizontalDist() - distance, up);
    }
  if (!hasAny) m_out.Open("BacksightResults").Attr("id", "0").Attr("useKind", "none").Close();
}

void TesLxmlWriterC::WriteHeightResults(const DbApplicationRefC& application) {
  const DbTPSInstrumentSetupRefC setup = application->GetInstrumentSetup();
  const DbTechnicalPointRefC station = setup->GetStationPoint();
  const SDI::PositionC& position =
      station.IsNull() ? setup->GetSetupData().GetStationPosition() : station->GetPosition();
  const double height =
      position.GetOrd3() > SDI::NO_HEIGHT ? position.GetOrd3() : std::numeric_limits<double>::quiet_NaN();
  const double previous = Number(application->GetResults(), "_PreviousHeight");
  double sigma = std::numeric_limits<double>::quiet_NaN();
  position.GetQuality().GetSigma(3, sigma);
  m_out.Open("HeightResults");
  AttrIfKnown("calcHgt", U_Length, height);
  AttrIfKnown("diffHgt", U_Length, height - previous);
  AttrIfKnown("previousHgt", U_Length, previous);
  AttrIfKnown("stdDevHgt", U_Length, sigma).Close();
}

void TesLxmlWriterC::WriteScale(const DbApplicationRefC& application) {
  const double scale = Number(application->GetResults(), "_Scale");
  const bool isUsed = !std::isnan(scale) && scale != 0;
  m_out.Attr("scaleUsed", isUsed ? "true" : "false");
  if (isUsed) Attr("calcScale", U_Scale, scale);
}

void TesLxmlWriterC::WriteOrientation(const DbApplicationRefC& application) {
  const SDI::TPSSetupDataC& setup = application->GetInstrumentSetup()->GetSetupData();
  m_out.Open("OrientationResults").Attr("stdDevHzOrientation", setup.GetStdDevOrientationCorr(), 6).Close();
}

void TesLxmlWriterC::WriteKnownBacksight(const DbApplicationRefC& application) {
  for (const auto& record : application->GetPointResults().Select()) {
    const DbGenericResultC* target = TargetResult(record);
    if (!target) continue;
    m_out.Open("KnownBacksightResults");
    AttrIfKnown("deltaHzDist", U_Length, Number(target, "_DeltaDist"));
    AttrIfKnown("deltaHgt", U_Length, Number(target, "_DeltaHt")).Close();
    return;
  }
}

void TesLxmlWriterC::WriteHeightTransfer(const DbApplicationRefC& application) {
  const bool isMultiple = application->GetApplType() == 10075;
  m_out.Open(isMultiple ? "MultipleBacksightResults" : "HeightTransferResults");
  if (isMultiple) {
    m_out.Attr("useHgtTransfer", Number(application->GetResults(), "_HeightTransfer") > 0 ? "true" : "false");
    WriteScale(application);
  }
  WriteBacksights(application);
  if (isMultiple) WriteOrientation(application);
  WriteHeightResults(application);
  m_out.Close();
}

void TesLxmlWriterC::WriteResection(const DbApplicationRefC& application) {
  const DbGenericResultC* results = application->GetResults();
  DbVariantC name;
  if (results) results->GetField("_Method", name);
  const StringC type = name.GetString();
  const double heights = Number(results, "_HeightMethod");
  m_out.Open("ResectionResults");
  WriteScale(application);
  m_out.Attr("resectionType", type == L"Least Squares" ? "LeastSqare"
                              : type == L"Robust"      ? "Robust"
                              : type == L"Helmert"     ? "Helmert"
                                                       : "none");
  if (type == L"Helmert" && (heights == 0 || heights == 1))
    m_out.Attr("helmertHgtMethod", heights == 0 ? "1/Distance" : "1/Distance^2");
  WriteBacksights(application);
  WriteOrientation(application);
  WriteHeightResults(application);
  const DbTechnicalPointRefC station = application->GetInstrumentSetup()->GetStationPoint();
  const SDI::QualityC quality = station.IsNull() ? SDI::QualityC() : station->GetPosition().GetQuality();
  m_out.Open("StationResults");
  constexpr const char* names[] = {"stdDevNorth", "stdDevEast", "stdDevHgt"};
  for (int i = 0; i < 3; ++i)
    if (double sigma; quality.GetSigma(i + 1, sigma)) Attr(names[i], U_Length, sigma);
  m_out.Close().Close();
}

bool TesLxmlWriterC::WriteTagTPSSetupResult(const DbApplicationRefC& application) {
  const DbTPSInstrumentSetupRefC setup =
      application.IsValid() ? application->GetInstrumentSetup() : DbTPSInstrumentSetupRefC();
  if (setup.IsNull()) return false;
  const int method = setup->GetSetupData().GetSetupMethod();
  if (method < SDI::TPSSetupDataC::SM_KnownBacksight || method > SDI::TPSSetupDataC::SM_HeightTransfer) return false;
  m_out.Open("TPSSetupResult").Attr("uniqueID", Id("TPSSetupID_", setup.GetUniqueId(), m_calibration).c_str());
  if (method == SDI::TPSSetupDataC::SM_KnownBacksight)
    WriteKnownBacksight(application);
  else if (method == SDI::TPSSetupDataC::SM_HeightTransfer)
    WriteHeightTransfer(application);
  else
    WriteResection(application);
  m_out.Close();
  return true;
}

// ---------------------------------------------------------------- GNSS

bool TesLxmlWriterC::WriteTagRoverGPSSetup(const DbTechnicalPointRefC& point) {
  if (!point.IsValid() || !point->HasGpsMeasData()) return false;
  m_out.Open("GPSSetup").Attr("uniqueID", ("GPSSetupID_" + std::to_string(point.GetUniqueId())).c_str());
  WriteTagGPSPosition(point);
  m_out.Close();
  return true;
}

bool TesLxmlWriterC::WriteTagGPSPosition(const DbTechnicalPointRefC& point) {
  SDI::GPSMeasDataC data;
  if (!point.IsValid() || !point->GetGpsMeasData(data)) return false;
  m_out.Open("GPSPosition").Attr("targetPntRef", m_names.Get(point)).Open("GPSQuality");
  if (SDI::GPSMeasDataC::DopsT dops; data.GetDOPs(dops))
    m_out.Attr("HDOP", dops.hdop, 6)
        .Attr("GDOP", dops.gdop, 6)
        .Attr("PDOP", dops.pdop, 6)
        .Attr("VDOP", dops.vdop, 6)
        .Attr("TDOP", dops.tdop, 6);
  m_out.Close().Open("SatelliteInfo");
  ForSatellites(data, [this](const char* name, int count) { m_out.Attr(name, count); });
  m_out.Close();

  if (const auto* rtk = data.GetRtkInfo()) {
    constexpr const char* networks[] = {"None", "VRS", "FKP", "None", "q-SUM", "MAC"};
    constexpr const char* formats[] = {"None",        "OrrinRTK",    "OrrinRTK",      "RTCM v3",       "CMR - CMR+",
                                       "RTCM v2 1,2", "RTCM v2 9,2", "RTCM v2 18,19", "RTCM v2 20,21", "SBAS"};
    uint16_t id;
    uint32_t record = 0;
    data.GetReference(0, id, record);
    const DbReferenceStationRefC station = m_job.Get<DbReferenceStationC>(record);
    const DbTechnicalPointRefC reference = station.IsNull() ? DbTechnicalPointRefC() : station->GetStationPoint();
    m_out.Open("RTKInfo");
    if (!reference.IsNull()) m_out.Attr("referenceRef", m_names.Get(reference));
    m_out.Attr("networkSolution", data.IsNetworkRtk() ? "true" : "false")
        .Attr("networkType", Word(networks, rtk->networkType, "None"));
    m_out.Attr("dataFormat", Word(formats, rtk->dataFormat, "None"))
        .Attr("ipAddress", rtk->ipAddress)
        .Attr("port", rtk->port)
        .Attr("mountpoint", rtk->mountPoint);
    m_out.Attr("insideRTKNetwork", !data.IsNetworkRtk() ? "Unknown" : rtk->insideNetwork ? "Inside" : "Outside");
    m_out.Attr("GPUID", rtk->gpuid)
        .Attr("numRefStationUsed", rtk->stationsUsed)
        .Attr("numRTKPositionUsed", rtk->positionsUsed)
        .Close();
  }
  m_out.Close();
  return true;
}

// ---------------------------------------------------------------- lines, areas, records of apps

bool TesLxmlWriterC::WriteTagPlanFeature(const DbFeatureRefC& feature) {
  return WriteFeature("PlanFeature", "LineCode", feature);
}
bool TesLxmlWriterC::WriteTagParcel(const DbFeatureRefC& feature) {
  return WriteFeature("Parcel", "AreaCode", feature);
}

bool TesLxmlWriterC::WriteFeature(const char* element, const char* codeElement, const DbFeatureRefC& feature) {
  if (!feature.IsValid()) return false;
  const SDI::DisplayAttributesC& display = feature->GetDisplayAttributes();
  const std::string colour = StrFormatA("0x%06lX", (unsigned long)(display.GetColour()));
  const char* style = Word(SDI::DisplayAttributesC::LINE_STYLES, display.GetLineStyle(), "Solid");
  m_out.Open(element).Attr("name", feature->GetName());
  const std::vector<CodeT> codes = ReadCodes(feature);
  for (const CodeT& code : codes) {
    const bool isFree = code.kind == 2;
    m_out.Open(isFree ? "FreeCode" : codeElement);
    if (isFree) m_out.Time("timeStamp", code.time);
    m_out.Attr("code", code.name).Attr("codeDesc", code.description);
    if (!isFree) m_out.Attr("color", colour.c_str()).Attr("style", style);
    if (!code.group.IsEmpty()) m_out.Attr("codeGroup", code.group);
    WriteAttributes(code, false);
    m_out.Close();
  }
  if (codes.empty())
    m_out.Open(codeElement).Attr("code", "").Attr("color", colour.c_str()).Attr("style", style).Close();
  m_out.Close();
  return true;
}

void TesLxmlWriterC::WriteFields(const DbGenericResultC* record) {
  std::string name;
  DbVariantC value;
  for (bool more = record && record->First(name, value); more; more = record->Next(name, value)) {
    StringC text;
    if (const DbTechnicalPointRefC point = value.GetTechPointRef(); !point.IsNull())
      text = m_names.Get(point);
    else
      ValueText(value, text);
    m_out.Open("Field").Attr("name", StringC(name)).Attr("type", int(value.GetValueType())).Attr("value", text).Close();
  }
}

void TesLxmlWriterC::OpenAppRecord(const StringC& name, int kind, const DbApplicationRefC& application,
                                   const DbTechnicalPointRefC& point) {
  m_out.Open("AppRecord")
      .Attr("name", name)
      .Attr("kind", kind)
      .Attr("appId", application.IsNull() ? 0 : application->GetApplType());
  if (!point.IsNull()) m_out.Attr("pntRef", m_names.Get(point));
}

bool TesLxmlWriterC::WriteTagAppRecord(const DbApplicationRefC& application) {
  if (!application.IsValid()) return false;
  OpenAppRecord(application->GetName(), application->GetKind(), application);
  WriteFields(application->GetSettings());
  WriteFields(application->GetResults());
  for (const auto& result : application->GetPointResults().Select()) {
    const DbTechnicalPointRefC point = result->GetTechnicalPoint();
    if (point.IsNull() && result->GetRoleName() == "staked") continue;  // a peg that was overwritten or deleted
    DbGenericResultIteratorC record;
    result->GetGenericResults().Select(record);
    for (bool next = record.First(); next; next = record.Next()) {
      const StringC name(record.GetCurrent()->GetTypeName());
      OpenAppRecord(name.IsEmpty() ? StringC(result->GetRoleName()) : name, record.GetCurrent()->GetKind(), application,
                    point);
      WriteFields(&*record.GetCurrent());
      m_out.Close();
    }
  }
  m_out.Close();
  return true;
}

bool TesLxmlWriterC::WriteTagAppRecord(const DbGenericResultRefC& record) {
  if (!record.IsValid()) return false;
  OpenAppRecord(StringC(record->GetTypeName()), record->GetKind(), record->GetApplication(),
                record->GetTechnicalPoint());
  WriteFields(&*record);
  m_out.Close();
  return true;
}
}
