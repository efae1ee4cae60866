#include <gtest/gtest.h>

#include "LYT_Texts.h"
#include "app/AblTest.h"
#include "app/Deletion.h"
#include "app/Helpers.h"
#include "base/Archive.h"
#include "gui/Script.h"
#include "job/Transaction.h"
#include "measure/Sim.h"
#include "model/LYT_Model.h"

namespace LYT {
namespace {
ODM::DbTechnicalPointRefC AddPoint(ODM::DbDatabaseC* job, const StringC& id, double east, double north,
                                   const ODM::DbApplicationRefC& application = {}) {
  ODM::MeasuredPointS point;
  point.pointId = id;
  point.application = application;
  point.position = SDI::PositionC::InGrid(north, east, 50);
  point.position.SetCoordinateClass(SDI::PositionC::CC_Control);
  ODM::DbTransactionC writing(job);
  writing.Begin();
  const auto stored = job->StoreMeasuredPoint(point).point;
  writing.Commit();
  return stored;
}
void SetStatus(const ODM::DbTechnicalPointRefC& point, unsigned status) {
  ODM::DbTransactionC writing(point->GetDatabase());
  writing.Begin();
  point->SetStatus(status, 0);
  writing.Commit();
}
std::string GetIds(ODM::DbDatabaseC* job, const TrackC& track) {
  std::string ids = track.number.ToUtf8() + ":";
  for (const TrackPointS& point : track.points)
    ids += " " + job->Get<ODM::DbTechnicalPointC>(point.id)->GetPointId().ToUtf8();
  return ids;
}
}

TEST(Tracks, HaveTheNeighboursThatCanBeStaked) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("tracks");
  for (const wchar_t* id : {L"C3001", L"B2010", L"B29", L"A1001", L"A2001", L"B", L"D4001", L"C3002"})
    AddPoint(job, id, 0, 0);
  SetStatus(AddPoint(job, L"B1001", 0, 0), ODM::DbTechnicalPointC::TS_Deleted);
  TracksC tracks;
  ASSERT_EQ(tracks.Load(*job, L"B2", PO_Rising, false), TracksC::TR_Ok);
  EXPECT_EQ(GetIds(job, tracks.GetPrevious()), "A2: A2001");
  EXPECT_EQ(GetIds(job, tracks.GetCurrent()), "B2: B29 B2010");
  EXPECT_EQ(GetIds(job, tracks.GetNext()), "C3: C3001 C3002");
  EXPECT_EQ(tracks.Load(*job, L"b2", PO_Rising, false), TracksC::TR_NoPoints);
  EXPECT_EQ(GetIds(job, tracks.GetCurrent()), "B2: B29 B2010");
  ASSERT_EQ(tracks.Load(*job, L"D4", PO_Falling, false), TracksC::TR_Ok);
  EXPECT_EQ(GetIds(job, tracks.GetPrevious()), ":");
  EXPECT_EQ(GetIds(job, tracks.GetNext()), "C3: C3002 C3001");
  for (const wchar_t* id : {L"1-1", L"9-1", L"9-12", L"10-1", L"101"}) AddPoint(job, id, 0, 0);
  ASSERT_EQ(tracks.Load(*job, L"9-", PO_Rising, false), TracksC::TR_Ok);
  EXPECT_EQ(GetIds(job, tracks.GetPrevious()), "1-: 1-1");
  EXPECT_EQ(GetIds(job, tracks.GetNext()), "10-: 10-1");
}

TEST(Tracks, LeaveOutWhatAStakeoutHasStored) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("tracks");
  ODM::DbTransactionC writing(job);
  writing.Begin();
  using RunT = ODM::DbApplicationC;
  const auto stakeout = job->Add(RunT(L"Stakeout", RunT::AK_GPS, RunT::AT_Stakeout)),
             other = job->Add(RunT(L"SwiftMark", RunT::AK_GPS, RunT::AT_SwiftMark));
  writing.Commit();
  AddPoint(job, L"L1s", 0, 0, stakeout);
  TracksC tracks;
  EXPECT_EQ(tracks.Load(*job, L"L", PO_Rising, false), TracksC::TR_NoPoints) << "the plan may be in another job";
  ASSERT_EQ(tracks.Load(*job, L"L", PO_Rising, true), TracksC::TR_Ok);
  EXPECT_EQ(GetIds(job, tracks.GetCurrent()), "L: L1s");
  AddPoint(job, L"L1", 0, 0);
  AddPoint(job, L"L1t", 0, 0, other);
  AddPoint(job, L"M1", 0, 0, stakeout);
  AddPoint(job, L"N1", 0, 0);
  ASSERT_EQ(tracks.Load(*job, L"L", PO_Rising, false), TracksC::TR_Ok);
  EXPECT_EQ(GetIds(job, tracks.GetCurrent()), "L: L1");
  EXPECT_EQ(GetIds(job, tracks.GetNext()), "N: N1");
  EXPECT_FALSE(tracks.FollowPoints(*job, PO_Rising));
  for (const wchar_t* id : {L"L2", L"L3"}) AddPoint(job, id, 0, 0);
  EXPECT_TRUE(tracks.FollowPoints(*job, PO_Rising)) << "typed while the track is staked";
  EXPECT_EQ(GetIds(job, tracks.GetCurrent()), "L: L1 L2 L3");
  const auto find = [&](const wchar_t* id) { return job->FindTechnicalPoint(id, SDI::PositionC::CCF_All); };
  ABL::DeletePoint(find(L"L2"), ABL::DeletionT::Yes);
  ABL::WriteToJob(job, [&] { return find(L"L3")->GetAbstractPoint()->SetPointId(L"L2"), true; });
  tracks.FollowPoints(*job, PO_Rising);
  EXPECT_EQ(GetIds(job, tracks.GetCurrent()), "L: L1 L2") << "the next one has its id";
  ABL::WriteToJob(job, [&] { return find(L"L1")->GetAbstractPoint()->SetPointId(L"L3"), true; });
  EXPECT_TRUE(tracks.FollowPoints(*job, PO_Rising));
  EXPECT_EQ(GetIds(job, tracks.GetCurrent()), "L: L2 L3") << "it has another turn";
}

TEST(Tracks, OfferTheNearestPointThatIsNotStaked) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("tracks");
  const auto a = AddPoint(job, L"L1", 0, 0), b = AddPoint(job, L"L2", 10, 0), c = AddPoint(job, L"L3", 30, 0);
  TracksC tracks;
  ASSERT_EQ(tracks.Load(*job, L"L", PO_Rising, false), TracksC::TR_Ok);
  EXPECT_EQ(tracks.FindClosest(*job, GMP::VertexC(9, 1), true)->id, b.GetUniqueId());
  SetStatus(b, ODM::DbTechnicalPointC::TS_Staked);
  EXPECT_EQ(tracks.FindClosest(*job, GMP::VertexC(9, 1), true)->id, a.GetUniqueId());
  EXPECT_EQ(tracks.FindClosest(*job, GMP::VertexC(9, 1), true, {a.GetUniqueId()})->id, c.GetUniqueId());
  EXPECT_EQ(tracks.FindClosest(*job, GMP::VertexC(9, 1), false)->id, b.GetUniqueId());
}

TEST(Model, ComputesOffsetsFromTheTrack) {
  GUI::ScriptC script;
  ABL::AblTestC::NewJob("offsets");
  const Ptr<ShotLayoutModelC> model(new ShotLayoutModelC(new ConfigModelC));
  model->SetStakePos(SDI::PositionC::InGrid(200, 100, 10));
  model->m_dTrackAzimuth = std::atan2(3, 4);                               // 3 to the east on 4 to the north
  const auto here = SDI::PositionC::InGrid(200 + 8 - 3, 100 + 6 + 4, 10);  // 10 along, 5 to the right
  model->CalcOffsetResults(&here);
  EXPECT_NEAR(model->m_along.Value, 10, 1e-9);
  EXPECT_NEAR(model->m_across.Value, 5, 1e-9);
  EXPECT_NEAR(model->m_offset.Value, std::sqrt(125), 1e-9);
  model->CalcOffsetResults(nullptr);
  EXPECT_FALSE(model->m_along.Valid);
}

TEST(Config, KeepsTheStateOfARun) {
  GUI::ScriptC script;
  const Ptr<ConfigModelC> first(new ConfigModelC), next(new ConfigModelC);
  next->Load();
  EXPECT_EQ(next->GetPosCheck(), STO::No);
  EXPECT_EQ(next->GetStorePtIDMethod(), STO::SPM_DesignId);
  EXPECT_FALSE(next->LoadState());
  EXPECT_EQ(next->m_strOffsetAnnotation, StringC(L"OFFSET"));
  first->m_strTrackNumber = L"L12";
  first->m_usLineWidthReminderPoints = 7;
  first->m_dAzimuthCorrection = 0.25;
  ASSERT_TRUE(first->StoreState());
  ASSERT_TRUE(next->LoadState());
  EXPECT_EQ(next->m_strTrackNumber, StringC(L"L12"));
  EXPECT_EQ(next->m_usLineWidthReminderPoints, 7);
  EXPECT_EQ(next->m_dAzimuthCorrection, 0.25);
}

// Along the track of L1 and L2, 10 m apart, in a job that averages its points.
class RunTest : public testing::Test {
 protected:
  void SetUp() override {
    m_job = ABL::AblTestC::NewJob("notes");
    ABL::AblTestC::SetJobSpaceUsed(false);
    Play({"job system \"UTM 33\" 2 0 33", "sim noise off", "sim speed 0", "sim crs job", "sim gnss fixed",
          "sim system gnss"});
    AddPoint(m_job, L"L1", 290000, 4640000);
    AddPoint(m_job, L"L2", 290010, 4640000);
    AddPoint(m_job, L"M1", 290000, 4640050);
    AddPoint(m_job, L"N1", 290000, 4640500);
    ODM::DbTransactionC writing(m_job);
    writing.Begin();
    m_job->GetJob()->GetMeasSettings()->SetAveragingMode(1);
    writing.Commit();
    const Ptr<ConfigModelC> config(new ConfigModelC);
    config->SetPosCheck(STO::Yes);
    config->SetDelta2DCheck(STO::Yes);
    config->m_bTrackNumberActive = config->m_bLineWidthReminder = true;
    config->m_strTrackNumber = L"L";
    ASSERT_TRUE(config->Store() && config->StoreState());
    m_script.Start(LYT_APP_ID);
    Play({"f1", "answer 8000 4", "f1", "expect title \"Stake out the track\""});
  }
  void Play(std::initializer_list<const char*> lines) {
    for (const char* line : lines) m_script.Do(line);
  }
  void Measure(const char* rover) { Play({rover, "advance 2", "f1", "advance 2", "f1", "f1"}); }
  std::string GetNotes(const ODM::DbTechnicalPointRefC& point) {
    const ODM::DbTechnicalPointGenResultAccessorC notes(point);
    std::string all;
    for (int i = 0; i < 4; ++i) {
      StringC note;
      notes.GetPointAnnotation(i, note);
      all += note.ToUtf8() + "|";
    }
    return all;
  }
  ODM::DbTechnicalPointRefC FindNewest() { return m_job->FindTechnicalPoint(L"L1", SDI::PositionC::CCF_Measured); }

  GUI::ScriptC m_script;
  SIM::ScriptSimC m_sim{m_script};
  ODM::DbDatabaseC* m_job = nullptr;
};

// What the user says of a point stands in that one, though the next one is chosen by then.
TEST_F(RunTest, NotesStandInThePointThatWasStored) {
  Measure("sim rover 290003 4640000 50 pole=2.000");
  Play({"expect title \"Why was the point moved?\"", "type \"Note\" \"HEDGE\"", "f1", "expect title \"Line width\"",
        "type \"Line width\" \"1.5\"", "f1", "see \"Point to stake\" \"L2\""});
  const ODM::DbTechnicalPointRefC first = FindNewest();
  EXPECT_EQ(GetNotes(first), "HEDGE|||1.500 m|");

  Play({"stake select L1"});
  Measure("sim rover 290001 4640000 50 pole=2.000");
  Play({"answer 65 1", "expect title \"L1\"", "f1", "type \"Note\" \"WALL\"", "f1", "see \"Point to stake\" \"L2\""});
  EXPECT_EQ(GetNotes(FindNewest()), "WALL|||1.500 m|");
  EXPECT_EQ(GetNotes(first), "HEDGE|||1.500 m|");
  EXPECT_EQ(GetNotes(m_job->FindTechnicalPoint(L"L1", SDI::PositionC::CCF_Averaged)), "||||");

  // A refused width counts for nothing.
  Play({"file codes.txt code OldFenceOfGreyPlanks", "fill codes.txt", "stake select L1"});
  Measure("sim rover 290002 4640000 50 pole=2.000");
  Play({"answer 65 1", "f1", "f1", "type \"Line width\" \"9\"", "tick \"Add a code\"",
        "choose \"Code\" \"OldFenceOfGreyPlanks\"", "f1", "answer 0 2", "back"});
  EXPECT_EQ(GetNotes(FindNewest()), "WALL|||1.500 m|");

  // The day ends on the page for the note.
  Play({"stake select L2"});
  Measure("sim rover 290013 4640000 50 pole=2.000");
  Play({"expect title \"Why was the point moved?\"", "quit"});
  EXPECT_EQ(GetNotes(m_job->FindTechnicalPoint(L"L2", SDI::PositionC::CCF_Measured)), "|||1.500 m|");
  m_script.Finish();
}

TEST_F(RunTest, AnotherTrackIsShownWithTheOneBehindIt) {
  Play({"tab 2", "map tap M1", "answer 8017 4", "map tap N1", "answer 8017 8", "quit"});
  m_script.Finish();
}
}
