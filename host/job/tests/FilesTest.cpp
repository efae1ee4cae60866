#include <signal.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <random>

#include "Core.h"
#include "JobTest.h"
#include "job/CoordSystem.h"
#include "job/JobText.h"

namespace fs = std::filesystem;

namespace ODM {
TEST_F(JobTest, JobsOfAFolder) {
  const DbDatabaseInfoC zebra = MakeJob(L"Zebra"), acre = MakeJob(L"Acre/7");
  EXPECT_TRUE(acre.GetDatabaseName().starts_with("Acre_7_20240102_0800"));
  EXPECT_EQ(acre.GetDatabaseName().size(), 6u + 17u);
  DbConnectionC connection(StringC::FromPath(folder));
  DbDatabaseInfoC info;
  ASSERT_TRUE(connection.First(info));
  EXPECT_EQ(info.GetJobName(), StringC(L"Acre/7"));
  const Ptr<DbDatabaseC> open = DbDatabaseC::Open(info);
  EXPECT_EQ(open, DbDatabaseC::Open(acre, AS_Read_Only));
  EXPECT_EQ(open->GetPath() + open->GetJob()->GetSubFolder(), StringC::FromPath(info.GetPath().parent_path() / ""));
  EXPECT_EQ(ErrorOf([&] { connection.Delete(info); }), DbErrorC::EC_Locked);
  ASSERT_TRUE(connection.First(info));  // an open job is listed too
  ASSERT_TRUE(connection.Next(info));
  EXPECT_EQ(info, zebra);
  EXPECT_FALSE(connection.Next(info));
  fs::create_directory_symlink(folder, folder / "link");
  DbConnectionC linked(StringC::FromPath(folder / "link"));
  ASSERT_TRUE(linked.First(info) && linked.Next(info));
  EXPECT_EQ(info, zebra);
  open->Close();
  connection.Delete(acre);
  EXPECT_FALSE(fs::exists(acre.GetPath().parent_path()));
  EXPECT_EQ(ErrorOf([&] { connection.Create(zebra); }), DbErrorC::EC_Constraint);
  DbDatabaseInfoC outside;
  outside.SetDatabaseName("..");
  EXPECT_EQ(ErrorOf([&] { connection.Delete(outside); }), DbErrorC::EC_NotFound);
}

TEST_F(JobTest, ReferencesOutliveTheirJob) {
  const DbDatabaseInfoC info = MakeJob(L"A");
  Ptr<DbDatabaseC> file = DbDatabaseC::Open(info);
  const DbTechnicalPointRefC point = file->StoreMeasuredPoint(Measured(L"1")).point;
  DbTechnicalPointC* record = &*point;
  file->Close();
  EXPECT_FALSE(point.IsNull());
  EXPECT_FALSE(point.IsInDB());
  EXPECT_EQ(ErrorOf([&] { point->GetTime(); }), DbErrorC::EC_Closed);
  EXPECT_EQ(ErrorOf([&] { record->SetTime(1); }), DbErrorC::EC_Closed);
  // nothing is left beside the file, and a copy under another name is a job of its own
  EXPECT_EQ(std::distance(fs::directory_iterator(info.GetPath().parent_path()), fs::directory_iterator()), 1);
  fs::create_directory(folder / "copy");
  fs::copy_file(info.GetPath(), folder / "copy" / "copy.vjb");
  DbDatabaseInfoC copied;
  copied.SetPath(folder / "copy" / "copy.vjb");
  EXPECT_FALSE(DbDatabaseC::Open(copied)->FindPoint(L"1").IsNull());
}

TEST_F(JobTest, FilesThatAreNoGoodJobs) {
  const DbDatabaseInfoC good = MakeJob(L"Good");
  const Ptr<DbDatabaseC> other = DbDatabaseC::Open(good);
  const auto make = [&](const char* name, const std::function<void(const fs::path&)>& spoil) {
    DbDatabaseInfoC info;
    info.SetJobName(L"Bad");
    info.SetDatabaseName(name);
    info = DbConnectionC(StringC::FromPath(folder)).Create(info);
    spoil(info.GetPath());
    return info;
  };
  const auto run = [](const char* sql) {
    return [sql](const fs::path& file) {
      sqlite3* handle = nullptr;
      ASSERT_EQ(sqlite3_open(file.c_str(), &handle), SQLITE_OK);
      ASSERT_EQ(sqlite3_exec(handle, sql, nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(handle);
      sqlite3_close(handle);
    };
  };
  const auto write = [](const std::string& text, std::streamoff at) {
    return [=](const fs::path& file) {
      std::fstream out(file, std::ios::in | std::ios::out | std::ios::binary);
      out.seekp(at);
      out << text;
    };
  };
  const std::pair<DbDatabaseInfoC, int> cases[] = {
      {make("text", write("This is a letter, not a job.", 0)), DbErrorC::EC_Corrupt},
      {make("empty", [](const fs::path& file) { fs::resize_file(file, 0); }), DbErrorC::EC_Corrupt},
      {make("torn", write(std::string(60000, 'x'), 100)), DbErrorC::EC_Corrupt},
      {make("newer", run("PRAGMA user_version=1000")), DbErrorC::EC_NewerSchema},
      {make("foreign", run("PRAGMA application_id=5")), DbErrorC::EC_Corrupt},
      {make("rules", run("CREATE TRIGGER endless AFTER INSERT ON object BEGIN INSERT INTO property WITH RECURSIVE "
                         "c(x) AS (SELECT 1 UNION ALL SELECT x+1 FROM c) SELECT x, 1 FROM c; END")),
       DbErrorC::EC_Corrupt},
      {make("gone", [](const fs::path& file) { fs::remove(file); }), DbErrorC::EC_NotFound}};
  for (const auto& [info, code] : cases) {
    try {
      DbDatabaseC::Open(info);
      ADD_FAILURE() << info.GetDatabaseName() << " opens";
    } catch (const DbErrorC& error) {
      EXPECT_EQ(error.GetErrorCode(), code) << info.GetDatabaseName();
      EXPECT_NE(std::string(error.what()).find(info.GetDatabaseName()), std::string::npos) << error.what();
    }
  }
  EXPECT_TRUE(other->StoreMeasuredPoint(Measured(L"1")).point.IsInDB());
}

// A journal that is played back may name a further one, which is then deleted; its end tells.
TEST_F(JobTest, ListingJobsTouchesNoOtherFile) {
  const auto lists = [&] {
    DbDatabaseInfoC info;
    return DbConnectionC(StringC::FromPath(folder)).First(info);
  };
  const auto content = [](const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(in), {});
  };
  const fs::path job = MakeJob(L"Job").GetPath(), letter = folder / "letter.txt", journal = job.string() + "-journal";
  std::ofstream(letter) << "Dear customer";
  const auto number = [](uint32_t v) { return std::string{char(v >> 24), char(v >> 16), char(v >> 8), char(v)}; };
  const std::string magic = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7", name = letter.string();
  const auto pages = uint32_t(fs::file_size(job) / 4096);
  uint32_t sum = 0;
  for (const char c : name) sum += uint32_t(int(c));
  std::string text = magic + number(0) + number(7) + number(pages) + number(512) + number(4096);
  text.resize(512);
  text += number(0x40000000 / 4096 + 1) + name + number(uint32_t(name.size())) + number(sum) + magic;
  std::ofstream(journal, std::ios::binary) << text;
  EXPECT_FALSE(lists());
  EXPECT_EQ(content(letter), "Dear customer");
  fs::remove(journal);
  fs::create_symlink(letter, journal);
  EXPECT_FALSE(lists());
  EXPECT_EQ(content(letter), "Dear customer");
  fs::remove(journal);
  EXPECT_TRUE(lists());
  sqlite3* handle = nullptr;  // a table that never ends
  ASSERT_EQ(sqlite3_open(job.c_str(), &handle), SQLITE_OK);
  ASSERT_EQ(
      sqlite3_exec(handle,
                   "DROP TABLE job; CREATE VIEW job AS WITH RECURSIVE c(x) AS (SELECT 1 UNION ALL SELECT x+1 FROM c) "
                   "SELECT 'a' name, 'b' creator, 'c' description, x kind FROM c WHERE x < 0",
                   nullptr, nullptr, nullptr),
      SQLITE_OK);
  sqlite3_close(handle);
  EXPECT_FALSE(lists());
}

TEST_F(JobTest, AnOlderJobIsBroughtUp) {
  const DbDatabaseInfoC info = MakeJob(L"Old");
  DbDatabaseC::Open(info)->StoreMeasuredPoint(Measured(L"1"));
  {
    SqliteC old(info.GetPath(), SQLITE_OPEN_READWRITE);
    old.Execute(
        "ALTER TABLE tech_point DROP COLUMN solution; DROP TABLE attachment; PRAGMA user_version=0;"
        "PRAGMA writable_schema=ON; UPDATE sqlite_master SET sql=replace(sql, ' DEFERRABLE INITIALLY DEFERRED', '')");
  }
  const auto changed = [&] { return fs::last_write_time(info.GetPath()); };
  const auto before = changed();
  {
    const Ptr<DbDatabaseC> reader = DbDatabaseC::Open(info, AS_Read_Only);
    EXPECT_EQ(reader->FindTechnicalPoint(L"1", 255)->GetPosition().GetOrd2(), 100);
    EXPECT_EQ(changed(), before);
    EXPECT_EQ(ErrorOf([&] { reader->StoreMeasuredPoint(Measured(L"2")); }), DbErrorC::EC_ReadOnly);
    EXPECT_EQ(DbDatabaseC::Open(info), reader);  // asked for again, for writing
    EXPECT_TRUE(reader->StoreMeasuredPoint(Measured(L"2")).point.IsInDB());
  }
  const Ptr<DbDatabaseC> writer = DbDatabaseC::Open(info);
  EXPECT_EQ(DbTechnicalPointExtentC(*writer).Count(), 2u);
  DbTransactionC guard;
  guard.Begin();
  const auto pair = writer->Create<DbMatchedPointC>();  // before what it belongs to
  pair->SetTransformation(writer->Create<DbTransformationC>());
  EXPECT_EQ(ErrorOf([&] { guard.Commit(); }), 0);
}

TEST_F(JobTest, NoReportedPointIsLostWhenTheProgramIsKilled) {
  const DbDatabaseInfoC info = MakeJob(L"Killed");
  std::mt19937 random(7);
  std::set<std::wstring> reported;
  for (int round = 0; round < 40; ++round) {
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const pid_t child = fork();
    if (child == 0) {
      close(ends[0]);
      const Ptr<DbDatabaseC> file = DbDatabaseC::Open(info);
      for (int i = 0;; ++i) {
        MeasuredPointS m = Measured(std::to_wstring(round * 100000 + i));
        m.annotations[0] = m.pointId;
        file->StoreMeasuredPoint(m);
        if (write(ends[1], &i, sizeof i) != sizeof i) _exit(1);
      }
    }
    close(ends[1]);
    int i, status;
    if (round % 4 && read(ends[0], &i, sizeof i) == sizeof i) reported.insert(std::to_wstring(round * 100000 + i));
    usleep(random() % 30000);
    kill(child, SIGKILL);
    while (read(ends[0], &i, sizeof i) == sizeof i) reported.insert(std::to_wstring(round * 100000 + i));
    close(ends[0]);
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));

    const Ptr<DbDatabaseC> file = DbDatabaseC::Open(info);
    for (const std::wstring& id : reported) {
      const DbTechnicalPointRefC point = file->FindTechnicalPoint(id, 255);
      StringC annotation;
      ASSERT_TRUE(point.IsInDB()) << StringC(id).ToUtf8();
      ASSERT_EQ(DbTechnicalPointGenResultAccessorC(point).GetPointAnnotation(0, annotation), 0);
    }
    // nothing half written: what is there is there with its measurement
    ASSERT_EQ(DbTechnicalPointExtentC(*file).Count(), DbTPSMeasurementExtentC(*file).Count());
    ASSERT_EQ(DbTechnicalPointExtentC(*file).Count(), DbAbstractPointExtentC(*file).Count());
  }
  EXPECT_GE(reported.size(), 30u);  // three rounds of four wait for a point
}

TEST_F(JobTest, AFullDeviceLosesNothing) {
  const Ptr<DbDatabaseC> file = DbDatabaseC::Open(MakeJob(L"Full"));
  SqliteC& sqlite = CoreC::FindOpen(fs::weakly_canonical(file->GetInfo().GetPath()))->Sql();
  sqlite.Execute("PRAGMA max_page_count=" + std::to_string(sqlite.Number("PRAGMA page_count") + 8));
  unsigned stored = 0;
  int code = 0;
  while (!code && stored < 100000)
    if (!(code = ErrorOf([&] { file->StoreMeasuredPoint(Measured(std::to_wstring(stored))); }))) ++stored;
  EXPECT_EQ(code, DbErrorC::EC_DiskFull);
  EXPECT_GT(stored, 0u);
  EXPECT_EQ(DbTechnicalPointExtentC(*file).Count(), stored);
  EXPECT_EQ(DbAbstractPointExtentC(*file).Count(), stored);

  DbTransactionC guard;  // it loses all its points and must say so
  guard.Begin();
  const auto storeMany = [&] {
    for (int i = 0; i < 1000; ++i) file->StoreMeasuredPoint(Measured(L"m" + std::to_wstring(i)));
  };
  EXPECT_EQ(ErrorOf(storeMany), DbErrorC::EC_DiskFull);
  EXPECT_NE(ErrorOf([&] { guard.Commit(); }), 0);
  EXPECT_EQ(DbTechnicalPointExtentC(*file).Count(), stored);

  sqlite.Execute("PRAGMA max_page_count=1000000");
  EXPECT_TRUE(file->StoreMeasuredPoint(Measured(L"after")).point.IsInDB());
}

TEST_F(JobTest, AFailureAtAnyWriteLeavesNothingBehind) {
  const DbTechnicalPointRefC first = job->StoreMeasuredPoint(Measured(L"1")).point;
  const DbTechnicalPointRefC reserved = job->Reserve<DbTechnicalPointC>();
  int writes = 0;
  for (int code = 1; code; ++writes) {
    MeasuredPointS m = Measured(L"2");
    m.annotations[0] = L"x";
    m.reserved.point = reserved;  // tried again with the same id
    DbTransactionC guard;
    guard.Begin();
    FailNext(DbErrorC::EC_Io, writes);
    code = ErrorOf([&] {
      first->SetStatus(8);
      job->StoreMeasuredPoint(m);
      guard.Commit();
    });
    FailNext(0, 0);
    guard.HandleError(DbErrorC(code, ""));
    EXPECT_EQ(DbTechnicalPointExtentC(*job).Count(), code ? 1u : 2u) << writes;
    EXPECT_EQ(first->GetStatus(), code ? 0u : 8u) << writes;
  }
  EXPECT_GT(writes, 8);
  EXPECT_TRUE(reserved.IsInDB());
}
}
