#include <fstream>

#include "DesignTest.h"
#include "design/Import.h"
#include "geometry/Rlx.h"
#include "gui/Config.h"

namespace RCL {
namespace {
class ImportTest : public DesignTest {
 protected:
  bool Import(const char* name, const std::string& text) {
    std::ofstream(host.Root() / name) << text;
    return DesignImporterC().Import(host.Root() / name, *job, report);
  }
  static std::string Road(const std::string& geometry, const std::string& rest = "", const char* unit = "meter") {
    return "<?xml version='1.0'?><LandXML xmlns='http://www.landxml.org/schema/LandXML-1.2' "
           "version='1.2'><Units><Metric linearUnit='" +
           std::string(unit) + "'/></Units><Alignments><Alignment name='A1' length='200' staStart='500'><CoordGeom>" +
           geometry + "</CoordGeom>" + rest + "</Alignment></Alignments></LandXML>";
  }
  // An edge 3 m to the right, from the start at 500
  static std::string EdgeTo(const std::string& station) {
    const auto section = [](const std::string& at) {
      return "<CrossSect sta='" + at +
             "'><DesignCrossSectSurf name='Top'><CrossSectPnt desc='Edge'>3 9</CrossSectPnt></DesignCrossSectSurf>"
             "</CrossSect>";
    };
    const std::string ground = "<CrossSect sta='510'><CrossSectSurf name='Ground'/></CrossSect>";
    return "<CrossSects>" + section("500") + ground + section(station) + "</CrossSects>";
  }
  DesignImporterC::ReportS report;
};
const std::string LINE = "<Line><Start>1000 2000</Start><End>1000 2100</End></Line>";
}

TEST_F(ImportTest, RoadWithSections) {
  const auto section = [](int station, double width) {
    const std::string w = std::to_string(width);
    return "<CrossSect sta='" + std::to_string(station) +
           "'><DesignCrossSectSurf name='Top'><CrossSectPnt code='Edge'>-" + w +
           " 49.9</CrossSectPnt><CrossSectPnt code='Edge'>" + w +
           " 49.9</CrossSectPnt></DesignCrossSectSurf></CrossSect>";
  };
  // 100 m to the east, then a quarter of a circle to the left
  ASSERT_TRUE(Import(
      "road.xml",
      Road(LINE + "<Curve rot='ccw'><Start>1000 2100</Start><Center>1100 2100</Center><End>1100 2200</End></Curve>",
           "<Profile><ProfAlign name=''><PVI>500 50</PVI><ParaCurve length='40'>550 51</ParaCurve><PVI>757.08 "
           "51</PVI></ProfAlign></Profile>"
           "<StaEquation staAhead='1000' staBack='560' staInternal='560'/><StaEquation staAhead='3000' "
           "staInternal='600'/><CrossSects>" +
               section(500, 3) + section(600, 5) + section(700, 5) + "</CrossSects>")))
      << report.warnings.front();
  EXPECT_EQ(report.layers, 1);
  EXPECT_EQ(report.lines, 3);
  EXPECT_EQ(job->GetJob()->GetSubKind(), ODM::DbJobC::SK_Road);
  const auto layer = LoadLayer(*job, L"Top");
  ASSERT_TRUE(layer && layer->GetCentreline());
  const auto& centre = *layer->GetCentreline();
  EXPECT_NEAR(centre.GetLength().GetDbl(), 100 + 50 * PI, 1e-6);
  const auto place = Compute(centre, 50, 2);
  EXPECT_NEAR(place->GetPoint().GetX(), 2050, 1e-9);  // coordinates in the file are northing first
  EXPECT_NEAR(place->GetPoint().GetY(), 998, 1e-9);
  EXPECT_NEAR(place->GetPoint().GetZ(), 51 - 0.02 * 40 / 8, 1e-9);
  ChainageC chainage;
  centre.GetChainage(chainage, 70.0);
  EXPECT_EQ(chainage, ChainageC(1010, 1));
  centre.GetChainage(chainage, 110.0);
  EXPECT_EQ(chainage, ChainageC(3010, 2));
  const auto& left = *layer->GetStringline(0, LayerC::LS_WithoutCentreline);
  EXPECT_EQ(left.GetName(), StringC(L"Edge L"));
  const auto base = Compute(centre, 150);  // on the arc, half way between two sections
  const auto edge = Project(left, base->GetPoint().GetX(), base->GetPoint().GetY());
  EXPECT_NEAR(edge->GetOffset().GetDbl(), 5, 5e-3);
}

// 100.0004 m long: the last peg of a road needs a height, too
TEST_F(ImportTest, ProfileWithFewDecimalsReachesTheEnds) {
  ASSERT_TRUE(Import("short.xml", Road("<Line><Start>1000 2000</Start><End>1000 2100.0004</End></Line>",
                                       "<Profile><ProfAlign name=''><PVI>500.001 50</PVI><PVI>600 52</PVI></ProfAlign>"
                                       "</Profile>")));
  const auto axis = job->FindFeature(L"A1", 1u << ODM::DbFeatureC::FK_Line3D)->GetGeometry();
  const auto& profile = *PtrCast<GMP::Polyline3DC>(axis)->GetProfile();
  EXPECT_NEAR(profile.GetFromPoint()->GetX(), 0, 1e-9);
  EXPECT_NEAR(profile.GetToPoint()->GetX(), 100.0004, 1e-9);
}

// The first may be the ground as it is: cross sections tell
TEST_F(ImportTest, WithEachProfileAnAxisIsALineOfItsOwn) {
  const auto profile = [](const std::string& name, const std::string& height) {
    return "<ProfAlign name='" + name + "'><PVI>500 " + height + "</PVI><PVI>600 " + height + "</PVI></ProfAlign>";
  };
  const std::string broken = "<ProfAlign name='Old'><PVI>500 1</PVI></ProfAlign>";
  ASSERT_TRUE(Import(
      "two.xml", Road(LINE, "<Profile>" + profile("Ground", "40") + broken + profile("Design", "50") + "</Profile>")));
  for (const auto& [name, height] : {std::pair(L"A1", 40), {L"A1 Design", 50}}) {
    const auto layer = LoadLayer(*job, name);
    ASSERT_TRUE(layer && layer->GetCentreline());
    EXPECT_NEAR(Compute(*layer->GetCentreline(), 30)->GetPoint().GetZ(), height, 1e-9);
  }
  job = ODM::DbDatabaseC::OpenInMemory(L"Road");
  ASSERT_TRUE(Import("road.xml", Road(LINE, "<Profile>" + profile("Ground", "40") + profile("Design", "9") +
                                                "</Profile>" + EdgeTo("600"))));
  EXPECT_NEAR(Compute(*LoadLayer(*job, L"Top")->GetCentreline(), 30)->GetPoint().GetZ(), 9, 1e-9);
}

TEST_F(ImportTest, AKerbHasTheHeightsOfItsPoints) {
  const auto import = [&](const std::string& from, const std::string& to) {
    job = ODM::DbDatabaseC::OpenInMemory(L"Road");
    EXPECT_TRUE(
        Import("kerb.xml", Road("<Line><Start>1000 2000 " + from + "</Start><End>1000 2100 " + to + "</End></Line>")));
    return Compute(*LoadLayer(*job, L"A1")->GetCentreline(), 25)->GetPoint().GetZ();
  };
  EXPECT_NEAR(import("50", "52"), 50.5, 1e-9);
  EXPECT_NEAR(import("0.000", "2"), 0.5, 1e-9) << "from the floor of a building";
  EXPECT_TRUE(std::isnan(import("0.000", "0.000"))) << "a plan has none";
}

// Those that touch each other overlap by some millimetres, as a file has no more decimals. Two decimals say little of
// how much a road bends
TEST_F(ImportTest, VerticalCurves) {
  const struct {
    std::string points;
    double distance, height, length, end, precision;
  } profiles[] = {
      {"<PVI>500 50</PVI><CircCurve radius='2000'>569.989 51.4</CircCurve>"
       "<CircCurve radius='1000'>639.954 49.301</CircCurve><PVI>659.951 49.501</PVI>",
       69.989, 51.4 - 50 * 50 / 4000.0, 159.951, 49.501, 1e-3},
      {"<PVI>500 100</PVI><PVI>500 100</PVI><CircCurve radius='2000' length='18.31'>509.16 99.98</CircCurve>"
       "<CircCurve radius='1000' length='32.84'>536.06 99.66</CircCurve><PVI>556.69 98.73</PVI>",
       36.06, 99.522, 56.69, 98.73, 5e-3},
      {"<PVI>500 50</PVI><UnsymParaCurve lengthIn='20' lengthOut='60'>550 51</UnsymParaCurve><PVI>650 49</PVI>", 50,
       50.7, 150, 49, 1e-9}};
  for (const auto& [points, distance, height, length, end, precision] : profiles) {
    job = ODM::DbDatabaseC::OpenInMemory(L"Road");
    ASSERT_TRUE(Import(
        "hills.xml", Road("<Line><Start>1000 2000</Start><End>1000 " + std::to_string(2000 + length) + "</End></Line>",
                          "<Profile><ProfAlign name=''>" + points + "</ProfAlign></Profile>")))
        << report.warnings.front();
    const auto layer = LoadLayer(*job, L"A1");
    const auto& line = *layer->GetCentreline();
    EXPECT_NEAR(Compute(line, distance)->GetPoint().GetZ(), height, precision);
    EXPECT_NEAR(Compute(line, length)->GetPoint().GetZ(), end, precision);
  }
  // Two metres too long: squeezed in, the curve would lie 6 cm too high
  EXPECT_FALSE(Import("hill.xml", Road(LINE,
                                       "<Profile><ProfAlign name=''><PVI>500 50</PVI><ParaCurve length='96'>550 53"
                                       "</ParaCurve><PVI>596 50</PVI></ProfAlign></Profile>")));
}

// A kerb that begins later has its place among the others, and the axis is no part of the surface. Offsets carry the
// rounding errors of the program that wrote them
TEST_F(ImportTest, LinesStandFromLeftToRight) {
  const auto section = [](int station, const std::vector<std::pair<const char*, const char*>>& points) {
    std::string text = "<CrossSect sta='" + std::to_string(station) + "'><DesignCrossSectSurf name='Top'>";
    for (const auto& [code, place] : points)
      text += std::string("<CrossSectPnt code='") + code + "'>" + place + "</CrossSectPnt>";
    return text + "</DesignCrossSectSurf></CrossSect>";
  };
  std::string sections = section(500, {{"Back", "-6 9"}, {"Crown", "0 9"}, {"Back", "6 9"}});
  for (int station : {540, 600})
    sections += section(station, {{"Back", "-6 9"},
                                  {"Kerb", "-4 9.1"},
                                  {"Channel", "-4.000000000001 9"},
                                  {"Crown", "-1e-13 9"},
                                  {"Channel", "4 9"},
                                  {"Kerb", "4 9.1"},
                                  {"Back", "6 9"}});
  ASSERT_TRUE(Import("kerb.xml", Road(LINE, "<CrossSects>" + sections + "</CrossSects>"))) << report.warnings.front();
  const auto layer = LoadLayer(*job, L"Top");
  ASSERT_TRUE(layer && layer->GetCentreline());
  EXPECT_FALSE(layer->GetCentreline()->IsInLayerSurface());
  std::map<uint32_t, std::string> names;
  for (size_t i = 0; const auto line = layer->GetStringline(i, LayerC::LS_WithoutCentreline); ++i)
    names[line->GetUniqueId()] = line->GetName().ToUtf8();
  std::string order;
  for (const auto& [id, name] : names) order += name + ", ";
  EXPECT_EQ(order, "Back L, Kerb L, Channel L, Crown, Channel R, Kerb R, Back R, ");
}

// 10 cm thick, written around its body in either sense
TEST_F(ImportTest, ACourseHasATopAndAnUnderside) {
  std::vector<const char*> ring{"-3 8.9", "0 9", "3 8.9", "3 8.8", "0 8.9", "-3 8.8", "-3 8.9"};
  for (int sense = 0; sense < 2; ++sense, std::reverse(ring.begin(), ring.end())) {
    job = ODM::DbDatabaseC::OpenInMemory(L"Road");
    std::string sections;
    for (const char* station : {"500", "600"}) {
      sections += std::string("<CrossSect sta='") + station +
                  "'><DesignCrossSectSurf name='Frostschutzschicht' closedArea='true'>";
      for (const char* point : ring) sections += std::string("<CrossSectPnt code='P'>") + point + "</CrossSectPnt>";
      sections += "</DesignCrossSectSurf></CrossSect>";
    }
    ASSERT_TRUE(Import("body.xml", Road(LINE, "<CrossSects>" + sections + "</CrossSects>")));
    for (const auto& [name, crown] : {std::pair(L"Frostschutzschic", 9.0), {L"Frostschutzs low", 8.9}}) {
      const auto layer = LoadLayer(*job, name);
      ASSERT_TRUE(layer && layer->GetStringlineCount() == 4) << StringC(name).ToUtf8();
      for (size_t i = 0; const auto line = layer->GetStringline(i, LayerC::LS_WithoutCentreline); ++i) {
        const bool isCrown = line->GetName().Find(L"P L") < 0 && line->GetName().Find(L"P R") < 0;
        EXPECT_NEAR(Compute(*line, 50)->GetPoint().GetZ(), isCrown ? crown : crown - 0.1, 1e-9);
      }
    }
  }
}

// One section before the step and one behind it, at one station
TEST_F(ImportTest, ARoadWidensAtOnce) {
  std::string sections;
  const auto add = [&sections](int station, int width) {
    sections += "<CrossSect sta='" + std::to_string(station) +
                "'><DesignCrossSectSurf name='Top'><CrossSectPnt code='Edge'>" + std::to_string(width) +
                " 9</CrossSectPnt></DesignCrossSectSurf></CrossSect>";
  };
  for (int station = 500; station <= 550; station += 2) add(station, 3);
  for (int station = 550; station <= 600; station += 2) add(station, 6);
  ASSERT_TRUE(Import("bay.xml", Road(LINE, "<CrossSects>" + sections + "</CrossSects>")));
  const auto edge = LoadLayer(*job, L"Top")->GetStringline(0, LayerC::LS_WithoutCentreline);
  EXPECT_NEAR(edge->GetLength().GetDbl(), 103, 1e-9);
}

// Islands have kerbs of the same code, the road widens beside them, and the crown lies now left, now right of the axis.
// A gutter gives way to a second one outside, the drain of a path changes sides, and levels beside the axis come and
// go. Earthworks narrow by 3 m where a ditch begins beside them, and a slip road leads aside behind its nose
TEST_F(ImportTest, KerbsAndCrownGoOn) {
  std::string sections;
  for (int station = 500; station <= 600; station += 10) {
    const bool isIsland = station % 50 >= 20 && station % 50 <= 30;
    const std::vector<std::pair<const char*, std::vector<double>>> codes{
        {"Kerb", isIsland ? std::vector{-5., -1., 3., 8.} : std::vector{-5., 5.}},
        {"Crown", {station % 20 ? -0.04 : 0.04}},
        {"Gutter", isIsland ? std::vector{5.5, 5.7, 9.} : std::vector{6., 6.2}},
        {"Drain", {station < 550 ? -1.1 : 1.1}},
        {"Earth", isIsland ? std::vector{3., 4.5, 5.5} : std::vector{6., 7.5}},
        {"Slip", isIsland ? std::vector{3.5, 4., 9.} : std::vector{3.5, 8.}},
        {"Level", isIsland ? std::vector{-5., -1., 0., 5.} : std::vector{-5., 0., 3., 5.}}};
    std::multimap<double, std::string> points;
    for (const auto& [code, offsets] : codes)
      for (const double offset : offsets)
        points.insert({offset, std::string("<CrossSectPnt code='") + code + "'>" + std::to_string(offset) + " 9"});
    sections += "<CrossSect sta='" + std::to_string(station) + "'><DesignCrossSectSurf name='Top'>";
    for (const auto& [offset, point] : points) sections += point + "</CrossSectPnt>";
    sections += "</DesignCrossSectSurf></CrossSect>";
  }
  ASSERT_TRUE(Import("island.xml", Road(LINE, "<CrossSects>" + sections + "</CrossSects>")));
  const auto layer = LoadLayer(*job, L"Top");
  std::map<StringC, std::pair<double, double>> lines;  // where they start, and their length
  for (size_t i = 0; const auto line = layer->GetStringline(i, LayerC::LS_WithoutCentreline); ++i) {
    ChainageC start;
    line->GetChainage(start, 0.0);
    lines[line->GetName()] = {start.GetValue().GetDbl(), std::round(line->GetLength().GetDbl())};
  }
  const decltype(lines) expected{
      {L"Crown R", {500, 100}},   {L"Drain L", {500, 40}},   {L"Drain R", {550, 50}},     {L"Gutter R", {500, 100}},
      {L"Gutter R2", {500, 100}}, {L"Gutter R3", {520, 10}}, {L"Gutter R3-2", {570, 10}}, {L"Level", {500, 100}},
      {L"Level L", {500, 100}},   {L"Level L2", {520, 10}},  {L"Level L2-2", {570, 10}},  {L"Level R", {500, 10}},
      {L"Level R-2", {540, 20}},  {L"Level R-3", {590, 10}}, {L"Level R2", {500, 100}},   {L"Kerb L", {500, 100}},
      {L"Kerb L2", {520, 10}},    {L"Kerb L2-2", {570, 10}}, {L"Kerb R", {500, 102}},     {L"Kerb R2", {520, 10}},
      {L"Kerb R2-2", {570, 10}},  {L"Earth R", {500, 102}},  {L"Earth R2", {500, 102}},   {L"Earth R3", {520, 10}},
      {L"Earth R3-2", {570, 10}}, {L"Slip R", {500, 100}},   {L"Slip R2", {500, 100}},    {L"Slip R3", {520, 10}},
      {L"Slip R3-2", {570, 10}}};
  EXPECT_EQ(lines, expected);
}

TEST_F(ImportTest, PointsWithoutCodesBelongToTheSurface) {
  std::string sections;
  for (const char* station : {"500", "600"})
    sections += std::string("<CrossSect sta='") + station +
                "'><DesignCrossSectSurf name='Top'><CrossSectPnt code='Kerb'>-5 9</CrossSectPnt><CrossSectPnt>-3 "
                "9</CrossSectPnt>"
                "<CrossSectPnt>0 9</CrossSectPnt><CrossSectPnt>3 9</CrossSectPnt></DesignCrossSectSurf></CrossSect>";
  ASSERT_TRUE(Import("plain.xml", Road(LINE, "<CrossSects>" + sections + "</CrossSects>")));
  EXPECT_TRUE(report.warnings.empty());
  for (const wchar_t* name : {L"Kerb L", L"Point L", L"Point", L"Point R"})
    EXPECT_FALSE(job->FindFeature(name, 1u << ODM::DbFeatureC::FK_Line3D).IsNull()) << StringC(name).ToUtf8();
}

// Who stakes a line of the base must not take that of the surface course, which runs above it. Names are short in a job
TEST_F(ImportTest, LinesOfSeveralCoursesSayToWhichTheyBelong) {
  const auto import = [this](const char* code, const std::vector<const char*>& courses) {
    std::string sections;
    for (const char* station : {"500", "600"}) {
      sections += std::string("<CrossSect sta='") + station + "'>";
      for (const char* course : courses)
        sections += std::string("<DesignCrossSectSurf name='") + course + "'><CrossSectPnt code='" + code +
                    "'>3 9</CrossSectPnt></DesignCrossSectSurf>";
      sections += "</CrossSect>";
    }
    return Import("courses.xml", Road(LINE, "<CrossSects>" + sections + "</CrossSects>"));
  };
  ASSERT_TRUE(import("Edge", {"Base", "Top"}) &&
              import("Flowline_Gutter", {"Motorway ramp-Base", "Motorway ramp-Top"}) &&
              import("Flowline_Gutter", {"Lane"}) && import("Edge", {"Asphalt base", "Asphalt binder", "Formation"}) &&
              import("Sidewalk_In_Base'>2 9</CrossSectPnt><CrossSectPnt code='Sidewalk_Out_Base", {"Datum", "Pave"}));
  for (const auto& [layer, name] : {std::pair(L"Base", L"Edge R Base"),
                                    {L"Top", L"Edge R Top"},
                                    {L"Base-2", L"Flowline_ R Base"},
                                    {L"Top-2", L"Flowline_G R Top"},
                                    {L"Lane", L"Flowline_Gutte R"},
                                    {L"Asphalt base", L"Edge R A.base"},
                                    {L"Asphalt binder", L"Edge R A.binder"},
                                    {L"Datum", L"In_Base R Datum"}}) {
    const auto line = LoadLayer(*job, layer)->GetStringline(0, LayerC::LS_WithoutCentreline);
    EXPECT_EQ(line->GetName(), StringC(name));
  }
}

TEST_F(ImportTest, LinesOfSeveralRoadsSayToWhichTheyBelong) {
  const std::pair<const char*, const char*> shortNames("A1", "Ramp"),
      longNames("Northfield bypass axis 2", "Northfield bypass axis 1");
  for (const auto& [main, ramp] : {shortNames, longNames}) {
    std::string file = Road(LINE, EdgeTo("600.01"));
    const size_t first = file.find("<Alignment "), behind = file.find("</Alignments>");
    std::string other = file.substr(first, behind - first);
    file.insert(behind, other.replace(other.find("A1"), 2, ramp) + "<Alignment name='Lane'><CoordGeom>" + LINE +
                            "</CoordGeom></Alignment>");
    file.replace(file.find("A1"), 2, main);
    ASSERT_TRUE(Import("junction.xml", file));
    // What tells lines of one road from each other counts more than the name of the road
    for (size_t at = 0; (at = file.find("'Edge'", at)) != file.npos;) file.replace(at, 6, "'Flowline_Gutter'");
    ASSERT_TRUE(Import("junction.xml", file));
    for (size_t at = 0; (at = file.find("'Top'", at)) != file.npos;) file.replace(at, 5, "'Asphalt base low'");
    ASSERT_TRUE(Import("junction.xml", file));
    const std::string binder =
        "<DesignCrossSectSurf name='Asphalt binder'><CrossSectPnt code='Edge'>3 9</CrossSectPnt>"
        "<CrossSectPnt code='Kerb top'>4 9</CrossSectPnt></DesignCrossSectSurf>";
    for (size_t at = 0; (at = file.find("<DesignCrossSectSurf name='Asphalt base low'", at)) != file.npos;)
      file.insert(at, binder), at += binder.size() + 1;
    ASSERT_TRUE(Import("junction.xml", file));
    std::string gap = "</CrossSect>";  // in the edge
    for (const char* station : {"560", "520", "540"})
      gap += std::string("<CrossSect sta='") + station + "'>" + binder + "</CrossSect>";
    gap.replace(gap.rfind("'Edge'"), 6, "'Sewer'");
    for (size_t at = 0; (at = file.find("</CrossSect><CrossSect sta='510'", at)) != file.npos; at += gap.size())
      file.replace(at, 12, gap);
    ASSERT_TRUE(Import("junction.xml", file));
  }
  for (const wchar_t* name :
       {L"Edge R A1", L"Edge R Ramp", L"Flowline_Gu R A1", L"Flowline_Gu R Ra", L"Northfield byp 1",
        L"Edge R Northfi 1", L"Edge R Northfi 2", L"Flowline_Gu R 1", L"Flowline_Gu R 2", L"Edge R binder A1",
        L"Edge R binder Ra", L"Kerb t R bind A1", L"Kerb t R bind Ra", L"Edge R bind-2 A1", L"Edge R bind-2 Ra"})
    EXPECT_FALSE(job->FindFeature(name, 1u << ODM::DbFeatureC::FK_Line3D).IsNull()) << StringC(name).ToUtf8();
  for (const wchar_t* name :
       {L"Top A1", L"Top Ramp", L"Top Northfield 1", L"Top Northfield 2", L"Asphalt b low A1", L"Asphalt b low Ra"})
    EXPECT_TRUE(LoadLayer(*job, name)) << StringC(name).ToUtf8();
}

TEST_F(ImportTest, ArcsOfTwoDecimalsFitTheirCentre) {  // both ends and the centre are rounded
  ASSERT_TRUE(Import("arc.xml", Road("<Curve rot='cw'><Start>1000.00 2150.01</Start><Center>1000.00 2000.00</Center>"
                                     "<End>893.93 2106.06</End></Curve>")));
  EXPECT_NEAR(LoadLayer(*job, L"A1")->GetCentreline()->GetLength().GetDbl(), 150 * PI / 4, 0.05);
}

// The edge of a roundabout: 15 m around its centre
TEST_F(ImportTest, LinesFollowNarrowArcs) {
  ASSERT_TRUE(Import("narrow.xml", Road("<Curve rot='ccw'><Start>1000 2000</Start><Center>1012 2000</Center>"
                                        "<End>1012 2012</End></Curve>",
                                        EdgeTo("518.85"))));
  const auto edge = LoadLayer(*job, L"Top")->GetStringline(0, LayerC::LS_WithoutCentreline);
  EXPECT_EQ(edge->GetPolyline()->GetSegmentCount(), 1);
  constexpr int parts = 40;
  for (int i = 1; i < parts; ++i) {
    const double angle = i * PI / 2 / parts;
    const auto foot = Project(*edge, 2000 + 15 * std::sin(angle), 1012 - 15 * std::cos(angle));
    EXPECT_NEAR(foot->GetOffset().GetDbl(), 0, 2e-3);
  }
}

// The same file is a road for a road job, and a tunnel for a tunnel job
TEST_F(ImportTest, ClosedSectionsAreProfilesOfATunnel) {
  const auto point = [](double offset, double height) {
    return "<CrossSectPnt code='P'>" + std::to_string(offset) + " " + std::to_string(height) + "</CrossSectPnt>";
  };
  const std::string tube =
      Road(LINE,
           "<Profile><ProfAlign name=''><PVI>500 50</PVI><PVI>600 52</PVI></ProfAlign></Profile><CrossSects>"
           "<CrossSect sta='550'><DesignCrossSectSurf name='Tube' closedArea='true'>" +
               point(-3, 51) + point(-3, 55) + point(0, 57) + point(3, 55) + point(3, 51) +
               "</DesignCrossSectSurf></CrossSect></CrossSects>");
  {
    ODM::DbTransactionC transaction(job.Get());
    transaction.Begin();
    job->GetJob()->SetKind(ODM::DbJobC::SK_Tunnel);
    transaction.Commit();
  }
  ASSERT_TRUE(Import("tube.xml", tube)) << report.warnings.front();
  const auto layer = LoadLayer(*job, L"Tube");
  ASSERT_TRUE(layer && layer->GetCentreline());
  ASSERT_EQ(layer->GetStringlineCount(), 3u);  // the axis, and the one section at both ends
  std::set<double> chainages;
  for (size_t i = 0; i < 2; ++i) {
    const auto profile = layer->GetStringline(i, LayerC::LS_WithoutCentreline);
    const auto curve = profile->GetProfileCurve();
    ASSERT_TRUE(curve);
    EXPECT_EQ(curve->GetSegmentCount(), 5);
    EXPECT_NEAR(curve->GetFromPoint()->GetX(), -3, 1e-9);
    EXPECT_NEAR(curve->GetFromPoint()->GetY(), 0, 1e-9);  // above the axis
    ChainageInfoC info;
    ASSERT_TRUE(profile->GetChainageInfo(info));
    chainages.insert(info.GetStart().GetDbl());
  }
  EXPECT_EQ(chainages, (std::set<double>{500, 600}));

  std::string withoutShoulders = tube;
  withoutShoulders.insert(tube.find("</CrossSects>"),
                          "<CrossSect sta='580'><DesignCrossSectSurf name='Tube' closedArea='true'>" + point(-3, 51) +
                              point(0, 57) + point(3, 51) + "</DesignCrossSectSurf></CrossSect>");
  const std::string closed = " closedArea='true'";
  for (const bool isOpen : {false, true}) {  // a vault without its floor has lines, too
    while (isOpen && withoutShoulders.find(closed) != std::string::npos)
      withoutShoulders.erase(withoutShoulders.find(closed), closed.size());
    ASSERT_TRUE(Import("shoulders.xml", withoutShoulders));
    EXPECT_EQ(report.warnings.size(), 1u) << "nothing can be compared between the two";
  }

  job = ODM::DbDatabaseC::OpenInMemory(L"Road");
  ASSERT_TRUE(Import("tube.xml", tube));
  EXPECT_EQ(job->GetJob()->GetSubKind(), ODM::DbJobC::SK_Road);
  for (size_t i = 0; const auto line = LoadLayer(*job, L"Tube")->GetStringline(i); ++i)
    EXPECT_FALSE(line->HasProfile() && line->GetProfileCurve());
}

// Of two tubes, each with a closed and an open profile. Each section begins at another corner, the second one runs the
// other way round
TEST_F(ImportTest, TubesLeadFromCornerToCorner) {
  using OutlineT = std::vector<std::pair<int, int>>;
  const auto addSurface = [](const char* name, const OutlineT& outline, bool isClosed) {
    std::string surface =
        std::string("<DesignCrossSectSurf name='") + name + (isClosed ? "' closedArea='true'>" : "'>");
    for (const auto& [offset, height] : outline)
      surface += "<CrossSectPnt code='P'>" + std::to_string(offset) + " " + std::to_string(height) + "</CrossSectPnt>";
    return surface + "</DesignCrossSectSurf>";
  };
  const OutlineT vault{{-3, 0}, {-3, 4}, {0, 6}, {3, 4}, {3, 0}}, outside{{-4, 0}, {0, 7}, {4, 0}},
      arch{{-3, 0}, {0, 6}, {4, 0}};
  std::string sections;
  for (int i = 0; i < 3; ++i) {
    OutlineT closed = vault, open = arch;
    std::rotate(closed.begin(), closed.begin() + i, closed.end());
    if (i == 1) std::ranges::reverse(closed), std::ranges::reverse(open);
    sections += "<CrossSect sta='" + std::to_string(500 + 50 * i) + "'>" + addSurface("Tube", closed, true) +
                addSurface("Tube", outside, true) + addSurface("Arch", open, false) +
                addSurface("Road", {{-3, 1}, {0, 1}, {3, 1}}, false) + "</CrossSect>";
  }
  std::string tubes = Road(LINE, "<CrossSects>" + sections + "</CrossSects>");
  const size_t first = tubes.find("<Alignment "), end = tubes.find("</Alignments>");
  std::string other = tubes.substr(first, end - first);
  other.replace(other.find("A1"), 2, "A2");
  tubes.insert(end, other);
  ODM::DbTransactionC transaction(job.Get());
  transaction.Begin();
  job->GetJob()->SetKind(ODM::DbJobC::SK_Tunnel);
  transaction.Commit();
  ASSERT_TRUE(Import("tubes.xml", tubes)) << report.warnings.front();
  EXPECT_EQ(report.warnings,
            std::vector<std::string>{"The axis of a tunnel has no heights: nothing can be compared with the tunnel"});
  for (size_t i = 0; const auto line = LoadLayer(*job, L"Road A1")->GetStringline(i); ++i)
    EXPECT_FALSE(line->GetProfileCurve());
  for (const auto& [name, outline] :
       {std::pair(L"Tube A1", vault), {L"Tube A2", vault}, {L"Tube 2 A1", outside}, {L"Arch A1", arch}}) {
    const auto layer = LoadLayer(*job, name);
    ASSERT_TRUE(layer) << StringC(name).ToUtf8();
    size_t profiles = 0;
    for (size_t i = 0; const auto line = layer->GetStringline(i, LayerC::LS_WithoutCentreline); ++i) {
      const auto curve = line->GetProfileCurve();
      if (!curve) continue;
      ++profiles;
      ASSERT_EQ(curve->GetSegmentCount(), int(outline.size() - (outline == arch)));
      EXPECT_EQ(curve->GetFromPoint()->GetX(), outline.front().first);
      Ptr<GMP::SegmentC> segment;
      ASSERT_EQ(curve->GetSegment(0, segment), 0);
      EXPECT_EQ(segment->GetToPoint()->GetY(), outline[1].second);
    }
    EXPECT_EQ(profiles, 3u);
  }
}

TEST_F(ImportTest, FolderOfAlignmentsAndProfiles) {
  const auto folder = host.Root() / "Ring road";
  std::filesystem::create_directories(folder);
  const auto element = [](double station, double east, const char* kind) {
    return RLX::LineWriterC()
               .AddValue(11, station, RLX::RU_TenthMillimetre)
               .AddWord(73, L"0")
               .AddValue(81, east, RLX::RU_TenthMillimetre)
               .AddValue(82, 2000, RLX::RU_TenthMillimetre)
               .AddWord(71, StringC(kind))
               .AddValue(72, 0, RLX::RU_TenthMillimetre)
               .TakeLine()
               .ToUtf8() +
           "\r\n";
  };
  const std::string road = "42....+HZALIGNM 43....+STACOORD 41....+00AXIS01 \r\n" + element(500, 1000, "STRAIGHT") +
                           element(599.9996, 1099.9996, "STRAIGHT") + element(600, 1100, "STRAIGHT") +
                           element(700, 1200, "EOP");
  std::ofstream(folder / "ALN01.RLX") << road;
  std::ofstream(folder / "PRF01.RLX")
      << "42....+0VALIGNM 43....+STACOORD 41....+00000001 \n11....+00500000 83...0+00100000 71....+STRAIGHT \n"
         "11....+00700000 83...0+00102000 71....+00000EOP \n";
  ASSERT_TRUE(DesignImporterC().Import(folder, *job, report)) << report.warnings.front();
  const auto layer = LoadLayer(*job, L"Ring road");
  ASSERT_TRUE(layer && layer->GetCentreline());
  EXPECT_NEAR(Compute(*layer->GetCentreline(), 50)->GetPoint().GetZ(), 100.5, 1e-9);
  EXPECT_EQ(layer->GetCentreline()->GetPolyline()->GetSegmentCount(), 2);  // the shortest went to its neighbour
  EXPECT_EQ(layer->GetCentreline()->GetPolyline()->GetPathCount(), 1);
  ChainageC chainage;
  layer->GetCentreline()->GetChainage(chainage, 50.0);
  EXPECT_EQ(chainage, ChainageC(550, 0));
  std::ofstream(folder / "ALN02.RLX") << road.substr(0, road.size() / 2);
  EXPECT_FALSE(DesignImporterC().Import(folder, *job, report));
  EXPECT_EQ(report.warnings.size(), 1u);
}

TEST_F(ImportTest, DamageLeavesNothing) {
  const std::string spiral =
      "<Spiral length='60' radiusStart='INF' radiusEnd='300' rot='cw' spiType='clothoid'><Start>1000 "
      "2100</Start><PI>1000 2140</PI>";
  const std::pair<std::string, const char*> files[] = {
      {Road(LINE).substr(0, 250), "cut off"},
      {Road(LINE, "", "millimeter"), "millimeter"},
      {Road("<Line><Start>1000 2x00</Start><End>1000 2100</End></Line>"), "2x00"},
      {Road("<Line><Start>1000 2000</Start></Line>"), "without its ends"},
      {Road("<Line><Start>1e308 2000</Start><End>1000 2100</End></Line>"), "too large"},
      {Road("<Curve rot='cv'><Start>1000 2100</Start><Center>1100 2100</Center><End>1100 2200</End></Curve>"), "cv"},
      {Road(LINE + spiral + "<End>1000 2160</End></Spiral>"), "spiral"},
      {Road("<Line><Start>1000 2000</Start><End>1000 2100</End></Line>",
            "<Profile><ProfAlign><PVI>500 1</PVI><PVI>400 1</PVI></ProfAlign></Profile>"),
       "profile"},
      {"<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><Surfaces><Surface "
       "name='S'><Definition><Pnts><P id='1'>0 0 0</P></Pnts>"
       "<Faces><F>1 2 3</F></Faces></Definition></Surface></Surfaces></LandXML>",
       "not there"},
      {"<LandXML version='1.2'><Pnts><P id='1'>0 0 0</P><F>1 1 1</F></Pnts></LandXML>", "two kinds"}};
  for (const auto& [text, reason] : files) {
    EXPECT_FALSE(Import("bad.xml", text));
    ASSERT_EQ(report.warnings.size(), 1u);
    EXPECT_NE(report.warnings[0].find(reason), std::string::npos) << report.warnings[0];
  }
  EXPECT_EQ(ODM::DbFeatureExtentC(*job).Count(), 0u);
}

TEST_F(ImportTest, SectionsFarApart) {  // a lost decimal point
  std::string sections;
  for (int i = 0; i <= 60; ++i)
    sections +=
        "<CrossSect sta='" + std::to_string(i * 160000) +
        "'><DesignCrossSectSurf name='T'><CrossSectPnt code='E'>3 1</CrossSectPnt></DesignCrossSectSurf></CrossSect>";
  std::string text =
      Road("<Line><Start>0 0</Start><End>0 9600000</End></Line>", "<CrossSects>" + sections + "</CrossSects>");
  text.replace(text.find("staStart='500'"), 14, "staStart='0'");
  ASSERT_TRUE(Import("far.xml", text)) << report.warnings.front();
  EXPECT_EQ(LoadLayer(*job, L"T")->GetStringline(0, LayerC::LS_WithoutCentreline)->GetPolyline()->GetSegmentCount(),
            60);
}

TEST_F(ImportTest, UnknownSpiralsLeaveTheirAlignmentOut) {
  EXPECT_FALSE(Import(
      "sine.xml",
      Road(LINE +
           "<Spiral length='60' radiusStart='INF' radiusEnd='300' rot='cw' spiType='sinusoid'><Start>1000 2100</Start>"
           "<PI>1000 2140</PI><End>998 2160</End></Spiral>")));
  EXPECT_NE(report.warnings.front().find("sinusoid"), std::string::npos);
}

TEST_F(ImportTest, SurfaceInFeet) {
  ASSERT_TRUE(
      Import("dtm.xml",
             "<LandXML version='1.1'><Units><Imperial linearUnit='USSurveyFoot'/></Units><Surfaces><Surface "
             "name='Ground'><Definition surfType='TIN'>"
             "<Pnts><P id='1'>0 0 3937</P><P id='2'>3937 0 3937</P><P id='3'>0 3937 3937</P><P id='4'>3937 3937 "
             "3937</P></Pnts><Faces><F>1 2 4 3</F><F i='1'>1 2 3</F></Faces>"
             "</Definition></Surface></Surfaces></LandXML>"));
  EXPECT_EQ(report.triangles, 2);
  EXPECT_EQ(job->GetJob()->GetKind(), 7);
  Ptr<GMP::TerrainModelC> terrain;
  double height = 0;
  ASSERT_TRUE(LoadTerrainModel(*job, terrain));
  ASSERT_EQ(terrain->GetHeight(100, 1000, height), 0);
  EXPECT_NEAR(height, 1200, 1e-9);
}

TEST_F(ImportTest, SurfaceWithNamedPointsBeforeItsUnits) {
  const std::string head = "<LandXML version='1.2'><Surfaces><Surface name='S'><Definition><Pnts><P id='7'>0 0 0</P>",
                    rest = "<P id='07'>0 10 0</P><P id='A'>10 0 0</P></Pnts><Faces><F>7 07 A</F></Faces></Definition>",
                    tail = "</Surface></Surfaces><Units><Imperial linearUnit='foot'/></Units></LandXML>";
  ASSERT_TRUE(Import("named.xml", head + rest + tail)) << report.warnings.front();
  Ptr<GMP::TerrainModelC> terrain;
  GMP::ExtentC extent;
  ASSERT_TRUE(LoadTerrainModel(*job, terrain) && terrain->GetExtent(extent) == 0);
  EXPECT_NEAR(extent.GetMax().GetX(), 3.048, 1e-9);
  EXPECT_FALSE(Import("bad.xml", head + "<P id='8'>0 1x 0</P>" + rest + tail));
  EXPECT_NE(report.warnings[0].find("1x"), std::string::npos);
}

TEST_F(ImportTest, Drawing) {
  const std::string polyline =
      "0\nPOLYLINE\n8\nKerb\n70\n12\n0\nVERTEX\n8\nKerb\n10\n50\n20\n70\n30\n9\n70\n48\n"  // shapes a spline
      "0\nVERTEX\n8\nKerb\n10\n1\n20\n2\n30\n3\n0\nVERTEX\n8\nKerb\n10\n11\n20\n2\n30\n4\n"
      "0\nSEQEND\n";
  const std::string face =
      "0\n3DFACE\n8\nGround\n10\n0\n20\n0\n30\n5\n11\n9\n21\n0\n31\n5\n12\n9\n22\n9\n32\n5\n13\n0\n23\n9\n33\n5\n";
  const std::string head = "0\nSECTION\n2\nENTITIES\n", tail = "0\nENDSEC\n0\nEOF\n";
  EXPECT_FALSE(Import("site.dxf", head + polyline + face));
  std::string spoilt = face;
  spoilt.replace(spoilt.find("31\n5"), 4, "31\n4l2");
  EXPECT_FALSE(Import("site.dxf", head + spoilt + tail)) << "a height that can't be read isn't zero";
  ASSERT_TRUE(Import("site.dxf", head + polyline + face + "0\nTEXT\n8\n0\n1\nHello\n" + tail));
  EXPECT_EQ(report.lines, 1);
  EXPECT_EQ(report.triangles, 2);
  EXPECT_EQ(report.warnings, std::vector<std::string>{"1 TEXT are left out"});
  const auto line = LoadLayer(*job, L"Kerb")->GetStringline(0);
  EXPECT_NEAR(Compute(*line, 5)->GetPoint().GetZ(), 3.5, 1e-9);

  std::string flat = polyline;
  for (const char* height : {"30\n3", "30\n4"}) flat.replace(flat.find(height), 4, "30\n0");
  flat.replace(flat.find("Kerb"), 4, "Plan");
  ASSERT_TRUE(Import("flat.dxf", head + flat + tail));
  EXPECT_TRUE(std::isnan(Compute(*LoadLayer(*job, L"Plan")->GetStringline(0), 5)->GetPoint().GetZ()));
  EXPECT_FALSE(Import("lines.dxf", head + "0\nLINE\n8\n0\n10\n1\n20\n2\n11\n3\n21\n4\n" + tail));
  EXPECT_TRUE(report.warnings.front().starts_with("The drawing has neither 3D polylines nor faces"));

  GUI::ConfigC::Instance()->SetDistanceUnit(3);  // US survey feet
  const std::string feet = "0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n     2\n0\nENDSEC\n";
  ASSERT_TRUE(Import("feet.dxf", feet + head + polyline + tail));
  EXPECT_NEAR(LoadLayer(*job, L"Kerb-2")->GetStringline(0)->GetLength().GetDbl(), 10 * 1200 / 3937.0, 1e-9);
  GUI::ConfigC::Instance()->SetDistanceUnit(0);

  std::string polish = polyline;  // a layer in the letters of two countries, after a byte-order mark
  polish.replace(polish.find("Kerb"), 4, "\xA3\xB9k\\U+0430");
  const std::string header =
      "\xEF\xBB\xBF"
      "0\nSECTION\n2\nHEADER\n9\n$DWGCODEPAGE\n3\nANSI_1250\n0\nENDSEC\n";
  ASSERT_TRUE(Import("polish.dxf", header + head + polish + tail));
  EXPECT_TRUE(LoadLayer(*job, L"\u0141\u0105k\u0430"));
  ASSERT_TRUE(Import("open.dxf", head + polyline.substr(0, polyline.find("0\nSEQEND")) + tail));
  EXPECT_EQ(report.lines, 1) << "also without the mark at its end";
}

TEST_F(ImportTest, PointsOfAPlanHaveNoHeights) {
  for (const auto& [height, isPlan] : {std::pair("0.000", true), {"50", false}}) {
    std::ofstream(host.Root() / "points.xml")
        << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><CgPoints><CgPoint name='A'>1 2 "
           "0</CgPoint>"
           "<CgPoint name='B'>1 9 "
        << height
        << "</CgPoint></CgPoints><PlanFeatures><PlanFeature name='Axis'><CoordGeom><Line><Start pntRef='A'/>"
           "<End pntRef='B'/></Line></CoordGeom></PlanFeature></PlanFeatures></LandXML>";
    SurveyS survey;
    ASSERT_TRUE(ReadSurvey(host.Root() / "points.xml", survey));
    EXPECT_EQ(std::isnan(survey.points[0].place.GetZ()), isPlan);
    const auto& start = *survey.lines[0].line->GetFromPoint();
    EXPECT_EQ(std::isnan(start.GetZ()), isPlan);
    EXPECT_EQ(start.GetID(), 1);
  }
}

TEST_F(ImportTest, ASurveyTellsThatTheRoadBesideItIsLeftOut) {
  for (const auto& [road, isTold] : {std::pair("<Alignment name='Drive'/>", true), {"", false}}) {
    std::ofstream(host.Root() / "site.xml")
        << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><CgPoints><CgPoint name='A'>1 2 3"
           "</CgPoint></CgPoints><Alignments>"
        << road << "</Alignments></LandXML>";
    SurveyS survey;
    ASSERT_TRUE(ReadSurvey(host.Root() / "site.xml", survey));
    EXPECT_EQ(survey.warnings.size(), size_t(isTold));
  }
}

TEST_F(ImportTest, ALineThatIsLeftOutTakesItsCodeAlong) {
  std::ofstream(host.Root() / "fences.xml")
      << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><PlanFeatures>"
         "<PlanFeature name='Fence'><CoordGeom><Bend/></CoordGeom></PlanFeature>"
         "<PlanFeature name='Fence'><CoordGeom><Line><Start>1 1</Start><End>2 2</End></Line></CoordGeom></PlanFeature>"
         "</PlanFeatures><TesselLandXML><PlanFeature name='Fence'><LineCode code='WOOD'/></PlanFeature>"
         "<PlanFeature name='Fence'><LineCode code='WIRE'/></PlanFeature></TesselLandXML></LandXML>";
  SurveyS survey;
  ASSERT_TRUE(ReadSurvey(host.Root() / "fences.xml", survey));
  EXPECT_EQ(survey.lines.at(0).code.name, StringC(L"WIRE"));
  EXPECT_EQ(survey.warnings, std::vector<std::string>{"Fence is left out: Bend is not known"});
}

TEST_F(ImportTest, NamesOfOneStartStayApart) {
  std::string drawing = "0\nSECTION\n2\nENTITIES\n";
  for (const std::string layer :
       {"Site plan$0$Kerb left face", "Site plan$0$Kerb left back", "Site plan$0$Path left back", "C-ROAD-CURB-FACE",
        "C-ROAD-CURB-FACE-L", "Plan north$0$Ditch", "Plan south$0$Ditch", "Main_road_kerb_left_top",
        "Main_road_kerb_left_low", "Main_road_kerb_right_top", "Main_road_kerb_right_low"})
    drawing += "0\nPOLYLINE\n8\n" + layer +
               "\n70\n8\n0\nVERTEX\n10\n1\n20\n2\n30\n3\n0\nVERTEX\n10\n11\n20\n2\n30\n4\n0\nSEQEND\n";
  for (const std::string layer : {"Main road north top", "Main road north subgrade", "Ground"})
    drawing += "0\n3DFACE\n8\n" + layer + "\n10\n0\n20\n0\n30\n5\n11\n9\n21\n0\n31\n5\n12\n9\n22\n9\n32\n5\n";
  ASSERT_TRUE(Import("apart.dxf", drawing + "0\nENDSEC\n0\nEOF\n"));
  std::set<StringC> lines, terrains;
  for (const auto& feature : ODM::DbFeatureExtentC(*job).Select()) {
    if (feature->GetFeatureKind() == ODM::DbFeatureC::FK_Line3D) lines.insert(feature->GetName());
    if (feature->GetFeatureKind() == ODM::DbFeatureC::FK_TerrainModel) terrains.insert(feature->GetName());
  }
  EXPECT_EQ(lines, (std::set<StringC>{L"Kerb left face", L"Kerb left back", L"Path left back", L"C-ROAD-CURB-FACE",
                                      L"C-ROAD-CU FACE-L", L"Plan north$0$Dit", L"Plan south$0$Dit", L"kerb_left_top",
                                      L"kerb_left_low", L"kerb_right_top", L"kerb_right_low"}));
  EXPECT_EQ(terrains, (std::set<StringC>{L"Main road no top", L"Main ro subgrade", L"Ground"}));
}
}
