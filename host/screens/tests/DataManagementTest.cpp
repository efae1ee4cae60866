#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Deletion.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "design/Drawing.h"
#include "gui/Config.h"
#include "gui/CtrlInput.h"
#include "gui/Script.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "job/Codes.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "job/NewPoint.h"
#include "job/SightedPoint.h"
#include "job/Values.h"
#include "map/Scene.h"
#include "screens/DataManagement.h"
#include "screens/MapCommands.h"
#include "screens/PointLines.h"
#include "screens/SurveyPages.h"

using namespace ABL;

namespace {
// Runs one controller as an app.
template <class T>
T* Open(GUI::ScriptC& script, std::unique_ptr<T> controller) {
  T* running = controller.get();
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::move(controller));
  script.Start(std::move(app));
  return running;
}
void AddPoint(GUI::ScriptC& script, ODM::DbDatabaseC* job, const char* id, const char* easting) {
  Open(script, std::make_unique<DMPointNewControllerC>(new DMPointNewModelC(job)));
  script.Do("type \"Point id\" \"" + std::string(id) + '"');
  script.Do("type \"Easting\" \"" + std::string(easting) + '"');
  script.Do("type \"Northing\" \"2000\"");
  script.F(1);
}
class LinePageC : public GUI::ControllerC {
 public:
  explicit LinePageC(ODM::DbDatabaseC* job) {
    auto* dialog = AddDialog(1, std::make_unique<GUI::StandardDialogC>());
    Line = dialog->AddCtrl(std::make_unique<DataManagementPointCtrlC>(job));
    Line->SetId(1);
  }
  DataManagementPointCtrlC* Line;
};
}

TEST(DataManagement, ANewPointAsksBeforeItOverwrites) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  AddPoint(script, job, "A1", "1000");
  AddPoint(script, job, "A1", "1001");
  script.Answer(1060, 8);
  script.F(1);
  script.Answer(1060, 4);
  EXPECT_EQ(ODM::DbTechnicalPointExtentC(*job).Count(), 1u);
  EXPECT_NEAR(job->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Control)->GetPosition().GetOrd2(), 1001, 1e-9);
  std::istringstream measured(
      "point M\n  position class=35 north=2010 east=1010 height=51\npoint N\n  position class=35 north=2010 east=1020 "
      "height=51\nline Kerb points=M,N");
  ODM::FillJob(*job, measured);
  AddPoint(script, job, "M", "1002");
  script.Answer(65, GUI::FK6);
  EXPECT_TRUE(job->FindTechnicalPoint(L"M", SDI::PositionC::CCF_Control).IsNull());
  for (const char* line : {"type \"Easting\" \"\"", "type \"Northing\" \"\"", "type \"Height\" \"52\""})
    script.Do(line);
  script.F(1);  // another height alone leaves it where it lies
  const SDI::PositionC corrected = job->FindTechnicalPoint(L"M", SDI::PositionC::CCF_Control)->GetPosition();
  EXPECT_EQ(std::tuple(corrected.GetOrd1(), corrected.GetOrd2(), corrected.GetOrd3()), std::tuple(2010, 1010, 52));
  const auto describe = [&] { return GMP::Describe(*job->FindFeature(L"Kerb", 48)->GetGeometry()); };
  EXPECT_EQ(describe(), "POLYLINE2D (LINE (1010.000 2010.000 52.000, 1020.000 2010.000 51.000))");
  SDI::PositionC checked = SDI::PositionC::InGrid(2010, 1010, 51);
  checked.SetCoordinateClass(SDI::PositionC::CC_Measured);
  script.Invoke([&] { WriteToJob(job, [&] { return ODM::CreateTechnicalPoint(*job, L"M", checked).IsValid(); }); });
  DeletePoint(job->FindTechnicalPoint(L"M", SDI::PositionC::CCF_Control), DeletionT::Yes);
  EXPECT_EQ(describe(), "POLYLINE2D (LINE (1010.000 2010.000 51.000, 1020.000 2010.000 51.000))");
  script.Finish();
}

TEST(DataManagement, ListsEditsAndDeletesPoints) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  AddPoint(script, job, "A1", "1000");
  AddPoint(script, job, "A2", "1001");
  auto* list = Open(script, std::make_unique<DataManagementControllerC>(job, DMSettingsC(7)));
  const auto storeBeneath = [&](const char* text) {  // as an app does that measures by itself
    std::istringstream stored(text);
    script.Invoke([&] { ODM::FillJob(*job, stored); });
  };
  storeBeneath("point C1\n  position class=35 north=1 east=7 height=1\n");
  script.Do("see row \"C1\"");
  storeBeneath("point C2\n  position class=15 height=50\n  position class=35 north=2010 east=1012 height=50.02\n");
  script.Do("see row \"C2\" \"1012.000\"");
  script.Do("row \"A2\"");
  script.F(3);
  script.Do("type \"Point id\" \"B2 \"");
  script.F(1);
  script.Do("see row \"B2\"");
  script.Do("row \"A1\"");
  script.Tab(1);
  storeBeneath("line L1 points=A1,C1\n");
  script.Do("see row \"L1\"");
  EXPECT_THROW(script.F(4), GUI::ScriptErrorC) << "a point would go while lines are in front";
  script.Tab(0);
  script.F(4);
  script.Answer(67, 4);
  EXPECT_TRUE(job->FindPoint(L"A1").IsNull());
  EXPECT_EQ(list->GetModel()->GetSelectedPoint()->GetPointId(), StringC(L"B2"));
  script.F(1);
  script.Finish();
}

TEST(DataManagement, AnIdTypedAfterAFunctionKeyIsANewOne) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  for (const char* id : {"1", "2", "12"}) AddPoint(script, job, id, "1000");
  auto* page = Open(script, std::make_unique<LinePageC>(job));
  page->SetFunctionKey(GUI::FK2, L"Distance", page);
  const auto type = [&script](const char* keys) {
    for (const char* key = keys; *key; ++key) script.Key(*key);
  };
  type("1");
  script.F(2);
  type("2");
  EXPECT_EQ(page->Line->GetPointId(), StringC(L"2"));
  script.F(2);
  type("12");
  script.F(2);
  script.Key(0x01000003);
  EXPECT_EQ(page->Line->GetPointId(), StringC(L"1"));
  script.Advance(3);  // the id is in sight: a pause doesn't end it
  script.Key('2');
  EXPECT_EQ(page->Line->GetPointId(), StringC(L"12"));
  script.Back();

  auto* list = Open(script, std::make_unique<DataManagementControllerC>(job, DMSettingsC(7)));
  type("1");
  script.F(3);
  script.Back();
  type("2");
  EXPECT_EQ(list->GetModel()->GetSelectedPoint()->GetPointId(), StringC(L"2"));
  script.F(1);
  script.Finish();
}

TEST(DataManagement, WhatAnotherDeviceChangesUnderAnOpenPageStays) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  AddPoint(script, job, "A1", "1000");
  Open(script, std::make_unique<DataManagementControllerC>(job, DMSettingsC(7)));
  script.Do("row \"A1\"");
  script.F(3);
  script.Invoke([&] {
    WriteToJob(job, [&] {
      const auto point = job->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Control);
      SDI::PositionC moved = point->GetPosition();
      moved.SetCoordinates(SDI::CoordinatePointC(2000, 1003, 50));
      point->SetPosition(moved);
      point->GetAbstractPoint()->SetPointId(L"A9");
      return true;
    });
  });
  script.F(1);  // nothing was typed
  const auto point = job->FindTechnicalPoint(L"A9", SDI::PositionC::CCF_Control);
  ASSERT_TRUE(point.IsValid());
  EXPECT_EQ(point->GetPosition().GetOrd2(), 1003);
  script.Back();
  script.Finish();
}

TEST(DataManagement, AMeanGoesWithItsMeasurementsAndFollowsThem) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream text(
      "point A1\n  position class=35 north=1 east=7 height=1\n  position class=35 north=1 east=8 height=1\n"
      "  position class=35 north=1 east=9 height=1\n  position class=30 north=1 east=8 height=1\n");
  ODM::FillJob(*job, text);
  const auto open = [&](int16_t pointMode) {
    DMSettingsC settings(5);
    settings.GetFilter().SetPointMode(pointMode);
    Open(script, std::make_unique<DataManagementControllerC>(job, settings));
  };
  const auto getMean = [&] {
    return job->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Averaged)->GetPosition().GetOrd2();
  };
  open(2);                    // all positions
  script.Do("key 16777237");  // down, to the first measurement
  for (const double rest : {8.5, 9.0}) {
    script.F(4);
    script.Answer(67, 4);
    EXPECT_NEAR(getMean(), rest, 1e-9);
  }
  script.F(1);
  open(1);
  script.F(4);
  script.Answer(67, 4);
  EXPECT_TRUE(job->FindPoint(L"A1").IsNull());
  script.F(1);
  script.Finish();
}

// What apps register: a deviation that goes with the former height, and pipes under D1.
const bool s_haveKinds =
    AddPointResultKind({.role = "Deviation", .follow = [](ODM::DbPointResultRefC one, double) { one.Delete(); }}) &&
    AddDependent({.holdsPole = [](const auto& ground) { return ground->GetPointId() == StringC(L"D1"); }});

TEST(DataManagement, APointIsLowerWhenItsPoleWasHigher) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream text(
      "point A1\n  position class=35 north=2010 east=1012 height=50\n    tps hz=1 v=1.5 slope=20 height=1.5\n"
      "point G1\n  position class=35 north=2020 east=1012 height=50\n"
      "setup G1 method=1 height=1.6\n"
      "point W1\n  position class=35 north=2030 east=1012 height=50\n    tps hz=1 v=1.5 slope=20 height=1.5 setup=G1\n"
      "point B1\n  position class=35 north=2010 east=1015 height=50\n    tps hz=1 v=1.5 slope=20 height=1.5\n"
      "point C1\n  position class=35 north=2010 east=1018 height=50\n    tps hz=1 v=1.5 slope=20 height=1.5\n"
      "point D1\n  position class=35 north=2010 east=1021 height=50\n    tps hz=1 v=1.5 slope=20 height=1.5\n"
      "point K1\n  position class=35 north=2010 east=1027 height=50\n    tps hz=1 v=1.5 slope=20 height=1.5\n"
      "point E1\n  position class=35 subclass=5 north=2010 east=1024 height=50\n    tps hz=1 v=1.5 slope=20 "
      "height=1.5\n"
      "application Beside kind=3 type=10162\n  results\n    _Aux_Point=@B1\n    _Bearing=0.0\n    _HorizDist=5.0\n");
  ODM::FillJob(*job, text);
  const auto find = [job](const char* id) {
    return job->FindTechnicalPoint(StringC(id), SDI::PositionC::CCF_Measured);
  };
  SDI::GPSMeasDataC epoch;
  epoch.SetAntennaHeight(1.5);
  WriteToJob(job, [&] {
    find("G1")->SetGpsMeasData(epoch);
    for (const auto& sight : ODM::GetSights(find("K1"))) {  // constructed from other points
      SDI::TPSMeasDataC data = sight->GetMeasData();
      data.SetEDMKind(SDI::TPSMeasDataC::EK_None);
      sight->SetMeasData(data);
    }
    const auto deviation = job->Create<ODM::DbPointResultC>();
    deviation->SetRoleName("Deviation");
    deviation->SetTechnicalPoint(find("A1"));
    const auto pile = job->Add(ODM::DbGenericResultC("PileMeasPoint", 2));
    pile->SetTechnicalPoint(find("C1"));
    pile->SetApplication(job->Add(ODM::DbApplicationC(L"Piles", ODM::DbApplicationC::AK_TPS, 15054)));
    return true;
  });
  Open(script, std::make_unique<DataManagementControllerC>(job, DMSettingsC(5)));
  for (const auto& [id, line] : {std::pair("A1", "Reflector height"), std::pair("G1", "Antenna height")})
    for (const char* height : {"2.0", "1.3"}) {
      const std::string row = std::string("row \"") + id + '"', type = std::string("type \"") + line + "\" \"";
      script.Do(row);
      script.F(3);
      for (const std::string& above : {std::string("command 600"), row, std::string("f3"), type + "1.8\"",
                                       std::string("f1"), std::string("back")})  // corrected there, too
        script.Do(above);
      script.Do(type + height + '"');
      script.F(1);
      EXPECT_NEAR(find(id)->GetPosition().GetOrd3(), 51.5 - std::stod(height), 1e-6) << id;
    }
  EXPECT_TRUE(find("A1")->GetPointResults().IsEmpty()) << "the deviation of the former height";
  EXPECT_EQ(std::ranges::count(script.Infos(), StringC(L"Points measured from G1 stay where they are: 1.")), 4);
  double antenna = 0;
  EXPECT_TRUE(find("G1")->GetGpsMeasData(epoch) && epoch.GetAntennaHeight(antenna));
  EXPECT_NEAR(antenna, 1.3, 1e-6);
  for (const auto& sight : ODM::DbTPSMeasurementExtentC(*job).Select())
    if (sight->GetResultTechPoint() == find("A1")) EXPECT_FLOAT_EQ(sight->GetMeasData().GetReflectorHeight(), 1.3f);
  for (const char* row : {"row \"B1\"", "row \"C1\"", "row \"D1\"", "row \"E1\"", "row \"K1\""}) {
    script.Do(row);
    script.F(3);
    EXPECT_THROW(script.Do("type \"Reflector height\" \"2.0\""), GUI::ScriptErrorC) << row;
    script.Back();
  }
  script.F(1);
  script.Finish();
}

TEST(DataManagement, WhoCorrectsAPointReadsAllThatStays) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream text(
      "point A1\n  position class=15 north=2010 east=1012 height=50\n"
      "point H1\n  position class=20 north=2010 east=1017 height=50\n"
      "application Beside kind=3 type=10162\n  results\n    _Aux_Point=@A1\n    _Bearing=0.0\n    _HorizDist=5.0\n"
      "  role HiddenPoint point=H1 section=0\n"
      "setup A1 method=1 height=1.6\n"
      "point W1\n  position class=35 north=2030 east=1012 height=50\n    tps hz=1 v=1.5 slope=20 height=1.5 "
      "setup=A1\n");
  ODM::FillJob(*job, text);
  Open(script, std::make_unique<DataManagementControllerC>(job, DMSettingsC(5)));
  for (const char* line : {"type \"Height\" \"51\"", "type \"Easting\" \"1013\""}) {  // it has its plan alone from A1
    script.Do("row \"A1\"");
    script.F(3);
    script.Do(line);
    script.F(1);
  }
  const StringC seen = L"Points measured from A1 stay where they are: 1.";
  EXPECT_EQ(std::ranges::count(script.Infos(), seen), 1);
  EXPECT_EQ(script.Infos().back(), L"Hidden points found from A1 stay where they are: 1.\n" + seen);
  script.F(1);
  script.Finish();
}

TEST(DataManagement, SatellitesWithoutACoordinateSystemMakeNoMean) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream text(
      "point A1\n  position class=30 north=1 east=7\n  position class=35 north=1 east=7\n"
      "  position class=35 crs=2,1,1 north=0.85 east=0.24 height=95\n");
  ODM::FillJob(*job, text);
  Ptr<DMPointEditModelC> model = new DMPointEditModelC(job);
  model->SetPoint(job->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Averaged));
  model->SetMode(1);
  auto* point = Open(script, std::make_unique<DMPointEditControllerC>(model.p));
  const std::string measurements = GUI::DumpDialog(*point->GetTabbedDialog()->GetPage(1));
  EXPECT_NE(measurements.find(" | ----- | ----- | ----- | -----"), std::string::npos) << measurements;
  script.Tab(1);
  script.Do("key 32");  // the only one that has a place in the grid is not left out
  EXPECT_EQ(GUI::DumpDialog(*point->GetTabbedDialog()->GetPage(1)).find("[ ]"), std::string::npos) << script.Dump();
  EXPECT_NE(script.Dump().find("The mean needs a measurement"), std::string::npos) << script.Dump();
  script.F(1);
  for (const auto& one : job->FindPoint(L"A1")->GetTechnicalPoints().Select())
    if (one->GetPosition().GetOrd2() == 7 && one->GetCoordinateClass() == SDI::PositionC::CC_Measured)
      script.Invoke([&] { DBCommonFunctionsC::DeleteTechPoint(job, one.GetUniqueId(), false); });
  EXPECT_TRUE(job->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Averaged).IsNull());
  script.Finish();
}

TEST(DataManagement, AMeanOfTwoPlacesSaysSoUntilTheWrongOneIsLeftOut) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream text(
      "point A1\n  position class=30 north=1 east=9 height=80\n  position class=35 north=1 east=7 height=50\n"
      "  position class=35 north=1 east=11 height=50\n"
      "  position class=35 subclass=5 height=80\n");  // levelled, from another height of the line
  ODM::FillJob(*job, text);
  Ptr<DMPointEditModelC> model = new DMPointEditModelC(job);
  model->SetPoint(job->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Averaged));
  model->SetMode(1);
  auto* point = Open(script, std::make_unique<DMPointEditControllerC>(model.p));
  const auto isTold = [&] { return script.Dump().find("lie too far apart") != std::string::npos; };
  EXPECT_EQ(point->GetTabbedDialog()->GetActivePage(), 1) << "no id is typed over";
  EXPECT_TRUE(isTold()) << script.Dump();
  EXPECT_TRUE(isTold()) << script.Dump();
  script.Do("key 32");
  EXPECT_FALSE(isTold()) << script.Dump();
  script.F(1);
  script.Finish();
}

TEST(DataManagement, KeysActOnThePointThatTheMapMarks) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  for (const auto& [id, easting] : {std::pair("A1", "1000"), {"A2", "1001"}, {"B1", "1002"}})
    AddPoint(script, job, id, easting);
  DMSettingsC settings(5);
  settings.GetFilter().SetMode(PFM_Pattern);
  settings.GetFilter().SetIdPattern(L"A*");
  auto* list = Open(script, std::make_unique<DataManagementControllerC>(job, settings));
  const auto marked = [&] {
    const GSV::SelectionC& selection = *list->GetMapSelection();
    const auto point = job->Get<ODM::DbTechnicalPointC>(selection.GetItem(0).GetUniqueId());
    return selection.GetItemCount() == 1 && point.IsValid() ? point->GetPointId() : StringC();
  };
  script.Invoke([&] { list->GetTabbedDialog()->ShowMap(); });
  EXPECT_EQ(marked(), StringC(L"A1"));
  script.Do("map tap A2");
  script.Do("map tap B1");
  EXPECT_EQ(marked(), StringC(L"A2")) << "the list leaves B1 out";
  script.F(4);
  script.Answer(67, 4);
  EXPECT_TRUE(job->FindPoint(L"A2").IsNull());
  EXPECT_EQ(marked(), StringC(L"A1"));
  script.F(1);
  script.Finish();
}

TEST(PointLine, KeepsAnIdThatNoPointHas) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  AddPoint(script, job, "A1", "1000");
  AddPoint(script, job, "A2", "1001");
  auto* page = Open(script, std::make_unique<LinePageC>(job));
  script.Do("type 1 \"X9\"");
  EXPECT_EQ(page->Line->GetPointId(), StringC(L"X9"));
  EXPECT_TRUE(page->Line->GetPointRef().IsNull());
  script.Do("type 1 \"A2\"");
  EXPECT_EQ(page->Line->GetPointRef()->GetPointId(), StringC(L"A2"));
  script.Do("open 1");
  script.Do("row \"A1\"");
  script.F(1);
  EXPECT_EQ(page->Line->GetPointId(), StringC(L"A1"));
  EXPECT_TRUE(page->Line->StepForward());
  EXPECT_FALSE(page->Line->StepForward());
  EXPECT_EQ(page->Line->GetPointId(), StringC(L"A2"));
  script.Do("open 1");
  script.F(4);
  script.Answer(67, 4);
  script.Back();
  EXPECT_TRUE(page->Line->GetPointRef().IsNull()) << "A1 was not chosen";
  script.Back();
  script.Finish();
}

TEST(PointLine, OffersNoOthersAlsoWhenTheyAreFiltered) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  AddPoint(script, job, "A1", "1000");
  AddPoint(script, job, "A2", "1001");
  auto* page = Open(script, std::make_unique<LinePageC>(job));
  const uint32_t ids[] = {job->FindTechnicalPoint(L"A2", SDI::PositionC::CCF_All).GetUniqueId(), 0};
  DMPointFilterSettingC offered;
  offered.SetMode(PFM_RecordIds);
  offered.SetIds(ids);
  page->Line->SetFilter(offered);
  script.Do("open 1");
  script.ShF(5);
  script.F(1);
  EXPECT_EQ(script.Dump().find("A1 |"), std::string::npos) << script.Dump();
  script.F(2);  // who types one there wants it
  script.Do("type \"Easting\" \"1002\"");
  script.Do("type \"Northing\" \"2000\"");
  script.F(1);
  script.Do("see row \"A3\"");
  script.F(1);
  EXPECT_EQ(page->Line->GetPointId(), StringC(L"A3"));
  script.Back();
  script.Finish();
}

TEST(PointLine, StaysWithItsPointWhateverTheListShows) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream text(
      "point A\n  position class=15 north=1 east=7\n  position class=35 north=1 east=8\n"
      "point B\n  position class=15 north=1 east=9\npoint C\n  position class=15 north=1 east=9\n");
  ODM::FillJob(*job, text);
  auto* line = Open(script, std::make_unique<LinePageC>(job))->Line;
  const auto measured = job->FindTechnicalPoint(L"A", SDI::PositionC::CCF_Measured);
  const auto b = job->FindTechnicalPoint(L"B", SDI::PositionC::CCF_All);
  line->SetPointRef({});
  EXPECT_TRUE(line->IsEmpty()) << "nor does it take the first of the list";
  line->SetPointId(L"X");
  line->SetPointRef({});
  EXPECT_EQ(line->GetPointId(), StringC(L"X")) << "typed before there is such a point";
  EXPECT_TRUE(line->SetPointRef(measured));
  EXPECT_TRUE(line->GetPointRef() == measured) << "the list has its known place";
  EXPECT_TRUE(line->SetPointRef(b));
  const Ptr<DMFilterModelC> onlyC(new DMFilterModelC(job));
  onlyC->GetFilterSetting()->SetMode(PFM_Pattern);
  onlyC->GetFilterSetting()->SetIdPattern(L"C*");
  script.Invoke([&] { onlyC->Store(); });
  EXPECT_TRUE(line->GetPointRef() == b);
  script.Invoke([&] { WriteToJob(job, [&] { return b->GetAbstractPoint()->SetPointId(L"B9"), true; }); });
  EXPECT_EQ(line->GetShownText(), StringC(L"B9"));
  EXPECT_TRUE(line->StepForward());
  EXPECT_EQ(line->GetPointId(), StringC(L"C"));
  EXPECT_TRUE(line->SetPointRef(b)) << "though the filter hides it";
  script.Back();
  script.Finish();
}

TEST(PointLine, TellsPointsOfSeveralControlJobsApart) {
  GUI::ScriptC script;
  for (const char* name : {"north", "south"}) AddPoint(script, AblTestC::NewJob(name), "A1", "1000");
  script.Do("job control north south");
  auto page = std::make_unique<GUI::ControllerC>();
  const auto* typed = page->AddDialog(1, std::make_unique<GUI::StandardDialogC>())
                          ->AddCtrl(std::make_unique<CdatPointSelectionCtrlC>());
  Open(script, std::move(page));
  for (const int key : {int('A'), int('1'), 0x01000003}) script.Key(key);
  EXPECT_EQ(typed->GetPointId(), StringC(L"A")) << "Backspace shortens the id, not the name of its job";
  script.Back();
  CdatPointSelectionCtrlC line, other;
  line.SetPointId(L"A1 (south)");
  EXPECT_TRUE(other.SetPointRef(line.GetPointRef()));
  EXPECT_EQ(other.GetDatabase()->GetJob()->GetName(), StringC(L"south"));
  ODM::DbDatabaseC* here = AblTestC::NewJob("here");
  AddPoint(script, here, "A1", "1200");
  CdatPointSelectionCtrlC tapped;
  tapped.SetPointRef(here->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_All));
  EXPECT_EQ(tapped.GetDatabase(), here) << "and no control point of that id";

  ODM::DbDatabaseC* south = line.GetDatabase();
  AddPoint(script, south, "B1", "1100");
  EXPECT_TRUE(line.SetPointId(L"B1")) << "typed in front of the line";
  WriteToJob(south, [&] { return line.GetPointRef()->GetAbstractPoint()->SetPointId(L"C1"), true; });
  EXPECT_EQ(line.GetComboBoxDynInputCtrl()->GetSelectedStr(), StringC(L"C1"));
  Open(script, std::make_unique<CdatPointSelectionListC>(DMPointFilterSettingC()));
  for (const char* choice : {"row \"C1\"", "confirm"}) script.Do(choice);
  script.Finish();
}

TEST(MapCommands, ExistForTheWholeMenuAndOfferWhatIsPossible) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  AddPoint(script, job, "A1", "1000");
  GSV::GeospatialViewCtrlC map;
  GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(map, JobHelperRefC(job), {job});
  auto* commands = MapCommandFactoryContainerC::Instance();
  std::vector<int> offered;
  auto ask = [&] {
    offered.clear();
    for (int id : {1005, 1010, 1011, 1016, 1020, 1021, 1023, 1046, 1062, 4064, 4102}) {
      auto command = commands->CreateCommandObject(id);
      ASSERT_TRUE(command) << id;
      dynamic_cast<GSV::ContextMenuCommandI&>(*command).SetGsv(&map);
      if (command->CanExecute()) offered.push_back(id);
    }
  };
  ask();
  EXPECT_EQ(offered, std::vector<int>{1010});
  map.GetSelection()->SelectPoint(job, job->FindTechnicalPoint(L"A1", 255).GetUniqueId());
  ask();
  EXPECT_EQ(offered, (std::vector<int>{1010, 1020, 1021, 1023, 1062}));
  EXPECT_FALSE(commands->CreateCommandObject(999));
}

TEST(MapCommands, EditAMeanWithItsMeasurements) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  std::istringstream text("point A1\n  position class=30 north=1 east=7\n  position class=35 north=1 east=7\n");
  ODM::FillJob(*job, text);
  GSV::GeospatialViewCtrlC map;
  map.GetSelection()->SelectPoint(job, job->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Averaged).GetUniqueId());
  auto command = MapCommandFactoryContainerC::Instance()->CreateCommandObject(CMD_EDIT_POINT);
  dynamic_cast<GSV::ContextMenuCommandI&>(*command).SetGsv(&map);
  script.Invoke([&] { command->Execute(); });
  script.Tab(1);
  script.F(1);
}

TEST(MapCommands, ClearingOneObjectTakesTheOneUnderTheFinger) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  for (const auto& [id, easting] : {std::pair("A1", "1000"), {"A2", "1100"}}) AddPoint(script, job, id, easting);
  GSV::GeospatialViewCtrlC map;
  GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(map, JobHelperRefC(job), {});
  map.AddContextMenuItem(MapCommandFactoryContainerC::Instance()->CreateCommandObject(CMD_CLEAR_SELECTED_OBJECT),
                         L"Clear", CMD_CLEAR_SELECTED_OBJECT);
  const auto idOf = [&](const wchar_t* id) { return job->FindTechnicalPoint(id, 255).GetUniqueId(); };
  const auto press = [&](double easting) {
    const GSV::ViewportS port = map.GetScene().GetViewport(GSV::GSV_Plan);
    map.OnTap(int(400 + (easting - port.easting) / port.metresPerPixel), 240, true);
    return map.ChooseMenuEntry(0);
  };
  for (const wchar_t* id : {L"A1", L"A2"}) map.GetSelection()->SelectPoint(job, idOf(id));
  EXPECT_FALSE(press(1050)) << "nothing lies there";
  EXPECT_TRUE(press(1000));
  ASSERT_EQ(map.GetSelection()->GetItemCount(), 1);
  EXPECT_EQ(map.GetSelection()->GetItem(0).GetUniqueId(), idOf(L"A2"));
  EXPECT_FALSE(press(1000)) << "it is selected no more";
}

TEST(MapCommands, DeletingOnePointTakesTheOneUnderTheFinger) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  for (const auto& [id, easting] : {std::pair("A1", "1000"), {"A2", "1002"}, {"A3", "1100"}})
    AddPoint(script, job, id, easting);
  GSV::GeospatialViewCtrlC map;
  GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate8(map, JobHelperRefC(job), {});
  map.AddContextMenuItem(MapCommandFactoryContainerC::Instance()->CreateCommandObject(CMD_DELETE_POINT), L"Delete",
                         CMD_DELETE_POINT);
  map.GetSelection()->SelectPoint(job, job->FindTechnicalPoint(L"A1", 255).GetUniqueId());
  const GSV::ViewportS port = map.GetScene().GetViewport(GSV::GSV_Plan);
  map.OnTap(int(400 + (1002 - port.easting) / port.metresPerPixel), 240, true);
  script.Invoke([&] { map.ChooseMenuEntry(0); });
  script.Answer(67, 4);
  EXPECT_TRUE(job->FindTechnicalPoint(L"A1", 255).IsValid());
  EXPECT_FALSE(job->FindTechnicalPoint(L"A2", 255).IsValid());
}

TEST(MapCommands, WhoDeletesSeveralObjectsIsAskedAboutCornersOfOtherLines) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  for (const auto& [id, easting] : {std::pair("A", "1000"), {"B", "1010"}, {"C", "1020"}, {"D", "1030"}})
    AddPoint(script, job, id, easting);
  std::istringstream text("line wall points=A,B,C\nline kerb points=B,D");
  ODM::FillJob(*job, text);
  GSV::GeospatialViewCtrlC map;
  map.AddView(GSV::GSV_Plan);
  map.SetViewingVolumeJob(JobHelperRefC(job));
  map.GetSelection()->SetMultiSelectionMode(true);
  for (const wchar_t* id : {L"B", L"D"})
    map.GetSelection()->SelectPoint(job, job->FindTechnicalPoint(id, SDI::PositionC::CCF_All).GetUniqueId());
  map.GetSelection()->Select({job, GSV::OT_Line, job->FindFeature(L"kerb", ODM::DbFeatureC::LINES).GetUniqueId()});
  auto command = MapCommandFactoryContainerC::Instance()->CreateCommandObject(CMD_DELETE_OBJECTS);
  dynamic_cast<GSV::ContextMenuCommandI&>(*command).SetGsv(&map);
  script.Invoke([&] { command->Execute(); });
  script.Do("expect key f1 \"Corner too\"");
  EXPECT_EQ(script.Dump().find("kerb"), std::string::npos) << "it goes, too";
  script.Answer(67, GUI::FK1);
  EXPECT_EQ(ODM::GetJobValue(*job, "line/wall/points").ToUtf8(), "A,C");
  EXPECT_TRUE(job->FindPoint(L"B").IsNull() && job->FindPoint(L"D").IsNull());

  const auto station = job->FindTechnicalPoint(L"A", SDI::PositionC::CCF_All);
  ASSERT_TRUE(
      WriteToJob(job, [&] { return job->Create<ODM::DbTPSInstrumentSetupC>()->SetStationPoint(station), true; }));
  map.GetSelection()->SelectPoint(job, station.GetUniqueId());
  script.Invoke([&] { command->Execute(); });
  EXPECT_NE(script.Dump().find("Delete A?"), std::string::npos) << script.Dump();
  script.Answer(67, GUI::MessageDialogC::MBR_Yes);
  script.Answer(11137, GUI::MessageDialogC::MBR_Ok);  // it belongs to a station setup
  EXPECT_TRUE(station.IsValid());
  script.Finish();
}

TEST(MapCommands, DrawingsAreCopiedShownAndHidden) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  ODM::DbDatabaseC* data = AblTestC::NewJob("plan", AppSystemInfoC::JM_DataJob);
  const auto folder = (data->GetPath() + data->GetJob()->GetSubFolder()).ToPath() / "Drawings";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "site.dxf") << "0\nSECTION\n2\nENTITIES\n"
                                        "0\nLINE\n8\nSite plan of 2025$0$Kerb\n10\n0\n20\n5\n11\n40\n21\n5\n"
                                        "0\nPOINT\n8\nTrees\n10\n20\n20\n30\n30\n7\n0\nENDSEC\n0\nEOF\n";
  AblTestC::ChooseAgain(AppSystemInfoC::JM_DataJob);
  const auto& items = RCL::DrawingC::GetAll().front()->GetItems();
  GSV::GeospatialViewCtrlC map;
  GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(map, JobHelperRefC(job), {job});
  map.GetSelection()->SetMultiSelectionMode(true);
  const auto select = [&] {
    map.GetSelection()->Select({nullptr, GSV::OT_CadLine, items[0].id});
    map.GetSelection()->Select({nullptr, GSV::OT_CadPoint, items[1].id});
  };
  select();
  const auto run = [&](int id) {
    auto command = MapCommandFactoryContainerC::Instance()->CreateCommandObject(id);
    dynamic_cast<GSV::ContextMenuCommandI&>(*command).SetGsv(&map);
    bool isDone = false;
    script.Invoke([&] { isDone = command->CanExecute() && command->Execute(); });
    return isDone;
  };
  ASSERT_TRUE(run(CMD_IMPORT_CAD_ENTITY));
  EXPECT_FALSE(run(CMD_IMPORT_CAD_ENTITY)) << "what is copied is not copied again with the next object";
  select();
  const auto line = job->FindFeature(L"Kerb", ~0u);
  ASSERT_FALSE(line.IsNull());
  EXPECT_EQ(dynamic_cast<GMP::CurveC&>(*line->GetGeometry()).GetLength(), 40);
  ODM::DbTechnicalPointIteratorC points;
  ODM::DbTechnicalPointExtentC(*job).Select(points);
  ASSERT_EQ(points.Count(), 1u);
  points.First();
  EXPECT_EQ(points.GetCurrent()->GetPosition().GetOrd1(), 30);

  GUI::ConfigC::Instance()->SetCoordinateOrder(1);
  ASSERT_TRUE(run(CMD_SHOW_CAD_ENTITY_INFORMATION));  // of the object chosen last
  EXPECT_NE(script.Dump().find("Trees"), std::string::npos) << script.Dump();
  EXPECT_LT(script.Dump().find("Northing"), script.Dump().find("Easting")) << script.Dump();
  script.F(1);
  map.GetSelection()->SetSelectableTypes(GSV::ObjectTypeSetC::All());
  const GSV::ViewportS port = map.GetScene().GetViewport(GSV::GSV_Plan);
  map.OnTap(int(400 + (30 - port.easting) / port.metresPerPixel), int(240 - (5 - port.northing) / port.metresPerPixel),
            true);
  ASSERT_TRUE(run(CMD_SHOW_CAD_ENTITY_INFORMATION));
  EXPECT_NE(script.Dump().find("Kerb"), std::string::npos) << "it is pressed: " << script.Dump();
  script.F(1);
  const auto countShown = [&] { return map.GetScene().GetItems(GSV::GSV_Plan).size(); };
  const size_t all = countShown();
  ASSERT_TRUE(run(CMD_HIDE_LAYERS));
  EXPECT_EQ(countShown(), all - 2);
  EXPECT_FALSE(run(CMD_IMPORT_CAD_ENTITY)) << "what is hidden is not copied";
  ASSERT_TRUE(run(CMD_MANAGE_CAD_LAYERS));
  script.F(1);
  EXPECT_EQ(countShown(), all - 2);
  ASSERT_TRUE(run(CMD_SHOW_ALL_HIDDEN));
  EXPECT_EQ(countShown(), all);

  select();
  data = AppSystemInfoC::Instance()->GetJobDatabase(AppSystemInfoC::JM_DataJob);
  map.SetViewingVolumeJob(JobHelperRefC(data));
  ASSERT_TRUE(run(CMD_IMPORT_CAD_ENTITY));
  EXPECT_FALSE(data->FindFeature(L"Kerb", ~0u).IsNull()) << "it is looked for in the job of the map";
}

TEST(MapCommands, BuildingModelsGiveTheirEdgesAndCorners) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  ODM::DbDatabaseC* data = AblTestC::NewJob("plan", AppSystemInfoC::JM_DataJob);
  const auto folder = (data->GetPath() + data->GetJob()->GetSubFolder()).ToPath() / "Ifc";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "house.ifc")
      << "ISO-10303-21;HEADER;ENDSEC;DATA;#1=IFCCARTESIANPOINT((100.,200.,50.));#2=IFCAXIS2PLACEMENT3D(#1,$,$);#3="
         "IFCLOCALPLACEMENT($,#2);"
         "#4=IFCRECTANGLEPROFILEDEF(.AREA.,$,$,2.,4.);#5=IFCDIRECTION((0.,0.,1.));#6=IFCEXTRUDEDAREASOLID(#4,$,#5,3.);"
         "#7=IFCSHAPEREPRESENTATION($,'Body','SweptSolid',(#6));#8=IFCPRODUCTDEFINITIONSHAPE($,$,(#7));"
         "#9=IFCCOLUMN('g',$,'Column',$,$,#3,#8,$);ENDSEC;END-ISO-10303-21;";
  AblTestC::ChooseAgain(AppSystemInfoC::JM_DataJob);
  GSV::GeospatialViewCtrlC map;
  GSV::GeospatialViewCtrlSetupHelperC::SetupTemplate4(map, JobHelperRefC(job), {job});
  const auto run = [&](int id) {
    auto command = MapCommandFactoryContainerC::Instance()->CreateCommandObject(id);
    dynamic_cast<GSV::ContextMenuCommandI&>(*command).SetGsv(&map);
    bool isDone = false;
    script.Invoke([&] { isDone = command->CanExecute() && command->Execute(); });
    return isDone;
  };
  EXPECT_FALSE(run(CMD_IMPORT_IFC_GEOMETRY)) << "nothing is selected";
  ASSERT_TRUE(run(CMD_OPEN_IFC_TREE_VIEW));
  script.Do("check \"    Column\"");
  script.F(1);
  ASSERT_EQ(map.GetSelection()->GetItemCount(), 1);
  std::istringstream level("point Level\n  position class=15 height=50\n");
  ODM::FillJob(*job, level);
  for (int i = 0; i < 2; ++i)  // the second time with the next object
    ASSERT_TRUE(run(CMD_IMPORT_IFC_GEOMETRY) && run(CMD_IMPORT_IFC_POI));
  std::set<StringC> names;  // apps find a line again by its name
  for (const auto& edge : ODM::DbFeatureExtentC(*job).Select()) names.insert(edge->GetName());
  EXPECT_EQ(ODM::DbFeatureExtentC(*job).Count(), 12u);
  EXPECT_EQ(names.size(), 12u);
  ODM::DbTechnicalPointIteratorC corners;
  ODM::DbTechnicalPointExtentC(*job).Select(corners);
  ASSERT_EQ(corners.Count(), 9u);
  corners.First();
  corners.Next();
  EXPECT_NEAR(std::abs(corners.GetCurrent()->GetPosition().GetOrd1() - 200), 2, 1e-6);
  EXPECT_NEAR(std::abs(corners.GetCurrent()->GetPosition().GetOrd2() - 100), 1, 1e-6);
  EXPECT_TRUE(run(CMD_HIDE_IFC_LINES) && !run(CMD_HIDE_IFC_LINES) && run(CMD_SHOW_IFC_LINES) &&
              !run(CMD_SHOW_IFC_LINES));
  const auto countModels = [&] {
    const auto items = map.GetScene().GetItems(GSV::GSV_Plan);
    return std::count_if(items.begin(), items.end(), [](const auto& item) { return item.type == GSV::OT_Ifc; });
  };
  EXPECT_EQ(countModels(), 1);
  EXPECT_TRUE(run(CMD_HIDE_IFC_OBJECTS));
  EXPECT_EQ(countModels(), 0);
}

TEST(PointCodePage, WantsMandatoryAttributesAndWritesTheCode) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  AddPoint(script, job, "T1", "1000");
  std::istringstream tree("code Tree kind=3\n  attribute Size mandatory=true\n  attribute Kind choices=\"oak,elm\"\n");
  ODM::FillJob(*job, tree);
  PointCodePageC codes;
  Open(script, codes.CreatePage(job, nullptr));
  EXPECT_FALSE(codes.IsChanged());
  script.Do("choose \"Code\" \"Tree\"");
  EXPECT_TRUE(codes.IsChanged());
  script.Invoke([&] { EXPECT_FALSE(codes.CheckAndStore()); });
  script.Do("type \"Size\" \"12\"");
  script.Do("choose \"Kind\" \"oak\"");
  script.Invoke([&] {
    EXPECT_TRUE(codes.CheckAndStore());
    EXPECT_TRUE(codes.Store(job->FindTechnicalPoint(L"T1", 255)));
  });
  const auto stored = QVB::ReadCodes(job->FindTechnicalPoint(L"T1", 255));
  ASSERT_EQ(stored.size(), 1u);
  EXPECT_EQ(stored[0].attributes.at(0).value.GetString(), StringC(L"12"));
  script.Do("type \"Size\" \"15\"");
  script.Invoke([&] { codes.Load(job->FindTechnicalPoint(L"T1", 255)); });
  script.Do("see \"Size\" \"12\"");
  EXPECT_FALSE(codes.IsChanged());
  script.Do("type \"Size\" \"15\"");
  script.Invoke([&] { codes.FillValues(false); });
  script.Do("see \"Size\" \"15\"");
  script.Invoke([&] { codes.FillValues(true); });
  script.Do("see \"Size\" \"12\"");
  script.Do("choose \"Kind\" \"-----\"");
  script.Invoke([&] { EXPECT_TRUE(codes.Store(job->FindTechnicalPoint(L"T1", 255))); });
  script.Do("choose \"Kind\" \"elm\"");
  script.Invoke([&] { codes.FillValues(true); });
  script.Do("see \"Kind\" \"elm\"");  // the last point has none
  script.Do("type \"Annotation 1\" \"" + std::string(31, 'a') + "\"");
  script.Do("see \"Annotation 1\" \"" + std::string(30, 'a') + "\"");
  script.Back();
  script.Finish();
}

TEST(PointCodePage, KeepsTheValuesWithANewerCodeList) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  const auto fill = [job](const char* lines) {
    std::istringstream text(lines);
    ODM::FillJob(*job, text);
  };
  fill(
      "code Tree\n  attribute Girth\n  attribute Kind\n  attribute Height default=0.5\n"
      "point T1\n  position class=15 north=1 east=2\n  code Tree Girth=\"2.5\" Kind=\"oak\" Height=12.25\n");
  const auto point = job->FindTechnicalPoint(L"T1", 255);
  const Ptr<CommonSurveyModelC> survey(new CommonSurveyModelC);
  PointCodePageC codes;
  Open(script, codes.CreatePage(job, survey.p));
  script.Invoke([&] { codes.Load(point); });
  fill(
      "code Tree\n  attribute Kind choices=\"elm\"\n  attribute Height default=\"low\"\n"
      "  attribute Girth default=0.0\n");
  script.Invoke([&] { EXPECT_TRUE(codes.CheckAndStore()); });
  EXPECT_EQ(survey->GetCodeAttributeValue(0).GetString(), StringC(L"oak"));
  script.Invoke([&] { codes.Load(point); });
  for (const char* line : {"see \"Kind\" \"oak\"", "see \"Height\" \"12.250000\"", "see \"Girth\" \"2.5\""})
    script.Do(line);
  for (const char* kind : {"elm", "oak"}) script.Do("choose \"Kind\" \"" + std::string(kind) + "\"");
  script.Invoke([&] { EXPECT_TRUE(codes.Store(point)); });
  EXPECT_EQ(QVB::ReadCode(point).attributes.at(0).value.GetString(), StringC(L"oak"));
  script.Back();
  script.Finish();
}

TEST(DataManagement, APointGetsItsCodeFromItsOwnJob) {
  GUI::ScriptC script;
  const auto addCodes = [](ODM::DbDatabaseC* job, const char* codes) {
    std::istringstream text(codes);
    ODM::FillJob(*job, text);
  };
  addCodes(AblTestC::NewJob("site"), "code Gate kind=3\n");
  ODM::DbDatabaseC* design = AblTestC::NewJob("plan", AppSystemInfoC::JM_DataJob);
  addCodes(design, R"(code Lamp kind=3
  attribute State choices="good,bad" default="bad"
  attribute Height default=4.5
  attribute CodeType default="Line"
  attribute Girth
  attribute Class choices="0.5,2" default=0.5
code Tree kind=3
  attribute State choices="good,bad" default="good"
  attribute Height default=10.5
  attribute CodeType default="Area"
  attribute Girth default=0.5
  attribute Class choices="0.5,2" default=2.0
)");
  AddPoint(script, design, "T1", "1000");
  const auto edit = [&](const char* code) {
    Ptr<DMPointEditModelC> model = new DMPointEditModelC(design);
    model->SetPoint(design->FindTechnicalPoint(L"T1", 255));
    Open(script, std::make_unique<DMPointEditControllerC>(model.p));
    script.Do(std::string("choose \"Code\" \"") + code + '"');
    script.F(1);
    const auto codes = QVB::ReadCodes(design->FindTechnicalPoint(L"T1", 255));
    return codes.size() == 1 ? codes[0].name : StringC();
  };
  const auto readCode = [&] { return QVB::ReadCode(design->FindTechnicalPoint(L"T1", 255)); };
  EXPECT_EQ(edit("Lamp"), StringC(L"Lamp"));
  WriteToJob(design, [&] {
    for (const auto& value : readCode().instance->GetAttributeInstances()->Select()) {
      if (value->GetDescriptor()->GetName() == L"Height") value->SetValue({ODM::DbVariantC::VT_Real, 7.0});
      if (value->GetDescriptor()->GetName() == L"Girth") value->SetValue(StringC(L"1.2"));
    }
    return true;
  });
  EXPECT_EQ(edit("Tree"), StringC(L"Tree"));
  const auto values = readCode().attributes;
  ASSERT_EQ(values.size(), 5u);
  EXPECT_EQ(values[0].text, StringC(L"bad"));
  EXPECT_EQ(values[1].value.GetReal(), 7);
  EXPECT_EQ(values[2].text, StringC(L"Area"));
  EXPECT_EQ(values[3].value.GetReal(), 1.2);
  EXPECT_EQ(values[4].value.GetReal(), 0.5);
  EXPECT_EQ(edit("Lamp"), StringC(L"Lamp"));
  EXPECT_EQ(readCode().attributes.at(3).value, ODM::DbVariantC(StringC(L"1.2")));  // whose girth is a text
  EXPECT_THROW(edit("Gate"), GUI::ScriptErrorC);
}

TEST(DataManagement, TheUsersFilterCountsForTheWholeJob) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  for (const char* id : {"A1", "A2", "B1"}) AddPoint(script, job, id, "1000");
  Open(script, std::make_unique<DataManagementControllerC>(job, DMSettingsC()));
  script.ShF(5);
  script.Do("choose \"Show\" \"Ids like a pattern\"");
  script.Do("type 4 \"A*\"");
  script.Do("choose \"Sort by\" \"Id, descending\"");
  script.F(1);
  PointListIteratorC elsewhere(job, DMPointFilterSettingC());
  EXPECT_EQ(elsewhere.GetItemCount(), 2);
  EXPECT_EQ(DMSettingsC().GetFilter().GetSort(), 2);
  script.Back();
  Open(script, std::make_unique<DataManagementControllerC>(job, DMSettingsC()));
  script.Do("expect title \"Points of the filter\"");  // on another day, too
  script.ShF(5);
  script.Do("choose \"Show\" \"Points near a point\"");
  script.Do("type \"About point\" \"A1\"");
  script.Do("type \"Radius\" \"1\"");
  script.F(1);
  script.ShF(5);
  for (const char* line : {"command 600", "row \"A1\"", "f3", "type \"Point id\" \"Pole\"", "f1", "back"})
    script.Do(line);
  script.Do("see \"About point\" \"Pole\"");
  script.F(1);
  EXPECT_EQ(elsewhere.GetItemCount(), 3) << "they lie at one place";
  script.Back();
  auto* page = Open(script, std::make_unique<LinePageC>(job));
  script.Do("type 1 \"B1\"");
  EXPECT_TRUE(page->Line->GetPointRef().IsValid()) << "the filter shortens lists, the job has the point";
  script.Back();
  AblTestC::NewJob("next");  // a filter of the app is about points of the job that it lists, too
  Open(script, std::make_unique<DataManagementControllerC>(job, DMSettingsC(1)));
  script.ShF(5);
  for (const char* line : {"choose \"Show\" \"Points near a point\"", "type \"About point\" \"A2\"",
                           "type \"Radius\" \"1\"", "f1", "row \"A2\"", "f3", "type \"Point id\" \"A9\"", "f1"})
    script.Do(line);
  script.ShF(5);
  script.Do("see \"About point\" \"A9\"");
  script.Back();
  script.Back();
  script.Finish();
}

TEST(ControlData, NamesTheJobOfPointsWithTheSameId) {
  GUI::ScriptC script;
  for (const char* name : {"one", "two"}) {
    ODM::DbDatabaseC* job = AblTestC::NewJob(name);
    AddPoint(script, job, "A1", name == std::string("one") ? "1000" : "2000");
  }
  EXPECT_FALSE(ControlDataC::Instance()->IsUsed());
  script.Do("job control one two");
  ASSERT_EQ(ControlDataC::Instance()->GetJobs().size(), 2u);
  CdatPointSelectionCtrlC line;
  EXPECT_TRUE(line.SetPointId(L"A1 (two)"));
  EXPECT_EQ(line.GetDatabase(), ControlDataC::Instance()->GetJobs()[1]);
  EXPECT_EQ(line.GetPointId(), StringC(L"A1"));
  EXPECT_NEAR(line.GetPointRef()->GetPosition().GetOrd2(), 2000, 1e-9);
}
