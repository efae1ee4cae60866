#include <fstream>
#include <regex>

#include "base/Xsl.h"
#include "brannlib/files/IO_StyleSheet.h"
#include "gui/Message.h"
#include "job/Points.h"
#include "map/ScriptMap.h"
#include "report/WPX_Report.h"
#include "report/WPX_Sending.h"
#include "results/WPX_ResultsManage.h"
#include "sets/WPX_TablePage.h"
#include "tests/Slope.h"

namespace {
namespace fs = std::filesystem;

// P1 slides eastwards: 4, 10 and 22 mm in cycles an hour apart. In the last one it has also sunk by 6 mm.
struct SlideC : RunC {
  SlideC() {
    auto& set = *model.GetMonitoringSet();
    set.TolRefTime = Time::FT_Hour + 1;
    set.Tolerances.Set(ToleranceCollection::TK_2D, 0.0085f);
    set.Tolerances.Set(ToleranceCollection::TK_Height, 0.005f);
    set.Segments.Creation = SegmentDefinition::SC_AllPairs;
    EXPECT_TRUE(model.Save());
    s.AnswerAlways(9999, GUI::MessageDialogC::MBR_Ok);
    sim("move P1 1020.004 2040 55");
    Do({"start 15030", "f1", "f1", R"(radio "At an interval")", "f1", "f1"});
    sim("move P1 1020.010 2040 55");
    s.Do("advance 3600");
    sim("move P1 1020.022 2040 54.994");
    Do({"advance 3600", "back", "answer 8001 4", "back", "back", "back"});
  }
  std::shared_ptr<ResultsModel> Calculate(ResultsModel::ReferencePoint reference, double start = 0) {
    auto results = std::make_shared<ResultsModel>(model.GetMonitoringSet());
    results->SetReferencePoint(reference);
    results->SetDateTimeRange({start, std::numeric_limits<double>::max()});
    EXPECT_EQ(results->CalculateAll(), ResultsModel::E_Ok);
    return results;
  }
  fs::path GetFile(const char* name) const { return job->GetInfo().GetPath().parent_path() / name; }
};

std::string Read(const fs::path& path) {
  std::ifstream file(path);
  return {std::istreambuf_iterator<char>(file), {}};
}

TEST(WatchResults, MovementsAgainstEachReference) {
  SlideC slide;
  const auto all = slide.Calculate(ResultsModel::RM_Design);
  const double second = all->GetCycles()[1].Start;
  const struct {
    ResultsModel::ReferencePoint Reference;
    double Start, Moved;  // mean east of P1
    bool IsExceeded;
  } cases[] = {
      {ResultsModel::RM_Design, 0, 0.012, true},
      {ResultsModel::RM_StartTimeRange, 0, 0.008, false},
      {ResultsModel::RM_SetDefined, 0, 0.012 - (0 + 0.004 + 0.010) / 3, false},
      {ResultsModel::RM_SetDefined, second, 0.016 - (0.004 + 0.010) / 2, true},  // the hour before lies outside
  };
  for (const auto& c : cases) {
    const auto results = slide.Calculate(c.Reference, c.Start);
    ASSERT_EQ(results->GetPositionResults().size(), 3u);
    const PositionResults& p1 = results->GetPositionResults()[0];
    EXPECT_NEAR(PositionCalculator::Displacements(p1).x, c.Moved, 1e-5) << c.Reference << " " << c.Start;
    EXPECT_EQ(p1.ToleranceFlags.test(ToleranceCollection::TK_2D), c.IsExceeded) << c.Reference << " " << c.Start;
  }
  // P1 - P3 lie nearly along the movement, 40 m apart and 2 m in height.
  const SegmentResults& length = all->GetSegmentResults()[1];
  EXPECT_NEAR(length.GetMaxLengthError(), std::hypot(40.022, 2.006) - std::hypot(40, 2), 1e-5);
  // Its first height is unknown: the mean is that of the two movements which have one.
  slide.model.GetMonitoringSet()->Positions[0]->Design.z = GMP::NaN();
  const auto later = slide.Calculate(ResultsModel::RM_SetDefined);
  EXPECT_NEAR(PositionCalculator::Displacements(later->GetPositionResults()[0]).z, -0.003, 1e-5);
}

// The two lengths to P1 have changed. The third one, drawn after them, may lie on theirs.
TEST(WatchResults, LengthsBeyondTheToleranceLieOnTop) {
  SlideC slide;
  slide.model.GetMonitoringSet()->Tolerances.Set(ToleranceCollection::TK_Length, 0.01f);
  ASSERT_TRUE(slide.model.Save());
  slide.Do({"start 15030", R"(radio "See the results")", "f1", "f1", "f1", "tab 3"});
  std::vector<uint32_t> colours;
  for (const GSV::SceneItemS& item : GSV::ScriptMapC(slide.s).Items(GSV::GSV_Plan))
    if (item.kind == GSV::SceneItemS::Line && (item.flags & GSV::ADF_Selectable)) colours.push_back(item.argb);
  constexpr uint32_t red = 0xFFFF0000;
  ASSERT_EQ(colours.size(), 3u);
  EXPECT_NE(colours[0], red);
  EXPECT_EQ(colours[1], red);
  EXPECT_EQ(colours[2], red);
  // Seen by itself, a length that has grown has its heads at the ends.
  slide.Do({"tab 2", "f3", "tab 2"});
  EXPECT_EQ(std::ranges::count(GSV::ScriptMapC(slide.s).Items(GSV::GSV_Plan), GSV::AHP_Start, &GSV::SceneItemS::head),
            2);
  slide.Do({"quit"});

  // One whose other prism was never seen has nothing to show: the next key passes over it.
  slide.model.GetMonitoringSet()->Positions.push_back(MakePosition(L"P1B", 990, 2040, 55));
  ASSERT_TRUE(slide.model.Save());
  slide.Do({"start 15030", R"(radio "See the results")", "f1", "f1", "f1", "tab 2", R"(row "P1 - P3")", "f3", "f3"});
  slide.Do({R"(expect title "P2 - P3")", "quit"});

  // Where lengths are chosen, the map's menu is that of the one it was opened on.
  slide.Do({"start 15030", "f1", "f2", "f1", R"(tick "Watch lengths between prisms")", "f1", "f1", "shf5"});
  slide.Do({R"(check "ST1")", "f1", "f1", R"(choose "Lengths between" "Pairs that you choose")", "f4", "shf5"});
  slide.Do({R"(check "P1 - P2")", "tab 1", "map menu ", "map choose 1", "quit"});
}

// A year of cycles: somebody types for a time, and the rows between are not made.
TEST(WatchResults, TypingInALongTableMakesNoRows) {
  struct AppC : GUI::ApplicationC {
    void OnInitApplication() override {
      auto controller = std::make_unique<GUI::ControllerC>();
      auto* page = controller->AddDialog(
          1,
          std::make_unique<LongTablePage>(std::vector<StringC>{L"Id", L"Length"}, std::vector<std::vector<int>>{{0, 1}},
                                          LongTablePage::RowsS{[](int row) { return StringC::Formatted(L"%05d", row); },
                                                               [this](int) {
                                                                 ++Made;
                                                                 return TablePage::RowT{L"m"};
                                                               }}),
          true);
      page->SetRowCount(40'000);
      AddController(1, std::move(controller));
      SetActiveController(1, false);
    }
    int Made = 0;
  };
  GUI::ScriptC script;
  auto app = std::make_unique<AppC>();
  const int& made = app->Made;
  script.Start(std::move(app));
  const int before = made;
  script.Key('3');
  EXPECT_NE(script.Dump().find("> 30000 | m"), std::string::npos);
  EXPECT_LT(made - before, 1000);
  script.Back();
}

TEST(WatchResults, AReportIsWholeOrNotThere) {
  SlideC slide;
  const StringC path = StringC::FromPath(slide.GetFile("report.xml"));
  Report report({slide.Calculate(ResultsModel::RM_SetDefined, 45000)});
  report.SetExportTpsObs(true);
  ASSERT_TRUE(report.Write(path));
  const std::string whole = Read(path.ToPath());
  EXPECT_GT(report.CalculateSize(), whole.size());
  for (const char* record : {R"(<Settings qvbType="FarwatchSet">)", R"(<Results qvbType="WP_SetMeasuring">)"})
    EXPECT_NE(whole.find(record), std::string::npos) << record;
  {
    const BSS::FullDeviceC full(1000);
    EXPECT_FALSE(report.Write(path));
    EXPECT_FALSE(report.GetError().IsEmpty());
  }
  EXPECT_EQ(Read(path.ToPath()), whole);

  EXPECT_NE(whole.find(R"(startTime="1982-01-31T00:00:00.00")"), std::string::npos);

  // Whatever it refers to is in it.
  const std::map<std::string, std::string> sections{
      {"ptId", "Pt"},       {"refPtId", "Pt"},          {"ptIdA", "Pt"},         {"ptResId", "PtRes"}, {"appId", "App"},
      {"setupId", "Setup"}, {"corId", "TpsCorrection"}, {"calId", "Calibration"}};
  const std::regex reference(R"re( (\w+)="(\d+)")re");
  int count = 0;
  for (std::sregex_iterator i(whole.begin(), whole.end(), reference), end; i != end; ++i)
    if (const auto section = sections.find((*i)[1]); section != sections.end()) {
      ++count;
      EXPECT_NE(whole.find("<" + section->second + " id=\"" + (*i)[2].str() + '"'), std::string::npos) << i->str();
    }
  EXPECT_GT(count, 50);
  const size_t first = whole.find("<M ");  // before it there is only the job point to compare with
  EXPECT_LT(whole.find(" refPtId=", first), whole.find('>', first));

  // P2 stands in the north: its reading and the orientation make a full turn.
  std::smatch orientation;
  ASSERT_TRUE(std::regex_search(whole, orientation, std::regex(R"re(hzOrientationCorr="([\d.]+)")re")));
  const std::string reading = StrFormatA(" hz=\"%.11f", 2 * ZETA::PI - std::stod(orientation[1]));
  EXPECT_NE(whole.find(reading.substr(0, 12)), std::string::npos) << reading;

  // The last movement, 12 mm within an hour, stands out on the page, and so does its height.
  const StringC page = StringC::FromPath(slide.GetFile("report.html"));
  const fs::path sheets = slide.s.Host().Root() / "Local/Styles";
  ASSERT_EQ(IO::TransformXml(path, StringC::FromPath(sheets / "WatchPostReport[EN].xsl"), page), L"");
  for (const char* cell : {R"(<td class="exceeded">0.0120</td>)", R"(<td class="exceeded">-0.0060</td>)"})
    EXPECT_NE(Read(page.ToPath()).find(cell), std::string::npos) << cell;
}

TEST(WatchResults, WithoutHeightsTheServerGetsThePlan) {
  SlideC slide;
  const fs::path root = slide.s.Host().Root();
  const StringC xml = StringC::FromPath(slide.GetFile("plan.xml")), text = StringC::FromPath(slide.GetFile("plan.txt"));
  std::ofstream(xml.ToPath())
      << R"(<WatchPost xmlns="urn:WatchPost-2.00"><MonitoringSet referencePoint="Design"><SetPnts>)"
         R"(<SetPt ptResId="21" e="980" n="2040" h=""/></SetPnts></MonitoringSet><MonitoringResults appId="20" setCount="1">)"
         R"(<MonPt ptResId="21"><DataSet><M ptId="28" incX="0.012" incY="0" incZ=""/></DataSet></MonPt>)"
         R"(</MonitoringResults><Apps><App id="20"><Settings><V n="TolPos3D" v="0.01"/></Settings></App></Apps>)"
         R"(<Pnts><Pt id="28" name="P2"/></Pnts></WatchPost>)";
  ASSERT_EQ(IO::TransformXml(xml, StringC::FromPath(root / "Local/Styles/VigilImport.xsl"), text), L"");
  EXPECT_NE(Read(text.ToPath()).find("P2              ,       980.0120,      2040.0000,"), std::string::npos);

  // They have moved too far in space, too.
  ASSERT_EQ(IO::TransformXml(xml, StringC::FromPath(root / "Local/Styles/WatchPostReport[EN].xsl"), text), L"");
  for (const char* part : {R"(<td class="exceeded">0.0120</td>)", "1 cycle, from"})
    EXPECT_NE(Read(text.ToPath()).find(part), std::string::npos) << part;

  // Also of a set that compares with an hour ago.
  slide.Do({"command 600", "f2", R"(type "Point id" "ST")", R"(type "Easting" "1000")", R"(type "Northing" "2000")"});
  slide.Do({"f1", "f2", R"(type "Point id" "BS")", R"(type "Easting" "1000")", R"(type "Northing" "2050")", "f1"});
  slide.Do({"back", "main", "menu 780", "menu 1", R"(type "Station id" "ST")", R"(type "Backsight" "BS")"});
  slide.Do({R"(type "Instrument height" "1.6")", R"(type "Reflector height" "0")"});
  slide.Do({"sim aim P2", "f1", "sim idle", "back"});
  slide.Do({"start 15030", "f1", "f1", "f1", "f1", "advance 7200", "back", "answer 8001 4", "back", "back", "back"});
  StringC error;
  const std::string lines = Read(WriteVigilImportFile(AppModel(), error).ToPath());
  EXPECT_EQ(lines.find("NaN,            NaN"), std::string::npos) << lines;
  EXPECT_NE(lines.find("1020.0220,      2040.0000,         NaN"), std::string::npos) << lines;
  slide.Do({"sim tps off"});
  WriteVigilTextFile(text, *slide.Calculate(ResultsModel::RM_Design));  // as it goes out after each cycle
  slide.Do({"sim tps on"});
  for (const char* part : {"\nST              ,", "1020.0220,      2040.0000,         NaN"})
    EXPECT_NE(Read(text.ToPath()).find(part), std::string::npos) << part;
  slide.Do({"start 15030", R"(radio "Export the job")", "f1", R"(radio "Report with a style sheet")", "f1"});
  slide.Do({R"(choose "Style sheet" "VigilImport.xsl")", R"(type "File name" "lines")", "f1", "answer 11001 8"});
  EXPECT_EQ(Read(root / "Local/Data/lines.txt"), lines);

  // A flag stands where P1 was an hour ago.
  slide.Do({"back", R"(radio "See the results")", "f1", "f1", R"(choose "Compare with" "What the set says")", "f1"});
  slide.Do({"f3", "tab 2", "f5", "f5", "f5", "f5", "f5"});
  const auto items = GSV::ScriptMapC(slide.s).Items(GSV::GSV_Plan);
  EXPECT_EQ(std::ranges::count(items, GSV::SYM_Flag, &GSV::SceneItemS::symbol), 1);

  // A mean that replaces a point leaves its height.
  slide.Do({"back", "back", R"(choose "Time" "1 hour")", "f1", "f1", R"(radio "Store the means as points")", "f1"});
  slide.Do({"f1", "answer 0 2", "quit"});
  const GMPEx::Point replaced(slide.job->FindTechnicalPoint(L"P1", SDI::PositionC::CCF_Control)->GetPosition());
  EXPECT_NEAR(replaced.x, 1020.022, 1e-4);
  EXPECT_EQ(replaced.z, 55);
}

TEST(WatchResults, MeansBecomePoints) {
  SlideC slide;
  slide.Do({"start 15030", R"(radio "See the results")", "f1", "f1", "f1", "f1", R"(radio "Store the means as points")",
            "f1", R"(type "Add to the point id" "M_")", "f1"});
  const auto mean = slide.job->FindTechnicalPoint(L"M_P1", SDI::PositionC::CCF_All);
  ASSERT_TRUE(mean.IsValid());
  EXPECT_NEAR(mean->GetPosition().GetOrd2(), 1020.012, 1e-5);
  double sigma = 0;
  EXPECT_TRUE(mean->GetPosition().GetQuality().GetSigma(2, sigma));
  EXPECT_NEAR(sigma, 0.0091652, 1e-6);  // of 4, 10 and 22 mm

  // A point that exists stays unless somebody wants it replaced.
  slide.sim("move P1 1020.1 2040 55");
  slide.Do({R"(radio "Store the means as points")", "f1", R"(type "Add to the point id" "M_")", "f1", "answer 0 4"});
  EXPECT_EQ(slide.job->FindPoint(L"M_P1")->GetTechnicalPoints().Count(), 1u);
  slide.Do({"command 10000", R"(type "Point id" "S_P1")", "sim aim P1", "f1", "sim idle", "back"});
  slide.Do({R"(type "Add to the point id" "S_")", "f1", "answer 0 4", R"(radio "Store the means as points")", "f1"});
  EXPECT_EQ(slide.job->FindPoint(L"S_P1")->GetTechnicalPoints().Count(), 1u);
  // A prism that was put up anew: its movements begin with the means.
  slide.Do({R"(type "Add to the point id" "")", "f1", "answer 0 2", R"(radio "Write a report")", "f1",
            R"(type "File name" "moved")", "f1", "answer 11001 8"});
  const std::string moved = Read(slide.s.Host().Root() / "Local/Data/moved.xml");
  EXPECT_TRUE(std::regex_search(moved, std::regex(R"(<SetPt [^>]* e="1020\.012)")));
  // The first coordinates have a point, too.
  EXPECT_TRUE(std::regex_search(moved, std::regex(R"(<M ptId="\d+" refPtId=)")));
  slide.Do({"back", R"(see row "P1" "0.000" "0.000")"});
  slide.Do({"back", "back", "back", "back"});
}
}
