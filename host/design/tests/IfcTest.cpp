/*
 * Writes small IFC files as text, reads them and checks the tree, attributes, bodies, profiles and
 * openings that come out, and which files or shapes are refused. HEAD, Column and TAIL together
 * make a readable file; tests spoil it, cut it off or put their own entities before TAIL. Bodies
 * are judged by a volume or area summed over their triangles, whichever way they are divided. The
 * last three tests go through the data job and check when its files are read, put off, cancelled
 * or dropped.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "base/Queue.h"
#include "base/TestHost.h"
#include "design/Ifc.h"
#include "design/JobFiles.h"
#include "files/DataJob.h"
#include "gui/Script.h"
#include "ifc/Model.h"

namespace IFC {
namespace {
// Millimetres; the model's origin lies at 500 km east, 5300 km north, 400 m, turned by 90 degrees to the left.
const std::string HEAD =
    "ISO-10303-21;\nHEADER;\nFILE_DESCRIPTION((''),'2;1');\nENDSEC;\nDATA;\n"
    "#1=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.);\n#2=IFCUNITASSIGNMENT((#1));\n"
    "#3=IFCSIUNIT(*,.LENGTHUNIT.,$,.METRE.);\n#4=IFCPROJECTEDCRS('G',$,$,$,$,$,#3);\n"
    "#5=IFCMAPCONVERSION(#99,#4,500000.,5300000.,400.,0.,1.,0.001);\n"
    "#10=IFCCARTESIANPOINT((0.,0.,0.));\n#11=IFCAXIS2PLACEMENT3D(#10,$,$);\n#12=IFCDIRECTION((0.,0.,1.));\n"
    "#13=IFCCARTESIANPOINT((2000.,1000.,0.));\n#14=IFCAXIS2PLACEMENT3D(#13,$,$);\n"
    "#15=IFCLOCALPLACEMENT($,#11);\n#16=IFCLOCALPLACEMENT(#15,#14);\n#17=IFCBUILDINGSTOREY('s',$,'Floor',$,$,#15,$,$,."
    "ELEMENT.,0.);\n";
// Kept apart so that entities can be put before it. A file that ends without it counts as cut off
// and gives no engine.
const std::string TAIL = "ENDSEC;\nEND-ISO-10303-21;\n";
// Takes the ids 20 to 29, after those of HEAD up to 17; what a test adds starts at 30 or above.
// The name has an escaped letter and a semicolon inside its quotes, which must not end the
// statement.
std::string Column(const std::string& profile, const std::string& depth = "3000.") {
  return HEAD + "#20=" + profile + ";\n#21=IFCEXTRUDEDAREASOLID(#20,#11,#12," + depth +
         ");\n#22=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#21));\n#23=IFCPRODUCTDEFINITIONSHAPE($,$,(#22));\n"
         "#24=IFCCOLUMN('gid',$,'S\\X2\\00E4\\X0\\ule; "
         "1',$,$,#16,#23,'T7');\n#25=IFCRELCONTAINEDINSPATIALSTRUCTURE('r',$,$,$,(#24),#17);\n"
         "#26=IFCPROPERTYSINGLEVALUE('Height',$,IFCPOSITIVELENGTHMEASURE(3000.),$);\n#27=IFCPROPERTYSINGLEVALUE('"
         "Storeys',$,IFCINTEGER(2),$);\n"
         "#28=IFCPROPERTYSET('p',$,'Set',$,(#26,#27));\n#29=IFCRELDEFINESBYPROPERTIES('d',$,$,$,(#24),#28);\n";
}

class IfcTest : public testing::Test {
 protected:
  // Gives null when the file is refused. Each call writes over the same file, whose name without
  // the extension is also the name of the container in the tree.
  std::unique_ptr<ABL::IfcEngineI> Load(const std::string& text) {
    std::ofstream(host.Root() / "house.ifc") << text;
    return MakeEngine({host.Root() / "house.ifc"});
  }
  // Sums signed tetrahedra from the first vertex to each triangle; what lies outside the body
  // cancels, provided that the triangles close it and turn the same way. Coordinates are taken
  // relative to that vertex because products of 500000, 5300000 and 400 come to about 1e15, where
  // a double moves in steps of 0.125, too coarse for a column of 0.72 m³.
  static double GetVolume(const ABL::IfcElementApiI& element) {
    const auto& v = element.GetVertices();
    double volume = 0;
    for (size_t i = 0; i < v.size(); i += 3) {
      const auto a = v[i], b = v[i + 1], c = v[i + 2], o = v[0];
      volume += ((a.x - o.x) * ((b.y - o.y) * (c.z - o.z) - (b.z - o.z) * (c.y - o.y)) -
                 (a.y - o.y) * ((b.x - o.x) * (c.z - o.z) - (b.z - o.z) * (c.x - o.x)) +
                 (a.z - o.z) * ((b.x - o.x) * (c.y - o.y) - (b.y - o.y) * (c.x - o.x))) /
                6;
    }
    return volume;
  }
  BSS::TestHostC host;
};
}

TEST_F(IfcTest, NumbersAndUnitsThatCannotBeRead) {
  const std::string good = Column("IFCRECTANGLEPROFILEDEF(.AREA.,$,$,400.,600.)") + TAIL;
  // Changes the first place where the words occur. If they don't occur, replace throws, so a check
  // can't pass on an unchanged text.
  const auto spoilt = [&good](const std::string& what, const std::string& with) {
    std::string text = good;
    return text.replace(text.find(what), what.size(), with);
  };
  EXPECT_TRUE(Load(good));
  EXPECT_TRUE(Load("\xEF\xBB\xBF" + good)) << "of an editor";
  // A letter O for a zero, an unknown prefix and a unit that refers to #8, which isn't in the
  // file: each refuses the whole file instead of giving a model at a wrong place or scale.
  EXPECT_FALSE(Load(spoilt("5300000.", "5300O00.")));
  EXPECT_FALSE(Load(spoilt(".MILLI.", ".MILLY.")));
  EXPECT_FALSE(Load(
      spoilt("#1=IFCSIUNIT(*,.LENGTHUNIT.,.MILLI.,.METRE.)", "#1=IFCCONVERSIONBASEDUNIT($,.LENGTHUNIT.,'FOOT',#8)")));
}

TEST_F(IfcTest, ColumnInTheGrid) {
  const auto engine = Load(Column("IFCRECTANGLEPROFILEDEF(.AREA.,$,$,400.,600.)") + TAIL);
  ASSERT_TRUE(engine);
  ABL::IfcNodeApiI* storey = engine->GetContainer(L"house")->FirstChild();
  ASSERT_TRUE(storey && storey->FirstChild());
  EXPECT_EQ(storey->NextChild(), nullptr);
  ABL::IfcObjectApi& column = *storey->FirstChild()->GetObject();
  EXPECT_EQ(column.GetName(), StringC(L"S\xE4ule; 1"));
  EXPECT_EQ(column.GetClassName(), StringC(L"IfcColumn"));
  EXPECT_EQ(engine->GetElementType(column), 4);
  EXPECT_EQ(engine->GetObject(column.GetUniqueId()), &column);
  for (const char* letter : {"\xE4", "\xC3\xA4"}) {  // as Windows-1252 and UTF-8 have it
    std::string file = Column("IFCCIRCLEPROFILEDEF(.AREA.,$,$,400.)") + TAIL;
    // The escape is 12 characters long. The bare bytes have to give the same name in either
    // encoding.
    file.replace(file.find("\\X2\\00E4\\X0\\"), 12, letter);
    EXPECT_EQ(Load(file)->GetObject(2)->GetName(), column.GetName());
  }
  StringC name, text;
  double real = 0;
  int integer = 0;
  EXPECT_TRUE(column.FirstTextAttribute(name, text) && text == StringC(L"T7") && !column.NextTextAttribute(name, text));
  // The height is given as a length and comes in metres, 3000 mm as 3; the plain integer stays as
  // it is.
  EXPECT_TRUE(column.FirstRealAttribute(name, real) && real == 3);
  EXPECT_TRUE(column.FirstIntegerAttribute(name, integer) && integer == 2);

  ASSERT_TRUE(column.GetElement());
  ZETA::Vector3T low, high;
  column.GetElement()->GetBoundingBox(low, high);  // turned: its x runs north, its y west
  // The placement at (2000, 1000) mm lies 2 m north and 1 m west of the origin. The side of 600 mm
  // runs east to west and gives 0.3 either way, the side of 400 mm gives 0.2 north and south.
  EXPECT_NEAR(low.x, 500000 - 1 - 0.3, 1e-6);
  EXPECT_NEAR(high.x, 500000 - 1 + 0.3, 1e-6);
  EXPECT_NEAR(low.y, 5300000 + 2 - 0.2, 1e-6);
  EXPECT_NEAR(high.z, 403, 1e-6);
  EXPECT_NEAR(GetVolume(*column.GetElement()), 0.4 * 0.6 * 3, 1e-6);
  std::string projected = Column("IFCRECTANGLEPROFILEDEF(.AREA.,$,$,400.,600.)") + TAIL;
  // Here the scale holds the factor of the projection alone, so the millimetres have to be brought
  // in separately: 600 · 0.001 · 0.9996.
  projected.replace(projected.find(",0.001)"), 7, ",0.9996)");
  Load(projected)->GetObject(2)->GetElement()->GetBoundingBox(low, high);
  EXPECT_NEAR(high.x - low.x, 0.6 * 0.9996, 1e-6) << "without the change from millimetres";

  // The profile is there only between QueryProfile and ReleaseProfile, so pointers taken from it
  // must not be used afterwards.
  EXPECT_EQ(column.GetProfileInstance(), nullptr);
  ASSERT_TRUE(engine->QueryProfile(column));
  const auto* profile = column.GetProfileInstance();
  EXPECT_EQ(profile->GetDescription()->GetType(), 8);
  EXPECT_TRUE(profile->GetDescription()->GetParameter(4, real) && real == 0.4);
  EXPECT_FALSE(profile->GetDescription()->GetParameter(0, real));
  EXPECT_NEAR(profile->GetLength(), 3, 1e-9);
  EXPECT_NEAR(profile->GetDirection().z, 1, 1e-12);
  EXPECT_NEAR(profile->GetLocation().x, 499999, 1e-6);
  EXPECT_NEAR(profile->GetTransformation()[7], 5300002, 1e-6);
  engine->ReleaseProfile(column);
  EXPECT_EQ(column.GetProfileInstance(), nullptr);

  std::set<uint32_t> parts;
  // The box has 12 triangles, two to a side, hence 6 parts. One part then has 2 · 3 = 6 indices.
  for (uint32_t t = 0; t < 12; ++t) parts.insert(engine->FindSurfacePart(column.GetUniqueId(), t));
  EXPECT_EQ(parts.size(), 6u);
  std::vector<ZETA::Vector3T> vertices;
  std::vector<uint32_t> faces;
  EXPECT_TRUE(engine->GetSurfacePart(*parts.begin(), vertices, faces));
  EXPECT_EQ(faces.size(), 6u);
}

// Areas from the tables of steel sections; the chords of roundings take a little
TEST_F(IfcTest, Profiles) {
  // Each row has a profile, its area in m² and the number of its type. Some areas are worked out:
  // the T has 100 · 10 + 90 · 10 = 1900 mm², the trapezium (200 + 100) / 2 · 50 = 7500 mm². The
  // bent C loses (4 - π) · 5² mm² at its four outer corners.
  const std::tuple<const char*, double, int> profiles[] = {
      {"IFCISHAPEPROFILEDEF(.AREA.,'IPE 300',$,150.,300.,7.1,10.7,15.)", 53.81e-4, 13},
      {"IFCUSHAPEPROFILEDEF(.AREA.,'UPE 200',$,200.,80.,6.,11.,13.,$,$)", 29.0e-4, 16},
      {"IFCLSHAPEPROFILEDEF(.AREA.,'L 100x10',$,100.,100.,10.,12.,6.,$)", 19.2e-4, 14},
      {"IFCCIRCLEHOLLOWPROFILEDEF(.AREA.,$,$,500.,20.)", std::numbers::pi * (0.25 - 0.2304), 6},
      {"IFCRECTANGLEHOLLOWPROFILEDEF(.AREA.,$,$,200.,100.,10.,$,$)", 0.02 - 0.18 * 0.08, 9},
      {"IFCTSHAPEPROFILEDEF(.AREA.,$,$,100.,100.,10.,10.,$,$,$,$,$)", 0.0019, 15},
      {"IFCZSHAPEPROFILEDEF(.AREA.,$,$,100.,60.,10.,10.,$,$)", 0.002, 17},
      {"IFCCSHAPEPROFILEDEF(.AREA.,$,$,100.,50.,5.,20.,$)",  // bent: its outer corners are round
       5e-3 * (0.1 + 2 * 0.045 + 2 * 0.015) - (4 - std::numbers::pi) * 25e-6, 12},
      {"IFCTRAPEZIUMPROFILEDEF(.AREA.,$,$,200.,100.,50.,20.)", 0.0075, 11}};
  for (const auto& [text, area, type] : profiles) {
    // At a depth of 1 m the volume in m³ equals the area in m². The limit below is relative
    // because the areas range from about 0.001 to 0.06.
    const auto engine = Load(Column(text, "1000.") + TAIL);
    auto* column = engine->GetObject(2);
    ASSERT_TRUE(column && column->GetElement()) << text;
    EXPECT_NEAR(GetVolume(*column->GetElement()) / area, 1, 0.015) << text;
    ASSERT_TRUE(engine->QueryProfile(*column));
    const auto* description = column->GetProfileInstance()->GetDescription();
    EXPECT_EQ(description->GetType(), type);
    ASSERT_FALSE(description->GetOutlines().empty());
    const double rounding = description->GetOutlines()[0][3].radius;
    EXPECT_TRUE(type != 13 || rounding == 0.015) << rounding;
  }
}

TEST_F(IfcTest, FacesAndWhatCannotBeMade) {
  // Expects a body under #31, which the cases below define in different ways.
  const std::string shape =
      "#32=IFCSHAPEREPRESENTATION($,'Body','x',(#31));\n#33=IFCPRODUCTDEFINITIONSHAPE($,$,(#32));\n#34=IFCSLAB('g',$,'"
      "Slab',$,$,#16,#33,$,$);\n";
  // a square of 2 m with a hole of 1 m, as one face
  const auto face =
      Load(HEAD +
           "#30=IFCCARTESIANPOINTLIST3D(((0.,0.,0.),(2000.,0.,0.),(2000.,2000.,0.),(0.,2000.,0.),(500.,500.,0.),(1500.,"
           "500.,0.),(1500.,1500.,0.),(500.,1500.,0.)));\n"
           "#35=IFCINDEXEDPOLYGONALFACEWITHVOIDS((1,2,3,4),((5,6,7,8)));\n#31=IFCPOLYGONALFACESET(#30,$,(#35),$);\n" +
           shape + TAIL);
  ASSERT_TRUE(face->GetObject(2)->GetElement());
  double area = 0;
  const auto& v = face->GetObject(2)->GetElement()->GetVertices();
  // Adds signed areas in plan. The square has 4 m² and the hole 1 m²; a hole that was filled would
  // give 4 instead of 3.
  for (size_t i = 0; i < v.size(); i += 3)
    area += ((v[i + 1].x - v[i].x) * (v[i + 2].y - v[i].y) - (v[i + 2].x - v[i].x) * (v[i + 1].y - v[i].y)) / 2;
  EXPECT_NEAR(area, 3, 1e-6);
  EXPECT_FALSE(face->QueryProfile(*face->GetObject(2)));

  // a round slab with nine round holes
  std::string curves;
  // Each hole takes three ids from 60 on, for its point, placement and circle. Hole 4 lies in the
  // middle, and its placement #73 also serves the outer circle, so a new numbering has to keep the
  // two together.
  for (int hole = 0; hole < 9; ++hole) {
    const std::string id = std::to_string(60 + 3 * hole), place = std::to_string(61 + 3 * hole),
                      curve = std::to_string(62 + 3 * hole);
    curves += "#" + id + "=IFCCARTESIANPOINT((" + std::to_string(1000 * (hole % 3) - 1000) + ".," +
              std::to_string(1000 * (hole / 3) - 1000) + ".));\n#" + place + "=IFCAXIS2PLACEMENT2D(#" + id + ",$);\n#" +
              curve + "=IFCCIRCLE(#" + place + ",300.);\n";
  }
  const auto slab = Load(HEAD + curves +
                         "#50=IFCCIRCLE(#73,3000.);\n#51=IFCARBITRARYPROFILEDEFWITHVOIDS(.AREA.,$,#50,(#62,#65,#68,#71,"
                         "#74,#77,#80,#83,#86));\n"
                         "#31=IFCEXTRUDEDAREASOLID(#51,#11,#12,200.);\n" +
                         shape + TAIL);
  ASSERT_TRUE(slab->GetObject(2)->GetElement());
  EXPECT_NEAR(GetVolume(*slab->GetObject(2)->GetElement()), 0.2 * std::numbers::pi * (9 - 9 * 0.09), 5e-3);

  // half a disc of 2 m: the straight side has its ends as lengths along a line
  const auto half =
      Load(HEAD +
           "#50=IFCCARTESIANPOINT((-1000.,0.));\n#51=IFCDIRECTION((1.,0.));\n#52=IFCVECTOR(#51,500.);\n"
           "#53=IFCLINE(#50,#52);\n#54=IFCTRIMMEDCURVE(#53,(IFCPARAMETERVALUE(0.)),(IFCPARAMETERVALUE(4.)"
           "),.T.,.PARAMETER.);\n#55=IFCCARTESIANPOINT((0.,0.));\n#56=IFCAXIS2PLACEMENT2D(#55,$);\n"
           "#57=IFCCIRCLE(#56,1000.);\n#58=IFCTRIMMEDCURVE(#57,(IFCPARAMETERVALUE(0.)),("
           "IFCPARAMETERVALUE(3.14159265)),.T.,.PARAMETER.);\n#59=IFCCOMPOSITECURVESEGMENT(.CONTINUOUS.,.T."
           ",#54);\n#60=IFCCOMPOSITECURVESEGMENT(.CONTINUOUS.,.T.,#58);\n#61=IFCCOMPOSITECURVE((#59,#60),."
           "F.);\n#62=IFCARBITRARYCLOSEDPROFILEDEF(.AREA.,$,#61);\n#31=IFCEXTRUDEDAREASOLID(#62,#11,#12,"
           "1000.);\n" +
           shape + TAIL);
  // The vector of the line is 500 long, so parameter 4 lies 2000 mm from (-1000, 0), at (1000, 0),
  // where the half circle starts. The file names no unit for angles, and 3.14159265 is taken as
  // radians.
  ASSERT_TRUE(half->GetObject(2)->GetElement());
  EXPECT_NEAR(GetVolume(*half->GetObject(2)->GetElement()), std::numbers::pi / 2, 5e-3);

  const auto unknown = Load(HEAD + "#31=IFCBOOLEANCLIPPINGRESULT(.DIFFERENCE.,#98,#97);\n" + shape + TAIL);
  EXPECT_EQ(unknown->GetObject(2)->GetElement(), nullptr);
  const std::string wall = Column("IFCRECTANGLEPROFILEDEF(.AREA.,$,$,400.,600.)");
  EXPECT_EQ(Load(wall + "#40=IFCRELVOIDSELEMENT('v',$,$,$,#24,#41);\n" + TAIL)->GetObject(2)->GetElement(), nullptr)
      << "an opening without a shape";
  EXPECT_EQ(Load(wall), nullptr);  // cut off
  // Breaks the text every 37 characters but closes it properly, so the reader gets past the check
  // for a missing end and meets half-written entities. Only exceptions count here, not what Load
  // returns.
  for (size_t size = 0; size < wall.size(); size += 37)
    EXPECT_NO_THROW(Load(wall.substr(0, size) + ";\n" + TAIL)) << size;
}

// A wall of 5 m x 0.3 m x 3 m with a window in its middle and a door down to the floor
TEST_F(IfcTest, WindowsAndDoorsAreCutOut) {
  // Takes the ids from id to id + 8; x and z give the middle of the opening in the wall's own
  // millimetres. The body starts at y = -500 and runs along y, while the wall fills -150 to 150: a
  // depth of 1000 goes right through, 600 ends at 100, inside the wall. std::fixed writes the
  // decimal point that a STEP real needs.
  const auto opening = [](int id, double x, double z, double width, double height, double depth) {
    const auto n = [&](int k) { return "#" + std::to_string(id + k); };
    std::ostringstream text;
    text << std::fixed << n(0) << "=IFCCARTESIANPOINT((" << x << ",-500.," << z << "));\n"
         << n(1) << "=IFCAXIS2PLACEMENT3D(" << n(0) << ",#90,#91);\n"  // looks along the wall's y
         << n(2) << "=IFCLOCALPLACEMENT(#16," << n(1) << ");\n"
         << n(3) << "=IFCRECTANGLEPROFILEDEF(.AREA.,$,$," << width << "," << height << ");\n"
         << n(4) << "=IFCEXTRUDEDAREASOLID(" << n(3) << ",#11,#12," << depth << ");\n"
         << n(5) << "=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(" << n(4) << "));\n"
         << n(6) << "=IFCPRODUCTDEFINITIONSHAPE($,$,(" << n(5) << "));\n"
         << n(7) << "=IFCOPENINGELEMENT('o',$,$,$,$," << n(2) << "," << n(6) << ",$);\n"
         << n(8) << "=IFCRELVOIDSELEMENT('v',$,$,$,#24," << n(7) << ");\n";
    return text.str();
  };
  const std::string wall = Column("IFCRECTANGLEPROFILEDEF(.AREA.,$,$,5000.,300.)") +
                           "#90=IFCDIRECTION((0.,1.,0.));\n#91=IFCDIRECTION((1.,0.,0.));\n";
  const std::string window = opening(100, 0, 1500, 1200, 1000, 1000), door = opening(120, 1800, 1000, 900, 2000, 1000);
  const auto engine = Load(wall + window + door + TAIL);
  auto* object = engine->GetObject(2);
  ASSERT_TRUE(object->GetElement());
  // The door spans heights 0 to 2 m, so it opens the lower edge of the wall, while the window from
  // 1 to 2 m is a hole within it.
  EXPECT_NEAR(GetVolume(*object->GetElement()), 0.3 * (5 * 3 - 1.2 * 1 - 0.9 * 2), 1e-4);
  ZETA::Vector3T low, high;
  object->GetElement()->GetBoundingBox(low, high);
  EXPECT_NEAR(high.y - low.y, 5, 1e-3);  // the wall stands turned in the grid
  EXPECT_NEAR(high.z, 403, 1e-3);
  // The rectangle pushed upward no longer describes the body once openings are cut, so no profile
  // is given.
  EXPECT_FALSE(engine->QueryProfile(*object));
  EXPECT_FALSE(Load(wall + opening(100, 0, 1500, 1200, 1000, 600) + TAIL)->GetObject(2)->GetElement()) << "a niche";

  // This opening runs upward like the wall's own extrusion, not across it: a round shaft of 0.1 m
  // radius over the full 3 m.
  const std::string shaft =
      "#100=IFCLOCALPLACEMENT(#16,#11);\n#101=IFCCIRCLEPROFILEDEF(.AREA.,$,$,100.);\n#102=IFCEXTRUDEDAREASOLID(#101,#"
      "11,#12,3000.);\n"
      "#103=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#102));\n#104=IFCPRODUCTDEFINITIONSHAPE($,$,(#103));\n"
      "#105=IFCOPENINGELEMENT('o',$,$,$,$,#100,#104,$);\n#106=IFCRELVOIDSELEMENT('v',$,$,$,#24,#105);\n";
  EXPECT_NEAR(GetVolume(*Load(wall + shaft + TAIL)->GetObject(2)->GetElement()),
              3 * (5 * 0.3 - std::numbers::pi * 0.01), 5e-3);
}

TEST_F(IfcTest, ModelsComeWithTheDataJob) {
  ODM::DbDatabaseC* data = ABL::AblTestC::NewJob("plan", ABL::AppSystemInfoC::JM_DataJob);
  EXPECT_EQ(ABL::InterfaceAccessorC::GetIfcEngine(), nullptr);
  const auto folder = (data->GetPath() + data->GetJob()->GetSubFolder()).ToPath() / "Ifc";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "house.ifc") << Column("IFCCIRCLEPROFILEDEF(.AREA.,$,$,400.)") + TAIL;
  ABL::AblTestC::ChooseAgain(ABL::AppSystemInfoC::JM_DataJob);
  {
    // While a PaintingC exists, asking for the engine doesn't read the files but answers null; the
    // event run below does the reading, and the next painter finds the engine ready.
    const RCL::PaintingC painting;
    EXPECT_EQ(ABL::InterfaceAccessorC::GetIfcEngine(), nullptr) << "who paints can't wait";
  }
  EXPECT_TRUE(BSS::EventQueueC::Ui().RunOne()) << "it is read afterwards";
  {
    const RCL::PaintingC painting;
    EXPECT_NE(ABL::InterfaceAccessorC::GetIfcEngine(), nullptr);
  }
  std::filesystem::copy(folder / "house.ifc", folder / "annex.ifc");
  constexpr auto role = ABL::AppSystemInfoC::JM_DataJob;
  const auto* info = ABL::AppSystemInfoC::Instance()->GetJobInfo(role);
  // Activating the same job again makes it look at the folder anew. Nobody is painting now, so the
  // engine is there at the first request.
  ABL::JobComboBoxC::ActivateJob(info, ABL::AppSystemInfoC::GetDefaultDevice(), role);
  ASSERT_TRUE(ABL::InterfaceAccessorC::GetIfcEngine());
  EXPECT_TRUE(ABL::InterfaceAccessorC::GetIfcEngine()->GetContainer(L"annex")) << "chosen again, with a new file";
  ABL::JobComboBoxC::ReleaseRole(ABL::AppSystemInfoC::JM_DataJob);
  EXPECT_EQ(ABL::InterfaceAccessorC::GetIfcEngine(), nullptr);
}

TEST(DataJobFiles, ThatCannotBeReadAreNamed) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* data = ABL::AblTestC::NewJob("plan", ABL::AppSystemInfoC::JM_DataJob);
  const auto folder = (data->GetPath() + data->GetJob()->GetSubFolder()).ToPath() / "IFC";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "house.ifc") << HEAD;
  ABL::AblTestC::ChooseAgain(ABL::AppSystemInfoC::JM_DataJob);
  script.Invoke([] { EXPECT_EQ(ABL::InterfaceAccessorC::GetIfcEngine(), nullptr); });
  script.Answer(0, 2);
  script.Finish();
}

TEST(DataJobFiles, AreReadWhenAskedForAndCanBeCancelled) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* data = ABL::AblTestC::NewJob("plan", ABL::AppSystemInfoC::JM_DataJob);
  const auto folder = (data->GetPath() + data->GetJob()->GetSubFolder()).ToPath() / "Slow";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "a.slow") << "x";
  // Static because the reader below uses them without a capture and lives on after the test.
  static int reads = 0;
  static std::string shown = "nothing";
  static auto* files = new RCL::DataJobFilesC(  // as long as the program runs: so does its view of the data job
      "Slow", ".slow", [](const auto& paths, const auto& report) -> std::function<void()> {
        if (paths.empty()) return [] { shown = "nothing"; };
        // The first read doesn't end by itself: report has to return false, which CancelAt(50)
        // brings about at the reported 0.5. Later reads finish at once.
        if (++reads == 1)
          while (report(0.5)) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return [] { shown = "all"; };
      });
  const auto choose = [] { ABL::AblTestC::ChooseAgain(ABL::AppSystemInfoC::JM_DataJob); };
  choose();
  EXPECT_EQ(reads, 0);
  script.CancelAt(50);
  // The second Update must not start the cancelled read again, so the count stays at 1. The
  // function returned by that read isn't run either, or shown would be "all".
  script.Invoke([] { files->Update(), files->Update(); });
  EXPECT_TRUE(reads == 1 && shown == "nothing") << "what was cancelled isn't read again at once";
  constexpr auto role = ABL::AppSystemInfoC::JM_DataJob;
  // Activating the job again lifts the cancellation, and the next Update reads in full.
  ABL::JobComboBoxC::ActivateJob(ABL::AppSystemInfoC::Instance()->GetJobInfo(role),
                                 ABL::AppSystemInfoC::GetDefaultDevice(), role);
  script.Invoke([] { files->Update(); });
  EXPECT_TRUE(reads == 2 && shown == "all");
  choose();
  // No Update is needed for this: choosing the job again already runs the function that the reader
  // returns for an empty list of paths.
  EXPECT_EQ(shown, "nothing");
}
}
