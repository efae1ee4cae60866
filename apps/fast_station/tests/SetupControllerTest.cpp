#include <gtest/gtest.h>

#include <fstream>

#include "KNM_Model.h"
#include "app/AblTest.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Clock.h"
#include "brannlib/survey/instrument/TBLEx_Station.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "measure/Setup.h"
#include "measure/Sim.h"

namespace {
// Another app opens the setup by its number and hands its values over.
TEST(FastStation, ServesOtherApps) {
  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("quick");
  ABL::WriteToJob(job, [job] {
    const auto former = job->Add(ODM::DbApplicationC(L"Setup", ODM::DbApplicationC::AK_TPS, 10071));
    former->SetTime(BSS::ClockC::Instance().Now() + 1);  // then the clock was set back
    return true;
  });
  for (const char* word : {"noise off", "speed 0", "station 1000 2000 50 h=1.600", "prism P1 1010 2010 51.6", "aim P1"})
    sim(word);
  auto setup = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_QUICK_SETUP);
  ASSERT_TRUE(setup);
  auto* values = dynamic_cast<ABL::DataExchangeC*>(setup->GetModel());
  ASSERT_TRUE(values);
  values->Set("dDefInstHgt", 1.75);
  values->Set("eRunningMode", 1);
  values->Set("strPointCodeName", L"Kind of station");
  auto& config = dynamic_cast<KNM::FastSetupModelC&>(*setup->GetModel()).GetConfigModel();
  config.SetWriteLog(1);
  config.SetLogFile(L"setup.log");
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  ASSERT_TRUE(app->SetController(std::move(setup)));
  s.Start(std::move(app), 20000);
  EXPECT_NE(s.Dump().find("Kind of station"), std::string::npos);
  s.Do("type 1 \"S1\"");
  s.Do("type 3 \"B1\"");
  TPI::InstrumentSetupC before, after;
  before.Get();
  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 8);
  s.F(1);
  s.Answer(7777, 2);  // nothing of it stays: neither the point nor its number, nor the instrument's orientation
  EXPECT_FALSE(job->FindTechnicalPoint(L"S1", 255).IsValid());
  EXPECT_TRUE(after.Get() && after.GetStationId() == before.GetStationId());
  s.F(1);
  s.Finish();
  const auto station = job->FindTechnicalPoint(L"S1", 255);
  ASSERT_TRUE(station.IsValid());
  EXPECT_EQ(station->GetPosition().GetOrd1(), 1000);
  ODM::DbTPSInstrumentSetupIteratorC setups;
  ODM::DbTPSInstrumentSetupExtentC(*job).Select(setups);
  ASSERT_TRUE(setups.Last());
  EXPECT_FLOAT_EQ(setups.GetCurrent()->GetSetupData().GetInstrumentHeight(), 1.75f);
  EXPECT_TRUE(setups.GetCurrent()->GetStationPoint() == station);
  std::ostringstream log;
  log << std::ifstream(s.Host().Root() / "Local/Data/setup.log").rdbuf();
  for (const char* line :
       {"Station id: S1\n", "Northing: 1000.000 m\n", "Instrument height: 1.750 m\n", "Backsight id: B1\n"})
    EXPECT_NE(log.str().find(line), std::string::npos) << log.str();

  ASSERT_TRUE(after.Get());
  EXPECT_EQ(KNM::FastSetupModelC().m_strOrientationId, L"B1");
  after.SetBacksightId(TBLEx::BACKSIGHT_Tabuloplan);
  ASSERT_TRUE(after.Activate());
  EXPECT_EQ(KNM::FastSetupModelC().m_strOrientationId, L"") << "nothing was sighted";
}
}
