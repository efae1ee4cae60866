#include "Drawing.h"
#include "app/Helpers.h"
#include "export/dxf/EXP_DxfConverter.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "job/CoordSystem.h"
#include "job/Media.h"

namespace {
using namespace EXP;

struct DrawingC : DrawnSiteC {
  DxfExportConfigC config;

  DrawingC() {
    DxfConfigModelC settings;
    static_cast<DxfConfigSharedC&>(config) = settings;
    config.SetPointFilter(*settings.GetPointFilterSetting());
    config.SetJobDataBase(job);
    config.SetOutputPath(StringC::FromPath(folder));
    config.SetOutputFileName(L"site.dxf");
    config.SetCopyImages(false);
  }
  void Show(LabelKindT kind, LabelTargetT target, bool isAttribute = false) {
    config.SetLabelMask(config.GetLabelMask() | kind);
    std::vector<LabelDefinitionC> labels = config.GetLabels();
    LabelDefinitionC& label = labels[size_t(DxfConfigSharedC::KindIndex(kind))];
    label.target = target;
    label.isAttribute = isAttribute;
    config.SetLabels(labels);
  }
  std::string Draw(const std::string& what = "entities") {
    DxfConverterC converter(config);
    EXPECT_EQ(converter.Convert(), RC_Ok);
    return ReadDxf(file, what);
  }
};

TEST(DxfConverter, LayersFollowTheCode) {
  DrawingC drawing;
  drawing.Fill(
      "code Pipe text=\"Water main\" group=Pipes\n"
      "  attribute Width\n"
      "  attribute Kind\n"
      "point 1\n"
      "  position class=35 north=0 east=0 height=0\n"
      "  code Pipe Width=200 Kind=\"PE\"\n"
      "point 2\n"
      "  position class=35 north=0 east=9 height=0\n"
      "line Main_012 points=1,2\n"
      "line Main12 points=1,2\n");
  const struct {
    LayerModeT mode;
    const char *point, *line;
  } cases[] = {{LM_One, "0", "0"},
               {LM_CodeGroup, "Pipes", "Pipes"},
               {LM_Code, "Pipe", "Main"},
               {LM_Attributes, "Pipe_200_PE", "Main"},
               {LM_Description, "Pipe_Water_main_200_PE", "Pipe_Water_main"},
               {LM_LineNumber, "Pipe", "Main_012"}};
  for (const auto& c : cases) {
    drawing.config.SetLayerMode(c.mode);
    EXPECT_EQ(drawing.Draw(), StrFormatA("POINT %s (0.000 0.000 0.000)\n"
                                         "POINT 0 (9.000 0.000 0.000)\n"
                                         "POLYLINE %s open 3D (0.000 0.000 0.000) (9.000 0.000 0.000)\n"
                                         "POLYLINE 0 open 3D (0.000 0.000 0.000) (9.000 0.000 0.000)\n",
                                         c.point, c.line));
  }
}

TEST(DxfConverter, BlocksOfPointsHaveNamesOfTheirOwn) {
  DrawingC drawing;
  std::string points;
  for (const char* id : {"P.1", "P_1", "Control", "a1", "A1", "A/B"})
    points += StrFormatA("point %s\n  position class=35 north=0 east=0 height=0\n", id);
  drawing.Fill(points +
               "point 7\n"
               "  position class=15 north=0 east=0 height=0\n"
               "  position class=35 north=0 east=0 height=0\n");
  drawing.Show(LK_PointId, LT_PointBlock);
  drawing.config.SetPointSymbols(true);
  ABL::DMPointFilterSettingC allPositions = drawing.config.GetPointFilter();
  allPositions.SetPointMode(ABL::PM_All);
  drawing.config.SetPointFilter(allPositions);
  const std::string blocks = drawing.Draw("blocks"), entities = drawing.Draw();
  std::set<std::string> names;
  std::istringstream lines(blocks);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string word, name;
    words >> word >> name;
    for (char& c : name) c = char(std::tolower(c));
    EXPECT_TRUE(word != "BLOCK" || names.insert(name).second) << blocks;
  }
  EXPECT_EQ(names.size(), 5u + 8u) << blocks;
  EXPECT_TRUE(names.contains("a2fb"));
  EXPECT_EQ(entities.find("FAULT"), entities.npos) << entities;
  const std::string gdal = ReadWithGdal(drawing.file);
  EXPECT_EQ(gdal.find("ERROR"), gdal.npos) << gdal;
}

TEST(DxfConverter, BlocksHoldSymbolLabelsAndAttributes) {
  DrawingC drawing;
  drawing.Fill(
      "code Pipe text=\"Water main\"\n"
      "  attribute Width\n"
      "  attribute Kind\n"
      "point 1\n"
      "  position class=35 north=100 east=200 height=12\n"
      "  code Pipe Width=150 Kind=\"PVC\"\n"  // before it was measured again
      "  code Pipe Width=200 Kind=\"PE\"\n"
      "application AimBearing type=15043\n"
      "  role AimBearing point=1\n"
      "    record PersistencePointResult\n"
      "      Azimuth=1.5707963267948966\n");
  ASSERT_TRUE(ABL::WriteToJob(drawing.job, [&] {  // another position keeps the direction
    auto position = SDI::PositionC::InGrid(100, 200, 12.3456);
    position.SetCoordinateClass(SDI::PositionC::CC_Control);
    return drawing.job->StoreMeasuredPoint({.pointId = L"1", .position = position}).point.IsValid();
  }));
  drawing.config.SetPointSymbols(true);
  drawing.config.SetAttributeNames(true);
  drawing.config.SetCodeDescriptions(true);
  drawing.Show(LK_Coordinates, LT_PointBlock);
  drawing.Show(LK_Height, LT_PointLayer);
  drawing.Show(LK_PointCode, LT_PointBlock, true);
  drawing.Show(LK_Attributes, LT_PointBlock, true);
  const std::string blocks = drawing.Draw("blocks");
  EXPECT_EQ(blocks.substr(std::min(blocks.size(), blocks.find("BLOCK 1 "))),
            "BLOCK 1 (200.000 100.000 12.346)\n"
            "INSERT 0 Control (200.000 100.000 12.346) -90.0\n"  // looks east
            "TEXT 0 (199.900 100.100 12.346) 0.30 '200.00;100.00'\n"
            "ATTDEF 0 (200.100 99.900 12.346) 0.30 'Pipe Water main'\n"
            "ATTDEF 0 (200.100 99.400 12.346) 0.30 'Width: 200'\n"
            "ATTDEF 0 (200.100 98.800 12.346) 0.30 'Kind: PE'\n");
  EXPECT_EQ(drawing.Draw(),
            "INSERT 0 1 (200.000 100.000 12.346) 0.0\n"
            "ATTRIB 0 (200.100 99.900 12.346) 0.30 'Pipe Water main'\n"
            "ATTRIB 0 (200.100 99.400 12.346) 0.30 'Width: 200'\n"
            "ATTRIB 0 (200.100 98.800 12.346) 0.30 'Kind: PE'\n"
            "TEXT 0 (199.900 99.900 12.346) 0.30 '12.346'\n");
}

// Lines and areas with all that a segment can be.
TEST(DxfConverter, DrawsCurves) {
  DrawingC drawing;
  GMP::Polyline3DC quarter;
  GMP::CircularArcC arc;
  constexpr double rounding = 0.01;  // of an imported arc
  ASSERT_GE(arc.Create({10.01, 0, 1}, {0, 10, 2}, GMP::Point3DC(0, 0), false, rounding), 0);
  quarter.AddSegment(arc);
  quarter.AddSegment(GMP::LineC({0, 10, 2}, {0, 0, 3}));
  drawing.AddFeature(L"Quarter", quarter);
  GMP::Polyline3DC curves;
  GMP::MultipointCurveC two;
  two.SetFromPoint({0, 0, 0});
  two.SetToPoint({5, 5, 0});
  curves.AddSegment(two);
  drawing.AddFeature(L"Two points", curves);
  GMP::Area2DC circle;
  ASSERT_GE(arc.CreateCircle({0, 0}, 5, false), 0);
  circle.AddSegment(arc);
  drawing.AddFeature(L"Circle", circle);

  EXPECT_EQ(drawing.Draw(),
            "POLYLINE 0 open 3D 27 vertices (10.010 0.000 1.000) (0.000 0.000 3.000)\n"
            "POLYLINE 0 open 3D (0.000 0.000 0.000) (5.000 5.000 0.000)\n"
            "POLYLINE 0 closed 3D 72 vertices (0.000 5.000 0.000) (0.000 5.000 0.000)\n");

  drawing.config.SetOptionValue(0);
  EXPECT_EQ(drawing.Draw(),
            "POLYLINE 0 open 2D (10.010 0.000 0.000)~0.414214 (0.000 10.000 0.000) (0.000 0.000 0.000)\n"
            "POLYLINE 0 open 2D (0.000 0.000 0.000) (5.000 5.000 0.000)\n"
            "POLYLINE 0 closed 2D (0.000 5.000 0.000)~1.000000 (0.000 -5.000 0.000)~1.000000 (0.000 5.000 0.000)\n");

  drawing.config.SetOptionValue(1);
  drawing.config.SetLineMode(LM_Segments);
  EXPECT_EQ(drawing.Draw(),
            "ARC 0 (0.000 0.000 1.000) 10.005 0.0-90.0\n"
            "LINE 0 (0.000 10.000 2.000) (0.000 0.000 3.000)\n"
            "POLYLINE 0 open 3D (0.000 0.000 0.000) (5.000 5.000 0.000)\n"
            "ARC 0 (0.000 0.000 0.000) 5.000 90.0-450.0\n");
  const std::string gdal = ReadWithGdal(drawing.file);
  EXPECT_NE(gdal.find("-5"), gdal.npos) << gdal;  // the whole circle

  GUI::ConfigC::Instance()->SetFlipEasting(true);
  EXPECT_EQ(drawing.Draw().substr(0, 43), "ARC 0 (0.000 0.000 1.000) 10.005 90.0-180.0");
}

TEST(DxfConverter, DrawsEachPartForItself) {
  DrawingC drawing;
  GMP::Polyline3DC fence;  // with a gap for a gate
  fence.AddSegment(GMP::LineC({0, 0, 5}, {10, 0, 5}));
  fence.AddSegment(GMP::LineC({14, 0, 5}, {20, 0, 6}));
  drawing.AddFeature(L"Fence", fence);
  GMP::Area2DC plot;
  const auto addRing = [&](std::initializer_list<GMP::Point3DC> corners) {
    for (auto to = corners.begin() + 1; to != corners.end(); ++to) plot.AddSegment(GMP::LineC(*(to - 1), *to));
  };
  addRing({{0, 0, 0}, {30, 0, 0}, {30, 30, 0}, {0, 0, 0}});
  addRing({{20, 5, 0}, {25, 5, 0}, {25, 10, 0}, {20, 5, 0}});
  drawing.AddFeature(L"Plot", plot);
  GMP::Area2DC open;  // areas close by themselves
  open.AddSegment(GMP::LineC({0, 0, 0}, {9, 0, 0}));
  open.AddSegment(GMP::LineC({9, 0, 0}, {9, 9, 0}));
  drawing.AddFeature(L"Open", open);

  EXPECT_EQ(
      drawing.Draw(),
      "POLYLINE 0 open 3D (0.000 0.000 5.000) (10.000 0.000 5.000)\n"
      "POLYLINE 0 open 3D (14.000 0.000 5.000) (20.000 0.000 6.000)\n"
      "POLYLINE 0 closed 3D (0.000 0.000 0.000) (30.000 0.000 0.000) (30.000 30.000 0.000) (0.000 0.000 0.000)\n"
      "POLYLINE 0 closed 3D (20.000 5.000 0.000) (25.000 5.000 0.000) (25.000 10.000 0.000) (20.000 5.000 0.000)\n"
      "POLYLINE 0 closed 3D (0.000 0.000 0.000) (9.000 0.000 0.000) (9.000 9.000 0.000) (0.000 0.000 0.000)\n");
  drawing.config.SetLineMode(LM_Segments);
  const std::string segments = drawing.Draw();
  EXPECT_EQ(std::count(segments.begin(), segments.end(), '\n'), 2 + 6 + 3) << segments;
  EXPECT_NE(segments.find("LINE 0 (9.000 9.000 0.000) (0.000 0.000 0.000)"), segments.npos) << segments;
}

// A point that was measured twice and averaged is one point in the drawing. The receiver's lie in another system than
// the grid, and the drawing opens with all of them in view.
TEST(DxfConverter, ShowsEachPointOnce) {
  DrawingC drawing;
  drawing.Fill(
      "point 1\n"
      "  position class=35 north=100.01 east=200 height=5\n"
      "  position class=35 north=99.99 east=200 height=5\n"
      "  position class=30 north=100 east=200 height=5\n"
      "point 2\n"
      "  position class=35 north=110 east=210 height=5\n");
  CVT::CoordSystemDefC system;
  system.kind = CVT::CoordSystemDefC::CST_Classic;
  system.ellipsoid = {L"GRS80", 6378137, 1 / 298.257222101};
  system.projection = {L"UTM", 2, {0, 33}};
  CVT::ConverterC converter;
  converter.SetDefinition(system);
  ODM::MeasuredPointS rover;
  rover.pointId = L"3";
  rover.position = SDI::PositionC::InGrid(4640100, 290050, 102);
  rover.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
  converter.ToWgs84Geodetic(rover.position);
  ODM::DbTransactionC transaction(drawing.job);
  transaction.Begin();
  drawing.job->Create<ODM::DbTransformationSetC>()->SetDefinition(system);
  drawing.job->StoreMeasuredPoint(rover);
  transaction.Commit();
  EXPECT_EQ(drawing.Draw(),
            "POINT 0 (200.000 100.000 5.000)\nPOINT 0 (210.000 110.000 5.000)\n"
            "POINT 0 (290050.000 4640100.000 102.000)\n");
  EXPECT_EQ(RunProgram("/usr/bin/python3 -c 'import ezdxf, sys; h = ezdxf.readfile(sys.argv[1]).header\n"
                       "print(*(\"%.0f\" % v for k in (\"$EXTMIN\", \"$EXTMAX\") for v in h[k][:2]))' '" +
                       drawing.file.string() + "'"),
            "200 100 290050 4640100\n");
}

TEST(DxfConverter, TextsKeepTheirLetters) {
  const struct {
    const char *id, *read;  // by both readers
  } cases[] = {{"Größe", "Größe"}, {"Њива", "Њива"}, {"بئر ماء", "بئر ماء"}, {"井戸", "井戸"}, {"5 €", "5 €"}};
  for (const auto& c : cases) {
    DrawingC drawing;
    drawing.Fill(StrFormatA("point 1\n  position class=35 north=0 east=0 height=0\n"));
    ODM::DbTransactionC transaction(drawing.job);
    transaction.Begin();
    drawing.job->FindPoint(L"1")->SetPointId(StringC::FromUtf8(c.id) + L"\n");
    transaction.Commit();
    drawing.Show(LK_PointId, LT_OwnLayer);
    const std::string python = drawing.Draw(), gdal = ReadWithGdal(drawing.file);
    EXPECT_EQ(gdal.find(c.read) != gdal.npos, true) << c.id << gdal;
    EXPECT_NE(python.find(std::string(c.read) + " '"), python.npos) << c.id << python;
  }
}

// The job goes away in the middle of the run.
TEST(DxfConverter, DatabaseErrorLeavesTheOldDrawing) {
  struct CloserC : ProgressI {
    explicit CloserC(ODM::DbDatabaseC& job) : m_job(job) {}
    void UpdateProgress(float percent) override {
      if (percent >= 50) m_job.Close();
    }
    bool IsAborted() override { return false; }
    ODM::DbDatabaseC& m_job;
  };
  DrawingC drawing;
  std::string points;
  for (int i = 0; i < 100; ++i) points += StrFormatA("point %d\n  position class=35 north=0 east=%d\n", i, i);
  drawing.Fill(points);
  const std::string before = drawing.Draw();
  drawing.Show(LK_PointId, LT_OwnLayer);
  CloserC closer(*drawing.job);
  DxfConverterC converter(drawing.config);
  converter.SetProgressListener(&closer);
  EXPECT_EQ(converter.Convert(), RC_Database);
  EXPECT_EQ(ReadDxf(drawing.file), before);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(drawing.folder), {}), 1);
}

TEST(DxfConverter, PicturesAreLinked) {
  DrawingC drawing;
  drawing.Fill(
      "point 1\n"
      "  position class=35 north=0 east=0 height=0\n"
      "point 2\n"
      "  position class=35 north=0 east=9 height=0\n"
      "line Wall/a points=1,2\n");
  ODM::DbTransactionC transaction(drawing.job);
  transaction.Begin();
  const auto image = drawing.job->Create<ODM::DbImgImageC>();
  image->SetFileName(L"photo");
  const auto point = drawing.job->FindTechnicalPoint(L"1", 0xFFFF);
  const auto line = drawing.job->FindFeature(L"Wall/a", 0xFF);
  drawing.job->Create<ODM::DbImgImageInstanceC>()->SetOwner(point);
  drawing.job->Create<ODM::DbImgImageInstanceC>()->SetOwner(line);
  for (const auto& link : ODM::DbImgImageInstanceExtentC(*drawing.job).Select()) link->SetImage(image);
  transaction.Commit();
  const auto pictures = (drawing.job->GetPath() + drawing.job->GetJob()->GetSubFolder()).ToPath() / "Images";
  std::filesystem::create_directories(pictures);
  std::ofstream(pictures / "photo.jpg") << "photo";

  drawing.config.SetCopyImages(true);
  drawing.Show(LK_PointId, LT_PointBlock, true);  // its value stands between the point and the end of its groups
  const std::string pointPage = StrFormatA("site_dxf/P_1_%u.html", point.GetUniqueId());
  const std::string linePage = StrFormatA("site_dxf/F_Wallxa_%u.html", line.GetUniqueId());
  EXPECT_EQ(drawing.Draw(), "INSERT 0 1 (0.000 0.000 0.000) 0.0 -> " + pointPage +
                                "\nATTRIB 0 (0.100 0.100 0.000) 0.30 '1'\n"
                                "INSERT 0 2 (9.000 0.000 0.000) 0.0\n"
                                "ATTRIB 0 (9.100 0.100 0.000) 0.30 '2'\n"
                                "POLYLINE 0 open 3D (0.000 0.000 0.000) (9.000 0.000 0.000) -> " +
                                linePage + "\n");
  for (const std::string& file :
       {pointPage, linePage, std::string("site_dxf/styles.css"), std::string("site_dxf/photo.jpg")})
    EXPECT_TRUE(std::filesystem::exists(drawing.folder / file)) << file;
}

// Written side by side, the sections come together in their order.
TEST(DxfFile, JoinsItsSections) {
  DrawnSiteC site;
  const auto write = [](DxfFileC& file, unsigned section, const char* name,
                        std::initializer_list<const DxfEntityC*> content) {
    EXPECT_TRUE(file.Select(section));
    file.WriteString(0, "SECTION");
    file.WriteString(2, name);
    for (const DxfEntityC* entity : content) entity->Write(file);
  };
  DxfFileC file(StringC::FromPath(site.file), false, true);
  BlockC block(L"Pole", {});
  const DxfInsertC pole(L"Pole", {1, 2}, {});
  const DxfPointC point({3, 4}, {});
  block.Add(std::make_unique<DxfPointC>(point));
  write(file, DxfFileC::S_Entities, "ENTITIES", {&pole});
  write(file, DxfFileC::S_Blocks, "BLOCKS", {&block});
  write(file, DxfFileC::S_Tables, "TABLES", {});
  file.WriteTableHead("LTYPE");
  file.WriteString(0, "LTYPE");
  file.WriteString(2, "Solid_Line");
  file.WriteString(0, "ENDTAB");
  point.Write((file.Select(DxfFileC::S_Entities), file));
  file.Select(DxfFileC::S_Header);
  file.WriteString(0, "SECTION");
  file.WriteString(2, "HEADER");
  file.WriteString(0, "ENDSEC");
  EXPECT_FALSE(file.Select(5));
  file.Close();
  EXPECT_EQ(ReadDxf(site.file), "INSERT 0 Pole (1.000 2.000 0.000) 0.0\nPOINT 0 (3.000 4.000 0.000)\n");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(site.folder), {}), 1);
}
}
