#include "gui/ValueText.h"

#include <charconv>
#include <cwctype>

#include "ValueFormat.h"
#include "base/Clock.h"
#include "base/HostTexts.h"
#include "base/Zeta.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"

namespace GUI {
namespace {
using LineT = ComboLineCtrlC;
constexpr wchar_t NO_VALUE[] = L"-----";

// ---- numbers as text

constexpr std::uint64_t TENS[] = {1,        10,        100,        1000,        10000,        100000,       1000000,
                                  10000000, 100000000, 1000000000, 10000000000, 100000000000, 1000000000000};

int Clamp(int decimals) { return std::clamp(decimals, 0, 12); }

// A magnitude counted in units of its last shown place, halves up. 1.0005 lies a little below its decimal reading, so
// that halves are met within a tolerance far below anything measured.
std::uint64_t Units(double magnitude, int decimals) {
  const double scaled = magnitude * static_cast<double>(TENS[Clamp(decimals)]);
  return scaled < 9e18 ? static_cast<std::uint64_t>(std::floor(scaled * (scaled < 1e13 ? 1 + 1e-15 : 1) + 0.5)) : 0;
}

std::wstring Digits(std::uint64_t units, int decimals, std::size_t minWhole = 1) {
  const std::uint64_t ten = TENS[Clamp(decimals)];
  std::wstring whole = std::to_wstring(units / ten), rest = decimals > 0 ? std::to_wstring(units % ten) : L"";
  if (whole.size() < minWhole) whole.insert(0, minWhole - whole.size(), L'0');
  if (decimals <= 0) return whole;
  return whole + L'.' + std::wstring(Clamp(decimals) - rest.size(), L'0') + rest;
}

std::wstring Signed(double value, std::uint64_t units, const std::wstring& text) {
  return value < 0 && units != 0 ? L'-' + text : text;
}

std::wstring Fixed(double value, int decimals) {
  decimals = Clamp(decimals);
  if (std::fabs(value) * static_cast<double>(TENS[decimals]) >= 9e18) {
    char text[400];
    return std::wstring(text, text + std::snprintf(text, sizeof text, "%.*f", decimals, value));
  }
  const std::uint64_t units = Units(std::fabs(value), decimals);
  return Signed(value, units, Digits(units, decimals));
}

std::wstring Shortest(double value) {  // a plain number "as it is"
  std::wstring text = Fixed(value, 6);
  text.erase(text.find_last_not_of(L'0') + 1);
  if (text.back() == L'.') text.pop_back();
  return text == L"-0" ? L"0" : text;
}

// ---- text as numbers

std::wstring Trimmed(const std::wstring& text) {
  const auto first = text.find_first_not_of(L" \t\u00a0");
  return first == std::wstring::npos ? L"" : text.substr(first, text.find_last_not_of(L" \t\u00a0") - first + 1);
}

bool EqualNoCase(std::wstring_view a, std::wstring_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](wchar_t x, wchar_t y) { return std::towlower(x) == std::towlower(y); });
}

class ScannerC {  // reads a typed text from left to right
 public:
  explicit ScannerC(std::wstring text) : m_text(std::move(text)) {}
  bool AtEnd() { return SkipBlanks(), m_at == m_text.size(); }
  bool Take(wchar_t c) { return SkipBlanks(), m_at < m_text.size() && m_text[m_at] == c && ++m_at; }
  bool TakeAny(const wchar_t* chars) {
    return SkipBlanks(), m_at < m_text.size() && std::wcschr(chars, m_text[m_at]) && ++m_at;
  }
  bool TakeNegative() { return Take(L'-') || (Take(L'+'), false); }
  bool Whole(double& value) {
    std::string part;
    return WholePart(part) && Convert(part, value);
  }
  // Whole part and decimals as they stand; both together read as a number. "5", "5.06", "5,06", ".5"
  bool Number(std::string& whole, std::string& decimals) {
    const bool any = WholePart(whole);
    if (m_at == m_text.size() || (m_text[m_at] != L'.' && m_text[m_at] != L',')) return any;
    ++m_at;
    while (m_at < m_text.size() && IsDigit(m_text[m_at])) decimals += static_cast<char>(m_text[m_at++]);
    return any || !decimals.empty();
  }
  bool Number(double& value) {
    std::string whole, decimals;
    return Number(whole, decimals) && Convert(whole + '.' + decimals, value);
  }
  std::wstring Rest() const { return Trimmed(m_text.substr(m_at)); }
  static bool Convert(const std::string& text, double& value) {
    const std::string digits = text.starts_with('.') ? '0' + text : text;
    return std::from_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed).ec ==
           std::errc();
  }

 private:
  static bool IsDigit(wchar_t c) { return c >= L'0' && c <= L'9'; }
  void SkipBlanks() {
    while (m_at < m_text.size() && (m_text[m_at] == L' ' || m_text[m_at] == L'\t')) ++m_at;
  }
  bool WholePart(std::string& part) {
    SkipBlanks();
    while (m_at < m_text.size() && IsDigit(m_text[m_at])) part += static_cast<char>(m_text[m_at++]);
    return !part.empty();
  }

  std::wstring m_text;
  std::size_t m_at = 0;
};

bool ParseNumber(const std::wstring& text, double& value) {
  ScannerC scan(text);
  const bool negative = scan.TakeNegative();
  if (!scan.Number(value) || !scan.AtEnd()) return false;
  if (negative) value = -value;
  return true;
}

// ---- lengths

struct LengthUnitT {
  int code;  // of ZETA::ConvertLength
  const wchar_t* text;
  bool inches, us;  // feet with inches; American survey measure
};

LengthUnitT LengthUnit() {
  switch (const int unit = ConfigC::Instance()->GetDistanceUnit()) {
    case 0:
      return {0, L"m", false, false};
    case 1:
      return {4, L"ft", false, false};
    case 3:
      return {3, L"ft", false, true};
    case 5:
      return {1, L"km", false, false};
    case 6:
      return {2, L"mi", false, true};
    case 19:
      return {5, L"in", false, true};
    case 20:
      return {6, L"in", false, false};
    case 21:
      return {7, L"mm", false, false};
    default: {
      const bool us = unit == 4 || (unit >= 12 && unit <= 16) || unit == 18;
      return {us ? 3 : 4, L"ft", true, us};
    }
  }
}

LengthUnitT SmallUnit() {
  const LengthUnitT unit = LengthUnit();
  if (unit.code == 0 || unit.code == 1 || unit.code == 7) return {7, L"mm", false, false};
  return unit.us ? LengthUnitT{5, L"in", false, true} : LengthUnitT{6, L"in", false, false};
}

double FromMetres(double metres, const LengthUnitT& unit) { return ZETA::ConvertLength(metres, 0, unit.code); }
double ToMetres(double value, const LengthUnitT& unit) { return ZETA::ConvertLength(value, unit.code, 0); }

std::wstring FeetAndInches(double feet, int decimals) {
  const double inches = std::fabs(feet) * 12;
  const int fraction = ConfigC::Instance()->GetInchFraction();
  if (fraction > 1) {
    const std::uint64_t parts = Units(inches * fraction, 0), whole = parts / fraction, rest = parts % fraction;
    std::wstring text = std::to_wstring(whole / 12) + L'\'' + Digits(whole % 12, 0, 2);
    if (rest != 0) {
      const std::uint64_t common = std::gcd<std::uint64_t>(rest, fraction);
      text += L' ' + std::to_wstring(rest / common) + L'/' + std::to_wstring(fraction / common);
    }
    return Signed(feet, parts, text + L'"');
  }
  const int places = std::max(0, decimals - 2);
  const std::uint64_t units = Units(inches, places), foot = 12 * TENS[Clamp(places)];
  return Signed(feet, units, std::to_wstring(units / foot) + L'\'' + Digits(units % foot, places, 2) + L'"');
}

// 5'06.3", 5' 6 1/2", 6", or packed: 5.063 is 5 feet and 6.3 inches
bool ParseFeetAndInches(const std::wstring& text, double& feet) {
  ScannerC scan(text);
  const bool negative = scan.TakeNegative();
  double inches = 0;
  if (text.find_first_of(L"'\"") == std::wstring::npos) {
    std::string whole, packed;
    if (!scan.Number(whole, packed) || !scan.AtEnd()) return false;
    packed.resize(std::max<std::size_t>(packed.size(), 2), '0');
    if (!ScannerC::Convert(whole.empty() ? "0" : whole, feet) ||
        !ScannerC::Convert(packed.substr(0, 2) + '.' + packed.substr(2), inches))
      return false;
  } else {
    double part = 0, of = 0;
    feet = 0;
    if (!scan.Number(inches)) return false;
    if (scan.Take(L'\'')) {
      feet = std::exchange(inches, 0);
      if (!scan.AtEnd() && !scan.Number(inches)) return false;
    }
    if (scan.Take(L'/')) {  // a fraction alone: 5' 1/2"
      if (!scan.Whole(of) || of == 0) return false;
      inches /= of;
    } else if (scan.Whole(part)) {
      if (!scan.Take(L'/') || !scan.Whole(of) || of == 0) return false;
      inches += part / of;
    }
    scan.Take(L'"');
    if (!scan.AtEnd()) return false;
  }
  if (inches >= 12) return false;
  feet += inches / 12;
  if (negative) feet = -feet;
  return true;
}

int ChainagePart(const LengthUnitT& unit) { return unit.code == 0 ? 1000 : unit.code == 3 || unit.code == 4 ? 100 : 0; }

std::wstring Chainage(double metres, int decimals) {
  const LengthUnitT unit = LengthUnit();
  const double value = FromMetres(metres, unit);
  const int part = ChainagePart(unit);
  if (part == 0) return Fixed(value, decimals);
  const std::uint64_t units = Units(std::fabs(value), decimals), full = part * TENS[Clamp(decimals)];
  return Signed(value, units,
                std::to_wstring(units / full) + L'+' + Digits(units % full, decimals, part == 1000 ? 3 : 2));
}

bool ParseChainage(const std::wstring& text, double& metres) {
  const LengthUnitT unit = LengthUnit();
  const int part = ChainagePart(unit);
  ScannerC scan(text);
  const bool negative = scan.TakeNegative();
  double value = 0, rest = 0;
  const bool split = part != 0 && text.find(L'+', 1) != std::wstring::npos;
  if (split) {
    if (!scan.Whole(value) || !scan.Take(L'+') || !scan.Number(rest) || rest >= part) return false;
    value = value * part + rest;
  } else if (!scan.Number(value)) {
    return false;
  }
  if (!scan.AtEnd()) return false;
  metres = ToMetres(negative ? -value : value, unit);
  return true;
}

// ---- angles

struct AngleUnitT {
  int code;  // of ZETA::ConvertAngle
  const wchar_t* text;
  int circle;
  bool sexagesimal;
};

const AngleUnitT& AngleUnit() {
  static constexpr AngleUnitT UNITS[] = {{1, L"gon", 400, false},
                                         {2, L"", 360, true},
                                         {2, L"°", 360, false},
                                         {4, L"mil", 6400, false},
                                         {5, L"mil", 6000, false}};
  return UNITS[ConfigC::Instance()->GetAngleUnit()];
}

// `units`: of the last decimal of a second.
std::wstring Sexagesimal(double sign, std::uint64_t units, int places) {
  const std::uint64_t minute = 60 * TENS[Clamp(places)];
  return Signed(sign, units,
                std::to_wstring(units / minute / 60) + L'°' + Digits(units / minute % 60, 0, 2) + L'\'' +
                    Digits(units % minute, places, 2) + L'"');
}
std::wstring Geographic(double rad, int places) {
  return Sexagesimal(rad, Units(std::fabs(rad) * 180 / ZETA::PI * 3600, places), places);
}

// With `circle` the angle is brought into [0, one circle), after rounding too.
std::wstring Angle(double rad, int decimals, bool circle) {
  const AngleUnitT& unit = AngleUnit();
  if (circle) {
    rad = std::fmod(rad, 2 * ZETA::PI);
    if (rad < 0) rad += 2 * ZETA::PI;
  }
  const double value = ZETA::ConvertAngle(std::fabs(rad), 0, unit.code);
  const int places = unit.sexagesimal ? std::max(0, decimals - 4) : Clamp(decimals);
  const std::uint64_t full = unit.circle * TENS[Clamp(places)] * (unit.sexagesimal ? 3600 : 1);
  std::uint64_t units = Units(unit.sexagesimal ? value * 3600 : value, places);
  if (circle) units %= full;
  return unit.sexagesimal ? Sexagesimal(rad, units, places) : Signed(rad, units, Digits(units, places));
}

// 123°04'05", 123° 4', or packed: 123.0405
bool ParseSexagesimal(const std::wstring& text, double& degrees) {
  ScannerC scan(text);
  const bool negative = scan.TakeNegative();
  double minutes = 0, seconds = 0;
  if (text.find_first_of(L"°'\"") == std::wstring::npos) {
    std::string whole, packed;
    if (!scan.Number(whole, packed) || !scan.AtEnd()) return false;
    packed.resize(std::max<std::size_t>(packed.size(), 4), '0');
    if (!ScannerC::Convert(whole.empty() ? "0" : whole, degrees) || !ScannerC::Convert(packed.substr(0, 2), minutes) ||
        !ScannerC::Convert(packed.substr(2, 2) + '.' + packed.substr(4), seconds))
      return false;
  } else {
    if (!scan.Whole(degrees) || !scan.Take(L'°')) return false;
    if (!scan.AtEnd() && (!scan.Whole(minutes) || !scan.Take(L'\''))) return false;
    if (!scan.AtEnd() && (!scan.Number(seconds) || !scan.Take(L'"'))) return false;
    if (!scan.AtEnd()) return false;
  }
  if (minutes >= 60 || seconds >= 60) return false;
  degrees += minutes / 60 + seconds / 3600;
  if (negative) degrees = -degrees;
  return true;
}

bool ParseAngle(const std::wstring& text, double& rad) {
  const AngleUnitT& unit = AngleUnit();
  double value = 0;
  if (!(unit.sexagesimal ? ParseSexagesimal(text, value) : ParseNumber(text, value))) return false;
  rad = ZETA::ConvertAngle(value, unit.code, 0);
  return true;
}

bool IsQuadrantBearing() { return ConfigC::Instance()->GetDirectionFormat() >= 3; }
std::wstring QuadrantText(int quadrant) { return HostText(HOST_NorthEast + quadrant).str(); }  // NE, NW, SW, SE

std::wstring Direction(double rad, int decimals) {
  if (!IsQuadrantBearing()) return Angle(rad, decimals, true);
  rad = std::fmod(rad, 2 * ZETA::PI);
  if (rad < 0) rad += 2 * ZETA::PI;
  const double half = ZETA::PI / 2;
  const int quadrant = rad <= half ? 0 : rad < 2 * half ? 3 : rad < 3 * half ? 2 : 1;
  const double fromNorthSouth = quadrant == 0   ? rad
                                : quadrant == 3 ? 2 * half - rad
                                : quadrant == 2 ? rad - 2 * half
                                                : 4 * half - rad;
  return QuadrantText(quadrant) + L' ' + Angle(fromNorthSouth, decimals, false);
}

bool ParseDirection(const std::wstring& text, double& rad) {
  for (int quadrant = 0; IsQuadrantBearing() && quadrant < 4; ++quadrant) {
    const std::wstring name = QuadrantText(quadrant);
    if (!EqualNoCase(std::wstring_view(text).substr(0, name.size()), name)) continue;
    double angle = 0;
    if (!ParseAngle(Trimmed(text.substr(name.size())), angle) || angle < 0 || angle > ZETA::PI / 2 + 1e-12)
      return false;
    rad = quadrant == 0   ? angle
          : quadrant == 1 ? 2 * ZETA::PI - angle
          : quadrant == 2 ? ZETA::PI + angle
                          : ZETA::PI - angle;
    return true;
  }
  if (!ParseAngle(text, rad)) return false;
  rad = std::fmod(rad, 2 * ZETA::PI);
  if (rad < 0) rad += 2 * ZETA::PI;
  return true;
}

// ---- grades: the value is a zenith angle

std::wstring Percent(double zenith, int decimals) {
  const double sine = std::sin(zenith);
  return std::fabs(sine) < 1e-12 ? NO_VALUE : Fixed(100 * std::cos(zenith) / std::fabs(sine), decimals);
}

std::wstring Ratio(double zenith, bool verticalFirst, int decimals) {
  const double vertical = std::cos(zenith), horizontal = std::sin(zenith),
               divisor = verticalFirst ? horizontal : vertical;
  return std::fabs(divisor) < 1e-12 ? NO_VALUE
                                    : Fixed((verticalFirst ? vertical : horizontal) / divisor, decimals) + L":1";
}

// "2:1", or the first number alone
bool ParseRatio(const std::wstring& text, bool verticalFirst, double& zenith) {
  ScannerC scan(text);
  const bool negative = scan.TakeNegative();
  double first = 0, second = 1;
  if (!scan.Number(first) || (scan.Take(L':') && !scan.Number(second)) || !scan.AtEnd() || (first == 0 && second == 0))
    return false;
  const double vertical = verticalFirst ? first : second, horizontal = verticalFirst ? second : first;
  zenith = std::atan2(horizontal, negative ? -vertical : vertical);
  return true;
}

bool ParsePercent(const std::wstring& text, double& zenith) {
  double percent = 0;
  if (!ParseNumber(text, percent)) return false;
  zenith = std::atan2(1.0, percent / 100);
  return true;
}

// ---- dates and times

// A clock does not round up: 11:59:59.9 is not noon. The little that day values lose must not take a second away,
// though.
constexpr double LOST_DAYS = 1e-4 / 86400;

std::wstring HoursMinutesSeconds(std::uint64_t units, int places, std::size_t hourDigits) {
  const std::uint64_t minute = 60 * TENS[places];
  return Digits(units / minute / 60, 0, hourDigits) + L':' + Digits(units / minute % 60, 0, 2) + L':' +
         Digits(units % minute, places, 2);
}

int SecondPlaces(int decimals) { return std::clamp(decimals - 5, 0, 6); }

std::wstring TimeOfDay(double day, int decimals) {
  if (!(day > 0)) return NO_VALUE;
  const int places = SecondPlaces(decimals);
  day += LOST_DAYS;
  const std::uint64_t second = TENS[places], noon = 43200 * second;
  const auto units = static_cast<std::uint64_t>((day - std::floor(day)) * 86400 * static_cast<double>(second));
  if (ConfigC::Instance()->GetTimeFormat() == 0) return HoursMinutesSeconds(units, places, 2);
  const std::uint64_t half = units % noon;
  return HoursMinutesSeconds(half < 3600 * second ? half + noon : half, places, 1) + (units < noon ? L" AM" : L" PM");
}

bool ParseClock(ScannerC& scan, double& hours, double& seconds) {  // h:mm or h:mm:ss
  double minutes = 0, rest = 0;
  if (!scan.Whole(hours) || !scan.Take(L':') || !scan.Whole(minutes) || (scan.Take(L':') && !scan.Number(rest)))
    return false;
  seconds = hours * 3600 + minutes * 60 + rest;
  return minutes < 60 && rest < 60;
}

bool ParseTimeOfDay(const std::wstring& text, double& day) {
  ScannerC scan(text);
  double hours = 0, seconds = 0;
  if (!ParseClock(scan, hours, seconds)) return false;
  const std::wstring half = scan.Rest();
  if (EqualNoCase(half, L"AM") || EqualNoCase(half, L"PM")) {
    if (hours < 1 || hours >= 13) return false;
    if (hours >= 12) seconds -= 43200;
    if (EqualNoCase(half, L"PM")) seconds += 43200;
  } else if (!half.empty() || hours >= 24) {
    return false;
  }
  day = seconds / 86400;
  return true;
}

std::wstring Span(double hours, int decimals) {
  const int places = SecondPlaces(decimals);
  const std::uint64_t units = Units(std::fabs(hours) * 3600, places);
  return Signed(hours, units, HoursMinutesSeconds(units, places, 1));
}

bool ParseSpan(const std::wstring& text, double& hours) {  // h:mm:ss, or a number of hours
  if (text.find(L':') == std::wstring::npos) return ParseNumber(text, hours);
  ScannerC scan(text);
  const bool negative = scan.TakeNegative();
  double seconds = 0;
  if (!ParseClock(scan, hours, seconds) || !scan.AtEnd()) return false;
  hours = (negative ? -seconds : seconds) / 3600;
  return true;
}

std::wstring Date(double day, bool fourDigitYear) {
  if (!(day > 0)) return NO_VALUE;
  int y = 0, mo = 0, d = 0, h = 0, mi = 0;
  double s = 0;
  ZETA::MjdToCalendar(std::floor(day + LOST_DAYS), y, mo, d, h, mi, s);
  const std::wstring year = fourDigitYear ? Digits(y, 0, 4) : Digits(y % 100, 0, 2), month = Digits(mo, 0, 2),
                     date = Digits(d, 0, 2);
  switch (ConfigC::Instance()->GetDateFormat()) {
    case 1:
      return month + L'/' + date + L'/' + year;
    case 2:
      return year + L'/' + month + L'/' + date;
    default:
      return date + L'.' + month + L'.' + year;
  }
}

bool ParseDate(const std::wstring& text, double& day) {
  ScannerC scan(text);
  double part[3] = {};
  for (int i = 0; i < 3; ++i) {
    if ((i > 0 && !scan.TakeAny(L"./-")) || !scan.Whole(part[i]) || part[i] > 9999) return false;
  }
  if (!scan.AtEnd()) return false;
  const int format = ConfigC::Instance()->GetDateFormat();
  int year = static_cast<int>(part[format == 2 ? 0 : 2]);
  const int month = static_cast<int>(part[format == 1 ? 0 : 1]), date = static_cast<int>(part[format]);
  if (year < 100) year += year < 80 ? 2000 : 1900;
  if (month < 1 || month > 12 || date < 1 || date > 31) return false;
  int y = 0, mo = 0, d = 0, h = 0, mi = 0;
  double s = 0;
  day = ZETA::CalendarToMjd(year, month, date);
  ZETA::MjdToCalendar(day, y, mo, d, h, mi, s);
  return y == year && mo == month && d == date;  // the 30th of February
}

// ---- kinds

int DistanceDecimals(int decimals) {
  return decimals >= 0 ? decimals : ConfigC::Instance()->GetDecimalPlacesDistance();
}
int AngleDecimals(int decimals) { return decimals >= 0 ? decimals : ConfigC::Instance()->GetDecimalPlacesAngle(); }

std::wstring Text(double v, const FormatT& f) {
  const auto decimals = [&](int standard) { return f.decimals >= 0 ? f.decimals : standard; };
  switch (f.kind) {
    case LineT::IC_Int:
    case LineT::IC_Slider:
    case LineT::IC_ComboBox:
      return Fixed(v, 0);
    case LineT::IC_Time:
      return f.span ? Span(v, f.decimals) : TimeOfDay(v, f.decimals);
    case LineT::IC_Date:
      return Date(v, false);
    case LineT::IC_SubDistance: {
      const LengthUnitT unit = SmallUnit();
      return Fixed(FromMetres(v, unit), decimals(unit.code == 7 ? 1 : 2));
    }
    case LineT::IC_Distance: {
      const LengthUnitT unit = LengthUnit();
      const double length = FromMetres(v, unit);
      return unit.inches ? FeetAndInches(length, DistanceDecimals(f.decimals))
                         : Fixed(length, DistanceDecimals(f.decimals));
    }
    case LineT::IC_Chainage:
      return Chainage(v, DistanceDecimals(f.decimals));
    case LineT::IC_Angle:
      return Angle(v, AngleDecimals(f.decimals), false);
    case LineT::IC_Latitude:
    case LineT::IC_Longitude:
      return Geographic(v, decimals(5));
    case LineT::IC_Ppm:
      return Fixed(v * 1e6, decimals(4));
    case LineT::IC_Azimuth:
    case LineT::IC_AngleHz:
      return Direction(v, AngleDecimals(f.decimals));
    case LineT::IC_AngleVt:
      switch (ConfigC::Instance()->GetVerticalFormat()) {
        case 1:
          return Angle(std::remainder(ZETA::VZenithRad2VElevationRad(v), 2 * ZETA::PI), AngleDecimals(f.decimals),
                       false);
        case 2:
          return Percent(v, decimals(2));
        default:
          return Angle(v, AngleDecimals(f.decimals), false);
      }
    case LineT::IC_Temperature:
      return Fixed(ConfigC::Instance()->GetTemperatureUnit() == 1 ? v * 1.8 + 32 : v, decimals(1));
    case LineT::IC_Slope:
      return f.ratio ? Ratio(v, true, decimals(3)) : Percent(v, decimals(2));
    case LineT::IC_SlopeRatio:
      return Ratio(v, false, decimals(3));
    case LineT::IC_GradeCross:
    case LineT::IC_Grade:
      return Percent(v, decimals(2));
    case LineT::IC_IpAddress:
      return EditIpCtrlC::IpNumToString(static_cast<std::int32_t>(static_cast<std::int64_t>(v))).str();
    default:
      return f.decimals >= 0 ? Fixed(v, f.decimals) : Shortest(v);
  }
}

bool Parse(const std::wstring& text, const FormatT& f, double& v) {
  switch (f.kind) {
    case LineT::IC_Int:
    case LineT::IC_Slider:
    case LineT::IC_ComboBox:
      return ParseNumber(text, v) && v == std::floor(v);
    case LineT::IC_Time:
      return f.span ? ParseSpan(text, v) : ParseTimeOfDay(text, v);
    case LineT::IC_Date:
      return ParseDate(text, v);
    case LineT::IC_SubDistance:
      return ParseNumber(text, v) && (v = ToMetres(v, SmallUnit()), true);
    case LineT::IC_Distance: {
      const LengthUnitT unit = LengthUnit();
      return (unit.inches ? ParseFeetAndInches(text, v) : ParseNumber(text, v)) && (v = ToMetres(v, unit), true);
    }
    case LineT::IC_Chainage:
      return ParseChainage(text, v);
    case LineT::IC_Angle:
      return ParseAngle(text, v);
    case LineT::IC_Latitude:
    case LineT::IC_Longitude:
      return ParseSexagesimal(text, v) && (v *= ZETA::PI / 180, true);
    case LineT::IC_Ppm:
      return ParseNumber(text, v) && (v *= 1e-6, true);
    case LineT::IC_Azimuth:
    case LineT::IC_AngleHz:
      return ParseDirection(text, v);
    case LineT::IC_AngleVt:
      switch (ConfigC::Instance()->GetVerticalFormat()) {
        case 1:
          return ParseAngle(text, v) && (v = ZETA::VElevationRad2VZenithRad(v), true);
        case 2:
          return ParsePercent(text, v);
        default:
          return ParseAngle(text, v);
      }
    case LineT::IC_Temperature:
      if (!ParseNumber(text, v)) return false;
      if (ConfigC::Instance()->GetTemperatureUnit() == 1) v = (v - 32) / 1.8;
      return true;
    case LineT::IC_Slope:
      return f.ratio ? ParseRatio(text, true, v) : ParsePercent(text, v);
    case LineT::IC_SlopeRatio:
      return ParseRatio(text, false, v);
    case LineT::IC_GradeCross:
    case LineT::IC_Grade:
      return ParsePercent(text, v);
    case LineT::IC_IpAddress:
      return (v = EditIpCtrlC::IpStringToNum(StringC(text))) != 0;
    default:
      return ParseNumber(text, v);
  }
}

std::wstring Unit(const FormatT& f) {
  switch (f.kind) {
    case LineT::IC_Int:
    case LineT::IC_Float:
    case LineT::IC_Value:
      return f.unit.str();
    case LineT::IC_SubDistance:
      return SmallUnit().text;
    case LineT::IC_Distance:
    case LineT::IC_Chainage:
      return LengthUnit().text;
    case LineT::IC_AngleVt:
      if (ConfigC::Instance()->GetVerticalFormat() == 2) return L"%";
      return AngleUnit().text;
    case LineT::IC_Angle:
    case LineT::IC_Azimuth:
    case LineT::IC_AngleHz:
      return AngleUnit().text;
    case LineT::IC_Temperature:
      return ConfigC::Instance()->GetTemperatureUnit() == 1 ? L"°F" : L"°C";
    case LineT::IC_Ppm:
      return L"ppm";
    case LineT::IC_Slope:
      return f.ratio ? L"" : L"%";
    case LineT::IC_GradeCross:
    case LineT::IC_Grade:
      return L"%";
    default:
      return L"";
  }
}
}

// ---- one value with all its options

bool IsNoValue(double value) { return !(std::fabs(value) < 1.79e308); }

StringC FormatValue(double std, const FormatT& format) {
  const bool plain = format.kind < LineT::IC_Time || format.kind == LineT::IC_Temperature;
  return IsNoValue(std) || (!plain && std::fabs(std) > 1e12) ? StringC(NO_VALUE)
                                                             : StringC(Text(std, format));  // no length, angle or day
}

StringC UnitOf(const FormatT& format) {
  const bool marked = format.kind == LineT::IC_Distance && LengthUnit().inches;
  return marked ? StringC() : StringC(Unit(format));
}

bool ParseValue(const StringC& typed, const FormatT& format, double& std) {
  std::wstring text = Trimmed(typed.str());
  const std::wstring unit = UnitOf(format).str();
  if (!unit.empty() && text.size() > unit.size() &&
      EqualNoCase(std::wstring_view(text).substr(text.size() - unit.size()), unit))
    text = Trimmed(text.substr(0, text.size() - unit.size()));
  double value = 0;
  if (text.empty() || !Parse(text, format, value) || IsNoValue(value)) return false;
  std = value;
  return true;
}

StringC KeepTypeable(const StringC& typed, const FormatT& format) {
  std::wstring leading = L"+-.,:'\"°", following = UnitOf(format).str() + L" /%";  // the unit comes after a digit
  if (format.kind == LineT::IC_Time) following += L"AMP";
  if ((format.kind == LineT::IC_Azimuth || format.kind == LineT::IC_AngleHz) && IsQuadrantBearing()) {
    for (int i = 0; i < 4; ++i) leading += QuadrantText(i) + L' ';
  }
  std::wstring kept;
  bool digits = false;
  for (const wchar_t c : typed.str()) {
    const auto isIn = [c](const std::wstring& chars) {
      return std::any_of(chars.begin(), chars.end(), [c](wchar_t x) { return std::towlower(x) == std::towlower(c); });
    };
    const bool digit = c >= L'0' && c <= L'9';
    digits |= digit;
    if (digit || isIn(leading) || (digits && isIn(following))) kept += c;
  }
  return StringC(kept);
}

// ---- what apps use

StringC Value2String(double std, int kind, bool withUnit, int decimals) {
  const FormatT format{.kind = kind, .decimals = decimals};
  const StringC text = FormatValue(std, format);
  if (!withUnit || text == StringC(NO_VALUE)) return text;
  const StringC unit = UnitOf(format);
  return unit.IsEmpty() ? text : text + StringC(L" ") + unit;
}

bool String2Value(const StringC& typed, int kind, double& std) { return ParseValue(typed, {.kind = kind}, std); }

StringC GetUnitText(int kind) { return StringC(Unit({.kind = kind})); }

StringC CutFill2String(double value, bool above) {
  if (IsNoValue(value)) return StringC(NO_VALUE);
  return StringC((value >= 0) == above ? L"C " : L"F ") + Value2String(std::fabs(value), LineT::IC_Distance, true);
}

StringC Date2String(double day, bool fourDigitYear) {
  return StringC(day < 1e12 ? Date(day, fourDigitYear) : NO_VALUE);
}
StringC Time2String(double day) { return Value2String(day, LineT::IC_Time); }
double GetActualTime() { return BSS::ClockC::Instance().Now(); }

UnitConfiguratorC::UnitConfiguratorC(int kind, int option) : m_kind(kind), m_option(option) {}
int UnitConfiguratorC::GetKind() const { return m_kind; }
int UnitConfiguratorC::GetOption() const { return m_option; }
}
