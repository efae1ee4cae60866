#pragma once
#include "base/Std.h"

// Units and dates. Days are Modified Julian Dates.
namespace ZETA {
constexpr double PI = 3.14159265358979323846, M_TO_USFOOT = 3.28083333333;

// ---- Lengths and angles

// Units: 0 metre, 1 kilometre, 2 US mile, 3 US foot, 4 international foot, 5 US inch, 6 international inch, 7
// millimetre.
double ConvertLength(double v, int from, int to);
// Units: 0 radian, 1 gon, 2 decimal degree, 3 packed degrees (1°30' is 1.30), 4 mil (6400), 5 mil (6000).
double ConvertAngle(double v, int from, int to);
// An angle above the horizon from one below the zenith, and back.
double VElevationRad2VZenithRad(double);
double VZenithRad2VElevationRad(double);

// ---- Dates

double CalendarToMjd(int y, int mo, int d, int h = 0, int mi = 0, double s = 0);
void MjdToCalendar(double, int& y, int& mo, int& d, int& h, int& mi, double& s);
double JoinDateAndTime(double date, double time);      // the day of the first, the time of day of the second
double FromFileTime(std::filesystem::file_time_type);  // local, as BSS::ClockC::Now and the stamps of jobs

constexpr int GPS_LEAP_SECONDS = 18;  // GPS time minus UTC, since 2017

// No limit in time: the first day of the year 100 and the last of 9999.
double MinOleDateTimeAsMjd();
double MaxOleDateTimeAsMjd();
}
