/*
 * Writes a job's points, lines, areas, alignments and coordinate system as LandXML elements into
 * one shared XmlOutC. The caller sets the order: an element opened by one method stays open until
 * its closing method runs, and the footer closes what is left. Numbers with a unit pass through
 * Convert with a UnitT, while point positions are first brought to the local grid by the overload
 * that uses m_converter. What has no attribute of its own goes into Feature and Property elements,
 * which the extension setting silences. Names from m_names tie references to their CgPoint.
 */
#include "job/Lxml.h"

#include "LxmlParts.h"
#include "base/Zeta.h"
#include "geometry/Cvt.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"

// Frame, units, points and coordinate system of a LandXML document
namespace QVB {
using namespace ODM;

namespace {
constexpr const char* MAKER = "Orrin";
constexpr const char* MAKER_URL = "www.orrin.example";
}

// Maps the job's distance and angle codes to the codes used by Convert and WriteTagUnits. A
// distance code in none of the lists counts as foot. For example, SetUnits(4, 5) gives linear unit
// 3 (US survey foot), angle unit 3 (radians), Fahrenheit and inches of mercury, while distance
// code 0 gives metre, Celsius and millibars. Latitude and longitude are in decimal degrees
// whatever the job uses.
void LxmlConfigModelC::SetUnits(int distanceUnit, int angle) {
  constexpr int METRE = 0, FOOT = 1, US_FOOT = 3, MILE = 6;
  const bool isUsFoot = distanceUnit == 3 || distanceUnit == 4 || (distanceUnit >= 12 && distanceUnit <= 16) ||
                        distanceUnit == 18 || distanceUnit == 19;
  const bool isMetric = distanceUnit == 0 || distanceUnit == 5 || distanceUnit == 21;
  linearUnit = isMetric ? METRE : distanceUnit == 6 ? MILE : isUsFoot ? US_FOOT : FOOT;
  angleUnit = angle >= 3 ? 3 : angle;
  latLongUnit = 2;
  temperatureUnit = isMetric ? 0 : 1;
  pressureUnit = isMetric ? 1 : 4;
}

LxmlWriterC::LxmlWriterC(XmlOutC& out, const LxmlConfigModelC& config, DbDatabaseC& job, const PointNamesC& names)
    : m_out(out), m_config(config), m_job(job), m_names(names) {
  // Without a coordinate system the converter gets an empty definition, which Convert tests before
  // it tries to leave the grid.
  m_converter.SetDefinition(GetCoordinateSystem().IsNull() ? CVT::CoordSystemDefC{} : ReadCoordSystem(job));
}
LxmlWriterC::~LxmlWriterC() = default;

// Returns false if the position can't be converted, and then leaves it as it was. A grid position
// asked for on the local grid succeeds at once, even in a job without a coordinate system. The try
// block spans the whole function, so a CVT::ErrorC becomes a false result and does not reach the
// callers.
bool LxmlWriterC::Convert(SDI::PositionC& position, void (CVT::ConverterC::*to)(SDI::PositionC&) const) const try {
  const bool isGrid = position.GetCRS().GetSystemKind() == SDI::CrsC::CS_Grid;
  if (isGrid && to == &CVT::ConverterC::ToLocalGrid) return true;
  if (isGrid && m_converter.GetDefinition().IsEmpty()) return false;  // asked for each point: not worth a try
  // Works on a copy because a conversion that throws halfway could leave the position half
  // changed.
  SDI::PositionC converted = position;
  (m_converter.*to)(converted);
  position = converted;
  return true;
} catch (const CVT::ErrorC&) {
  return false;
}

// ---------------------------------------------------------------- units

double LxmlWriterC::Convert(UnitT unit, double v) const {
  // Input lengths are in metres. Linear unit 0, like any code not listed, returns them unchanged.
  const auto length = [this](double metres) {
    switch (m_config.linearUnit) {
      case 1:
        return ZETA::ConvertLength(metres, 0, 4);
      case 3:
        return ZETA::ConvertLength(metres, 0, 3);
      case 6:
        return ZETA::ConvertLength(metres, 0, 2);
      default:
        return metres;
    }
  };
  const auto angle = [](double radians, int code) {
    // Translates angleUnit to the codes of ZETA::ConvertAngle: 0 becomes 1, 1 becomes 3 and 2
    // stays 2. Code 3 is radians already and skips the call, as does a code out of range.
    constexpr int codes[] = {1, 3, 2, 0};
    return code >= 0 && code < 3 ? ZETA::ConvertAngle(radians, 0, codes[code]) : radians;
  };
  switch (unit) {
    case U_Length:
      return length(v);
    case U_Area:
      // The length factor is applied twice because an area grows with its square; this works since
      // the length conversion is purely linear.
      return v * length(1) * length(1);
    case U_Angle:
      return angle(v, m_config.angleUnit);
    case U_LatLong:
      return angle(v, m_config.latLongUnit);
    case U_Temperature:
      // Input is in Celsius: 20 becomes 68 for unit 1 and 293.15 for unit 2.
      return m_config.temperatureUnit == 1 ? v * 1.8 + 32 : m_config.temperatureUnit == 2 ? v + 273.15 : v;
    case U_Pressure:
      // Input is in millibars, which equal hectopascals, so units 0 and 1 need no factor. 1013.25
      // becomes about 29.92 for unit 4 and about 760 for units 2 and 3.
      return m_config.pressureUnit == 4 ? v * 0.029529980514 : m_config.pressureUnit >= 2 ? v * 0.75006150504 : v;
    default:
      return v;
  }
}
// Angles need more decimals than lengths: the sixth decimal of a degree of latitude is still about
// 0.11 m on the ground.
int LxmlWriterC::DecimalsOf(UnitT unit) { return unit == U_Angle || unit == U_LatLong ? 12 : unit == U_Scale ? 15 : 6; }
XmlOutC& LxmlWriterC::Attr(const char* name, UnitT unit, double v) {
  return m_out.Attr(name, Convert(unit, v), DecimalsOf(unit));
}
// NaN means unknown here, and the attribute is then left out. The output is returned either way,
// so calls can be chained.
XmlOutC& LxmlWriterC::AttrIfKnown(const char* name, UnitT unit, double v) {
  return std::isnan(v) ? m_out : Attr(name, unit, v);
}

namespace {
constexpr const char* ANGLES[] = {"grads", "decimal dd.mm.ss", "decimal degrees", "radians"};
}

bool LxmlWriterC::WriteTagUnits() {
  struct NamesS {
    const char *element, *length, *area, *volume;
  };
  const std::map<int, NamesS> names{{0, {"Metric", "meter", "squareMeter", "cubicMeter"}},
                                    {1, {"Imperial", "foot", "squareFoot", "cubicFeet"}},
                                    {3, {"Imperial", "USSurveyFoot", "squareFoot", "cubicFeet"}},
                                    {6, {"Imperial", "mile", "squareMiles", "cubicFeet"}}};
  const auto found = names.find(m_config.linearUnit);
  // Leaves before anything is opened, so an unknown linear unit writes no Units element at all.
  if (found == names.end()) return false;
  constexpr const char* temperatures[] = {"celsius", "fahrenheit", "kelvin"};
  constexpr const char* pressures[] = {"HPA", "milliBars", "mmHG", "millimeterHG", "inchHG"};
  const NamesS& name = found->second;
  m_out.Open("Units")
      .Open(name.element)
      .Attr("linearUnit", name.length)
      .Attr("areaUnit", name.area)
      .Attr("volumeUnit", name.volume);
  m_out.Attr("angularUnit", Word(ANGLES, m_config.angleUnit, "radians"));
  // The version setting is the minor number, 0 for LandXML 1.0; this attribute is written from 1.1
  // on.
  if (m_config.version > 0) m_out.Attr("latLongAngularUnit", Word(ANGLES, m_config.latLongUnit, "radians"));
  m_out.Attr("temperatureUnit", Word(temperatures, m_config.temperatureUnit, "celsius"));
  m_out.Attr("pressureUnit", Word(pressures, m_config.pressureUnit, "milliBars")).Close().Close();
  return true;
}

// ---------------------------------------------------------------- frame

bool LxmlWriterC::WriteTagHeader(double time) {
  if (!m_config.stylesheet.IsEmpty()) {
    StringC name = m_config.stylesheet;
    for (const wchar_t* end : {L"?>", L"\""}) name.Replace(end, L"");
    name.Replace(L"&", L"&amp;");
    m_out.Instruction("xml-stylesheet", ("type=\"text/xsl\" href=\"" + name.ToUtf8() + "\"").c_str());
  }
  int y, mo, d, h, mi;
  double s;
  // Half a second is added because the seconds are cut to an integer below. 10:15:59.7 thus
  // becomes 10:16:00, with the carry into minutes, hours and date done by the calendar conversion.
  ZETA::MjdToCalendar(time + 0.5 / 86400, y, mo, d, h, mi, s);
  // A setting outside the range is pulled to the nearest version, so 5 is written as 1.2. The
  // setting itself stays unchanged for the other version tests.
  const std::string version = "1." + std::to_string(std::clamp(m_config.version, 0, 2));
  const std::string space = "http://www.landxml.org/schema/LandXML-" + version;
  // LandXML stays open when this method returns; the elements written next become its children.
  m_out.Open("LandXML").Attr("xmlns", space.c_str()).Attr("xmlns:xsi", "http://www.w3.org/2001/XMLSchema-instance");
  m_out.Attr("xsi:schemaLocation", (space + " " + space + "/LandXML-" + version + ".xsd").c_str())
      .Attr("version", version.c_str());
  m_out.Attr("date", StrFormatA("%04d-%02d-%02d", y, mo, d).c_str())
      .Attr("time", StrFormatA("%02d:%02d:%02d", h, mi, int(s)).c_str());
  m_out.Attr("readOnly", "false").Attr("language", "English");
  return true;
}
bool LxmlWriterC::WriteTagFooter() {
  // Closes down to depth 0, so LandXML and anything still open inside it end here.
  m_out.CloseTo(0);
  return true;
}

bool LxmlWriterC::WriteTagApplication(const StringC& name, const SDI::VersionC& version, double time) {
  // The version is packed into 32 bits: 8 for the major number, 8 for the minor and 16 for the
  // last. 0x02030004 is written as 2.3.4.
  const uint32_t parts = version.GetNumber();
  m_out.Open("Application")
      .Attr("name", name)
      .Attr("manufacturer", MAKER)
      .Attr("version", StrFormatA("%u.%u.%u", parts >> 24, parts >> 16 & 0xff, parts & 0xffff).c_str())
      .Attr("manufacturerURL", MAKER_URL);
  m_out.Open("Author").Attr("company", MAKER).Attr("companyURL", MAKER_URL).Time("timeStamp", time).Close().Close();
  return true;
}

// ---------------------------------------------------------------- what LandXML has no attribute for

void LxmlWriterC::OpenFeature(const char* code, const StringC& name) {
  // OpenFeature, Property and CloseFeature all test the same setting, so callers can use them
  // without a check of their own and the elements stay balanced. The setting must not change
  // between an opening and its closing.
  if (m_config.extension) return;
  m_out.Open("Feature");
  if (m_config.version >= 2 && !name.IsEmpty()) m_out.Attr("name", name);
  m_out.Attr("code", code);
}
void LxmlWriterC::Property(const StringC& label, const StringC& value) {
  if (!m_config.extension) m_out.Open("Property").Attr("label", label).Attr("value", value).Close();
}
void LxmlWriterC::Property(const char* label, const StringC& value) { Property(StringC(label), value); }
void LxmlWriterC::Property(const char* label, double value, int decimals) {
  if (!m_config.extension) m_out.Open("Property").Attr("label", label).Attr("value", value, decimals).Close();
}
void LxmlWriterC::Property(const ParamT& p) {
  // Latitudes and longitudes among the parameters follow the angle unit of the document, not the
  // separate unit of the latitude and longitude attributes. Kinds not named here are written
  // without conversion.
  const UnitT unit = p.kind == PK_Length ? U_Length : p.kind == PK_Angle || p.kind == PK_LatLong ? U_Angle : U_Number;
  p.kind == PK_Text ? Property(p.name, p.text)
                    : Property(p.name, Convert(unit, p.value), p.kind == PK_Integer ? 0 : 15);
}
void LxmlWriterC::CloseFeature() {
  if (!m_config.extension) m_out.Close();
}

// ---------------------------------------------------------------- coordinate system

DbTransformationSetRefC LxmlWriterC::GetCoordinateSystem() const {
  DbTransformationSetIteratorC it;
  DbTransformationSetExtentC(m_job).Select(it);
  // Only the first transformation set is looked at. System type 0 counts as no coordinate system,
  // so callers have a single null test for both cases.
  return it.First() && it.GetCurrent()->GetSystemType() != 0 ? it.GetCurrent() : DbTransformationSetRefC();
}

bool LxmlWriterC::WriteTagCoordinateSystem() {
  const DbTransformationSetRefC system = GetCoordinateSystem();
  m_out.Open("CoordinateSystem");
  // The element is written even without a system, with the name None and empty attributes.
  if (system.IsNull()) {
    m_out.Attr("name", "None").Attr("horizontalDatum", "").Attr("verticalDatum", "").Attr("fileLocation", "").Close();
    return true;
  }
  const auto ellipsoid = system->GetEllipsoid();
  const auto projection = system->GetProjection();
  const auto datum = system->GetDatumTransformation(), projected = system->GetProjectedTransformation();
  m_out.Attr("name", system->GetName()).Attr("horizontalDatum", "Local").Attr("verticalDatum", "Local");
  if (!ellipsoid.IsNull()) m_out.Attr("ellipsoidName", ellipsoid->GetName());
  if (!projection.IsNull()) m_out.Attr("projectedCoordinateSystemName", projection->GetName());
  m_out.Attr("fileLocation", "");
  if (!m_config.extension) {
    WriteTagOrrinTransformation("datumTransformation", datum);
    // With a projected transformation the projection is nested inside that feature by
    // WriteTagOrrinTransformation; writing it here too would give it twice.
    if (projected.IsNull()) WriteTagOrrinProjection(projection);
    WriteTagOrrinTransformation("projectedTransformation", projected);
    WriteTagOrrinTransformation("localTransformation", system->GetLocalTransformation());
    WriteTagOrrinEllipsoid(ellipsoid);
    WriteTagOrrinGeoidModel(system->GetGeoidModel());
    WriteTagOrrinGridShiftModel(system->GetGridShiftModel());
  }
  m_out.Close();
  return true;
}

namespace {
// The place of a name in these tables is the number that Word is given, so a name inserted in the
// middle would shift the meaning of those after it.
constexpr const char* TRANSFORMATIONS[] = {
    nullptr, "helmert3D", "helmert2D", "affine2D", "affine1D", "hybrid3D", "affine3DWithIsotropCollocation"};
constexpr const char* PROJECTIONS[] = {nullptr,
                                       "transverseMercator",
                                       "UTM",
                                       "lambertConformalConic",
                                       "customizedMapProjection",
                                       "obliqueMercator",
                                       "cassini-Soldner",
                                       "mercator",
                                       "lambertProjectionWithoutScale",
                                       "polarStereographic",
                                       "rectifiedSkewedOrthometric",
                                       "doubleStereographic"};
constexpr const char* SYSTEMS[] = {nullptr, "cartesian", "ellipsoidal", "grid", "vertical"};
constexpr const char* DATUMS[] = {"WGS84", "local", "local2"};
constexpr const char* SHIFTS[] = {nullptr, "cartesian", "geodetic", "grid", "ellipsoidal"};
}

bool LxmlWriterC::WriteTagOrrinTransformation(const char* code, const DbTransformationRefC& record) {
  if (record.IsNull()) return false;
  // The two parts of a hybrid transformation come back through this same method. They are written
  // without a name and are not searched for parts of their own, which limits the nesting to one
  // level.
  const bool isPart =
      std::strcmp(code, "locationTransformation") == 0 || std::strcmp(code, "heightTransformation") == 0;
  OpenFeature(code);
  if (!isPart) Property("name", record->GetName());
  Property("type", StringC(Word(TRANSFORMATIONS, record->GetTransformationKind(), "undefined")));
  for (const ParamT& p : DescribeTransformation(record)) Property(p);
  if (const auto* hybrid = isPart ? nullptr : dynamic_cast<const DbHybrid3dTrfParamC*>(record->GetParameter())) {
    const auto location = hybrid->GetLocationTransformation(), height = hybrid->GetHeightTransformation();
    WriteTagOrrinTransformation("locationTransformation", location);
    WriteTagOrrinTransformation("heightTransformation", height);
  }
  // The projection belongs inside this feature, so it must be written before the feature is
  // closed.
  if (std::strcmp(code, "projectedTransformation") == 0)
    if (const DbTransformationSetRefC system = GetCoordinateSystem(); !system.IsNull())
      WriteTagOrrinProjection(system->GetProjection());
  CloseFeature();
  return true;
}

bool LxmlWriterC::WriteTagOrrinProjection(const DbProjectionRefC& record) {
  if (record.IsNull()) return false;
  OpenFeature("projection");
  Property("name", record->GetName());
  Property("type", StringC(Word(PROJECTIONS, record->GetProjectionKind(), "undefined")));
  for (const ParamT& p : DescribeProjection(record)) Property(p);
  CloseFeature();
  return true;
}

bool LxmlWriterC::WriteTagOrrinEllipsoid(const DbEllipsoidRefC& record) {
  if (record.IsNull()) return false;
  OpenFeature("ellipsoid");
  Property("name", record->GetName());
  // The axis follows the length unit of the document, while the flattening below is a pure ratio
  // written as its inverse: 0.00335281 gives about 298.257.
  Property("semiMajorAxis", Convert(U_Length, record->GetSemiMajorAxis()), 15);
  Property("1/flattening", 1 / record->GetFlattening(), 15);
  CloseFeature();
  return true;
}

bool LxmlWriterC::WriteTagOrrinGeoidModel(const DbGeoidModelRefC& record) {
  if (record.IsNull()) return false;
  OpenFeature("geoidModel");
  Property("name", record->GetName());
  Property("fileName", record->GetFileName());
  Property("geodeticDatumKind", StringC(Word(DATUMS, record->GetDatumKind(), "undefined")));
  Property("coordinateSystemKind", StringC(Word(SYSTEMS, record->GetSystemKind(), "undefined")));
  CloseFeature();
  return true;
}

bool LxmlWriterC::WriteTagOrrinGridShiftModel(const DbGridShiftModelRefC& record) {
  if (record.IsNull()) return false;
  OpenFeature("GridShiftModel");
  Property("name", record->GetName());
  Property("fileName", record->GetFileName());
  Property("GridShiftModelKind", StringC(Word(SHIFTS, record->GetModelKind(), "undefined")));
  CloseFeature();
  return true;
}

// ---------------------------------------------------------------- points

SDI::PositionC LxmlWriterC::GetPlace(const DbTechnicalPointRefC& point) const {
  // A point with only a height borrows its plan position from the point that FindMeasured returns.
  // If there is none, or its plan can't be brought to the local grid, the height alone is returned
  // and WritePosition deals with it.
  SDI::PositionC place = point->GetPosition();
  const DbTechnicalPointRefC measured = place.GetNumOfDimensions() == 1 ? FindMeasured(point) : DbTechnicalPointRefC();
  SDI::PositionC plan = measured.IsValid() ? measured->GetPosition() : SDI::PositionC();
  if (plan.GetNumOfDimensions() < 2 || !Convert(plan, &CVT::ConverterC::ToLocalGrid)) return place;
  // Marking the merged position as grid lets WritePosition take it without another conversion.
  // Plan comes from the measured point, height from the point itself.
  place.GetCRS().SetSystemKind(SDI::CrsC::CS_Grid);
  place.SetCoordinates({plan.GetOrd1(), plan.GetOrd2(), place.GetOrd3()});
  return place;
}

void LxmlWriterC::WritePosition(const SDI::PositionC& position) {
  SDI::PositionC local = position;
  // A position without coordinates, or one that can't be converted, adds no text; the caller's
  // element then stands with its attributes only.
  if (position.GetCoordinateClass() == SDI::PositionC::CC_Null) return;
  // a height alone needs no conversion
  if (position.GetNumOfDimensions() != 1 && !Convert(local, &CVT::ConverterC::ToLocalGrid)) return;
  const int dimensions = local.GetNumOfDimensions();
  if (dimensions == 0) return;
  // One dimension means a height alone, two a plan without height. A lone height of 52.5 m is
  // written as 0, 0 and 52.5 in a metric document, since the height must stand third.
  const bool hasPlan = dimensions >= 2, hasHeight = dimensions != 2;
  m_out.Text(hasPlan ? Convert(U_Length, local.GetOrd1()) : 0, 6)
      .Text(hasPlan ? Convert(U_Length, local.GetOrd2()) : 0, 6);
  // The setting that drops heights is ignored for a lone height, which would otherwise leave just
  // two zeros.
  if (hasHeight && (m_config.heights || !hasPlan)) m_out.Text(Convert(U_Length, local.GetOrd3()), 6);
}

// Writes a point as the end or target of something else. pntRef uses the name that WriteTagCgPoint
// gives the point, while name holds the point id. An invalid point still gets its element, with an
// empty name and no coordinates.
void LxmlWriterC::WritePoint(const char* element, const DbTechnicalPointRefC& point, double time) {
  m_out.Open(element)
      .Attr("name", point.IsValid() ? point->GetPointId() : StringC())
      .Attr("pntRef", m_names.Get(point))
      .Time("timeStamp", time);
  if (point.IsValid()) WritePosition(point->GetPosition());
  m_out.Close();
}

std::vector<std::pair<std::string, StringC>> LxmlWriterC::ReadNotes(const DbTechnicalPointRefC& point) {
  // The order matters: WriteFeatures puts neighbouring notes of one kind into one feature, so the
  // annotations must stay together.
  constexpr std::pair<const char*, const char*> fields[] = {{"annotation1", "_an0"},
                                                            {"annotation2", "_an1"},
                                                            {"annotation3", "_an2"},
                                                            {"annotation4", "_an3"},
                                                            {"lineWorkFlag", "_LineworkFlag"}};
  std::vector<std::pair<std::string, StringC>> notes;
  const DbGenericResultC* record = point->GetGenericResult();
  for (const auto& [name, field] : fields) {
    DbVariantC value;
    StringC text;
    // Fields that are missing or can't be turned into text are skipped, and without a result
    // record the list stays empty.
    if (record && record->GetField(field, value) && ValueText(value, text)) notes.emplace_back(name, text);
  }
  return notes;
}

bool LxmlWriterC::HasFeatures() const { return m_config.codes && !m_config.extension; }

bool LxmlWriterC::WriteTagCgPoints() {
  if (!HasFeatures()) m_out.Open("CgPoints");  // else each point has one of its own, with its features
  return true;
}
bool LxmlWriterC::WriteTagCgPointsClose() {
  // Must mirror the test in WriteTagCgPoints, or one element too many or too few would be closed.
  if (!HasFeatures()) m_out.Close();
  return true;
}

bool LxmlWriterC::WriteTagCgPoint(const DbTechnicalPointRefC& point) {
  if (!point.IsValid()) return false;
  const SDI::PositionC position = GetPlace(point);
  const CodeT code = ReadCode(point);
  if (HasFeatures()) m_out.Open("CgPoints");
  // The name is the one that references use, and the point id goes into oID.
  m_out.Open("CgPoint").Attr("name", m_names.Get(point)).Attr("oID", point->GetPointId());
  if (!code.name.IsEmpty()) m_out.Attr("code", code.name);
  if (!code.description.IsEmpty()) m_out.Attr("desc", code.description);
  const int coordinateClass = point->GetCoordinateClass();
  // Classes other than these four get no role.
  if (coordinateClass == 15) m_out.Attr("role", "control point");
  if (coordinateClass == 20) m_out.Attr("role", "calculated");
  if (coordinateClass == 35 || coordinateClass == 50) m_out.Attr("role", "measured");

  // Latitude and longitude are worked out on a copy, since the original position is still needed
  // for the element's text.
  SDI::PositionC geodetic = position;
  const SDI::CrsC& crs = position.GetCRS();
  // Only WGS84 positions get these attributes, and only from LandXML 1.1 on. Geodetic ones are
  // taken as they are, cartesian ones are converted first, and a failed conversion just leaves the
  // attributes out.
  bool isGeodetic = m_config.version > 0 && crs.GetDatumKind() == SDI::CrsC::GD_WGS84 &&
                    crs.GetSystemKind() == SDI::CrsC::CS_Geodetic;
  if (m_config.version > 0 && crs.GetDatumKind() == SDI::CrsC::GD_WGS84 &&
      crs.GetSystemKind() == SDI::CrsC::CS_Cartesian)
    isGeodetic = Convert(geodetic, &CVT::ConverterC::ToWgs84Geodetic);
  if (isGeodetic) {
    Attr("latitude", U_LatLong, geodetic.GetOrd1());
    Attr("longitude", U_LatLong, geodetic.GetOrd2());
    // Heights of another kind must not appear under an ellipsoidal attribute, and NO_HEIGHT or
    // less means that there is none.
    if (m_config.heights && geodetic.GetCRS().GetHeightKind() == SDI::CrsC::HK_Ellipsoidal &&
        geodetic.GetOrd3() > SDI::NO_HEIGHT)
      Attr(m_config.version == 1 ? "ellipsoidElev" : "ellipsoidHeight", U_Length, geodetic.GetOrd3());
  }
  m_out.Time("timeStamp", point->GetTime());
  // The coordinates are the text of the element, so they have to follow the last attribute.
  WritePosition(position);
  m_out.Close();
  if (HasFeatures()) {
    // Even if the features are left out here, the CgPoints element opened for this point has to be
    // closed.
    if (m_names.IsFirst(point)) WriteFeatures(point);
    m_out.Close();
  }
  return true;
}

void LxmlWriterC::WriteCode(const CodeT& code, const StringC& name, const SDI::DisplayAttributesC* display,
                            bool isArea) {
  // Display attributes are passed for lines and areas only, so their absence marks a point's code,
  // with kind 2 as a free code.
  OpenFeature(display ? isArea ? "areaCode" : "lineCode" : code.kind == 2 ? "freeCode" : "pointCode", name);
  // A line or area without a code comes here with an empty CodeT; its colour and style are still
  // written below.
  if (!code.instance.IsNull()) {
    if (code.kind == 2) Property("timeStamp", EXP::DateTimeText(code.time));
    Property("code", code.name);
    Property("codeDesc", code.description);
  }
  if (display) {
    // Six hex digits at least, so colour 255 becomes 0x0000FF.
    Property("color", StringC(StrFormatA("0x%06lX", (unsigned long)(display->GetColour()))));
    Property("style", StringC(Word(SDI::DisplayAttributesC::LINE_STYLES, display->GetLineStyle(), "Solid")));
  }
  if (!code.group.IsEmpty()) Property("codeGroup", code.group);
  if (!display && code.lineWork) Property("codeLineWork", code.lineWork == 1 ? L"Line" : L"Area");
  for (const AttributeT& attribute : code.attributes)
    if (attribute.hasText) Property(attribute.name, attribute.text);
  CloseFeature();
}

void LxmlWriterC::WriteFeatures(const DbTechnicalPointRefC& point) {
  const StringC name = point->GetPointId();
  for (const CodeT& code : ReadCodes(point)) WriteCode(code, name, nullptr, false);
  // Holds the code of the feature now open. Two annotations and a line work flag give two
  // features: one with both annotations, which is closed when the flag arrives, and one for the
  // flag, closed after the loop.
  std::string open;
  for (const auto& [label, text] : ReadNotes(point)) {
    const std::string code = label == "lineWorkFlag" ? "lineWork" : "annotations";
    if (open != code) {
      if (!open.empty()) CloseFeature();
      OpenFeature(code.c_str(), name);
      open = code;
    }
    Property(label.c_str(), text);
  }
  if (!open.empty()) CloseFeature();
}

// ---------------------------------------------------------------- lines and areas

bool LxmlWriterC::WriteTagPlanFeatures() { return m_out.Open("PlanFeatures"), true; }
bool LxmlWriterC::WriteTagPlanFeaturesClose() { return m_out.Close(), true; }
bool LxmlWriterC::WriteTagParcels() { return m_out.Open("Parcels"), true; }
bool LxmlWriterC::WriteTagParcelsClose() { return m_out.Close(), true; }

bool LxmlWriterC::WriteTagPlanFeature(const DbFeatureRefC& feature) {
  if (!feature.IsValid()) return false;
  const auto geometry = feature->GetGeometry();
  const auto* curve = dynamic_cast<const GMP::CurveC*>(geometry.Get());
  // Tested before anything is opened, so a feature without usable geometry leaves no trace in the
  // output.
  if (!curve || curve->IsEmpty()) return false;
  const bool isArea = feature->GetFeatureKind() >= DbFeatureC::FK_Area;
  m_out.Open(isArea ? "Parcel" : "PlanFeature").Attr("name", feature->GetName());
  // The area is known only for outlines that are a Polyline2DC; others get no area attribute.
  if (const auto* area = dynamic_cast<const GMP::Polyline2DC*>(curve); isArea && area)
    Attr("area", U_Area, area->GetArea());
  m_out.Open("CoordGeom");
  WriteCurve(*curve);
  // An open outline with a single path is closed by a straight from its end back to its start.
  // With several paths no side is added.
  if (const auto* outline = dynamic_cast<const GMP::PolycurveC*>(curve);
      isArea && outline && outline->GetPathCount() == 1 && !outline->IsClosed())  // an area may lack its last side
    WriteSegment(GMP::LineC(*outline->GetToPoint(), *outline->GetFromPoint()), nullptr);
  m_out.Close();
  if (HasFeatures()) {
    const std::vector<CodeT> codes = ReadCodes(feature);
    for (const CodeT& code : codes) WriteCode(code, feature->GetName(), &feature->GetDisplayAttributes(), isArea);
    // One feature is written even without codes, to carry the colour and style.
    if (codes.empty()) WriteCode({}, feature->GetName(), &feature->GetDisplayAttributes(), isArea);
  }
  m_out.Close();
  return true;
}

void LxmlWriterC::WriteCurve(const GMP::CurveC& curve) {
  // A single segment is written directly; paths and polycurves are split into their segments. The
  // null chainage tells WriteSegment that this is no alignment. Segments that can't be fetched are
  // skipped.
  if (const auto* segment = dynamic_cast<const GMP::SegmentC*>(&curve)) return WriteSegment(*segment, nullptr);
  const auto write = [this](const auto& segments) {
    for (int i = 0; i < segments.GetSegmentCount(); ++i) {
      Ptr<GMP::SegmentC> segment;
      if (segments.GetSegment(i, segment) >= 0 && segment) WriteSegment(*segment, nullptr);
    }
  };
  if (const auto* path = dynamic_cast<const GMP::PathC*>(&curve)) write(*path);
  if (const auto* line = dynamic_cast<const GMP::PolycurveC*>(&curve)) write(*line);
}

void LxmlWriterC::WriteVertex(const char* element, const GMP::VertexC& vertex, bool withReference) {
  m_out.Open(element);
  // A positive vertex ID is taken as the id of a technical point. The reference is left out if the
  // job has no such point; the coordinates are written in either case.
  if (const auto point = withReference && vertex.GetID() > 0 ? m_job.Get<DbTechnicalPointC>(uint32_t(vertex.GetID()))
                                                             : DbTechnicalPointRefC();
      !point.IsNull())
    m_out.Attr("pntRef", m_names.Get(point));
  // LandXML puts the northing before the easting, so Y goes first.
  m_out.Text(Convert(U_Length, vertex.GetY()), 6).Text(Convert(U_Length, vertex.GetX()), 6);
  if (m_config.heights && !std::isnan(vertex.GetZ())) m_out.Text(Convert(U_Length, vertex.GetZ()), 6);
  m_out.Close();
}

// A non-null chainage marks a segment of an alignment. It adds the start station and arc radius,
// allows Spiral elements and drops heights from point lists.
void LxmlWriterC::WriteSegment(const GMP::SegmentC& segment, const double* chainage) {
  if (segment.IsEmpty()) return;
  const GMP::Point3DC &from = *segment.GetFromPoint(), &to = *segment.GetToPoint();
  const auto open = [&](const char* element) {
    m_out.Open(element);
    if (chainage) Attr("staStart", U_Length, *chainage);
  };
  if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(&segment)) {
    open("Curve");
    Attr("length", U_Length, arc->GetLength()).Attr("rot", arc->IsClockwise() ? "cw" : "ccw");
    if (chainage) Attr("radius", U_Length, std::abs(arc->GetRadius())).Attr("crvType", "arc");
    WriteVertex("Start", from);
    GMP::VertexC centre = arc->GetCentrePoint();
    // NaN keeps WriteVertex from writing a height, so the centre has plan coordinates only. The
    // change is made on a copy, not on the arc.
    centre.SetZ(GMP::NaN());
    WriteVertex("Center", centre, false);
    WriteVertex("End", to);
    // The point an arc passes through has no element of its own in Curve, so its reference goes
    // into a feature.
    if (const auto* middle = arc->GetMiddlePoint(); middle && middle->GetID() > 0)
      if (const auto point = m_job.Get<DbTechnicalPointC>(uint32_t(middle->GetID())); !point.IsNull()) {
        OpenFeature("mid");
        Property("pntRef", m_names.Get(point));
        CloseFeature();
      }
  } else if (const auto* spiral = dynamic_cast<const GMP::TransitionCurveC*>(&segment); spiral && chainage) {
    // A radius of NaN stands for a straight end of the spiral and is passed on as infinity.
    const auto radius = [](double r) { return std::isnan(r) ? std::numeric_limits<double>::infinity() : r; };
    open("Spiral");
    Attr("length", U_Length, spiral->GetLength());
    Attr("radiusStart", U_Length, radius(spiral->GetStartRadius()));
    Attr("radiusEnd", U_Length, radius(spiral->GetEndRadius())).Attr("rot", spiral->IsClockwise() ? "cw" : "ccw");
    // Other types of transition curve are written without spiType.
    constexpr std::pair<int, const char*> laws[] = {
        {GMP::GeometryBaseC::GT_Clothoid, "clothoid"}, {12, "cubic"}, {19, "bloss"}};
    for (const auto& [type, name] : laws)
      if (segment.GetGeometryType() == type) m_out.Attr("spiType", name);
    WriteVertex("Start", from);
    // The intersection of the tangents is a computed point, so no reference is looked up for it.
    WriteVertex("PI", spiral->GetTangentPoint(), false);
    WriteVertex("End", to);
  } else if (const auto* curve = dynamic_cast<const GMP::MultipointCurveC*>(&segment)) {
    open("IrregularLine");
    WriteVertex("Start", from);
    WriteVertex("End", to);
    const bool withHeights = m_config.heights && !chainage;
    const auto write = [&](const GMP::VertexC& v) {
      m_out.Text(Convert(U_Length, v.GetY()), 6).Text(Convert(U_Length, v.GetX()), 6);
      // In a 3D list each point needs three numbers, or the reader would lose count; a missing
      // height therefore becomes 0 here, whereas WriteVertex leaves it out.
      if (withHeights) m_out.Text(std::isnan(v.GetZ()) ? 0 : Convert(U_Length, v.GetZ()), 6);
    };
    m_out.Open(withHeights ? "PntList3D" : "PntList2D");
    // The list runs from end to end: a curve with three inner points gives five entries.
    write(from);
    for (int i = 0; i < curve->GetPointCount(); ++i)
      if (GMP::Point3DC inner; curve->GetPoint(i, inner) >= 0) write(inner);
    write(to);
    m_out.Close();
  } else {
    // Segments of the remaining types are reduced to a straight between their ends, including a
    // transition curve outside an alignment that is not a MultipointCurveC.
    open("Line");
    WriteVertex("Start", from);
    WriteVertex("End", to);
  }
  m_out.Close();
}

// ---------------------------------------------------------------- alignments

bool LxmlWriterC::WriteTagAlignments(const StringC& name) { return m_out.Open("Alignments").Attr("name", name), true; }
bool LxmlWriterC::WriteTagAlignmentsClose() { return m_out.Close(), true; }

bool LxmlWriterC::WriteTagAlignment(const AlignmentS& a) {
  if (!a.line || a.line->IsEmpty()) return false;
  m_out.Open("Alignment").Attr("name", a.name);
  Attr("staStart", U_Length, a.start + a.shift);
  Attr("length", U_Length, a.line->GetLength());
  m_out.Open("CoordGeom");
  // The running station of the next segment. With start 100, shift 1000 and segments of 25 and 40
  // m, the segments start at 1100 and 1125, and the value ends at 1165.
  double chainage = a.start + a.shift;
  for (int part = 0; part < a.line->GetPathCount(); ++part) {
    Ptr<GMP::PathC> path;
    if (a.line->GetPath(part, path) < 0 || !path) continue;
    // A part with a start station of its own resets the count, so a gap between parts doesn't
    // carry on from the length before it. Parts beyond the list continue the running value.
    if (size_t(part) < a.partStarts.size()) chainage = a.partStarts[size_t(part)] + a.shift;
    for (int i = 0; i < path->GetSegmentCount(); ++i) {
      Ptr<GMP::SegmentC> segment;
      if (path->GetSegment(i, segment) < 0 || !segment) continue;
      WriteSegment(*segment, &chainage);
      chainage += segment->GetLength();
    }
  }
  m_out.Close();
  // Profile stations count from the start of the alignment, so the start of the first part and the
  // shift are handed over as an offset.
  if (const GMP::Polyline2DC* profile = std::as_const(*a.line).GetProfile(); profile && !profile->IsEmpty())
    WriteProfile(*profile, (a.partStarts.empty() ? a.start : a.partStarts[0]) + a.shift);
  WriteEquations(a);
  m_out.Close();
  return true;
}

void LxmlWriterC::WriteProfile(const GMP::Polyline2DC& profile, double offset) {
  const auto write = [&](const char* element, const GMP::VertexC& at, std::optional<double> length = {},
                         std::optional<double> radius = {}) {
    m_out.Open(element);
    if (length) Attr("length", U_Length, *length);
    if (radius) Attr("radius", U_Length, *radius);
    m_out.Text(Convert(U_Length, at.GetX() + offset), 6).Text(Convert(U_Length, at.GetY()), 6).Close();
  };
  m_out.Open("Profile").Open("ProfAlign").Attr("name", "");
  // True while the end of the last straight is still unwritten. The next segment starts there and
  // writes it. A straight, a parabola and a straight give PVI, PVI at the start of the parabola,
  // ParaCurve, PVI at its end and a last PVI.
  bool afterLine = false;  // a point between two straights stands once
  for (int i = 0; i < profile.GetSegmentCount(); ++i) {
    Ptr<GMP::SegmentC> segment;
    if (profile.GetSegment(i, segment) < 0 || !segment || segment->IsEmpty()) continue;
    if (const auto* parabola = dynamic_cast<const GMP::Parabola2C*>(segment.Get())) {
      if (afterLine) write("PVI", *segment->GetFromPoint());
      write("ParaCurve", parabola->GetVertexPoint(), parabola->GetLength());
      afterLine = false;
    } else if (const auto* arc = dynamic_cast<const GMP::CircularArcC*>(segment.Get())) {
      if (afterLine) write("PVI", *segment->GetFromPoint());
      const GMP::Point3DC &a = *arc->GetFromPoint(), &b = *arc->GetToPoint();
      // An arc is placed by the point where its end tangents meet, found by going from its start
      // along the start direction by radius times tan(angle / 2). Radius 1000 and a central angle
      // of 0.1 rad give about 50.04.
      const double tangent = std::abs(arc->GetRadius()) * std::tan(arc->GetCentralAngle() / 2),
                   direction = arc->GetStartDirection();
      write("CircCurve",
            GMP::VertexC(a.GetX() + tangent * std::cos(direction), a.GetY() + tangent * std::sin(direction), b.GetZ()),
            arc->GetLength(), std::abs(arc->GetRadius()));
      afterLine = false;
    } else {
      write("PVI", *segment->GetFromPoint());
      afterLine = true;
      // No segment follows to write the end of the last straight, so it is written here.
      if (i + 1 == profile.GetSegmentCount()) write("PVI", *segment->GetToPoint());
    }
  }
  m_out.Close().Close();
}

void LxmlWriterC::WriteEquations(const AlignmentS& a) {
  // Internal stations run on without jumps. With back 150 and ahead 200, the first equation has
  // internal station 150 and leaves a sum of -50; a second one with back 300 then gets 250.
  double sum = 0;  // of the jumps before
  for (const auto& [ahead, back] : a.equations) {
    // Equations are stored as ten-thousandths of a metre. The shift is added to both values, so it
    // cancels out in the sum of jumps.
    const double to = ahead / 10000.0 + a.shift, from = back / 10000.0 + a.shift;
    m_out.Open("StaEquation");
    Attr("staAhead", U_Length, to);
    Attr("staBack", U_Length, from);
    Attr("staInternal", U_Length, from + sum);
    m_out.Close();
    sum += from - to;
  }
}
}
