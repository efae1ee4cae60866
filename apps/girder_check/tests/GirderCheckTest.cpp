#include <fstream>

#include "base/Txt.h"
#include "brannlib/files/IO_StyleSheet.h"
#include "brannlib/tests/SurveySite.h"
#include "checks/HYB_BoltStakeoutController.h"
#include "checks/HYB_MeasController.h"
#include "checks/HYB_ResultsController.h"
#include "checks/HYB_SelectController.h"
#include "columns/HYB_ColumnCentreMeas.h"
#include "gui/Message.h"
#include "job/JobText.h"
#include "job/JobXml.h"
#include "job/NewPoint.h"
#include "job/Transaction.h"
#include "map/Scene.h"
#include "map/ScriptMap.h"
#include "model/HYB_AppDbResults.h"

namespace {
using namespace HYB;
using M = AppModel;

class GirderCheck : public SurveySite {
 protected:
  using WorkT = std::function<void()>;
  void Write(const WorkT& work) {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    work();
    guard.Commit();
  }
  ODM::DbTechnicalPointRefC Add(const Point& at, int pointClass = SDI::PositionC::CC_Measured) {
    ODM::DbTechnicalPointRefC point;
    Write([&] {
      auto position = GMP::ToPosition(at.ToGMP());
      position.SetCoordinateClass(pointClass);
      point = ODM::CreateTechnicalPoint(*job, StringC::Formatted(L"P%d", ++m_count), position);
    });
    return point;
  }
  ODM::DbTechnicalPointRefC AddDesign(const Point& at) { return Add(at, SDI::PositionC::CC_Control); }
  Column MakeColumn(Column::MeasureType type, const std::vector<Point>& points) {
    Column column;
    column.Type = type;
    for (const Point& point : points) column.GetMeasuredPoints()->push_back(Add(point));
    return column;
  }
  // As the app stores it: the centre with its record.
  ColumnPtrT Store(const StringC& name, Column column) {
    EXPECT_TRUE(model->MatchAndCalculate(column));
    column.CenterMeasured = AddDesign(column.GetCenter());
    column.Name = name;
    Write([&] {
      column.CenterMeasured->GetAbstractPoint()->SetPointId(name);
      EXPECT_TRUE(
          StoreColumn(column, job->Add(ODM::DbApplicationC(RECORD_CORNERS, ODM::DbApplicationC::AK_TPS, HYB_APP_ID))));
    });
    const auto stored = std::make_shared<Column>(column);
    model->ReadJobs();
    return stored;
  }
  // A square column around a centre.
  ColumnPtrT StoreAt(const StringC& name, const Point& at) {
    return Store(name, MakeColumn(Column::MT_Corners, {{at.x - 0.1, at.y - 0.1, at.z},
                                                       {at.x + 0.1, at.y + 0.1, at.z},
                                                       {at.x + 0.1, at.y - 0.1, at.z},
                                                       {at.x - 0.1, at.y + 0.1, at.z}}));
  }
  bool Compute(TaskT task, const ColumnsT& columns) {
    const CheckT& check = *FindCheck(task);
    model->SetTaskColumns(columns);
    model->SetResultsEmpty();
    return check.Compute(check, *model);
  }
  bool IsInTolerance(TaskT task) {
    const auto& verdicts = FindCheck(task)->Verdicts;
    return std::all_of(verdicts.begin(), verdicts.end(), [&](const auto& one) { return IsWithin(*model, one); });
  }
  void SetUp() override { ASSERT_TRUE(model->PrepareJobs()); }
  const Ptr<AppModel> model{new AppModel(MakePtr<AppConfigModel>())};

 private:
  int m_count = 0;
};

// ---- the centre

TEST_F(GirderCheck, CornersInAnyOrderGiveTheCentreThatTheirShapeDemands) {
  struct CaseS {
    std::vector<Point> corners;
    Point design, centre;
    Column::MeasureSubType kind;
    double spread;
  };
  const Point a{100, 200, 10}, b{104, 200, 10.02}, c{104, 202, 10}, d{100, 202, 10.02}, far{};
  const CaseS cases[] = {{{a, b, c, d}, far, {102, 201, 10.01}, Column::MST_FourCorners, 0},
                         {{a, b, c}, far, {102, 201, 10.02 / 3 + 20. / 3}, Column::MST_ThreeCorners, 0},
                         {{a, {102, 202, 10}}, {101, 201.05, 10}, {101, 201, 10}, Column::MST_DiagonalCorners, -1},
                         {{a, {102, 202, 10}}, {101.3, 200.7, 10}, {101, 201, 10}, Column::MST_DiagonalCorners, -1},
                         {{a, {102, 200, 10}}, {101, 201, 10}, {101, 201, 10}, Column::MST_SideCorners, -1},
                         {{a, {102, 200, 10}}, {101, 199, 10}, {101, 199, 10}, Column::MST_SideCorners, -1},
                         {{a, {102, 200, 10}}, far, {101, 200, 10}, Column::MST_None, -1}};
  for (const CaseS& one : cases) {
    std::vector<size_t> order(one.corners.size());
    std::iota(order.begin(), order.end(), 0);
    do {
      std::vector<Point> corners;
      for (const size_t i : order) corners.push_back(one.corners[i]);
      Column column = MakeColumn(Column::MT_Corners, corners);
      if (HasPlan(one.design)) column.CenterDesign = AddDesign(one.design);
      ASSERT_TRUE(column.Calculate()) << one.kind;
      EXPECT_EQ(column.GetSubType(), one.kind);
      EXPECT_LT(column.GetCenter().Distance2DTo(one.centre), 1e-9) << one.kind;
      EXPECT_NEAR(column.GetCenter().z, one.centre.z, 1e-9) << one.kind;
      EXPECT_NEAR(column.GetCenterStatisticX().StdDev, one.spread, 1e-9) << one.kind;
      EXPECT_EQ(column.GetCornersCalculated().size(), one.kind == Column::MST_None ? 0u : 4u);
    } while (std::next_permutation(order.begin(), order.end()));
  }
}

TEST_F(GirderCheck, FlangesGiveTheMiddleAndNoSpreadInPlan) {
  Column column = MakeColumn(Column::MT_Flanges, {{100, 200, 5}, {100, 200.4, 5.004}});
  ASSERT_TRUE(column.Calculate());
  EXPECT_LT(column.GetCenter().Distance3DTo({100, 200.2, 5.002}), 1e-9);
  EXPECT_NEAR(column.GetCenterStatisticHt().StdDev, 0.002, 1e-9);
  EXPECT_EQ(column.GetCenterStatisticX().StdDev, -1);
  EXPECT_EQ(column.GetCenterStatisticY().StdDev, -1);
}

TEST_F(GirderCheck, PointsThatMakeNoColumnGiveNoCentre) {
  const Point a{100, 200, 10}, b{101, 200, 10}, c{102, 200.01, 10};
  for (const auto& [type, points] : std::vector<std::pair<Column::MeasureType, std::vector<Point>>>{
           {Column::MT_Corners, {}},
           {Column::MT_Corners, {a}},
           {Column::MT_Corners, {a, b, c}},
           {Column::MT_Corners, {a, {100.002, 200, 10}}},
           {Column::MT_Corners, {a, b, {101, 201, 10}, {100.002, 200, 10}}},
           {Column::MT_Flanges, {a}},
           {Column::MT_Flanges, {a, {100.002, 200, 10}}}}) {
    Column column = MakeColumn(type, points);
    EXPECT_FALSE(column.Calculate()) << type << ' ' << points.size();
    EXPECT_FALSE(HasPlan(column.GetCenter())) << type << ' ' << points.size();
  }
}

// ---- verdicts

TEST_F(GirderCheck, TolerancesFollowTheSizes) {
  for (const auto& [task, size, tolerance] :
       std::vector<std::tuple<TaskT, double, double>>{{CM_BuildingLength, 30, 0.02},
                                                      {CM_BuildingLength, 100, 0.0375},
                                                      {CM_BuildingLength, 250, 0.075},
                                                      {CM_BuildingLength, 500, 0.1},
                                                      {CM_ColumnSpacing, 5, 0.01},
                                                      {CM_ColumnSpacing, 10, 0.011},
                                                      {CM_ColumnInclinationGenerallyE, -6, 0.02},
                                                      {CM_ColumnInclinationPortalFrame, 6, 0.04},
                                                      {CM_ColumnPositionAtBase, 0, 0.01},
                                                      {CM_ColumnLevelAtBase, 0, 0.005}})
    EXPECT_NEAR(FindCheck(task)->GetToleranceFor(size), tolerance, 1e-12) << task << ' ' << size;
}

// 30 m in both directions: the tolerance along the grid is 20 mm, from column to column 23.1 mm.
TEST_F(GirderCheck, ABuildingThatIsTooShortIsOutHoweverItLies) {
  struct CaseS {
    Point farEnd;
    double tooShortE, tooShortN;
    bool inTolerance;
  };
  for (const CaseS& one : {CaseS{{1030, 2000, 10}, 0.020, 0, true}, CaseS{{1030, 2000, 10}, 0.0201, 0, false},
                           CaseS{{1030, 2030, 10}, 0.016, 0.016, true}, CaseS{{1030, 2030, 10}, 0.017, 0.017, false},
                           CaseS{{1030, 2030, 10}, -0.017, -0.017, false}}) {
    AddDesign({1000, 2000, 10});
    AddDesign(one.farEnd);
    ASSERT_TRUE(model->ReadJobs());
    const ColumnPtrT a = StoreAt(L"A", {1000, 2000, 10});
    const ColumnPtrT b = StoreAt(L"B", {one.farEnd.x - one.tooShortE, one.farEnd.y - one.tooShortN, 12});
    ASSERT_TRUE(Compute(CM_BuildingLength, {a, b}));
    EXPECT_NEAR(model->GetNumber(M::MI_Delta1), one.tooShortE, 1e-6);
    EXPECT_EQ(IsInTolerance(CM_BuildingLength), one.inTolerance) << one.farEnd.y << ' ' << one.tooShortE;
    for (const ColumnPtrT& column : {a, b}) ASSERT_TRUE(model->DeleteColumn(column));
  }
}

TEST_F(GirderCheck, WithoutADesignNothingIsJudged) {
  const ColumnPtrT a = StoreAt(L"A", {1500, 2000, 10}), b = StoreAt(L"B", {1505, 2000, 10});
  ASSERT_TRUE(Compute(CM_ColumnSpacing, {a, b}));
  EXPECT_TRUE(model->IsItemEmpty(M::MI_Delta1));
  EXPECT_NEAR(model->GetNumber(M::MI_Easting), 5, 1e-6);
  EXPECT_TRUE(IsInTolerance(CM_ColumnSpacing));
  EXPECT_FALSE(Compute(CM_ColumnPositionAtBase, {a}));
  Start(std::make_unique<ResultsController>(*FindCheck(CM_ColumnPositionAtBase), *model));
  EXPECT_EQ(GUI::Screen().messageText, Text(I_HYB_NO_DESIGN_POINT, model->GetDataJobName(), L"A"));
  s.Back();
  s.Finish();
}

// A difference of millimetres is not to be seen on a picture of the whole building.
TEST_F(GirderCheck, TheMapOfAResultShowsItsColumnsFromNear) {
  model->SetTaskColumns({StoreAt(L"A", {1500, 2000, 10})});
  StoreAt(L"B", {1600, 2000, 10});
  Start(std::make_unique<ResultsController>(*FindCheck(CM_ColumnPositionAtBase), *model));
  for (const auto& [column, easting] : {std::pair{"A", 1500.}, {"B", 1600.}}) {
    s.Do("tab 0");
    s.Do(StrFormatA("choose \"Column\" \"%s\"", column));
    s.Do("tab 1");
    const GSV::ViewportS view = GSV::ScriptMapC(s).Map().GetScene().GetViewport(GSV::GSV_Plan);
    EXPECT_LT(view.metresPerPixel, 0.02);
    EXPECT_NEAR(view.easting, easting, 0.1);
  }
  s.Back();
  s.Finish();
}

// The values come from the volume of the body over the triangle and from areas by their sides, in 40 digits.
TEST_F(GirderCheck, DistancesFromAPlaneInSpace) {
  const auto at = [this](double x, double y, double z) { return model->TakePoint(Add({x, y, z})); };
  model->SetItemVal(M::MI_UseDesignLine, false);
  model->SetTaskColumns({at(1001, 2002, 3), at(1011, 2001, 5), at(1003, 2012, 9)});
  const CheckT& check = *FindCheck(CM_DistToPlane);
  model->SetNumber(M::MI_Easting, 1004);
  model->SetNumber(M::MI_Northing, 2005);
  model->SetNumber(M::MI_Height, 10);
  for (int twice = 0; twice < 2; ++twice) {  // as after another screen
    ASSERT_TRUE(check.Compute(check, *model));
    constexpr std::pair<int, double> expected[] = {
        {M::MI_Delta1, 3.9251580},    {M::MI_Delta2, 5.9652000},         {M::MI_Delta3, 1.7179475},
        {M::MI_Delta4, 2.8523660},    {M::MI_FootEasting, 1004.8559370}, {M::MI_FootNorthing, 2006.8435566},
        {M::MI_FootHeight, 6.6420934}};
    for (const auto& [item, value] : expected) EXPECT_NEAR(model->GetNumber(item), value, 1e-6) << item;
  }
  model->SetTaskColumns({at(1000, 2000, 3), at(1060, 2000, 3), at(1030, 2000, 6)});
  EXPECT_TRUE(check.Compute(check, *model));
  model->SetTaskColumns({at(1000, 2000, 3), at(1010, 2000, 3), at(1005, 2000.05, 3)});
  EXPECT_FALSE(check.Compute(check, *model));
}

// ---- the job

TEST_F(GirderCheck, AColumnComesBackWithItsDesignAndWhatHangsOnItsPointStays) {
  const auto design = AddDesign({1000.3, 2000, 10}), other = AddDesign({1000.9, 2000, 10});
  const auto upper = AddDesign({1000.32, 2000, 14});
  ASSERT_TRUE(model->ReadJobs());
  EXPECT_TRUE(model->FindDesignPoint({1000.3, 2000, 13.5}) == upper);
  const ColumnPtrT column = StoreAt(L"A", {1000.2, 2000, 10});
  EXPECT_TRUE(column->CenterDesign == design);
  GsvCanvas canvas;
  ODM::DbPointResultRefC level;
  Write([&] {
    const auto run = GUIEx::GModelQvbPersistence::CreateDbApplication(HYB_APP_ID, L"GirderChkColLevelAtBase");
    ASSERT_TRUE(TaskCmd(*FindCheck(CM_ColumnLevelAtBase), *model, canvas).StoreAt(column->CenterMeasured, run));
  });
  // Measured again, 60 cm further east: another design point, fewer corners.
  Column again = MakeColumn(Column::MT_Corners, {{1000.7, 1999.9, 10}, {1000.9, 1999.9, 10}, {1000.9, 2000.1, 10}});
  ASSERT_TRUE(model->MatchAndCalculate(again));
  again.CenterMeasured = column->CenterMeasured;
  Write([&] { ASSERT_TRUE(StoreColumn(again, {})); });
  ASSERT_TRUE(model->ReadJobs());
  ASSERT_EQ(model->GetMeasuredColumns().size(), 1u);
  EXPECT_EQ(model->GetMeasuredColumns()[0]->Corners.size(), 3u);
  EXPECT_TRUE(model->GetMeasuredColumns()[0]->CenterDesign == other);
  EXPECT_EQ(column->CenterMeasured->GetPointResults().Count(), 2u);
}

TEST_F(GirderCheck, TheGuidanceShowsMillimetres) {
  GSV::GeospatialViewCtrlC map;
  map.AddView(GSV::GSV_Plan);
  map.AddView(GSV::GSV_Navigation);
  GsvCanvas canvas;
  canvas.Attach(map);
  canvas.ShowNavigation({.easting = -0.003, .northing = 0.001}, 0.01, GMP::NaN());
  while (map.GetViewType() != GSV::GSV_Navigation) map.OnSHF2Pressed();
  EXPECT_LT(map.GetScene().GetViewport(GSV::GSV_Navigation).metresPerPixel, 0.001);
}

class MeasuredAgain : public GirderCheck, public testing::WithParamInterface<bool> {};

TEST_P(MeasuredAgain, AColumnChangesWithItsStoreAndNotBefore) {
  const bool isStored = GetParam();
  const ColumnPtrT column = StoreAt(L"A", {1000, 2000, 10}), other = StoreAt(L"B", {1005, 2000, 10});
  const auto wrong = column->Corners[1];
  auto* survey = Start(std::make_unique<ColumnCentreMeasController>(*model, *column));
  s.Invoke([&] { survey->DeletePoint(wrong.GetUniqueId()); });
  s.Do("see \"Measured points\" \"3\"");
  if (isStored) {
    s.F(5);
    s.F(1);
    s.Answer(GUI::MessageDialogC::MBR_Yes);
  } else {
    s.Back();
  }
  s.Finish();
  EXPECT_EQ(wrong.IsValid(), !isStored);
  ASSERT_TRUE(model->ReadJobs());
  ASSERT_EQ(model->GetMeasuredColumns().size(), 2u);
  EXPECT_EQ(model->GetMeasuredColumns()[0]->Corners.size(), isStored ? 3u : 4u);
  EXPECT_TRUE(model->GetMeasuredColumns()[0]->CenterMeasured == column->CenterMeasured);
  EXPECT_EQ(model->GetMeasuredColumns()[1]->Corners.size(), 4u);
}
INSTANTIATE_TEST_SUITE_P(StoredOrLeft, MeasuredAgain, testing::Bool());

TEST_F(GirderCheck, TheHeightsOfCornersAreFixedOnceTheirCentreIsStored) {
  Column column;
  column.Type = Column::MT_Corners;
  Start(std::make_unique<ColumnCentreMeasController>(*model, column));
  s.F(1);
  sim("aim P2");
  s.F(1);
  s.F(5);
  const auto openCorner = [this] {
    s.Do("command 600");
    s.Do("row \"1\"");
    s.F(3);
  };
  openCorner();
  s.Do("type \"Reflector height\" \"1.5\"");
  s.F(1);
  s.Back();
  s.F(1);
  openCorner();
  EXPECT_THROW(s.Do("type \"Reflector height\" \"1.6\""), GUI::ScriptErrorC);
}

TEST_F(GirderCheck, EveryStoredCheckIsARecordOfItsOwn) {
  AddDesign({1000, 2000, 10});
  ASSERT_TRUE(model->ReadJobs());
  const ColumnPtrT column = StoreAt(L"A", {1000.003, 2000, 10});
  GsvCanvas canvas;
  const TaskCmd command(*FindCheck(CM_ColumnPositionAtBase), *model, canvas);
  ASSERT_TRUE(Compute(CM_ColumnPositionAtBase, {column}));
  ASSERT_TRUE(command.Store());
  ASSERT_TRUE(command.Store());
  ODM::DbApplicationNameFilterC named(L"GirderChkColPositionAtBase", HYB_APP_ID);
  const ODM::DbApplicationFilterListC filters{&named};
  EXPECT_EQ(ODM::DbApplicationExtentC(*job).Count(&filters), 2u);
}

TEST_F(GirderCheck, TheJobHasTheNamesOfWhatWasChosen) {
  AddDesign({1030, 2040, 52});
  AddDesign({1050, 2040, 52});
  ASSERT_TRUE(model->ReadJobs());
  Start(std::make_unique<SelectController>(*FindCheck(CM_ColumnAlignmentPerimeter), *model));
  for (const char* line :
       {"tick 5", "choose \"Column A\" \"#P1\"", "choose \"Column B\" \"#P2\"", "f1", "back", "back"})
    s.Do(line);
  s.Finish();
  GUIEx::GModelQvbPersistence settings(GUIEx::GModelQvbPersistence::Settings);
  ASSERT_TRUE(settings.LoadDbApplication(HYB_APP_ID, RECORD_SETTINGS));
  ODM::DbVariantC name;
  ASSERT_TRUE(settings.m_refApp->GetSettings()->GetField("AlgPerimPtB", name));
  EXPECT_EQ(name.GetString(), L"#P2");
}

// ---- a full card, at each place of the write once: nothing is there by half, and the same key stores it in the end

class FullCard : public GirderCheck {
 protected:
  void PressUntilStored(int key, const std::function<size_t()>& countStored) {
    const size_t points = CountPoints();
    int refusals = 0;
    while (true) {
      ODM::FailNext(ODM::DbErrorC::EC_DiskFull, refusals);
      s.F(key);
      ODM::FailNext(0, 0);
      if (countStored() > 0) break;
      ASSERT_TRUE(GUI::Screen().message) << refusals;
      EXPECT_EQ(CountPoints(), points) << refusals;
      s.Answer(GUI::MessageDialogC::MBR_Ok);
      ++refusals;
    }
    EXPECT_GT(refusals, 2);
    EXPECT_EQ(countStored(), 1u);
  }
  size_t CountPoints() const { return ODM::DbTechnicalPointExtentC(*job).Count(); }
  size_t CountRecords(const wchar_t* name) const {
    ODM::DbApplicationNameFilterC named(name, HYB_APP_ID);
    const ODM::DbApplicationFilterListC filters{&named};
    return ODM::DbApplicationExtentC(*job).Count(&filters);
  }
};

TEST_F(FullCard, OfAColumn) {
  Start(std::make_unique<ColumnCentreMeasController>(*model, MakeColumn(Column::MT_Flanges, {{1, 2, 3}, {1, 2.2, 3}})));
  s.F(5);
  PressUntilStored(1, [&] { return LoadColumns(*job).size(); });
  EXPECT_EQ(model->GetMeasuredColumns().size(), 1u);
  s.Finish();
}

TEST_F(FullCard, OfACheck) {
  AddDesign({1000, 2000, 10});
  ASSERT_TRUE(model->ReadJobs());
  model->SetTaskColumns({StoreAt(L"A", {1000, 2000, 10})});
  Start(std::make_unique<ResultsController>(*FindCheck(CM_ColumnPositionAtBase), *model));
  PressUntilStored(3, [&] { return CountRecords(L"GirderChkColPositionAtBase"); });
  s.Back();
  s.Finish();
}

TEST_F(FullCard, OfAMeasuredCheck) {
  AddDesign({1030, 2040, 52});  // where the prism stands
  ASSERT_TRUE(model->ReadJobs());
  Start(std::make_unique<MeasController>(*FindCheck(CM_ColumnLevelAtBase), *model));
  s.Do("choose \"Column\" \"#P1\"");
  s.F(2);
  PressUntilStored(3, [&] { return Stored().size(); });
  EXPECT_EQ(Stored()[0]->GetPointResults().Count(), 1u);
  s.Back();
  s.Finish();
}

// ---- bolts

TEST_F(GirderCheck, StakedBoltsBelongToTheApp) {
  AddDesign({1030, 2040, 52});
  Start(std::make_unique<BoltStakeoutController>());
  s.Do("choose \"Point to stake\" \"P1\"");
  s.F(1);
  s.Back();
  s.Finish();
  ASSERT_EQ(Stored().size(), 1u);
  EXPECT_EQ(Stored()[0]->GetApplication()->GetName(), L"GirderChkBoltStakeout");
  EXPECT_EQ(Stored()[0]->GetApplication()->GetApplType(), unsigned(HYB_APP_ID));
}

// ---- the report

TEST_F(GirderCheck, TheReportShowsEachCheckAndWhatIsOut) {
  AddDesign({1000, 2000, 10});
  AddDesign({1030, 2030, 10});
  ASSERT_TRUE(model->ReadJobs());
  const ColumnPtrT a = StoreAt(L"A", {1000.003, 2000, 10}), b = StoreAt(L"B", {1029.983, 2029.983, 10});
  ASSERT_TRUE(model->DeleteColumn(StoreAt(L"C", {1060, 2060, 10})));
  GsvCanvas canvas;
  const auto store = [&](TaskT task, const ColumnsT& columns) {
    ASSERT_TRUE(Compute(task, columns));
    ASSERT_TRUE(TaskCmd(*FindCheck(task), *model, canvas).Store());
  };
  store(CM_ColumnPositionAtBase, {a});
  store(CM_ColumnPositionAtBase, {b});
  store(CM_BuildingLength, {a, b});
  model->SetTaskColumns({a});
  model->SetResultsEmpty();
  for (const double height : {10.004, 10.006}) {
    model->SetNumber(M::MI_Height, height);
    const CheckT& level = *FindCheck(CM_ColumnLevelAtBase);
    model->SetNumber(M::MI_DesignHeight, 10);
    ASSERT_TRUE(level.Compute(level, *model));
    Write([&] {
      const auto run = GUIEx::GModelQvbPersistence::CreateDbApplication(HYB_APP_ID, level.Record);
      ASSERT_TRUE(TaskCmd(level, *model, canvas).StoreAt(a->Corners[0], run));
    });
  }
  const std::filesystem::path folder = s.Host().Root();
  ASSERT_EQ(QVB::WriteJobXml({.database = job, .file = folder / "job.xml"}), 8001);
  const StringC report = StringC::FromPath(folder / "report.html");
  ASSERT_EQ(IO::TransformXml(StringC::FromPath(folder / "job.xml"),
                             StringC::FromPath(RSC::AppResourceFolder(HYB_APP_ID) / "SteelColumns.xsl"), report),
            L"");
  std::stringstream text;
  text << std::ifstream(report.ToPath()).rdbuf();
  const std::string html = text.str();
  const auto count = [&](const std::string& part) {
    int found = 0;
    for (size_t at = 0; (at = html.find(part, at)) != std::string::npos; ++at) ++found;
    return found;
  };
  EXPECT_EQ(count("<h2>"), 4);
  EXPECT_EQ(count("<tr>"), 4 + 2 + 2 + 1 + 2) << html;
  EXPECT_EQ(count("class=\"out\">0.017<"), 2);  // position of B
  EXPECT_EQ(count("class=\"out\">0.026<"), 1);  // length, though neither axis is out
  EXPECT_EQ(count("class=\"out\">0.006<"), 1);
  EXPECT_EQ(count("class=\"out\""), 4);
}
}
