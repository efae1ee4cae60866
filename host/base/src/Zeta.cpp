#include "base/Zeta.h"

#include <ctime>

#include "base/Assert.h"
#include "base/Clock.h"

namespace ZETA {
namespace {
constexpr double DAY_S = 86400, MJD_1970 = 40587;

struct RatioT {
  double metres, units;  // so many metres are so many units
};
constexpr std::array<RatioT, 8> LENGTHS = {{{1, 1},
                                            {1000, 1},
                                            {5280, M_TO_USFOOT},
                                            {1, M_TO_USFOOT},
                                            {0.3048, 1},
                                            {1, M_TO_USFOOT * 12},
                                            {0.0254, 1},
                                            {1, 1000}}};

constexpr int PACKED = 3;
constexpr std::array<double, 6> FULL_CIRCLES = {2 * PI, 400, 360, 0, 6400, 6000};

// Removes the noise of binary fractions next to whole numbers, which would turn a whole minute into 59.99999 seconds.
double Snap(double v) { return std::fabs(v - std::round(v)) < 1e-7 ? std::round(v) : v; }

double PackedToDegrees(double packed) {
  const double digits = Snap(std::fabs(packed) * 10000);  // dddmmss.s
  const double degrees = std::floor(digits / 10000), minutes = std::floor((digits - degrees * 10000) / 100);
  return std::copysign(degrees + minutes / 60 + (digits - degrees * 10000 - minutes * 100) / 3600, packed);
}

double DegreesToPacked(double value) {
  const double all = Snap(std::fabs(value) * 3600);
  const double degrees = std::floor(all / 3600), minutes = std::floor((all - degrees * 3600) / 60);
  return std::copysign(degrees + minutes / 100 + (all - degrees * 3600 - minutes * 60) / 10000, value);
}

// Days since 1970-01-01 of the Gregorian calendar, which is used before its introduction too.
std::chrono::sys_days ToDays(int y, int mo, int d) {
  return std::chrono::sys_days(std::chrono::year(y) / mo / 1) + std::chrono::days(d - 1);
}
}

double ConvertLength(double v, int from, int to) {
  const int count = static_cast<int>(LENGTHS.size());
  if (!QTN_ASSERT(from >= 0 && from < count && to >= 0 && to < count) || from == to) return v;
  return v * LENGTHS[from].metres / LENGTHS[from].units * LENGTHS[to].units / LENGTHS[to].metres;
}

double ConvertAngle(double v, int from, int to) {
  const int count = static_cast<int>(FULL_CIRCLES.size());
  if (!QTN_ASSERT(from >= 0 && from < count && to >= 0 && to < count) || from == to) return v;
  if (from == PACKED) return ConvertAngle(PackedToDegrees(v), 2, to);
  if (to == PACKED) return DegreesToPacked(ConvertAngle(v, from, 2));
  return v * FULL_CIRCLES[to] / FULL_CIRCLES[from];
}

double VElevationRad2VZenithRad(double v) { return PI / 2 - v; }
double VZenithRad2VElevationRad(double v) { return PI / 2 - v; }

double CalendarToMjd(int y, int mo, int d, int h, int mi, double s) {
  const double days = static_cast<double>(ToDays(y, mo, d).time_since_epoch().count()) + MJD_1970;
  return days + (h * 3600 + mi * 60 + s) / DAY_S;
}

void MjdToCalendar(double mjd, int& y, int& mo, int& d, int& h, int& mi, double& s) {
  y = mo = d = h = mi = 0;
  s = 0;
  if (!QTN_ASSERT(std::fabs(mjd) < 1e7)) return;
  double day = std::floor(mjd);
  double seconds = std::round((mjd - day) * DAY_S * 1e5) / 1e5;  // a day number resolves about a microsecond
  if (seconds >= DAY_S) {
    ++day;
    seconds = 0;
  }
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(static_cast<int>(day - MJD_1970)))};
  y = static_cast<int>(date.year());
  mo = static_cast<int>(static_cast<unsigned>(date.month()));
  d = static_cast<int>(static_cast<unsigned>(date.day()));
  h = static_cast<int>(seconds / 3600);
  mi = static_cast<int>((seconds - h * 3600) / 60);
  s = seconds - h * 3600 - mi * 60;
  s = std::round(s * 1e5) / 1e5;
}

double JoinDateAndTime(double date, double time) { return std::floor(date) + (time - std::floor(time)); }

double MinOleDateTimeAsMjd() { return CalendarToMjd(100, 1, 1); }
double MaxOleDateTimeAsMjd() { return CalendarToMjd(9999, 12, 31); }

double FromFileTime(std::filesystem::file_time_type time) {
  const auto utc = std::chrono::file_clock::to_sys(time).time_since_epoch();
  const double mjd = MJD_1970 + std::chrono::duration<double>(utc).count() / DAY_S;
  const BSS::ClockC& clock = BSS::ClockC::Instance();
  if (clock.IsManual()) return mjd + (clock.Now() - clock.NowUtc());
  const std::time_t seconds = std::chrono::duration_cast<std::chrono::seconds>(utc).count();
  std::tm local{};
  localtime_r(&seconds, &local);
  return mjd + static_cast<double>(local.tm_gmtoff) / DAY_S;
}
}
