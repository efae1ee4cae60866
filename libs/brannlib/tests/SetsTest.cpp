// Ids that go on, and the order of the sights of a set.
#include <gtest/gtest.h>

#include "brannlib/survey/instrument/TBLEx_SetWalk.h"
#include "brannlib/survey/points/ABLEx_ItemId.h"

using namespace TBLEx;

TEST(ItemIds, GoOnInTheirOwnAlphabets) {
  using IdsC = ABLEx::ItemIdGeneratorC;
  const struct {
    const wchar_t *before, *after;
    bool back = true;
  } pairs[] = {{L"A-009", L"A-010"},    {L"K9Z", L"L0A"},      {L"X_Z", L"X_AA"}, {L"zz", L"aaa"},
               {L"Z9", L"AA0"},         {L"99", L"100"},       {L"Az", L"Ba"},    {L"X09", L"X10"},
               {L"007", L"008", false}, {L"9Z", L"10A", false}};
  for (const auto& [before, after, back] : pairs) {
    EXPECT_EQ(IdsC::GetNextIncreasing(before), after);
    if (back) {
      EXPECT_EQ(IdsC::GetNextDecreasing(after), before);
    }
  }
  EXPECT_EQ(IdsC::GetNextDecreasing(L"10"), L"9");
  for (const wchar_t* first : {L"", L"A", L"A0", L"000", L"AB-"}) EXPECT_EQ(IdsC::GetNextDecreasing(first), L"");
  for (const wchar_t* last : {L"", L"AB-", L"9999999999999999"}) EXPECT_EQ(IdsC::GetNextIncreasing(last, 16), L"");

  EXPECT_EQ(IdsC::GetNextIncreasing(L"STN9", 16, L"STN"), L"STN10");
  EXPECT_EQ(IdsC::GetNextIncreasing(L"L2Z", 16, L"L2"), L"L2AA") << "the beginning does not count";
  for (const wchar_t* other : {L"P7", L"STN"}) EXPECT_EQ(IdsC::GetNextIncreasing(other, 16, L"STN"), L"STN1");
}

namespace {
std::string Sights(SetWalkC walk) {  // "0I 0II"
  std::string text;
  for (; const SightT* sight = walk.GetCurrent(); walk.Next())
    text += (text.empty() ? "" : " ") + std::to_string(sight->Target) + (sight->Face == 1 ? "I" : "II") +
            (sight->IsClosing ? "!" : "");
  return text;
}
}

TEST(Sets, SightsInTheirOrder) {
  EXPECT_EQ(Sights(SetWalkC(SO_Alternating, {0, 1, 2})), "0I 0II 1II 1I 2I 2II");
  EXPECT_EQ(Sights(SetWalkC(SO_TargetByTarget, {0, 1})), "0I 0II 1I 1II");
  EXPECT_EQ(Sights(SetWalkC(SO_Forward, {0, 1, 2})), "0I 1I 2I 0II 1II 2II");
  EXPECT_EQ(Sights(SetWalkC(SO_ThereAndBack, {0, 1, 2})), "0I 1I 2I 2II 1II 0II");
  EXPECT_EQ(Sights(SetWalkC(SO_OneFace, {0, 2, 1}, 2, true)), "0II 2II 1II 0II!");
  EXPECT_EQ(Sights(SetWalkC(SO_Forward, {7, 8}, 2)), "7II 8II 7I 8I");
}

TEST(Sets, TargetsAreAddedWhileTheFirstSetGoesOn) {
  SetWalkC walk(SO_ThereAndBack);
  EXPECT_FALSE(walk.GetCurrent() || walk.Next() || walk.Back());
  EXPECT_TRUE(walk.Append(4));
  walk.Next();
  EXPECT_TRUE(walk.Append(5));  // the second face of the first target was not measured yet
  EXPECT_EQ(*walk.GetCurrent(), (SightT{5, 1, false}));
  walk.Next(), walk.Next();
  EXPECT_FALSE(walk.Append(6));
  EXPECT_EQ(Sights(walk), "4II");
  EXPECT_TRUE(walk.Back());
  EXPECT_TRUE(walk.Append(6));

  SetWalkC alternating(SO_Alternating, {1});
  alternating.Next(), alternating.Next();
  EXPECT_TRUE(alternating.Append(2));
  EXPECT_EQ(Sights(alternating), "2II 2I");
}

TEST(Sets, OneTurnToTheRight) {
  const double degree = std::numbers::pi / 180;
  const auto order = [degree](std::vector<std::pair<double, double>> aims, double from = NAN) {
    std::vector<AimT> all;
    for (const auto& [hz, v] : aims) all.push_back({hz * degree, v * degree});
    return OrderClockwise(all, from * degree);
  };
  using OrderT = std::vector<size_t>;
  EXPECT_EQ(order({{100, 90}, {350, 90}, {20, 90}}), (OrderT{1, 2, 0}));  // nothing between 100 and 350
  EXPECT_EQ(order({{100, 90}, {350, 90}, {20, 90}}, 30), (OrderT{0, 1, 2}));
  // A mast: three prisms above each other, their directions around north and differing by less than they can be read.
  EXPECT_EQ(order({{0.0002, 95}, {200, 90}, {359.9999, 80}, {0, 88}}), (OrderT{1, 2, 3, 0}));
  EXPECT_EQ(order({{0.0002, 95}, {200, 90}, {359.9999, 80}}, 0), (OrderT{2, 0, 1}));
  EXPECT_EQ(order({{NAN, 90}, {10, 90}, {5, 90}}), (OrderT{2, 1, 0}));
  EXPECT_TRUE(order({}).empty());
}
