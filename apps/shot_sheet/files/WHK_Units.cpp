#include "files/WHK_Units.h"

#include <charconv>

#include "base/StringC.h"
#include "base/Zeta.h"
#include "gui/Config.h"

namespace WHK {
namespace {
enum ZetaLengthT { ZL_Metre = 0, ZL_UsFoot = 3, ZL_Foot = 4 };
enum ZetaAngleT { ZA_Radian = 0, ZA_Gon = 1, ZA_Packed = 3 };

int LengthOf(DistanceUnitT unit) { return unit == DU_Metre ? ZL_Metre : unit == DU_UsFoot ? ZL_UsFoot : ZL_Foot; }
}

double ToMetres(double value, DistanceUnitT unit) { return ZETA::ConvertLength(value, LengthOf(unit), ZL_Metre); }
double FromMetres(double metres, DistanceUnitT unit) { return ZETA::ConvertLength(metres, ZL_Metre, LengthOf(unit)); }
double ToRadians(double value, AngleUnitT unit) {
  return ZETA::ConvertAngle(value, unit == AU_Gon ? ZA_Gon : ZA_Packed, ZA_Radian);
}

std::string FormatNumber(double value, int decimals) {
  const double unit = std::pow(10, decimals);
  value = std::round(value * unit) / unit;  // halves go up, as on the screen
  std::array<char, 400> text;
  const auto end = std::to_chars(text.begin(), text.end(), value, std::chars_format::fixed, decimals).ptr;
  std::string digits(text.begin(), end);
  const bool isMinusZero = digits.starts_with('-') && digits.find_first_of("123456789") == digits.npos;
  return isMinusZero ? digits.substr(1) : digits;
}

std::string FormatDistance(double metres, DistanceUnitT unit) { return FormatNumber(FromMetres(metres, unit), 3); }

std::string FormatAngle(double rad, AngleUnitT unit) {
  const int64_t circle = unit == AU_Gon ? 400 * 10000 : 360 * 3600;  // in the last digit
  int64_t units = std::llround(rad / (2 * ZETA::PI) * double(circle)) % circle;
  if (units < 0) units += circle;
  if (unit == AU_Gon) return FormatNumber(double(units) / 10000, 4);
  return StrFormatA("%d.%02d%02d", units / 3600, units / 60 % 60, units % 60);
}

DistanceUnitT GetUserFoot() {
  static const std::set<int> ofUsSurvey{3, 4, 12, 13, 14, 15, 16, 18, 19};
  return ofUsSurvey.contains(GUI::ConfigC::Instance()->GetDistanceUnit()) ? DU_UsFoot : DU_Foot;
}
}
