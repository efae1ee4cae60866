#include "JobTest.h"

namespace ODM {
TEST_F(JobTest, WritingNeedsAGuardForWriting) {
  EXPECT_EQ(ErrorOf([&] { job->Create<DbAbstractPointC>(); }), DbErrorC::EC_NoTransaction);
  DbTransactionC reader(job.Get());
  reader.Begin(false);
  EXPECT_EQ(ErrorOf([&] { job->GetJob()->SetComment(L"x"); }), DbErrorC::EC_ReadOnly);
  EXPECT_TRUE(job->StoreMeasuredPoint(Measured(L"1")).point.IsInDB());  // brings its own
  reader.End();
  EXPECT_FALSE(job->FindPoint(L"1").IsNull());
  EXPECT_EQ(DbTransactionC::Current(), nullptr);
}

TEST_F(JobTest, InnerGuardsBelongToTheOuterOne) {
  DbTechnicalPointRefC kept, dropped, lost;
  {
    DbTransactionC outer;
    outer.Begin();
    kept = job->StoreMeasuredPoint(Measured(L"kept")).point;
    kept->SetStatus(8);
    {
      DbTransactionC inner;
      inner.Begin();
      dropped = job->StoreMeasuredPoint(Measured(L"dropped")).point;
      kept->SetStatus(4, 8);
    }
    EXPECT_FALSE(dropped.IsInDB());
    EXPECT_EQ(kept->GetStatus(), 8u);
    outer.Save();
    lost = job->StoreMeasuredPoint(Measured(L"lost")).point;
    EXPECT_TRUE(lost.IsInDB());
  }
  EXPECT_TRUE(kept.IsInDB());
  EXPECT_FALSE(lost.IsInDB());
  EXPECT_EQ(DbTechnicalPointExtentC(*job).Count(), 1u);
  EXPECT_NE(job->StoreMeasuredPoint(Measured(L"new")).point.GetUniqueId(), lost.GetUniqueId());
}

TEST_F(JobTest, LowSecurityKeepsWhatWasSaved) {
  job->SetProperty("SecurityLevel", "LOW");
  {
    DbTransactionC guard;
    guard.Begin();
    job->StoreMeasuredPoint(Measured(L"1"));
    guard.Save();
    job->StoreMeasuredPoint(Measured(L"2"));
  }
  EXPECT_FALSE(job->FindPoint(L"1").IsNull());
  EXPECT_TRUE(job->FindPoint(L"2").IsNull());
}

TEST_F(JobTest, AWalkSurvivesRenewalAndDeletion) {
  DbTransactionC guard;
  guard.Begin();
  for (int i = 0; i < 10; ++i) job->StoreMeasuredPoint(Measured(std::to_wstring(i)));
  DbTechnicalPointIteratorC it;
  DbTechnicalPointExtentC(*job).Select(it);
  int seen = 0;
  for (bool more = it.First(); more; more = !it.IsAtEnd(), ++seen) {
    it.Delete();
    guard.Commit();
    guard.Begin();
  }
  EXPECT_EQ(seen, 10);
  EXPECT_TRUE(DbAbstractPointExtentC(*job).IsEmpty());
}

TEST_F(JobTest, WhoListensHearsWhatWasCommitted) {
  std::vector<std::pair<int, int>> heard;
  OBS::ObserverC observer([&](int event, int value) { heard.emplace_back(event, value); });
  observer.Attach(job->GetSubject());
  DbTransactionC guard;
  guard.Begin();
  const StoredPointS one = job->StoreMeasuredPoint(Measured(L"1")), two = job->StoreMeasuredPoint(Measured(L"2"));
  DbTechnicalPointRefC(two.point).Delete();
  EXPECT_TRUE(heard.empty());
  guard.Commit();
  const int id = int(one.point.GetUniqueId());
  EXPECT_EQ(heard, (std::vector<std::pair<int, int>>{{2, id}, {1, 0}}));
  heard.clear();
  {
    const DbAccessBracketC bracket(*job);
    guard.Begin();
    DbTechnicalPointRefC(one.point).Delete();
    guard.Commit();
    EXPECT_TRUE(heard.empty());
  }
  EXPECT_EQ(heard, (std::vector<std::pair<int, int>>{{3, id}, {1, 0}}));
  heard.clear();
  const int third = int(job->StoreMeasuredPoint(Measured(L"3")).point.GetUniqueId());
  EXPECT_EQ(heard, (std::vector<std::pair<int, int>>{{2, third}, {1, 1}}));
}

TEST_F(JobTest, TwoJobsUnderOneGuard) {
  const Ptr<DbDatabaseC> other = DbDatabaseC::OpenInMemory(L"Other");
  DbTransactionC guard;
  guard.Begin();
  job->StoreMeasuredPoint(Measured(L"1"));
  other->StoreMeasuredPoint(Measured(L"1"));
  guard.Abort();
  EXPECT_TRUE(job->FindPoint(L"1").IsNull());
  EXPECT_TRUE(other->FindPoint(L"1").IsNull());
}
}
