#include <fstream>

#include "app/AblTest.h"
#include "app/AppSystemInfo.h"
#include "base/Txt.h"
#include "job/Points.h"
#include "gui/AppMgnt.h"
#include "gui/CtrlInput.h"
#include "measure/Sim.h"
#include "screens/Sketch.h"
#include "tests/TaskService.h"

namespace {
// A surveyor on the site of the plots; his login and the service are in the settings.
class CourierC : public testing::Test, protected SIM::SiteC {
 protected:
  CourierC() : SiteC("site", {"prism P1 1000.01 2050 51.6", "prism P2 1030 2050 51.6", "prism P3 1030 2080 51.6"}) {
    service.tasks = {{.number = "T-1"}};
    Do({"start 15051", "type 1 \"anna\"", "type 2 \"secret\"", "f5",
        "type \"Server\" \"127.0.0.1:" + std::to_string(service.GetPort()) + "\"", "tick \"Use https protocol\"",
        "type \"Security token\" \"abc\"", "f1", "f1"});
  }
  void Do(const std::vector<std::string>& lines) {
    for (const std::string& line : lines) s.Do(line);
  }

  // A stroke on the sheet, stored.
  void Sign() {
    s.Do("f5");
    auto* sheet = dynamic_cast<GUI::DialogC*>(GUI::AppMgntC::Instance()->GetCurrentDialog())
                      ->GetCtrlAs<ABL::SketchCtrlC>(0);
    sheet->Perform({.kind = GUI::ActionT::Tap, .x = 100, .y = 100});
    sheet->Perform({.kind = GUI::ActionT::Pan, .x = 300});
    s.Do("f1");
  }

  TaskServiceC service{s.Host().Root()};
};

TEST_F(CourierC, FetchesATaskAndOpensItsJob) {
  Do({"menu 5", "answer 29 4", "answer 8001 2", "expect title \"Tasks\"", "see row \"T-1\"", "f1"});
  EXPECT_EQ(ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob)->GetJobName(), L"T-1");
  ODM::DbDatabaseC* task = ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_MeasJob);
  const auto corner = task->FindTechnicalPoint(L"2", SDI::PositionC::CCF_Control);
  ASSERT_TRUE(corner.IsValid());
  EXPECT_EQ(corner->GetPosition().GetOrd2(), 1030);
  EXPECT_EQ(corner->GetPosition().GetOrd1(), 2050);
}

TEST_F(CourierC, StakesOutSignsAndSends) {
  Do({"menu 5", "answer 29 4", "answer 8001 2", "f1", "f1", "see 1 \"1\""});
  Do({"sim aim P1", "f1", "see 1 \"2\"", "sim aim P2", "f1", "sim aim P3", "f1", "answer 50 4"});
  const int before = service.requests;
  Do({"f1", "answer 74 2"});
  Sign();
  Do({"f1", "answer 74 2"});
  Sign();
  EXPECT_EQ(service.requests, before);
  Do({"tab 1", "type 1 \"a < b\"", "type 3 \"c\"", "f1", "print"});
  std::ofstream("/tmp/courier-sent.xml") << service.lastBody;
}

TEST(JobCourier, HasWordsForAllTexts) { EXPECT_EQ(RSC::TxtC::Check(15051), std::vector<StringC>()); }
}
