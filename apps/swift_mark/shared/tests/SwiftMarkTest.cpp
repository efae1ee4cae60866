#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Helpers.h"
#include "brannlib/files/IO_Files.h"
#include "check/KNM_MultipleHeights.h"
#include "commands/KNM_CommandReader.h"
#include "cutsheet/KNM_Export.h"
#include "cutsheet/KNM_PointEdit.h"
#include "description/KNM_StakeDescriptionPage.h"
#include "gui/Config.h"
#include "gui/Script.h"
#include "job/Transaction.h"

namespace KNM {
namespace {
constexpr double PI = std::numbers::pi;

class CommandTest : public testing::Test {
 protected:
  void SetUp() override {
    m_job = ABL::AblTestC::NewJob("commands");
    ODM::DbTransactionC writing(m_job);
    writing.Begin();
    const struct {
      const wchar_t* id;
      double easting, northing, height;
    } points[] = {{L"1", 0, 0, 10},    {L"2", 100, 0, 20},  {L"3", 100, 100, 20}, {L"9", 50, 50, SDI::NO_HEIGHT},
                  {L"10", 60, 50, 0},  {L"A-1", 0, 50, 10}, {L"a b", 0, 60, 10},  {L"4-5", 200, 0, 0},
                  {L"25", 200, 10, 0}, {L"S", 0, 70, 0},    {L"3-9", 0, 80, 0},   {L"9-25", 0, 90, 0}};
    for (const auto& one : points) {
      ODM::MeasuredPointS point;
      point.pointId = one.id;
      point.position = SDI::PositionC::InGrid(one.northing, one.easting, one.height);
      point.position.SetCoordinateClass(SDI::PositionC::CC_Control);
      m_job->StoreMeasuredPoint(point);
    }
    writing.Commit();
  }

  using SumT = bool (CommandReaderC::*)(std::span<const ArgumentS>, double&);
  // NaN: refused.
  double Sum(SumT sum, const wchar_t* command) {
    CommandReaderC reader(m_job);
    double value = 0;
    return (reader.*sum)(reader.Split(command, CK_Distance), value) ? value : GMP::NaN();
  }
  // The ids in their order, then those that no point has.
  std::wstring Range(const wchar_t* command) {
    CommandReaderC reader(m_job);
    std::vector<uint32_t> records;
    std::vector<StringC> missing;
    std::wstring ids;
    if (!reader.ReadPoints(reader.Split(command, CK_PointRange), records, missing)) return L"refused";
    for (const uint32_t record : records) ids += m_job->Get<ODM::DbTechnicalPointC>(record)->GetPointId().str() + L";";
    for (const StringC& id : missing) ids += L"?" + id.str();
    return ids;
  }

  GUI::ScriptC m_script;
  ODM::DbDatabaseC* m_job = nullptr;
};

void ExpectSame(double value, double expected, const wchar_t* command) {
  if (std::isnan(expected)) {
    EXPECT_TRUE(std::isnan(value)) << StringC(command).ToUtf8() << " gives " << value;
  } else {
    EXPECT_NEAR(value, expected, 1e-6) << StringC(command).ToUtf8();
  }
}
}

TEST_F(CommandTest, AddsTermsOfNumbersAndPoints) {
  const double no = GMP::NaN();
  const std::pair<const wchar_t*, double> distances[] = {{L"12.5", 12.5},
                                                         {L"1-2", 100},
                                                         {L"1-2 -10 *2 +3/4", 80.75},
                                                         {L"\"A-1\"-1 /4", 12.5},
                                                         {L"1-2 - 10 * 2", 80},
                                                         {L"A-1 - S - 5", 15},
                                                         {L"1-2 /0", no},
                                                         {L"1-1", no},
                                                         {L"1-77", no},
                                                         {L"A-1", no},
                                                         {L"*2", no},
                                                         {L"", no}};
  for (const auto& [command, expected] : distances)
    ExpectSame(Sum(&CommandReaderC::SumDistance, command), expected, command);
  const std::pair<const wchar_t*, double> azimuths[] = {{L"100", PI / 2},   {L"1-2", PI / 2}, {L"1-2 -200", PI * 3 / 2},
                                                        {L"1-2-3", PI / 2}, {L"NE 50", no},   {L"1", PI / 200}};
  for (const auto& [command, expected] : azimuths)
    ExpectSame(Sum(&CommandReaderC::SumAzimuth, command), expected, command);
  const std::pair<const wchar_t*, double> slopes[] = {{L"-2.5", -2.5}, {L"1-2 /2", 5}, {L"2-1", -10}, {L"1-9", no}};
  for (const auto& [command, expected] : slopes) ExpectSame(Sum(&CommandReaderC::SumSlope, command), expected, command);

  constexpr int FEET_AND_INCHES = 4;
  GUI::ConfigC::Instance()->SetDistanceUnit(FEET_AND_INCHES);
  ExpectSame(Sum(&CommandReaderC::SumDistance, L"5.06"), 5.5 * 1200 / 3937, L"5.06");
  ExpectSame(Sum(&CommandReaderC::SumDistance, L"5.12"), no, L"5.12");
  constexpr int DEGREES_MINUTES_SECONDS = 1;
  GUI::ConfigC::Instance()->SetAngleUnit(DEGREES_MINUTES_SECONDS);
  ExpectSame(Sum(&CommandReaderC::SumAzimuth, L"45.3"), PI * 45.5 / 180, L"45.3");
  ExpectSame(Sum(&CommandReaderC::SumAzimuth, L"45.75"), no, L"45.75");
}

TEST_F(CommandTest, FindsRangesInTheOrderTyped) {
  const std::pair<const wchar_t*, const wchar_t*> cases[] = {
      {L"1-9", L"1;2;3;9;"},           {L"10-2", L"10;9;3;2;"},
      {L"9 1 77", L"9;1;?77"},         {L"A-1 \"a b\"", L"A-1;a b;"},
      {L"\"4-5\" 9-10", L"4-5;9;10;"}, {L"1* A-* B-*", L"1;10;A-1;?B-*"},
      {L"1 - 3 10", L"1;2;3;10;"},     {L"1-10", L"1;2;3;9;10;"},
      {L"3-9 - A-1", L"3-9;4-5;A-1;"}, {L"", L"refused"}};
  for (const auto& [command, expected] : cases) EXPECT_EQ(Range(command), expected) << StringC(command).ToUtf8();
}

TEST_F(CommandTest, BuildsLinesAndArcs) {
  const double no = GMP::NaN();
  const struct {
    const wchar_t* command;
    bool isArc;
    double length, radius;
  } cases[] = {{L"1-2", false, 100, 0},
               {L"1 - 2 - 3", false, 200, 0},
               {L"1-3 - 2", true, 150 * PI, 100},
               {L"1 - 3 2", true, 50 * PI, 100},
               {L"A-1 - 1 - 4-5", false, 250, 0},
               {L"1-2-3.", false, 200 + std::hypot(100, 100), 0},
               {L"1..3", false, 200, 0},
               {L"1", false, no, 0},
               {L"1-3 2", true, 50 * PI, 100},
               {L"1-3 -2", true, 150 * PI, 100},
               {L"1-3 100.", true, 50 * PI, 100},
               {L"1-3 10.", true, no, 0},
               {L"A-1 - 1 25.", true, 25 * PI, 25},
               {L"A-1 - 9 50.", true, 50 * PI / 3, 50},
               {L"3-9 - 50.", true, 25 * PI, 50},
               {L"1-2-1", true, no, 0},
               {L"\"4-5\"-25 -30.", true, 2 * 30 * std::asin(5.0 / 30), 30}};
  for (const auto& one : cases) {
    CommandReaderC reader(m_job);
    ReferenceLineS line;
    const ArgumentsT terms = reader.Split(one.command, one.isArc ? CK_Arc : CK_Line);
    const bool isRead = one.isArc ? reader.ReadArc(terms, line) : reader.ReadLine(terms, line);
    ExpectSame(isRead ? line.length : no, one.length, one.command);
    if (isRead && one.isArc) {
      EXPECT_NEAR(std::abs(line.radius), one.radius, 1e-6) << StringC(one.command).ToUtf8();
    }
  }
  CommandReaderC reader(m_job);
  ReferenceLineS line;
  ASSERT_TRUE(reader.ReadLine(reader.Split(L"1 1-2 +100", CK_Line), line));
  EXPECT_TRUE(line.isInfinite);
}

TEST_F(CommandTest, CommandsKeepTheirPointsWhenSomeAreRenamed) {
  const struct {
    CommandKindT kind;
    const wchar_t *typed, *expected;
  } cases[] = {{CK_Line, L"1..3", L"1-20-30"},
               {CK_Line, L"1..3.", L"1-20-30."},
               {CK_Line, L"1..3..9-10", L"1-20-30-9-10"},
               {CK_Line, L"9..10-3", L"9..10-30"},
               {CK_Arc, L"3-9 2", L"30-9 20"},
               {CK_PointRange, L"3 \"9\"-25", L"30 \"9\"-25"}};
  std::vector<TypedCommandS> commands;
  for (const auto& one : cases) {
    commands.push_back({one.kind, one.typed});
    BindPoints(commands.back(), m_job);
  }
  const auto rename = [&](const wchar_t* from, const wchar_t* to) {
    ABL::WriteToJob(m_job, [&] { return m_job->FindPoint(from)->SetPointId(to), true; });
  };
  rename(L"3", L"30");
  ABL::DBCommonFunctionsC::DeleteTechPoint(
      m_job, m_job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_All).GetUniqueId(), false);
  for (TypedCommandS& command : commands) FollowPoints(command, m_job);
  rename(L"2", L"20");
  for (size_t i = 0; i < std::size(cases); ++i) {
    FollowPoints(commands[i], m_job);
    EXPECT_EQ(commands[i].text, cases[i].expected);
  }
}

TEST(MultipleHeights, KeepTheirHeightsOrTheirSteps) {
  MultipleHeightsT list(KNM_MULTI_HEIGHTS_MAX);
  list[0] = {.bEnabled = true, .dHeight = 50, .dHeightDifference = -1};  // 51 was measured
  ChangeHeight(list, 1, 50.5, MHO_ToFirst);
  ChangeHeightOffset(list, 3, 0.25, MHO_ToPrevious);
  EXPECT_DOUBLE_EQ(list[3].dHeight, 50.75);
  EXPECT_DOUBLE_EQ(list[3].dHeightDifference, -0.25);
  ChangeHeight(list, 1, 52, MHO_ToPrevious);
  EXPECT_DOUBLE_EQ(list[3].dHeight, 52.25);
  ChangeHeight(list, 1, 51, MHO_ToFirst);
  EXPECT_DOUBLE_EQ(list[3].dHeight, 52.25);
  EXPECT_DOUBLE_EQ(list[3].dOffsetToPrevious, 1.25);
  RemoveHeight(list, 1);
  EXPECT_DOUBLE_EQ(list[3].dOffsetToPrevious, 2.25);

  GUI::ScriptC script;
  ASSERT_TRUE(StoreLastHeights(list));
  MultipleHeightsT next(KNM_MULTI_HEIGHTS_MAX);
  next[0] = {.bEnabled = true, .dHeight = 10};
  LoadLastHeights(next);
  EXPECT_FALSE(next[1].bEnabled);
  EXPECT_DOUBLE_EQ(next[3].dHeight, 12.25);
}

TEST(StakeDescription, SaysWhatThePointHas) {
  GUI::ScriptC script;
  StakeElementsT elements = GetDefaultStakeElements();
  EXPECT_EQ(GetDescriptionSample(elements, false), L"STK123 BLDG D:1.235m CUT1.235m");
  EXPECT_EQ(GetDescriptionSample(elements, true), L"Sta:0+123.450m ROW L:1.235m CUT1.235m");
  elements[SE_OffsetLeft].bEnabled = elements[SE_Cut].bEnabled = false;
  elements[SE_Height].bEnabled = true;
  EXPECT_EQ(GetDescriptionSample(elements, true), L"Sta:0+123.450m ROW R:1.235m FILL1.235m HGT1.235m");
  elements = GetDefaultStakeElements();
  std::swap(elements[SE_PointId].unPosition, elements[SE_Cut].unPosition);
  elements[SE_Code].bEnabled = false;
  EXPECT_EQ(GetDescriptionSample(elements, false), L"CUT1.235m D:1.235m STK123");
  GUI::ConfigC::Instance()->SetDistanceUnit(4);  // feet and inches
  EXPECT_EQ(GetDescriptionSample(elements, false), L"CUT4'00.6\" D:4'00.6\" STK123");
}

TEST(Cutsheet, MeansFollowARenamedPosition) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("means");
  ODM::DbTransactionC writing(job);
  writing.Begin();
  const auto store = [job](const wchar_t* id, double easting) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(0, easting, 0);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    return job->StoreMeasuredPoint(point).point;
  };
  const auto getMean = [job](const wchar_t* id) {
    const auto mean = job->FindTechnicalPoint(id, SDI::PositionC::CCF_Averaged);
    return mean.IsValid() ? mean->GetPosition().GetOrd2() : GMP::NaN();
  };
  const auto first = store(L"A", 10), second = store(L"C", 12);
  store(L"B", 14);
  RenamePoint(second, L"A");
  EXPECT_DOUBLE_EQ(getMean(L"A"), 11);
  RenamePoint(first, L"B");
  EXPECT_DOUBLE_EQ(getMean(L"A"), 12);
  EXPECT_DOUBLE_EQ(getMean(L"B"), 12);
  RenamePoint(second, L"B");
  EXPECT_TRUE(job->FindPoint(L"A").IsNull());
  writing.Commit();
  script.Finish();
}

TEST(Cutsheet, ExportsWhatASpreadsheetReadsBack) {
  GUI::ScriptC script;
  const std::filesystem::path path = script.Host().Root() / "cutsheet.csv";
  const StringC target = StringC::FromUtf8(path.string());
  StakedPointS point;
  point.id = L"P;1";
  point.code = L"6\" pipe";
  point.heightDifference = 0.0004;  // reads as nothing to fill
  CutsheetDefinitionS definition;
  definition.separator = CutsheetDefinitionS::SEP_Semicolon;
  definition.columns = {COL_PointId, COL_None, COL_Code, COL_CutFill, COL_Chainage};
  const StakedPointS* points[] = {&point};
  const auto write = [&] {
    EXPECT_TRUE(WriteCutsheet(target, definition, points));
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  EXPECT_EQ(write(), "Point id;;Code;Cut or fill;Measured chainage\r\n\"P;1\";;\"6\"\" pipe\";C 0.000;\r\n");
  point.id = L"\u0422\u043E\u0447\u043A\u0430 1";
  EXPECT_NE(write().find("\u0422\u043E\u0447\u043A\u0430 1;"), std::string::npos);
  std::filesystem::remove(path);
  EXPECT_FALSE(WriteCutsheet(target + StringC(L"/missing/sheet.csv"), definition, points));

  definition.columns[36] = COL_Line;
  ASSERT_TRUE(StoreCutsheet(definition));
  EXPECT_EQ(LoadCutsheet().columns, definition.columns);
  definition.columns[0] = 99;
  definition.separator = -1;
  ASSERT_TRUE(StoreCutsheet(definition));
  EXPECT_EQ(LoadCutsheet().columns[0], COL_None);
  EXPECT_EQ(LoadCutsheet().separator, CutsheetDefinitionS::SEP_Comma);
}
}
