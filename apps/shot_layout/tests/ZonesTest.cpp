#include <gtest/gtest.h>
#include <shapefil.h>

#include "LYT_Texts.h"
#include "app/AblTest.h"
#include "base/SafeFile.h"
#include "base/Zeta.h"
#include "brannlib/files/IO_Files.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "gui/Script.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "measure/Sim.h"
#include "zones/LYT_ZoneSource.h"

namespace LYT {
namespace {
class ZonesTest : public testing::Test {
 protected:
  StringC GetPath(const char* name) { return StringC::FromPath(m_folder / name); }

  void WriteShapes(const char* name, int type, const std::vector<RingsT>& records) {
    const std::string base = (m_folder / name).string();
    const std::unique_ptr<SHPInfo, decltype(&SHPClose)> file(SHPCreate(base.c_str(), type), SHPClose);
    const std::unique_ptr<DBFInfo, decltype(&DBFClose)> table(DBFCreate(base.c_str()), DBFClose);
    DBFAddField(table.get(), "TYPE", FTString, 20, 0);
    for (const RingsT& rings : records) {
      std::vector<double> x, y;
      std::vector<int> starts;
      for (const RingT& ring : rings) {
        starts.push_back(int(x.size()));
        for (size_t i = 0; i <= ring.size(); ++i)
          x.push_back(ring[i % ring.size()].x), y.push_back(ring[i % ring.size()].y);
      }
      SHPObject* shape = SHPCreateObject(rings.empty() ? SHPT_NULL : type, -1, int(starts.size()), starts.data(),
                                         nullptr, int(x.size()), x.data(), y.data(), nullptr, nullptr);
      const int row = SHPWriteObject(file.get(), -1, shape);
      DBFWriteStringAttribute(table.get(), row, 0, "Well");
      SHPDestroyObject(shape);
    }
  }

  // The names of the zones around a place, once the source has been converted and read again.
  std::string Find(const ZoneSetC& set, double east, double north) {
    std::string names;
    for (const ZoneC* zone : set.FindContaining({east, north})) names += zone->GetDisplayName().ToUtf8() + ";";
    return names;
  }
  ZoneSetC Load(const ZoneSourceS& source, bool inner = false) {
    CacheKeyS key;
    ZoneSetC set;
    EXPECT_EQ(MakeCacheKey(source, key), ZR_Ok);
    EXPECT_EQ(WriteCache(source, key, [](int) {}), ZR_Ok);
    EXPECT_EQ(ReadCacheKey(GetCachePath(source)), key);
    EXPECT_TRUE(set.Load(GetCachePath(source), WindowS::All(), inner));
    return set;
  }

  GUI::ScriptC m_script;
  const std::filesystem::path m_folder = std::filesystem::temp_directory_path() / ("zones" + std::to_string(getpid()));
  void SetUp() override { std::filesystem::create_directories(m_folder); }
  void TearDown() override { std::filesystem::remove_all(m_folder); }
};

RingT Square(double east, double north, double size, bool clockwise = true) {
  RingT ring{{east, north}, {east, north + size}, {east + size, north + size}, {east + size, north}};
  if (!clockwise) std::reverse(ring.begin(), ring.end());
  return ring;
}

std::string ListHead() { return "ZNLS" + std::string("Pipelines").append(29, '\0') + std::string(32, '\0'); }
std::string ListRecord(const char* shape, double distance, const std::vector<std::pair<double, double>>& latLong) {
  std::string bytes = std::string(shape) + "WG84" + std::string(40, 'N');  // a name without a closing zero
  const auto add = [&](const auto& value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); };
  add(distance);
  add(int16_t(latLong.size()));
  for (const auto& [latitude, longitude] : latLong) add(latitude), add(longitude);
  return bytes;
}

void UseUtm33() {
  auto system = std::make_shared<CVT::CoordSystemDefC>();
  system->name = L"UTM 33";
  system->kind = CVT::CoordSystemDefC::CST_Classic;
  system->ellipsoid = CVT::EllipsoidC{L"WGS 84", 6378137, 1 / 298.257223563};
  system->projection = CVT::ProjectionC{L"UTM 33", 2, {0, 33}};
  CVT::SetActiveDefinition(system);
}
}

TEST_F(ZonesTest, ReadsHolesPartsAndEmptyShapesOfAShapefile) {
  const RingT diamond{{200, 10}, {210, 20}, {220, 10}, {210, 0}};  // stands on its corner
  WriteShapes("plots", SHPT_POLYGON,
              {{Square(40, 40, 20, false), Square(0, 0, 100), Square(45, 45, 5), Square(300, 0, 10)}, {}, {diamond}});
  std::filesystem::permissions(m_folder / "plots.dbf", std::filesystem::perms::owner_read);
  ZoneSourceS source;
  ASSERT_EQ(ReadShapefile(GetPath("plots.shp"), source), ZR_Ok);
  EXPECT_EQ(source.records, 3u);
  const ZoneSetC set = Load(source);
  const struct {
    double east, north;
    const char* zones;
  } places[] = {{20, 20, "0_Well;"},  {42, 42, ""}, {47, 47, "1_Well;"},  {305, 5, "2_Well;"},
                {210, 10, "3_Well;"}, {201, 1, ""}, {219, 10, "3_Well;"}, {-1, 50, ""},
                {50, 20, "0_Well;"},  {102, 50, ""}};
  for (const auto& place : places) EXPECT_EQ(Find(set, place.east, place.north), place.zones) << place.east;
  for (const auto& [lower, upper] :
       {std::pair("plots.shp", "Lot 2.5.SHP"), {"plots.shx", "Lot 2.5.SHX"}, {"plots.dbf", "Lot 2.5.DBF"}})
    std::filesystem::rename(m_folder / lower, m_folder / upper);
  EXPECT_EQ(ReadShapefile(GetPath("Lot 2.5.SHP"), source), ZR_Ok);
}

TEST_F(ZonesTest, RefusesWhatIsNoWholeShapefileOfAreas) {
  ZoneSourceS source;
  WriteShapes("lines", SHPT_ARC, {{Square(0, 0, 1)}});
  EXPECT_EQ(ReadShapefile(GetPath("lines.shp"), source), ZR_OtherKind);
  WriteShapes("empty", SHPT_POLYGON, {{}});
  EXPECT_EQ(ReadShapefile(GetPath("empty.shp"), source), ZR_NoZones);
  WriteShapes("cut", SHPT_POLYGON, {{Square(0, 0, 1)}, {Square(5, 5, 1)}});
  std::filesystem::resize_file(m_folder / "cut.shp", std::filesystem::file_size(m_folder / "cut.shp") - 20);
  EXPECT_EQ(ReadShapefile(GetPath("cut.shp"), source), ZR_Damaged);
  BSS::WriteFileSafely(m_folder / "cut.shp", std::string(200, 'x'));
  EXPECT_EQ(ReadShapefile(GetPath("cut.shp"), source), ZR_Damaged);
  std::filesystem::remove(m_folder / "cut.dbf");
  EXPECT_EQ(ReadShapefile(GetPath("cut.shp"), source), ZR_NotOpened);
  EXPECT_EQ(source.failedFile, GetPath("cut.dbf"));
}

TEST_F(ZonesTest, ReadsShapefilesInTheUsersUnit) {
  WriteShapes("feet", SHPT_POLYGON, {{Square(1000, 1000, 100)}});
  ZoneSourceS source;
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  ASSERT_EQ(ReadShapefile(GetPath("feet.shp"), source), ZR_Ok);
  EXPECT_EQ(Find(Load(source), 305, 320), "0_Well;");  // 1000.7, 1049.9 feet
  GUI::ConfigC::Instance()->SetDistanceUnit(21);
  ASSERT_EQ(ReadShapefile(GetPath("feet.shp"), source), ZR_Ok);
  CacheKeyS key;
  EXPECT_EQ(MakeCacheKey(source, key), ZR_BadUnit);
}

// On the central meridian and the equator UTM is 500000, 0; a second of arc there is 30.9 m.
TEST_F(ZonesTest, PutsAZoneListWhereTheCoordinateSystemHasIt) {
  UseUtm33();
  const double second = 1 / 3600.0;
  BSS::WriteFileSafely(m_folder / "pipes.lzo",
                       ListHead() + ListRecord("CIRC", 100, {{0, 15}}) +
                           ListRecord("RECT", 5, {{100 * second, 15}, {200 * second, 15}, {200 * second, 15.01}}) +
                           ListRecord("POLY", 10, {{1, 15}, {1, 15.01}, {1.01, 15.01}, {1.01, 15}, {1, 15}}));
  ZoneSourceS source;
  ASSERT_EQ(ReadZoneList(GetPath("pipes.lzo"), source), ZR_Ok);
  EXPECT_EQ(source.description, StringC(L"Pipelines"));
  EXPECT_EQ(source.records, 4u);
  const ZoneSetC set = Load(source);
  const std::string name = "_" + std::string(31, 'N') + ";";
  EXPECT_EQ(Find(set, 500099, 0), "0" + name);
  EXPECT_EQ(Find(set, 500101, 0), "");
  EXPECT_EQ(Find(set, 500004, 4000), "1" + name);
  EXPECT_EQ(Find(set, 500006, 4000), "");
  EXPECT_EQ(Find(set, 500500, 6142), "2" + name);
  EXPECT_EQ(Find(set, 499995, 111100), "3" + name);  // outside the polygon, within its 10 m
  EXPECT_EQ(Find(set, 499985, 111100), "");
  EXPECT_EQ(set.GetZones().size(), 4u);
  EXPECT_EQ(Load(source, true).GetZones().size(), 5u);
  EXPECT_EQ(Find(Load(source, true), 500500, 111100), "3" + name);
}

TEST_F(ZonesTest, RefusesAZoneListThatIsCutAnywhere) {
  const std::string whole = ListHead() + ListRecord("CIRC", 100, {{0, 15}, {1, 15}});
  ZoneSourceS source;
  for (size_t length = 0; length < whole.size(); ++length) {
    BSS::WriteFileSafely(m_folder / "cut.lzo", whole.substr(0, length));
    EXPECT_EQ(ReadZoneList(GetPath("cut.lzo"), source), length == ListHead().size() ? ZR_NoZones : ZR_Damaged)
        << length;
  }
  const std::vector<std::string> records = {ListRecord("STAR", 1, {{0, 15}}), ListRecord("CIRC", -1, {{0, 15}}),
                                            ListRecord("CIRC", 1, {{95, 15}}),
                                            ListRecord("CIRC", std::numeric_limits<double>::quiet_NaN(), {{0, 15}})};
  for (const std::string& record : records) {
    BSS::WriteFileSafely(m_folder / "cut.lzo", whole + record);
    EXPECT_EQ(ReadZoneList(GetPath("cut.lzo"), source), ZR_Damaged);
  }
}

TEST_F(ZonesTest, KeepsTheLastGoodZones) {
  WriteShapes("plots", SHPT_POLYGON, {{Square(0, 0, 100)}, {Square(5000, 0, 100)}});
  ZoneSourceS source;
  ASSERT_EQ(ReadShapefile(GetPath("plots.shp"), source), ZR_Ok);
  ZoneSetC set = Load(source);
  const std::filesystem::path cache = GetCachePath(source).ToPath();
  ZoneSourceS broken = source;
  broken.zones[1].rings = {{{0, 0}, {1, 1}}};  // fails half-way
  EXPECT_EQ(WriteCache(broken, {}, [](int) {}), ZR_NotWritten);
  ASSERT_TRUE(set.Load(GetCachePath(source), WindowS::Around(GMP::VertexC(0, 0), 200), false));
  EXPECT_EQ(set.GetZones().size(), 1u);
  EXPECT_TRUE(set.Covers({150, 0}));
  EXPECT_FALSE(set.Covers({5050, 50}));
  std::filesystem::resize_file(cache, std::filesystem::file_size(cache) - 8);
  EXPECT_FALSE(set.Load(GetCachePath(source), WindowS::All(), false));
  EXPECT_FALSE(ReadCacheKey(GetCachePath(source))) << "the next choice must write it anew";
  EXPECT_EQ(Find(set, 50, 50), "0_Well;");

  for (int i = 0; i < 5; ++i) {
    const std::filesystem::path old = m_folder / ("old" + std::to_string(i) + ".xnz");
    BSS::WriteFileSafely(old, "x");
    std::filesystem::last_write_time(old, std::filesystem::file_time_type::clock::now() - std::chrono::hours(10 - i));
  }
  Load(source);
  EXPECT_FALSE(std::filesystem::exists(m_folder / "old1.xnz"));
  EXPECT_TRUE(std::filesystem::exists(m_folder / "old2.xnz"));
}

// The app from its zones on, at 500000, 0 in UTM zone 33.
class ZonesRunTest : public ZonesTest {
 protected:
  void SetUp() override {
    ZonesTest::SetUp();
    m_job = ABL::AblTestC::NewJob("zones");
    ABL::AblTestC::SetJobSpaceUsed(false);
    Play({"job system \"UTM 33\" 2 0 33", "sim noise off", "sim speed 0", "sim crs job", "sim gnss fixed",
          "sim rover 500000 0 50 pole=2.000", "sim system gnss", "advance 2"});
  }
  void Play(std::initializer_list<const char*> lines) {
    for (const char* line : lines) m_script.Do(line);
  }
  std::string GetZonePath(const char* name) { return (IO::Utils::GetDataFolder(1, L"Zone").ToPath() / name).string(); }
  SIM::ScriptSimC m_sim{m_script};
  ODM::DbDatabaseC* m_job = nullptr;
};

TEST_F(ZonesRunTest, StoresNothingWhereTheZonesAreUnknown) {
  BSS::WriteFileSafely(GetZonePath("wells.lzo"), ListHead() + ListRecord("CIRC", 100, {{0, 15}}));
  m_script.Start(LYT_APP_ID);
  Play({"choose \"Zones from\" \"Zone list\"", "choose 4 \"wells\"", "f1", "f1", "advance 3"});
  EXPECT_EQ(m_script.Infos().back().Left(18), StringC(L"You are in the zon"));
  std::filesystem::remove(GetZonePath("wells.xnz"));
  Play({"f1", "advance 2", "f1", "f1", "answer 8001 0"});  // what is held still counts
  Play({"sim rover 500000 9000 50 pole=2.000", "advance 3", "f1", "advance 2", "f1", "f1", "answer 8002 2", "shf6"});
  ODM::DbTechnicalPointIteratorC points;
  ODM::DbTechnicalPointExtentC(*m_job).Select(points);
  EXPECT_FALSE(points.First());
  m_script.Finish();
}

TEST_F(ZonesRunTest, TellsThatTheMapHasFewerZonesAlsoInsideOne) {
  BSS::WriteFileSafely(GetZonePath("wells.lzo"),
                       ListHead() + ListRecord("CIRC", 100, std::vector(301, std::pair(0.0, 15.0))));
  m_script.Start(LYT_APP_ID);
  Play({"choose \"Zones from\" \"Zone list\"", "choose 4 \"wells\"", "f1", "f1", "advance 2"});
  EXPECT_EQ(m_script.Infos().back().Left(14), StringC(L"Too many zones"));
  Play({"advance 4"});
  EXPECT_EQ(m_script.Infos().back(), Text(I_LYT_IN_ZONES));
  Play({"shf6"});
  m_script.Finish();
}

TEST_F(ZonesRunTest, ShapefileZonesStayWhenTheUnitChanges) {
  WriteShapes(GetZonePath("plots").c_str(), SHPT_POLYGON, {{Square(499990, -10, 20)}});
  m_script.Start(LYT_APP_ID);
  Play({"choose 5 \"plots\"", "f1", "back"});
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  std::filesystem::last_write_time(GetZonePath("plots.shp"),  // copied once more
                                   std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
  ZoneSetC set;
  const StringC cache = StringC::FromPath(GetZonePath("plots.xnz"));
  Play({"f1", "answer 8019 8", "back"});
  ASSERT_TRUE(set.Load(cache, WindowS::All(), false));
  EXPECT_EQ(Find(set, 500000, 0), "0_Well;");
  Play({"f1", "answer 8019 4", "back", "back"});  // the file is in feet after all
  ASSERT_TRUE(set.Load(cache, WindowS::All(), false));
  EXPECT_EQ(Find(set, 152400, 0), "0_Well;");
  m_script.Finish();
}

// Feet on the file, metres in the settings: the zones would lie far from the points that they are about.
TEST_F(ZonesRunTest, AsksWhenTheZonesFitInAnotherUnit) {
  ODM::MeasuredPointS point;
  point.pointId = L"S1";
  point.position = SDI::PositionC::InGrid(304.8, 500000, 50);
  point.position.SetCoordinateClass(SDI::PositionC::CC_Control);
  ODM::DbTransactionC writing(m_job);
  writing.Begin();
  m_job->StoreMeasuredPoint(point);
  writing.Commit();
  WriteShapes(GetZonePath("feet").c_str(), SHPT_POLYGON, {{Square(500000 / 0.3048 - 50, 950, 100)}});
  WriteShapes(GetZonePath("metres").c_str(), SHPT_POLYGON, {{Square(499950, 250, 100)}});
  m_script.Start(LYT_APP_ID);
  Play({"choose 5 \"feet\"", "f1", "answer 8020 8", "expect title \"Seismic stake-out: zones\"", "choose 5 \"metres\"",
        "f1", "expect title \"Track\"", "back", "back"});
  m_script.Finish();
}

// A notch 10 m wide: widened by 10 m nothing of it is left. Corners stay sharp.
TEST(ZoneGeometry, WidensHollowOutlines) {
  const RingT hollow{{0, 0}, {50, 0}, {50, 50}, {30, 50}, {30, 10}, {20, 10}, {20, 50}, {0, 50}};
  const std::vector<RingsT> widened = Widen(hollow, 10);
  ASSERT_EQ(widened.size(), 1u);
  GMP::PolycurveC outline;
  ASSERT_TRUE(MakeOutline(widened[0], outline));
  for (const auto& [east, north] : {std::pair(25, 30), {25, 59}, {-9, -9}, {59, 59}, {25, -9}})
    EXPECT_TRUE(outline.Contains(GMP::VertexC(east, north))) << east << " " << north;
  for (const auto& [east, north] : {std::pair(25, 61), {-11, 0}, {61, 20}})
    EXPECT_FALSE(outline.Contains(GMP::VertexC(east, north))) << east << " " << north;
}

TEST(ZoneGeometry, WidensWhatWasRecordedStandingStill) {
  const RingT recorded{{0, 0},      {0, 50},       {50, 50},       {50, 50.02},   {49.98, 50.02}, {50, 0},
                       {50.1, 0.1}, {24.98, 0.04}, {25.02, -0.04}, {25.01, 0.01}, {-0.02, 0.01}};
  const std::vector<RingsT> widened = Widen(recorded, 1);
  GMP::PolycurveC outline;
  ASSERT_TRUE(widened.size() == 1 && MakeOutline(widened[0], outline));
  EXPECT_TRUE(outline.Contains(GMP::VertexC(10, 30)));
  for (const auto& [east, north] : {std::pair(-0.6, -0.6), {50.6, 50.6}, {50.6, -0.6}})
    EXPECT_TRUE(outline.Contains(GMP::VertexC(east, north))) << east << " " << north;
}

TEST(ZoneGeometry, WidensALine) {
  const std::vector<RingsT> widened = Widen({{0, 0}, {15, 20}, {30, 40}, {30.01, 40.01}, {15, 20}}, 5);
  GMP::PolycurveC outline;
  ASSERT_TRUE(widened.size() == 1 && MakeOutline(widened[0], outline));
  for (const auto& [east, north] : {std::pair(-2.5, -3.5), {32.5, 43.5}, {12, 22}, {18, 18}})
    EXPECT_TRUE(outline.Contains(GMP::VertexC(east, north))) << east << " " << north;
  EXPECT_FALSE(outline.Contains(GMP::VertexC(-4, -5)));
}

TEST(ZoneGeometry, WidensStairsByAMultipleOfTheirStep) {
  const RingT stairs{{0, 0},   {-3, 4},  {9, 13},  {6, 17},  {18, 26}, {15, 30},
                     {19, 33}, {13, 41}, {21, 47}, {33, 31}, {37, 34}, {40, 30}};
  const std::vector<RingsT> widened = Widen(stairs, 10);
  GMP::PolycurveC outline;
  ASSERT_TRUE(widened.size() == 1 && MakeOutline(widened[0], outline));
  EXPECT_TRUE(outline.Contains(GMP::VertexC(0.5, 3.5)));
}

// Teeth much smaller than the distance: all that is near is covered.
TEST(ZoneGeometry, WidensAJaggedOutlineAtOnce) {
  RingT jagged;
  for (int i = 0; i < 8000; ++i) {
    const double angle = i * 2 * ZETA::PI / 8000, radius = i % 2 ? 1000 : 960 + i * 7919 % 40;
    jagged.push_back({radius * std::sin(angle), radius * std::cos(angle)});
  }
  const std::clock_t start = std::clock();
  const std::vector<RingsT> widened = Widen(jagged, 100);
  EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 20) << "a minute and more when it grows with the square";
  ASSERT_EQ(widened.size(), 1u);
  EXPECT_EQ(widened[0].size(), 1u);  // no holes
  GMP::PolycurveC outline;
  ASSERT_TRUE(MakeOutline(widened[0], outline));
  for (int i = 0; i < 100; ++i) {
    const double angle = i * 0.0628;
    EXPECT_TRUE(outline.Contains(GMP::VertexC(1098 * std::sin(angle), 1098 * std::cos(angle)))) << i;
  }
}
}
