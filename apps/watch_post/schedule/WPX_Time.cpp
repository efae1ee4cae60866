#include "schedule/WPX_Time.h"

#include <ctime>

#include "WPX_Texts.h"
#include "base/Clock.h"
#include "base/Zeta.h"
#include "brannlib/run/GUIEx_Util.h"
#include "gui/ValueText.h"

namespace WPX {
namespace {
constexpr double MJD_1970 = 40587, DAY_SECONDS = 86400, SECOND = 1 / DAY_SECONDS;
constexpr int MINUTES = 1, HOURS = 61, DAYS = 85, MONTHS = 116, YEARS = 128;

struct CountT {
  int unit, number;
};

// Each unit has two numbers for "one".
CountT Split(int fixTime) {
  for (const int unit : {YEARS, MONTHS, DAYS, HOURS, MINUTES})
    if (fixTime >= unit) return {unit, std::max(fixTime - unit, 1)};
  return {0, 0};
}

// Local minus UTC at that moment. A clock that is moved by hand has one zone for all times.
double GetOffsetAt(double utc) {
  if (BSS::ClockC::Instance().IsManual()) return GUIEx::GetLocalTimeOffset();
  const auto seconds = static_cast<std::time_t>(std::floor((utc - MJD_1970) * DAY_SECONDS + 0.5));
  std::tm local{};
  localtime_r(&seconds, &local);
  return static_cast<double>(local.tm_gmtoff) / DAY_SECONDS;
}

bool IsEqual(double a, double b) { return std::abs(a - b) < SECOND; }

StringC Count(TextTokenT text, int number) { return Text(text, number); }
}

double TimeRangeToDays(int fixTime) {
  const auto [unit, number] = Split(fixTime);
  switch (unit) {
    case YEARS:
      return 365.0 * number;
    case MONTHS:
      return 31.0 * number;
    case DAYS:
      return number;
    case HOURS:
      return number / 24.0;
    case MINUTES:
      return number / 1440.0;
    default:
      return 0;
  }
}

double GetTimeRangeStart(double end, int fixTime) {
  const auto [unit, number] = Split(fixTime);
  if (unit < MONTHS) return end - TimeRangeToDays(fixTime);
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(end, year, month, day, hour, minute, second);
  const int months = year * 12 + month - 1 - number * (unit == YEARS ? 12 : 1);
  const auto last = std::chrono::year_month_day_last(
      std::chrono::year(months / 12), std::chrono::month_day_last(std::chrono::month(unsigned(months % 12 + 1))));
  return ZETA::CalendarToMjd(months / 12, months % 12 + 1, std::min(day, int(unsigned(last.day()))), hour, minute,
                             second);
}

double UtcToLocal(double utc) { return utc + GetOffsetAt(utc); }

// Around a change of the clock: of two equal times the first; a time that is left out comes that much later.
double LocalToUtc(double local) {
  const double before = local - GetOffsetAt(local - 1), after = local - GetOffsetAt(local + 1);
  return IsEqual(UtcToLocal(before), local) || !IsEqual(UtcToLocal(after), local) ? before : after;
}

double GetNextStartUtc(double firstLocal, int fixTime, double afterUtc) {
  const double first = LocalToUtc(firstLocal), period = TimeRangeToDays(fixTime);
  const auto countUntil = [&](double now, double start) { return std::floor((now + SECOND - start) / period); };
  // Below a week only the time of day is shown: a date that lies ahead is left from an earlier choice.
  if (period <= 0 || (fixTime >= Time::FT_Week && first > afterUtc + SECOND)) return first;
  // Clocks are put forward and back by an hour: a shorter period does not notice, and loses or repeats nothing.
  if (period <= 1.0 / 24 + SECOND) return first + period * (countUntil(afterUtc, first) + 1);
  for (double count = countUntil(UtcToLocal(afterUtc), firstLocal);; ++count)
    if (const double next = LocalToUtc(firstLocal + count * period); next > afterUtc + SECOND) return next;
}

std::string MakeRecurrence(int fixTime) { return "fix:" + std::to_string(fixTime); }

int ParseFixId(const std::string& settings) {
  int id = 0;
  return std::sscanf(settings.c_str(), " fix:%d", &id) == 1 && id > 0 ? id : 0;
}

StringC FormatDaysAsHours(double days) {
  const auto seconds = std::llround(days * DAY_SECONDS);
  return StringC::Formatted(L"%03d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

StringC FormatUtcAsLocal(double utc) {
  const double local = std::round(UtcToLocal(utc) * DAY_SECONDS) / DAY_SECONDS;
  return GUI::Date2String(local) + L" " + GUI::Time2String(local);
}

void FillTimeRangeCombo(GUI::ComboBoxCtrlC& box) {
  struct UnitT {
    int unit;
    TextTokenT one, many;
    std::vector<int> numbers;
  };
  const UnitT units[] = {{MINUTES, V_WPX_ONE_MINUTE, V_WPX_X_MINUTES, {5, 10, 20, 30}},
                         {HOURS, V_WPX_ONE_HOUR, V_WPX_X_HOURS, {1, 2, 3, 4, 5, 6, 12}},
                         {DAYS, V_WPX_ONE_DAY, V_WPX_X_DAYS, {1, 2, 3, 4, 5, 6}}};
  const auto add = [&](const UnitT& unit) {
    for (const int number : unit.numbers)
      box.AddItem(number == 1 ? Text(unit.one) : Count(unit.many, number), unit.unit + number);
  };
  box.AddItem(Text(V_WPX_ONE_MINUTE), MINUTES);
  for (const UnitT& unit : units) add(unit);
  box.AddItem(Text(V_WPX_ONE_WEEK), Time::FT_Week);
  for (const int weeks : {2, 3}) box.AddItem(Count(V_WPX_X_WEEKS, weeks), DAYS + 7 * weeks);
  add({MONTHS, V_WPX_ONE_MONTH, V_WPX_X_MONTHS, {1, 2, 3, 4, 5, 6}});
  box.AddItem(Text(V_WPX_ONE_YEAR), YEARS + 1);
}

int MinutesToFixTime(int minutes) {
  constexpr int hour = 60, day = 24 * hour, most = MONTHS - 1;
  if (minutes <= 1) return MINUTES;
  if (minutes < hour) return MINUTES + minutes;
  if (minutes < day) return HOURS + minutes / hour;
  return minutes == day ? DAYS : std::min(DAYS + minutes / day, most);
}

void FillRepeatCombo(GUI::ComboBoxCtrlC& box, std::span<const int> minutes) {
  constexpr int hour = 60, day = 24 * hour, week = 7 * day;
  const auto getText = [](int value) {
    if (value == 1) return Text(V_WPX_ONE_MINUTE);
    if (value < hour) return Count(V_WPX_X_MINUTES, value);
    if (value == hour) return Text(V_WPX_ONE_HOUR);
    if (value < day) return Count(V_WPX_X_HOURS, value / hour);
    if (value == day) return Text(V_WPX_ONE_DAY);
    if (value == week) return Text(V_WPX_WEEKLY);
    return value % week == 0 ? Count(V_WPX_X_WEEKS, value / week) : Count(V_WPX_X_DAYS, value / day);
  };
  for (const int value : minutes) box.AddItem(getText(value), value == hour ? HOURS : MinutesToFixTime(value));
}
}
