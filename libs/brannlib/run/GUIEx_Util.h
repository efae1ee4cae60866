#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace GUIEx {
StringC FileSizeToString_IEC(uint64_t bytes, int decimals);  // "1023 bytes", "1.5 KiB" ... TiB
StringC TimeToIsoString(double day);                         // "2024-01-02T08:00:59.99"; seconds never reach 60
// These three answer -1 for a text that is none.
double IsoStringToTime(const StringC&);  // as it stands there: a time zone behind it is not counted
// order: 0 d.m.y, 1 m/d/y, 2 y/m/d. Years of two digits are of this century.
double ParseDate(const StringC&, int order);
// form: 0 "h:m:s", 1 with am or pm. Whole seconds, as a fraction of the day.
double ParseTime(const StringC&, int form);
double GetLocalTimeOffset();  // days, local minus UTC
}

namespace UTLEx {
int64_t DaysToSeconds(double), HoursToSeconds(double);
double SecondsToDays(unsigned), SecondsToHours(unsigned);
}
