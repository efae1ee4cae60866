#include "base/Zeta.h"

#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/Ctt.h"

TEST(Zeta, CalendarThereAndBack) {
  struct {
    int y, mo, d;
    double mjd;
  } const days[] = {{1858, 11, 17, 0},    {1858, 11, 16, -1},   {1899, 12, 30, 15018},
                    {2000, 2, 29, 51603}, {2024, 2, 29, 60369}, {2100, 3, 1, 88128}};
  for (const auto& day : days) {
    EXPECT_EQ(ZETA::CalendarToMjd(day.y, day.mo, day.d), day.mjd);
    const double stamp = ZETA::CalendarToMjd(day.y, day.mo, day.d, 23, 59, 59);
    int y, mo, d, h, mi;
    double s;
    ZETA::MjdToCalendar(stamp, y, mo, d, h, mi, s);
    EXPECT_TRUE(y == day.y && mo == day.mo && d == day.d && h == 23 && mi == 59 && s == 59.0) << day.y << ' ' << s;
    EXPECT_EQ(ZETA::CalendarToMjd(y, mo, d, h, mi, s), stamp);
  }
  EXPECT_EQ(ZETA::JoinDateAndTime(60000.9, -0.75), 60000.25);
}

TEST(Clock, FollowsTheTimeZone) {
  const BSS::ClockC& clock = BSS::ClockC::Instance();
  for (const auto& [zone, hours] : {std::pair("EAST-5", 5), std::pair("WEST3", -3), std::pair("UTC0", 0)}) {
    setenv("TZ", zone, 1);
    EXPECT_NEAR(clock.Now() - clock.NowUtc(), hours / 24.0, 1e-3) << zone;
  }
}

TEST(Zeta, Units) {
  EXPECT_EQ(ZETA::ConvertLength(100, 3, 0), 30.480060960152887);
  EXPECT_NEAR(ZETA::ConvertLength(1, 2, 1), 1.6093472, 1e-7);
  EXPECT_DOUBLE_EQ(ZETA::ConvertLength(12, 6, 4), 1);
  const std::pair<double, double> packed[] = {
      {1.5, 1.30}, {-0.01, -0.0036}, {29.999999999999996, 30}, {59 / 60.0 + 59.5 / 3600, 0.59595}};
  for (const auto& [degrees, text] : packed) {
    EXPECT_NEAR(ZETA::ConvertAngle(degrees, 2, 3), text, 1e-13);
    EXPECT_NEAR(ZETA::ConvertAngle(text, 3, 2), degrees, 1e-12);
  }
  EXPECT_DOUBLE_EQ(ZETA::ConvertAngle(0.0111, 1, 0), 0.0111 * ZETA::PI / 200);
  EXPECT_EQ(ZETA::ConvertAngle(1600, 4, 5), 1500);
}

TEST(Zeta, Tolerance) {
  const double nan = std::nan("");
  EXPECT_TRUE(CTT::Equal(5000000.000000001, 5000000.0) && CTT::IsLessEqual(1 + 5e-9, 1) &&
              !CTT::IsLessEqual(1 + 2e-8, 1));
  EXPECT_FALSE(CTT::Equal(nan, nan) || CTT::IsLessEqual(nan, 1) || CTT::IsGreaterEqual(1, nan));
}
