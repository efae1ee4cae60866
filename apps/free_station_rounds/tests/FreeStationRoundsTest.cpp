#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Dependents.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "job/Values.h"
#include "map/ScriptMap.h"
#include "measure/Sensor.h"
#include "measure/Sim.h"

namespace {
using MeasT = SDI::TPSMeasDataC;

// Prisms on known points around an instrument that has an old station elsewhere.
class FreeStationRounds : public testing::Test {
 protected:
  struct PlaceS {
    const char* name;
    double east, north, height;
  };
  inline static const PlaceS prisms[] = {{"A", 1040, 2030, 52}, {"B", 980, 2060, 49}, {"C", 950, 1980, 51}};

  FreeStationRounds() {
    for (const PlaceS& prism : prisms) AddPoint(prism);
    site.sim("air 0 k=0.13");
    site.sim("station 1003 2004 50.5 h=1.450 zero=111");
  }
  void AddPoint(const PlaceS& p) {
    site.sim(StrFormatA("prism %s %f %f %f", p.name, p.east, p.north, p.height));
    s.Invoke([&] {
      std::istringstream text(
          StrFormatA("point %s\n  position class=15 north=%f east=%f height=%f\n", p.name, p.north, p.east, p.height));
      ODM::FillJob(*site.job, text);
    });
  }
  void Begin() {
    s.Start(16025);
    s.Do("type \"Station id\" \"FS1\"");
    s.Do("type \"Instrument height\" \"1.45\"");
    s.F(1);
  }
  void GiveUp() {
    s.Quit();
    s.Answer(0, 4);
  }
  void Work() { site.sim.Idle(std::chrono::seconds(600)); }
  void Measure(const char* prism) {  // the user aims
    site.sim(std::string("aim ") + prism);
    s.F(1);
    Work();
  }
  void MeasureFirstSet(int sets, const char* code = nullptr) {
    s.F(1);
    if (code) {
      s.Tab(1);
      s.Do(StrFormatA("choose \"Code\" \"%s\"", code));
      s.Tab(0);
    }
    s.Do(StrFormatA("type \"Number of sets\" \"%d\"", sets));
    for (const PlaceS& prism : prisms) {
      s.Do(StrFormatA("choose \"Target\" \"%s\"", prism.name));
      Measure(prism.name);
    }
  }
  bool Shows(const std::string& text) { return s.Dump().find(text) != std::string::npos; }
  // "A1 B1 B2": point and face of each stored sight
  std::string GetSights() {
    std::string sights;
    s.Invoke([&] {
      for (const auto& record : ODM::DbTPSMeasurementExtentC(*site.job).Select())
        sights += (sights.empty() ? "" : " ") + record->GetResultTechPoint()->GetPointId().ToUtf8() +
                  std::to_string(record->GetMeasData().GetFaceKind());
    });
    return sights;
  }
  static SDI::PositionC GetStation() {
    TPI::InstrumentSetupC station;
    EXPECT_TRUE(station.Get());
    return station.GetStationPosition();
  }

  SIM::SiteC site{"site"};
  GUI::ScriptC& s = site.s;
};

TEST_F(FreeStationRounds, EachOrderVisitsTargetsAndFacesAsItsNameSays) {
  const std::pair<const char*, const char*> orders[] = {
      {"All in face I, back in face II", "A1 B1 C1 C2 B2 A2 A1 B1 C1 C2 B2 A2"},
      {"All in face I, again in face II", "A1 B1 C1 A2 B2 C2 A1 B1 C1 A2 B2 C2"},
      {"Each in face I, then in face II", "A1 A2 B1 B2 C1 C2 A1 A2 B1 B2 C1 C2"},
      {"Each in both, face changes with the target", "A1 A2 B2 B1 C1 C2 A1 A2 B2 B1 C1 C2"},
      {"Face I only", "A1 B1 C1 A1 B1 C1"}};
  size_t before = 0;
  s.Invoke([&] {
    std::istringstream code("code MARK kind=3\n");
    ODM::FillJob(*site.job, code);
  });
  for (const auto& [name, expected] : orders) {
    SCOPED_TRACE(name);
    site.sim("face 1");
    Begin();
    s.Do(StrFormatA("choose \"Order of a set\" \"%s\"", name));
    MeasureFirstSet(2, before == 0 ? "MARK" : nullptr);
    s.F(4);
    Work();
    const std::string all = GetSights();
    EXPECT_EQ(all.substr(before), expected) << s.Dump();
    EXPECT_EQ(TPI::Sensor()->GetFace(), 1);
    before = all.size() + 1;
    s.Invoke([&] {
      ODM::DbVariantC mean;
      for (const auto& sight : ODM::DbTPSMeasurementExtentC(*site.job).Select())
        EXPECT_EQ(sight->GetGenericResult("FreeStationRoundsMeasResults")->GetField("Hz Average", mean),
                  sight->GetMeasData().GetFaceKind() == MeasT::FK_Face1);
    });
    s.F(1);
    EXPECT_TRUE(Shows("Northing = 2004.000 m")) << s.Dump();
    GiveUp();
  }
  s.Invoke([&] {
    const auto mark = site.job->FindTechnicalPoint(L"A", SDI::PositionC::CCF_Control);
    EXPECT_EQ(QVB::ReadCodes(mark).size(), 1) << "no further one with each run";
  });
  s.Finish();
}

// Without motors the user turns to each target; ten of them are as many as there can be.
TEST_F(FreeStationRounds, SaysAtOnceThatItNeedsTheTotalStation) {
  site.sim("system gnss");
  s.Start(16025);
  s.Answer(GUI::MessageDialogC::MBR_Ok);
  EXPECT_FALSE(GUI::AppMgntC::Instance()->IsRunning(16025));
  s.Finish();
}

TEST_F(FreeStationRounds, TenTargetsByHand) {
  site.sim("caps -0x8");
  site.sim("caps -0x10");
  std::vector<std::string> names{"A", "B", "C"};
  for (int i = 0; i < 8; ++i) {
    names.push_back("D" + std::to_string(i));
    AddPoint({names.back().c_str(), 1003 + 40 * std::cos(i), 2004 + 40 * std::sin(i), 50.0 + i});
  }
  Begin();
  s.F(1);
  for (int i = 0; i < 10; ++i) {
    s.Do("choose \"Target\" \"" + names[i] + "\"");
    Measure(names[i].c_str());
  }
  s.Answer(9214, 2);
  s.F(1);
  s.Answer(9214, 2);
  s.F(4);
  for (const int key : {1, 2}) s.F(key);
  EXPECT_EQ(std::count(s.Infos().begin(), s.Infos().end(), StringC(L"Aim in face II.")), 2);
  for (int i = 9; i >= 0; --i) {
    site.sim("aim " + names[i]);
    site.sim("face 2");
    s.F(1);
    Work();
  }
  EXPECT_TRUE(Shows("Measured sets")) << s.Dump();
  s.F(1);
  EXPECT_TRUE(Shows("Height = 50.500 m")) << s.Dump();
  GiveUp();
  s.Finish();
}

TEST_F(FreeStationRounds, AcceptedSightsStandInTheJobAsTheNewStationSeesThem) {
  s.Invoke([&] {
    std::istringstream codes("code MARK kind=3\ncode TREE kind=3\n");
    ODM::FillJob(*site.job, codes);
  });
  site.sim("speed 1");
  Begin();
  MeasureFirstSet(2, "MARK");
  s.F(4);
  Work();
  s.F(1);
  std::ostringstream log;
  log << std::ifstream(s.Host().Root() / "log/FKB_FreeStationRounds.log").rdbuf();
  EXPECT_NE(log.str().find("Current:"), std::string::npos);
  s.Tab(1);
  s.Do("type \"Instrument height\" \"1.55\"");
  for (const char* word : {"main", "menu 2", "menu 9", "type \"Factor\" \"0.99999\"", "f1", "menu 8",
                           "type \"Pressure (mbar)\" \"900\"", "f1", "back", "back"})
    s.Do(word);
  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 20);
  s.F(1);
  s.Answer(7777, 2);
  EXPECT_NEAR(GetStation().GetOrd2(), 1000, 1e-3) << "not stored: the old station";
  s.F(1);
  s.Invoke([] { GUI::AppMgntC::Instance()->CloseAll(GUI::EC_KEY_QUIT); });  // above the message that it is set
  EXPECT_NEAR(GetStation().GetOrd2(), 1003, 1e-3);
  EXPECT_NEAR(GetStation().GetOrd1(), 2004, 1e-3);
  s.Invoke([&] {
    ODM::DbTPSMeasurementIteratorC it;
    ODM::DbTPSMeasurementExtentC(*site.job).Select(it);
    int count = 0;
    for (bool more = it.First(); more; more = it.Next(), ++count) {
      const SDI::TPSCorrectionDataC& correction = it.GetCurrent()->GetCorrection()->GetData();
      EXPECT_NEAR(correction.GetPpmIndividual(), -10, 0.01) << "with the factor of the results";
      EXPECT_EQ(correction.GetPpmAtmospheric(), 0) << "the distance was measured in that air";
      const auto point = it.GetCurrent()->GetResultTechPoint();
      const auto prism = std::find_if(std::begin(prisms), std::end(prisms),
                                      [&](const PlaceS& p) { return point->GetPointId() == StringC(p.name); });
      ASSERT_NE(prism, std::end(prisms)) << point->GetPointId().ToUtf8();
      EXPECT_EQ(it.GetCurrent()->GetTime(), point->GetTime());
      EXPECT_NEAR(point->GetPosition().GetOrd2(), prism->east, 1e-3);
      EXPECT_NEAR(point->GetPosition().GetOrd1(), prism->north, 1e-3);
      EXPECT_NEAR(point->GetPosition().GetOrd3(), prism->height, 1e-3);
      EXPECT_NEAR(
          std::sin(it.GetCurrent()->GetMeasData().GetAzimuth() - std::atan2(prism->east - 1003, prism->north - 2004)),
          0, 1e-5);
    }
    EXPECT_EQ(count, 12 + 3) << "two sets in two faces, and the means";
    const auto latest = site.job->FindTechnicalPoint(L"A", SDI::PositionC::CCF_Measured);
    EXPECT_EQ(latest->GetApplication()->GetApplType(), 10073) << "others find the mean";
    int statistics = 0;
    for (const auto& result : latest->GetPointResults().Select())
      statistics += result->GetGenericResult("FreeStationRoundsPointResults") != nullptr;
    EXPECT_EQ(statistics, 1) << "with those of its sets";
  });
  site.sim("speed 0");
  // A mark that is surveyed in its place later leaves them to the station, and has the new code alone.
  for (const char* line : {"command 10000", "type \"Point id\" \"A\"", "choose \"Code\" \"TREE\"", "sim aim A", "f1",
                           "answer 65 3", "back"})
    s.Do(line);
  s.Invoke([&] {
    const auto codes = QVB::ReadCodes(site.job->FindTechnicalPoint(L"A", SDI::PositionC::CCF_Measured));
    ASSERT_EQ(codes.size(), 1);
    EXPECT_EQ(codes.front().name, L"TREE");
    for (const auto& sight : ODM::DbTPSMeasurementExtentC(*site.job).Select()) EXPECT_FALSE(sight->HasLostItsPoint());
  });
  s.Finish();
}

TEST_F(FreeStationRounds, SightsToMarksOfAnotherJobAreNoneToASurveyedPointOfTheirName) {
  for (const char* line :
       {"job new next", "file next.txt point A", "file next.txt   position class=35 north=2010 east=1010 height=50",
        "file next.txt point C", "file next.txt   position class=15 north=9000 east=950 height=51", "fill next.txt",
        "sim station 1003 2004 50.5 h=1.450 zero=33", "start 16025", "type \"Station id\" \"FS1\"",
        "type \"Instrument height\" \"1.45\"", "tick \"Known points from another job\"", "choose \"Job\" \"site\"",
        "f1"})
    s.Do(line);
  const auto setUp = [&] {
    MeasureFirstSet(1);
    s.F(4);
    Work();
    s.F(1);
    s.F(1);
    s.Answer(8004, 2);
  };
  setUp();
  s.Invoke([] {
    SDI::QualityC quality;
    for (const auto& sight : ODM::DbTPSMeasurementExtentC(*ABL::GetMeasJob()).Select()) {
      EXPECT_FALSE(sight->GetResultTechPoint()->GetPointId() == L"A");
      quality = sight->GetResultTechPoint()->GetPosition().GetQuality();
      EXPECT_GE(quality.GetCovariance()[1] * std::sin(2 * sight->GetMeasData().GetAzimuth()), 0) << "worst along it";
    }
    double north = 0, east = 0;
    ASSERT_TRUE(quality.GetSigma(1, north) && quality.GetSigma(2, east));
    EXPECT_NEAR(east / north, 53. / 24, 0.2) << "the distance to C is the least certain: it counts along the sight";
    std::ostringstream records;
    ODM::DumpJob(*ABL::GetMeasJob(), records, ODM::DJ_Applications);
    EXPECT_NE(records.str().find("Control Point"), std::string::npos) << records.str();
  });

  // The office corrects a mark before the next station.
  const auto corrected = SDI::PositionC::InGrid(2060.004, 980.003, 49);
  s.Do("job use data site");
  s.Invoke([&] {
    ODM::DbDatabaseC* office = ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_DataJob);
    ABL::WriteToJob(office, [&] {
      ABL::MovePoint(office->FindTechnicalPoint(L"B", SDI::PositionC::CCF_Control), corrected);
      return true;
    });
  });
  for (const char* line : {"always 6254 4", "start 16025", "type \"Station id\" \"FS2\"", "f1"}) s.Do(line);
  setUp();
  s.Invoke([&] {
    const auto mark = ABL::GetMeasJob()->FindTechnicalPoint(L"B", SDI::PositionC::CCF_Control);
    EXPECT_EQ(mark->GetPosition().GetOrd2(), corrected.GetOrd2());
    EXPECT_TRUE(ABL::GetMeasJob()->FindPoint(L"B_1").IsNull());
    const auto other = ABL::GetMeasJob()->FindTechnicalPoint(L"C", SDI::PositionC::CCF_Control);
    EXPECT_EQ(other->GetPosition().GetOrd1(), 9000) << "a mark of another site";
  });
  s.Finish();
}

TEST_F(FreeStationRounds, SightsOfARunThatWasGivenUpBelongToNoStation) {
  Begin();
  MeasureFirstSet(1);
  GiveUp();
  s.Invoke([&] {
    const ODM::DbTPSMeasurementExtentC sights(*site.job);
    EXPECT_EQ(sights.Count(), 3u);
    for (const auto& sight : sights.Select()) EXPECT_TRUE(sight->GetInstrumentSetup().IsNull());
  });
  s.Finish();
}

// Someone has knocked against a prism between the sets.
TEST_F(FreeStationRounds, ASetThatDoesNotFitIsSwitchedOff) {
  Begin();
  s.Tab(1);
  s.Do("tick \"Compare faces and sets\"");
  s.Tab(0);
  s.Do("tick \"Aim and measure automatically\"");
  MeasureFirstSet(4);
  site.sim("speed 0");
  s.F(4);
  for (int sight = 0; sight < 3 + 3 * 6; ++sight) {
    Work();
    const bool isMoved = sight >= 3 && sight < 9;
    site.sim(isMoved ? "move A 1040 2030.03 52" : "move A 1040 2030 52");
    s.F(1);
    Work();
  }
  ASSERT_TRUE(Shows("A | 3D | !")) << s.Dump();
  s.Do("row \"A\"");
  s.F(3);
  s.Tab(2);
  EXPECT_TRUE(Shows("[x] 2 |")) << s.Dump();
  s.Do("check \"2\"");
  EXPECT_FALSE(Shows("- | !")) << s.Dump();
  s.F(1);
  EXPECT_TRUE(Shows("A | 3D |  |")) << s.Dump();
  s.F(1);
  EXPECT_TRUE(Shows("Northing = 2004.000 m")) << s.Dump();
  GiveUp();
  s.Finish();
}

// Somebody has pushed A 30 mm across the sight in the third set, which is thrown out.
TEST_F(FreeStationRounds, WhatIsOutIsNoMeasureForTheRest) {
  Begin();
  MeasureFirstSet(2);
  s.F(4);
  Work();
  const auto addSetOfA = [&] {
    s.F(2);
    s.Do("type \"Sets to add\" \"1\"");
    s.Do("tick \"B\"");
    s.Do("tick \"C\"");
    s.F(1);
    for (int i = 0; i < 10; ++i) s.Advance(1);
  };
  site.sim("move A 1039.98276 2030.02455 52");
  addSetOfA();
  s.Answer(9207, 4);
  Work();
  for (const char* row :
       {"A | 3D | !", "A | 2D | !", "A | 1D |  |", "A | Dist only |  |", "A | Hz only | !", "A | None |  |"}) {
    EXPECT_TRUE(Shows(row)) << row << s.Dump();
    s.F(4);
  }
  s.F(3);
  s.Tab(2);
  s.Do("view 1");
  s.Do("check \"3\"");
  EXPECT_TRUE(Shows("Horizontal angle gon")) << s.Dump();
  s.F(1);
  site.sim("move A 1040 2030 52");
  addSetOfA();
  Work();
  EXPECT_TRUE(Shows("Measured sets")) << s.Dump();
  GiveUp();
  s.Finish();
}

TEST_F(FreeStationRounds, ATargetThatGivesNoDistanceHasADashedLineOnTheMap) {
  Begin();
  MeasureFirstSet(1);
  s.F(4);
  Work();
  while (!Shows("A | Hz only")) s.F(4);
  s.Tab(1);
  EXPECT_EQ(GSV::ScriptMapC(s).Selected().size(), 1) << "A, that F3 edits";
  std::multiset<GSV::LineStyleT> styles;
  for (const GSV::SceneItemS& item : GSV::ScriptMapC(s).Items(GSV::GSV_Plan))
    if (item.kind == GSV::SceneItemS::Line && item.id != 0) styles.insert(item.style);
  EXPECT_EQ(styles, (std::multiset{GSV::LS_Solid, GSV::LS_Solid, GSV::LS_Dash})) << s.Dump();
  s.F(3);
  EXPECT_TRUE(Shows("Sets used = 1/1")) << s.Dump();
  s.Back();
  GiveUp();
  s.Finish();
}

TEST_F(FreeStationRounds, FurtherSetsAreAddedOrDropped) {
  Begin();
  MeasureFirstSet(1);
  s.F(4);
  Work();
  site.sim("speed 1");
  for (const bool isKept : {false, true}) {
    s.F(2);
    s.Do("type \"Sets to add\" \"19\"");
    s.Do("tick \"B\"");
    s.F(1);
    if (!isKept) {
      for (int i = 0; i < 50; ++i) s.Advance(1);
      s.Back();  // stops what runs
      s.Back();
      EXPECT_TRUE(Shows("further sets will not be used")) << s.Dump();
      s.Answer(6243, 4);
    }
    Work();
    s.F(3);
    EXPECT_TRUE(Shows(isKept ? "Sets used = 20/20" : "Sets used = 1/1")) << s.Dump();
    s.Back();
  }
  s.F(2);
  s.Answer(9201, 2);
  s.F(1);
  EXPECT_TRUE(Shows("Northing = 2004.000 m")) << s.Dump();
  s.F(1);
  s.Answer(8004, 2);
  s.Invoke([&] {
    for (const auto& sight : ODM::DbTPSMeasurementExtentC(*site.job).Select())
      EXPECT_TRUE(sight->GetInstrumentSetup().IsValid()) << "also of the sets that were dropped";
  });
  s.Finish();
}

TEST_F(FreeStationRounds, LeavingBringsTheOldStationBack) {
  const auto getState = [&] { return site.sim("print setup") + site.sim("print config"); };
  const std::string before = getState();
  s.Start(16025);
  s.Do("type \"Station id\" \"ST1\"");
  s.F(1);
  s.Answer(9200, 2);
  s.Back();
  Begin();
  MeasureFirstSet(1);
  EXPECT_FALSE(Shows("shf4")) << "it turns by itself";
  s.ShF(1);
  EXPECT_THROW(s.Do("choose \"Order of a set\" \"Face I only\""), GUI::ScriptErrorC) << "the set has begun";
  s.Do("tick \"Turn to the next known point\"");
  s.F(1);
  EXPECT_TRUE(Shows("shf4"));
  s.Back();
  s.Answer(6243, 8);
  EXPECT_TRUE(Shows("\"Target 4\"")) << s.Dump();
  s.Do("choose \"Target\" \"A\"");
  s.ShF(4);
  Work();
  EXPECT_TRUE(Shows("Vertical angle = 99.9")) << "it can be looked at once more";
  s.Back();
  s.Answer(6243, 4);
  s.Back();
  s.Back();
  EXPECT_EQ(getState(), before);
  s.Finish();
}

// The pole was 2.000 m high, not 1.500: the station would stand half a metre too high.
TEST_F(FreeStationRounds, ACorrectedReflectorHeightCorrectsAllSets) {
  for (const PlaceS& p : prisms) site.sim(StrFormatA("prism %s %f %f %f", p.name, p.east, p.north, p.height + 2));
  Begin();
  s.F(1);
  s.Do("type \"Reflector height\" \"1.5\"");
  s.Do("type \"Number of sets\" \"2\"");
  for (const PlaceS& prism : prisms) Measure(prism.name);
  s.F(4);
  Work();
  for (const PlaceS& prism : prisms) {
    s.Do(StrFormatA("row \"%s\"", prism.name));
    s.F(3);
    s.Do("type \"Reflector height\" \"2\"");
    s.F(1);
  }
  s.F(1);
  EXPECT_TRUE(Shows("Height = 50.500 m")) << s.Dump();
  GiveUp();
  s.Finish();
}

TEST_F(FreeStationRounds, ATiltedInstrumentIsLevelledAndGoesOnAtTheSameTarget) {
  Begin();
  s.Do("tick \"Turn to the next known point\"");
  MeasureFirstSet(2);
  EXPECT_TRUE(Shows("shf4 \"Turn to\"")) << "a key has room for two words";
  site.sim("speed 1");
  s.F(4);
  for (int i = 0; i < 600 && !Shows("Target 2/3"); ++i) s.Advance(0.1);
  site.sim("tilt 2 0");
  for (int i = 0; i < 600 && !Shows("could not be measured"); ++i) s.Advance(0.1);
  s.Answer(352, GUI::FK1);
  site.sim("tilt 0 0");
  s.F(1);
  Work();
  EXPECT_EQ(GetSights(), "A1 B1 C1 C2 B2 A2 A1 B1 C1 C2 B2 A2");
  GiveUp();
  s.Finish();
}

// 0.0015 gon are allowed. An index error shows twice between the faces.
TEST_F(FreeStationRounds, FacesThatDifferAreAskedAbout) {
  for (const auto& [index, isAsked] : {std::pair{0.0007, false}, std::pair{0.0009, true}}) {
    site.sim(StrFormatA("error index=%f", index));
    site.sim("face 1");
    Begin();
    s.Do("choose \"Order of a set\" \"Each in face I, then in face II\"");
    s.F(1);
    const size_t before = GetSights().size();
    site.sim("aim A");
    s.F(1);
    for (int i = 0; i < 10; ++i) s.Advance(1);
    if (isAsked) {
      s.Answer(9205, 8);
      EXPECT_EQ(GetSights().size() - before, std::string_view(" A1").size()) << "refused, and nothing is stored";
      site.sim("move A 1040.016 2030.012 52.00016");
      s.F(1);
      for (int i = 0; i < 10; ++i) s.Advance(1);
      s.Answer(9206, 4);  // the distance comes first, as in the tables
      s.Answer(9205, 4);
      Work();
    }
    EXPECT_TRUE(Shows("\"Target 2\"")) << s.Dump();
    GiveUp();
  }
  s.Finish();
}

TEST_F(FreeStationRounds, GoesOnWhenTheInstrumentIsBack) {
  Begin();
  MeasureFirstSet(2);
  site.sim("speed 1");
  s.F(4);
  for (int i = 0; i < 600 && !Shows("Target 2/3"); ++i) s.Advance(0.1);
  site.sim("tps off");
  s.AnswerAlways(0, 2);
  for (int i = 0; i < 100; ++i) s.Advance(0.5);
  site.sim("tps on");
  s.F(1);
  Work();
  EXPECT_TRUE(Shows("Measured sets")) << s.Dump();
  s.AnswerAlways(0, 4);
  s.Quit();
  s.Finish();
}

TEST_F(FreeStationRounds, ResultsThatAreNotStoredCanBeStoredAgain) {
  Begin();
  s.Do("choose \"Order of a set\" \"Face I only\"");
  MeasureFirstSet(1);
  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 1);
  s.F(4);
  s.Answer(7777, 2);
  s.F(1);
  Work();
  EXPECT_TRUE(Shows("Measured sets")) << s.Dump();
  GiveUp();
  s.Finish();
}

TEST_F(FreeStationRounds, TheJobTellsOfAScaleThatIsInUseAlone) {
  Begin();
  s.Do("choose \"Order of a set\" \"Face I only\"");
  s.Do("tab 2");
  s.Do("tick \"Compute the scale\"");
  MeasureFirstSet(1);
  for (const char* line : {"f4", "sim idle", "f1", "tab 1", "tick \"Apply the computed scale\"", "shf1", "tab 2",
                           "tick \"Compute the scale\"", "f1", "f1", "answer 8004 2"})
    s.Do(line);
  s.Invoke([] {
    struct ScaleRecordS : ODM::DbGenericResultAccessorC {
      const char* GetAccessorName() const override { return "TPS_SCALE"; }
    };
    EXPECT_FALSE(ScaleRecordS().Attach(*ABL::GetMeasJob(), false));
  });
  s.Finish();
}
}
