#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Archive.h"
#include "export/tests/Reader.h"
#include "geometry/Mat.h"
#include "job/Codes.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "line/HVR_LevelPoint.h"
#include "measure/Sim.h"

namespace {
using MeasT = TPI::MeasDataC;

// A line from BM1 (51 m). The reflector stands 1.5 m above each point.
class HeightTraverse : public testing::Test {
 protected:
  HeightTraverse() {
    site.sim("air 0 k=0.13");
    site.sim("prism BM1 1000 2060 52.5");
    site.sim("prism TP1 1000 1600 48.5");
    site.sim("prism TP2 1300 1600 60.5");
  }
  void BeginLine(const char* id = "L1") {
    s.Start(16007);
    s.Do(std::string("type \"Line id\" \"") + id + "\"");
    s.F(1);
  }
  void BeginSurvey() {
    BeginLine();
    s.F(1);
    s.Do("type \"Point id\" \"BM1\"");
    s.Do("type \"Height\" \"51\"");
    s.F(1);
  }
  void Sight(const char* kind, const std::string& prism, const std::string& id = {}) {
    if (!id.empty()) s.Do(StrFormatA("type \"%s\" \"%s\"", kind, id));
    const std::string line =
        std::string(kind) == "Intermediate sight" ? "Reflector height" : std::string(kind) + " reflector height";
    s.Do("type \"" + line + "\" \"1.5\"");
    site.sim("aim " + prism);
    s.F(2);
    site.sim.Idle(std::chrono::seconds(60));
  }
  void StoreStation() {
    s.F(1);
    s.Answer(8203, 4);
  }
  bool Shows(const std::string& text) { return s.Dump().find(text) != std::string::npos; }
  std::string Value(const std::string& path) { return ODM::GetJobValue(*site.job, path).ToUtf8(); }
  double Line(const char* field) {
    return std::atof(Value(std::string("application/HeightTraverse/settings/") + field).c_str());
  }
  std::vector<std::string> GetSights() {
    std::vector<std::string> sights;
    s.Invoke([&] {
      for (const auto& record : ODM::DbPointResultExtentC(*site.job).Select())
        sights.push_back(record->GetRoleName().substr(0, 1) + " " + record->GetTechnicalPoint()->GetPointId().ToUtf8());
    });
    return sights;
  }

  SIM::SiteC site{"site"};
  GUI::ScriptC& s = site.s;
};
using ListT = std::vector<std::string>;

// Sights of 60 and 400 m: curvature and refraction alone make 11 mm. The instrument has errors of its own.
TEST_F(HeightTraverse, ALoopComesBackToItsHeight) {
  site.sim("error index=0.004 c=0.003");
  TPI::InstrumentSetupC before, after;
  ASSERT_TRUE(before.Get());
  BeginSurvey();
  Sight("Backsight", "BM1");
  EXPECT_TRUE(Shows("Height of the axis = 51.600 m")) << s.Dump();
  Sight("Foresight", "TP1", "TP1");
  EXPECT_TRUE(Shows("Foresight height = 47.000 m")) << s.Dump();
  StoreStation();
  site.sim("station 1100 1700 52 h=1.400 zero=10");
  Sight("Backsight", "TP1");
  Sight("Foresight", "TP2", "TP2");
  EXPECT_TRUE(Shows("Foresight height = 59.000 m")) << s.Dump();
  StoreStation();
  site.sim("station 1200 1900 55 h=1.500 zero=333");
  Sight("Backsight", "TP2");
  Sight("Foresight", "BM1", "BM1");
  EXPECT_TRUE(Shows("Foresight height = 51.000 m")) << s.Dump();
  StoreStation();
  s.Back();
  s.Quit();
  s.Finish();

  const double d[] = {60, 400, std::hypot(100, 100), std::hypot(200, 100), std::hypot(100, 300), std::hypot(200, 160)};
  EXPECT_NEAR(Line("_TotalHeight"), 0, 5e-4);
  EXPECT_NEAR(Line("_TotalDistance"), d[0] + d[1] + d[2] + d[3] + d[4] + d[5], 0.01);
  EXPECT_NEAR(Line("_DistanceBalance"), -d[0] + d[1] - d[2] + d[3] - d[4] + d[5], 0.01);
  ASSERT_TRUE(after.Get());
  EXPECT_TRUE(after.IsSameStation(before)) << "the station in force is the user's";
  EXPECT_EQ(after.GetHzOrientationCorr(), before.GetHzOrientationCorr());
}

// Somebody has moved the pole between the faces.
TEST_F(HeightTraverse, ASightWhoseFacesDifferIsMeasuredAgain) {
  BeginLine();
  s.Do("tick \"Turn to face II automatically\"");
  s.Tab(1);
  s.Do("tick \"Compare the two faces\"");
  s.F(1);
  s.Do("type \"Point id\" \"BM1 \"");
  s.Do("type \"Height\" \"51\"");
  s.F(1);
  const auto measureFace2 = [this] {
    site.sim("face 2");
    s.F(2);
    site.sim.Idle(std::chrono::seconds(60));
    site.sim("face 1");
  };
  Sight("Backsight", "BM1");
  measureFace2();
  Sight("Foresight", "TP1", "TP1 ");  // a blank behind an id makes no other point
  site.sim("move TP1 1000 1600 48.51");
  site.sim("aim TP1");
  measureFace2();
  StoreStation();
  s.Answer(8215, 8);
  EXPECT_EQ(GetSights(), ListT{});
  site.sim("move TP1 1000 1600 48.5");
  Sight("Foresight", "TP1");  // both faces again: one of them was measured to another place
  measureFace2();
  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 25);
  StoreStation();
  s.Answer(7777, 2);
  EXPECT_EQ(GetSights(), ListT{}) << "all of a station, or nothing";
  StoreStation();
  EXPECT_EQ(GetSights(), (ListT{"B BM1", "F TP1"}));
  EXPECT_TRUE(Shows("Backsight height = 47.000 m")) << s.Dump();
  s.Quit();
  s.Finish();
}

// The program ends while a station has no foresight.
TEST_F(HeightTraverse, AnOpenStationIsOfferedAgain) {
  const std::tuple<const char*, ListT, const char*> choices[] = {
      {"Go on with this station", {"B BM1", "I MH", "F TP1"}, "Open"},
      {"Remove them", {"B BM1", "I MH", "F TP1"}, "Open"},
      {"Keep them and end the line", {"B BM1", "I MH", "F TP1", "B TP1", "I MH2"}, "Ended"}};
  BeginSurvey();
  Sight("Backsight", "BM1");
  s.F(5);
  Sight("Intermediate sight", "TP2", "MH");
  s.F(1);
  s.Answer(8220, 4);
  s.Invoke([] {
    CPI::ConfigSetArchiveC state(16007, 0);
    StringC line;
    EXPECT_TRUE(state.Open() && state.Read(line));
    EXPECT_EQ(line, L"L1") << "a sudden end must not lead to another line";
  });
  for (const auto& [choice, sights, status] : choices) {
    SCOPED_TRACE(choice);
    s.Quit();
    s.Start(16007);
    s.F(1);
    s.F(1);
    EXPECT_TRUE(Shows("Go on with this station = yes")) << "who only presses on loses nothing";
    s.Do(std::string("radio \"") + choice + "\"");
    s.F(1);
    if (std::string(choice).starts_with("Go on")) {
      EXPECT_TRUE(Shows("Height of the axis = 51.600 m")) << s.Dump();
      Sight("Foresight", "TP1", "TP1");
      StoreStation();
      Sight("Backsight", "TP1");
      s.F(5);
      Sight("Intermediate sight", "TP2", "MH2");
      s.F(1);
      s.Answer(8220, 8);
      continue;
    }
    EXPECT_EQ(GetSights(), sights);
    EXPECT_TRUE(Shows(std::string("Status = ") + status)) << s.Dump();
    if (std::string(choice) != "Remove them") continue;
    EXPECT_NEAR(Line("_TotalDistance"), 460, 0.01);
    s.F(1);
    EXPECT_TRUE(Shows("Backsight = TP1")) << s.Dump();
    Sight("Backsight", "TP1");
    s.F(5);
    Sight("Intermediate sight", "TP2", "MH2");
    s.F(1);
    s.Answer(8220, 8);
  }
  s.Quit();
  s.Finish();
}

TEST_F(HeightTraverse, AMeasuredPointGetsAnotherHeightAndKeepsItsPlace) {
  s.Invoke([&] {
    std::istringstream points("point TP1\n  position class=35 north=1600 east=1000 height=40\n");
    ODM::FillJob(*site.job, points);
  });
  BeginSurvey();
  Sight("Backsight", "BM1");
  Sight("Foresight", "TP1", "TP1");
  StoreStation();
  s.Invoke([&] {
    const SDI::PositionC seen = site.job->FindTechnicalPoint(L"TP1", SDI::PositionC::CCF_All)->GetPosition();
    EXPECT_EQ(seen.GetNumOfDimensions(), 3);
    EXPECT_EQ(seen.GetOrd1(), 1600);
    EXPECT_EQ(seen.GetOrd2(), 1000);
    EXPECT_NEAR(seen.GetOrd3(), 47, 0.0005);
  });
  s.Quit();
  // The next line begins there, at the height of the office, which was typed wrong.
  for (const char* line :
       {"start 16007", "radio \"New line\"", "f1", "type \"Line id\" \"L2\"", "f1", "f1", "type \"Point id\" \"TP1\"",
        "type \"Height\" \"47.2\"", "f1", "answer 8209 4", "command 600", "row \"TP1\"", "f3",
        "type \"Height\" \"47.1\"", "f1", "back", "see \"Backsight height\" \"47.100 m\""})
    s.Do(line);
  s.Quit();
  s.Finish();
}

// The second line begins at a mark whose plan was typed: Data corrects the height that this line has measured there.
// The third one begins at a mean, and the last one leads back to where the second began.
TEST_F(HeightTraverse, FurtherLinesFollowACorrectedHeight) {
  s.Invoke([&] {
    std::istringstream points(
        "point TP1\n  position class=15 north=1600 east=1000\n"
        "point TP2\n  position class=35 north=1600 east=1300 height=58\n"
        "  position class=30 north=1600 east=1300 height=58\n");
    ODM::FillJob(*site.job, points);
  });
  BeginSurvey();
  Sight("Backsight", "BM1");
  Sight("Foresight", "TP1", "TP1");
  StoreStation();
  s.Quit();
  for (const char* line : {"to X", "to TP2", "to TP1"}) {  // the first one begins at a point of the second
    s.Start(16007);
    s.Do("radio \"New line\"");
    s.F(1);
    s.Do(StrFormatA("type \"Line id\" \"%s\"", line));
    s.F(1);
    s.Quit();
  }
  for (const auto& [from, prism, to] :
       {std::tuple("TP1", "TP2", "TP2"), std::tuple("TP2", "BM1", "X"), std::tuple("TP2", "TP1", "TP1")}) {
    s.Start(16007);
    s.F(1);
    s.Do(StrFormatA("choose \"Line id\" \"to %s\"", to));
    s.F(1);
    s.Do(StrFormatA("type \"Point id\" \"%s\"", from));
    s.F(1);
    Sight("Backsight", from);
    Sight("Foresight", prism, to);
    StoreStation();
    s.Quit();
  }
  const auto getHeight = [&](const wchar_t* id) {
    double height = 0;
    s.Invoke([&] { height = site.job->FindTechnicalPoint(id, SDI::PositionC::CCF_All)->GetPosition().GetOrd3(); });
    return height;
  };
  for (const auto& [id, height] : {std::pair("BM1", "51.1"), std::pair("TP1", "47.3")}) {
    for (const auto& line : {"command 600", "row \"%s\"", "f3"}) s.Do(StrFormatA(line, id));
    s.Do(StrFormatA("type \"Height\" \"%s\"", height));
    s.F(1);
    s.Back();
    EXPECT_NEAR(getHeight(L"TP2") - getHeight(L"TP1"), 12, 0.0005);
    EXPECT_NEAR(getHeight(L"X") - getHeight(L"TP1"), 4, 0.0005);
  }
  EXPECT_NEAR(getHeight(L"TP1"), 47.3, 1e-9);
  s.Finish();
}

TEST_F(HeightTraverse, ALineDoesNotBeginAtADiscardedHeight) {
  BeginSurvey();
  Sight("Backsight", "BM1");
  Sight("Foresight", "TP1", "TP1");
  StoreStation();
  s.Quit();
  for (const char* line : {"start 16007", "radio \"New line\"", "f1", "type \"Line id\" \"L2\"", "f1", "f1",
                           "type \"Point id\" \"TP1\"", "f1"})
    s.Do(line);
  Sight("Backsight", "TP1");
  Sight("Foresight", "TP2", "TP2");
  StoreStation();
  s.Back();
  for (const auto& [line, station] : {std::pair("L1", "STN1"), std::pair("L2", "STN2")}) {
    s.Do(StrFormatA("choose \"Line id\" \"%s\"", line));
    s.F(5);
    s.Do(StrFormatA("row \"%s\"", station));
    s.F(4);
    s.Answer(8214, 4);
    s.F(1);
  }
  s.F(1);
  s.Do("see \"Height\" \"\"");
  s.Quit();
  s.Finish();
}

TEST_F(HeightTraverse, WhatIsMeasuredAndNotStoredIsNotDroppedUnasked) {
  BeginSurvey();
  Sight("Backsight", "BM1");
  s.Back();
  s.Answer(8204, 8);
  EXPECT_TRUE(Shows("Height of the axis = 51.600 m")) << s.Dump();
  s.Back();
  s.Answer(8204, 4);
  EXPECT_TRUE(Shows("First backsight")) << s.Dump();
  s.Quit();
  s.Finish();
}

TEST_F(HeightTraverse, LineIdsThatDifferInCaseAreTheSame) {
  BeginLine("Line a");
  s.Quit();
  s.Start(16007);
  s.Do("radio \"New line\"");
  s.F(1);
  s.Do("type \"Line id\" \"LINE A\"");
  s.F(1);
  s.Answer(65, 2);
  s.Do("type \"Line id\" \"Line b\"");
  s.F(1);
  s.Quit();
  s.Finish();
  EXPECT_EQ(ODM::DbApplicationExtentC(*site.job).Count(), 2u);
}

TEST_F(HeightTraverse, OtherProgramsReadItsFiles) {
  const StringC code = L"Pipe, old \x03A9\x010D";
  std::istringstream bolt(R"(code Bolt
  attribute Owner
  attribute Length default=1
  attribute Depth default=1
point BM1
  position class=15 north=2060 east=1000 height=51
  code Bolt Length=2.0 Depth=0.125)");
  s.Invoke([&] { ODM::FillJob(*site.job, bolt); });
  BeginLine();
  s.Do("tick \"Ask for a code after foresights\"");
  s.F(1);
  s.Do("type \"Point id\" \"BM1\"");
  s.Do("type \"Height\" \"51\"");
  s.F(1);
  Sight("Backsight", "BM1");
  s.F(5);
  Sight("Intermediate sight", "TP2", "MH1");  // with a wrong pole height: deleted
  s.F(1);
  s.Answer(8220, 8);
  for (const char* line : {"command 600", "row \"MH1\"", "f4", "answer 67 4", "back"}) s.Do(line);
  Sight("Foresight", "TP1", "TP1");
  StoreStation();
  s.F(2);  // the job has no such code yet
  s.Do("type \"Code\" \"" + code.ToUtf8() + "\"");
  s.F(1);
  s.F(1);
  s.Invoke([&] {
    ODM::DbTransactionC guard(site.job);
    guard.Begin();
    ODM::DbPointResultIteratorC it;
    ODM::DbPointResultExtentC(*site.job).Select(it);
    ASSERT_TRUE(it.Last());
    ODM::DbTechnicalPointGenResultAccessorC(it.GetCurrent()->GetTechnicalPoint())
        .SetPointAnnotation(1, L"3 \"new\", 4 old");
    guard.Commit();
  });
  s.Back();
  s.F(5);
  s.ShF(4);
  s.F(1);
  s.Answer(8218, 2);
  const std::filesystem::path folder = s.Host().Root() / "Local" / "Data";
  const std::string rows = RunProgram(
      "python3 -c 'import csv, sys\n"
      "for r in csv.reader(open(sys.argv[1], encoding=\"utf-8-sig\")): print(\"|\".join(r))' '" +
      (folder / "site.csv").string() + "'");
  EXPECT_NE(rows.find("TP1|Foresight|"), std::string::npos) << rows;
  EXPECT_NE(rows.find("|51.000|||||Bolt||2.0|0.125\n"), std::string::npos) << rows;
  EXPECT_NE(rows.find("|1.500|4.600|47.000|"), std::string::npos) << rows;
  EXPECT_EQ(rows.find("|Intermediate|"), std::string::npos) << rows;
  EXPECT_NE(rows.find("||3 \"new\", 4 old|||" + code.ToUtf8() + "\n"), std::string::npos) << rows;

  s.ShF(4);
  s.Do("choose \"Format\" \"XML\"");
  s.F(1);
  s.Answer(8218, 2);
  const auto element = [](const std::string& name) { return "//*[local-name()=\"" + name + "\"]"; };
  const auto file = folder / "site.xml";
  EXPECT_EQ(XPath(file, "string(" + element("LevelSetups") + "/@dHeightTotal)"), "-4.000000");
  EXPECT_EQ(XPath(file, "string(" + element("LevelRawObservation") + "[2]/@staffReading)"), "4.600000");
  EXPECT_EQ(XPath(file, "count(//@pntRef[not(. = " + element("CgPoint") + "/@name)])"), "0");
  EXPECT_EQ(XPath(file, "count(" + element("CgPoint") + "[@name = preceding::*/@name])"), "0");

  s.ShF(4);
  s.Do("choose \"Format\" \"Table (CSV)\"");
  {
    const BSS::FullDeviceC full(100);
    s.F(1);
    s.Answer(8216, 4);
  }
  s.Answer(8217, 2);
  EXPECT_GT(std::filesystem::file_size(folder / "site.csv"), 100u) << "the former file stands";
  s.Quit();
  s.Finish();
}

TEST(LevelPoint, AxisLessPointWithTheReflector) {
  const SIM::SiteC site("site", {"air 0 k=0"});
  TPI::CorrectionsC corrections;
  ASSERT_TRUE(corrections.Get());
  corrections.UpdateFlags(TPI::CorrectionsC::CF_Individual, 0);
  corrections.SetScaleFactor(0.9996);
  ASSERT_TRUE(corrections.Activate());
  HVR::LevelPointC point;
  MeasT data;
  data.SetFaceKind(MeasT::FK_Face2);
  data.SetHzAngle(1);
  data.SetVAngle(3 * ZETA::PI / 2);
  data.SetSlopeDist(100);
  EXPECT_FALSE(point.Add(data)) << "nothing of it is valid";
  data.SetValidFlags(MeasT::V_HzAngle | MeasT::V_VAngle | MeasT::V_SlopeDist);
  EXPECT_TRUE(point.Add(data));
  EXPECT_TRUE(std::isnan(point.GetHeightDiff())) << "the reflector height is missing";
  point.SetReflectorHeight(1.5);
  const double fall = (1 - corrections.GetRefractionCoefficient()) * 100 * 100 / 12756274.0;
  EXPECT_NEAR(point.GetHeightDiff(), 1.5 - fall, 1e-6);
  EXPECT_NEAR(point.GetHzDist(), 100, 1e-6) << "on the ground";
  EXPECT_FALSE(point.IsComplete());
}
}
