#include <gtest/gtest.h>

#include <fstream>

#include "base/TestHost.h"
#include "base/Zeta.h"
#include "geometry/RecordStore.h"
#include "geometry/Rlx.h"

namespace {
using namespace RLX;
constexpr double GON = std::numbers::pi / 200;

TEST(RlxWords, AreWrittenAndReadBack) {
  MeasurementS m;
  m.point = L"P1", m.hz = 123.45678 * GON, m.v = 98.76543 * GON, m.slope = 12.3456, m.reflectorHeight = 1.5, m.ppm = 12;
  StreamFormatS format;
  format.words = {11, 21, 22, 31, 87, 51};
  StringC line;
  ASSERT_TRUE(FormatMeasurement(m, format, line));
  EXPECT_EQ(line.ToUtf8(),
            "11....+000000P1 21.032+12345678 22.032+09876543 31..06+00123456 87..16+00015000 51..1.+0012+000 ");

  MeasurementS back;
  ASSERT_TRUE(ParseMeasurement(*LineC::Parse(line), back));
  EXPECT_EQ(back.point, StringC(L"P1"));
  EXPECT_NEAR(back.hz, m.hz, 1e-9);
  EXPECT_DOUBLE_EQ(back.slope, 12.3456);
  EXPECT_EQ(back.ppm, 12);
  EXPECT_TRUE(std::isnan(back.easting));

  // counted, wide, feet of the user, with a constant
  m.easting = 0.3048 * 1000, m.number = 10001, m.constantMm = -34, m.ppm = -7.6, m.flags = 0xC00;
  format = {{11, 81, 22, 51}, true, RU_MilliFoot, RU_Sexagesimal, true, 0.3048};
  ASSERT_TRUE(FormatMeasurement(m, format, line));
  EXPECT_EQ(line.ToUtf8(),
            "*110001+00000000000000P1 81..01+0000000001000000 22.324+0000000008853200 51....-000000000007-034 ");
  ASSERT_TRUE(ParseMeasurement(*LineC::Parse(line), back));
  EXPECT_NEAR(back.v, m.v, 3e-7);
  EXPECT_EQ(back.constantMm, -34);
  EXPECT_EQ(back.ppm, -7);
  EXPECT_EQ(back.flags, 0xC00u);

  format = {{31}, false, RU_Millimetre, RU_Gon, false};
  for (double slope : {100000.0, GMP::NaN()}) {  // nothing is cut
    m.slope = slope;
    EXPECT_FALSE(FormatMeasurement(m, format, line));
    EXPECT_TRUE(line.IsEmpty());
  }
  LineWriterC writer;
  EXPECT_EQ(writer.AddValue(83, -0.0005, RU_Millimetre).AddAngle(21, 399.999999 * GON, RU_Gon, 0).TakeLine().ToUtf8(),
            "83...0-00000001 21.032+00000000 ");
  EXPECT_FALSE(writer.AddWord(11, L"TOOLONG99").IsGood());
  writer.TakeLine();
  EXPECT_TRUE(writer.IsGood());
}

TEST(RlxWords, LinesOfOthers) {
  const auto full = LineC::Parse(L"11....+ABCDEFGH 83...0+00012345 831..0-00000500");
  ASSERT_TRUE(full);
  EXPECT_EQ(full->Find(11)->GetText(), StringC(L"ABCDEFGH"));
  const auto overlong =
      LineC::Parse(L"11....+LONGNAME99 81..10+00001500 82..10+00002500 83..10+00003500");  // falls out of its columns
  ASSERT_TRUE(overlong);
  PointS point;
  ASSERT_TRUE(ParsePoint(*overlong, point));
  EXPECT_EQ(point.id, StringC(L"LONGNAME99"));
  EXPECT_DOUBLE_EQ(point.northing, 2.5);
  EXPECT_TRUE(std::isnan(point.gradeHeight));
  ASSERT_TRUE(ParsePoint(
      *LineC::Parse(L"11....+00000012 81..10+00001500 82..10+00002500 83..10+00003500 831.10+00003000"), point));
  EXPECT_DOUBLE_EQ(point.height, 3.5);
  EXPECT_DOUBLE_EQ(point.gradeHeight, 3.0);
  EXPECT_FALSE(ParsePoint(*LineC::Parse(L"11....+00000012 81..10+00001500"), point));
  for (const wchar_t* bad : {L"", L"hello world", L"11....+", L"1x....+00000001"})
    EXPECT_FALSE(LineC::Parse(bad)) << StringC(bad).ToUtf8();
  EXPECT_TRUE(SameName(L"0012", L"12"));
  EXPECT_TRUE(FitsName(L"12345678"));
  for (const wchar_t* bad : {L"", L"123456789", L"A B", L"A\"", L"A\n"}) EXPECT_FALSE(FitsName(bad));
  EXPECT_EQ(LengthUnit(5, 4), RU_TenthMillimetre);
  EXPECT_EQ(LengthUnit(21, 3), RU_Millimetre);
  EXPECT_EQ(LengthUnit(1, 5), RU_TenThousandthFoot);
}

struct FilesTest : testing::Test {
  BSS::TestHostC host;
  std::filesystem::path Write(const std::string& text) {
    const auto path = host.Root() / "file.rlx";
    std::ofstream(path, std::ios::binary) << text;
    return path;
  }
};

// 100 m straight to the east, a spiral of 60 m into a radius of 300 m to the right, then three quarters of a circle
std::string Element(double chainage, double x, double y, const std::string& keyword, int first) {
  LineWriterC writer;
  writer.AddValue(11, chainage, RU_Millimetre)
      .AddWord(73, L"0")
      .AddValue(81, x, RU_Millimetre)
      .AddValue(82, y, RU_Millimetre);
  writer.AddWord(71, StringC(keyword)).AddValue(72, first, RU_Millimetre);
  return writer.TakeLine().ToUtf8() + "\r\n";
}

TEST_F(FilesTest, Alignment) {
  const std::string head = "42....+HZALIGNM 43....+STACOORD 41....+00AXIS01 \r\n";
  const double t = 0.1, x = 60 * (1 - t * t / 10 + std::pow(t, 4) / 216), y = -60 * (t / 3 - std::pow(t, 3) / 42);
  const double parameter = std::sqrt(300 * 60);  // 134.164 m
  LineWriterC spiral;
  const std::string road = head + Element(500, 1000, 2000, "STRAIGHT", 0) +
                           Element(600, 1100, 2000, "CURVE", 300) +  // of no length
                           spiral.AddValue(11, 600, RU_Millimetre)
                               .AddWord(73, L"0")
                               .AddValue(81, 1100, RU_Millimetre)
                               .AddValue(82, 2000, RU_Millimetre)
                               .AddWord(71, L"SPIRIN")
                               .AddValue(72, parameter, RU_Millimetre)
                               .TakeLine()
                               .ToUtf8() +
                           "\r\n" + Element(660, 1100 + x, 2000 + y, "CURVE", 50) +
                           Element(660 + 75 * std::numbers::pi, 1100 + x - 50 * std::cos(0.1) - 50 * std::sin(0.1),
                                   2000 + y + 50 * std::sin(0.1) - 50 * std::cos(0.1), "EOP", 0);
  RoadLineC line;
  int bad = 0;
  ASSERT_EQ(ReadAlignment(Write(road + "\x1A"), line, &bad), RR_Ok);
  EXPECT_EQ(line.name, StringC(L"AXIS01"));
  EXPECT_EQ(line.startChainage, 500);
  EXPECT_EQ(line.line.GetPathCount(), 1);
  EXPECT_NEAR(line.line.GetLength(), 160 + 75 * std::numbers::pi, 0.01);  // the arc is more than half a circle
  Ptr<GMP::SegmentC> segment;
  line.line.GetSegment(1, segment);
  EXPECT_NEAR(PtrCast<GMP::TransitionCurveC>(segment)->GetEndRadius(), 300, 0.01);
  EXPECT_NEAR(segment->GetStartDirection(), 2 * std::numbers::pi, 1e-4);

  EXPECT_EQ(ReadAlignment(Write(road.substr(0, road.rfind("11..")) + Element(700, 1130, 1980, "CURVE", 50)), line),
            RR_NoEnd);
  EXPECT_EQ(line.line.GetSegmentCount(), 3);
  EXPECT_EQ(ReadAlignment(Write(head), line), RR_BadElement);
  EXPECT_EQ(ReadAlignment(Write(road + Element(2000, 0, 0, "STRAIGHT", 0)), line, &bad), RR_BadElement);
  EXPECT_EQ(bad, 7);
  EXPECT_TRUE(line.line.IsEmpty());
  EXPECT_EQ(ReadAlignment(Write(head + Element(1, 0, 0, "Straight", 0)), line, &bad), RR_BadLine);
  EXPECT_EQ(bad, 2);
  EXPECT_EQ(ReadAlignment(Write("42....+0VALIGNM 43....+STACOORD 41....+00000001 "), line), RR_OtherKind);
  EXPECT_EQ(ReadAlignment(host.Root() / "none", line), RR_NoFile);
  EXPECT_EQ(ReadAlignment(host.Root(), line), RR_NoFile);
}

TEST_F(FilesTest, Profile) {
  const auto path = Write(
      "42....+0VALIGNM 43....+STACOORD 41....+00000001 \n"
      "11....+00500000 83...0+00100000 71....+STRAIGHT \n"
      "11....+00600000 83...0+00102000 71....+PARABOLA 72....-02500000 \n"  // from 2 % to -2 %
      "11....+00700000 83...0+00102000 71....+00CURVE0 72....+00000000 \n");
  RoadLineC line;
  EXPECT_EQ(ReadProfile(path, 500, line), RR_BadLine);  // CURVE0
  ASSERT_EQ(ReadProfile(Write("42....+0VALIGNM 43....+STACOORD 41....+00000001 \n"
                              "11....+00500000 83...0+00100000 71....+STRAIGHT \n"
                              "11....+00600000 83...0+00102000 71....+PARABOLA 72....-02500000 \n"
                              "11....+00700000 83...0+00102000 71....+00000EOP \n"),
                        450, line),
            RR_Ok);
  Ptr<GMP::SegmentC> crest;
  ASSERT_EQ(line.line.GetSegment(1, crest), 0);
  double height;
  ASSERT_EQ(crest->GetHeightAtStation(200, height), 0);
  EXPECT_NEAR(height, 102 + 100.0 * 100 / 8 / 2500, 1e-9);
  EXPECT_NEAR(PtrCast<GMP::Parabola2C>(crest)->GetStartSlope(), 0.02, 1e-12);
}

TEST_F(FilesTest, StationBlocks) {
  StationBlockS block{L"ST1", 1.6, -12.5, {{L"A", 1.5, 50.25}, {L"B", 1.4, GMP::NaN()}}, {}};
  const BlockHeadS head{ZETA::CalendarToMjd(2024, 3, 9), -12, 1013.4, 60};
  const auto lines = FormatStationBlock(head, block);
  ASSERT_EQ(lines.size(), 5u);
  EXPECT_EQ(lines[0].ToUtf8(), "41....+00000010 42....+09032024 43....-12001013 44....+00000060 ");
  EXPECT_EQ(lines[1].ToUtf8(), "41....+00000020 42....+00000ST1 43....+00016000 44....-00125000 ");
  EXPECT_EQ(lines[4].ToUtf8(), "41....+11111111 ");

  std::string text;
  for (const StringC& line : lines) text += line.ToUtf8() + "\r\n";
  const std::string measured =
      "11....+0000000A 21.032+12345678 22.032+09876543 31..06+00123456 87..16+00015000 51..1.+0012-034 \r\n";
  ReadResultT result;
  const auto blocks =
      ReadSetFile(Write(text + measured + "11....+0000000A 21.032+12x45678 \r\nrubbish\r\n" + measured + text), result);
  ASSERT_EQ(result, RR_Ok);
  ASSERT_EQ(blocks.size(), 2u);
  EXPECT_EQ(blocks[0].targets.size(), 2u);
  EXPECT_EQ(blocks[0].elevation, -12.5);
  EXPECT_EQ(blocks[0].measurements.size(), 2u);
  EXPECT_EQ(blocks[0].measurements[1].constantMm, -34);

  const std::string cut = text.substr(0, text.find("41....+11111111"));
  EXPECT_TRUE(ReadSetFile(Write(cut), result).empty());
  EXPECT_EQ(result, RR_NoEnd);
  EXPECT_EQ(ReadSetFile(Write(text + cut), result).size(), 1u) << "the whole list stays";

  std::string bad = text;
  bad.replace(bad.find("00015000"), 8, "000150x0");  // the pole of A
  const auto rest = ReadSetFile(Write(bad + measured), result);
  ASSERT_EQ(rest.size(), 1u);
  ASSERT_EQ(rest[0].targets.size(), 1u);
  EXPECT_EQ(rest[0].targets[0].name, L"B");
  EXPECT_EQ(rest[0].badLines, 1);
  const std::string headless = text.substr(text.find("41....+00000030"));  // its targets are not those of ST1
  const auto two = ReadSetFile(Write(text + headless + measured), result);
  ASSERT_EQ(two.size(), 2u);
  EXPECT_TRUE(two[0].targets.size() == 2 && two[0].measurements.empty() && two[1].station.IsEmpty());

  block.targets[0].name = L"TOO LONG";
  EXPECT_TRUE(FormatStationBlock(head, block).empty());
}

TEST_F(FilesTest, RecordStoreSurvivesACrash) {
  const StringC path = StringC::FromPath(host.Root() / "zones.grs");
  GMP::RecordStoreC store;
  EXPECT_NE(store.Open(path, false), 0);
  ASSERT_EQ(store.Create(path), 0);
  ASSERT_EQ(store.Open(path, true), 0);
  GMP::CircularArcC circle, loaded;
  circle.CreateCircle({10, 20}, 5);
  for (int kind : {3, 7}) {
    auto record = store.NewRecord(kind);
    ASSERT_EQ(circle.Save(*record), 0);
    ASSERT_EQ(store.Append(std::move(record)), 0);
  }
  store.Close();
  std::filesystem::resize_file(path.ToPath(), std::filesystem::file_size(path.ToPath()) - 3);
  ASSERT_EQ(store.Open(path, true), 0);
  EXPECT_EQ(store.GetRecordCount(), 1);
  auto again = store.NewRecord(9);
  ASSERT_EQ(store.Append(std::move(again)), 0);
  ASSERT_EQ(store.Open(path, false), 0);
  ASSERT_EQ(store.GetRecordCount(), 2);
  EXPECT_EQ(store.GetRecord(2)->GetKind(), 9);
  EXPECT_FALSE(store.GetRecord(3));
  ASSERT_EQ(loaded.Load(*store.GetRecord(1)), 0);
  EXPECT_EQ(GMP::Describe(loaded), GMP::Describe(circle));
  EXPECT_NE(store.Append(store.NewRecord(1)), 0);
  EXPECT_EQ(store.Delete(path), 0);
  EXPECT_FALSE(store.IsOpen());
}
}
