#include <fstream>

#include "CausewayTest.h"
#include "causeway/design/CW_RoadLayer.h"
#include "design/Import.h"

namespace CW {
namespace {
constexpr double PI = std::numbers::pi;

// A straight of 100 m from chainage 1000, then an arc of 150 m. Kerbs of 15 cm stand upright 4 m beside the axis, the
// footpaths behind them rise by 2.5 %.
struct RoadS {
  double azimuth, radius;  // gon; positive to the right

  std::string Describe(double rise = 0) const {
    std::ostringstream text;
    text << "job road\nline CL at 1000 2000 azimuth " << azimuth << " station 1000\nstraight 100\narc 150 radius "
         << radius << "\nprofile 0 50 250 57.5\n";
    struct LineS {
      const char* name;
      double offset, height;
    };
    for (const auto& [name, offset, height] :
         {LineS{"L3", -6, 0.1}, {"L2", -4, 0.05}, {"L1", -4, -0.1}, {"R1", 4, -0.1}, {"R2", 4, 0.05}, {"R3", 6, 0.1}})
      text << "parallel " << name << " of CL " << offset << " " << height + rise << "\n";
    text << "layer Top centreline CL lines R2 L2 CL R3 L1 L3 R1\n";
    return text.str();
  }
  GMP::Point3DC At(double chainage, double offset, double height) const {
    double along = chainage - 1000, direction = azimuth / 200 * PI, x = 1000, y = 2000;
    const double straight = std::min(along, 100.0);
    x += straight * std::sin(direction), y += straight * std::cos(direction);
    if (along > 100) {
      const double end = direction + (along - 100) / radius;
      x += radius * (std::cos(direction) - std::cos(end)), y += radius * (std::sin(end) - std::sin(direction));
      direction = end;
    }
    return {x + offset * std::cos(direction), y - offset * std::sin(direction), 50 + 0.03 * along + height};
  }
};

class RoadBusinessTest : public CausewayTest {
 protected:
  // A road with a level axis 100 m high, from a file. Sections: chainage, and "code offset height" for each point
  void Import(const std::string& plan, const std::map<int, std::string>& sections) {
    const auto path = script.Host().Root() / "road.xml";
    std::ofstream file(path);
    file << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><Alignments><Alignment name='CL' "
            "staStart="
            "'0'><CoordGeom>"
         << plan << "</CoordGeom><Profile><ProfAlign><PVI>0 100</PVI><PVI>" << sections.rbegin()->first
         << " 100</PVI></ProfAlign></Profile><CrossSects>";
    for (const auto& [chainage, points] : sections) {
      file << "<CrossSect sta='" << chainage << "'><DesignCrossSectSurf name='Top'>";
      std::istringstream words(points);
      for (std::string code, offset, height; words >> code >> offset >> height;)
        file << "<CrossSectPnt code='" << code << "'>" << offset << ' ' << height << "</CrossSectPnt>";
      file << "</DesignCrossSectSurf></CrossSect>";
    }
    file << "</CrossSects></Alignment></Alignments></LandXML>";
    file.close();
    Clear();
    RCL::DesignImporterC::ReportS report;
    ASSERT_TRUE(RCL::DesignImporterC().Import(path, *job, report)) << report.warnings.front();
  }
  // Each point lies 5 cm above the design: its height there is given.
  struct PointS {
    double east, north, design;
  };
  void Check(const std::vector<PointS>& points, const std::string& road) {
    RoadBusinessC business;
    const auto layers = business.LoadLayers();
    ASSERT_EQ(layers.size(), 1u);
    ASSERT_TRUE(business.LoadLayer(layers[0].UniqueId, ABL::AppSystemInfoC::JM_RoadJob));
    for (const auto& [east, north, design] : points) {
      const auto* result = business.CalculateProjection({east, north, design + 0.05});
      EXPECT_NEAR(result->GetDouble(MVI_ActVosPntLay).GetDbl(), 0.05, 1e-4) << road << " at " << east << " " << north;
    }
  }
};
}

TEST_F(RoadBusinessTest, PointsAgainstARoad) {
  struct RowS {
    double offset, height;           // of the point, from the axis
    double vertical, perpendicular;  // above the surface
  };
  const double slope = std::sqrt(1 + 0.025 * 0.025);
  const RowS rows[] = {{2, 0.2, 0.25, 0.25 / slope},       {1, -0.5, -0.475, -0.475 / slope},
                       {3.97, -0.02, 0.07925, 0.03},       {4.02, -0.02, -0.0705, -0.02},
                       {4.5, 0.3, 0.2375, 0.2375 / slope}, {7, 0.3, 0.175, 0.175 / slope}};
  for (const RoadS& road : {RoadS{0, 300}, RoadS{100, -300}, RoadS{237, 80}}) {
    const std::string name = "Azimuth " + std::to_string(int(road.azimuth));
    job = ABL::AblTestC::NewJob(name.c_str(), ABL::AppSystemInfoC::JM_RoadJob);
    Fill(road.Describe());
    RoadBusinessC business;
    const auto layers = business.LoadLayers();
    ASSERT_EQ(layers.size(), 1u);
    EXPECT_EQ(layers[0].CentrelineName, StringC(L"CL"));
    EXPECT_NEAR(layers[0].ChainageMax, 1250, 1e-6);
    ASSERT_TRUE(business.LoadLayer(layers[0].UniqueId, ABL::AppSystemInfoC::JM_RoadJob));
    for (const bool isPerpendicular : {false, true}) {
      RoadBusinessConfig config;
      config.Road.ProjectionType =
          isPerpendicular ? RoadBusinessConfig::PT_Perpendicular : RoadBusinessConfig::PT_Vertical;
      ASSERT_TRUE(business.SetConfig(config));
      for (const RowS& row : rows) {
        for (const double chainage : {1033.0, 1170.0}) {
          for (const double side : {1.0, -1.0}) {  // the road is its own mirror image
            const auto* result = business.CalculateProjection(road.At(chainage, side * row.offset, row.height));
            ASSERT_TRUE(result);
            EXPECT_NEAR(result->GetChainage(MVI_ActSta).GetValue().GetDbl(), chainage, 1e-5);
            EXPECT_NEAR(result->GetDouble(MVI_ActHosPntCtl).GetDbl(), side * row.offset, 1e-5);
            EXPECT_NEAR(result->GetDouble(MVI_ActVosPntCtl).GetDbl(), row.height, 1e-5);
            const double expected = isPerpendicular ? row.perpendicular : row.vertical;
            const RCL::DoubleC deviation = result->GetDouble(isPerpendicular ? MVI_ActSosPnt : MVI_ActVosPntLay);
            EXPECT_NEAR(deviation.GetDbl(), expected, 1e-5)
                << side * row.offset << " " << row.height << " at " << chainage << " azimuth " << road.azimuth;
          }
        }
      }
    }
  }
}

// What stands in cross sections is the whole surface, in the order of its points
TEST_F(RoadBusinessTest, PointsAgainstImportedSections) {
  using SectionT = std::vector<std::array<double, 2>>;  // offset, height
  const SectionT subgrade{{-5, 99.4}, {5, 99.4}}, platform{{-300, 97}, {-150, 100}, {150, 100}, {300, 97}},
      plain{{-300, 99}, {300, 102}}, kerbs{{-4, 100.05}, {-4, 99.9}, {0, 100}, {4, 99.9}, {4, 100.05}},
      verges{{-6, 99.5}, {-4, 100.05}, {-4, 99.9}, {0, 100}, {4, 99.9}, {4, 100.05}, {6, 99.5}};
  const SectionT outwards{{0, 100}, {4, 99.9}, {4, 100.05}, {6, 99.5}, {-4, 99.9}, {-4, 100.05}, {-6, 99.5}};
  const struct {
    SectionT written, surface;
    std::vector<double> offsets;
  } designs[] = {{subgrade, subgrade, {0, 2, -4}},
                 {platform, platform, {140, 180, -199}},
                 {plain, plain, {-100, 0, 190}},
                 {kerbs, kerbs, {-3.9, -2, 2, 3.9}},
                 {verges, verges, {-5, -3.9, -2, 2, 3.9, 5}},
                 {{verges.rbegin(), verges.rend()}, verges, {-5, -3.9, 2, 3.9, 5}},
                 {outwards, verges, {-5, -3.9, 2, 3.9, 5}}};
  for (const auto& design : designs) {
    std::ostringstream section;
    for (size_t i = 0; i < design.written.size(); ++i) {
      const auto& [offset, height] = design.written[i];
      section << ' ' << char('K' + i * 5 % 7) << ' ' << offset << ' ' << height;
    }
    Import("<Line><Start>2000 1000</Start><End>2200 1000</End></Line>", {{0, section.str()}, {200, section.str()}});
    RoadBusinessC business;
    const auto layers = business.LoadLayers();
    ASSERT_EQ(layers.size(), 1u);
    ASSERT_TRUE(business.LoadLayer(layers[0].UniqueId, ABL::AppSystemInfoC::JM_RoadJob));
    const auto measure = [&](double offset, double height) {
      return business.CalculateProjection({1000 + offset, 2100, height})->GetDouble(MVI_ActVosPntLay);
    };
    for (const double offset : design.offsets) {
      const auto right = std::find_if(design.surface.begin(), design.surface.end(),
                                      [&](const auto& point) { return point[0] > offset; });
      const auto [x1, z1] = right[-1];
      const double height = z1 + (offset - x1) * ((*right)[1] - z1) / ((*right)[0] - x1);
      EXPECT_NEAR(measure(offset, height + 0.05).GetDbl(), 0.05, 1e-6) << offset << " in design " << &design - designs;
    }
    if (design.surface == platform) EXPECT_FALSE(measure(310, 97).IsValid());  // its slope there was left out
  }
}

// A line that ends before a bend crosses the road there, as far as it is thought to go on
TEST_F(RoadBusinessTest, KerbsInABendBehindAnIsland) {
  const std::string left = "K -4 100.05 F -4 99.9 C 0 100.05 ", right = "F 4 99.9 K 4 100.05";
  Import(
      "<Line><Start>2000 1000</Start><End>2000 1050</End></Line>"
      "<Curve rot='ccw'><Start>2000 1050</Start><Center>2050 1050</Center><End>2050 1100</End></Curve>",
      {{0, left + "I 1 100.05 " + right}, {20, left + "I 1 100.05 " + right}, {40, left + right}, {128, left + right}});
  Check({{1030, 2002, 99.975}, {1050 + 48 * std::sin(1), 2050 - 48 * std::cos(1), 99.975}}, "island");
}

// A kerb leads up at the same place when the chainages run against the way in which the design was drawn
TEST_F(RoadBusinessTest, KerbsBesideAReversedAxis) {
  Fill(
      "job road\nline Drawn at 1000 2000 azimuth 0 station 0\nstraight 200\nprofile 0 100 200 100\n"
      "line Back at 1000 2200 azimuth 200 station 0\nstraight 200\nprofile 0 100 200 100\n"
      "parallel L3 of Drawn -6 -0.5\nparallel L2 of Drawn -4 0.05\nparallel L1 of Drawn -4 -0.1\n"
      "parallel Crown of Drawn 0 0\n"
      "parallel R1 of Drawn 4 -0.1\nparallel R2 of Drawn 4 0.05\nparallel R3 of Drawn 6 -0.5\n"
      "layer There centreline Drawn lines (Drawn) L3 L2 L1 Crown R1 R2 R3\n"
      "layer Return centreline Back lines (Back) L3 L2 L1 Crown R1 R2 R3\n");
  RoadBusinessC business;
  for (const auto& layer : business.LoadLayers()) {
    ASSERT_TRUE(business.LoadLayer(layer.UniqueId, ABL::AppSystemInfoC::JM_RoadJob));
    for (const auto& [offset, design] : {std::pair{-5.0, 99.775}, {-2.0, 99.95}, {2.0, 99.95}, {5.0, 99.775}}) {
      const auto* result = business.CalculateProjection({1000 + offset, 2080, design + 0.05});
      EXPECT_NEAR(result->GetDouble(MVI_ActVosPntLay).GetDbl(), 0.05, 1e-6) << layer.Name.ToUtf8() << " " << offset;
    }
  }
  RoadBusinessConfig config;
  config.Road.ProjectionType = RoadBusinessConfig::PT_Perpendicular;
  ASSERT_TRUE(business.SetConfig(config));
  for (const double east : {995.99, 1004.01})  // the shortest way leads to the top of the kerb
    EXPECT_NEAR(business.CalculateProjection({east, 2080, 100.1})->GetDouble(MVI_ActSosPnt).GetDbl(),
                std::hypot(0.01, 0.05), 1e-6);

  // Behind the face of a wall a point lies below the design, also where nothing is beside the wall
  const std::string walls = "W -5 103 F -5 100 G 5 100 V 5 103";
  Import("<Line><Start>2000 1000</Start><End>2200 1000</End></Line>", {{0, walls}, {200, walls}});
  ASSERT_TRUE(business.LoadLayer(business.LoadLayers().front().UniqueId, ABL::AppSystemInfoC::JM_RoadJob));
  for (const double offset : {-5.02, -4.98, 4.98, 5.02})
    EXPECT_NEAR(business.CalculateProjection({1000 + offset, 2100, 101.5})->GetDouble(MVI_ActSosPnt).GetDbl(),
                5 - std::abs(offset), 1e-6);
}

// A section meets other parts of the road, too: behind a bend, above or below a bridge
TEST_F(RoadBusinessTest, RoadsThatComeBack) {
  // Kerbs of 15 cm at 4 m, and footpaths to 6 m that fall away by 10 cm
  const std::string lines =
      "parallel L3 of CL -6 -0.05\nparallel L2 of CL -4 0.05\nparallel L1 of CL -4 -0.1\nparallel R1 of CL 4 -0.1\n"
      "parallel R2 of CL 4 0.05\nparallel R3 of CL 6 -0.05\nlayer Top centreline CL lines R2 L2 CL R3 L1 L3 R1";
  const auto turn = [&](double radius, const std::string& side, double bay) {  // north, round, and back with a bay
    const double arc = PI * radius, east = 1000 + (side == "" ? 2 : -2) * radius;
    std::ostringstream design;
    design << "line CL at 1000 2000 azimuth 0 station 0\nstraight 100\narc " << arc << " radius " << side << radius
           << "\nstraight 100\nprofile 0 100 " << 200 + arc << " 100\nline Bay at " << east + bay
           << " 2060 azimuth 200 station 0\nstraight 40\nprofile 0 99.9 40 99.9\n"
           << lines << " Bay";
    return design.str();
  };
  const struct {
    const char* name;
    std::string design;
    std::vector<PointS> points;
  } roads[] = {
      {"right bend", turn(15, "", -7), {{1005, 2050, 100}, {995, 2050, 100}, {1002, 2050, 99.95}, {1035, 2050, 100}}},
      {"left bend", turn(15, "-", 7), {{1005, 2050, 100}, {995, 2050, 100}, {1002, 2050, 99.95}, {965, 2050, 100}}},
      {"narrow bend", turn(7, "-", 6.5), {{1005, 2050, 100}, {995, 2050, 100}, {981, 2050, 100}}},
      {"roundabout",  // 20 m to its middle, with an apron on the far side
       "line CL at 1020 1980 azimuth 300 station 0\narc 62.83185 radius 20\narc 62.83185 radius 20\nprofile 0 100 "
       "125.6637 100\n"
       "line Apron at 1020 2006 azimuth 100 station 0\narc 18.8496 radius 6\nprofile 0 99.9 18.8496 99.9\n" +
           lines + " Apron",
       {{1005, 2000, 100}, {995, 2000, 100}, {1002, 2000, 99.95}, {1035, 2000, 100}, {1020, 2018, 99.95}}},
      {"bridge",  // once round to the left, and 5.5 m higher across the beginning
       "line CL at 1000 2000 azimuth 0 station 0\nstraight 100\narc 188.49556 radius -40\nstraight 100\n"
       "profile 0 100 100 100 288.49556 105.5 388.49556 105.5\n" +
           lines,
       {{1005, 2050, 100}, {1005, 2060, 100}, {1005.9, 2061, 99.955}, {1002, 2059, 99.95}, {980, 2062, 105.45}}},
  };
  for (const auto& road : roads) {
    Clear();
    Fill("job road\n" + road.design + "\n");
    Check(road.points, road.name);
  }
}

// What a section has more than the others lies outside, whatever its code
TEST_F(RoadBusinessTest, SectionsWithMoreThanTheOthers) {
  const std::string road = "F -6 99.95 K -4 100.05 C -4 99.9 A 0 100 C 4 99.9 K 4 100.05 F 6 99.95";
  std::map<int, std::string> sections;
  for (int chainage = 0; chainage <= 240; chainage += 20)
    sections[chainage] = chainage < 160 || chainage > 200 ? road : "B -7 99.95 " + road;
  const std::string
      there = "<Line><Start>2000 1000</Start><End>2100 1000</End></Line>",
      round = "<Curve rot='cw'><Start>2100 1000</Start><Center>2100 1015</Center><End>2100 1030</End></Curve>",
      back = "<Line><Start>2100 1030</Start><End>2000 1030</End></Line>";
  Import(there + round + back, sections);
  Check({{1005, 2070, 100}, {995, 2070, 100}, {1002, 2070, 99.95}, {998, 2070, 99.95}, {1035, 2070, 100}}, "Bend");

  const std::string narrow = "E -4 99.9 A 0 100 E 4 99.9", wide = "E -6 99.4 E -4 99.9 A 0 100 E 4 99.9 E 6 99.4";
  Import("<Line><Start>2000 1000</Start><End>2200 1000</End></Line>", {{0, narrow}, {100, wide}, {200, wide}});
  Check({{997, 2050, 99.925}, {1003, 2050, 99.925}, {995, 2150, 99.65}, {1005, 2150, 99.65}},
        "A code that comes twice");
}

// Each object answers for its own layer; a design that comes again under the same names counts from the next point on
TEST_F(RoadBusinessTest, TwoCallersAndARevisedDesign) {
  const RoadS road{0, 300};
  const std::string whole =
      road.Describe() +
      "parallel D1 of CL -4 -0.6\nparallel D2 of CL 4 -0.6\nlayer Base centreline CL lines D1 (CL) D2\n";
  Fill(whole);
  RoadBusinessC top, base;
  const auto load = [](RoadBusinessC& business, const wchar_t* name) {
    for (const auto& layer : business.LoadLayers())
      if (layer.Name == StringC(name)) return bool(business.LoadLayer(layer.UniqueId, ABL::AppSystemInfoC::JM_RoadJob));
    return false;
  };
  ASSERT_TRUE(load(top, L"Top") && load(base, L"Base"));
  const GMP::Point3DC point = road.At(1050, 2, 0);
  const auto measure = [&](RoadBusinessC& business) {
    return business.CalculateProjection(point)->GetDouble(MVI_ActVosPntLay).GetDbl();
  };
  EXPECT_NEAR(measure(base), 0.6, 1e-6);
  EXPECT_NEAR(measure(top), 0.05, 1e-6);
  EXPECT_NEAR(measure(base), 0.6, 1e-6);

  Clear();
  Fill(road.Describe(0.02));  // without a base
  EXPECT_NEAR(measure(top), 0.04, 1e-6);
  EXPECT_FALSE(base.CalculateProjection(point)) << "its layer has gone";
  EXPECT_FALSE(base.LoadLayer(99, ABL::AppSystemInfoC::JM_RoadJob));
  Clear();
  Fill(whole);
  EXPECT_NEAR(measure(base), 0.6, 1e-6);
  job = ABL::AblTestC::NewJob("Next road", ABL::AppSystemInfoC::JM_RoadJob);
  Fill(road.Describe(0.02));
  EXPECT_EQ(top.LoadLayers().size(), 1u) << "those that can be chosen now";
  EXPECT_NEAR(measure(top), 0.05, 1e-6) << "the one that was loaded";
  ASSERT_TRUE(load(top, L"Top"));
  EXPECT_NEAR(measure(top), 0.04, 1e-6) << "the next one";
}

// Out of the design there is no number that looks like a result
TEST_F(RoadBusinessTest, PointsWithoutAnAnswer) {
  RoadBusinessC business;
  EXPECT_TRUE(business.LoadLayers().empty());
  EXPECT_FALSE(business.CalculateProjection({0, 0, 0}));
  Fill(
      "job road\nline CL at 0 0 azimuth 0 station 0\nstraight 50\ngap 20\nstraight 50\nprofile 0 10 120 10\n"
      "parallel R of CL 4 -0.1\nlayer Top centreline CL lines CL R\nline Flat at 0 0 azimuth 0 station 0\n"
      "straight 50\nlayer Plan centreline Flat lines Flat\n");
  const auto layers = business.LoadLayers();
  ASSERT_EQ(layers.size(), 2u);
  for (const auto& layer : layers) {
    ASSERT_TRUE(business.LoadLayer(layer.UniqueId, ABL::AppSystemInfoC::JM_RoadJob));
    const double north = layer.Name == StringC(L"Top") ? 60 : 20;  // in the gap; beside a line without heights
    const auto* values = business.CalculateProjection({2, north, 11});
    ASSERT_TRUE(values);
    for (int item : {MVI_ActVosPntLay, MVI_ActSosPnt, MVI_DesHgt, MVI_ActVosPntCtl})
      EXPECT_FALSE(values->GetDouble(item).IsValid()) << item;
  }
  const uint32_t plan = layers[1].UniqueId;
  ABL::WriteToJob(job, [&] {
    return SetLineRole(*job, plan, uint32_t(layers[1].CentrelineId), ODM::DbLayerMemberC::LR_Centreline, false);
  });
  EXPECT_FALSE(business.CalculateProjection({2, 20, 11}) || business.LoadLayer(plan, ABL::AppSystemInfoC::JM_RoadJob));
}
}
