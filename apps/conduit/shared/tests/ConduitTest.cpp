#include <gtest/gtest.h>

#include <random>

#include "app/AblTest.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "gui/AppMgnt.h"
#include "gui/Application.h"
#include "gui/Config.h"
#include "gui/Script.h"
#include "item/CDT_Item.h"
#include "job/JobText.h"
#include "job/NewPoint.h"
#include "job/Transaction.h"
#include "model/CDT_Pipe.h"

namespace CDT {
namespace {
WeldS Weld(const wchar_t* id, const wchar_t* behind, const wchar_t* ahead, const wchar_t* location = L"") {
  WeldS weld;
  weld.pointId = id;
  weld.behind = behind;
  weld.ahead = ahead;
  weld.location = location;
  return weld;
}
WeldS LooseEnd(const wchar_t* id, const wchar_t* joint) {
  WeldS end = Weld(id, joint, joint);
  end.isLooseEnd = true;
  return end;
}
WeldS At(double easting, WeldS weld) {
  weld.place.SetX(easting);
  weld.place.SetY(0);
  return weld;
}
// "1: a b c, 2: d e, 0: f"
std::string Describe(const std::vector<WeldS>& welds) {
  std::string text;
  int section = -1;
  for (const WeldS& weld : welds) {
    if (std::exchange(section, weld.section) != weld.section)
      text += (text.empty() ? "" : ", ") + std::to_string(weld.section) + ":";
    text += ' ' + weld.pointId.ToUtf8();
  }
  return text;
}

TEST(ChainTest, WeldsChainInWhateverOrderTheyCome) {
  const std::tuple<const char*, std::vector<WeldS>> cases[] = {
      {"1: c a b, 0: d",
       {Weld(L"a", L"J2", L"J3"), Weld(L"b", L"j3", L"J4"), Weld(L"c", L"J1", L"J2"), Weld(L"d", L"J8", L"J9")}},
      // The same pipes at two places are other pipes.
      {"1: a b, 2: c d",
       {Weld(L"a", L"J1", L"J2", L"N"), Weld(L"b", L"J2", L"J3", L"N"), Weld(L"c", L"J1", L"J2", L"S"),
        Weld(L"d", L"J2", L"J3", L"S")}},
      {"1: a b c", {Weld(L"a", L"J3", L"J1"), Weld(L"b", L"J1", L"J2"), Weld(L"c", L"J2", L"J3")}},  // a ring
      {"1: a b, 0: c e",
       {Weld(L"a", L"J1", L"J2"), Weld(L"b", L"J2", L"J3"), Weld(L"c", L"J2", L"J5"), Weld(L"e", L"J6", L"J6")}},
      {"1: s a b z",
       {LooseEnd(L"s", L"J1"), Weld(L"a", L"J1", L"J2"), Weld(L"b", L"J2", L"J3"), LooseEnd(L"z", L"J3")}},
      // A pipe lay with two loose ends, and one was welded.
      {"1: w z, 0: s",
       {At(0, LooseEnd(L"s", L"J1")), At(12, LooseEnd(L"z", L"J1")), At(0.01, Weld(L"w", L"J0", L"J1"))}},
  };
  std::mt19937 random(1);
  for (auto [expected, welds] : cases)
    for (int i = 0; i < 20; ++i) {
      std::shuffle(welds.begin(), welds.end(), random);
      EXPECT_EQ(Describe(ChainWelds(welds)), expected);
    }
}

TEST(ConduitTest, WithoutASensorModuleItSaysSoAndCloses) {
  GUI::ScriptC script;
  ABL::AblTestC::NewJob("pipeline");
  script.Start(CDT_APP_ID);
  script.Answer(GUI::MessageDialogC::MBR_Ok);
  EXPECT_FALSE(GUI::AppMgntC::Instance()->IsRunning(CDT_APP_ID));
  script.Finish();
}

class PipeTest : public testing::Test {
 protected:
  PipeTest() : job(ABL::AblTestC::NewJob("pipeline")) {
    std::istringstream text(R"(code PIPE kind=3
  attribute length default=1.0
  attribute Length default=1.0
code WELD kind=3
  attribute Behind
  attribute Ahead
code GROUND kind=3
code BENT kind=3
application Pipeline kind=2 type=16021
point J1
  position class=35 north=0 east=0 height=0
    record ""
      _an2="@ATY@J1"
  code PIPE Length=12.0 length=3.0
point W1
  position class=35 north=0 east=0 height=0
  code WELD Behind="J0" Ahead="J1"
point W3
  position class=35 north=10 east=10 height=5
point W2
  position class=35 north=8 east=8 height=4
point G1
  position class=35 north=3 east=0 height=5
  code GROUND
point G2
  position class=35 north=10 east=0 height=7
  code GROUND
point E1
  position class=35 north=8 east=0 height=0
)");
    script.Invoke([&] {
      ODM::FillJob(*job, text);
      model = new PipelineModelC;
    });
    Map({{CMI_JOINT, L"PIPE"},
         {CMI_JOINT_LENGTH, L"Length"},
         {CMI_GROUND_POINT, L"GROUND"},
         {CMI_FIELD_BEND, L"BENT"}});
  }
  ~PipeTest() override { model = nullptr; }
  using NamesT = std::vector<std::pair<int, const wchar_t*>>;
  void Map(const NamesT& names) {
    for (const auto& [id, name] : names) model->mapping.SetCodelistName(id, name);
  }
  PointT GetPoint(const wchar_t* id) { return job->FindTechnicalPoint(id, SDI::PositionC::CCF_All); }
  GUI::ScriptC script;
  ODM::DbDatabaseC* job;
  Ptr<PipelineModelC> model;
};

// A hundred metres to the north, rising by two; the same without heights, and with both ends at 0.
TEST_F(PipeTest, OnlyALineWithHeightsGivesADesignHeight) {
  const double none = GMP::NaN();
  struct CaseS {
    const char* heights[2];
    ReferenceC::HeightT source;
    double design;
  };
  const CaseS cases[] = {{{" height=10", " height=12"}, ReferenceC::HS_FromLine, 10.5},
                         {{" height=10", " height=12"}, ReferenceC::HS_StartPoint, 10},
                         {{" height=10", " height=12"}, ReferenceC::HS_UserEntered, none},
                         {{"", ""}, ReferenceC::HS_FromLine, none},
                         {{"", ""}, ReferenceC::HS_StartPoint, none},
                         {{" height=0", " height=0"}, ReferenceC::HS_FromLine, 0}};
  int number = 0;
  for (const CaseS& one : cases) {
    const std::string id = std::to_string(++number);
    std::istringstream text("point A" + id + "\n  position class=15 north=1000 east=500" + one.heights[0] +
                            "\npoint B" + id + "\n  position class=15 north=1100 east=500" + one.heights[1] +
                            "\nline L" + id + " points=A" + id + ",B" + id + "\n");
    bool isBuilt = false;
    script.Invoke([&] {
      ODM::FillJob(*job, text);
      const StringC name = L"L" + StringC(id);
      isBuilt =
          model->GetGtkModel().CreateReferenceGeometry(job, GTK::GtkModelC::GetFeatureRef(name, job), name, false);
    });
    ASSERT_TRUE(isBuilt) << id;
    model->GetReference().heightSource = one.source;
    PointResultS result;
    ASSERT_TRUE(model->GetReference().Compute(SDI::PositionC::InGrid(1025, 503, 11), result));
    EXPECT_FALSE(result.isOutside);
    EXPECT_NEAR(result.chainage, 25, 1e-9);
    EXPECT_NEAR(result.offset, 3, 1e-9);  // to the right
    EXPECT_EQ(std::isnan(result.designHeight), std::isnan(one.design)) << id;
    EXPECT_EQ(std::isnan(result.heightDiff), std::isnan(one.design)) << id;
    EXPECT_NEAR(std::isnan(one.design) ? 0 : result.heightDiff - (11 - one.design), 0, 1e-9) << id;
  }
}

// What is copied from a drawing there must be in the list.
TEST_F(PipeTest, TheMapOfTheLinesIsThatOfTheirJob) {
  const ODM::DbDatabaseC* plan = ABL::AblTestC::NewJob("plan", ABL::AppSystemInfoC::JM_DataJob);
  script.Invoke([&] { model->OpenControlJob(); });
  EXPECT_EQ(model->GetGtkModel().GetViewingVolumeJob(), plan);
}

// Another app has measured P once more, so that it lies at its mean, and the weld W1 alone; W2 belongs to another line.
// The line has other heights now, and another start chainage.
TEST_F(PipeTest, ChainageAndOffsetGoWithThePointAndTheLine) {
  std::istringstream text(R"(point A
  position class=15 north=1000 east=500 height=10
point B
  position class=15 north=1100 east=500 height=10
line L points=A,B
point P
  position class=35 north=1025 east=503 height=11
  position class=30 north=1025.02 east=503.04 height=10.9
application Other kind=2 type=16021
)");
  Map({{CMI_WELD, L"WELD"}});
  PointResultS result, replaced, ground, ofOtherLine, rest, beforeTheLine;
  script.Invoke([&] {
    ODM::FillJob(*job, text);
    model->OpenControlJob();
    model->GetGtkModel().CreateReferenceGeometry(job, GTK::GtkModelC::GetFeatureRef(L"L", job), L"L", false);
    ABL::WriteToJob(job, [&] {
      const auto run = job->FindApplication(L"Pipeline", CDT_APP_ID);
      StoreRunSettings(*model, run);
      result.chainage = 25, result.offset = 3, result.heightDiff = -1, result.designHeight = 12;
      result.Write(job->FindTechnicalPoint(L"P", SDI::PositionC::CCF_Measured), run);
      ground.chainage = 5;
      ground.Write(GetPoint(L"G1"), run);
      ofOtherLine.chainage = 7;
      ATY::StoreItem(GetPoint(L"W2"), {{}, L"WELD", {}, {}});
      ofOtherLine.Write(GetPoint(L"W2"), job->FindApplication(L"Other", CDT_APP_ID));
      beforeTheLine.Write(GetPoint(L"G2"), run);
      return true;
    });
    model->GetGtkModel().GetReferenceGeometry()->SetStartChainage(100);
    result.ReadAtPlace(*model, GetPoint(L"P"));
    replaced.ReadAtPlace(*model, GetPoint(L"W1"));
    ground.ReadAtPlace(*model, GetPoint(L"G1"));
    ofOtherLine.ReadAtPlace(*model, GetPoint(L"W2"));
    rest.ReadAtPlace(*model, ATY::CreateDerivedPoint(GetPoint(L"W2"), L"W2_1"));
    model->GetReference().heightSource = ReferenceC::HS_UserEntered;
    model->GetReference().userHeight = 9;
    beforeTheLine.ReadAtPlace(*model, GetPoint(L"G2"));
  });
  EXPECT_NEAR(result.chainage, 125.02, 1e-9);
  EXPECT_NEAR(result.offset, 3.04, 1e-9);
  EXPECT_NEAR(result.heightDiff, 0.9, 1e-9);
  EXPECT_NEAR(replaced.chainage, -900, 1e-9);
  EXPECT_NEAR(ground.chainage, -897, 1e-9);
  EXPECT_NEAR(ofOtherLine.chainage, 7, 1e-9);
  EXPECT_NEAR(rest.chainage, 7, 1e-9);
  EXPECT_NEAR(beforeTheLine.chainage, -890, 1e-9);
  EXPECT_TRUE(std::isnan(beforeTheLine.heightDiff)) << "the height was typed for another point";
}

// 8, 8, 4 make a slope of 12. Around the corner it is 8 and the root of 80.
TEST_F(PipeTest, APipeIsMeasuredAlongItsSlopeAndItsBend) {
  model->GetConfigModel().WeldAdjacentJointsLengthType = MAT::DK_Grid;
  EXPECT_NEAR(MeasurePipe(*model, L"J1", GetPoint(L"W1"), GetPoint(L"W2")), 12, 1e-9);
  script.Invoke([&] {
    ABL::WriteToJob(job, [&] {
      PointResultS result;
      result.bend.itemId = L"J1";
      result.Write(GetPoint(L"E1"), job->FindApplication(L"Pipeline", CDT_APP_ID));
      return true;
    });
  });
  EXPECT_NEAR(MeasurePipe(*model, L"j1", GetPoint(L"W1"), GetPoint(L"W2")), 8 + std::sqrt(80.0), 1e-9);

  // Its first point is measured once more after its second one: the way goes there once.
  script.Invoke([&] {
    ABL::WriteToJob(job, [&] {
      for (const auto& [id, place] : {std::pair(L"E2", std::pair(4, 2)), std::pair(L"E1", std::pair(0, 0))}) {
        SDI::PositionC position = SDI::PositionC::InGrid(8, place.first, place.second);
        position.SetCoordinateClass(SDI::PositionC::CC_Measured);
        PointResultS result;
        result.bend.itemId = L"J1";
        result.Write(ODM::CreateTechnicalPoint(*job, id, position), job->FindApplication(L"Pipeline", CDT_APP_ID));
      }
      return true;
    });
  });
  EXPECT_NEAR(MeasurePipe(*model, L"J1", GetPoint(L"W1"), GetPoint(L"W2")), 8 + std::sqrt(80.0), 1e-9);

  // The item of the bend has lost the id to this pipe.
  script.Invoke([&] { ABL::WriteToJob(job, [&] { return model->GetBends().SetItem(GetPoint(L"W3"), L"J1"), true; }); });
  EXPECT_NEAR(MeasurePipe(*model, L"J1", GetPoint(L"W1"), GetPoint(L"W2")), 12, 1e-9);
}

// Each write may be the one that fails: then no point is gone.
TEST_F(PipeTest, ABendIsGivenUpWholeOrNotAtAll) {
  const auto dump = [&] {
    std::ostringstream text;
    ODM::DumpJob(*job, text, ODM::DJ_Points);
    return text.str();
  };
  BendsC& bends = model->GetBends();
  script.Invoke([&] {
    bends.Begin(L"J1", CMI_FIELD_BEND);
    ABL::WriteToJob(job, [&] {
      PointResultS result;
      result.bend.itemId = L"J1";
      for (const wchar_t* id : {L"E1", L"W2"})
        result.Write(GetPoint(id), job->FindApplication(L"Pipeline", CDT_APP_ID));
      return true;
    });
  });
  const std::string before = dump();
  int failures = 0;
  for (bool isDone = false; !isDone; ++failures) {
    ASSERT_LT(failures, 100);
    ODM::FailNext(ODM::DbErrorC::EC_DiskFull, failures);
    script.Invoke([&] { isDone = bends.Abort(); });
    ODM::FailNext(0, 0);
    if (isDone) break;
    script.Answer(GUI::MessageDialogC::MBR_Ok);
    ASSERT_EQ(dump(), before);
    EXPECT_EQ(bends.GetCurrentPoints().size(), 2);
  }
  EXPECT_GT(failures, 2);
  EXPECT_TRUE(GetPoint(L"E1").IsNull() && GetPoint(L"W2").IsNull());
  EXPECT_TRUE(GetPoint(L"W1").IsValid() && GetPoint(L"J1").IsValid());
}

TEST_F(PipeTest, TheGroundFollowsTheChoice) {
  ConfigModelC& config = model->GetConfigModel();
  const auto find = [&](double north) {
    const double height = model->GetCover().Find(SDI::PositionC::InGrid(north, 0, 0)).height;
    return std::isnan(height) ? -1 : height;
  };
  EXPECT_EQ(find(8), 7);   // the last one
  EXPECT_EQ(find(1), -1);  // that is 9 m away, whatever lies nearer
  config.CoverReference = ConfigModelC::CR_NearestGroundPoint;
  EXPECT_EQ(find(1), 5);
  EXPECT_EQ(find(8), 7);
  EXPECT_EQ(find(20), -1);
  config.CoverReference = ConfigModelC::CR_FixedPoint;
  config.FixedHeightPoint = ODM::KeptPointC(GetPoint(L"G1")).ToText();
  EXPECT_EQ(find(500), 5);
  config.CoverReference = ConfigModelC::CR_Dtm;
  EXPECT_EQ(find(1), -1);
}

TEST_F(PipeTest, AWeldFollowsItsPoleAlsoInAFormerJob) {
  std::istringstream text(R"(code DEEP kind=3
  attribute Cover default=1.0
point W4
  position class=35 north=20 east=0 height=48
  code DEEP Cover=1.7
application Pipeline kind=2 type=16021
  role Weld point=W4 section=0
    record PipelineDbPointResult
      _CoverRefHeight=50.0
      _DepthOfCover=1.7
)");
  Map({{CMI_WELD_DEPTH_OF_COVER, L"Cover"}});
  script.Invoke([&] {
    ODM::FillJob(*job, text);
    model->StoreApplConfigData();
  });
  const Ptr<ODM::DbDatabaseC> former = job;
  ABL::AblTestC::NewJob("next");
  script.Invoke([&] {
    ABL::WriteToJob(job, [&] {
      for (const auto& result : GetPoint(L"W4")->GetPointResults().Select())
        ABL::FindPointResultKind(result)->follow(result, -0.3);
      return true;
    });
  });
  EXPECT_NEAR(ATY::GetLength(ATY::ReadItem(GetPoint(L"W4")).Get(L"Cover")), 2, 1e-9);
}

TEST_F(PipeTest, AWeldFollowsItsGroundAlsoWhileTheAppIsClosed) {
  std::istringstream text(R"(code DEEP kind=3
  attribute Cover default=1.0
point W4
  position class=35 north=3 east=1 height=3.3
  position class=35 north=3 east=1 height=3.3
  position class=30 north=3 east=1 height=3.3
  code DEEP Cover=1.7
)");
  Map({{CMI_WELD, L"DEEP"}, {CMI_WELD_DEPTH_OF_COVER, L"Cover"}});
  script.Invoke([&] {
    ODM::FillJob(*job, text);
    model->StoreApplConfigData();
    const PointT ground = GetPoint(L"G1");
    SDI::PositionC place = ground->GetPosition();
    place.SetCoordinates({3, 0, 5.2});
    ABL::WriteToJob(job, [&] {
      PointResultS result;
      result.coverPoint = ground, result.coverHeight = 5, result.depthOfCover = 1.7;
      for (const auto& position : GetPoint(L"W4")->GetAbstractPoint()->GetTechnicalPoints().Select())
        result.Write(position, job->FindApplication(L"Pipeline", CDT_APP_ID));
      ABL::MovePoint(ground, place);
      return true;
    });
  });
  EXPECT_NEAR(ATY::GetLength(ATY::ReadItem(GetPoint(L"W4")).Get(L"Cover")), 1.9, 1e-9);
  PointResultS mean;
  EXPECT_TRUE(mean.Read(GetPoint(L"W4")));
  EXPECT_NEAR(mean.depthOfCover, 1.9, 1e-9);

  // Measured once more it lies beneath a terrain, and the ground point no longer counts.
  script.Invoke([&] {
    ABL::WriteToJob(job, [&] {
      mean.coverPoint = {}, mean.coverHeight = 6, mean.depthOfCover = 2.7;
      PointResultS::Delete(GetPoint(L"W4"));
      mean.Write(GetPoint(L"W4"), job->FindApplication(L"Pipeline", CDT_APP_ID));
      return model->GetJoints().SetLength(GetPoint(L"W4"), 2.7, CMI_WELD_DEPTH_OF_COVER);
    });
    model->GetCover().RenewAll();
  });
  EXPECT_TRUE(mean.Read(GetPoint(L"W4")));
  EXPECT_NEAR(mean.depthOfCover, 2.7, 1e-9);
}

// 12 m are 39.37 ft. A number without a unit, as an older job has it, is in feet then.
TEST_F(PipeTest, APipeIsAsLongInFeetAsInMetres) {
  JointC joint;
  ASSERT_TRUE(model->GetJoints().Find(L"J1", joint));
  EXPECT_NEAR(joint.length, 12, 1e-9);
  script.Invoke([&] { model->GetJoints().SetLength(joint.point, 11.5); });
  EXPECT_EQ(ATY::ReadItem(joint.point).Get(L"length").GetReal(), 3) << "the code has both spellings";
  constexpr int feet = 1, feetAndInches = 2;
  for (const int unit : {feet, feetAndInches}) {
    GUI::ConfigC::Instance()->SetDistanceUnit(unit);
    ASSERT_TRUE(model->GetJoints().Find(L"J1", joint));
    EXPECT_NEAR(joint.length, 11.5, 1e-9);
    EXPECT_EQ(ATY::GetVariantString(ATY::ReadItem(joint.point).Get(L"Length")).ToUtf8(), "37.730") << unit;
    EXPECT_NEAR(ATY::GetLength({ODM::DbVariantC::VT_Real, 10.25}), 3.1242, 1e-9) << unit;
  }
  GUI::ConfigC::Instance()->SetDecimalPlacesDistance(0);
  EXPECT_EQ(ATY::GetLengthText(11.5).ToUtf8(), "37.73") << "it shows as 37'09\"";
}

TEST_F(PipeTest, AMappingThatDoesNotFitIsRefusedByName) {
  const std::tuple<int, NamesT> cases[] = {
      {8501, {{CMI_WELD, L"SEAM"}}},
      {8502, {{CMI_WELD, L"WELD"}, {CMI_WELD_JOINT_BEHIND, L"Back"}}},
      {8531, {{CMI_WELD_JOINT_BEHIND, L"Behind"}, {CMI_WELD_DEPTH_OF_COVER, L"Ahead"}}},
      {8503, {{CMI_WELD_DEPTH_OF_COVER, L""}, {CMI_LOOSE_END, L"weld"}}},
      {8501, {{CMI_LOOSE_END, L""}, {CMI_INTERSECTION, L"CROSS"}}},
      {0, {{CMI_INTERSECTION, L"BENT"}}}};
  for (const auto& [number, names] : cases) {
    Map(names);
    bool fits = false;
    script.AnswerAlways(number, GUI::MessageDialogC::MBR_Ok);
    script.Invoke([&] { fits = model->mapping.Check(*job); });
    EXPECT_EQ(fits, number == 0) << number;
  }
}

// The welds are not read anew for a shot without a code, but are as soon as it has one.
TEST_F(PipeTest, AShotBecomesAWeldWithItsCode) {
  Map({{CMI_WELD, L"WELD"}});
  const auto shoot = [&](const wchar_t* id, std::vector<ODM::DbCodeDescriptorRefC> codes) {
    const SDI::PositionC place = GetPoint(L"W3")->GetPosition();
    script.Invoke([&] { job->StoreMeasuredPoint({.pointId = id, .position = place, .codes = std::move(codes)}); });
    return Describe(model->GetWelds().GetWelds());
  };
  EXPECT_EQ(Describe(model->GetWelds().GetWelds()), "0: W1");
  EXPECT_EQ(shoot(L"A", {}), "0: W1");
  EXPECT_EQ(shoot(L"B", {ATY::FindPointCode(*job, L"WELD")}), "0: B W1");
  script.Invoke([&] { ATY::StoreItem(GetPoint(L"A"), {{}, L"WELD"}); });
  EXPECT_EQ(Describe(model->GetWelds().GetWelds()), "0: A B W1");
}

// Two welds, and the pipe ahead has a loose end. Elsewhere a loose end follows the first weld.
TEST_F(PipeTest, AWeldAtALooseEndGoesOnWithItsPipe) {
  std::istringstream text(R"(code END kind=3
  attribute Pipe
code SEAM kind=3
  attribute Behind
  attribute Ahead
point V1
  position class=35 north=0 east=8 height=4
  code SEAM Behind="J0" Ahead="J1"
point V2
  position class=35 north=8 east=8 height=4
  code SEAM Behind="J1 " Ahead="J2"
point L1
  position class=35 north=20 east=8 height=4
  code END Pipe="J2"
point N1
  position class=35 north=20.01 east=8 height=4
point V5
  position class=35 north=50 east=8 height=4
  code SEAM Behind="J5" Ahead="J6"
point L5
  position class=35 north=62 east=8 height=4
  code END Pipe="J6"
point N5
  position class=35 north=62.01 east=8 height=4
)");
  Map({{CMI_WELD, L"SEAM"},
       {CMI_WELD_JOINT_BEHIND, L"Behind"},
       {CMI_WELD_JOINT_AHEAD, L"Ahead"},
       {CMI_LOOSE_END, L"END"},
       {CMI_LOOSE_END_JOINT_ID, L"Pipe"}});
  script.Invoke([&] { ODM::FillJob(*job, text); });
  EXPECT_EQ(Describe(model->GetWelds().GetWelds()), "1: V1 V2 L1, 2: V5 L5");
  for (const auto& [id, pipe] : {std::pair{L"N1", L"J2"}, {L"L1", L"J2"}, {L"N5", L"J6"}}) {
    bool isBehind = false;
    EXPECT_EQ(model->GetWelds().ProposeJoint(GetPoint(id), false, isBehind), pipe);
    EXPECT_TRUE(isBehind);
  }
  bool isBehind = false;
  EXPECT_NE(model->GetWelds().ProposeJoint(GetPoint(L"N5"), true, isBehind), L"J6") << "the next pipe begins there";
}

// J1 is 12 m long, the welds are 15 m apart. Each write may be the one that fails.
TEST_F(PipeTest, AWeldAndTheNewLengthOfItsPipeAreStoredTogether) {
  Map({{CMI_WELD, L"WELD"}, {CMI_WELD_JOINT_BEHIND, L"Behind"}, {CMI_WELD_JOINT_AHEAD, L"Ahead"}});
  model->settings.useItemId = true;
  model->GetConfigModel().WeldAdjacentJointsLengthType = MAT::DK_Grid;
  const auto dump = [&] {
    std::ostringstream text;
    ODM::DumpJob(*job, text, ODM::DJ_Points);
    return text.str();
  };
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  ASSERT_TRUE(app->SetController(std::make_unique<ItemControllerC>(*model, ATY::IU_AfterStore, GetPoint(L"W3"))));
  script.Start(std::move(app), CDT_APP_ID);
  for (const char* line : {"choose \"Code\" \"WELD\"", "type \"Behind\" \"J1\"", "type \"Ahead\" \"J2\""})
    script.Do(line);
  const std::string before = dump();
  int failures = 0;
  for (int writes = 0; dump() == before; ++writes) {
    ASSERT_LT(writes, 200);
    ODM::FailNext(ODM::DbErrorC::EC_DiskFull, writes);
    script.F(1);
    script.Answer(8515, 2);
    ODM::FailNext(0, 0);
    if (dump() != before) break;
    ++failures;
    script.Answer(GUI::MessageDialogC::MBR_Ok);
    script.Do("see \"Behind\" \"J1\"");
  }
  EXPECT_GT(failures, 5);
  JointC joint;
  ASSERT_TRUE(model->GetJoints().Find(L"J1", joint));
  EXPECT_NEAR(joint.length, 15, 1e-9);
  EXPECT_EQ(Describe(model->GetWelds().GetWelds()), "1: W1 W3");

  // Measured again, the weld is as it was; its pipe gets the length all the same.
  script.Invoke([&] { model->GetJoints().SetLength(joint.point, 12); });
  app = std::make_unique<GUI::SingleControllerAppC>();
  ASSERT_TRUE(app->SetController(std::make_unique<ItemControllerC>(*model, ATY::IU_AfterStore, GetPoint(L"W3"))));
  script.Start(std::move(app), CDT_APP_ID);
  script.F(1);
  script.Answer(8515, 2);
  ASSERT_TRUE(model->GetJoints().Find(L"J1", joint));
  EXPECT_NEAR(joint.length, 15, 1e-9);
}
}
}
