#include <fstream>

#include "base/Cpi.h"
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "brannlib/tests/SurveySite.h"
#include "job/Codes.h"
#include "job/Measurement.h"
#include "job/Transaction.h"
#include "map/ScriptMap.h"
#include "model/KRY_DbHelper.h"
#include "survey/KRY_Measurement.h"

namespace {
using namespace KRY;
using SDI::PositionC;

// P1 is the target, 1030/2040 at 52 m.
class TwoRayFix : public SurveySite {
 protected:
  TwoRayFix() {
    s.Start(15014);
    Enter(L"T");
  }
  void Enter(const std::string& id) { s.Do("type \"Point id\" \"" + id + "\""); }
  void Enter(const wchar_t* id) { Enter(StringC(id).ToAscii()); }
  void GoTo(const std::string& id, const std::string& place) {
    sim("station " + place + " h=1.500 zero=17");
    sim("setup " + id);
    sim("aim P1");
    Enter(L"T");
  }
  void StoreFromTwo() {
    s.F(3);
    GoTo("ST2", "1060 2010 49");
    s.F(3);
  }
  std::vector<IntersectInfoC> InJob() const { return ReadAllIntersections(*job); }
  ODM::DbTechnicalPointRefC Best(const wchar_t* id) const { return job->FindTechnicalPoint(id, PositionC::CCF_All); }
};

TEST_F(TwoRayFix, EachStoreIsInTheJobAtOnce) {
  s.Do("type \"Reflector height\" \"1.5\"");  // that of the survey before
  s.F(3);
  ASSERT_EQ(InJob().size(), 1u) << s.Dump();
  ASSERT_EQ(InJob()[0].observations.size(), 1u);
  EXPECT_EQ(InJob()[0].observations[0].measurement.GetReflectorHeight(), 0);
  EXPECT_TRUE(Best(L"T").IsNull()) << "an empty point hides no measured one";
  GoTo("ST2", "1060 2010 49");
  s.F(3);
  ASSERT_TRUE(Best(L"T").IsInDB()) << s.Dump();
  ExpectAt(Best(L"T")->GetPosition(), 1030, 2040, 52);
  GoTo("ST3", "1010 2080 51");
  s.F(3);
  const auto points = InJob();
  ASSERT_EQ(points.size(), 1u);
  ExpectAt(points[0].position, 1030, 2040, 52);
  ASSERT_EQ(points[0].observations.size(), 3u);
  EXPECT_EQ(points[0].observations[1].setupId, L"ST2");
  ExpectAt(points[0].observations[1].station, 1060, 2010, 49);
  EXPECT_NEAR(points[0].observations[1].result.hzResidual, 0, 1e-6);
  EXPECT_TRUE(points[0].TestStatus(ST_Position | ST_Height));
}

TEST_F(TwoRayFix, RaysAreGreyWithoutACheck) {
  StoreFromTwo();
  s.Tab(2);
  const auto colours = [&] {
    std::set<uint32_t> found;
    for (const auto& item : GSV::ScriptMapC(s).Items(GSV::GSV_Plan))
      if (item.kind == item.Line) found.insert(item.argb);
    return found;
  };
  EXPECT_EQ(colours(), std::set<uint32_t>{0xFF78BF4D});
  s.ShF(1);
  s.Tab(1);
  s.Do("tick \"Check standard deviations\"");
  s.F(1);
  EXPECT_EQ(colours(), std::set<uint32_t>{0x50C0C0C0});
}

TEST_F(TwoRayFix, TheMapOfTheListShowsThePointThatIsChosen) {
  StoreFromTwo();
  Enter(L"U");
  s.F(3);
  s.F(1);
  for (const auto& [point, rays] : {std::pair("T", 0), {"U", 1}, {"T", 0}}) {
    s.Do(std::string("row \"") + point + "\"");
    s.Tab(1);
    const auto items = GSV::ScriptMapC(s).Items(GSV::GSV_Plan);
    EXPECT_EQ(std::ranges::count(items, GSV::SceneItemS::Ray, &GSV::SceneItemS::kind), rays) << point;
    s.Tab(0);
  }
}

TEST_F(TwoRayFix, TheLogTellsOfEachPointThatIsFound) {
  s.ShF(1);
  s.Tab(2);
  s.Do("tick \"Write a log\"");
  s.Do("type \"File name\" \"towers.txt\"");
  s.F(1);
  StoreFromTwo();
  s.Advance(1);
  Enter(L"U");
  s.F(3);  // one ray is no point yet
  GoTo("ST3", "1010 2080 51");
  Enter(L"U");
  s.F(3);
  std::ifstream log(s.Host().Root() / "Local/Data/towers.txt");
  std::string told;
  for (std::string line; std::getline(log, line);)
    if (line.starts_with("Point id") || line.starts_with("Easting")) told += line + ". ";
  EXPECT_EQ(told, "Point id: T. Easting: 1030.000 m. Point id: U. Easting: 1030.000 m. ");
}

TEST_F(TwoRayFix, LeavesForeignPointsOfTheSameIdAlone) {
  const auto add = [&](const wchar_t* id, int coordinateClass) {
    s.Invoke([&] {
      ODM::DbTransactionC guard(job);
      guard.Begin();
      const auto point = job->Create<ODM::DbTechnicalPointC>();
      auto position = PositionC::InGrid(1, 2, 3);
      position.SetCoordinateClass(coordinateClass);
      point->SetPosition(position);
      point->SetAbstractPoint(FindOrCreatePoint(*job, id));
      guard.Commit();
    });
  };
  add(L"LEVELLED", PositionC::CC_Adjusted);
  add(L"T", PositionC::CC_Measured);
  Enter(L"LEVELLED");
  s.F(3);
  s.Answer(7367, GUI::MessageDialogC::MBR_Yes);  // it lies elsewhere
  ExpectAt(Best(L"LEVELLED")->GetPosition(), 2, 1, 3);
  Enter(L"T");
  s.F(3);
  s.Answer(65, GUI::FK4);  // "Use"
  ExpectAt(Best(L"T")->GetPosition(), 2, 1, 3);
  GoTo("ST2", "1060 2010 49");
  s.F(3);  // the id is known by now: no question
  ExpectAt(Best(L"T")->GetPosition(), 1030, 2040, 52);
}

TEST_F(TwoRayFix, KeepsTheRayOfAStationWithoutCoordinates) {
  StoreFromTwo();
  s.Back();
  s.Invoke([&] {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    PositionC elsewhere;  // in a system that this job does not know
    elsewhere.GetCRS() = SDI::CrsC(2, 0, 1);
    elsewhere.SetCoordinates({0.8, 0.2, 400});
    elsewhere.SetCoordinateClass(PositionC::CC_Control);
    Best(L"ST2")->SetPosition(elsewhere);
    guard.Commit();
  });
  s.Start(15014);
  GoTo("ST3", "1010 2080 51");
  s.F(3);
  ASSERT_EQ(InJob()[0].observations.size(), 3u) << s.Dump();
  EXPECT_EQ(InJob()[0].observations[1].setupId, L"ST2");
  ExpectAt(InJob()[0].position, 1030, 2040, 52);
}

TEST_F(TwoRayFix, ARefusedObservationLeavesNoTrace) {
  StoreFromTwo();
  GoTo("ST3", "1010 2080 51");
  sim("aim P2");  // the wrong target
  s.F(3);
  s.Answer(8631, GUI::MessageDialogC::MBR_No);
  ASSERT_EQ(InJob()[0].observations.size(), 2u);
  EXPECT_FALSE(InJob()[0].TestStatus(ST_PositionInaccurate));
  sim("aim P1");
  s.F(3);  // the same station may try again
  ASSERT_EQ(InJob()[0].observations.size(), 3u) << s.Dump();
  ExpectAt(InJob()[0].position, 1030, 2040, 52);
  Enter(L"T");
  s.F(3);
  s.Answer(8625, GUI::MessageDialogC::MBR_Ok);
}

class FailingC : public MeasurementCtrlC {
 public:
  using MeasurementCtrlC::MeasurementCtrlC;
  bool fails = true;

 protected:
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& sight, const ODM::DbApplicationRefC& record) override {
    return MeasurementCtrlC::StoreMeasuredPoint(sight, record) && !fails;
  }
};

TEST_F(TwoRayFix, AFailedWriteCanBeRepeated) {
  s.Back();
  const auto model = MakePtr<TwoRayFixModelC>(new ConfigModelC);
  auto* survey = Start(std::make_unique<FailingC>(model));
  s.F(3);
  s.Answer(7777, GUI::MessageDialogC::MBR_Ok);
  EXPECT_TRUE(InJob().empty());
  EXPECT_TRUE(model->GetIntersectContainer().GetPoints().empty());
  survey->fails = false;
  s.F(3);
  EXPECT_EQ(InJob().size(), 1u) << s.Dump();
}

TEST_F(TwoRayFix, AQuickCodeStoresOneSight) {
  s.Invoke([&] {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    const auto code = job->Create<ODM::DbCodeDescriptorC>();
    code->SetName(L"TREE");
    code->SetCodeKind(3);
    guard.Commit();
    StringC folder;
    CPI::SensorC::GetInstance()->GetPath(ABL::AppSystemInfoC::Instance()->GetJobDevice(ABL::AppSystemInfoC::JM_MeasJob),
                                         2, folder);
    std::filesystem::create_directories(folder.ToPath());
    std::ofstream((folder + L"QuickCodes.txt").ToPath()) << "11 TREE\n";
  });
  s.Back();
  s.Start(15014);
  s.Key('1');
  s.Key('1');
  ASSERT_EQ(InJob().size(), 1u) << s.Dump();
  EXPECT_FALSE(InJob()[0].observations.at(0).measurement.IsSlopeDistValid());
}

TEST_F(TwoRayFix, TwoFaces) {
  s.ShF(1);
  s.Do("tick 1");
  s.F(1);
  sim("error c=0.001");
  const auto storeFace = [&] {
    s.F(3);
    sim.Idle(std::chrono::seconds(30));
  };
  Enter(L"OTHER");
  storeFace();
  Enter(L"T");  // the face of the other point does not belong to this one
  storeFace();
  EXPECT_TRUE(InJob().empty());
  storeFace();
  ASSERT_EQ(InJob().size(), 1u) << s.Dump();
  EXPECT_EQ(InJob()[0].pointId, L"T");
  const ObservationDataC observation = InJob()[0].observations.at(0);
  EXPECT_NEAR(observation.measurement.GetHzAngle(), std::atan2(30, 40), 1e-7) << "the error is gone from the mean";

  ODM::DbTPSMeasurementIteratorC it;
  ODM::DbTPSMeasurementExtentC(*job).Select(it);
  ASSERT_TRUE(it.Last());
  const TBLEx::TwoFaceMeasResultsAccessorC faces(it.GetCurrent()->GetGenericResult("TwoFaceMeasResults"));
  EXPECT_NEAR(std::abs(faces.GetDeltaHz()), 0.002 * ZETA::PI / 200, 1e-6);

  sim("error c=0.010");
  GoTo("ST2", "1060 2010 49");
  storeFace();
  s.F(3);
  s.Answer(6617, GUI::MessageDialogC::MBR_Ok);
  EXPECT_EQ(InJob()[0].observations.size(), 1u);
}

TEST_F(TwoRayFix, EditingKeepsJobAndListTogether) {
  StoreFromTwo();
  s.F(1);
  s.F(3);
  s.Do("type 1 \"TOP\"");
  s.F(1);
  EXPECT_EQ(InJob()[0].pointId, L"TOP");
  EXPECT_TRUE(Best(L"T").IsNull());

  s.F(3);
  s.Tab(1);
  s.F(3);
  s.Do("type 1 \"MOVED\"");
  s.F(1);
  s.Answer(8628, GUI::MessageDialogC::MBR_Yes);
  ASSERT_EQ(InJob().size(), 2u) << s.Dump();
  EXPECT_EQ(InJob()[0].observations.size(), 1u);
  EXPECT_EQ(InJob()[1].observations.at(0).sight->GetPointId(), L"MOVED");
  EXPECT_TRUE(Best(L"TOP").IsNull()) << "one ray gives no point";

  s.F(4);
  s.Answer(8626, GUI::MessageDialogC::MBR_Yes);  // the last one takes the point with it, and the page closes
  ASSERT_EQ(InJob().size(), 1u) << s.Dump();
  EXPECT_TRUE(job->FindPoint(L"TOP").IsNull());
  s.F(4);
  s.Answer(8627, GUI::MessageDialogC::MBR_Yes);
  EXPECT_TRUE(InJob().empty());
  s.F(1);
  s.Back();
  s.Finish();
}
}
