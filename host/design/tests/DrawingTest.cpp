/*
 * Builds small DXF texts, has the data job read them and checks the shapes, colours, texts and
 * heights that come out, then cuts drawings and a terrain along a line in plan. Entity writes one
 * entity, Drawing wraps entities in a layer table, and Load stores the text and chooses the data
 * job again so that DrawingC reads it. Drawings, hidden layers and the distance unit are shared
 * state that outlasts a single call.
 */
#include <fstream>

#include "DesignTest.h"
#include "app/AblTest.h"
#include "design/Drawing.h"
#include "gui/Config.h"

namespace RCL {
namespace {
// DXF is a run of line pairs, a group code and then its value. The pairs keep their given order
// because codes such as 10 and 20 repeat for each vertex of a polyline.
std::string Entity(const std::string& type, const std::string& layer,
                   const std::vector<std::pair<int, std::string>>& values) {
  std::string text = "0\n" + type + "\n8\n" + layer + "\n";
  for (const auto& [code, value] : values) text += std::to_string(code) + "\n" + value + "\n";
  return text;
}
// Plot has colour 3, green. Old has colour -1, and a negative colour in DXF means that the layer
// is switched off.
std::string Drawing(const std::string& entities) {
  return "0\nSECTION\n2\nTABLES\n0\nLAYER\n2\nPlot\n62\n3\n70\n0\n0\nLAYER\n2\nOld\n62\n-"
         "1\n70\n0\n0\nENDSEC\n0\nSECTION\n2\nENTITIES\n" +
         entities + "0\nENDSEC\n0\nEOF\n";
}
const std::string FACE = Entity("3DFACE", "Ground",
                                {{62, "1"},
                                 {10, "0"},
                                 {20, "0"},
                                 {30, "5"},
                                 {11, "10"},
                                 {21, "0"},
                                 {31, "5"},
                                 {12, "10"},
                                 {22, "10"},
                                 {32, "15"},
                                 {13, "0"},
                                 {23, "10"},
                                 {33, "15"}});

// With that text as the one drawing of the data job.
const std::vector<std::shared_ptr<const DrawingC>>& Load(const std::string& text) {
  constexpr auto role = ABL::AppSystemInfoC::JM_DataJob;
  ODM::DbDatabaseC* data = ABL::AppSystemInfoC::Instance()->GetJobDatabase(role);
  if (!data) data = ABL::AblTestC::NewJob("plan", role);
  const auto folder = (data->GetPath() + data->GetJob()->GetSubFolder()).ToPath() / "Drawings";
  std::filesystem::create_directories(folder);
  // The stream is a temporary and closes at the end of this statement, so the whole text is on
  // disk before the job is chosen again. The fixed name makes each call replace the previous
  // drawing.
  std::ofstream(folder / "site.DXF") << text;
  ABL::AblTestC::ChooseAgain(role);
  return DrawingC::GetAll();
}
}

TEST_F(DesignTest, DrawingHasLayersColoursAndShapes) {
  // a plot of 10 x 10 m whose last side is half a circle, bulging outward
  const std::string plot = Entity("LWPOLYLINE", "Plot",
                                  {{90, "4"},
                                   {70, "1"},
                                   {38, "7"},
                                   {10, "0"},
                                   {20, "0"},
                                   {10, "10"},
                                   {20, "0"},
                                   {10, "10"},
                                   {20, "10"},
                                   {10, "0"},
                                   {20, "10"},
                                   {42, "1"}});
  const std::string text = Drawing(
      plot + FACE +
      Entity("ARC", "Plot",
             {{62, "5"}, {10, "0"}, {20, "0"}, {30, "-4"}, {40, "2"}, {50, "0"}, {51, "90"}, {230, "-1"}}) +
      Entity("POINT", "Old", {{10, "1"}, {20, "1"}}) +
      Entity("LINE", "Plot", {{67, "1"}, {10, "0"}, {20, "0"}, {11, "841"}, {21, "0"}}) +
      Entity("LINE", "Plot", {{10, "x"}, {20, "1"}, {11, "3"}, {21, "1"}}) +
      Entity("MTEXT", "Plot", {{10, "1"}, {20, "2"}, {1, "\\A1;{\\fArial|b0|i0;Well\\P3} \\{\\S1^2;\\L m\\}"}}) +
      Entity("TEXT", "Plot", {{10, "1"}, {20, "2"}, {1, "%%uFloor%%U %%p0.00, %%C300 5%%% %"}}) +
      Entity("POLYLINE", "Plot", {{10, "0"}, {20, "0"}, {30, "8"}}) +  // a contour: its height stands there alone
      Entity("VERTEX", "Plot", {{10, "0"}, {20, "0"}, {30, "0"}}) + Entity("VERTEX", "Plot", {{10, "5"}, {20, "0"}}) +
      Entity("SEQEND", "Plot", {}));
  ASSERT_EQ(Load(text).size(), 1u);
  const auto drawing = DrawingC::GetAll().front();
  // the line without an easting is left out, the layer that is switched off, and the frame of the sheet
  ASSERT_EQ(drawing->GetItems().size(), 6u);
  EXPECT_EQ(drawing->GetLayers().size(), 2u) << "each has something to hide";
  const auto& area = drawing->GetItems()[0];
  EXPECT_EQ(area.kind, DrawingC::DK_Area);
  EXPECT_EQ(area.colour, 0xFF00FF00u);
  // Bulge 1 is the tangent of a quarter of the arc's angle: 4 · 45 = 180 degrees. The plot is
  // closed, so this arc runs from (0, 10) back to (0, 0) and adds half a disc of radius 5.
  EXPECT_NEAR(GMP::Polyline2DC(*PtrCast<GMP::Polyline3DC>(area.shape)).GetArea(), 100 + PI * 25 / 2, 1e-6);
  const auto arc = PtrCast<GMP::Polyline3DC>(drawing->GetItems()[1].shape);
  // The extrusion direction (0, 0, -1) mirrors x and z, so the start at angle 0, (2, 0, -4), lands
  // at (-2, 0, 4).
  EXPECT_NEAR(arc->GetFromPoint()->GetX(), -2, 1e-9);  // seen from below
  EXPECT_EQ(arc->GetFromPoint()->GetZ(), 4);
  EXPECT_NEAR(arc->GetLength(), PI, 1e-9);
  EXPECT_EQ(drawing->GetItems()[2].text, StringC(L"Well 3 {1/2 m}"));
  EXPECT_EQ(drawing->GetItems()[3].text, StringC(L"Floor \u00B10.00, \u00D8300 5% %"));
  EXPECT_EQ(PtrCast<GMP::Polyline3DC>(drawing->GetItems()[4].shape)->GetToPoint()->GetZ(), 8);
  EXPECT_TRUE(Load(text.substr(0, 200)).empty());

  const std::string corner = Entity("POINT", "Plot", {{10, "1"}, {20, "2"}, {30, "0.0"}});
  // A height of 0.0 may only mean a plan without heights. Alone, the point gets NaN as its z;
  // beside the plot at height 7 its 0 counts as a real height.
  for (const auto& [entities, isPlan] : {std::pair(corner, true), {corner + plot, false}}) {
    ASSERT_EQ(Load(Drawing(entities)).size(), 1u);
    const auto& point = DrawingC::GetAll().front()->GetItems()[0];
    EXPECT_EQ(std::isnan(PtrCast<GMP::Point3DC>(point.shape)->GetZ()), isPlan);
    EXPECT_EQ(point.extent.GetMin().GetY(), 2);
  }

  GUI::ConfigC::Instance()->SetDistanceUnit(3);  // US survey feet
  // Unit 2 in $INSUNITS is feet. With the setting above they are expected as 1200/3937 m, not
  // 0.3048 m, in lengths and heights alike.
  ASSERT_EQ(Load("0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n2\n0\nENDSEC\n" + text).size(), 1u);
  const auto& items = DrawingC::GetAll().front()->GetItems();
  constexpr double foot = 1200.0 / 3937;
  EXPECT_NEAR(PtrCast<GMP::Polyline3DC>(items[0].shape)->GetLength(), foot * (30 + PI * 5), 1e-9);
  EXPECT_NEAR(PtrCast<GMP::Polyline3DC>(items[0].shape)->GetFromPoint()->GetZ(), foot * 7, 1e-9);
  EXPECT_NEAR(PtrCast<GMP::Polyline3DC>(items[1].shape)->GetLength(), foot * PI, 1e-9);
  GUI::ConfigC::Instance()->SetDistanceUnit(0);
}

TEST_F(DesignTest, CutsThroughDrawingsAndTerrain) {
  using ABL::SectionCutC;
  std::vector<GMP::LineC> lines;
  std::vector<GMP::Point3DC> points;
  std::vector<uint32_t> colours;
  EXPECT_TRUE(SectionCutC::CutCadMeshes(0, 0, 1, 1, lines, colours));
  EXPECT_FALSE(SectionCutC::CutDtms(GMP::NaN(), 0, 1, 1, lines, colours));

  const std::string wall =
      Entity("LINE", "Wall", {{10, "3"}, {20, "-5"}, {30, "1"}, {11, "3"}, {21, "15"}, {31, "21"}});
  ASSERT_EQ(Load(Drawing(FACE + wall)).size(), 1u);

  // from outside into the face, which rises by 1 in 1 towards the north
  ASSERT_TRUE(SectionCutC::CutCadMeshes(-5, 4, 8, 4, lines, colours));
  ASSERT_EQ(lines.size(), 2u);  // two triangles
  EXPECT_EQ(colours, (std::vector<uint32_t>{0xFFFF0000, 0xFFFF0000}));
  EXPECT_NEAR(lines[0].GetFromPoint()->GetX(), 0, 1e-9);
  EXPECT_NEAR(lines[1].GetToPoint()->GetX(), 8, 1e-9);  // the limit
  EXPECT_NEAR(lines[1].GetToPoint()->GetZ(), 9, 1e-9);
  ASSERT_TRUE(SectionCutC::CutCadMeshes(0, 0, 10, 10, lines, colours));  // along the edge between them
  // Both triangles touch this cut, but their shared edge must come out once. The two lines of the
  // previous call are gone as well: a call replaces what the vectors held.
  EXPECT_EQ(lines.size(), 1u);
  ASSERT_TRUE(SectionCutC::CutCadLines(-5, 5, 8, 5, points, colours));
  ASSERT_EQ(points.size(), 1u);
  EXPECT_NEAR(points[0].GetX(), 3, 1e-9);
  // The wall line follows z = y + 6, which is 11 at y = 5.
  EXPECT_NEAR(points[0].GetZ(), 11, 1e-9);
  DrawingC::HideLayers({DrawingC::GetAll().front()->GetLayers().back().id});
  ASSERT_TRUE(SectionCutC::CutCadLines(-5, 5, 8, 5, points, colours));
  EXPECT_TRUE(points.empty()) << "its layer is hidden";
  DrawingC::HideLayers({});

  std::istringstream design("job dtm\nface Ground 0 0 10  10 0 10  0 10 10\n");
  ASSERT_TRUE(FillDesign(*ABL::AblTestC::NewJob("dtm", ABL::AppSystemInfoC::JM_DtmJob), design));
  // The long side of the triangle is x + y = 10, so at x = 2 it reaches from y = 0 to y = 8.
  ASSERT_TRUE(SectionCutC::CutDtms(2, -1, 2, 20, lines, colours));
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_NEAR(lines[0].GetLength(), 8, 1e-9);
}
}
