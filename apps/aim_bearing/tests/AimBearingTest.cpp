#include <gtest/gtest.h>

#include "job/JobText.h"
#include "measure/Sim.h"

namespace {
TEST(AimBearing, RecordNamesThePointThatGaveTheDirection) {
  SIM::SiteC site("directions", {"prism P1 1000 2050 51.6", "prism P2 1050 2000 51.6", "aim P1"});
  GUI::ScriptC& s = site.s;
  const auto getRecord = [&] {
    std::ostringstream job;
    s.Invoke([&] { ODM::DumpJob(*site.job, job, ODM::DJ_Applications); });
    return job.str();
  };
  s.Start(10000);
  s.F(1);
  s.Back();
  s.Start(15043);
  site.sim("aim P2");
  for (const int key : {5, 1, 1}) s.F(key);
  s.Do("see 4 \"150.0000 gon\"");
  const std::string stored = getRecord();
  EXPECT_NE(stored.find("OrientationPoint"), std::string::npos) << stored;
  s.F(1);  // once more
  EXPECT_EQ(getRecord(), stored);
  s.Do("type 4 \"100\"");
  s.F(1);
  EXPECT_EQ(getRecord().find("OrientationPoint"), std::string::npos) << getRecord();
  s.Back();
  s.Finish();
}
}
