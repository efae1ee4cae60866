#include "RTK_CoordSystem.h"

#include "RTK_Values.h"
#include "geometry/Cvt.h"
#include "gui/ComboLine.h"
#include "job/Values.h"

namespace RTK {
namespace {
using WordsT = std::map<std::string_view, TextTokenT>;

StringC GetChoice(TextTokenT first, int index, int count) {  // tokens that follow each other
  return Text(index >= 0 && index < count ? TextTokenT(first + index) : M_RTK_UNDEFINED);
}

// A word of the job's description of its system: in the words of the catalogue, else as it is.
StringC Translate(const WordsT& words, const std::string& word) {
  if (const auto found = words.find(word); found != words.end()) return Text(found->second);
  StringC text(word);
  if (!text.IsEmpty()) text.SetAt(0, wchar_t(std::towupper(wint_t(text.GetAt(0)))));
  text.Replace(L"Sigma", L"Sigma ");
  return text;
}

StringC GetLabel(const std::string& parameter) {
  static const WordsT labels{{"falseE", M_RTK_FALSE_EASTING},
                             {"falseN", M_RTK_FALSE_NORTHING},
                             {"lambda0", M_RTK_LAMBDA},
                             {"phi0", M_RTK_PHI},
                             {"zoneWidth", M_RTK_ZONE_WIDTH},
                             {"scale0", M_RTK_SCALE},
                             {"hemisphere", M_RTK_HEMISPHERE},
                             {"zoneNumber", M_RTK_ZONE_NUMER},
                             {"customizedProjectionKind", M_RTK_NAME},
                             {"angle", M_RTK_ANGLE},
                             {"angleChoice", M_RTK_ANGLE_CHOICE},
                             {"rotation", M_RTK_ROTATION},
                             {"rotationX", M_RTK_ROTATION_X},
                             {"rotationY", M_RTK_ROTATION_Y},
                             {"rotationZ", M_RTK_ROTATION_Z},
                             {"rotationOriginalX", M_RTK_ROTATION_ORG_X},
                             {"rotationOriginalY", M_RTK_ROTATION_ORG_Y},
                             {"rotationOriginalZ", M_RTK_ROTATION_ORG_Z},
                             {"shiftdX", M_RTK_SHIFT_DX},
                             {"shiftdY", M_RTK_SHIFT_DY},
                             {"shiftdZ", M_RTK_SHIFT_DZ},
                             {"scale", M_RTK_SCALE},
                             {"heightKind", M_RTK_HEIGHT_KIND},
                             {"transformationModel", M_RTK_MODEL_KIND},
                             {"characteristicDistance", M_RTK_CHAR_DISTANCE},
                             {"observations", M_RTK_OBSERVATIONS},
                             {"positions", M_RTK_POSITIONS}};
  return Translate(labels, parameter);
}

StringC GetValue(const std::string& word) {
  static const WordsT values{{"north", M_RTK_NORTH},
                             {"south", M_RTK_SOUTH},
                             {"undefined", M_RTK_UNDEFINED},
                             {"unknown", M_RTK_UNDEFINED},
                             {"ellipsoidal", M_RTK_ELLIPSOIDAL},
                             {"orthometric", M_RTK_ORTHOMETRIC},
                             {"bursaWolf", M_RTK_BURSAWOLF},
                             {"molodensky", M_RTK_MOLODENSKY}};
  return Translate(values, word);
}

StringC FormatMetres(double metres) { return StringC::Formatted(L"%.12g m", metres); }

bool IsLength(const QVB::ParamT& parameter) {  // of the coefficients, those that are added
  const std::string_view name = parameter.name;
  return parameter.kind == QVB::PK_Length || name == "A0" || name == "B0" || name == "parA";
}

void WriteParameters(WriterI& report, const std::vector<QVB::ParamT>& parameters) {
  for (const QVB::ParamT& p : parameters) {
    const std::string name = p.name;
    if (name == "phi") continue;  // the one parallel of a cone: its latitude of origin
    const StringC label = GetLabel(name);
    if (p.kind == QVB::PK_Text)
      report.WriteField(label, GetValue(p.text.ToUtf8()));
    else if (p.kind == QVB::PK_Angle || p.kind == QVB::PK_LatLong)
      report.WriteField(label, FormatParameter(p.value));
    else if (name.starts_with("shift"))
      report.WriteField(label, StringC::Formatted(L"%f m.", p.value));
    else if (IsLength(p))
      report.WriteField(label, FormatMetres(p.value));
    else
      report.WriteField(label, p.value);
  }
}

void WriteProjection(WriterI& report, const ODM::DbProjectionRefC& projection, bool writeName = true) {
  if (!projection.IsValid()) return;
  constexpr int KINDS = 11;
  if (writeName) report.WriteField(Text(M_RTK_C_PROJECTION_NAME), projection->GetName());
  report.WriteField(Text(M_RTK_TYPE), GetChoice(M_RTK_TV_MERCATOR, projection->GetProjectionKind() - 1, KINDS));
  WriteParameters(report, QVB::DescribeProjection(projection));
}

void WriteTransformation(WriterI& report, const ODM::DbTransformationRefC& transformation, bool writeName = true) {
  if (!transformation.IsValid()) return;
  constexpr int KINDS = 6;
  if (writeName) report.WriteField(Text(M_RTK_NAME), transformation->GetName());
  report.WriteField(Text(M_RTK_TYPE), GetChoice(M_RTK_HELMERT3D, transformation->GetTransformationKind() - 1, KINDS));
  WriteParameters(report, QVB::DescribeTransformation(transformation));
  const auto* hybrid = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(transformation->GetParameter());
  if (!hybrid) return;
  report.WriteHeading3(Text(M_RTK_LOCATION_TRANSFORMATION));
  WriteTransformation(report, hybrid->GetLocationTransformation(), false);
  report.WriteHeading3(Text(M_RTK_HEIGHT_TRANSFORMATION));
  WriteTransformation(report, hybrid->GetHeightTransformation(), false);
}

// ---------------------------------------------------------------- control points

using MatchT = ODM::DbMatchedPointC;
enum UsageT { U_Plan = 1, U_Height = 2 };

// Eastward, northward and up; along the axes when the place is stored so.
std::array<StringC, 3> FormatPlace(const SDI::PositionC& p) {
  const double height = p.GetOrd3() > SDI::NO_HEIGHT ? p.GetOrd3() : UNKNOWN;
  switch (p.GetCRS().GetSystemKind()) {
    case SDI::CrsC::CS_Cartesian:
      return {FormatLength(p.GetOrd1()), FormatLength(p.GetOrd2()), FormatLength(height)};
    case SDI::CrsC::CS_Geodetic:
      return {GUI::Value2String(p.GetOrd2(), GUI::ComboLineCtrlC::IC_Longitude),
              GUI::Value2String(p.GetOrd1(), GUI::ComboLineCtrlC::IC_Latitude), FormatLength(height)};
    default:
      return {FormatLength(p.GetOrd2()), FormatLength(p.GetOrd1()), FormatLength(height)};
  }
}

constexpr size_t COLUMNS = 11;  // name and place of the source, of the destination, residuals
using RowT = std::array<StringC, COLUMNS>;

void PutUsed(RowT& row, size_t column, const std::array<StringC, 3>& texts, int usage) {
  if (usage & U_Plan) row[column] = texts[0], row[column + 1] = texts[1];
  if (usage & U_Height) row[column + 2] = texts[2];
}

void BeginControlTable(WriterI& report, const std::vector<RowT>& rows, int heightKind) {
  constexpr int WIDTHS[COLUMNS] = {16, 12, 12, 12, 16, 12, 12, 12, 8, 8, 8};
  ColumnFormatsT formats;
  for (size_t i = 0; i < COLUMNS; ++i) {
    const bool isName = i == 0 || i == 4;
    int width = WIDTHS[i];
    for (const RowT& row : rows) width = std::max(width, row[i].GetLength());
    formats.push_back({isName ? AL_Left : AL_Right, width});
  }
  report.WriteHeading3(Text(M_RTK_TRANSF_CONTROL_PTS));
  report.BeginTable(formats);
  report.BeginRow();
  report.WriteHeaderCell(Text(M_RTK_SOURCE_POINT), 4);
  report.WriteHeaderCell(Text(M_RTK_DESTINATION_POINT), 4);
  report.WriteHeaderCell(Text(M_RTK_RESIDUALS), 3);
  const StringC height = heightKind == SDI::CrsC::HK_Ellipsoidal ? StringC(L"h") : Text(M_RTK_C_COORD_H);
  report.BeginRow();
  for (const StringC& header : {Text(M_RTK_NAME), StringC(L"X"), StringC(L"Y"), StringC(L"Z"), Text(M_RTK_NAME),
                                StringC(L"X"), StringC(L"Y"), height, StringC(L"X"), StringC(L"Y"), StringC(L"Z")})
    report.WriteHeaderCell(header);
}

void WriteControlPoints(WriterI& report, const ODM::DbTransformationRefC& transformation) {
  std::vector<RowT> rows;
  int heightKind = 0;
  for (const auto& record : transformation->GetControlPoints().Select()) {
    const MatchT& match = *record;
    const int usage = match.GetUsage();
    SDI::PositionC destination = match.GetDestination();
    CVT::TryToLocalGrid(destination, destination);
    if (rows.empty()) heightKind = destination.GetCRS().GetHeightKind();
    RowT& row = rows.emplace_back();
    row[0] = match.GetSourceName();
    PutUsed(row, 1, FormatPlace(match.GetSource()), usage | U_Height);
    row[4] = match.GetDestinationName();
    PutUsed(row, 5, FormatPlace(destination), usage);
    PutUsed(row, 8,
            {FormatLength(match.GetResidualEast()), FormatLength(match.GetResidualNorth()),
             FormatLength(match.GetResidualHeight())},
            usage);
  }
  if (rows.empty()) return;
  BeginControlTable(report, rows, heightKind);
  for (const RowT& row : rows) {
    report.BeginRow();
    for (const StringC& text : row) report.WriteCell(text);
  }
  report.EndTable();
  report.WriteText({});
}
}

// ---------------------------------------------------------------- chapter

void WriteCoordSystem(WriterI& report, const ODM::DbTransformationSetC& system) {
  report.WriteHeading1(Text(M_RTK_TITLE2));
  report.WriteField(Text(M_RTK_C_COORDINATE_SYSTEM), system.GetName());
  if (const auto ellipsoid = system.GetEllipsoid(); ellipsoid.IsValid()) {
    const double f = ellipsoid->GetFlattening();
    report.WriteField(Text(M_RTK_C_ELLIP_MODEL), ellipsoid->GetName());
    report.WriteField(Text(M_RTK_C_ELLIP_A), FormatMetres(ellipsoid->GetSemiMajorAxis()));
    report.WriteField(Text(M_RTK_C_ELLIP_F), f == 0 ? 0 : 1 / f);  // as everywhere, 0 for a sphere
  }
  if (const auto geoid = system.GetGeoidModel(); geoid.IsValid()) {
    report.WriteField(Text(M_RTK_GEOID_MODEL), geoid->GetName());
    report.WriteField(Text(M_RTK_FILE_NAME), geoid->GetFileName());
    report.WriteField(Text(M_RTK_DATUM_KIND), GetChoice(M_RTK_ETRF2000, geoid->GetDatumKind(), 3));
  }
  if (const auto shift = system.GetGridShiftModel(); shift.IsValid()) {
    report.WriteField(Text(M_RTK_GRID_SHIFT_MODEL), shift->GetName());
    report.WriteField(Text(M_RTK_FILE_NAME), shift->GetFileName());
    report.WriteField(Text(M_RTK_MODEL_KIND), GetChoice(M_RTK_CARTESIAN, shift->GetModelKind() - 1, 3));
  }

  const ODM::DbTransformationRefC datum = system.GetDatumTransformation(),
                                  projected = system.GetProjectedTransformation(),
                                  local = system.GetLocalTransformation();
  if (datum.IsValid()) {
    report.WriteHeading2(Text(M_RTK_DATUM_TRANSFORMATION));
    WriteTransformation(report, datum);
  }
  if (projected.IsValid()) {
    report.WriteHeading2(Text(M_RTK_PROJECTED_TRANSF));
    WriteTransformation(report, projected);
    WriteProjection(report, system.GetProjection(), system.GetSystemType() != CVT::CoordSystemDefC::CST_OneStep);
    WriteControlPoints(report, projected);
  } else if (system.GetProjection().IsValid()) {
    report.WriteHeading2(Text(M_RTK_PROJECTION));
    WriteProjection(report, system.GetProjection());
  }
  if (datum.IsValid() && !projected.IsValid()) WriteControlPoints(report, datum);
  if (local.IsValid()) {
    report.WriteHeading1(Text(M_RTK_TITLE3));
    WriteTransformation(report, local);
    WriteControlPoints(report, local);
  }
}
}
