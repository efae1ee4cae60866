#include <gtest/gtest.h>

#include "VSC_GroundScale.h"
#include "VSC_GroundSystem.h"
#include "app/AblTest.h"
#include "app/AppSystemInfo.h"
#include "job/Transaction.h"
#include "measure/Sim.h"

namespace {
using namespace VSC;
constexpr double DEG = M_PI / 180;

CVT::CoordSystemDefC GridSystem() {  // k is 0.9996 on the central meridian
  CVT::CoordSystemDefC system;
  system.name = L"UTM 32";
  system.kind = CVT::CoordSystemDefC::CST_Classic;
  system.ellipsoid = CVT::EllipsoidC{L"WGS 84"};
  system.projection = CVT::ProjectionC{L"UTM 32", 1, {500000, 0, 9 * DEG, 0, 0, 0.9996}};
  return system;
}

struct StoreC {
  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("ground");
  ODM::DbDatabaseC& store = *ABL::AppSystemInfoC::Instance()->GetCoordSystemStore();
  StoreC() {
    ODM::DbTransactionC transaction(&store);
    transaction.Begin();
    store.Create<ODM::DbTransformationSetC>()->SetDefinition(GridSystem());
    transaction.Commit();
  }
  ODM::DbTransformationRefC GetSteps(const StringC& name) {
    return FindSystem(store, name)->GetProjectedTransformation();
  }
};

TEST(TerraScale, FactorAtAPoint) {
  const ScalePointT scale = ComputeScale(GridSystem(), GeodeticPosition(45 * DEG, 9 * DEG, 500, false));
  EXPECT_NEAR(scale.combinedFactor, 0.9995216443, 1e-10);
  EXPECT_NEAR(scale.grid.GetOrd2(), 500000, 1e-4);
  const ScalePointT back = ComputeScale(GridSystem(), scale.grid);
  EXPECT_NEAR(back.geodetic.GetOrd1(), 45 * DEG, 1e-11);
  EXPECT_NEAR(back.combinedFactor, scale.combinedFactor, 1e-10);
}

TEST(TerraScale, FromTheMenuToTheJob) {
  StoreC site;
  site.s.Start(16022);
  site.s.Do("choose 1 \"UTM 32\"");
  site.s.F(1);
  site.s.F(1);
  site.s.Do("expect message 9005");
  site.s.Do("answer 2");
  for (const char* word : {"type 10 \"0\"", "type 10 \"1.0001\"", "choose 2 \"From a point and its height\"",
                           "choose 2 \"Entered\"", "tick 22", "type 24 \"500000\"", "type 25 \"5000000\""})
    site.s.Do(word);
  site.s.F(1);
  site.s.Do("type 16 \"\"");
  site.s.F(1);
  EXPECT_EQ(GUI::Screen().messageText, L"Enter a value for Name.");
  site.s.Do("type 16 \"UTM 32\"");  // the system below must not go
  site.s.F(1);
  site.s.Answer(9007, 2);
  site.s.Do("type 16 \"SITE\"");
  site.s.F(1);
  site.s.Do("answer 4");
  site.s.Finish();

  const CVT::ConverterC ground;  // of the job, now
  EXPECT_EQ(ABL::AppSystemInfoC::Instance()->GetCoordSystemName(), StringC(L"SITE"));
  SDI::PositionC held = ConvertBoth(GridSystem(), GridPosition(5000000, 500000, 0, false)).geodetic;
  SDI::PositionC east = ConvertBoth(GridSystem(), GridPosition(5000000, 501000, 0, false)).geodetic;
  ground.ToLocalGrid(held);
  ground.ToLocalGrid(east);
  EXPECT_NEAR(held.GetOrd1(), 5000000, 1e-4);
  EXPECT_NEAR(held.GetOrd2(), 500000, 1e-4);
  EXPECT_NEAR(east.GetOrd2() - held.GetOrd2(), 1000.1, 1e-4);
}

TEST(TerraScale, ReplacesOnlyItsOwnTransformations) {
  StoreC site;
  const auto grid = FindSystem(site.store, L"UTM 32");
  const auto first = StoreGroundSystem(site.store, grid, L"SITE", 1.0001, {-50, -500, 0}, false);
  ASSERT_FALSE(first.IsNull());
  const auto second = StoreGroundSystem(site.store, grid, L"SITE", 1.0002, {}, false);
  EXPECT_EQ(first, second);
  const auto* steps = dynamic_cast<ODM::DbHybrid3dTrfParamC*>(site.GetSteps(L"SITE")->GetParameter());
  ASSERT_TRUE(steps);
  EXPECT_EQ(steps->GetLocationTransformation()->GetDefinition().values.back(), 1.0002);
  // "SITE~2d" belongs to the system SITE
  EXPECT_TRUE(StoreGroundSystem(site.store, grid, L"SITE~2d", 1.5, {}, false).IsNull());
  EXPECT_TRUE(FindSystem(site.store, L"SITE~2d").IsNull());
}
}
