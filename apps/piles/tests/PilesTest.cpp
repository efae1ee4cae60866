#include <gtest/gtest.h>

#include "model/PLS_Import.h"

namespace {
using namespace PLS;

DesignPileC Read(const char* line, int format, int angles) {
  DesignPileC pile;
  const IO::TextRecordC record(line, {.minFields = format == ImporterC::FMT_Directions ? 6 : 7});
  if (!ImporterC::Read(record, format, angles, pile)) pile.Name.Empty();
  return pile;
}

TEST(Import, OnePileWrittenInFourWaysIsTheSame) {
  const double right = std::numbers::pi / 2;
  for (const auto& [line, format, angles] : std::vector<std::tuple<const char*, int, int>>{
           {"P1,500,700,20,100,50,10", ImporterC::FMT_Directions, ImporterC::AF_Gon},
           {"P1;500,0;700,0;20,0;90;45,0;10", ImporterC::FMT_Directions, ImporterC::AF_Degrees},
           {"P1;500;700;20;90\xB0"
            "0'0\";45\xC2\xB0"
            "0'0\";10",
            ImporterC::FMT_Directions, ImporterC::AF_Sexagesimal},
           {"P1,500,700,20,507.0710678,700,27.0710678", ImporterC::FMT_TwoPoints, ImporterC::AF_Gon}}) {
    const DesignPileC pile = Read(line, format, angles);
    ASSERT_EQ(pile.Name, L"P1") << line;
    EXPECT_EQ(std::tie(pile.X, pile.Y, pile.Z), std::tuple(500, 700, 20)) << line;
    EXPECT_NEAR(pile.Direction, right, 1e-8) << line;
    EXPECT_NEAR(pile.ZenithAngle, right / 2, 1e-8) << line;
    EXPECT_NEAR(pile.Length, 10, 1e-6) << line;
  }
}
}
