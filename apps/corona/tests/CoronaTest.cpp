#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "job/CoordSystem.h"
#include "job/Filters.h"
#include "job/Transaction.h"
#include "measure/Sim.h"

namespace {
struct ArrayC {
  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("array");
  ArrayC() {
    for (const char* word : {"noise off", "crs grid", "system gnss", "rover 1000 2000 50 pole=2.000"}) sim(word);
  }
  void Do(std::initializer_list<const char*> lines) {
    for (const char* line : lines) s.Do(line);
  }
  void Occupy(const char* rover) {  // and store
    sim(rover);
    s.Advance(2);
    s.F(1);
    s.Advance(3);
    s.F(1);
    s.F(1);
  }
  unsigned Count(const wchar_t* id) const {
    ODM::DbTechPointIdFilterC named(id, 0);
    const ODM::DbTechnicalPointFilterListC filters{&named};
    ODM::DbTechnicalPointIteratorC points;
    ODM::DbTechnicalPointExtentC(*job).Select(points, &filters);
    return points.Count();
  }
};

TEST(Corona, FourPointsGiveTheArray) {
  ArrayC site;
  site.s.Start(15033);
  site.s.F(1);
  site.s.Advance(2);
  site.Do({"see 234 \"0.019 m\""});
  site.Occupy("rover 1000 2000 50");
  site.Occupy("rover 1000 2100 51");
  site.Do({"expect title \"Measure microphone 3\""});
  site.s.Back();  // MIC2 once more
  site.Occupy("rover 1000 2100 51");
  site.s.Answer(65, 1);                    // one more measurement of that id
  site.Occupy("rover 1086.6025 2050 49");  // 60 degrees
  site.Occupy("rover 970 2000 50");
  site.Do({"expect title \"Results\"", "see 2 \"1000.000 m\"", "see 3 \"2000.000 m\"", "see 4 \"50.000 m\"", "tab 1",
           "see 10 \"66.6667 gon\"", "see 2 \"0.0000 gon\"", "see 3 \"100.005 m\"", "see 4 \"1.000 m\"",
           "see 6 \"66.6667 gon\"", "see 8 \"-1.000 m\"", "tab 2", "see 2 \"300.0000 gon\"", "see 3 \"30.000 m\""});
  site.s.F(1);
  site.s.Answer(4);
  site.s.Back();
  site.s.Finish();
  for (const wchar_t* id : {L"MIC1", L"MIC3", L"MET"}) EXPECT_EQ(site.Count(id), 1u) << id;
}

TEST(Corona, WhatIsRefusedStaysOutOfTheJob) {
  ArrayC site;
  site.s.Start(15033);
  site.s.ShF(1);
  site.Do({"type 1 \"0.001\""});
  site.s.F(1);
  site.s.F(1);
  site.Occupy("rover 1000 2000 50");
  site.s.Answer(8005, 2);
  EXPECT_EQ(site.Count(L"MIC1"), 0u);
  site.s.Back();  // from the first point: to the job
  site.s.ShF(1);
  for (int i = 0; i < 3; ++i) site.s.Key('#');
  site.s.F(5);  // 30 mm again
  site.s.F(1);
  site.s.F(1);
  site.Occupy("rover 1000 2000 50");
  site.Occupy("rover 1000 2100 50");
  site.Occupy("rover 1100 2000 50");  // a right angle is too wide
  site.s.Answer(8008, 8);
  site.Do({"expect title \"Measure microphone 2\""});
  EXPECT_EQ(site.Count(L"MIC3"), 0u);
  EXPECT_EQ(site.Count(L"MIC1"), 1u);
  site.s.Back();
  site.s.Back();
  site.s.Back();
  site.s.Finish();
}

TEST(Corona, WithoutACoordinateSystemNotEvenTheFirstPointIsTaken) {
  ArrayC site;
  CVT::SetActiveDefinition(nullptr);
  site.s.Start(15033);
  site.s.F(1);
  site.Occupy("rover 1000 2000 50");
  site.s.Answer(5511, 2);
  EXPECT_EQ(site.Count(L"MIC1"), 0u);
  site.s.Back();
  site.s.Back();
  site.s.Finish();
}

TEST(Corona, JobTakesTheCoordinateSystem) {
  ArrayC site;
  ODM::DbDatabaseC& store = *ABL::AppSystemInfoC::Instance()->GetCoordSystemStore();
  {
    ODM::DbTransactionC transaction(&store);
    transaction.Begin();
    CVT::CoordSystemDefC system{L"UTM 32", CVT::CoordSystemDefC::CST_Classic, CVT::EllipsoidC{L"WGS 84"}};
    system.projection = CVT::ProjectionC{L"UTM 32", 1, {500000, 0, 0.157, 0, 0, 0.9996}};
    store.Create<ODM::DbTransformationSetC>()->SetDefinition(system);
    transaction.Commit();
  }
  const int before = site.job->GetJob()->GetKind();
  site.s.Start(15033);
  site.Do({"choose 2 \"UTM 32\""});
  site.s.F(1);
  EXPECT_EQ(ABL::AppSystemInfoC::Instance()->GetCoordSystemName(), StringC(L"UTM 32"));
  site.s.Back();
  site.s.Back();
  EXPECT_EQ(site.job->GetJob()->GetKind(), before);  // else the lists of jobs lose it
  site.s.Start(15033);
  site.Do({"see 2 \"UTM 32\""});
  site.s.Back();
  {  // somebody deletes it: the next job keeps its own
    ODM::DbTransactionC transaction(&store);
    transaction.Begin();
    for (auto system : ODM::DbTransformationSetExtentC(store).Select()) system.Delete();
    transaction.Commit();
  }
  ABL::AblTestC::NewJob("other");
  site.s.Start(15033);
  site.s.F(1);
  site.s.Answer(8006, 2);
  site.s.F(1);
  site.Do({"expect title \"Measure microphone 1\""});
  site.s.Back();
  site.s.Back();
  site.s.Finish();
}
}
