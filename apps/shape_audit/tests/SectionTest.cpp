#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "calculation/SAU_Vector.h"
#include "sections/SAU_Section.h"

namespace {
using namespace SAU;

TEST(Sections, StationsEndWithTheEnd) {
  EXPECT_EQ(GetStations(0, 30, 10), (std::vector<double>{0, 10, 20, 30}));
  EXPECT_EQ(GetStations(0, 25, 10), (std::vector<double>{0, 10, 20, 25}));
  EXPECT_EQ(GetStations(5, 5, 10), (std::vector<double>{5}));
  EXPECT_TRUE(GetStations(30, 0, 10).empty());
  EXPECT_EQ(GetStations(0, 100, 0.1).size(), 1001u) << "steps do not add up their errors";
}

TEST(Sections, FrameLooksAlongTheNormal) {
  Section section;
  section.origin = {10, 20, 5};
  section.normal = {1, 0, 0};
  const auto frame = section.GetTransformation();
  EXPECT_LT(Length(frame.Apply({10, 17, 7}) - Point{3, 1, 2}), 1e-12);
  EXPECT_LT(Length(frame.Apply({12, 20, 5}) - Point{0, -1, 0}), 1e-12);
}
}
