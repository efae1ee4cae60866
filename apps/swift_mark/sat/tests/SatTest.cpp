#include <gtest/gtest.h>

#include "KNM_Application.h"
#include "app/AblTest.h"
#include "measure/Sim.h"
#include "tests/Beeps.h"

namespace KNM {
TEST(Sat, BeepsUntilThePegIsMeasured) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::NewJob("beeps");
  script.Do("job system \"UTM 33\" 2 0 33");
  for (const char* line : {"noise off", "crs job", "station 290010 4640000 50 h=1.600", "setup B", "system gnss",
                           "gnss fixed", "rover 290010.010 4640000 50 pole=2.000"})
    sim(line);
  script.Start(KNM_APP_ID);
  for (const char* line : {"shf1", "tab 1", "tick \"Beep near the point\"", "f1", "type \"Point id\" \"B\"", "f1",
                           "type \"Id of the stored point\" \"K1\""})
    script.Do(line);
  EXPECT_GT(CountBeeps(script), 0);
  for (const int key : {1, 1}) script.F(key);
  EXPECT_EQ(CountBeeps(script), 0) << "it is measured";
  script.F(1);
  EXPECT_EQ(CountBeeps(script), 0) << "and checked";
  script.F(6);
  EXPECT_GT(CountBeeps(script), 0);
  script.Quit();
  script.Finish();
}
}
