#include "gui/ValueText.h"

#include <gtest/gtest.h>

#include "base/TestHost.h"
#include "base/Zeta.h"
#include "gui/Config.h"

namespace {
constexpr double DEG = ZETA::PI / 180, GON = ZETA::PI / 200, FOOT = 0.3048;
using SetT = std::function<void(GUI::ConfigC&)>;

std::string Text(double value, int kind, bool unit = false, int decimals = -1) {
  return GUI::Value2String(value, kind, unit, decimals).ToUtf8();
}
double Value(const char* text, int kind) {
  double value = std::numeric_limits<double>::quiet_NaN();
  return GUI::String2Value(StringC::FromUtf8(text), kind, value) ? value : std::numeric_limits<double>::quiet_NaN();
}
SetT Distance(int unit, int fraction = 0) {
  return [=](GUI::ConfigC& c) { c.SetDistanceUnit(unit), c.SetInchFraction(fraction); };
}
SetT Angle(int unit, int direction = 0, int vertical = 0) {
  return [=](GUI::ConfigC& c) { c.SetAngleUnit(unit), c.SetDirectionFormat(direction), c.SetVerticalFormat(vertical); };
}
}

TEST(ValueText, WritesInTheUnitsOfTheUser) {
  const double nan = std::numeric_limits<double>::quiet_NaN();
  const struct {
    double value;
    int kind;
    const char* text;
    SetT set = {};
  } cases[] = {
      {1234.5675, 9, "1234.568 m"},  // a half, though its binary form lies below it
      {-0.0004, 9, "0.000 m"},
      {nan, 9, "-----"},
      {1.79e308, 9, "-----"},
      {4000000.0005, 9, "4000000.001 m"},
      {0.0125, 8, "12.5 mm"},
      {42.4, 2, "42"},
      {0.25, 3, "0.25"},
      {100, 3, "100"},
      {5.5 * FOOT, 9, "5.500 ft", Distance(1)},
      {5.525 * FOOT, 9, "5'06.3\"", Distance(2)},
      {66.5 / 12 * FOOT, 9, "5'06 1/2\"", Distance(2, 16)},
      {71.99 / 12 * FOOT, 9, "6'00\"", Distance(2, 16)},
      {71.96 / 12 * FOOT, 9, "6'00.0\"", Distance(2)},  // never 12 inches
      {-5.5 * FOOT, 9, "-5'06.0\"", Distance(2)},
      {1 / 3.28083333333, 9, "1.000 ft", Distance(3)},
      {0.0254, 8, "1.00 in", Distance(1)},
      {1234.567, 10, "1+234.567 m"},
      {999.9996, 10, "1+000.000 m"},
      {-5.25, 10, "-0+005.250 m"},
      {1234.57 * FOOT, 10, "12+34.570 ft", Distance(1)},
      {-50 * GON, 11, "-50.0000 gon"},
      {-(45 + 30 / 60. + 1.5 / 3600) * DEG, 12, "-45°30'01.50000\""},
      {0.0004785847, 21, "478.5847 ppm"},
      {400 * GON - 1e-9, 14, "0.0000 gon"},
      {-50 * GON, 14, "350.0000 gon"},
      {(123 + 4 / 60. + 5 / 3600.) * DEG, 11, "123°04'05\"", Angle(1)},
      {(29 + 59 / 60. + 59.7 / 3600.) * DEG, 11, "30°00'00\"", Angle(1)},
      {359.99999 * DEG, 15, "0°00'00\"", Angle(1)},
      {90 * DEG, 11, "1600.0000 mil", Angle(3)},
      {90 * DEG, 11, "1500.0000 mil", Angle(4)},
      {45 * DEG, 14, "NE 45.0000 °", Angle(2, 3)},
      {135 * DEG, 14, "SE 45.0000 °", Angle(2, 3)},
      {225 * DEG, 14, "SW 45.0000 °", Angle(2, 4)},
      {300 * DEG, 14, "NW 60.0000 °", Angle(2, 3)},
      {80 * GON, 16, "80.0000 gon"},
      {80 * GON, 16, "20.0000 gon", Angle(0, 0, 1)},
      {45 * DEG, 16, "100.00 %", Angle(0, 0, 2)},
      {320 * GON, 16, "180.0000 gon", Angle(0, 0, 1)},  // the other face: positive is above the horizon there, too
      {315 * DEG, 16, "100.00 %", Angle(0, 0, 2)},
      {ZETA::PI / 2 - std::atan(0.02), 29, "2.00 %"},  // grades are zenith angles, uphill below a right one
      {ZETA::PI / 2, 29, "0.00 %"},
      {ZETA::PI / 2 + std::atan(0.1), 26, "-10.00 %"},
      {std::atan2(2, 1), 27, "2.000:1"},
      {20, 18, "68.0 °F", [](GUI::ConfigC& c) { c.SetTemperatureUnit(1); }},
      {60311 + 0.25, 7, "02.01.24"},
      {60311 + 0.25, 7, "01/02/24", [](GUI::ConfigC& c) { c.SetDateFormat(1); }},
      {60311 + 0.25, 7, "24/01/02", [](GUI::ConfigC& c) { c.SetDateFormat(2); }},
      {60311 + 8 / 24., 6, "08:00:00"},  // the sum lies a little below eight o'clock
      {60311 + 12.5 / 24., 6, "12:30:00 PM", [](GUI::ConfigC& c) { c.SetTimeFormat(1); }},
      {60311 + 0.5 / 24., 6, "12:30:00 AM", [](GUI::ConfigC& c) { c.SetTimeFormat(1); }},
      {0, 7, "-----"},
      {0, 6, "-----"},
      {0x0100007F, 30, "127.0.0.1"},
  };
  for (const auto& c : cases) {
    BSS::TestHostC host;
    if (c.set) c.set(*GUI::ConfigC::Instance());
    EXPECT_EQ(Text(c.value, c.kind, true), c.text) << "kind " << c.kind;
  }
  EXPECT_EQ(Text(1.2345, 9, false, 1), "1.2");
  EXPECT_EQ(Text(60311 + 1.5 / 86400, 6, false, 8), "00:00:01.500");
  EXPECT_EQ(GUI::CutFill2String(0.5, true).ToUtf8(), "C 0.500 m");
  EXPECT_EQ(GUI::CutFill2String(-0.5, true).ToUtf8(), "F 0.500 m");
  EXPECT_EQ(GUI::CutFill2String(0.5, false).ToUtf8(), "F 0.500 m");
}

TEST(ValueText, ReadsWhatTheUserTypes) {
  const double refused = std::numeric_limits<double>::quiet_NaN();
  const struct {
    const char* text;
    int kind;
    double value;
    SetT set = {};
  } cases[] = {
      {" 12,5 ", 9, 12.5},
      {"47°30'18\"", 12, (47 + 30 / 60. + 18 / 3600.) * DEG},
      {"100", 21, 0.0001},
      {"+12.5 m", 9, 12.5},
      {".5", 9, 0.5},
      {"1.2.3", 9, refused},
      {"1e3", 9, refused},
      {"", 9, refused},
      {"-----", 9, refused},
      {"-", 9, refused},
      {"2.5", 2, refused},
      {"5.06", 9, 5.5 * FOOT, Distance(2)},  // packed: feet.inches
      {"5.063", 9, 5.525 * FOOT, Distance(2)},
      {"5.12", 9, refused, Distance(2)},
      {"-5'06 1/2\"", 9, -66.5 / 12 * FOOT, Distance(2)},
      {"5' 1/2\"", 9, 60.5 / 12 * FOOT, Distance(2)},
      {"0\"", 9, 0, Distance(2)},
      {"6\"", 9, FOOT / 2, Distance(2)},
      {"1+234.5", 10, 1234.5},
      {"1234.5", 10, 1234.5},
      {"-0+005", 10, -5},
      {"1+1000", 10, refused},
      {"12+34.5", 10, 1234.5 * FOOT, Distance(1)},
      {"100", 11, 100 * GON},
      {"123.0405", 11, (123 + 4 / 60. + 5 / 3600.) * DEG, Angle(1)},
      {"123.4", 11, (123 + 40 / 60.) * DEG, Angle(1)},
      {"123.6", 11, refused, Angle(1)},
      {"-123°04'05.5\"", 11, -(123 + 4 / 60. + 5.5 / 3600.) * DEG, Angle(1)},
      {"-50", 14, 350 * GON},
      {"se 45", 14, 135 * DEG, Angle(2, 3)},
      {"NW 60.0000 °", 14, 300 * DEG, Angle(2, 3)},
      {"135", 14, 135 * DEG, Angle(2, 3)},
      {"NE 95", 14, refused, Angle(2, 3)},
      {"2", 29, ZETA::PI / 2 - std::atan(0.02)},
      {"-2 %", 29, ZETA::PI / 2 + std::atan(0.02)},
      {"2:1", 27, std::atan2(2, 1)},
      {"-2", 27, ZETA::PI - std::atan2(2, 1)},
      {"02.01.24", 7, 60311},
      {"2.1.2024", 7, 60311},
      {"30.02.24", 7, refused},
      {"12:30", 6, 12.5 / 24},
      {"12:30 am", 6, 0.5 / 24},
      {"12:60", 6, refused},
      {"24:00", 6, refused},
      {"127.0.0.1", 30, 0x0100007F},
      {"127.0.0.256", 30, refused},
  };
  for (const auto& c : cases) {
    BSS::TestHostC host;
    if (c.set) c.set(*GUI::ConfigC::Instance());
    const double value = Value(c.text, c.kind);
    EXPECT_TRUE(std::isnan(c.value) ? std::isnan(value) : std::fabs(value - c.value) < 1e-9)
        << c.text << " gives " << value;
  }
}
