#include "Site.h"
#include "app/AblTest.h"
#include "base/Log.h"
#include "base/TestHost.h"
#include "job/JobText.h"
#include "job/Transaction.h"
#include "resection/WZD_TechnicalPointSearcher.h"

namespace WZD {
namespace {
struct SearcherTest : testing::Test {
  BSS::TestHostC host;
  Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::OpenInMemory(L"site");
  TechnicalPointSearcher searcher;

  // What an instrument that was never set up gives for the prism.
  std::shared_ptr<Reflector> See(const wchar_t* name, PlaceS p) {
    const auto measured = SDI::PositionC::InGrid(1000 - p.east, p.north - 2000, p.height - 50);  // a quarter turn
    const auto reflector = Reflector::Create();
    reflector->SetName(name);
    SDI::TPSMeasDataC sight;
    sight.SetValidFlags(SDI::TPSMeasDataC::V_HzAngle | SDI::TPSMeasDataC::V_VAngle | SDI::TPSMeasDataC::V_SlopeDist);
    reflector->SetObservation(sight, measured);
    return reflector;
  }
};
}

TEST_F(SearcherTest, PrismsGetTheirControlPoints) {
  std::istringstream text(R"(point K1
  position class=15 north=2030 east=1040 height=52
  position class=35 north=2031 east=1041 height=52
point K2
  position class=15 crs=0,0,0
  position class=35 north=2060 east=980 height=49
point K3
  position class=15 north=1980 east=950
point 1
  position class=35 north=2030.03 east=1040 height=52.03
point 2
  position class=35 north=2060.03 east=980 height=49.03
point 3
  position class=35 north=1980.03 east=950 height=51.03
point NOWHERE
  position class=15 crs=0,0,0
)");
  ODM::FillJob(*job, text);
  const std::vector<std::shared_ptr<Reflector>> prisms{See(L"1", {980, 2060, 49}), See(L"2", {1040, 2030, 52}),
                                                       See(L"3", {950, 1980, 51}), See(L"4", {1100, 2100, 50})};
  ASSERT_EQ(searcher.Search(prisms, job.p), TechnicalPointSearcher::SR_Found);
  std::map<std::string, std::string> found;
  for (const auto& target : searcher.GetTargets()) {
    found[target->GetName().ToUtf8()] = target->GetTechPointSource()->GetPointId().ToUtf8();
    EXPECT_EQ(target->GetUsage(), target->GetName() == L"3" ? U_Position : U_Both);
    EXPECT_EQ(target->GetControlPoint(), target->GetTechPointSource()->GetPosition());
  }
  EXPECT_EQ(found, (std::map<std::string, std::string>{{"1", "K2"}, {"2", "K1"}, {"3", "K3"}}));
  EXPECT_TRUE(std::ranges::any_of(LOG::Tail("BRANN_Lib"), [](const std::string& line) {
    return line.find("2 , 0.0000 , 1 <-> K2") != std::string::npos;
  }));
  EXPECT_EQ(ODM::DbTransactionC::Current(), nullptr);

  EXPECT_EQ(searcher.Search({prisms[0], prisms[3]}, job.p), TechnicalPointSearcher::SR_None);
  EXPECT_TRUE(searcher.GetTargets().empty());
  struct CancelledS : GUIEx::ProgressI {
    void UpdateProgress(float) override {}
    bool IsAborted() override { return true; }
  } cancelled;
  EXPECT_EQ(searcher.Search(prisms, job.p, &cancelled), TechnicalPointSearcher::SR_Cancelled);
  job->Close();
  EXPECT_EQ(searcher.Search(prisms, job.p), TechnicalPointSearcher::SR_DbError);
  EXPECT_TRUE(searcher.GetError());
}
}
