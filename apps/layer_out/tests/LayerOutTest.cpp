

#include "SHP_Application.h"
#include "SHP_Converter.h"
#include "config/SHP_ConfigController.h"
#include "export/tests/Reader.h"
#include "export/tests/Site.h"
#include "gui/Config.h"
#include "job/Codes.h"
#include "job/Media.h"

namespace {
using namespace SHP;
using FilesT = std::map<std::string, std::string>;

// A line for each object in the layers of a folder: layer, the fields that have a value, the shape with its places or,
// of a long one, its area.
std::string ReadLayers(const std::filesystem::path& folder) {
  return RunProgram(
      "/usr/bin/python3 -c '\n"
      "import sys; from osgeo import ogr\n"
      "def show(g):\n"
      "  points = (g.GetGeometryRef(0) if g.GetGeometryCount() else g).GetPoints()\n"
      "  text = \" \".join(\",\".join(\"%.5g\" % c for c in p) for p in points)\n"
      "  return g.GetGeometryName() + \" \" + (text if len(points) < 9 else \"%.0f\" % g.GetArea())\n"
      "data = ogr.Open(sys.argv[1])\n"
      "for layer in sorted(data, key=lambda l: l.GetName()):\n"
      "  for f in layer:\n"
      "    names = [f.GetFieldDefnRef(i).GetName() for i in range(f.GetFieldCount()) if f.IsFieldSetAndNotNull(i)]\n"
      "    print(layer.GetName(), *[n + \"=\" + f.GetFieldAsString(n) for n in names], show(f.GetGeometryRef()), "
      "sep=\"|\")\n"
      "' '" +
      folder.string() + "'");
}

struct ExportC : SiteC {
  ShpConfigModelC settings;
  EXP::BaseConfigC run;
  ShpConverterC converter{run, settings};
  const std::filesystem::path layers = folder / "site";

  ExportC() {
    run.SetJobDataBase(job);
    run.SetOutputPath(StringC::FromPath(folder));
    run.SetOutputFileName(L"site");
    run.SetCopyImages(false);
    run.SetCopyScans(false);
  }
  void ExportOnly(std::initializer_list<int> fields) {
    for (FieldConfig& field : settings.m_Fields)
      field.isExported = std::find(fields.begin(), fields.end(), field.id) != fields.end();
  }
  ODM::DbCodeDescriptorRefC AddCode(const wchar_t* name,
                                    std::initializer_list<std::pair<const wchar_t*, ODM::DbVariantC>> attributes = {}) {
    const auto code = job->Create<ODM::DbCodeDescriptorC>();
    code->SetName(name);
    for (const auto& [attribute, value] : attributes) {
      const auto definition = job->Create<ODM::DbCodeAttributeDescriptorC>();
      definition->SetName(attribute);
      definition->SetCodeDescriptor(code);
      if (!value.IsEmpty()) definition->SetDefaultValue(value);
    }
    return code;
  }
  GMP::Point3DC AddCodedPoint(const wchar_t* id, double north, double east, double height,
                              std::vector<ODM::DbCodeDescriptorRefC> codes) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(north, east, height);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    point.codes = std::move(codes);
    GMP::Point3DC vertex(east, north, height > SDI::NO_HEIGHT ? height : GMP::NaN());
    vertex.SetID(int(job->StoreMeasuredPoint(point).point.GetUniqueId()));
    return vertex;
  }
};

TEST(LayerOut, PointsWithTheirCodes) {
  ExportC site;
  using VariantT = ODM::DbVariantC;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto tree = site.AddCode(L"TREE", {{L"CODE", VariantT(L"oak")},
                                           {L"Kronenh\u00F6he", VariantT(VariantT::VT_Real, 12.5)},
                                           {L"Number", VariantT(VariantT::VT_Long, 1234567890)},
                                           {L"Note", VariantT()}});
  const auto slash = site.AddCode(L"A/B", {{L"Height", VariantT(VariantT::VT_Real, 3.5)}}),
             underscore = site.AddCode(L"a_b", {{L"Number", VariantT()}});
  tree->SetDescription(L"Big");
  site.AddCodedPoint(L"1", 100, 200, 50, {tree});
  site.AddCodedPoint(L"2", 101, 201, SDI::NO_HEIGHT, {tree, tree});  // as after two measurements
  site.AddCodedPoint(L"3", 102, 202, 52, {slash});
  site.AddCodedPoint(L"4", 103, 203, 53, {tree, underscore});
  int value = 5;
  for (const auto& code : site.job->FindTechnicalPoint(L"2", SDI::PositionC::CCF_All)->GetCodeInstances().Select())
    for (const auto& attribute : code->GetAttributeInstances()->Select())
      if (attribute->GetDescriptor()->GetName() == L"Number") attribute->SetValue(VariantT(VariantT::VT_Long, ++value));
  transaction.Commit();
  site.ExportOnly({FieldConfig::FI_PointId, FieldConfig::FI_PointRole, FieldConfig::FI_Height, FieldConfig::FI_Code,
                   FieldConfig::FI_CodeDescription, FieldConfig::FI_CodeAttributes, FieldConfig::FI_DateTime,
                   FieldConfig::FI_Date});  // no times: empty
  ASSERT_EQ(site.converter.Convert(), EXP::RC_Ok);
  EXPECT_EQ(ReadLayers(site.layers),
            "site_Point_A_B|Point Id=3|Point Role=Measured|Code=A/B|Height_1=3.5000|Height=52.0000|"
            "POINT 202,102,52\n"
            "site_Point_TREE|Point Id=1|Point Role=Measured|Code=TREE|Code Descr=Big|CODE_1=oak|Kronenh~2=12.5000|"
            "Number=1234567890|Height=50.0000|POINT 200,100,50\n"
            "site_Point_TREE|Point Id=2|Point Role=Measured|Code=TREE|Code Descr=Big|CODE_1=oak|Kronenh~2=12.5000|"
            "Number=7|POINT 201,101,0\n"
            "site_Point_a_b(2)|Point Id=4|Point Role=Measured|Code=a_b|Code_1=TREE|Code Des_1=Big|CODE_2=oak|"
            "Kronenh~2=12.5000|Number_1=1234567890|Height=53.0000|POINT 203,103,53\n");

  site.settings.isEncodeField = site.settings.isJobNameInLayerName = false;
  site.settings.areAllPointsInOneLayer = true;
  site.run.SetOptionValue(0);
  site.ExportOnly({FieldConfig::FI_CodeAttributes});
  ASSERT_EQ(site.converter.Convert(), EXP::RC_Ok);
  const std::string start = "Points|Attr. 1=CODE=oak|Attr. 2=Kronenh\u00F6he=12.500000|Attr. 3=Number=",
                    end = "|Attr. 4=Note=|POINT ";
  EXPECT_EQ(ReadLayers(site.layers), start + "1234567890" + end + "200,100,0\n" + start + "7" + end +
                                         "201,101,0\nPoints|Attr. 1=Height=3.500000|POINT 202,102,0\n" +
                                         "Points|Attr. 1=Number=|Attr. 2=Kronenh\u00F6he=12.500000|Attr. 3=Number="
                                         "1234567890|Attr. 4=Note=|Attr. 1_1=CODE=oak|POINT 203,103,0\n");
}

TEST(LayerOut, MeanHasTheNotesOfItsMeasurements) {
  ExportC site;
  ODM::MeasuredPointS point;
  point.pointId = L"1";
  point.position = SDI::PositionC::InGrid(100, 200, 50);
  point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
  point.annotations[0] = L"leans";
  point.annotations[1] = L"dry";
  site.job->StoreMeasuredPoint(point);
  point.position.SetCoordinateClass(SDI::PositionC::CC_Averaged);
  point.annotations = {};
  point.annotations[1] = L"green";
  site.job->StoreMeasuredPoint(point);
  site.ExportOnly({FieldConfig::FI_Annotation1, FieldConfig::FI_Annotation2, FieldConfig::FI_Annotation3});
  ASSERT_EQ(site.converter.Convert(), EXP::RC_Ok);
  EXPECT_EQ(ReadLayers(site.layers),
            "site_Point|Annot. 1=leans|Annot. 2=dry|POINT 200,100,50\n"
            "site_Point|Annot. 1=leans|Annot. 2=green|POINT 200,100,50\n");
}

// The user counts in feet, and to the west.
TEST(LayerOut, LinesAndAreas) {
  ExportC site;
  GUI::ConfigC::Instance()->SetFlipEasting(true);
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  using VariantT = ODM::DbVariantC;
  const auto wall = site.AddCode(L"WALL", {{L"Width", VariantT(VariantT::VT_Real, 0.3048, VariantT::U_Length)},
                                           {L"Line Id", VariantT(L"W")}}),
             pond = site.AddCode(L"POND");
  const auto a = site.AddCodedPoint(L"1", 0, 0, 5, {wall}), b = site.AddCodedPoint(L"2", 0, 40, 5, {});
  const auto c = site.AddCodedPoint(L"3", 30, 40, 5, {}), d = site.AddCodedPoint(L"4", 30, 0, SDI::NO_HEIGHT, {});
  site.AddLine(L"wall", {a, b, c});
  site.AddLine(L"plot", {a, b, c, d})->SetFeatureKind(ODM::DbFeatureC::FK_Area);  // without its last side
  const auto centre = site.AddCodedPoint(L"5", 100, 0, 5, {pond});
  GMP::CircularArcC half, other;
  half.Create({-10, 100, 5}, {10, 100, 5}, centre, true);
  other.Create({10, 100, 5}, {-10, 100, 5}, centre, true);
  Ptr<GMP::Polyline3DC> circle = new GMP::Polyline3DC;
  circle->AddSegment(half);
  circle->AddSegment(other);
  const auto round = site.job->Create<ODM::DbFeatureC>();
  round->SetName(L"pond");
  round->SetFeatureKind(ODM::DbFeatureC::FK_Area);
  round->SetGeometry(circle);
  site.job->Create<ODM::DbFeatureC>()->SetName(L"no shape");
  transaction.Commit();
  site.ExportOnly({FieldConfig::FI_LineId, FieldConfig::FI_AreaId, FieldConfig::FI_PointCount, FieldConfig::FI_Length,
                   FieldConfig::FI_Perimeter, FieldConfig::FI_Area, FieldConfig::FI_CodeAttributes});
  site.run.SetExportItem(EXP::E_EXP_Points, false);
  ASSERT_EQ(site.converter.Convert(), EXP::RC_Ok);
  EXPECT_EQ(site.run.GetDataInfo().GetSkipped(), 1u);
  EXPECT_EQ(ReadLayers(site.layers),
            "site_Area_POND|Points=2|Perimeter=206.1413|Area=3381.5822|Area Id=pond|POLYGON 3379\n"
            "site_Area_WALL|Points=4|Perimeter=459.3176|Area=12916.6925|Width=1.0000|Line Id=W|Area Id=plot|POLYGON "
            "-0,0,16.404 -131.23,0,16.404 -131.23,98.425,16.404 -0,98.425,0 -0,0,16.404\n"
            "site_Line_WALL|Points=3|Length=229.6588|Width=1.0000|Line Id_1=W|Line Id=wall|LINESTRING "
            "-0,0,16.404 -131.23,0,16.404 -131.23,98.425,16.404\n");
  for (const char* layer : {"site_Area_WALL.shp", "site_Area_POND.shp"}) {
    const std::string report = RunProgram("shpdump -validate '" + (site.layers / layer).string() + "'");
    EXPECT_NE(report.find("\n0 object has invalid ring orderings"), std::string::npos) << report;
  }
}

// What the fields say is what a reader finds in the shapes.
TEST(LayerOut, LengthsAndAreasAreThoseOfTheShapes) {
  ExportC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto add = [&](const wchar_t* name, int kind, const Ptr<GMP::PolycurveC>& shape) {
    const auto feature = site.job->Create<ODM::DbFeatureC>();
    feature->SetName(name);
    feature->SetFeatureKind(kind);
    feature->SetGeometry(shape);
  };
  const auto addRing = [](GMP::PolycurveC& shape, std::initializer_list<GMP::Point3DC> corners) {
    for (auto to = corners.begin() + 1; to != corners.end(); ++to) shape.AddSegment(GMP::LineC(*(to - 1), *to));
  };
  for (const bool isTurned : {false, true}) {  // a hole may be measured either way round
    Ptr<GMP::Area2DC> plot = new GMP::Area2DC;
    addRing(*plot, {{100, 50, 0}, {140, 50, 0}, {140, 80, 0}, {100, 80, 0}, {100, 50, 0}});
    if (isTurned)
      addRing(*plot, {{110, 60, 0}, {110, 70, 0}, {120, 70, 0}, {120, 60, 0}, {110, 60, 0}});
    else
      addRing(*plot, {{110, 60, 0}, {120, 60, 0}, {120, 70, 0}, {110, 70, 0}, {110, 60, 0}});
    add(isTurned ? L"turned" : L"plot", ODM::DbFeatureC::FK_Area, plot);
  }
  GMP::MultipointCurveC spline;
  spline.SetFromPoint({100, 50, 0});
  const GMP::Point3DC inner[] = {{110, 70, 0}, {130, 40, 0}};
  spline.AddPoints(2, inner);
  spline.SetToPoint({140, 60, 0});
  Ptr<GMP::Polyline3DC> stream = new GMP::Polyline3DC;
  stream->AddSegment(spline);
  add(L"stream", ODM::DbFeatureC::FK_Line3D, stream);
  transaction.Commit();
  site.ExportOnly({FieldConfig::FI_Length, FieldConfig::FI_Area});
  ASSERT_EQ(site.converter.Convert(), EXP::RC_Ok);
  const std::string sizes = RunProgram(
      "/usr/bin/python3 -c 'import sys; from osgeo import ogr\n"
      "data = ogr.Open(sys.argv[1])\n"
      "for layer in sorted(data, key=lambda l: l.GetName()):\n"
      "  for f in layer:\n"
      "    g = f.GetGeometryRef(); size = g.Area() if g.GetDimension() == 2 else g.Length()\n"
      "    print(round(size, 2), abs(f.GetField(0) - size) < 0.001)' '" +
      site.layers.string() + "'");
  EXPECT_TRUE(sizes.starts_with("1100.0 True\n1100.0 True\n")) << sizes;
  EXPECT_TRUE(sizes.ends_with(" True\n")) << sizes;
}

TEST(LayerOut, LayersOfTheLastExportGoAndOtherFilesStay) {
  ExportC site;
  site.AddPoints(1);
  Write(site.layers / "site_Point.dbf", "a table of the surveyor");
  Write(site.layers / "notes.txt", "notes");
  site.ExportOnly({FieldConfig::FI_PointId});
  ASSERT_EQ(site.converter.Convert(), EXP::RC_Ok);
  EXPECT_EQ(ReadLayers(site.layers / "site_Point(2).shp"), "site_Point(2)|Point Id=1|POINT 201,101,50\n");
  site.settings.areAllPointsInOneLayer = true;
  site.ExportOnly({});
  ASSERT_EQ(site.converter.Convert(), EXP::RC_Ok);
  EXPECT_EQ(ReadLayers(site.layers / "site_Points.shp"), "site_Points|POINT 201,101,50\n");
  const FilesT files = site.GetFiles();
  EXPECT_EQ(files.at("site/site_Point.dbf"), "a table of the surveyor");
  EXPECT_TRUE(files.contains("site/notes.txt"));
  EXPECT_FALSE(files.contains("site/site_Point(2).shp"));

  site.run.SetOutputFileName(L"site/notes.txt");  // a file stands where the folder should be
  EXPECT_EQ(site.converter.Convert(), EXP::RC_File);
  EXPECT_EQ(site.GetFiles(), files);
}

// Acts when the run has come so far.
struct ActT : EXP::ProgressI {
  void UpdateProgress(float percent) override {
    if (percent < at) return;
    at = 101;
    act(*this);
  }
  bool IsAborted() override { return isAborted; }
  float at;
  std::function<void(ActT&)> act;
  bool isAborted = false;
};

TEST(LayerOut, FailureLeavesTheOldLayers) {
  ExportC site;
  site.AddPoints(1000);
  site.converter.Convert();
  const FilesT before = site.GetFiles();
  std::optional<BSS::FullDeviceC> full;
  const struct {
    float percent;  // up to 50 the job is read, then the layers are written
    EXP::ResultT result;
    std::function<void(ActT&)> act;
  } cases[] = {{25, EXP::RC_Cancelled, [](ActT& run) { run.isAborted = true; }},
               {75, EXP::RC_Cancelled, [](ActT& run) { run.isAborted = true; }},
               {25, EXP::RC_NoSpace, [&](ActT&) { site.s.Host().SetFreeSpace(1, 600000); }},
               {75, EXP::RC_File, [&](ActT&) { full.emplace(100000); }},
               {25, EXP::RC_Database, [&](ActT&) { site.job->Close(); }}};
  for (const auto& c : cases) {
    ActT progress;
    progress.at = c.percent;
    progress.act = c.act;
    site.converter.SetProgressListener(&progress);
    EXPECT_EQ(site.converter.Convert(), c.result) << c.percent;
    EXPECT_EQ(site.GetFiles(), before) << c.result;
    site.s.Host().SetFreeSpace(1, 1 << 30);
    full.reset();
  }
}

TEST(LayerOut, PicturesStandOnPages) {
  ExportC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto image = site.job->Create<ODM::DbImgImageC>();
  image->SetFileName(L"wall");
  image->SetTime(60000.5);
  const auto link = site.job->Create<ODM::DbImgImageInstanceC>();
  link->SetImage(image);
  const auto point = site.AddPoint(L"A/1", {100, 200, 50});
  link->SetOwner(point);
  transaction.Commit();
  Write((site.job->GetPath() + site.job->GetJob()->GetSubFolder()).ToPath() / "Images" / "wall.jpg", "picture");
  site.ExportOnly({FieldConfig::FI_Images});
  ASSERT_EQ(site.converter.Convert(), EXP::RC_Ok);
  const std::string page = "Img/P_Ax1_" + std::to_string(point.GetUniqueId()) + ".html";
  EXPECT_EQ(ReadLayers(site.layers), "site_Point|Images=" + page + "|POINT 200,100,50\n");
  EXPECT_EQ(XPath(site.layers / page, "string(//img/@src)"), "wall.jpg");
  EXPECT_EQ(XPath(site.layers / page, "string(//div[@class=\"imgDate\"])"), "25.02.23 12:00:00");
  EXPECT_EQ(site.GetFiles().at("site/Img/wall.jpg"), "picture");
  EXPECT_EQ(site.run.GetDataInfo().GetImageCount(), 1u);
}

TEST(LayerOut, NamesInATableAreUnique) {
  AttributesC record;
  record.AddDouble("Quality 3D", 1);
  for (int i = 1; i <= 9; ++i) record.AddInteger("Quality _" + std::to_string(i), i);
  record.AddString("QUALITY 3d", std::string("x"));
  EXPECT_EQ(record.GetItems().back().name, "QUALITY_10");

  AttributesC merged;
  merged.ParseAndMerge("_DRadius=2.5; _SName = Oak ;_XNone=1;_INumber=;_ICount=-3", ";", "=");
  std::string text;
  for (const auto& [name, type, value] : merged.GetItems())
    text += name + '|' + std::to_string(type) + '|' + value + '\n';
  EXPECT_EQ(text, "Radius|2|2.5000\nName |3|Oak\nCount|1|-3\n");
}

// The second record brings another kind of value, the third more fields than a table has room for at their usual width.
TEST(LayerOut, TableTakesEveryRecord) {
  SiteC site;
  ShpLayerC layer(ST_PointZ);
  std::string all = "many|Size=wide";
  for (int i = 0; i < 3; ++i) {
    ShpEntityC point(ST_PointZ);
    point.AddVertex(i, 0, GMP::NaN());
    if (i == 0) point.AddInteger("Size", 12);
    if (i == 1) point.AddDouble("SIZE", 1.5);
    if (i == 2) point.AddString("size", std::string("wide"));
    for (int field = 0; i == 2 && field < 300; ++field) {
      point.AddString("F" + std::to_string(field), std::to_string(field));
      all += "|F" + std::to_string(field) + "=" + std::to_string(field);
    }
    layer.Add(point);
  }
  ASSERT_EQ(layer.Write(site.folder / "many.shp", true, [] { return EXP::ResultT(EXP::RC_Ok); }), EXP::RC_Ok);
  EXPECT_EQ(ReadLayers(site.folder / "many.shp"),
            "many|Size=12|POINT 0,0,0\nmany|Size=1.5000|POINT 1,0,0\n" + all + "|POINT 2,0,0\n");
}

// Settings as former versions left them.
TEST(LayerOut, ReadsOldSettings) {
  for (const unsigned version : {4u, 5u, 6u}) {
    SiteC site;
    {
      CPI::ConfigSetArchiveC archive(14060, 1);
      archive.SetVersionNumber(version);
      archive.Write(2);                    // lines only
      archive.Write(0), archive.Write(0);  // the point filter
      for (const wchar_t* text : {L"", L"", L""}) archive.Write(text);
      archive.Write(0.0), archive.Write(0.0);
      archive.Write(0), archive.Write(0), archive.Write(0), archive.Write(0.0);
      archive.Write(L""), archive.Write(L"");
      archive.Write(0), archive.Write(1);  // folder, device
      archive.Write(false), archive.Write(true), archive.Write(1), archive.Write(int(FieldConfig::FI_Code)),
          archive.Write(false);
      if (version > 5) archive.Write(0);
      ASSERT_TRUE(archive.Store());
    }
    Ptr<ShpConfigModelC> config = new ShpConfigModelC;
    config->Load();
    const bool isRead = version > 4;
    EXPECT_EQ(config->GetExportFlag(), isRead ? 2u : 7u);
    EXPECT_EQ(config->isEncodeField, !isRead);
    EXPECT_EQ(config->GetExportedName(FieldConfig::FI_Code) == nullptr, isRead);
    EXPECT_EQ(config->GetOptionValue(), version > 5 ? 0 : 1);
    EXPECT_TRUE(config->isJobNameInLayerName);
  }
}
}
