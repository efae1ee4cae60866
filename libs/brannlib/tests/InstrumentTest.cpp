#include "SurveySite.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "brannlib/survey/instrument/TBLEx_InstrumentHeight.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "gui/StandardDialog.h"

namespace TBLEx {
constexpr double GON = ZETA::PI / 200;

class InstrumentTest : public SurveySite {
 protected:
  static TPI::MeasDataC Reading(double hz, double v, double distance) {
    TPI::MeasDataC data;
    data.SetHzAngle(hz * GON);
    data.SetVAngle(v * GON);
    data.SetSlopeDist(distance);
    data.SetFaceKind(v > 200 ? 2 : 1);
    data.SetReflectorHeight(1.5f);
    data.SetValidFlags(TPI::MeasDataC::V_HzAngle | TPI::MeasDataC::V_VAngle | TPI::MeasDataC::V_SlopeDist);
    return data;
  }
};

TEST_F(InstrumentTest, DirectionGoesFromTheAxisToTheReflector) {
  double hz = 0, v = 0;
  ASSERT_TRUE(DirectionToPoint(SDI::PositionC::InGrid(2000, 1010, 51.6), 0, hz, v));
  EXPECT_NEAR(hz, 100 * GON, 1e-9);
  EXPECT_NEAR(v, 100 * GON, 1e-7);
  ASSERT_TRUE(DirectionToPoint(SDI::PositionC::InGrid(2000, 1010, SDI::NO_HEIGHT), 1.5, hz, v));
  EXPECT_TRUE(std::isnan(v));
  EXPECT_FALSE(DirectionToPoint(SDI::PositionC(), 0, hz, v));

  TPI::InstrumentSetupC other;  // 10 m further east; its circle would read 30 gon more
  other.Get();
  other.SetStationPosition(SDI::PositionC::InGrid(2000, 1010, 50));
  other.SetHzOrientationCorr(other.GetHzOrientationCorr() + 30 * GON);
  ASSERT_TRUE(DirectionToPoint(SDI::PositionC::InGrid(2010, 1010, 51.6), 0, other, hz, v));
  EXPECT_NEAR(hz, 370 * GON, 1e-9);
}

TEST_F(InstrumentTest, FacesOfOneTargetGiveItsMean) {
  FacePairC pair;
  pair.SetTarget(L"A");
  EXPECT_FALSE(pair.Add(TPI::MeasDataC()));
  pair.Add(Reading(0.0001, 100, 30));  // across north
  pair.Add(Reading(199.9997, 300, 30));
  ASSERT_TRUE(pair.Calculate());
  EXPECT_NEAR(pair.GetMean().GetHzAngle(), 399.9999 * GON, 1e-9);
  EXPECT_NEAR(pair.GetDifferences().Hz, -0.0004 * GON, 1e-9);
  ExpectAt(pair.GetPosition(), 1000, 2030, 50 + 1.6 - 1.5);

  TPI::MeasDataC second = Reading(199.9997, 300, 0);  // the distance was measured in one face
  second.SetValidFlags(TPI::MeasDataC::V_HzAngle | TPI::MeasDataC::V_VAngle);
  pair.Add(second);
  ASSERT_TRUE(pair.Calculate());
  ExpectAt(pair.GetPosition(), 1000, 2030, 50 + 1.6 - 1.5);

  second = Reading(199.9997, 300, 30);
  second.SetReflectorHeight(1.7f);  // corrected after the first face
  pair.Add(second);
  ASSERT_TRUE(pair.Calculate());
  ExpectAt(pair.GetPosition(), 1000, 2030, 50 + 1.6 - 1.7);

  pair.Add(Reading(200, 301, 30));
  EXPECT_FALSE(pair.Calculate()) << "1 gon apart";
  EXPECT_NEAR(pair.GetDifferences().V, -1 * GON, 1e-9);
  EXPECT_NEAR(pair.GetMean().GetHzAngle(), 399.9999 * GON, 1e-9) << "nothing changed";

  pair.Add(Reading(10, 0.1, 30));  // nearly upright: the directions agree, whatever Hz reads
  pair.Add(Reading(215, 399.9, 30));
  EXPECT_TRUE(pair.Calculate());

  for (const auto& [hz, v] :
       {std::pair(50.0, 0.01), {250.0, 400.01}}) {  // right above: an index error leads both faces past it
    TPI::MeasDataC face = Reading(hz, v, 30);
    face.SetHorizontalDist(30 * std::sin(0.01 * GON));
    face.SetValidFlags(face.GetValidFlags() | TPI::MeasDataC::V_HzDist);
    pair.Add(face);
  }
  ASSERT_TRUE(pair.Calculate());
  EXPECT_NEAR(pair.GetMean().GetHorizontalDist(), 0, 1e-9);

  s.Invoke([] { TurnOrientation(1.0); });
  pair.SetTarget(L"A");
  EXPECT_FALSE(pair.HasFace(1)) << "the station was turned between the faces";
  TPI::MeasDataC mean;
  const std::vector shots{Reading(399.9998, 100, 10), Reading(0.0004, 100.002, 10.002)};
  ASSERT_TRUE(MeanMeasurement(shots, mean));
  EXPECT_NEAR(mean.GetHzAngle(), 0.0001 * GON, 1e-9);
  EXPECT_NEAR(mean.GetSlopeDist(), 10.001, 1e-9);
  EXPECT_FALSE(MeanMeasurement({}, mean));
}

TEST_F(InstrumentTest, SettingsComeBackWithoutTouchingWhatTheUserChanged) {
  s.Invoke([] {
    TPI::MeasConfigC config;
    {
      MeasConfigGuardC guard;
      guard.Keep(MeasConfigGuardC::Edm | MeasConfigGuardC::Reflector | MeasConfigGuardC::Atr);
      config.Get();
      config.SetReflectorHeight(1.234f);
      config.SetEDMKind(TPI::MeasDataC::EK_RL);
      config.Activate();
    }
    config.Get();
    EXPECT_EQ(config.GetEDMKind(), TPI::MeasDataC::EK_IR);
    EXPECT_EQ(config.GetATRMode(), TPI::MeasDataC::AM_On);
    EXPECT_FLOAT_EQ(config.GetReflectorHeight(), 1.234f);

    const StringC before = config.GetReflectorName();
    TPI::ReflectorC mended = config.GetReflectors()[1];
    mended.SetConstant(0.0234);
    {
      MeasConfigGuardC guard;
      guard.Keep();
      config.SetReflector(mended);
      config.Activate();
    }
    config.Get();
    EXPECT_EQ(config.GetReflectorName(), before);
    EXPECT_EQ(config.GetReflectors()[1].GetConstant(), 0.0234);
  });
}

TEST_F(InstrumentTest, AnAppKeepsItsHeightThatIsLeftWhileOneBeneathMeasures) {
  const auto setHeight = [](float height) {
    TPI::MeasConfigC config;
    config.Get();
    config.SetReflectorHeight(height);
    config.Activate();
  };
  const auto getHeight = [] {
    TPI::MeasConfigC config;
    config.Get();
    return config.GetReflectorHeight();
  };
  sim("speed 1");
  setHeight(1.3f);
  OwnSightsC beneath(MeasConfigGuardC::Measuring), above(MeasConfigGuardC::Measuring);
  beneath.OnActivated();
  setHeight(0.1f);
  beneath.OnDeactivated();
  above.OnActivated();
  setHeight(0.2f);
  beneath.Begin([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_FUNC_CHANGE_FACE_ID); });
  ASSERT_TRUE(TPI::Sensor()->IsBusy());
  above.OnDeactivated();
  EXPECT_FLOAT_EQ(getHeight(), 1.3f);
  s.Advance(60);
  beneath.End();
  EXPECT_FLOAT_EQ(getHeight(), 1.3f);
  above.OnActivated();
  EXPECT_FLOAT_EQ(getHeight(), 0.2f);
  above.OnDeactivated();
  beneath.OnActivated();
  EXPECT_FLOAT_EQ(getHeight(), 0.1f);
  beneath.OnDeactivated();
  EXPECT_FLOAT_EQ(getHeight(), 1.3f);
}

// Whoever comes to the front finds his own, also where the instrument was switched off first, or comes later. The air
// is the same for all.
TEST_F(InstrumentTest, SettingsWaitForTheInstrument) {
  using GuardT = MeasConfigGuardC;
  const auto set = [](double ppm, int aiming, double degrees) {
    TPI::CorrectionsC corrections;
    corrections.Get();
    corrections.UpdateFlags(corrections.CF_Individual, 0);
    corrections.SetScaleFactor(1 + ppm * 1e-6);
    corrections.SetDryTemperature(degrees);
    corrections.Activate();
    TPI::MeasConfigC config;
    config.Get();
    EXPECT_TRUE(config.SetATRMode(aiming));
    config.Activate();
  };
  const auto expect = [&](double ppm, int aiming, double degrees) {
    sim("tps on");
    TPI::CorrectionsC corrections;
    TPI::MeasConfigC config;
    ASSERT_TRUE(corrections.Get() && config.Get());
    EXPECT_NEAR(corrections.GetPpmIndividual(), ppm, 1e-3);
    EXPECT_EQ(corrections.GetDryTemperature(), degrees);
    EXPECT_EQ(config.GetATRMode(), aiming);
    sim("tps off");
  };
  set(10, TPI::MeasDataC::AM_Off, 12);
  sim("tps off");
  OwnMeasConfigC app(GuardT::Atr | GuardT::Scale, [&] { set(400, TPI::MeasDataC::AM_Lock, 13); });
  app.OnActivated();
  expect(400, TPI::MeasDataC::AM_Lock, 13);
  app.OnDeactivated();
  expect(10, TPI::MeasDataC::AM_Off, 13);
  set(20, TPI::MeasDataC::AM_On, 14);
  app.OnActivated();
  expect(400, TPI::MeasDataC::AM_Lock, 14);
  sim("cut");
  expect(400, TPI::MeasDataC::AM_Lock, 14);
  app.OnDeactivated();
  expect(20, TPI::MeasDataC::AM_On, 14);
  sim("tps on");
}

TEST_F(InstrumentTest, ReductionsAreThoseOfTheStationThatIsInForceThen) {
  TPI::CorrectionsC corrections;
  ASSERT_TRUE(corrections.Get());
  corrections.UpdateFlags(corrections.CF_SeaLevel, 0);
  ASSERT_TRUE(corrections.Activate());
  {
    MeasConfigGuardC guard;
    guard.Keep(MeasConfigGuardC::Scale);
    corrections.UpdateFlags(0, corrections.CF_SeaLevel);
    ASSERT_TRUE(corrections.Activate());
    TPI::InstrumentSetupC station;
    ASSERT_TRUE(station.Get());
    station.SetStationPosition(SDI::PositionC::InGrid(2000, 1000, 1000));
    ASSERT_TRUE(station.Activate());
  }
  ASSERT_TRUE(corrections.Get());
  EXPECT_NEAR(corrections.GetPpmHeight(), -156.8, 0.5);
}

TEST_F(InstrumentTest, ErrorsAreToldAsLongAsTheAppWants) {
  MeasErrorHandlerC errors;
  const auto ask = [&](int error, int source) {
    int answer = 0;
    s.Invoke([&] { answer = errors.HandleMeasError(error, source); });
    return answer;
  };
  errors.IgnoreSources({2});
  EXPECT_EQ(ask(7, 2), 5);
  errors.SetMessageTime(10);
  s.Invoke([&] { errors.HandleMeasError(7, 5); });
  s.ExpectMessage(255);
  s.Advance(11);
  EXPECT_TRUE(errors.IsRepeatWanted()) << "nobody said no";
  EXPECT_EQ(ask(15, 1), 5);
  errors.SetTiltQuestion(-1);
  s.Invoke([&] { errors.HandleMeasError(15, 1); });
  s.ExpectMessage(352);
  EXPECT_EQ(ask(15, 1), 4) << "asked already";
  s.Answer(352, GUI::FK1);
  EXPECT_TRUE(errors.CreateLevelController());
  EXPECT_FALSE(errors.CreateLevelController());
}

TEST_F(InstrumentTest, LastMeasurementBecomesTheStation) {
  s.Invoke([&] {
    TPI::MeasDataC sight = Reading(50, 100, 30);
    const auto station = ABL::GetMeasJob()->FindTechnicalPoint(L"ST1", SDI::PositionC::CCF_All);
    EXPECT_TRUE(SetStationFromMeasurement({station, 1.7, L"unknown", 1.0}, sight));
    TPI::InstrumentSetupC setup;
    setup.Get();
    EXPECT_FLOAT_EQ(setup.GetInstrumentHeight(), 1.7f);
    double hz = 0, v = 0;
    ASSERT_TRUE(TurnOrientation(2.0));
    TPI::Sensor()->GetAngles(hz, v);
    EXPECT_NEAR(hz, 2.0, 1e-6);
  });
  s.Invoke([&] {
    TPI::MeasDataC sight = Reading(50, 100, 30);
    EXPECT_FALSE(SetStationFromMeasurement({}, sight));
  });
  s.Answer(5510, GUI::MessageDialogC::MBR_Ok);
}

class HeightPageC : public GUI::ControllerC {
 public:
  explicit HeightPageC(bool atOnce) {
    auto page = std::make_unique<GUI::StandardDialogC>();
    line = page->AddCtrl(std::make_unique<InstrumentHeightCtrl>(this, GUI::FK4, atOnce));
    line->SetId(1);
    other = page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_String));
    AddUserEventHandler(std::make_unique<GUI::UserEventHandlerC>());
    AddDialog(1, std::move(page));
  }
  void OnUserEvent(int event, int id) override { changed += event == GUI::CE_EditEnd && id == 1; }
  InstrumentHeightCtrl* line;
  GUI::ComboLineCtrlC* other;
  int changed = 0;
};

TEST_F(InstrumentTest, InstrumentHeightIsMeasuredFromItsLine) {
  sim("caps +0x4000000");
  auto* page = Start(std::make_unique<HeightPageC>(false));
  s.Invoke([&] { page->line->SetFocus(); });
  s.F(4);
  EXPECT_THROW(s.F(1), GUI::ScriptErrorC) << "nothing measured yet";
  s.F(2);
  s.Do("type 3 \"0.1\"");
  s.F(1);
  EXPECT_NEAR(page->line->GetDistanceInputCtrl()->GetValueStd(), 1.7, 0.002) << s.Dump();
  EXPECT_EQ(page->changed, 1);
  s.F(4);
  s.F(2);
  sim("fail 253");
  s.F(2);
  s.Answer(290, GUI::MessageDialogC::MBR_Ok);
  EXPECT_THROW(s.F(1), GUI::ScriptErrorC) << "no height to take over";
  s.Back();
  s.Invoke([&] { page->other->SetFocus(); });
  EXPECT_FALSE(page->HasFunctionKey(GUI::FK4)) << "given back, not masked";
}
}
