

#include "design/Scan.h"
#include "export/tests/Reader.h"
#include "export/tests/Site.h"
#include "job/Media.h"

namespace {
using FilesT = std::map<std::string, std::string>;

struct CloudsC : SiteC {
  const std::filesystem::path clouds = folder / "PTS";
  const std::filesystem::path scans = (job->GetPath() + job->GetJob()->GetSubFolder()).ToPath() / "Scans";

  // Points at 1.23456, 0, -0.00004 and so on along X.
  void AddScan(const wchar_t* name, const char* file, uint32_t count, uint16_t intensity = 0) {
    std::filesystem::create_directories(scans);
    SIO::SdbWriterC writer;
    ASSERT_EQ(writer.Create(scans / file), SIO::RC_OK);
    for (uint32_t i = 0; i < count; ++i) {
      const SIO::SdbPointC point{1.23456 + i, 0, -0.00004, 255, 128, 0, intensity};
      writer.Add(&point, 1);
    }
    ASSERT_EQ(writer.Close(), SIO::RC_OK);
    AddRecord(name, file, count);
  }
  void AddRecord(const wchar_t* name, const char* file, uint32_t count) {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    const auto scan = job->Create<ODM::DbScanC>();
    scan->SetName(name);
    scan->SetPointCount(count);
    scan->SetScanDataFileName(StringC(file));
    transaction.Commit();
  }
};

// The number in front, the lines that follow it, and the first of them, as a reader of such files takes them.
std::string ReadPts(const std::filesystem::path& path) {
  return RunProgram(
      "python3 -c 'import csv, sys\n"
      "rows = list(csv.reader(open(sys.argv[1]), delimiter=\" \", quoting=csv.QUOTE_NONNUMERIC))\n"
      "print(int(rows[0][0]), len(rows) - 1, *rows[1])' '" +
      path.string() + "'");
}

TEST(CloudDump, WritesAFileForEachScan) {
  CloudsC site;
  site.AddScan(L"Hall", "1.sdb", 3);
  site.AddScan(L"hall", "2.sdb", 2, 65535);
  site.AddScan(L"../Roof", "3.sdb", 1, 32768);
  site.AddRecord(L"Lost", "4.sdb", 100);
  site.AddRecord(L"Not measured", "", 0);
  site.s.Start(14063);
  site.s.Do("see \"Scans\" \"5\"");
  site.s.F(1);
  site.s.ExpectMessage(8001);
  EXPECT_NE(site.s.Dump().find("whole: Lost\\nExport finished.\\nPoint clouds: 3"), std::string::npos) << site.s.Dump();
  EXPECT_EQ(ReadPts(site.clouds / "Hall.pts"), "3 3 1.2346 0.0 -0.0 -2048.0 255.0 128.0 0.0\n");
  EXPECT_EQ(ReadPts(site.clouds / "hall(2).pts"), "2 2 1.2346 0.0 -0.0 2047.0 255.0 128.0 0.0\n");
  EXPECT_EQ(ReadPts(site.clouds / ".._Roof.pts"), "1 1 1.2346 0.0 -0.0 0.0 255.0 128.0 0.0\n");
  EXPECT_EQ(site.GetFiles().size(), 4u);
  site.s.Answer(8001, 8);
  site.s.Finish();
}

TEST(CloudDump, AsksForEachFileThatExists) {
  const struct {
    std::vector<int> keys;
    std::string files;  // new ones
  } cases[] = {{{2}, "abc"}, {{4}, ""}, {{3, 5, 3}, "ac"}, {{5, 2}, "bc"}};
  for (const auto& c : cases) {
    CloudsC site;
    for (const wchar_t* name : {L"a", L"b", L"c"}) {
      site.AddScan(name, (StringC(name).ToUtf8() + ".sdb").c_str(), 1);
      Write(site.clouds / (StringC(name).ToUtf8() + ".pts"), "old");
    }
    site.s.Start(14063);
    site.s.F(1);
    for (const int key : c.keys) site.s.Answer(8004, key);
    EXPECT_NE(site.s.Dump().find("PTS\\nExport"), std::string::npos) << "kept ones are handed over, too";
    site.s.Answer(8001, 8);
    std::string written;
    for (const auto& [name, content] : site.GetFiles())
      if (name.ends_with(".pts") && content != "old") written += name[4];
    EXPECT_EQ(written, c.files);
    site.s.Finish();
  }
}

TEST(CloudDump, AJobWithoutScansIsToldApart) {
  CloudsC site;
  site.s.Start(14063);
  site.s.F(1);
  site.s.Do("expect info \"The job has no scans to export.\"");
  site.s.Back();
  site.s.Finish();
}

TEST(CloudDump, FailureLeavesTheOldFile) {
  CloudsC site;
  site.AddScan(L"a", "a.sdb", 10000);
  site.AddScan(L"b", "b.sdb", 30000);
  Write(site.clouds / "b.pts", "old");
  site.s.Start(14063);
  const auto run = [&] {
    site.s.F(1);
    while (site.s.Dump().find("message 8004") != std::string::npos) site.s.Answer(8004, 3);
    const FilesT files = site.GetFiles();
    EXPECT_EQ(files.at("PTS/b.pts"), "old");
    return files.size();
  };
  site.s.Host().SetFreeSpace(1, 40000 * 54 - 1);
  EXPECT_EQ(run(), 2u);
  EXPECT_NE(site.s.Dump().find("2610 KiB"), std::string::npos) << site.s.Dump();
  site.s.Answer(8007, 2);
  site.s.Host().SetFreeSpace(1, 1 << 30);

  {
    const BSS::FullDeviceC full(500000);
    EXPECT_EQ(run(), 3u);  // the first one is whole
  }
  site.s.Answer(8003, 2);

  site.s.CancelAt(50);
  EXPECT_EQ(run(), 3u);
  site.s.Do("expect title \"Export point clouds\"");
  site.s.Back();
  site.s.Finish();
}
}
