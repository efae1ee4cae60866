#include "SurveySite.h"
#include "brannlib/survey/instrument/TBLEx_AimLoop.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"

namespace TBLEx {
// Marks the spot on the ground whose plan position is given; its height is only known once it is measured.
class MarkC : public TpsSurveyT<> {
 public:
  MarkC() : TpsSurveyT({.AppId = 20000}) {}
  bool Mark(double east, double north) {
    m_east = east;
    m_north = north;
    return loop.Begin(true) && loop.Aim(5);
  }
  void OnTargetPointMeasFinished(int result) override {
    if (!loop.OnFinished(result)) TpsSurveyT::OnTargetPointMeasFinished(result);
  }
  bool FindTarget(int attempt, SDI::PositionC& target) const {
    target = SDI::PositionC::InGrid(m_north, m_east, attempt == 0 ? 51 : GetSurveyModel()->GetPosition().GetOrd3());
    return true;
  }
  bool IsNear() const {
    const SDI::PositionC& hit = GetSurveyModel()->GetPosition();
    return std::hypot(hit.GetOrd2() - m_east, hit.GetOrd1() - m_north) < 0.01;
  }
  std::vector<int> results;
  AimLoopC loop{*this,
                {[this](int attempt, SDI::PositionC& target) { return FindTarget(attempt, target); },
                 [this] { return IsNear(); }, [this](AimLoopC::ResultT result) { results.push_back(result); }}};

 private:
  double m_east = 0, m_north = 0;
};

class AimLoop : public SurveySite {
 protected:
  static TPI::MeasConfigC GetConfig() {
    TPI::MeasConfigC config;
    config.Get();
    return config;
  }
};

TEST_F(AimLoop, AimsAgainUntilTheSpotFits) {
  sim("ground 49.8");
  const TPI::MeasConfigC before = GetConfig();
  auto* mark = Start(std::make_unique<MarkC>());
  s.Invoke([&] { EXPECT_TRUE(mark->Mark(1010, 2010)); });
  sim.Idle(std::chrono::seconds(30));
  ASSERT_EQ(mark->results, std::vector<int>{AimLoopC::OnTarget}) << s.Dump();
  EXPECT_GE(mark->loop.GetAttempt(), 1);
  ExpectAt(mark->GetSurveyModel()->GetPosition(), 1010, 2010, 49.8);
  EXPECT_TRUE(Stored().empty());
  EXPECT_TRUE(TPI::Sensor()->IsLaserPointerOn());
  sim("fail 7 9");
  s.Invoke([&] { EXPECT_TRUE(mark->loop.Aim(3)); });
  sim.Idle(std::chrono::seconds(30));
  EXPECT_EQ(mark->results.back(), AimLoopC::Failed) << "and nobody was asked";
  s.Invoke([&] { mark->loop.End(); });
  EXPECT_TRUE(GetConfig() == before);
  EXPECT_FALSE(TPI::Sensor()->IsLaserPointerOn());
}

TEST_F(AimLoop, HitsAFloorWithAScale) {  // 40 m away, where a sight as in the grid would always miss by 16 mm
  sim("ground 49.8");
  TPI::CorrectionsC corrections;
  ASSERT_TRUE(corrections.Get());
  corrections.UpdateFlags(TPI::CorrectionsC::CF_Individual, 0);
  corrections.SetScaleFactor(0.9996);
  ASSERT_TRUE(corrections.Activate());
  auto* mark = Start(std::make_unique<MarkC>());
  s.Invoke([&] { EXPECT_TRUE(mark->Mark(1024, 2032)); });
  sim.Idle(std::chrono::seconds(30));
  EXPECT_EQ(mark->results, std::vector<int>{AimLoopC::OnTarget}) << s.Dump();
  s.Invoke([&] { mark->loop.End(); });
}

TEST_F(AimLoop, ClosingInTheMiddlePutsTheSettingsBack) {
  sim("ground 49.8");
  sim("speed 1");
  const TPI::MeasConfigC before = GetConfig();
  auto* mark = Start(std::make_unique<MarkC>());
  s.Invoke([&] { EXPECT_TRUE(mark->Mark(1010, 2010)); });
  EXPECT_FALSE(GetConfig() == before);
  s.Quit();
  s.Finish();
  EXPECT_TRUE(GetConfig() == before);
  EXPECT_FALSE(TPI::Sensor()->IsLaserPointerOn());
}
}
