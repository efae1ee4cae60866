#pragma once
#include "base/Std.h"
#include "gui/ComboBox.h"

// Times are days: modified Julian dates, or a length. Their names end with Utc or Local.
namespace WPX {
namespace Time {
// A length of time, as settings and sets store it. The other numbers: 2 to 60 are 1 to 59 minutes, 62 to 84 hours from
// one on, 86 to 115 days, 117 to 127 months, from 129 on years.
enum FixTime : int { FT_Auto = 0, FT_Hour = 61, FT_Day = 85, FT_Week = 92, FT_Scheduled = 228 };
}

struct TimeRange {
  double Start = 0, End = 0;
};

// A month is 31 days, a year 365. FT_Auto: 0
double TimeRangeToDays(int fixTime);
int MinutesToFixTime(int minutes);  // rounded down to whole hours or days, at most 30 days
// Months and years go back by the calendar: one before 31 March is the last of February. FT_Auto: the end itself
double GetTimeRangeStart(double end, int fixTime);
// The next start after a time, of something that first starts at firstLocal. It keeps to the local clock: 08:00 stays
// 08:00 when summer time begins or ends. FT_Auto: the first start, even when it is over
double GetNextStartUtc(double firstLocal, int fixTime, double afterUtc);
double LocalToUtc(double local);
double UtcToLocal(double utc);

std::string MakeRecurrence(int fixTime);      // "fix:61"
int ParseFixId(const std::string& settings);  // 0: there is none in it
StringC FormatDaysAsHours(double days);       // "026:30:00"
StringC FormatUtcAsLocal(double utc);         // date and time as the user reads them

constexpr std::array REPEAT_MINUTES{1, 5, 10, 15, 30, 60, 120, 180, 240, 360, 720, 1440, 10080};
void FillTimeRangeCombo(GUI::ComboBoxCtrlC&);
void FillRepeatCombo(GUI::ComboBoxCtrlC&, std::span<const int> minutes = REPEAT_MINUTES);
}
