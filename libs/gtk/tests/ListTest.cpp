#include <gtest/gtest.h>

#include "gtk/GTK_BaseLine.h"
#include "gtk/GTK_RowDataListIterator.h"
#include "gtk/StringHelper.h"

namespace {
struct RowS : GTK::RowDataC {
  RowS(const wchar_t* n, int i) : name(n), id(i) {}
  StringC name;
  int id;
};
struct RowsC : GTK::RowDataListIteratorC {
  std::vector<RowS> source;
  void Fill() override {
    for (const RowS& row : source) m_vecRowData.push_back(std::make_shared<RowS>(row));
  }
  StringC GetRowStr(const GTK::RowDataC& row) const override { return static_cast<const RowS&>(row).name; }
  StringC GetRowUniqueStr(const GTK::RowDataC& row) const override {
    return StringC::Formatted(L"%d", static_cast<const RowS&>(row).id);
  }
  using RowDataListIteratorC::Sort;
  int Id() const { return static_cast<RowS*>(GetRowData())->id; }
};
}

TEST(RowList, KeepsItsRowAmongEqualNames) {
  RowsC rows;
  rows.source = {{L"b", 1}, {L"a", 2}, {L"a", 3}};
  rows.Refresh(true);
  ASSERT_TRUE(rows.SetSelectedId(2));
  rows.source.insert(rows.source.begin(), {L"a", 4});
  rows.Refresh(true);
  EXPECT_EQ(rows.Id(), 3);
  rows.Sort();
  EXPECT_EQ(rows.Id(), 3);
  EXPECT_FALSE(rows.SetSelectedId(4));
  RowsC copy(rows);
  rows.ClearVector();
  EXPECT_EQ(copy.Id(), 3);
  EXPECT_FALSE(rows.Advance());
  EXPECT_EQ(rows.GetElementStr(), StringC());
}

TEST(Texts, NumbersInside) {
  EXPECT_LT(CompareWithNumbers(L"P9", L"P10"), 0);
  EXPECT_GT(CompareWithNumbers(L"P10b", L"P10a"), 0);
  EXPECT_LT(CompareWithNumbers(L"p010", L"P11", false), 0);
  EXPECT_NE(CompareWithNumbers(L"7", L"007"), 0);
  EXPECT_GT(CompareWithNumbers(L"99999999999999999999999", L"9"), 0);
  EXPECT_EQ(ToNarrow(L"a\u00e4\u4e2d", '?'), "a\xe4?");
  EXPECT_FALSE(IsDigits(L"12.3"));
}

TEST(BaseLine, AlongAndAcross) {
  GTK::BaseLineC line;
  ASSERT_TRUE(line.Create({100, 200, 10}, {130, 240, 15}));  // 50 m, rising by a tenth
  GMP::Point3DC p;
  ASSERT_TRUE(line.GetPointAt(100, 5, p));  // right of it
  EXPECT_NEAR(p.GetX(), 164, 1e-9);
  EXPECT_NEAR(p.GetY(), 277, 1e-9);
  EXPECT_NEAR(p.GetZ(), 20, 1e-9);
  double along, offset;
  ASSERT_TRUE(line.Project(p, along, offset));
  EXPECT_NEAR(along, 100, 1e-9);
  EXPECT_NEAR(offset, 5, 1e-9);
  ASSERT_TRUE(line.Create({0, 0, 3}, std::numbers::pi / 2));  // east
  ASSERT_TRUE(line.GetPointAt(7, 1, p));
  EXPECT_NEAR(p.GetX(), 7, 1e-9);
  EXPECT_NEAR(p.GetY(), -1, 1e-9);
  EXPECT_TRUE(GMP::IsNAN(p.GetZ()));
  EXPECT_FALSE(line.Create({1, 1}, {1, 1}));
  EXPECT_FALSE(line.GetPointAt(1, 0, p));
  EXPECT_EQ(line.Create(), GTK::BaseLineC::BL_Failed);
}
