#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Registry.h"
#include "job/Filters.h"
#include "measure/Sim.h"
#include "stakeout/Results.h"
#include "stakeout/ScriptStake.h"

namespace STO {
// A station in the south of two design points, with a reflector beside each.
class StakeoutTestC : public testing::Test {
 protected:
  StakeoutTestC() {
    Design(L"P1", 1010, 2000, 50);
    Design(L"P2", 1010, 2005, 50);
    for (const char* line : {"noise off", "speed 0", "station 2000 1000 50 h=1.600", "setup ST1",
                             "prism R1 2000.010 1009.990 50.005", "prism R2 2005 1009.500 50"})
      sim(line);
  }
  void Design(const wchar_t* id, double n, double e, double h) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position.GetCRS() = SDI::CrsC(3, 1, 2);
    point.position.SetCoordinates({n, e, h});
    point.position.SetCoordinateClass(SDI::PositionC::CC_Control);
    ODM::DbTransactionC writing(job);
    writing.Begin();
    job->StoreMeasuredPoint(point);
    writing.Commit();
  }
  std::vector<ODM::DbPointResultRefC> Staked() {
    ODM::DbPointResRolenameFilterC role("staked");
    ODM::DbPointResultFilterListC filter{&role};
    ODM::DbPointResultIteratorC it;
    ODM::DbPointResultExtentC(*job).Select(it, &filter);
    std::vector<ODM::DbPointResultRefC> out;
    for (bool more = it.First(); more; more = it.Next()) out.push_back(it.GetCurrent());
    return out;
  }

  GUI::ScriptC script;
  SIM::ScriptSimC sim{script};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("stake");
  ScriptStakeC stake{script};
  static std::string Text(const StringC& text) { return text.ToUtf8(); }
};

TEST_F(StakeoutTestC, MeasuresStoresAndGoesOn) {
  script.Invoke([] { EXPECT_TRUE(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(10005)); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  EXPECT_EQ(Text(model.GetStakePtId()), "P1");
  EXPECT_FALSE(model.GetDelta2D().Valid);
  sim("aim R1");
  script.F(2);
  EXPECT_NEAR(model.GetDeltaLength().Value, 0.010, 2e-4);  // to the north
  EXPECT_NEAR(model.GetDeltaCross().Value, -0.010, 2e-4);  // to the left
  EXPECT_NEAR(model.GetDeltaHt().Value, -0.005, 2e-4);     // cut
  script.F(1);

  ASSERT_EQ(Staked().size(), 1u);
  ABL::StakeResultsModelC record(Staked()[0]);
  ASSERT_TRUE(record.Load());
  EXPECT_EQ(Text(record.designId), "P1");
  EXPECT_NEAR(record.GetDelta2D().Value, 0.0141, 2e-4);
  EXPECT_EQ(record.designPoint->GetStatus() & 12, 8u);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");

  sim("aim R2");
  script.F(1);
  script.Answer(5019, GUI::FK1);  // half a metre off: not stored
  EXPECT_EQ(Staked().size(), 1u);
  script.F(3);
  script.Answer(5019, GUI::FK2);
  EXPECT_EQ(Staked().size(), 2u);
  script.Quit();
  script.Finish();
}
}
