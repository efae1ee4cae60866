#include "brannlib/run/GUIEx_Util.h"

#include <charconv>

#include "base/Clock.h"
#include "base/Zeta.h"

namespace GUIEx {
namespace {
constexpr double NONE = -1;

// Numbers between fixed characters: "%d.%d.%d" without its surprises.
class ScannerC {
 public:
  explicit ScannerC(const StringC& text) : m_text(Trimmed(text)), m_rest(m_text) {}
  ScannerC(const ScannerC&) = delete;
  ScannerC& operator=(const ScannerC&) = delete;
  template <class T>
  bool Number(T& value) {
    if (m_rest.empty() || m_rest.front() < '0' || m_rest.front() > '9') return false;
    const auto [end, error] = std::from_chars(m_rest.data(), m_rest.data() + m_rest.size(), value);
    m_rest.remove_prefix(static_cast<std::size_t>(end - m_rest.data()));
    return error == std::errc();
  }
  bool Char(char wanted) {
    const bool found = m_rest.starts_with(wanted);
    if (found) m_rest.remove_prefix(1);
    return found;
  }
  std::string_view Rest() const { return m_rest; }

 private:
  static std::string Trimmed(StringC text) {
    text.Trim(L" \t\r\n");
    return text.ToUtf8();
  }
  const std::string m_text;
  std::string_view m_rest;
};

double ToDay(int year, int month, int day) {
  if (year < 1859 || year > 9999 || month < 1 || month > 12 || day < 1 || day > 31) return NONE;
  const double value = ZETA::CalendarToMjd(year, month, day);
  int y, m, d, hour, minute;
  double second;
  ZETA::MjdToCalendar(value, y, m, d, hour, minute, second);
  return d == day ? value : NONE;  // no 30 February
}

bool ReadTime(ScannerC& text, int& hour, int& minute, double& second) {
  return text.Number(hour) && text.Char(':') && text.Number(minute) && text.Char(':') && text.Number(second) &&
         hour < 24 && minute < 60 && second < 60;
}
}

StringC FileSizeToString_IEC(uint64_t bytes, int decimals) {
  if (bytes < 1024) return StringC::Formatted(L"%d bytes", bytes);
  static constexpr const wchar_t* UNITS[] = {L"KiB", L"MiB", L"GiB", L"TiB"};
  std::size_t unit = 0;
  while (unit + 1 < std::size(UNITS) && bytes >> (10 * (unit + 2)) != 0) ++unit;
  return StringC::Formatted(L"%.*f %s", decimals,
                            std::ldexp(static_cast<double>(bytes), -10 * static_cast<int>(unit + 1)), UNITS[unit]);
}

StringC TimeToIsoString(double day) {
  if (!std::isfinite(day)) return {};
  int year, month, date, hour, minute;
  double second;
  ZETA::MjdToCalendar(day, year, month, date, hour, minute, second);
  return StringC::Formatted(L"%04d-%02d-%02dT%02d:%02d:%05.2f", year, month, date, hour, minute,
                            std::clamp(second, 0.0, 59.99));
}

double IsoStringToTime(const StringC& iso) {
  ScannerC text(iso);
  int year, month, date, hour, minute;
  double second;
  if (!text.Number(year) || !text.Char('-') || !text.Number(month) || !text.Char('-') || !text.Number(date))
    return NONE;
  const double day = ToDay(year, month, date);
  if (day == NONE || text.Rest().empty()) return day;
  if (!text.Char('T') || !ReadTime(text, hour, minute, second)) return NONE;
  if (!text.Rest().empty() && std::string_view("Z+-").find(text.Rest().front()) == std::string_view::npos) return NONE;
  return ZETA::CalendarToMjd(year, month, date, hour, minute, second);
}

double ParseDate(const StringC& date, int order) {
  if (order < 0 || order > 2) return QTN_REPORT("false"), NONE;
  const char separator = order == 0 ? '.' : '/';
  std::array<int, 3> parts;
  ScannerC text(date);
  if (!text.Number(parts[0]) || !text.Char(separator) || !text.Number(parts[1]) || !text.Char(separator) ||
      !text.Number(parts[2]) || !text.Rest().empty())
    return NONE;
  static constexpr int YEAR[] = {2, 2, 0}, MONTH[] = {1, 0, 1}, DAY[] = {0, 1, 2};
  const int year = parts[YEAR[order]];
  return ToDay(year < 100 ? 2000 + year : year, parts[MONTH[order]], parts[DAY[order]]);
}

double ParseTime(const StringC& time, int form) {
  if (form < 0 || form > 1) return QTN_REPORT("false"), NONE;
  ScannerC text(time);
  int hour, minute;
  double second;
  if (!ReadTime(text, hour, minute, second)) return NONE;
  if (form == 1) {
    while (text.Char(' ')) {
    }
    StringC half = StringC::FromUtf8(text.Rest());
    half.MakeLower();
    const bool am = half == L"am", pm = half == L"pm";
    if (!am && !pm) return NONE;
    if (am && hour == 12) hour = 0;
    if (pm && hour < 12) hour += 12;
  } else if (!text.Rest().empty()) {
    return NONE;
  }
  return (hour * 3600 + minute * 60 + std::floor(second)) / 86400;
}

double GetLocalTimeOffset() {
  const BSS::ClockC& clock = BSS::ClockC::Instance();
  return std::round((clock.Now() - clock.NowUtc()) * 1440) / 1440;  // two readings: whole minutes
}
}

namespace UTLEx {
int64_t DaysToSeconds(double days) { return std::llround(days * 86400); }
int64_t HoursToSeconds(double hours) { return std::llround(hours * 3600); }
double SecondsToDays(unsigned seconds) { return seconds / 86400.0; }
double SecondsToHours(unsigned seconds) { return seconds / 3600.0; }
}
