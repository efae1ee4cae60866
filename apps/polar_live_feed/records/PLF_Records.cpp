#include "records/PLF_Records.h"

#include "PLF_Texts.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/ValueText.h"
#include "link/IO_Lines.h"
#include "measure/MeasResults.h"
#include "measure/RlxRecord.h"

namespace PLF {
namespace {
std::string Angle(double rad) { return IO::ToDecimals(rad, 12); }

// %R8P,0,0:0,...: as the answer to a request
std::string WriteReply(const StreamPointS& point, bool withDistance) {
  const TPI::MeasDataC& data = point.data;
  const std::string stamp = std::to_string(data.GetTimeStampMs());
  const std::string cross = Angle(data.GetInclinationCross()), length = Angle(data.GetInclinationLength());
  const std::string begin = "%R8P,0,0:0," + Angle(data.GetHzAngle()) + "," + Angle(data.GetVAngle()) + ",0.0,";
  if (!withDistance) return begin + stamp + "," + cross + "," + length + ",0.0,0,0\r\n";
  return begin + cross + "," + length + ",0.0," + IO::ToDecimals(data.GetSlopeDist(), 4) + "," + stamp + "\r\n";
}

std::string WriteWords(const StreamPointS& point, const std::vector<int>& words, bool isWide, unsigned number) {
  const GUI::ConfigC& screen = *GUI::ConfigC::Instance();
  RLX::StreamFormatS format;
  format.words = words;
  format.wide = isWide;
  format.counted = true;
  format.length = RLX::LengthUnit(screen.GetDistanceUnit(), screen.GetDecimalPlacesDistance());
  constexpr double likeAFoot = 1e-3;  // the two kinds of feet differ by less, other units by more
  if (double unit = 0;
      GUI::String2Value(L"1", GUI::ComboLineCtrlC::IC_Distance, unit) && std::abs(unit - format.foot) < likeAFoot)
    format.foot = unit;
  static const std::map<int, RLX::UnitT> angles = {
      {0, RLX::RU_Gon}, {1, RLX::RU_Sexagesimal}, {2, RLX::RU_Degree}, {3, RLX::RU_Mil}};
  const auto angle = angles.find(screen.GetAngleUnit());
  if (angle != angles.end())
    format.angle = angle->second;
  else if (std::ranges::find_first_of(words, std::array{21, 22}) != words.end())
    return {};
  RLX::MeasurementS measurement = TBL::GetRlxMeasurement(point.id.Right(isWide ? 16 : 8), point.data, point.position);
  measurement.number = number;
  StringC line;
  return RLX::FormatMeasurement(measurement, format, line) ? line.ToAscii() + "\r\n" : "";
}

struct TextS {
  bool eastingFirst = false, withAngles = false, withStamp = false;
  int decimals = 2;  // of the seconds
};

std::string WriteText(const StreamPointS& point, const TextS& text) {
  const SDI::PositionC& place = point.position;
  const std::string north = FormatLength(place.GetOrd1()), east = FormatLength(place.GetOrd2());
  std::string record = IO::ToField(point.id, 63) + "," + (text.eastingFirst ? east : north) + "," +
                       (text.eastingFirst ? north : east) + "," + FormatLength(place.GetOrd3()) + ",";
  if (text.withAngles)
    record += Angle(point.data.GetHzAngle()) + "," + Angle(point.data.GetVAngle()) + "," +
              IO::ToDecimals(point.data.GetSlopeDist(), 4) + "," + std::to_string(point.data.GetEDMKind()) + "," +
              std::to_string(point.data.GetEDMMode()) + ",";
  record += FormatDate(point.time) + "," + FormatTime(point.time, text.decimals);
  if (text.withStamp) record += "," + std::to_string(point.data.GetTimeStampMs());
  return record + "\r\n";
}
}

std::vector<std::pair<int, StringC>> GetStreamFormats() {
  const std::pair<int, TextTokenT> formats[] = {
      {1, V_PLF_PARLANCE_FULL}, {2, V_PLF_RLX_ALL},          {3, V_PLF_RLX_ANGLES},     {4, V_PLF_RLX_COORDINATES},
      {5, V_PLF_PTNEHT},        {6, V_PLF_PTENHT},           {7, V_PLF_NMEA_GGA},       {8, V_PLF_GRID_GGA},
      {22, V_PLF_NMEA_GST},     {9, V_PLF_RLX_ANGLES_8},     {10, V_PLF_RLX_ANGLES_16}, {11, V_PLF_PTNEHTTIME},
      {12, V_PLF_PTENHTTIME},   {13, V_PLF_PARLANCE_ANGLES}, {14, V_PLF_NEHTPSDATE},    {20, L_PLF_NEHTPSDATE_HP},
      {15, V_PLF_ENHTPSDATE},   {21, L_PLF_ENHTPSDATE_HP},   {16, V_PLF_ACOUSTIC_EN},   {17, L_PLF_ACOUSTIC_EN_CS},
      {18, V_PLF_ACOUSTIC_XY},  {19, L_PLF_ACOUSTIC_XY_CS},  {23, L_PLF_NMEA_PJK}};
  std::vector<std::pair<int, StringC>> offered;
  for (const auto& [format, token] : formats) offered.emplace_back(format, Text(token));
  return offered;
}

std::string FormatRecord(int format, const StreamPointS& point, unsigned number) {
  switch (format) {
    case 1:
    case 13:
      return WriteReply(point, format == 1);
    case 2:
      return WriteWords(point, {11, 21, 22, 31, 51, 81, 82, 83, 87}, false, number);
    case 3:
      return WriteWords(point, {11, 21, 22, 31, 51, 87}, true, number);
    case 4:
      return WriteWords(point, {11, 81, 82, 83, 87}, true, number);
    case 9:
    case 10:
      return WriteWords(point, {11, 21, 22, 31, 51}, format == 10, number);
    case 5:
    case 6:
      return WriteText(point, {.eastingFirst = format == 6});
    case 11:
    case 12:
      return WriteText(point, {.eastingFirst = format == 12, .withStamp = true});
    case 14:
    case 15:
      return WriteText(point, {.eastingFirst = format == 15, .withAngles = true, .withStamp = true, .decimals = 3});
    case 20:
    case 21:
      return WriteText(point, {.eastingFirst = format == 21, .withAngles = true, .withStamp = true, .decimals = 8});
    case 7:
      return WriteGga(point);
    case 8:
      return WriteGridGga(point);
    case 16:
    case 17:
      return WriteAcoustic(point, false);
    case 18:
    case 19:
      return WriteAcoustic(point, true);
    case 22:
      return WriteGga(point) + WriteGst(point);
    case 23:
      return WritePjk(point);
    default:
      return {};
  }
}

std::string FormatSerialOutput(const StreamPointS& point) {
  TBL::RlxOutputS output;
  output.Load();
  StringC line;
  return TBL::FormatRlxOutput(output, TBL::GetRlxMeasurement(point.id, point.data, point.position), line)
             ? line.ToAscii() + "\r\n"
             : "";
}
}
