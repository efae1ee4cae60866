#include <gtest/gtest.h>

#include "PLS_Model.h"
#include "app/AblTest.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "job/Transaction.h"
#include "measure/Sim.h"

namespace {
using namespace PLS;

TEST(Dader, EventTimeIsUtc) {
  EXPECT_EQ(FormatEventTime({1, 389122845, 2011, 123270}, 18), StringC(L"2018:07:26:12:05:04.845123270"));
  EXPECT_EQ(FormatEventTime({1, 5000, 2295, 7}, 18), StringC(L"2023:12:30:23:59:47.000000007"));  // the week before
}

struct RoverC {
  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("events");
  RoverC() {
    for (const char* word : {"noise off", "crs grid", "system gnss", "rover 1000 2000 50 pole=2.000"}) sim(word);
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    auto code = job->Create<ODM::DbCodeDescriptorC>();
    code->SetName(L"SHOT");
    auto attribute = job->Create<ODM::DbCodeAttributeDescriptorC>();
    attribute->SetName(L"Depth");
    attribute->SetCodeDescriptor(code);
    attribute->SetDefaultValue(ODM::DbVariantC(ODM::DbVariantC::VT_Real, 1.5));
    attribute->SetStatus(ODM::DbCodeAttributeDescriptorC::CAS_Mandatory);
    auto fixed = job->Create<ODM::DbCodeAttributeDescriptorC>();
    fixed->SetName(L"Crew");
    fixed->SetCodeDescriptor(code);
    fixed->SetDefaultValue(StringC(L"A"));
    fixed->SetLastValue(StringC(L"B"));  // from before it was fixed
    fixed->SetStatus(ODM::DbCodeAttributeDescriptorC::CAS_Fixed);
    transaction.Commit();
    s.Start(16023);
    s.Advance(2);
  }
  void Do(std::initializer_list<const char*> lines) {
    for (const char* line : lines) s.Do(line);
  }
  ODM::DbTechnicalPointRefC Get(const wchar_t* id) const {
    return job->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured);
  }
  StringC Note(const wchar_t* id, int index) const {
    StringC note;
    ODM::DbTechnicalPointGenResultAccessorC(Get(id)).GetPointAnnotation(index, note);
    return note;
  }
  std::string Role(const wchar_t* id) const {
    ODM::DbPointResultIteratorC results;
    Get(id)->GetPointResults().Select(results);
    ODM::DbVariantC role;
    return results.First() && results.GetCurrent()->GetGenericResult("DaderDbPointResult") &&
                   results.GetCurrent()->GetGenericResult("DaderDbPointResult")->GetField("#ptResultRole", role)
               ? role.GetASCIIString()
               : "";
  }
  StringC Code(const wchar_t* id) const {
    ODM::DbCodeInstanceIteratorC codes;
    Get(id)->GetCodeInstances().Select(codes);
    return codes.First() ? codes.GetCurrent()->GetCodeDescriptor()->GetName() : StringC();
  }
};

TEST(Dader, EachPulseIsAPointThatGetsItsOwnCode) {
  RoverC rover;
  rover.sim("event 1");
  rover.s.Advance(1);
  rover.Do({"expect title \"Event\"", "see 102 \"1\"", "see 103 \"07:00:02.000000000\"", "choose 0 \"SHOT\""});
  rover.s.F(4);
  rover.Do({"see 2 \"A\""});
  rover.s.F(1);
  rover.Do({"expect message 5047", "answer 2", "type 1 \"2.5\""});
  rover.sim("event 1");  // meanwhile
  rover.sim("event 1");
  rover.s.Advance(1);
  rover.s.F(3);
  rover.Do({"type 1 \"north bank\""});
  rover.s.F(1);
  rover.Do({"see 1 \"2.5\"", "see 101 \"1\""});
  rover.s.F(1);
  rover.Do({"see 101 \"2\"", "see 102 \"2\""});
  rover.s.F(5);
  rover.Do({"see 1 \"1.5\""});
  rover.s.F(1);
  rover.Do({"see 101 \"3\""});
  rover.s.F(2);
  rover.Do({"type 1 \"SPLASH\""});  // the job has no such code yet
  rover.s.F(1);
  rover.Do({"see 0 \"SPLASH\""});
  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 0);
  rover.s.F(1);
  rover.Do({"expect message 7777", "answer 2", "see 0 \"SPLASH\""});
  rover.s.F(1);
  rover.s.Back();
  rover.s.Finish();
  EXPECT_EQ(rover.Code(L"1"), StringC(L"SHOT"));
  EXPECT_EQ(rover.Code(L"2"), StringC(L"SHOT"));
  EXPECT_EQ(rover.Code(L"3"), StringC(L"SPLASH"));
  EXPECT_EQ(rover.Note(L"1", 0), StringC(L"north bank"));
  EXPECT_EQ(rover.Note(L"2", 0), StringC());
  EXPECT_EQ(rover.Note(L"3", 1), StringC(L"3"));
  EXPECT_EQ(rover.Role(L"3"), "Event");
}

TEST(Dader, AnOccupationGoesOn) {
  RoverC rover;
  rover.s.F(1);
  rover.s.Advance(2);
  rover.sim("rover 1000 2010 50");
  rover.sim("event 1");
  rover.s.Advance(1);
  rover.Do({"see 101 \"2\""});
  rover.s.Back();
  rover.Do({"see 230 \"1\""});
  rover.s.F(1);
  rover.s.F(1);
  rover.Do({"see 101 \"1\""});
  rover.s.F(1);
  rover.s.Back();
  rover.s.Finish();
  EXPECT_EQ(rover.Role(L"1"), "Survey");
  EXPECT_EQ(rover.Role(L"2"), "Event");
  EXPECT_TRUE(rover.Note(L"1", 1).IsEmpty());
}

TEST(Dader, AnEventWithoutAPositionIsTold) {
  RoverC rover;
  rover.sim("gnss none");
  rover.s.Advance(2);
  rover.sim("event 1");
  rover.s.Advance(1);
  rover.Do({"expect message 0", "answer 2"});
  rover.s.Back();
  rover.s.Finish();
}
}
