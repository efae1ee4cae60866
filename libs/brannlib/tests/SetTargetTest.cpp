#include "brannlib/survey/instrument/TBLEx_SetTarget.h"

#include "SurveySite.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "job/Measurement.h"
#include "measure/SettingsTrial.h"

namespace TBLEx {
class ScreenC : public TpsSurveyT<> {
 public:
  ScreenC() : TpsSurveyT({.AppId = 20000}) {}
  void OnTargetPointMeasFinished(int result) override {
    TpsSurveyT::OnTargetPointMeasFinished(result);
    results.push_back(result);
  }
  std::vector<int> results;
};

class SetTarget : public SurveySite {
 protected:
  SightStartT Sight(ScreenC* screen, const SetTargetT& target, int face, SightHowT how) {
    SightStartT started = SS_Busy;
    s.Invoke([&] { started = StartSight(*screen, target, face, how, true); });
    sim.Idle(std::chrono::seconds(30));
    return started;
  }
  std::vector<ODM::DbTPSMeasurementRefC> Measured() const {
    std::vector<ODM::DbTPSMeasurementRefC> found;
    for (const auto& record : ODM::DbTPSMeasurementExtentC(*job).Select()) found.push_back(record);
    return found;
  }
};

TEST_F(SetTarget, IsMeasuredAgainAsTheFirstTime) {
  auto* screen = Start(std::make_unique<ScreenC>());
  s.Invoke([&] {
    TPI::MeasConfigC config;
    config.Get();
    config.SetReflectorHeight(1.25f);
    config.Activate();
    screen->GetSurveyModel()->SetPointId(L"K7");
  });
  s.F(1);
  sim.Idle(std::chrono::seconds(30));
  const SetTargetT target = TakeTarget(*screen);
  EXPECT_EQ(target.Id, L"K7") << "the screen proposes the next one already";
  // From 1000 2000, 51.6 to a prism at 1030 2040 52: 36.87 degrees east of north.
  EXPECT_NEAR(target.Hz, std::atan2(30, 40), 1e-5);
  EXPECT_NEAR(target.V, std::atan2(50, 52 - 51.6), 1e-5);

  sim("aim P2");
  s.Invoke([] {
    TPI::MeasConfigC config;
    config.Get();
    config.SetReflectorHeight(0);
    config.Activate();
  });
  EXPECT_EQ(Sight(screen, target, 2, SH_Measure), SS_Started);
  EXPECT_EQ(Sight(screen, target, 2, SH_BothFaces), SS_Started);
  EXPECT_EQ(screen->results, (std::vector<int>{TBL::MR_Ok, TBL::MR_Ok, TBL::MR_Ok})) << s.Dump();
  const auto measured = Measured();
  ASSERT_EQ(measured.size(), 3u);
  const int faces[] = {SDI::TPSMeasDataC::FK_Face1, SDI::TPSMeasDataC::FK_Face2, SDI::TPSMeasDataC::FK_Mean};
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_EQ(measured[i]->GetMeasData().GetFaceKind(), faces[i]);
    EXPECT_FLOAT_EQ(measured[i]->GetMeasData().GetReflectorHeight(), 1.25f);
    EXPECT_EQ(measured[i]->GetResultTechPoint()->GetPointId(), L"K7");
  }
}

TEST_F(SetTarget, WithoutADirectionTheUserAims) {
  auto* screen = Start(std::make_unique<ScreenC>());
  EXPECT_EQ(Sight(screen, {.Id = L"A"}, 1, SH_Measure), SS_ByHand);
  EXPECT_EQ(screen->GetSurveyModel()->GetPointId(), L"A");
  EXPECT_EQ(Sight(screen, {.Id = L"A"}, 2, SH_Measure), SS_Started);
  EXPECT_EQ(TPI::Sensor()->GetFace(), 2);
  EXPECT_EQ(Sight(screen, {.Id = L"A"}, 2, SH_Measure), SS_ByHand);
  EXPECT_TRUE(Measured().empty());
}

TEST_F(SetTarget, LeavesAnAppThatMeasuresBeneathItsOwnPole) {
  auto* screen = Start(std::make_unique<ScreenC>());
  s.Invoke([&] {
    SetTargetT target;
    ASSERT_TRUE(target.Config.Get());
    target.Config.SetReflectorHeight(1.25f);
    const TPI::SettingsBeneathC watch;
    StartSight(*screen, target, 1, SH_Turn);
    TPI::MeasConfigC front, beneath;
    TPI::SettingsBeneathC::Use([&] { beneath.Get(); });
    EXPECT_TRUE(front.Get());
    EXPECT_FLOAT_EQ(front.GetReflectorHeight(), 1.25f);
    EXPECT_FLOAT_EQ(beneath.GetReflectorHeight(), 0);
  });
}
}
