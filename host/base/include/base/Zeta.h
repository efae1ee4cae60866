#pragma once
#include "base/Std.h"

namespace ZETA {
constexpr double PI = 3.14159265358979323846, M_TO_USFOOT = 3.28083333333, M_TO_FOOT = 1 / 0.3048;
// 0 metre, 1 kilometre, 2 US mile, 3 US foot, 4 international foot, 5 US inch, 6 international inch, 7
// millimetre
double ConvertLength(double v, int from, int to);
// 0 radian, 1 gon, 2 decimal degree, 3 packed degrees (1°30' is 1.30), 4 mil (6400), 5 mil (6000)
double ConvertAngle(double v, int from, int to);
double VElevationRad2VZenithRad(double);
double VZenithRad2VElevationRad(double);                                        // pi/2 - v
void SplitSexagesimal(double rad, int& sign, int& deg, int& min, double& sec);  // nothing rounded
// "the host's rounding": nearest multiple, halves away from zero; step 0 or NaN: unchanged
double RoundTo(double v, double step);
// calendar of day values
double CalendarToMjd(int y, int mo, int d, int h = 0, int mi = 0, double s = 0);
void MjdToCalendar(double, int& y, int& mo, int& d, int& h, int& mi, double& s);
double JoinDateAndTime(double date, double time);  // whole days of the first, fraction of the second
constexpr int GPS_LEAP_SECONDS = 18;               // GPS time minus UTC, since 2017
// 44244 + 7 weeks + ...; minus the leap seconds: UTC. DeskLink, Dader, the cadastral export
double GpsToMjd(int week, uint32_t msOfWeek, int leapSeconds = 0);
// first day of the year 100, last of 9999: "no limit" in time filters
double MinOleDateTimeAsMjd();
double MaxOleDateTimeAsMjd();
// rounded to whole seconds; all parts negative for a negative span
void SplitSpan(double days, int& d, int& h, int& m, int& s);
// local time, so that it compares with ClockC::Now and job stamps
double FromFileTime(std::filesystem::file_time_type);
}
