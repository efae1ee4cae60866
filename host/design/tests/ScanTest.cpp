#include <gtest/gtest.h>

#include <fstream>

#include "base/TestHost.h"
#include "design/Scan.h"
#include "job/Media.h"

namespace SIO {
namespace {
class ScanTest : public testing::Test {
 protected:
  std::filesystem::path Write(size_t count) {
    const auto path = host.Root() / "scan.sdb";
    SdbWriterC writer;
    EXPECT_EQ(writer.Create(path), RC_OK);
    for (size_t i = 0; i < count; ++i) {
      const SdbPointC point{500000 + 0.25 * double(i), 5300000, 10 - double(i), 1, 2, uint8_t(i), uint16_t(i)};
      EXPECT_EQ(writer.Add(&point, 1), RC_OK);
    }
    EXPECT_EQ(writer.Close(), RC_OK);
    return path;
  }
  static std::string Read(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  BSS::TestHostC host;
};
}

TEST_F(ScanTest, BlocksOfAScan) {
  const auto path = Write(25000);
  SdbReaderC reader;
  SdbBlockIteratorC block(reader, 10000);  // made before the file is open
  EXPECT_FALSE(block.IsValid());
  ASSERT_EQ(reader.Open(StringC::FromPath(path)), RC_OK);
  std::vector<SdbPointC> points;
  SdbPointModifierC modifier;
  VectorBasedPointIteratorC<SdbPointC, SdbPointModifierC> to(points, modifier);
  std::vector<uint64_t> sizes;
  for (; block.IsValid(); block.Next()) {
    uint64_t read = 0;
    points.clear(), to.Reset();
    EXPECT_EQ(reader.ReadPoints(block, to, read), RC_OK);
    sizes.push_back(read);
  }
  EXPECT_EQ(sizes, (std::vector<uint64_t>{10000, 10000, 5000}));
  EXPECT_EQ(points.back().X, 500000 + 0.25 * 24999);
  EXPECT_EQ(points.back().Intensity, 24999);
  EXPECT_EQ(points.back().Blue, uint8_t(24999));
}

TEST_F(ScanTest, CutShortAtAnyByte) {
  const auto path = Write(4);
  for (int size = 64 + 4 * 32; size >= 0; --size) {
    std::filesystem::resize_file(path, uintmax_t(size));
    SdbReaderC reader;
    uint64_t count = 9;
    EXPECT_EQ(reader.Open(StringC::FromPath(path)), size >= 96 ? RC_OK : size >= 64 ? RC_Read : RC_BadFormat);
    if (size < 96) continue;
    reader.GetNumberOfPoints(count);
    EXPECT_EQ(count, uint64_t(size - 64) / 32);
    EXPECT_EQ(WritePts(path, host.Root() / "out.pts", 3), size == 64 + 4 * 32 ? RC_OK : RC_Read) << size;
  }
}

TEST_F(ScanTest, PointsAsText) {
  const auto out = host.Root() / "scan.pts";
  ASSERT_EQ(WritePts(Write(2), out, 3), RC_OK);
  EXPECT_EQ(Read(out),
            "2\r\n500000.000 5300000.000 10.000 -2048 1 2 0\r\n500000.250 5300000.000 9.000 -2048 1 2 1\r\n");
  EXPECT_EQ(WritePts(Write(9), out, 3, [](uint64_t) { return false; }), RC_Stopped);
  EXPECT_EQ(Read(out).substr(0, 3), "2\r\n");  // stayed as it was
  EXPECT_FALSE(std::filesystem::exists(host.Root() / "scan.pts.part"));

  PtsWriterC writer(out, 3);
  writer.Add(1, 2, 3);
  EXPECT_EQ(writer.Close(), RC_OK);
  EXPECT_EQ(Read(out), "000000001\r\n1.000 2.000 3.000\r\n");
}

TEST_F(ScanTest, FilesLieInTheFolderOfTheJob) {
  const auto folder = host.Root() / "jobs";
  std::filesystem::create_directories(folder);
  ODM::DbDatabaseInfoC info;
  info.SetJobName(L"Site");
  const auto job = ODM::DbDatabaseC::Open(ODM::DbConnectionC(StringC::FromPath(folder)).Create(info));
  const auto own = (job->GetPath() + job->GetJob()->GetSubFolder()).ToPath();
  for (const wchar_t* name : {L"../../x.sdb", L"/tmp/x.sdb", L"..\\x.sdb", L".."}) {
    SDI::ScanC foreign;
    foreign.SetScanDataFilePath(name), foreign.SetScanDataFileName(name);
    const auto place = GetScanPath(*job, foreign).lexically_normal();
    EXPECT_EQ(place.parent_path().parent_path(), own.parent_path()) << place;
  }
}
}
