#include "brannlib/tests/SurveySite.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "ifc/SAU_IfcObject.h"
#include "ifc/SAU_IfcProfile.h"
#include "job/Values.h"
#include "map/ScriptMap.h"
#include "primitives/SAU_Planes.h"
#include "results/SAU_SurveyController.h"
#include "surfaces/SAU_ReferenceComposite.h"

namespace {
using namespace SAU;

// Points are compared with a floor. P1 is 52 m high, the ground below the rover 450 m.
class Survey : public SurveySite {
 protected:
  void SetFloor(double height) {
    const auto floor = std::make_shared<PlaneHz>();
    floor->AddPoint({0, 0, height}, L"F");
    EXPECT_TRUE(floor->Compute());
    model->SetReference(floor, L"F", RS_PlaneHz);
  }
  void ExpectDeviation(double deviation) {
    ASSERT_EQ(Stored().size(), 1u) << s.Dump();
    const VectorPointCloud& cloud = model->GetSurveyCloud();
    ASSERT_EQ(cloud.GetPointCount(), 1u);
    EXPECT_EQ(cloud.GetSource(0).Get(), Stored()[0]);
    EXPECT_NEAR(cloud.GetProjection(0)[ProjectionData::S_Distance], deviation, 0.002);
    s.Back();
    s.Finish();
    EXPECT_EQ(CountRuns(), 1);
  }
  int CountRuns() const {
    int count = 0;
    for (const auto& record : ODM::DbApplicationExtentC(*job).Select())
      count += record->GetName() == L"ShapeAuditSurvey";
    return count;
  }
  Ptr<AppModel> model{new AppModel};
};

TEST_F(Survey, LeavesNoRecordWhenNothingWasMeasured) {
  SetFloor(50);
  Start(std::make_unique<SurveyTpsController>(*model, [] {}));
  s.Back();
  s.Finish();
  EXPECT_EQ(CountRuns(), 0);
}

TEST_F(Survey, TotalStationStoresTheDeviationOfTheStoredPosition) {
  SetFloor(50);
  Start(std::make_unique<SurveyTpsController>(*model, [] {}));
  s.F(1);
  ExpectDeviation(2);
}

TEST(Scans, TheNewOneIsComparedAlsoAfterTheClockWasSetBack) {
  SIM::SiteC site("hall", {"caps +0x1000000", "turn 0 100", "wall 950 2020 1050 2020 40 70"});
  for (const char* word : {"job space off", "start 15035", "tick \"New scan\"", "f1", "tick \"New scan\""})
    site.s.Do(word);
  site.s.Invoke([] { BSS::ClockC::Instance().SetManual(BSS::ClockC::Instance().Now() - 1); });
  for (const char* word : {"f1", "f1", "see \"Compared points\" \"Scan 2\"", "quit"}) site.s.Do(word);
}

TEST_F(Survey, ReceiverStoresItToo) {
  constexpr double degree = std::numbers::pi / 180;
  const CVT::CoordSystemDefC grid{.name = L"Site",
                                  .kind = CVT::CoordSystemDefC::CST_Classic,
                                  .ellipsoid = CVT::EllipsoidC{L"WGS84"},
                                  .projection = CVT::ProjectionC{L"TM", 1, {0, 0, 9 * degree, 47 * degree, 0, 1}}};
  s.Invoke([&] { CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>(grid)); });
  sim("system gnss");
  SetFloor(450.3);
  Start(std::make_unique<SurveyGpsController>(*model, [] {}));
  s.Advance(2);
  s.F(1);
  s.Advance(3);
  s.F(1);
  s.F(1);
  ExpectDeviation(-0.3);
}

struct SlabS : ABL::IfcObjectApi {
  explicit SlabS(const wchar_t* id) : guid(id) {}
  StringC GetName() const override { return L"Slab"; }
  StringC GetClassName() const override { return L"IfcSlab"; }
  StringC GetGlobalId() const override { return guid; }
  uint32_t GetUniqueId() const override { return 1; }
  bool FirstTextAttribute(StringC&, StringC&) override { return false; }
  bool NextTextAttribute(StringC&, StringC&) override { return false; }
  const ABL::IfcElementApiI* GetElement() const override { return nullptr; }
  const ABL::IfcProfileInstanceApiI* GetProfileInstance() const override { return nullptr; }
  const wchar_t* guid;
};

// The arrow of a deviation from a floor is upright.
TEST_F(Survey, MeasuredPointsHaveTheirColoursFromAbove) {
  SetFloor(51.9);
  Start(std::make_unique<SurveyTpsController>(*model, [] {}));
  for (const char* line : {"f1", "tab 4"}) s.Do(line);
  const auto items = GSV::ScriptMapC(s).Items(GSV::GSV_Plan);
  EXPECT_TRUE(std::ranges::any_of(items, [](const auto& item) { return item.kind == item.Dot; })) << s.Dump();
  s.Back();
  s.Finish();
}

// The line between the two points of a wall lies at their heights; the measured point has its foot on the wall.
TEST_F(Survey, MapShowsTheWallAndTheFoot) {
  const auto wall = std::make_shared<PlaneVt>();
  wall->AddPoint({1025, 2030, 51}, L"A"), wall->AddPoint({1025, 2050, 53}, L"B");
  ASSERT_TRUE(wall->Compute());
  model->SetReference(wall, L"AB", RS_PlaneVt);
  Start(std::make_unique<SurveyTpsController>(*model, [] {}));
  for (const char* line : {"f2", "tab 4"}) s.Do(line);
  const auto items = GSV::ScriptMapC(s).Items(GSV::GSV_Plan);
  EXPECT_TRUE(std::ranges::any_of(items, [](const auto& item) {
    return item.kind == item.Line && item.points[0].GetHeight() == 51 && item.points[1].GetHeight() == 53;
  }));
  EXPECT_TRUE(std::ranges::any_of(items, [](const auto& item) { return item.symbol == GSV::SYM_NodeOpen; }));
  constexpr int storeTyped = 773;
  const auto menu = GSV::ScriptMapC(s).Menu(L"ST1");
  EXPECT_EQ(std::ranges::count(menu, storeTyped), 0) << "what is measured is stored as such";
  s.Back();
  s.Finish();
}

TEST_F(Survey, DrawingsDoNotCoverATerrain) {
  SetFloor(50);
  model->SetReference(model->GetReference(), L"F", RS_Dtm);
  Start(std::make_unique<SurveyTpsController>(*model, [] {}));
  EXPECT_FALSE(GSV::ScriptMapC(s).Map().IsTypeVisible(GSV::OT_CadLine));
  s.Back();
  s.Finish();
}

// Those who look after the app see which triangle a point falls on.
TEST_F(Survey, MapNumbersTheTriangle) {
  const auto slab = std::make_shared<Mesh::HostSurfaceT>();
  slab->SetTriangles({{1000, 2000, 50}, {1100, 2000, 50}, {1000, 2100, 50}, {1100, 2100, 50}}, {0, 1, 2, 1, 3, 2});
  model->SetReference(std::make_shared<Mesh>(slab), L"Slab", RS_File);
  for (const auto item : {AppConfigModel::MI_ShowMeshFaces, AppConfigModel::MI_ShowMeshFacesNormals})
    model->GetConfigModel()->SetItemVal(item, true);
  Start(std::make_unique<SurveyTpsController>(*model, [] {}));
  for (const char* line : {"f2", "tab 4"}) s.Do(line);
  const auto items = GSV::ScriptMapC(s).Items(GSV::GSV_Plan);
  for (const wchar_t* label : {L"V0", L"V2", L"T 0"})
    EXPECT_EQ(std::ranges::count(items, StringC(label), &GSV::SceneItemS::label), 1) << s.Dump();
  s.Back();
  s.Finish();
}

// Two slabs of one name, 52 m and 51 m high: P1 lies on the first one, P2 on the second.
TEST_F(Survey, PointsAreCodedWithTheirBuildingObject) {
  for (const auto item : {AppConfigModel::MI_IfcDetailsAsCode, AppConfigModel::MI_IfcGuidAsCodeInfo})
    model->GetConfigModel()->SetItemVal(item, true);
  const auto outline = ProfileOutline::Create({{-10, -10}, {10, -10}, {10, 10}, {-10, 10}});
  const auto makeSlab = [&](const wchar_t* guid, const Point& at, uint32_t number) {
    Extrusion up{{}, at, {0, 0, 1}, 0.2};
    up.toWorld.m[0][3] = at.x, up.toWorld.m[1][3] = at.y, up.toWorld.m[2][3] = at.z;
    return std::make_shared<IfcObject>(SlabS(guid), std::make_shared<IfcProfile>(*outline, up), number);
  };
  model->SetReference(std::make_shared<ReferenceComposite>(ReferenceComposite::MembersT{
                          makeSlab(L"first", {1030, 2040, 51.8}, 1), makeSlab(L"second", {1000, 2050, 50.8}, 2)}),
                      L"IFCs", RS_Ifc);
  Start(std::make_unique<SurveyTpsController>(*model, [] {}));
  s.Do("tab 2");
  EXPECT_NE(s.Dump().find("Code = None #"), std::string::npos) << "another one would reach no point";
  s.F(1);
  sim("aim P2");
  s.F(1);
  const auto stored = Stored();
  ASSERT_EQ(stored.size(), 2u) << s.Dump();
  std::vector<StringC> codes, guids, results;
  for (const auto& point : stored) {
    const QVB::CodeT code = QVB::ReadCode(point);
    ASSERT_EQ(code.attributes.size(), 1u);
    codes.push_back(code.name + L" " + code.attributes[0].text);
    ODM::DbTechnicalPointGenResultAccessorC(point).GetPointAnnotation(4, guids.emplace_back());
    ODM::DbPointResultIteratorC result;
    point->GetPointResults().Select(result);
    ODM::DbVariantC guid;
    ASSERT_TRUE(result.First() && result.GetCurrent()->GetGenericResult("PointResult")->GetField("IFCguid", guid));
    results.push_back(guid.GetString());
  }
  EXPECT_EQ(results, guids);
  EXPECT_EQ(codes, (std::vector<StringC>{L"Slab first", L"Slab second"}));
  EXPECT_EQ(guids, (std::vector<StringC>{L"first", L"second"}));
  s.Back();
  s.Finish();
}

// Where building objects are the codes, there is no page to choose others. Coordinates stand in the user's order.
TEST_F(Survey, PagesFollowTheSettings) {
  SetFloor(50);
  s.Invoke([] { ABL::CodingSettingsC::SetOn(true); });
  auto* survey = Start(std::make_unique<SurveyTpsController>(*model, [] {}));
  const int pages = survey->GetSurveyDialog()->GetPageCount();
  for (const bool areObjectsCodes : {true, false}) {
    s.Invoke([&] {
      model->GetConfigModel()->SetItemVal(AppConfigModel::MI_IfcDetailsAsCode, areObjectsCodes);
      model->GetConfigModel()->GetConfigSubject().Notify(EV_ConfigApplied, 0);
    });
    EXPECT_EQ(survey->GetSurveyDialog()->GetPageCount(), areObjectsCodes ? pages - 1 : pages);
  }
  s.Invoke([] { GUI::ConfigC::Instance()->SetCoordinateOrder(1); });
  EXPECT_LT(s.Dump().find("] Northing ="), s.Dump().find("] Easting ="));
  s.Back();
  s.Finish();
}
}
