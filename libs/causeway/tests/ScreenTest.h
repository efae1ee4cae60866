#pragma once
#include <gtest/gtest.h>

#include "FillDesign.h"
#include "app/AblTest.h"
#include "job/Transaction.h"
#include "map/ScriptMap.h"
#include "measure/Sim.h"

namespace CW {
// The test application, driven from its menu; the total station stands at 1000, 2000
class ScreenTestC : public testing::Test {
 protected:
  enum { MENU_Stake = 1, MENU_Check, MENU_Slope = 12, MENU_Line };

  void TearDown() override {
    for (const auto& entry : QTN::AssertLogC::Entries()) ADD_FAILURE() << entry.expression << " in " << entry.unit;
    QTN::AssertLogC::Clear();
  }
  void Fill(const std::string& text) {
    std::istringstream design("job road\n" + text);
    ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("Design", ABL::AppSystemInfoC::JM_RoadJob);
    ASSERT_TRUE(RCL::FillDesign(*job, design));
  }
  void Open(int entry) {
    site.s.Start(10040);
    site.s.Menu(entry);
    site.s.F(1);
  }
  void Do(std::initializer_list<const char*> words) {
    for (const char* word : words) site.s.Do(word);
  }
  ODM::DbGenericResultAccessorC GetRecord(const wchar_t* pointId, const char* name = "CWLayerPoints") {
    const auto point = site.job->FindTechnicalPoint(pointId, SDI::PositionC::CCF_Measured);
    ODM::DbPointResultIteratorC results;
    point->GetPointResults().Select(results);
    return ODM::DbGenericResultAccessorC(results.First() ? results.GetCurrent()->GetGenericResult(name) : nullptr);
  }

  SIM::SiteC site{"Road", {"prism P1 1002 2050 51.1", "aim P1"}};
};

constexpr const char* ROAD =
    "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nprofile 0 51 200 51\nparallel L of CL -4 -0.1\n"
    "parallel R of CL 4 -0.1\nlayer Formation centreline CL lines L CL R\n";
}
