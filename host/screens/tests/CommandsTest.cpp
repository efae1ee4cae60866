#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/HostNumbers.h"
#include "app/JobHelper.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "base/Zeta.h"
#include "design/Dtm.h"
#include "design/Scan.h"
#include "gui/AppMgnt.h"
#include "gui/CtrlInput.h"
#include "gui/Script.h"
#include "job/Codes.h"
#include "job/CoordSystem.h"
#include "job/Features.h"
#include "job/JobText.h"
#include "job/Media.h"
#include "measure/Sensor.h"
#include "measure/Setup.h"
#include "measure/Sim.h"
#include "measure/SurveyModel.h"
#include "screens/Drive.h"
#include "screens/MainMenu.h"
#include "screens/Sketch.h"
#include "screens/SurveyPages.h"

using namespace ABL;

namespace {
void Execute(GUI::ScriptC& script, int command) {
  script.Invoke([command] { EXPECT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(command)); });
}
std::filesystem::path Folder(int type) {
  StringC path;
  CPI::SensorC::GetInstance()->GetPath(1, type, path);
  return path.ToPath();
}
}

TEST(Commands, AFileBecomesAJobAndGoesOutThroughAStyleSheet) {
  GUI::ScriptC script;
  std::ofstream(Folder(1) / "site.xml")
      << R"(<?xml version="1.0"?><LandXML version="1.2"><Units><Imperial linearUnit="foot"/></Units><CgPoints>
      <CgPoint name="A1" code="Tree">2000.5 1000 50</CgPoint><CgPoint name="A2">2001 1001</CgPoint>
      <CgPoint name="A2@7" oID="7" role="measured">2001 1002</CgPoint><CgPoint name="A3">2002 1001</CgPoint>
      <CgPoint name="A3">2002 1011</CgPoint><CgPoint>2003 1001</CgPoint></CgPoints>
      <PlanFeatures><PlanFeature name="Kerb 1"><CoordGeom><Line><Start>2000 1000 50</Start><End>2000 1010 50</End></Line>
      <Curve rot="ccw"><Start>2000 1010 50</Start><Center>2010 1010</Center><End>2010 1020 50</End></Curve></CoordGeom></PlanFeature>
      <PlanFeature name="Bank"><CoordGeom><IrregularLine><Start>2000 1000 50</Start><End>2000 1020 50</End>
      <PntList3D>2000 1000 50 2000 1010 60 2000 1020 50</PntList3D></IrregularLine></CoordGeom></PlanFeature>
      <PlanFeature name="Pond"><CoordGeom><IrregularLine><Start>2000 1000</Start><End>2000 1000</End>
      <PntList2D>2000 1000 2000 1010 2010 1010 2000 1000</PntList2D></IrregularLine></CoordGeom></PlanFeature>
      <PlanFeature name="Fence"><CoordGeom><Line><Start pntRef="A2">2001 1001</Start><End pntRef="A3">2002 1001</End></Line>
      </CoordGeom></PlanFeature><PlanFeature name="Fence"><CoordGeom><Line><Start>2010 1000</Start><End>2020 1000</End>
      </Line></CoordGeom></PlanFeature></PlanFeatures></LandXML>)";
  std::ofstream(Folder(4) / "names.xsl") << R"(<?xml version="1.0"?>
      <xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"><xsl:output method="text"/>
      <xsl:template match="/"><xsl:for-each select="//*[local-name()='CgPoint']"><xsl:value-of select="@name"/>;</xsl:for-each>
      </xsl:template></xsl:stylesheet>)";
  Execute(script, CMD_IMPORT_XML);
  script.Do("main");
  Execute(script, CMD_IMPORT_XML);
  script.F(1);
  EXPECT_NE(script.Dump().find("1 points have no name"), std::string::npos) << script.Dump();
  script.Answer(GUI::MessageDialogC::MBR_Ok);  // which A3 counts, too
  script.Do(R"(expect info "Import finished. You measure in the new job site now.")");
  script.Back();
  JobHelperC job;
  ASSERT_TRUE(job.Open(JobHelperC::JUT_MeasJob));
  EXPECT_EQ(job.GetJobName(), StringC(L"site"));
  const auto point = job.GetDatabase()->FindTechnicalPoint(L"A1", 255);
  EXPECT_NEAR(point->GetPosition().GetOrd2(), 304.8, 1e-9);
  EXPECT_NEAR(point->GetPosition().GetOrd3(), 15.24, 1e-9);
  const auto kerb = job.GetDatabase()->FindFeature(L"Kerb 1", 48);
  ASSERT_FALSE(kerb.IsNull());
  const auto geometry = kerb->GetGeometry();
  const auto* shape = dynamic_cast<const GMP::Polyline3DC*>(geometry.Get());
  ASSERT_TRUE(shape);
  EXPECT_NEAR(shape->GetLength(), 3.048 * (1 + ZETA::PI / 2), 1e-6) << "a straight and a quarter of a circle";
  const auto fence = job.GetDatabase()->FindFeature(L"Fence", 48)->GetGeometry();
  EXPECT_NEAR(dynamic_cast<const GMP::CurveC&>(*fence).GetLength(), 0.3048, 1e-6) << "to the A3 of its own crew";
  EXPECT_FALSE(job.GetDatabase()->FindFeature(L"Fence-2", 48).IsNull());
  const auto bank = job.GetDatabase()->FindFeature(L"Bank", 48)->GetGeometry();
  Ptr<GMP::SegmentC> first;
  ASSERT_EQ(dynamic_cast<const GMP::PolycurveC&>(*bank).GetSegment(0, first), 0);
  ASSERT_TRUE(dynamic_cast<const GMP::LineC*>(first.Get())) << "other programs would round it off";
  EXPECT_NEAR(first->GetToPoint()->GetZ(), 18.288, 1e-9);
  const auto pond = job.GetDatabase()->FindFeature(L"Pond", 48);
  ASSERT_FALSE(pond.IsNull());
  EXPECT_TRUE(dynamic_cast<const GMP::PolycurveC&>(*pond->GetGeometry()).IsClosed());

  Execute(script, CMD_EXPORT_STYLE_SHEET);
  script.F(1);
  std::string line;
  std::getline(std::ifstream(Folder(1) / "site.txt"), line);
  EXPECT_NE(line.find("A1;A2;"), std::string::npos) << line;
  EXPECT_EQ(line.find("A2@"), std::string::npos) << "A2 has one place: " << line;

  const std::string head = R"(<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">)";
  std::ofstream(Folder(4) / "page.xsl") << head << R"(<xsl:output method="html"/></xsl:stylesheet>)";
  Execute(script, CMD_EXPORT_STYLE_SHEET);
  script.Do("choose \"Format\" \"page.xsl\"");
  script.Do("see \"File name\" \"site.html\"");
  for (const char* line : {"main", "job new garden/2", "back", "see \"File name\" \"garden_2.html\""}) script.Do(line);
  std::ofstream(Folder(4) / "table.xsl")
      << head << R"(<xsl:output method="text"/><xsl:variable name="fileExt" select="' csv '"/></xsl:stylesheet>)";
  for (const char* line : {"open \"Format\"", "row \"table.xsl\"", "f1"}) script.Do(line);
  script.Do("see \"File name\" \"garden_2.csv\"");
  script.Do("type \"File name\" \"list.asc\"");
  script.Do("choose \"Format\" \"names.xsl\"");
  script.Do("see \"File name\" \"list.asc\"");
  script.Do("type \"File name\" \"list\"");
  script.F(1);
  EXPECT_TRUE(std::filesystem::exists(Folder(1) / "list.txt"));
  std::ofstream(Folder(4) / "watch.xsl") << head
                                         << R"(<xsl:variable name="xmlVersion" select="'2.00'"/></xsl:stylesheet>)";
  Execute(script, CMD_EXPORT_STYLE_SHEET);
  for (const char* line : {"choose \"Format\" \"watch.xsl\"", "type \"File name\" \"watch.txt\"", "f1", "back"})
    script.Do(line);
  EXPECT_FALSE(std::filesystem::exists(Folder(1) / "watch.txt"));
  script.Finish();
}

// Into the measuring job.
void Fill(GUI::ScriptC& script, std::initializer_list<const char*> lines) {
  for (const char* line : lines) script.Do(std::string("file Local/Data/day.txt ") + line);
  script.Do("fill Local/Data/day.txt");
}

// The job becomes the file "again.xml", and that a job of its own.
void ExportAndImport(GUI::ScriptC& script) {
  std::ofstream(Folder(4) / "copy.xsl") << R"(<xsl:stylesheet version="1.0"
      xmlns:xsl="http://www.w3.org/1999/XSL/Transform"><xsl:template match="/"><xsl:copy-of select="."/></xsl:template>
      </xsl:stylesheet>)";
  Execute(script, CMD_EXPORT_STYLE_SHEET);
  script.Do("type \"File name\" \"again.xml\"");
  script.F(1);
  Execute(script, CMD_IMPORT_XML);
  script.F(1);
}

TEST(Commands, AJobComesInAgainWithItsLinesAndTheValuesOfItsCodes) {
  GUI::ScriptC script;
  const auto dump = [](ODM::DbDatabaseC& job) {
    std::ostringstream text;
    ODM::DumpJob(job, text, ODM::DJ_All & ~ODM::DJ_System);
    return text.str();
  };
  ODM::DbDatabaseC* day = AblTestC::NewJob("day");
  std::istringstream text(R"(
code FENCE kind=4 text="a \"fence\"" group=Lines
  attribute Material
code TREE kind=3
  attribute Girth
  attribute Tag
point A
  position class=15 north=2010 east=1010 height=50
    record _an0="leans" _an3="über dem Weg"
  code TREE Girth=1.5 Tag="007123"
point B
  position class=15 north=2010 east=1030
  code TREE Girth=-2.25 Tag="471100"
point C
  position class=15 north=2040 east=1030 height=50
line L kind=5 points=A,B
  code FENCE Material="stone"
line L kind=5 points=B,C
  code FENCE Material="größer & 2.000000 m"
area Yard points=A,B,C,A
  code FENCE Material="1.5"
)");
  ODM::FillJob(*day, text);
  SDI::DisplayAttributesC display;
  display.SetColour(0x12ABEF);
  display.SetLineStyle(SDI::DisplayAttributesC::LS_Dot);
  for (const auto& feature : ODM::DbFeatureExtentC(*day).Select()) {
    WriteToJob(day, [&] { return feature->SetDisplayAttributes(display), true; });
  }
  script.Do("job system \"UTM 32\" 2 0 32");
  std::string before = dump(*day);
  before.replace(before.rfind("line L "), 6, "line L-2");  // apps find a line again by its name
  ExportAndImport(script);
  JobHelperC job;
  ASSERT_TRUE(job.Open(JobHelperC::JUT_MeasJob));
  EXPECT_EQ(dump(*job.GetDatabase()), before);
  EXPECT_EQ(AppSystemInfoC::Instance()->GetCoordSystemName(), L"UTM 32");
  for (const auto& feature : ODM::DbFeatureExtentC(*job.GetDatabase()).Select()) {
    EXPECT_EQ(feature->GetDisplayAttributes().GetColour(), 0x12ABEFu);
    EXPECT_EQ(feature->GetDisplayAttributes().GetLineStyle(), SDI::DisplayAttributesC::LS_Dot);
  }
  script.Finish();
}

TEST(Commands, CodesComeInWithWhatTheOpenJobAndTheirObjectsTellOfThem) {
  GUI::ScriptC script;
  AblTestC::NewJob("day");
  Fill(script,
       {"code BIN kind=3", "  attribute Litres default=60", "  attribute Tag default=\"-\"", "code KERB kind=4",
        "code YARD kind=4", "point A", "  position class=15 north=2010 east=1010", "  code BIN Litres=120 Tag=\"7\"",
        "point B", "  position class=15 north=2010 east=1030", "point C", "  position class=15 north=2040 east=1030",
        "line L points=A,B", "  code KERB", "area Y points=A,B,C", "  code YARD"});
  ExportAndImport(script);
  JobHelperC job;
  ASSERT_TRUE(job.Open(JobHelperC::JUT_MeasJob));
  ASSERT_EQ(job.GetJobName(), StringC(L"again"));
  std::ostringstream points;
  ODM::DumpJob(*job.GetDatabase(), points, ODM::DJ_Points);
  EXPECT_NE(points.str().find("code BIN Litres=120 Tag=\"7\""), std::string::npos) << points.str();
  for (const auto& code : ODM::DbCodeDescriptorExtentC(*job.GetDatabase()).Select())
    EXPECT_EQ(code->GetLineWork() == ODM::DbCodeDescriptorC::LW_Area, code->GetName() == StringC(L"YARD"));
  script.Finish();
}

TEST(Commands, AJobComesInAgainWithOnePointForEachName) {
  GUI::ScriptC script;
  std::istringstream benchmark(
      "point BM8\n  position class=15 height=50\n  position class=35 north=2010 east=1012 height=50.02");
  ODM::FillJob(*AblTestC::NewJob("day"), benchmark);
  Fill(script,
       {"point K1", "  position class=35 north=2010.01 east=1010 height=51", "  position class=15 north=2010 east=1010",
        "  position class=35 north=2010.02 east=1010 height=51", "  position class=35", "point BM9",
        "  position height=52.5", "point Origin", "  position north=0 east=0 height=12", "point A@1",
        "  position north=1 east=2", "line Kerb points=A@1,Origin", "point E7", "  position class=45 north=5 east=2",
        "  position class=35 north=6 east=2", "point N7", "  position class=40 north=5 east=2",
        "  position class=35 north=6 east=2"});
  ExportAndImport(script);
  std::ifstream file(Folder(1) / "again.xml");  // the place that counts has the plain name
  const std::string text(std::istreambuf_iterator<char>(file), {});
  EXPECT_NE(text.find(R"(name="K1" oID="K1" role="control point")"), text.npos);
  JobHelperC job;
  ASSERT_TRUE(job.Open(JobHelperC::JUT_MeasJob));
  ASSERT_EQ(job.GetJobName(), StringC(L"again"));
  ODM::DbDatabaseC& again = *job.GetDatabase();
  EXPECT_EQ(ODM::DbTechnicalPointExtentC(again).Count(), 7u);
  const auto find = [&](const wchar_t* id) { return again.FindTechnicalPoint(id, 255)->GetPosition(); };
  EXPECT_EQ(find(L"K1").GetOrd1(), 2010);
  EXPECT_EQ(find(L"BM9").GetNumOfDimensions(), 1);
  EXPECT_EQ(find(L"BM9").GetOrd3(), 52.5);
  EXPECT_EQ(find(L"Origin").GetNumOfDimensions(), 3);
  EXPECT_EQ(find(L"A@1").GetOrd2(), 2);
  EXPECT_EQ(find(L"E7").GetOrd1(), 6);
  EXPECT_EQ(find(L"N7").GetOrd1(), 6);
  EXPECT_EQ(find(L"BM8").GetOrd2(), 1012) << "where it was measured";
  EXPECT_EQ(find(L"BM8").GetOrd3(), 50);
  EXPECT_FALSE(again.FindFeature(L"Kerb", 48).IsNull());
  Execute(script, CMD_IMPORT_XML);  // once more
  script.F(1);
  script.Answer(GUI::MessageDialogC::MBR_Yes);
  EXPECT_EQ(GetMeasJob()->GetInfo().GetJobName(), StringC(L"again 2"));
  script.Finish();
}

TEST(Commands, AFileThatCannotBeReadBecomesNoJob) {
  GUI::ScriptC script;
  std::ofstream file(Folder(1) / "bad.xml");
  file
      << R"(<LandXML version="1.2"><Units><Metric linearUnit="meter"/></Units><CgPoints><CgPoint name="A">1000.5 2000 3o</CgPoint></CgPoints></LandXML>)";
  file.close();
  Execute(script, CMD_IMPORT_XML);
  script.F(1);
  JobHelperC job;
  EXPECT_FALSE(job.Open(JobHelperC::JUT_MeasJob));
  ODM::DbDatabaseInfoC info;
  EXPECT_FALSE(ODM::DbConnectionC(StringC::FromPath(Folder(5))).First(info));
  script.Back();
  script.Finish();
}

TEST(Commands, NoJobIsMadeOfAFileWhileAppsHoldTheirOwn) {
  GUI::ScriptC script;
  AblTestC::NewJob("day");
  std::ofstream(Folder(1) / "site.xml")
      << R"(<LandXML version="1.2"><Units><Metric linearUnit="meter"/></Units><CgPoints><CgPoint name="A">1000 2000 3</CgPoint></CgPoints></LandXML>)";
  Execute(script, CMD_DATA_MANAGEMENT);
  Execute(script, CMD_EXPORT_STYLE_SHEET);
  Execute(script, CMD_IMPORT_XML);
  script.F(1);
  script.Answer(GUI::MessageDialogC::MBR_Ok);
  ODM::DbConnectionC jobs(StringC::FromPath(Folder(5)));
  ODM::DbDatabaseInfoC info;
  EXPECT_TRUE(jobs.First(info) && !jobs.Next(info));
  script.Back();
  script.Back();
  Execute(script, CMD_IMPORT_XML);
  script.F(1);  // above a single app it is as good as to choose another job
  EXPECT_EQ(GetMeasJob()->GetInfo().GetJobName(), StringC(L"site"));
  script.Back();
  script.Finish();
}

TEST(Commands, ScreensShowTheJobThatWasChosenAboveThem) {
  GUI::ScriptC script;
  constexpr struct {
    int command;
    const char *list, *shown;  // one that is open
  } cases[] = {{CMD_DATA_MANAGEMENT, "tab 0", "see row \"A\""},
               {CMD_INVERSE, "open \"To\"", "see \"From\" \"A\""},
               {CMD_SETUP_KNOWN_POINT, "open \"Backsight\"", "see \"Station id\" \"A\""},
               {CMD_FUNC_FREE_CODE_ID, "see \"Code\" \"Rain\"", "see \"Code\" \"A\""}};
  const auto makeJob = [](const std::string& name, const char* records) {
    std::istringstream text(records);
    ODM::FillJob(*AblTestC::NewJob(name.c_str()), text);
  };
  for (const auto& [command, list, shown] : cases) {
    makeJob(std::to_string(command), "code Rain kind=2\n");
    Execute(script, command);
    script.Do(list);
    script.Do("main");
    script.Invoke([&makeJob, name = "above " + std::to_string(command)] {
      makeJob(name, "code A kind=2\npoint A\n  position class=15 north=2020 east=1000 height=50\n");
    });
    script.Back();
    script.Do(shown);
    script.Back();
  }
  script.Finish();
}

TEST(Commands, EndWithANoticeAlsoWithoutAScreen) {
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  std::vector<int> ended;
  OBS::ObserverC observer([&](int, int command) { ended.push_back(command); });
  observer.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  QuickFeatureC quick;
  quick.SetLineCode(L"Kerb");
  quick.Store();
  Execute(script, CMD_FUNC_CREATE_NEW_LINE_QUICK_ID);
  Execute(script, CMD_TYPE_FREE_CODE);
  script.Do("type \"Code\" \"Gate\"");
  script.F(1);
  EXPECT_EQ(ended, (std::vector<int>{38, 32}));
  script.Finish();
}

TEST(Commands, ANewLineAsksForItsCode) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream codes("code Fence kind=4\n");
  ODM::FillJob(*job, codes);
  for (const char* code : {"Fence", "None"}) {
    Execute(script, CMD_FUNC_CREATE_NEW_LINE_QUICK_ID);
    script.Do("choose \"Code\" \"" + std::string(code) + '"');
    script.F(1);
  }
  const auto* lines = LinesAreasManagerC::Instance();
  ASSERT_EQ(lines->GetOpenLineCount(), 2u);
  EXPECT_EQ(lines->GetOpenLine(0)->GetName(), StringC(L"Fence 1"));
  EXPECT_EQ(lines->GetOpenLine(0)->GetCodeInstances().Count(), 1u);
  EXPECT_EQ(lines->GetOpenLine(1)->GetCodeInstances().Count(), 0u);
  script.Finish();
}

TEST(Commands, AnExportLeadsBackToTheirList) {
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  Execute(script, CMD_EXPORTS);
  script.Menu(CMD_EXPORT_STYLE_SHEET);
  EXPECT_TRUE(AppSystemInfoC::Instance()->CanChangeJob(AppSystemInfoC::JM_MeasJob)) << "only the export runs";
  script.Back();
  script.Menu(CMD_EXPORT_STYLE_SHEET);
  script.Back();
  script.Back();
  script.Finish();
}

TEST(Sketch, IsStoredAsAPictureOfTheJob) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  auto sketch = std::make_unique<SketchControllerC>();
  auto* running = sketch.get();
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::move(sketch));
  script.Start(std::move(app));
  auto* sheet = dynamic_cast<GUI::DialogC*>(running->GetDialog(1))->GetCtrlAs<SketchCtrlC>(0);
  ASSERT_TRUE(sheet);
  script.F(1);
  EXPECT_EQ(script.Infos().size(), 1u);  // nothing is drawn yet
  GUI::ActionT tap{GUI::ActionT::Tap}, drag{GUI::ActionT::Pan};
  tap.x = tap.y = 100;
  drag.x = 5000;
  sheet->Perform(tap);
  sheet->Perform(drag);
  EXPECT_EQ(sheet->GetPixels()[size_t(100 * SketchCtrlC::WIDTH + 600)], 0u);
  script.F(1);
  EXPECT_EQ(ODM::DbImgImageExtentC(*job).Count(), 1u);
  script.Finish();
}

TEST(Sketch, ATemplateLiesUnderTheDrawing) {
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  // A form of half the sheet's size: the upper half clear, below it grey with a white field on the right.
  constexpr int width = SketchCtrlC::WIDTH / 2, height = SketchCtrlC::HEIGHT / 2;
  std::vector<uint32_t> form(size_t(width) * height, 0x00123456);
  for (int y = height / 2; y < height; ++y) {
    for (int x = 0; x < width; ++x) form[size_t(y) * width + size_t(x)] = x < width / 2 ? 0xFF808080 : 0xFFFFFFFF;
  }
  const auto file = script.Host().Root() / "form.png";
  ASSERT_TRUE(TPI::WritePng(file, width, height, form));
  auto sketch = std::make_unique<SketchControllerC>();
  auto* running = sketch.get();
  ASSERT_TRUE(running->SetTemplate(file));
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::move(sketch));
  script.Start(std::move(app));
  SketchCtrlC& sheet = *dynamic_cast<GUI::DialogC*>(running->GetDialog(1))->GetCtrlAs<SketchCtrlC>(0);
  const auto pixel = [&](int x, int y) { return sheet.GetPixels()[size_t(y) * SketchCtrlC::WIDTH + size_t(x)]; };
  const auto draw = [&](int x, int y) {
    GUI::ActionT tap{GUI::ActionT::Tap};
    tap.x = x, tap.y = y;
    sheet.Perform(tap);
    return pixel(x, y);
  };
  EXPECT_TRUE(sheet.IsEmpty());
  EXPECT_EQ(pixel(100, 100), 0xFFFFFFu);
  EXPECT_EQ(draw(100, 300), 0x808080u) << "no ink beside the fields";
  EXPECT_TRUE(sheet.IsEmpty());
  EXPECT_EQ(draw(100, 100), 0u);
  EXPECT_FALSE(sheet.IsEmpty());
  EXPECT_EQ(draw(500, 300), 0u);
  sheet.Clear();
  EXPECT_EQ(pixel(500, 300), 0xFFFFFFu);
  EXPECT_EQ(pixel(100, 300), 0x808080u);
  EXPECT_FALSE(running->SetTemplate(script.Host().Root() / "missing.png"));
  EXPECT_EQ(pixel(100, 300), 0xFFFFFFu);
}

TEST(Jobs, TheStationInForceGoesAlongOnlyWhenTheUserSaysSo) {
  constexpr int jobs = 1, make = 1, goOn = 11150;
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  AblTestC::NewJob("site");
  sim("station 1000 2000 50");
  sim("setup ST9");
  script.Do("main");
  const auto makeJob = [&](const char* name, int answer) {
    script.Menu(jobs);
    script.Menu(make);
    script.Do(std::string("type 1 \"") + name + '"');
    script.F(1);
    script.Answer(goOn, answer);
    script.Back();
    TPI::InstrumentSetupC station;
    EXPECT_TRUE(station.Get());
    return station.GetStationId();
  };
  EXPECT_EQ(makeJob("second", GUI::MessageDialogC::MBR_Yes), StringC(L"ST9"));
  EXPECT_TRUE(TBL::STP::SetupHelperC::IsStationOfJob()) << "no survey asks again";
  JobHelperC second;
  ASSERT_TRUE(second.Open(JobHelperC::JUT_MeasJob));
  const auto station = second.GetDatabase()->FindTechnicalPoint(L"ST9", SDI::PositionC::CCF_All);
  ASSERT_TRUE(station.IsValid()) << "what is measured in this job refers to its point";
  EXPECT_TRUE(TBL::STP::CurrentRecordsC::GetSetup()->GetStationPoint() == station);
  second.Close();
  EXPECT_EQ(makeJob("third", GUI::MessageDialogC::MBR_No), StringC());

  sim("station 1000.06 2000.08 50");
  sim("setup ST9");
  script.Menu(jobs);
  script.Menu(2);
  script.Do("row \"second\"");
  script.F(1);
  EXPECT_NE(script.Dump().find("station ST9 (0.100 m from its point here) in this job"), std::string::npos)
      << "the office has corrected it:\n"
      << script.Dump();
  script.Answer(goOn, GUI::MessageDialogC::MBR_No);
}

TEST(Jobs, OneThatCannotBeOpenedSaysOnlyWhy) {
  GUI::ScriptC script;
  AblTestC::NewJob("card")->Close();
  const auto info = *AppSystemInfoC::Instance()->GetJobInfo(AppSystemInfoC::JM_MeasJob);
  for (const char* line : {"job new site", "main", "menu 1", "menu 2", "row \"card\""}) script.Do(line);
  std::ofstream(info.GetPath()) << "This is a letter, not a job.";
  for (const char* line : {"f1", "answer 7777 2", "back", "back", "back"}) script.Do(line);
  script.Finish();
}

TEST(Jobs, TheQuestionForTheStationTellsOfAnotherCoordinateSystem) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  for (const char* line : {"job new plan", "job system \"Local grid\" 1 0 0 0.16 0.82 0 1", "job new site",
                           "job system \"State grid\" 1 0 0 0.17 0.82 0 1"})
    script.Do(line);
  sim("station 1000 2000 50");
  sim("setup ST9");
  for (const char* line : {"main", "menu 1", "menu 2", "row \"plan\"", "f1"}) script.Do(line);
  EXPECT_NE(script.Dump().find("in the system State grid, and this job has Local grid"), std::string::npos)
      << script.Dump();
  script.Answer(11150, GUI::MessageDialogC::MBR_Yes);
  EXPECT_TRUE(TBL::STP::SetupHelperC::IsStationOfJob());
}

TEST(Commands, TellWhyTheyRefuse) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  sim("caps -0x1000000");
  const auto refuse = [&](int command) {
    script.Invoke([=] { EXPECT_FALSE(CommandFactoryContainerC::Instance()->ExecuteCommand(command)) << command; });
    return script.Infos().empty() ? std::string() : script.Infos().back().ToUtf8();
  };
  script.Invoke([] {
    TPI::MeasConfigC config;
    EXPECT_TRUE(config.Get() && config.SetEDMKind(TPI::MeasDataC::EK_RL) && config.Activate());
  });
  EXPECT_EQ(refuse(CMD_LOCK), "Reflector: Reflectorless");
  sim("caps -0x8");
  EXPECT_EQ(refuse(CMD_FUNC_CHANGE_FACE_ID), "This total station cannot do that.");
  sim("tps off");
  EXPECT_EQ(refuse(CMD_LASER_POINTER), "No total station is connected.");
  EXPECT_EQ(refuse(600), "Choose a job first.");
  AblTestC::NewJob("site");
  EXPECT_EQ(refuse(19), "The job has no free codes.");
  EXPECT_EQ(refuse(48), "Open the map first.");
  EXPECT_EQ(refuse(650), "The instrument has no scanner.");
}

TEST(Commands, FineAimingSaysWhetherItIsOn) {
  GUI::ScriptC script;
  for (const char* now : {"By hand", "Automatic"}) {
    Execute(script, CMD_FUNC_ULTRA_FINE_AIM_TOGGLE_ID);
    script.Do(std::string("expect info \"Aiming: ") + now + '"');
  }
  script.Finish();
}

TEST(UserKeys, PressedTwiceOpenOneScreen) {
  constexpr GUI::Key f7 = 0x01000036;
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  script.Do("main");
  for (const int command : {CMD_DATA_MANAGEMENT, CMD_FUNC_CREATE_NEW_LINE_QUICK_ID, CMD_INTERFACES}) {
    script.Do("user key 7 " + std::to_string(command));
    script.Key(f7);
    script.Key(f7);
    script.Do("expect info \"The app runs already.\"");
    script.Back();
    EXPECT_EQ(GUI::Screen().appId, 0) << command;
  }
  script.Back();
  script.Finish();
}

TEST(Jobs, ANewOneNeedsANameOfItsOwn) {
  constexpr int jobs = 1, make = 1, exists = 65;
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  script.Do("main");
  script.Menu(jobs);
  script.Menu(make);
  script.Do("type 1 \"  \"");
  script.F(1);
  script.Do("type 1 \"site\"");
  script.F(1);
  script.Answer(exists, GUI::MessageDialogC::MBR_Ok);
  script.Do("type 1 \"other\"");
  script.F(1);
  EXPECT_EQ(AppSystemInfoC::Instance()->GetJobInfo(AppSystemInfoC::JM_MeasJob)->GetJobName(), StringC(L"other"));
}

TEST(QuickCodes, TwoDigitsWithinTwoSecondsChooseACode) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream tree("code \"Big tree\" kind=3\ncode H\u00fctte kind=3\n");
  ODM::FillJob(*job, tree);
  Ptr<SurveyModelC> model = new CommonSurveyModelC;
  QuickCodeHandlerC codes(model.p, nullptr);
  bool passOn = false;
  codes.Activate();
  EXPECT_FALSE(codes.IsActive());
  std::ofstream(Folder(2) / "QuickCodes.txt") << "\xEF\xBB\xBF"
                                                 "12 Big tree\r\n";  // as editors write it
  codes.Activate();
  EXPECT_FALSE(codes.HandleKey('1', passOn));
  EXPECT_FALSE(passOn);
  script.Advance(3);
  EXPECT_FALSE(codes.HandleKey('2', passOn)) << "the first digit is too old";
  script.Advance(3);
  EXPECT_FALSE(codes.HandleKey('1', passOn));
  EXPECT_TRUE(codes.HandleKey('2', passOn));
  EXPECT_EQ(model->GetQuickCode()->GetName(), StringC(L"Big tree"));
  for (const char digit : {'1', '3'}) EXPECT_FALSE(codes.HandleKey(digit, passOn));
  EXPECT_EQ(GUI::Screen().infoText, L"13 is no quick code. To type into a line, touch it first.");
  EXPECT_FALSE(codes.HandleKey('x', passOn));
  EXPECT_TRUE(passOn);
  std::ofstream(Folder(2) / "QuickCodes.txt") << "13 H\xFCtte\r\n";  // and older ones
  codes.Activate();
  EXPECT_FALSE(codes.HandleKey('1', passOn));
  EXPECT_TRUE(codes.HandleKey('3', passOn));
  EXPECT_EQ(model->GetQuickCode()->GetName(), StringC(L"H\u00fctte"));
}

TEST(Drive, AsksForTheAccountAndTheFolder) {
  GUI::ScriptC script;
  const auto drive = script.Host().Root() / "drive";
  std::filesystem::create_directories(drive / "Reports");
  Execute(script, CMD_INTERNET);
  script.Do("type \"Address of the cloud drive\" \"file://" + drive.string() + '"');
  script.F(1);
  const auto file = Folder(1) / "report.txt";
  std::ofstream(file) << "done";
  bool isDone = false;
  DriveUploadC upload([&] { isDone = true; });
  EXPECT_TRUE(upload.IsAvailable());
  script.Invoke([&] { upload.Upload({StringC::FromPath(file)}); });
  script.Do("type 1 \"user\"");
  script.Do("type 2 \"secret\"");
  script.F(1);
  script.Do("row \"Reports\"");
  script.F(1);
  EXPECT_TRUE(isDone);
  EXPECT_TRUE(std::filesystem::exists(drive / "Reports" / "report.txt"));

  const auto picture = Folder(1) / "Images" / "wall.jpg";
  std::filesystem::create_directories(picture.parent_path());
  std::ofstream(picture) << "picture";
  script.Invoke([&] { upload.Upload({StringC::FromPath(picture), StringC::FromPath(file)}); });
  script.F(4);  // somebody else
  script.Do("type \"User\" \"other\"");
  script.Do("type \"Password\" \"secret\"");
  script.F(1);
  script.F(1);
  EXPECT_TRUE(std::filesystem::exists(drive / "Images" / "wall.jpg")) << "where links lead";
  Execute(script, CMD_INTERNET);
  script.Do("type \"Address of the cloud drive\" \"file://" + (drive / "Reports").string() + '"');
  script.F(1);
  EXPECT_FALSE(VaultnetDriveHelper().IsSignedIn()) << "another drive";
  script.Finish();
}

TEST(MainMenu, MakesJobsAndKeepsSettings) {
  GUI::ScriptC script;
  script.Do("main");
  EXPECT_EQ(GUI::AppMgntC::Instance()->GetCount(), 0) << "the menu is no running app";
  script.Menu(10000);
  script.Answer(8328, 2);  // a survey without a job would lose its points
  script.Menu(1);
  script.Do("type \"Name\" \"site\"");
  script.Do("choose \"Coordinate system\" \"UTM 32 N\"");
  script.F(1);
  EXPECT_TRUE(AppSystemInfoC::Instance()->IsJobUsed(AppSystemInfoC::JM_MeasJob));
  EXPECT_EQ(AppSystemInfoC::Instance()->GetCoordSystemName(), StringC(L"UTM 32 N"));
  script.Menu(1);
  script.Do("type \"Name\" \"copy\"");
  script.Do("see \"Coordinate system\" \"UTM 32 N\"");
  script.Do("choose \"Coordinate system\" \"None\"");
  script.F(1);
  EXPECT_TRUE(CVT::GetActiveDefinition()->IsEmpty()) << "not inherited either";
  script.Menu(2);
  script.Do("row \"site\"");
  script.Do("confirm");  // back in the main menu
  EXPECT_EQ(GetMeasJob()->GetJob()->GetName(), StringC(L"site"));
  script.Menu(2);
  script.Menu(2);
  script.Do("type \"Limit of averages in plan\" \"0.03\"");
  script.F(1);
  double plan = 0, height = 0;
  AppSystemInfoC::Instance()->GetAverageLimits(plan, height);
  EXPECT_EQ(plan, 0.03);
  script.Menu(3);  // a third user page, without a name
  script.Menu(3);
  EXPECT_THROW(script.Do("choose 1 \"Job\""), GUI::ScriptErrorC) << "points would go into the former one";
  script.Do("choose 1 \"Easting\"");
  script.Do("choose 2 \"Attribute 2\"");
  script.F(1);
  EXPECT_EQ(DisplayMaskSettingsC::GetLines(2, SystemStateC::MS_Tps)[1], LINE_FIRST_ATTRIBUTE + 1);
  EXPECT_EQ(DisplayMaskSettingsC::GetName(2, SystemStateC::MS_Tps), StringC(L"Page 3"));
  script.Back();
  script.Back();
  script.Back();
  script.Finish();
}

TEST(CoordSystems, ShippedOnesAreSetAndTakenAway) {
  constexpr double degree = ZETA::PI / 180;
  constexpr struct {
    const char* name;
    double latitude, longitude, height, easting, northing, tolerance;
  } points[] = {{"UTM 32 N", 0, 9, 0, 500000, 0, 1e-3},
                {"UTM 33 S", 0, 15, 0, 500000, 10000000, 1e-3},
                {"Lambert-93", 46.5, 3, 0, 700000, 6600000, 1e-3},
                {"LV95", 46.0441306, 8.7304972, 650.6, 2700000, 1100000, 0.4}};
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  script.Do("main");
  script.Menu(2);
  for (const auto& point : points) {
    SCOPED_TRACE(point.name);
    script.Menu(7);
    script.Do("choose 1 \"" + std::string(point.name) + "\"");
    script.F(1);
    SDI::PositionC position;
    position.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Geodetic, SDI::CrsC::GD_WGS84, SDI::CrsC::HK_Ellipsoidal);
    position.SetCoordinates({point.latitude * degree, point.longitude * degree, point.height});
    CVT::ConverterC().ToLocalGrid(position);
    EXPECT_NEAR(position.GetOrd2(), point.easting, point.tolerance);
    EXPECT_NEAR(position.GetOrd1(), point.northing, point.tolerance);
  }
  // One that was improved for another job is another one, though it has the same name.
  script.Do("job system \"Ground\" 1 0 0 0 0 0 1");
  script.Do("job new other");
  script.Do("job system \"Ground\" 1 0 0 0 0 0 0.9996");
  script.Do("job use meas site");
  script.Menu(7);
  script.Do("see 1 \"Ground\"");
  script.Do("choose 1 \"Ground (Device)\"");
  script.F(1);
  EXPECT_EQ(CVT::GetActiveDefinition()->projection->values.back(), 0.9996);
  script.Menu(7);
  script.Do("choose 1 \"None\"");
  script.F(1);
  EXPECT_TRUE(CVT::GetActiveDefinition()->IsEmpty());
  EXPECT_EQ(ODM::DbTransformationSetExtentC(*GetMeasJob()).Count(), 0u);
  script.Back();
  script.Back();
  script.Finish();
}

TEST(DesignImport, AFileBecomesTheJobOfItsRole) {
  GUI::ScriptC script;
  std::filesystem::create_directories(Folder(1) / "Design");
  std::ofstream(Folder(1) / "Design/Ground.xml")
      << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><Surfaces><Surface "
         "name='G'><Definition><Pnts><P id='1'>0 0 50</P>"
         "<P id='2'>0 90 50</P><P id='3'>90 0 50</P></Pnts><Faces><F>1 2 "
         "3</F></Faces></Definition></Surface></Surfaces></LandXML>";
  script.Do("main");
  script.Menu(1);
  script.Menu(6);
  script.Do("main");
  std::ofstream(Folder(1) / "Design/Broken.xml") << "<LandXML version='1.2'>";  // comes while another page is in front
  script.Back();
  script.Do("choose 1 \"Broken.xml\"");
  script.F(1);
  EXPECT_FALSE(AppSystemInfoC::Instance()->IsJobUsed(AppSystemInfoC::JM_DtmJob));
  script.Do("choose 1 \"Ground.xml\"");
  script.Do("choose 2 \"Road job\"");
  script.F(1);
  EXPECT_FALSE(AppSystemInfoC::Instance()->IsJobUsed(AppSystemInfoC::JM_RoadJob));
  script.Do("choose 2 \"DTM job\"");
  script.F(1);
  ODM::DbDatabaseC* job = AppSystemInfoC::Instance()->GetJobDatabase(AppSystemInfoC::JM_DtmJob);
  Ptr<GMP::TerrainModelC> terrain;
  ASSERT_TRUE(job && RCL::LoadTerrainModel(*job, terrain));
  EXPECT_EQ(terrain->GetTriangleCount(), 1);

  // The file of a road with its terrain: stake-outs need that one from now on, and not the former
  std::ofstream(Folder(1) / "Design/Ramp.xml")
      << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><Alignments><Alignment name='A'><CoordGeom>"
         "<Line><Start>0 0</Start><End>0 90</End></Line></CoordGeom></Alignment></Alignments><Surfaces><Surface "
         "name='G'><Definition><Pnts><P id='1'>0 0 50</P><P id='2'>0 90 50</P><P id='3'>90 0 50</P></Pnts><Faces>"
         "<F>1 2 3</F></Faces></Definition></Surface></Surfaces></LandXML>";
  script.Menu(6);
  script.Do("choose 1 \"Ramp.xml\"");
  script.Do("choose 2 \"Road job\"");
  script.F(1);
  script.F(1);  // not without a choice
  script.Do("choose 1 \"G\"");
  script.F(1);
  for (const auto role : {AppSystemInfoC::JM_DtmJob, AppSystemInfoC::JM_RoadJob})
    EXPECT_EQ(AppSystemInfoC::Instance()->GetJobInfo(role)->GetJobName(), StringC(L"Ramp"));
  script.Back();
  script.Back();
  script.Finish();
}

TEST(Scan, IsDefinedMeasuredAndStoredBesideTheJob) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ODM::DbDatabaseC* job = AblTestC::NewJob("hall");
  for (const char* line : {"noise off", "speed 0", "station 2000 1000 50 h=1.600", "setup ST1", "caps +0x1000000",
                           "wall 1950 1020 2050 1020 40 70", "turn 0 100"})
    sim(line);
  TPI::PrismSearchConfigC window;
  window.Get();
  window.SetSearchWindowRangeHz(0.02), window.SetSearchWindowRangeV(0.02);
  window.Activate();
  Execute(script, CMD_DEFINE_SCAN);
  Execute(script, CMD_MEASURE_SCAN);
  ODM::DbScanIteratorC scans;
  ODM::DbScanExtentC(*job).Select(scans);
  ASSERT_TRUE(scans.First());
  const auto scan = scans.GetCurrent();
  EXPECT_EQ(scan->GetState(), 2);
  EXPECT_GT(scan->GetPointCount(), 50u);
  SIO::SdbReaderC reader;
  const StringC folder = job->GetPath() + job->GetJob()->GetSubFolder();
  const auto path = folder.ToPath() / scan->GetScanDataFilePath().ToPath() / scan->GetScanDataFileName().ToPath();
  ASSERT_EQ(reader.Open(StringC::FromPath(path)), SIO::RC_OK);
  uint64_t count = 0;
  reader.GetNumberOfPoints(count);
  EXPECT_EQ(count, scan->GetPointCount());
  script.Finish();
}

TEST(Mail, TellsWhenItHasGoneAndSendsNothingWithoutAnAddress) {
  GUI::ScriptC script;
  Execute(script, CMD_INTERNET);
  script.Do("type \"Sender of mails\" \"crew@example.org\"");
  script.Do("type \"Password\" \"secret\"");
  script.F(1);
  script.Do("expect info \"Without a mail server nobody gets the mails: they stay in Local/Outbox.\"");
  // Another server does not get it.
  Execute(script, CMD_INTERNET);
  script.Do("type \"Mail server\" \"smtp://mail.example.org\"");
  script.F(1);
  script.Do("see \"Password\" \"\"");
  script.Do("type \"Mail server\" \"\"");
  script.F(1);
  GUI::StandardDialogC dialog;
  SendToMailC mail(nullptr);
  ASSERT_TRUE(mail.CreateSendToMailGui(&dialog));
  EXPECT_EQ(mail.GetSendMode(), 1) << "nobody to send to";
  mail.GetMailComboLine()->GetStringInputCtrl()->SetString(L"office@example.org, chief@example.org ");
  EXPECT_EQ(mail.GetSendMode(), 0);
  const auto file = Folder(1) / "report.txt";
  std::ofstream(file) << "done";
  int result = -1;
  OBS::ObserverC observer([&](int, int mode) { result = mode; });
  observer.Attach(mail.GetDoneSubject());
  script.Invoke([&] { mail.Send({StringC::FromPath(file)}, L"Report", L"See the file."); });
  EXPECT_TRUE(script.WaitFor([&] { return result >= 0; }, 10));
  EXPECT_EQ(result, 0);
  EXPECT_FALSE(std::filesystem::is_empty(script.Host().Root() / "Local/Outbox"));

  // An app beneath sends one, too.
  result = -1;
  std::vector<std::uint64_t> ids;
  script.Invoke(
      [&] { Cloud::GetFacade()->CreateSessions(ids, {.attachments = {}, .recipients = {"chief@example.org"}}); });
  script.Advance(1);
  EXPECT_EQ(result, -1);
}
