#include "Instrument.h"

#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Helpers.h"
#include "base/TestHost.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/NewPoint.h"
#include "measure/ScaleChange.h"
#include "measure/SettingsTrial.h"
#include "measure/SurveyModel.h"

namespace TPI {
using SIM::GON;

class InstrumentTest : public testing::Test {
 protected:
  InstrumentTest() {
    for (const char* word : {"noise off", "speed 0", "station 1000 2000 50 h=1.600 zero=123.4"}) Sim(word);
  }
  void Sim(const std::string& line) {
    std::string answer;
    EXPECT_TRUE(SIM::WorldC::Instance().Command(line, answer)) << line << ": " << answer;
  }
  int Measure() {
    int result = -1;
    EXPECT_TRUE(InstrumentC::Instance().Measure(true, [&](int error) { result = error; }));
    EXPECT_EQ(result, -1) << "an operation returns at once";
    host.Run();
    InstrumentC::Instance().Find(Sensor()->GetMeasHandleLast(), data);
    return result;
  }
  SDI::PositionC Position() {
    SDI::PositionC position;
    EXPECT_TRUE(Sensor()->GetPosition(Sensor()->GetMeasHandleLast(), position));
    return position;
  }
  void Configure(const std::function<void(MeasConfigC&)>& change) {
    MeasConfigC config;
    ASSERT_TRUE(config.Get());
    change(config);
    ASSERT_TRUE(config.Activate());
  }

  BSS::TestHostC host;
  MeasDataC data;
};

TEST_F(InstrumentTest, ReadsWhatTheSceneHolds) {
  // 30 m east, 40 m north, 0.9 m above the tilting axis: bearing atan(3/4), 50 m in plan
  Sim("prism P1 1030 2040 51.0 pole=1.5");
  Sim("aim P1");
  ASSERT_EQ(Measure(), ME_Void);
  EXPECT_NEAR(data.GetHzAngle() / GON, 40.966553 - 123.4 + 400, 1e-6);  // nothing oriented yet: the circle itself
  EXPECT_NEAR(data.GetVAngle() / GON, 98.854425, 1e-6);
  EXPECT_NEAR(data.GetSlopeDist(), 50.008103, 1e-6);

  Sim("setup ST1");
  Configure([](MeasConfigC& c) { c.SetReflectorHeight(1.5f); });
  for (int face : {1, 2}) {
    Sim("face " + std::to_string(face));
    ASSERT_EQ(Measure(), ME_Void);
    EXPECT_EQ(int(data.GetFaceKind()), face);
    EXPECT_NEAR(data.GetHzAngle() / GON, 40.966553 + (face == 2 ? 200 : 0), 1e-6);
    EXPECT_NEAR(data.GetVAngle() / GON, face == 2 ? 400 - 98.854425 : 98.854425, 1e-6);
    EXPECT_NEAR(data.GetAzimuth() / GON, 40.966553, 1e-6);
    EXPECT_NEAR(data.GetHeightDiff(), 1.0, 1e-6) << "from mark to mark";
    const SDI::PositionC p = Position();
    EXPECT_NEAR(p.GetOrd1(), 2040, 1e-6);
    EXPECT_NEAR(p.GetOrd2(), 1030, 1e-6);
    EXPECT_NEAR(p.GetOrd3(), 51, 1e-6);
  }
}

TEST_F(InstrumentTest, FindsFarPointsThroughBentRays) {
  Sim("prism FAR 1000 5000 70");
  Sim("setup ST1");
  Sim("aim FAR");
  ASSERT_EQ(Measure(), ME_Void);
  EXPECT_GT(data.GetVAngle(), std::atan2(3000, 18.4)) << "the earth falls away more than the ray";
  EXPECT_NEAR(Position().GetOrd1(), 5000, 1e-6);
  EXPECT_NEAR(Position().GetOrd3(), 70, 1e-6);
}

TEST_F(InstrumentTest, TwoFacesCancelTheAxisErrorsAcrossZero) {
  Sim("prism P1 999.99 2100 60");  // 0.0064 gon left of north
  Sim("setup ST1");
  Sim("error c=0.0100 index=0.0200 i=0.0300");
  std::array<MeasDataC, 2> faces;
  for (int face : {1, 2}) {
    Sim("face " + std::to_string(face));
    Sim("aim P1");
    ASSERT_EQ(Measure(), ME_Void);
    faces[face - 1] = data;
  }
  EXPECT_LT(faces[0].GetHzAngle(), 1 * GON) << "the error takes face I over the zero direction";
  MeasDataC mean;
  int checks = 0;
  ASSERT_TRUE(MAT::TwoFaceMean(faces[0], faces[1], mean, checks, ZETA::PI / 400, ZETA::PI / 400, 0.01));
  EXPECT_NEAR(mean.GetHzAngle() / GON, 400 - 0.0063662, 1e-6);
  EXPECT_NEAR(mean.GetVAngle(), std::atan2(100, 8.4), 1e-5);
}

TEST_F(InstrumentTest, TurnsToBearingsInBothFaces) {
  Sim("setup ST1");
  for (auto [hz, v] : {std::pair{399.9999, 100.0}, {0.0001, 90.0}, {200.0, 310.0}, {123.4, 260.0}}) {
    int result = -1;
    ASSERT_TRUE(InstrumentC::Instance().Turn(hz * GON, v * GON, [&](int error) { result = error; }));
    EXPECT_FALSE(InstrumentC::Instance().Turn(0, 1, [](int) { FAIL(); })) << "one motion at a time";
    host.Run();
    EXPECT_EQ(result, ME_Void);
    double nowHz = 0, nowV = 0;
    ASSERT_TRUE(Sensor()->GetAngles(nowHz, nowV));
    EXPECT_NEAR(nowHz / GON, hz, 1e-9);
    EXPECT_NEAR(nowV / GON, v, 1e-9);
    EXPECT_EQ(Sensor()->GetFace(), v > 200 ? 2 : 1);
  }
}

TEST_F(InstrumentTest, MistakesOfTheSurveyorGiveTheWrongPoint) {
  Sim("prism P1 1000 2100 51.6 const=0.030");
  Sim("setup ST1");
  Sim("aim P1");
  ASSERT_EQ(Measure(), ME_Void);
  EXPECT_NEAR(Position().GetOrd1(), 2100 - 0.030, 1e-5) << "round prism set, mini prism there";
  Configure([](MeasConfigC& c) { ASSERT_TRUE(c.SetReflector(L"Mini Prism")); });
  ASSERT_EQ(Measure(), ME_Void);
  EXPECT_NEAR(Position().GetOrd1(), 2100, 1e-6);
  Sim("air 50");
  ASSERT_EQ(Measure(), ME_Void);
  EXPECT_NEAR(Position().GetOrd1(), 2100 - 0.005, 1e-6);
}

TEST_F(InstrumentTest, EveryFailureHasItsNumber) {
  struct RowS {
    std::vector<const char*> scene;
    int error;
  };
  const RowS rows[] = {{{"hide P1"}, ME_ATRNoPrismFoundSmallRange},
                       {{"turn 10 100"}, ME_ATRNoPrismFoundSmallRange},
                       {{"tilt 0.1 0"}, ME_InclineOutOfRange},
                       {{"tilt 0.02 0"}, ME_Void},
                       {{"wall 990 2050 1010 2050 40 60"}, ME_ATRNoPrismFoundSmallRange},
                       {{"prism P2 1000.01 2100 51.6"}, ME_EDMMultiTarget},
                       {{"move P1 1000 2001 51.6"}, ME_EDMDistanceTooShort},
                       {{"move P1 1000 6000 51.6", "aim P1"}, ME_EDMDistRangeExceeded},
                       {{"fail 26 1"}, ME_ATRBackgroundTooBright},
                       {{"tps off"}, ME_AbortedOrOccupied}};
  for (const RowS& row : rows) {
    for (const char* word :
         {"reset", "noise off", "speed 0", "station 1000 2000 50 h=1.6", "prism P1 1000 2100 51.6", "aim P1"})
      Sim(word);
    for (const char* word : row.scene) Sim(word);
    EXPECT_EQ(Measure(), row.error) << row.scene.front();
  }
}

TEST_F(InstrumentTest, ReflectorlessMeetsTheWall) {
  Sim("setup ST1");
  Sim("wall 900 2020 1100 2020 40 60");
  Sim("ground 49");
  Configure([](MeasConfigC& c) {
    ASSERT_TRUE(c.SetEDMKind(MeasDataC::EK_RL));
    EXPECT_FALSE(c.SetATRMode(MeasDataC::AM_On)) << "nothing to aim at";
    EXPECT_TRUE(c.GetReflector().IsNone());
  });
  Sim("turn 50 100");
  ASSERT_EQ(Measure(), ME_Void);
  EXPECT_NEAR(data.GetSlopeDist(), 20 * std::sqrt(2.0), 1e-4);
  EXPECT_NEAR(Position().GetOrd1(), 2020, 1e-5);
  EXPECT_NEAR(Position().GetOrd2(), 1020, 1e-5);
  Sim("turn 150 120");
  ASSERT_EQ(Measure(), ME_Void);
  EXPECT_NEAR(Position().GetOrd3(), 49, 1e-5);
  Configure([](MeasConfigC& c) { c.SetEDMKind(MeasDataC::EK_IR); });
  MeasConfigC config;
  config.Get();
  EXPECT_EQ(config.GetReflectorName(), L"Orrin Round Prism") << "the last prism comes back";
}

TEST_F(InstrumentTest, NoiseDependsOnTheNumberOfTheShot) {
  const auto run = [&](int extra) {
    for (const char* word : {"reset", "speed 0", "station 1000 2000 50 h=1.6", "prism P1 1000 2100 51.6", "aim P1"})
      Sim(word);
    std::vector<double> distances;
    for (int i = 0; i < 3; ++i) {
      Measure();
      distances.push_back(data.GetSlopeDist());
      for (int k = 0; k < extra; ++k) Sim("turn 0 100"), Sim("aim P1");
    }
    return distances;
  };
  const auto first = run(0);
  EXPECT_EQ(first, run(2));
  EXPECT_NE(first[0], first[1]);
  EXPECT_NEAR(first[0], 100, 0.004);
}

TEST_F(InstrumentTest, SettingsAreBackedUpAndKept) {
  MeasConfigC before, empty;
  EXPECT_FALSE(empty.Activate()) << "defaults that were never read";
  ASSERT_TRUE(before.Get());
  Configure([](MeasConfigC& c) {
    ReflectorC own;
    own.SetName(L"Own");
    own.SetType(8);
    own.SetConstant(-0.03);
    ASSERT_TRUE(c.SetReflector(own));
    c.SetReflectorHeight(2);
  });
  ASSERT_TRUE(before.Activate());
  MeasConfigC now;
  ASSERT_TRUE(now.Get());
  EXPECT_EQ(now.GetReflectorHeight(), 0);
  EXPECT_TRUE(now.SetReflector(L"Own")) << "made meanwhile, not lost";

  Sim("setup ST1");
  InstrumentC::Instance().Reset();  // switched off and on
  InstrumentSetupC setup;
  ASSERT_TRUE(setup.Get());
  EXPECT_EQ(setup.GetStationId(), L"ST1");
  EXPECT_NEAR(setup.GetHzOrientationCorr() / GON, 123.4, 1e-9);
  EXPECT_NEAR(setup.GetStationPosition().GetOrd1(), 2000, 1e-9);
}

TEST_F(InstrumentTest, CorrectionsReadZeroWhileSwitchedOff) {
  CorrectionsC c;
  ASSERT_TRUE(c.Get());
  EXPECT_TRUE(c.IsRefractionOn());
  c.SetScaleFactor(1.0001);
  EXPECT_EQ(c.GetPpmIndividual(), 0);
  c.UpdateFlags(8, 0);
  EXPECT_NEAR(c.GetPpmIndividual(), 100, 1e-4);
  c.UpdateFlags(0, 8);
  EXPECT_EQ(c.GetPpmIndividual(), 0);
  c.UpdateFlags(8, 0);
  ASSERT_TRUE(c.Activate());
  Sim("prism P1 1000 2100 51.6");
  Sim("setup ST1");
  Sim("aim P1");
  ASSERT_EQ(Measure(), ME_Void);
  EXPECT_NEAR(data.GetHorizontalDist(), 100.01, 1e-5);
}

TEST_F(InstrumentTest, DistancesAreReducedWhereTheInstrumentStands) {
  const auto grid = std::make_shared<CVT::CoordSystemDefC>();
  grid->kind = CVT::CoordSystemDefC::CST_Classic;
  grid->projection = {L"UTM 32", 2, {0, 32}};
  CVT::SetActiveDefinition(grid);
  CorrectionsC c;
  ASSERT_TRUE(c.Get());
  c.UpdateFlags(CorrectionsC::CF_SeaLevel | CorrectionsC::CF_Projection, 0);
  ASSERT_TRUE(c.Activate());
  for (const auto& [height, ppm] : {std::pair(0.0, 0.0), {1000.0, -156.8}}) {  // h / (R + h)
    InstrumentSetupC setup;
    setup.Get();
    setup.SetStationId(L"CM");
    setup.GetStationPosition().SetCoordinates({5300000, 500000, height});  // on the central meridian
    ASSERT_TRUE(setup.Activate());
    ASSERT_TRUE(c.Get());
    EXPECT_NEAR(c.GetPpmHeight(), ppm, 0.5);
    EXPECT_NEAR(c.GetPpmProjection(), -400, 0.01);
  }
  const auto ground = std::make_shared<CVT::CoordSystemDefC>(*grid);
  ground->projected = {L"Ground", 2, {1, 0, 0, 0, 0, 0, 1.0004}, {}};
  for (const auto& [system, ppm] :
       {std::pair(std::make_shared<CVT::CoordSystemDefC>(), 0.0), {ground, -0.16}, {grid, -400.0}}) {
    CVT::SetActiveDefinition(system);  // the job has another one now
    ABL::AppSystemInfoC::Instance()->GetSubject().Notify(ABL::AppSystemInfoC::JM_MeasJob, 0);
    ASSERT_TRUE(c.Get());
    EXPECT_NEAR(c.GetPpmProjection(), ppm, 0.01);
  }
  ASSERT_TRUE(InstrumentSetupC().Clear());  // the next station is a free one near by, not the grid's origin
  ASSERT_TRUE(c.Get());
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmProjection(), -400, 0.01);

  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("east");
  const auto addMark = [&](const wchar_t* id, SDI::PositionC place) {
    place.SetCoordinateClass(SDI::PositionC::CC_Control);
    return ODM::CreateTechnicalPoint(*job, id, place).IsValid();
  };
  ABL::WriteToJob(job, [&] {
    auto elsewhere = SDI::PositionC::InGrid(0, 40, 50);
    elsewhere.SetCoordinateSubClass(SDI::PositionC::CSC_TPS);
    ODM::CreateTechnicalPoint(*job, L"S1", elsewhere);  // a sight without a station
    elsewhere.SetCoordinateClass(SDI::PositionC::CC_Adjusted);
    ODM::CreateTechnicalPoint(*job, L"STN1", elsewhere);
    return addMark(L"A", SDI::PositionC::InGrid(5300000, 700000));
  });
  CVT::SetActiveDefinition(grid);
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmProjection(), 91.5, 0.5) << "unless the job has marks";
  ABL::WriteToJob(job, [&] { return addMark(L"B", SDI::PositionC::InGrid(5300000, 700000, 1000)); });
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmHeight(), -156.8, 0.5) << "and with the height of one that has any";

  InstrumentSetupC yesterday;
  yesterday.Get();
  yesterday.SetStationId(L"CM");
  yesterday.GetStationPosition().SetCoordinates({5300000, 500000, 0});
  ASSERT_TRUE(yesterday.Activate());
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmProjection(), 91.5, 0.5) << "also after a station in another job";
  ABL::WriteToJob(job, [&] { return addMark(L"CM", yesterday.GetStationPosition()); });
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmProjection(), -400, 0.01);

  InstrumentSetupC quick;
  quick.Get();
  quick.SetStationId(L"Q");
  quick.GetStationPosition() = GetAssumedPlace(1);
  ABL::WriteToJob(job, [&] { return ODM::CreateTechnicalPoint(*job, L"Q", GetAssumedPlace(1)).IsValid(); });
  ASSERT_TRUE(quick.Activate());
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmProjection(), 91.5, 0.5) << "500 km beside the zone's middle lies no station";
  for (const double east : {950.0, 2900.0})
    EXPECT_EQ(GetScaleChange(SDI::PositionC::InGrid(1040, east)), 1) << "nor what a traverse leads to from there";

  const ODM::DbDatabaseInfoC marks = job->GetInfo();
  ABL::AblTestC::NewJob("next");
  for (const auto& [system, ppm] : {std::pair(grid, 91.5), {std::make_shared<CVT::CoordSystemDefC>(), 0.0}}) {
    CVT::SetActiveDefinition(system);
    c.ReduceAtStation();
    EXPECT_NEAR(c.GetPpmProjection(), ppm, 0.5) << "nor does the next job, without marks, lie there";
  }
  CVT::SetActiveDefinition(grid);
  ASSERT_TRUE(ABL::ControlDataC::Instance()->SetJobs({marks}, ABL::AppSystemInfoC::GetDefaultDevice()));
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmProjection(), 91.5, 0.5) << "the marks may stand in a control job";

  job = ABL::AblTestC::NewJob("local");
  CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>());
  quick.SetStationId(L"K");
  quick.GetStationPosition() = SDI::PositionC::InGrid(1030, 1020, 500);
  ABL::WriteToJob(job, [&] {
    return ODM::CreateTechnicalPoint(*job, L"Q", GetAssumedPlace(1)).IsValid() &&
           addMark(L"K", quick.GetStationPosition());
  });
  ASSERT_TRUE(quick.Activate());
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmHeight(), -78.5, 0.5) << "a mark of a small site lies where quick stations are assumed";
  c.SetPpmHeight(0);
  grid->projection = {L"Site", 1, {0, 0, 0.16, 0.82, 0, 1}};
  CVT::SetActiveDefinition(grid);
  c.ReduceAtStation();
  EXPECT_NEAR(c.GetPpmHeight(), -78.5, 0.5) << "also with a projection of its own";
}

TEST_F(InstrumentTest, AStationOnTrialIsGoneAfterACut) {
  Sim("setup ST1");
  InstrumentSetupC setup;
  const auto idAfterACut = [&] {
    InstrumentC::Instance().Reset();
    setup.Get();
    return setup.GetStationId();
  };
  {
    const StationTrialC trial;
    setup.Get();
    setup.SetStationId(L"NEW");
    ASSERT_TRUE(setup.Activate());
    EXPECT_EQ(idAfterACut(), L"ST1");
    setup.SetStationId(L"NEW");
    ASSERT_TRUE(setup.Activate());
  }
  EXPECT_EQ(idAfterACut(), L"NEW") << "accepted";
  {
    const StationTrialC trial;
    InstrumentC::Instance().Reset();
  }
  EXPECT_EQ(idAfterACut(), L"NEW") << "nobody had looked at it since the cut";
}

TEST_F(InstrumentTest, CorrectionsOnTrialAreGoneAfterACut) {
  const auto set = [](double factor) {
    CorrectionsC c;
    ASSERT_TRUE(c.Get());
    c.UpdateFlags(CorrectionsC::CF_Individual, 0);
    c.SetScaleFactor(factor);
    ASSERT_TRUE(c.Activate());
  };
  const auto ppmAfterACut = [] {
    InstrumentC::Instance().Reset();
    CorrectionsC c;
    c.Get();
    return c.GetPpmIndividual();
  };
  set(1.00001);
  {
    const SettingsTrialC trial(ST_Scale);
    set(1.0004);
    EXPECT_NEAR(ppmAfterACut(), 10, 1e-3);
    set(1.0004);
  }
  EXPECT_NEAR(ppmAfterACut(), 400, 1e-3) << "accepted";
}

TEST_F(InstrumentTest, ChoicesOnTrialAreGoneAfterACut) {
  const auto choose = [](const wchar_t* reflector, float height, int atr) {
    MeasConfigC c;
    ASSERT_TRUE(c.Get() && c.SetReflector(reflector) && c.SetATRMode(atr));
    c.SetReflectorHeight(height);
    MakePtr<TBL::SurveyModelC>()->SetMeasConfig(c, true, true);
  };
  choose(L"Mini Prism", 2, MeasDataC::AM_On);
  const SettingsTrialC trial(ST_Reflector | ST_ReflectorHeight);
  choose(L"360 Prism", 1.5, MeasDataC::AM_Off);
  InstrumentC::Instance().Reset();
  MeasConfigC c;
  ASSERT_TRUE(c.Get());
  EXPECT_EQ(c.GetReflectorName(), L"Mini Prism");
  EXPECT_EQ(c.GetReflectorHeight(), 2);
  EXPECT_EQ(c.GetATRMode(), MeasDataC::AM_Off) << "not on trial";
}

TEST_F(InstrumentTest, ThePoleThatComesBackAfterABacksightIsThereAfterACut) {
  for (const wchar_t* target : {L"Mini Prism", L"Reflectorless"}) {
    MeasConfigC survey;
    ASSERT_TRUE(survey.Get() && survey.SetReflector(L"Mini Prism"));
    survey.SetReflectorHeight(2);
    ASSERT_TRUE(survey.SetReflector(target));
    MeasConfigC backsight = survey;
    ASSERT_TRUE(backsight.SetReflector(L"360 Prism"));
    backsight.SetReflectorHeight(0.3F);
    MakePtr<TBL::SurveyModelC>()->SetMeasConfig(backsight, true, true);  // as the user types it
    ASSERT_TRUE(survey.Activate());
    InstrumentC::Instance().Reset();
    MeasConfigC now;
    ASSERT_TRUE(now.Get());
    EXPECT_EQ(now.GetReflectorName(), target);
    ASSERT_TRUE(now.SetReflector(L"Mini Prism"));
    EXPECT_EQ(now.GetReflectorHeight(), 2) << target;
  }
}

TEST_F(InstrumentTest, AimingWaitsForAnInstrumentThatCan) {
  const auto getMode = [] {
    MeasConfigC c;
    EXPECT_TRUE(c.Get());
    return c.GetATRMode();
  };
  Configure([](MeasConfigC& c) { ASSERT_TRUE(c.SetATRMode(MeasDataC::AM_Lock)); });
  Sim("caps -0x20");
  EXPECT_EQ(getMode(), MeasDataC::AM_On);
  Sim("caps -0x10");
  EXPECT_EQ(getMode(), MeasDataC::AM_Off);
  Configure([](MeasConfigC& c) { c.SetReflectorHeight(1.3f); });
  Sim("caps +0x30");
  EXPECT_EQ(getMode(), MeasDataC::AM_Lock);
}

TEST_F(InstrumentTest, LockFollowsAndTellsItsLoss) {
  Sim("prism P1 1000 2050 51.6");
  Configure([](MeasConfigC& c) { ASSERT_TRUE(c.SetATRMode(MeasDataC::AM_Lock)); });
  Sim("aim P1");
  std::vector<int> told;
  OBS::ObserverC observer([&](int error, int) { told.push_back(error); });
  observer.Attach(InstrumentC::Instance().GetLockSubject());
  ASSERT_TRUE(InstrumentC::Instance().Lock());
  Sim("path P1 10 1050 2050 51.6");
  host.Run(11);
  double hz = 0, v = 0;
  Sensor()->GetAngles(hz, v);
  EXPECT_NEAR(SIM::Turned(hz + 123.4 * GON) / GON, 50, 1e-6);
  Sim("hide P1");
  host.Run(1);
  EXPECT_EQ(Measure(), ME_LossOfLock);
  Sim("show P1");
  host.Run(1);
  EXPECT_EQ(told, (std::vector<int>{ME_LossOfLock, ME_LockedInAfterLossOfLock}));
  Sim("hide P1");
  host.Run(7);
  EXPECT_FALSE(InstrumentC::Instance().IsLocked());
}

TEST_F(InstrumentTest, SweepsPassOverThePrismTheyStartOn) {
  Sim("prism A 1000 2050 51.6");
  Sim("prism B 1050 2000 53");
  Sim("prism C 1000 1950 50");
  Sim("aim A");
  const auto search = [&](int kind) {
    int result = -1;
    const uint16_t before = Sensor()->GetMeasHandleLast();
    EXPECT_TRUE(InstrumentC::Instance().Search(kind, [&](int error) { result = error; }));
    host.Run();
    EXPECT_NE(Sensor()->GetMeasHandleLast(), before);
    EXPECT_EQ(result, ME_Void);
    double hz = 0, v = 0;
    Sensor()->GetAngles(hz, v);
    return std::lround(SIM::Turned(hz + 123.4 * GON) / GON) % 400;
  };
  int notices = 0;
  OBS::ObserverC observer([&](int, int) { ++notices; });
  observer.Attach(Sensor()->GetSubject(SensorC::SU_Direction));
  EXPECT_EQ(search(1), 100);
  EXPECT_GE(notices, 15) << "at least every 0.1 rad";
  EXPECT_EQ(search(1), 200);
  EXPECT_EQ(search(2), 100);
  Sim("hide A");
  Sim("hide C");
  EXPECT_EQ(search(4), 100) << "met again when it has come round";
}

TEST_F(InstrumentTest, ScansTheWallAndTakesItsPicture) {
  Sim("setup ST1");
  Sim("wall 950 2020 1050 2020 40 70");
  Sim("turn 0 100");
  int points = 0;
  EXPECT_TRUE(Sensor()->Scan({10 * GON, 10 * GON, 1 * GON}, [&](const SDI::CoordinatePointC& p, uint16_t, uint32_t) {
    EXPECT_NEAR(p.GetOrd1(), 2020, 1e-4);
    ++points;
    return true;
  }));
  EXPECT_EQ(points, 121);
  EXPECT_FALSE(Sensor()->Scan({1, 1, 0.1}, [](const auto&, uint16_t, uint32_t) { return false; }));
  std::vector<uint32_t> rgb;
  ASSERT_TRUE(Sensor()->GetCamera()->GetPicture(CFA::CT_Overview, 64, 48, rgb));
  EXPECT_NE(rgb[24 * 64 + 32], 0x9CC4E8u) << "wall, not sky";
  Sim("caps -514");
  EXPECT_FALSE(Sensor()->GetCamera()->GetPicture(CFA::CT_Overview, 64, 48, rgb));
}
}
