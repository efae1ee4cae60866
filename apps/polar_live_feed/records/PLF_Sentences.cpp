#include "records/PLF_Sentences.h"

#include "base/Clock.h"
#include "base/Zeta.h"
#include "geometry/Cvt.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "gui/ValueText.h"
#include "link/IO_Lines.h"

namespace PLF {
namespace {
struct CalendarS {
  int year, month, day, hour, minute;
  double second;
  explicit CalendarS(double time) { ZETA::MjdToCalendar(time, year, month, day, hour, minute, second); }
};

std::string Two(int number) { return IO::ToDecimals(number, 0, 2); }
std::string Seconds(double second, int decimals) {
  const double last = 60 - std::pow(10, -decimals);  // never a 60th one
  return IO::ToDecimals(std::min(second, last), decimals, decimals + 3);
}
std::string Metres(double value) { return value > SDI::NO_HEIGHT ? IO::ToDecimals(value, 3) : ""; }

CalendarS ToUtc(double localTime) {
  const BSS::ClockC& clock = BSS::ClockC::Instance();
  return CalendarS(localTime + clock.NowUtc() - clock.Now());
}
std::string UtcTime(double localTime) {
  const CalendarS utc = ToUtc(localTime);
  return Two(utc.hour) + Two(utc.minute) + Seconds(utc.second, 2);
}

std::string Close(const std::string& fields) {
  return "$" + fields + "*" + IO::HexByte(IO::XorChecksum(fields)) + "\r\n";
}

bool ToGeodetic(SDI::PositionC& position) {
  try {
    CVT::ConverterC(position.GetCRS()).ToWgs84Geodetic(position);
    return position.GetNumOfDimensions() >= 2;
  } catch (const CVT::ErrorC&) {
    return false;
  }
}

// ddmm.mmmmmmm,N
std::string Degrees(double rad, int width, const char* sides) {
  constexpr int64_t parts = 10'000'000, degree = 60 * parts;
  const int64_t all = std::llround(std::abs(rad) * 180 / std::numbers::pi * double(degree));
  return IO::ToDecimals(double(all / degree), 0, width) + IO::ToDecimals(double(all % degree) / parts, 7, 10) + "," +
         sides[rad > 0 ? 0 : 1];
}

double GetGeoidSeparation(const SDI::PositionC& position) {
  SDI::PositionC above = position, sea = position;
  try {
    const CVT::ConverterC converter(position.GetCRS());
    if (converter.ToEllipsoidal(above) && converter.ToOrthometric(sea)) return above.GetOrd3() - sea.GetOrd3();
  } catch (const CVT::ErrorC&) {
  }
  return 0;
}

struct EllipseS {
  double major = 0, minor = 0, azimuth = 0;  // metres; degrees clockwise from north
};

EllipseS ComputeEllipse(double north, double both, double east) {
  const double root = std::hypot(north - east, 2 * both);
  const double large = (north + east + root) / 2, small = (north + east - root) / 2;
  EllipseS ellipse;
  if (large > 0 && small > 0) ellipse = {std::sqrt(large), std::sqrt(small), 0};
  if (std::abs(both) > 1e-14)
    ellipse.azimuth = std::atan2(large - north, both) * 180 / std::numbers::pi;
  else if (east - north > 1e-14)
    ellipse.azimuth = 90;
  return ellipse;
}
}

std::string WriteGga(const StreamPointS& point) {
  SDI::PositionC place = point.position;
  const std::string begin = "GPGGA," + UtcTime(point.time);
  if (!ToGeodetic(place)) return Close(begin + ",,,,,,,,,,,,,");
  return Close(begin + "," + Degrees(place.GetOrd1(), 2, "NS") + "," + Degrees(place.GetOrd2(), 3, "EW") +
               ",4,10,1.0," + Metres(point.position.GetOrd3()) + ",M," +
               IO::ToDecimals(GetGeoidSeparation(point.position), 2) + ",M,0.0,0001");
}

std::string WriteGridGga(const StreamPointS& point) {
  SDI::PositionC grid;
  const std::string begin = "GPGGA," + UtcTime(point.time);
  if (!CVT::TryToLocalGrid(point.position, grid)) return Close(begin + ",,,,,,,,,,,,,");
  return Close(begin + "," + Metres(grid.GetOrd1()) + ",N," + Metres(grid.GetOrd2()) + ",E,4,10,1.0," +
               Metres(grid.GetOrd3()) + ",M,0.0,M,0.0,0001");
}

std::string WriteGst(const StreamPointS& point) {
  SDI::PositionC place = point.position;
  const std::string begin = "GPGST," + UtcTime(point.time);
  if (!ToGeodetic(place)) return Close(begin + ",,,,,,,");
  const SDI::QualityC& quality = place.GetQuality();
  const auto& q = quality.GetCovariance();
  const double variance = quality.GetScale() * quality.GetScale();
  const unsigned known = quality.GetValidFlags();
  const double north = known & SDI::QualityC::QV_First ? q[0] * variance : 0;
  const double east = known & SDI::QualityC::QV_Second ? q[3] * variance : 0;
  const double height = known & SDI::QualityC::QV_Height ? q[5] * variance : 0;
  const EllipseS ellipse = north > 0 && east > 0 ? ComputeEllipse(north, q[1] * variance, east) : EllipseS();
  std::string fields = begin;
  for (const double value : {std::sqrt(std::max(north + east + height, 0.0)), ellipse.major, ellipse.minor,
                             ellipse.azimuth, std::sqrt(north), std::sqrt(east), std::sqrt(height)})
    fields += "," + IO::ToDecimals(value, 4);
  return Close(fields);
}

std::string WritePjk(const StreamPointS& point) {
  const CalendarS utc = ToUtc(point.time);
  const std::string begin =
      "PTNL,PJK," + UtcTime(point.time) + "," + Two(utc.day) + "." + Two(utc.month) + "." + Two(utc.year);
  SDI::PositionC grid;
  if (!CVT::TryToLocalGrid(point.position, grid)) return Close(begin + ",,,,,,,,,");
  const auto withSign = [](double value) { return (value < 0 ? "" : "+") + Metres(value); };
  const std::string height = Metres(grid.GetOrd3());
  return Close(begin + "," + withSign(grid.GetOrd1()) + ",N," + withSign(grid.GetOrd2()) + ",E,15,50,1.0," +
               (height.empty() ? "" : "GHT" + withSign(grid.GetOrd3())) + ",M");
}

std::string WriteAcoustic(const StreamPointS& point, bool eastingFirst) {
  SDI::PositionC grid;
  const std::string begin = "PSIMSSB," + UtcTime(point.time) + "," + IO::ToField(point.id, 63);
  if (!CVT::TryToLocalGrid(point.position, grid)) return Close(begin + ",V,,,,,,,,,,,");
  double quality = -1;
  if (!grid.GetQuality().GetCQ(3, quality)) quality = -1;
  const std::string north = Metres(grid.GetOrd1()), east = Metres(grid.GetOrd2());
  return Close(begin + ",A,,C," + (eastingFirst ? "H,M," + east + "," + north : "N,M," + north + "," + east) + "," +
               Metres(grid.GetOrd3()) + "," + IO::ToDecimals(quality, 2) + ",N,,");
}

std::string WriteOs(const StreamPointS& point, bool eastingFirst) {
  SDI::PositionC grid;
  const std::string begin = "$OS," + IO::ToField(point.id, 63) + ",";
  if (!CVT::TryToLocalGrid(point.position, grid)) return begin + ",,,,\r\n";
  const std::string north = FormatLength(grid.GetOrd1()), east = FormatLength(grid.GetOrd2());
  return begin + (eastingFirst ? east + "," + north : north + "," + east) + "," + FormatLength(grid.GetOrd3()) + "," +
         FormatDate(point.time) + "," + FormatTime(point.time, 2) + "\r\n";
}

// ---- as the screen shows them

std::string FormatDate(double day) {
  const CalendarS date(day);
  switch (GUI::ConfigC::Instance()->GetDateFormat()) {
    case 0:
      return Two(date.day) + "." + Two(date.month) + "." + Two(date.year);
    case 1:
      return Two(date.month) + "/" + Two(date.day) + "/" + Two(date.year);
    default:
      return Two(date.year) + "/" + Two(date.month) + "/" + Two(date.day);
  }
}

std::string FormatTime(double day, int decimals) {
  const CalendarS time(day);
  const bool isHalfDay = GUI::ConfigC::Instance()->GetTimeFormat() == 1;
  return Two(time.hour) + ":" + Two(time.minute) + ":" + Seconds(time.second, decimals) +
         (!isHalfDay        ? ""
          : time.hour >= 12 ? "pm"
                            : "am");
}

// A plain number, also where the screen shows feet and inches.
std::string FormatLength(double metres) {
  double unit = 1;
  GUI::String2Value(L"1", GUI::ComboLineCtrlC::IC_Distance, unit);
  return metres > SDI::NO_HEIGHT ? IO::ToDecimals(metres / unit, GUI::ConfigC::Instance()->GetDecimalPlacesDistance())
                                 : "";
}
}
