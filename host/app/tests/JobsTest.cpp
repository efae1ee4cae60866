#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/AppConfig.h"
#include "app/Deletion.h"
#include "app/Helpers.h"
#include "app/JobHelper.h"
#include "app/Jobs.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "geometry/Line.h"
#include "gui/AppMgnt.h"
#include "gui/Config.h"
#include "gui/Script.h"
#include "gui/TabbedDialog.h"
#include "job/Codes.h"
#include "job/CoordSystem.h"
#include "job/Features.h"
#include "job/JobFile.h"
#include "job/JobText.h"
#include "job/KeptPoint.h"
#include "job/Measurement.h"
#include "job/Values.h"

using namespace ABL;

namespace {
using InfoT = AppSystemInfoC;
using PositionT = SDI::PositionC;

ODM::DbTechnicalPointRefC AddPoint(ODM::DbDatabaseC& job, const wchar_t* id, double time, int pointClass = 35,
                                   double northing = 0, double easting = 0) {
  TransactionManagerC transaction(&job);
  transaction.Begin();
  auto named = job.FindPoint(id);
  if (named.IsNull()) {
    named = job.Create<ODM::DbAbstractPointC>();
    named->SetPointId(id);
  }
  auto position = PositionT::InGrid(northing, easting, 10);
  position.SetCoordinateClass(pointClass);
  auto point = job.Create<ODM::DbTechnicalPointC>();
  point->SetAbstractPoint(named);
  point->SetPosition(position);
  point->SetTime(time);
  transaction.Commit();
  return point;
}

std::string Walk(GUI::ListIteratorC& rows) {
  std::string text;
  if (rows.IsEmpty()) return text;
  rows.Reset();
  do text += rows.GetElementStr().ToUtf8() + " ";
  while (rows.Advance());
  return text;
}

// As satellites find it: where the equator meets the middle of UTM zone 33, 500000 m east.
PositionT GetSatellitePosition() {
  PositionT position;
  position.GetCRS() = {SDI::CrsC::CS_Geodetic, SDI::CrsC::GD_WGS84, SDI::CrsC::HK_Ellipsoidal};
  position.SetCoordinates({0, std::numbers::pi / 12, 50});
  position.SetCoordinateClass(PositionT::CC_Measured);
  return position;
}

// Goes on with the measuring job on another device.
void UseOnCard(GUI::ScriptC& script) {
  const auto name = StringC::FromUtf8(InfoT::Instance()->GetJobInfo(InfoT::JM_MeasJob)->GetDatabaseName());
  const auto root = script.Host().Root();
  script.Host().InsertDevice(InfoT::eSDCard);
  GetMeasJob()->Close();
  std::filesystem::create_directories(root / "SD/Jobs");
  std::filesystem::copy(root / "Local/Jobs", root / "SD/Jobs", std::filesystem::copy_options::recursive);
  JobComboBoxC box(InfoT::JM_MeasJob);
  ASSERT_TRUE(box.SetSelectedJobUnique(name, InfoT::eSDCard) && box.Apply());
}
}

TEST(Jobs, RolesFallBackOnlyWhereAppsExpectIt) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* meas = AblTestC::NewJob("site");
  ASSERT_TRUE(meas);
  JobHelperC helper;
  EXPECT_EQ(helper.Open(JobHelperC::JUT_DataJob), meas);
  EXPECT_EQ(helper.GetUsage(), JobHelperC::JUT_MeasJob);
  EXPECT_EQ(InfoT::Instance()->GetJobDatabase(InfoT::JM_DataJob), nullptr);
  ODM::DbDatabaseC* design = AblTestC::NewJob("design", InfoT::JM_DataJob);
  EXPECT_EQ(helper.Open(JobHelperC::JUT_DataJob), design);
  EXPECT_EQ(InfoT::Instance()->GetUsageCount(InfoT::JM_DataJob), 1u);
  EXPECT_EQ(AblTestC::NewJob("design"), nullptr) << "a second job of the same name";
}

TEST(Jobs, AHelperKeepsTheFormerJobOpen) {
  GUI::ScriptC script;
  AblTestC::NewJob("one");
  JobHelperC helper;
  helper.Open(JobHelperC::JUT_MeasJob);
  const auto info = *InfoT::Instance()->GetJobInfo(InfoT::JM_MeasJob);
  std::vector<std::pair<int, int>> notices;
  OBS::ObserverC observer([&](int mode, int before) { notices.emplace_back(mode, before); });
  observer.Attach(InfoT::Instance()->GetSubject());
  AblTestC::NewJob("two");
  EXPECT_EQ(notices, (std::vector<std::pair<int, int>>{{0, 1}, {0, 0}}));
  EXPECT_EQ(helper.GetJobName(), StringC(L"one"));
  EXPECT_FALSE(JobManagementControllerC::DeleteJob(&info, InfoT::eLocalMemory));
  helper.Close();
  EXPECT_TRUE(JobManagementControllerC::DeleteJob(&info, InfoT::eLocalMemory));
}

TEST(Jobs, OneInUseStaysAlsoWhenNobodyHasOpenedItSinceTheStart) {
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  AblTestC::NewJob("design", InfoT::JM_DataJob)->Close();
  const auto info = *InfoT::Instance()->GetJobInfo(InfoT::JM_DataJob);
  EXPECT_FALSE(JobManagementControllerC::DeleteJob(&info, InfoT::eLocalMemory));
  JobComboBoxC::ReleaseRole(InfoT::JM_DataJob);
  ASSERT_TRUE(ControlDataC::Instance()->SetJobs({info}, InfoT::eLocalMemory));
  EXPECT_FALSE(JobManagementControllerC::DeleteJob(&info, InfoT::eLocalMemory));
  ASSERT_TRUE(ControlDataC::Instance()->SetJobs({}, InfoT::eLocalMemory));
  EXPECT_TRUE(JobManagementControllerC::DeleteJob(&info, InfoT::eLocalMemory));
}

TEST(Jobs, ADamagedJobIsNamedOnce) {
  GUI::ScriptC script;
  AblTestC::NewJob("site")->Close();
  const auto info = *InfoT::Instance()->GetJobInfo(InfoT::JM_MeasJob);
  std::ofstream(info.GetPath()) << "This is a letter, not a job.";
  const auto use = [] { EXPECT_EQ(InfoT::Instance()->GetJobDatabase(InfoT::JM_MeasJob), nullptr); };
  script.Invoke(use);
  script.Invoke(use);
  ASSERT_EQ(script.Messages().size(), 1u);
  EXPECT_NE(script.Messages()[0].text.ToUtf8().find(info.GetDatabaseName()), std::string::npos);
  script.Answer(7777, GUI::MessageDialogC::MBR_Ok);
  script.Invoke(use);
  script.Finish();
}

TEST(Jobs, WhatIsWrittenIsWrittenWholeOrNotAtAll) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  const auto add = [&](const wchar_t* id) { job->Create<ODM::DbAbstractPointC>()->SetPointId(id); };
  const auto fail = []() -> bool { throw ODM::DbErrorC(ODM::DbErrorC::EC_Aborted, "full"); };
  const auto has = [&](const wchar_t* id) { return !job->FindPoint(id).IsNull(); };

  EXPECT_TRUE(WriteToJob(job, [&] { return add(L"A"), WriteToJob(job, [&] { return add(L"B"), true; }); }));
  EXPECT_TRUE(has(L"A") && has(L"B"));
  EXPECT_TRUE(WriteToJob(job, [&] {
    add(L"C");
    EXPECT_FALSE(WriteToJob(job, [&] { return add(L"D"), false; }));
    return true;
  }));
  EXPECT_TRUE(has(L"C") && !has(L"D")) << "only the inner work said no";
  script.AnswerAlways(7777, 2);
  EXPECT_FALSE(WriteToJob(job, [&] { return add(L"E"), WriteToJob(job, fail); }));
  EXPECT_FALSE(has(L"E"));
  EXPECT_EQ(script.Messages().size(), 1u) << "told once";
}

TEST(PointList, SortsAndFilters) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("points");
  AddPoint(*job, L"P10", 1, 35, 0, 0);
  AddPoint(*job, L"P9", 2, 35, 0, 5);
  AddPoint(*job, L"A1", 3, 35, 0, 50);
  const auto control = AddPoint(*job, L"A1", 4, 15, 0, 50);
  AddPoint(*job, L"P11", 5);
  {
    TransactionManagerC transaction(job);
    transaction.Begin();
    job->FindTechnicalPoint(L"P11", PositionT::CCF_All)->SetStatus(ODM::DbTechnicalPointC::TS_Deleted);
    transaction.Commit();
  }
  struct CaseT {
    const char* expected;
    std::function<void(DMPointFilterSettingC&)> set;
  };
  const std::vector<CaseT> cases{
      {"A1 P9 P10 ", [](auto&) {}},
      {"P10 P9 A1 ", [](auto& f) { f.SetSort(PS_IdDown); }},
      {"P10 P9 A1 ", [](auto& f) { f.SetSort(PS_OldestFirst); }},
      {"A1 A1 P9 P10 ", [](auto& f) { f.SetPointMode(PM_All); }},
      {"A1 ", [](auto& f) { f.SetClassMask(PositionT::CCF_Control); }},
      {"P9 P10 ", [](auto& f) { f.SetMode(PFM_IdRange), f.SetFromId(L"P2"), f.SetToId(L"P10"); }},
      {"P9 P10 ", [](auto& f) { f.SetMode(PFM_Pattern), f.SetIdPattern(L"P*"); }},
      {"P9 ", [](auto& f) { f.SetMode(PFM_Time), f.SetFromTime(1.5), f.SetToTime(2); }},
      {"P9 P10 ", [](auto& f) { f.SetMode(PFM_Radius), f.SetCentreId(L"P10"), f.SetRadius(5); }},
      {"A1 P10 ", [](auto& f) { f.SetMode(PFM_Graphic), f.SetIdPattern(L"P10,A1"); }},
  };
  for (size_t i = 0; i < cases.size(); ++i) {
    DMPointFilterSettingC filter;
    cases[i].set(filter);
    PointListIteratorC points(job, filter);
    EXPECT_EQ(Walk(points), cases[i].expected) << "case " << i;
  }

  PointListIteratorC points(job, DMPointFilterSettingC());
  ASSERT_TRUE(points.Search(L"P9", false));
  EXPECT_FALSE(points.Search(L"X", false));
  EXPECT_EQ(points.GetElementStr(), StringC(L"P9"));
  AddPoint(*job, L"B1", 6);
  EXPECT_EQ(points.GetElementStr(), StringC(L"P9")) << "a new point moved the selection";
  EXPECT_EQ(Walk(points), "A1 B1 P9 P10 ");
  points.Reset();
  EXPECT_EQ(points.GetPointRef(), control);
}

TEST(PointList, SatellitesMeasureNearAPointToo) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("points");
  script.Do("job system \"UTM 33\" 2 0 33");
  AddPoint(*job, L"P1", 1, 15, 0, 500003);
  AddPoint(*job, L"P2", 2, 15, 0, 500006);
  ODM::MeasuredPointS measured;
  measured.pointId = L"S1";
  measured.position = GetSatellitePosition();
  ASSERT_TRUE(WriteToJob(job, [&] { return job->StoreMeasuredPoint(measured).point.IsValid(); }));
  DMPointFilterSettingC filter;
  filter.SetMode(PFM_Radius);
  filter.SetRadius(5);
  for (const auto& [centre, near] : {std::pair(L"S1", "P1 S1 "), {L"P1", "P1 P2 S1 "}, {L"P2", "P1 P2 "}}) {
    filter.SetCentreId(centre);
    PointListIteratorC points(job, filter);
    EXPECT_EQ(Walk(points), near);
  }
}

TEST(PointList, TheFilterOfTheJobStaysAboutThePointThatItWasSetTo) {
  GUI::ScriptC script;
  ODM::DbDatabaseC *job = AblTestC::NewJob("points", InfoT::JM_DataJob), *other = AblTestC::NewJob("other");
  auto centre = AddPoint(*job, L"A", 1);
  AddPoint(*job, L"Near", 2, 35, 3);
  const auto far = AddPoint(*job, L"Far", 3, 35, 900);
  DMPointFilterSettingC about;
  about.SetMode(PFM_Radius), about.SetCentreId(ODM::KeptPointC(centre).ToText()), about.SetRadius(5);
  const auto change = [&](const std::function<void(DMPointFilterAccessorC&)>& write) {
    WriteToJob(job, [&] {
      DMPointFilterAccessorC filter;
      filter.Attach(*job);
      return write(filter), true;
    });
    return Walk(*std::make_unique<PointListIteratorC>(job, DMPointFilterSettingC()));
  };
  EXPECT_EQ(change([&](auto& filter) { filter.SetSetting(about), filter.SetOn(true); }), "A Near ");
  EXPECT_EQ(change([&](auto&) { centre->GetAbstractPoint()->SetPointId(L"Pole"); }), "Near Pole ");
  EXPECT_EQ(change([&](auto&) { far->GetAbstractPoint()->SetPointId(L"A"); }), "Near Pole ");
  AddPoint(*other, L"A", 1);
  PointListIteratorC elsewhere(other, about);
  EXPECT_EQ(Walk(elsewhere), "A ") << "an export of another job goes by the id";
  EXPECT_EQ(change([&](auto&) { centre.Delete(), far->GetAbstractPoint()->SetPointId(L"Pole"); }), "");
  EXPECT_EQ(change([&](auto& filter) { filter.StoreValue("CentreId", StringC(L"Near")); }), "Near ") << "an older job";
}

TEST(PointList, ByCodeAndByRecord) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("points");
  ODM::MeasuredPointS measured;
  measured.pointId = L"K1";
  measured.position = PositionT::InGrid(0, 0, 10);
  measured.position.SetCoordinateClass(35);
  {
    TransactionManagerC transaction(job);
    transaction.Begin();
    measured.codes = {job->Create<ODM::DbCodeDescriptorC>()};
    measured.codes[0]->SetName(L"Kerb");
    job->StoreMeasuredPoint(measured);
    measured.pointId = L"K2";  // is a wall by now
    measured.codes.push_back(job->Create<ODM::DbCodeDescriptorC>());
    measured.codes[1]->SetName(L"Wall");
    job->StoreMeasuredPoint(measured);
    measured.pointId = L"K3";
    measured.codes = {job->Create<ODM::DbCodeDescriptorC>()};
    measured.codes[0]->SetName(L"KERB");
    job->StoreMeasuredPoint(measured);
    transaction.Commit();
  }
  const uint32_t ids[] = {AddPoint(*job, L"P1", 1).GetUniqueId(), 0};
  DMPointFilterSettingC byCode, byRecord;
  byCode.SetMode(PFM_Code), byCode.SetCodeName(L"kerb");
  byRecord.SetMode(PFM_RecordIds), byRecord.SetIds(ids);
  PointListIteratorC coded(job, byCode), chosen(job, byRecord);
  EXPECT_EQ(Walk(coded), "K1 K3 ");
  byCode.SetCodeName(L"KERB");
  PointListIteratorC exact(job, byCode);
  EXPECT_EQ(Walk(exact), "K3 ");
  EXPECT_EQ(Walk(chosen), "P1 ");
  byRecord.SetMode(PFM_NotDeleted);
  chosen.SetFilter(byRecord);
  EXPECT_EQ(Walk(chosen), "P1 ") << "the user filters what an app has chosen";
}

TEST(PointList, HonoursTheActiveFilterOfTheJob) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("points");
  AddPoint(*job, L"1", 1);
  AddPoint(*job, L"2", 2);
  PointListIteratorC points(job, DMPointFilterSettingC());
  {
    TransactionManagerC transaction(job);
    transaction.Begin();
    DMPointFilterAccessorC filter;
    filter.Attach(*job);
    DMPointFilterSettingC setting;
    setting.SetMode(PFM_Graphic);
    setting.SetIdPattern(L"2");
    EXPECT_TRUE(filter.SetSetting(setting) && filter.SetOn(true));
    transaction.Commit();
  }
  job->GetSubject().Notify(3, 2);
  EXPECT_EQ(Walk(points), "2 ");
  WriteToJob(job,
             [&] { return DMPointFilterAccessorC(&*job->FindGenericResult("PointFilter")).StoreValue("Run", {}); });
  job->GetSubject().Notify(3, 2);
  EXPECT_EQ(Walk(points), "1 2 ") << "chosen on the map before the power was cut";
}

TEST(Lines, AreNamedByTheirCodeAndGrowByPoints) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  QuickFeatureC quick;
  quick.SetLineCode(L"Kerb");
  ASSERT_TRUE(quick.Store());
  const auto first = lines->BeginQuickLine();
  ASSERT_TRUE(first.IsValid());
  for (int i = 0; i < 3; ++i) {
    const auto point = AddPoint(*job, std::to_wstring(i).c_str(), i, 35, i, 10);
    EXPECT_EQ(lines->AddPointToLine(point, first, job), LinesAreasManagerC::AR_Ok);
  }
  const auto second = lines->BeginQuickLine();
  EXPECT_EQ(lines->GetOpenLineCount(), 1u) << "the open line of the same code closes";
  EXPECT_EQ(lines->GetOpenLine(0), second);
  EXPECT_EQ(GMP::Describe(*first->GetGeometry()),
            "POLYLINE3D (LINE (10.000 0.000 10.000, 10.000 1.000 10.000), LINE (10.000 1.000 10.000, 10.000 2.000 "
            "10.000))");
  AblTestC::NewJob("next");
  EXPECT_EQ(lines->GetOpenLineCount(), 0u);
}

TEST(Lines, OfAnAppMayBeDeleted) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  constexpr int app = 20000;
  const auto kept = lines->OpenLine(job, L"1", L"Kerb");
  auto begun = lines->OpenLine(job, L"2", L"Wall");
  lines->KeepOpenForApp(app);
  auto open = lines->OpenLine(job, L"3", L"Hedge");
  const auto last = lines->OpenLine(job, L"4", L"Fence");
  for (auto* line : {&begun, &open}) WriteToJob(job, [&] { return line->Delete(), true; });
  lines->KeepOpenForApp(app);
  EXPECT_EQ(lines->GetOfApp(app), (std::vector{kept, last}));
}

TEST(Lines, TheLastOneTakesThePointsWithoutACode) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("ditch");
  auto* lines = LinesAreasManagerC::Instance();
  const auto edge = lines->OpenLine(job, L"1", L"Edge"), bed = lines->OpenLine(job, L"2", L"Bed");
  lines->KeepOpenForApp(1);
  auto measure = [&, time = 0.0](const wchar_t* id, double north, double east) mutable {
    lines->AddPoint(1, AddPoint(*job, id, ++time, PositionT::CC_Measured, north, east));
  };
  measure(L"A", 0, 0);
  measure(L"B", 5, 0);
  measure(L"C", 5, 5);
  measure(L"A", 0, 0);
  EXPECT_TRUE(edge->GetGeometry().IsNull() && bed->IsClosed());
  measure(L"D", 8, 0);
  measure(L"E", 9, 0);
  EXPECT_FALSE(edge->GetGeometry().IsNull()) << "which goes on once the last one is closed";
}

TEST(Lines, EndWhenTheNextAreaOfThatCodeBegins) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("ponds");
  auto* lines = LinesAreasManagerC::Instance();
  const auto bank = lines->OpenLine(job, L"1", L"Pond"), pond = lines->OpenArea(job, L"2", L"Pond");
  lines->KeepOpenForApp(1);
  EXPECT_EQ(lines->GetOfApp(1), (std::vector{bank, pond})) << "both begin with the next point";
  lines->AddPointToArea(AddPoint(*job, L"A", 0), pond, job);
  const auto next = lines->OpenLine(job, L"3", L"Pond");
  lines->KeepOpenForApp(1);
  EXPECT_EQ(lines->GetOfApp(1), std::vector{next});
}

TEST(Lines, OfAnAppGoOnAfterAPowerCutUntilItEnds) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  constexpr int app = 20000, other = 20001;
  for (const int one : {app, other}) {
    lines->OpenLine(job, L"Kerb", {});
    lines->KeepOpenForApp(one);
  }
  lines->AddPoint(app, AddPoint(*job, L"A", 0));
  const BSS::TestHostC next;
  std::filesystem::copy(script.Host().Root(), next.Root(), std::filesystem::copy_options::recursive);
  job = GetMeasJob();
  EXPECT_TRUE(lines->AddPoint(app, AddPoint(*job, L"B", 1, 35, 5)));
  EXPECT_FALSE(job->FindFeature(L"Kerb", ~0u)->GetGeometry().IsNull());
  for (const int one : {app, other}) {  // the other one without a point
    lines->EndApp(one);
    EXPECT_TRUE(lines->GetOfApp(one).empty());
  }
}

TEST(Lines, EndWhereTheyBeganHoweverThatIsMeasuredAgain) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  for (const auto& point : {AddPoint(*job, L"A", 0), AddPoint(*job, L"B", 1, 35, 5), AddPoint(*job, L"C", 2, 35, 0, 9),
                            AddPoint(*job, L"A", 3, 35, 0.01)})
    lines->AddPointToLine(point, line, job);
  EXPECT_TRUE(line->IsClosed());
  lines->KeepOpenForApp(1);
  const auto isClosedWithTree = [&](const wchar_t* id) {
    return lines->AddPoint(1, AddPoint(*job, id, 4, 35, 20)) && line->IsClosed();
  };
  EXPECT_TRUE(isClosedWithTree(L"Oak")) << "what is measured next does not belong to it";
  for (const auto& sight : job->FindPoint(L"A")->GetTechnicalPoints().Select())
    DBCommonFunctionsC::DeleteTechPoint(job, sight.GetUniqueId(), false);
  EXPECT_TRUE(isClosedWithTree(L"Elm")) << "its corner has stayed";
}

bool AddSatellitePoint(ODM::DbDatabaseC& job, const ODM::DbFeatureRefC& line, const wchar_t* id, double north,
                       double east) {
  ODM::MeasuredPointS point{.pointId = id, .position = GetSatellitePosition()};
  point.position.SetCoordinates({north, std::numbers::pi / 12 + east, 50});
  return WriteToJob(&job, [&] {
    return LinesAreasManagerC::Instance()->AddPointToLine(job.StoreMeasuredPoint(point).point, line, &job) ==
           LinesAreasManagerC::AR_Ok;
  });
}

TEST(Lines, OfSatellitesEndWhereTheyBeganWhenTheirJobGetsACoordinateSystem) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  constexpr std::tuple<const wchar_t*, double, double> corners[] = {
      {L"A", 0, 0}, {L"B", 1e-6, 0}, {L"C", 1e-6, 1e-6}, {L"A", 1e-9, 0}, {L"B", 1e-6, 1e-9}};
  for (const auto& [id, north, east] : corners) AddSatellitePoint(*job, line, id, north, east);
  lines->KeepOpenForApp(1);
  WriteToJob(job, [&] {  // a tree
    return lines->AddPoint(1, job->StoreMeasuredPoint({.pointId = L"Oak", .position = GetSatellitePosition()}).point);
  });
  script.Do("job system \"UTM 33\" 2 0 33");
  EXPECT_TRUE(line->IsClosed());
}

TEST(Lines, OfSatellitesStayAsTheyAreWhenTheirBeginningIsCorrected) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  const auto open = lines->OpenLine(job, L"Kerb", {}), closed = lines->OpenLine(job, L"Lawn", {});
  AddPoint(*job, L"A", 0, PositionT::CC_Control);
  for (const auto& line : {open, closed}) {
    AddSatellitePoint(*job, line, L"A", 0, 0);
    AddSatellitePoint(*job, line, L"B", 1e-6, 0);
    AddSatellitePoint(*job, line, L"C", 1e-6, 1e-6);
  }
  AddSatellitePoint(*job, closed, L"A", 0, 0);
  const ODM::MeasuredPointS again{.pointId = L"A", .position = GetSatellitePosition()};
  WriteToJob(job, [&] {
    const auto point = job->StoreMeasuredPoint(again).point;
    for (auto one : point->GetAbstractPoint()->GetTechnicalPoints().Select())
      if (one != point && one->GetCoordinateClass() == PositionT::CC_Measured) one.Delete();
    return lines->AddPointToLine(point, open, job) == LinesAreasManagerC::AR_Ok;
  });
  script.Do("job system \"UTM 33\" 2 0 33");
  EXPECT_FALSE(open->IsClosed());
  EXPECT_TRUE(closed->IsClosed());
}

TEST(Lines, GoOnPastACornerThatHasNoPlaceYet) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  const auto sight = [&](const wchar_t* id, double north) {
    EXPECT_EQ(lines->AddPointToLine(AddPoint(*job, id, 0, 35, north), line, job), LinesAreasManagerC::AR_Ok);
  };
  sight(L"A", 0);
  sight(L"B", 5);
  AddSatellitePoint(*job, line, L"C", 0, 0);
  sight(L"D", 9);
  AddSatellitePoint(*job, line, L"E", 1e-6, 0);
  sight(L"E", 12);
  EXPECT_EQ(ODM::GetJobValue(*job, "line/Kerb/points").ToUtf8(), "A,B,D,E");
  const auto measured = job->FindTechnicalPoint(L"B", PositionT::CCF_Measured);
  AddPoint(*job, L"B", 1, PositionT::CC_Control, 6);
  DBCommonFunctionsC::DeleteTechPoint(job, measured.GetUniqueId(), false);  // typed anew, just that is left
  script.Do("job system \"UTM 33\" 2 0 33");
  EXPECT_EQ(ODM::GetJobValue(*job, "line/Kerb/points").ToUtf8(), "A,B,C,D,E");
}

TEST(Lines, GoToACornerThatSatellitesMeasureAnewWhenItGetsAPlace) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  const auto line = LinesAreasManagerC::Instance()->OpenLine(job, L"Kerb", {});
  auto former = AddPoint(*job, L"A", 0);
  for (const auto& point : {former, AddPoint(*job, L"B", 1, 35, 5)})
    LinesAreasManagerC::Instance()->AddPointToLine(point, line, job);
  WriteToJob(job, [&] {
    const ODM::MeasuredPointS again{.pointId = L"A", .position = GetSatellitePosition()};
    LinesAreasManagerC::MoveCorners({former}, job->StoreMeasuredPoint(again).point);
    former.Delete();
    return true;
  });
  script.Do("job system \"UTM 33\" 2 0 33");
  EXPECT_EQ(GMP::Describe(*line->GetGeometry()), "POLYLINE3D (LINE (500000.000 0.000 50.000, 0.000 5.000 10.000))");
}

TEST(Lines, StayOpenWhenTheirBeginningIsTypedAnewAndThenOverwritten) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  auto first = AddPoint(*job, L"A", 0);
  for (const auto& point : {first, AddPoint(*job, L"B", 1, 35, 5), AddPoint(*job, L"C", 2, 35, 0, 9)})
    lines->AddPointToLine(point, line, job);
  const auto typed = AddPoint(*job, L"A", 3, PositionT::CC_Control, 1);
  WriteToJob(job, [&] { return LinesAreasManagerC::MoveCorners({first}, typed), first.Delete(), true; });
  lines->AddPointToLine(AddPoint(*job, L"A", 4), line, job);
  EXPECT_FALSE(line->IsClosed());
}

TEST(Lines, MeetAtTheMeanOfTheirCorner) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("lines");
  auto* lines = LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  const auto sight = AddPoint(*job, L"A", 0, 35, 0.02), next = AddPoint(*job, L"B", 1, 35, 5);
  const auto mean = AddPoint(*job, L"A", 0, 30, 0.01);
  for (const auto& point : {sight, next, sight}) lines->AddPointToLine(point, line, job);
  EXPECT_EQ(GMP::Describe(*line->GetGeometry()), "POLYLINE3D (LINE (0.000 0.010 10.000, 0.000 5.000 10.000))");
  EXPECT_EQ(LinesAreasManagerC::GetWithCorner(mean).size(), 1u);
  AddPoint(*job, L"A", 2, PositionT::CC_Control, 1);
  const auto second = lines->OpenLine(job, L"Kerb 2", {});
  for (const auto& point : {AddPoint(*job, L"A", 3), next}) lines->AddPointToLine(point, second, job);
  EXPECT_EQ(GMP::Describe(*second->GetGeometry()), "POLYLINE3D (LINE (0.000 1.000 10.000, 0.000 5.000 10.000))");
  AddPoint(*job, L"A", 4, PositionT::CC_Adjusted, 2);
  const auto third = lines->OpenLine(job, L"Kerb 3", {});
  for (const auto& point : {sight, next}) lines->AddPointToLine(point, third, job);
  EXPECT_EQ(GMP::Describe(*third->GetGeometry()), "POLYLINE3D (LINE (0.000 2.000 10.000, 0.000 5.000 10.000))")
      << "of two corrections the newer one counts";
}

TEST(Lines, GoOnWithoutACorner) {
  struct CaseT {
    const char *feature, *removed, *rest;
  };
  constexpr CaseT cases[] = {{"line L points=A,B,C,D", "B", "A,C,D"}, {"line L points=A,B,C,D", "A", "B,C,D"},
                             {"line L points=A,B,C,D", "D", "A,B,C"}, {"line L points=A,B,C,A", "A", "B,C"},
                             {"line L points=A,B,A,C", "B", "A,C"},   {"line L points=A,B,C,D,A", "A", "B,C,D,B"},
                             {"area L points=A,B,C", "C", "A,B"},     {"line L points=A,B,C,B,D", "B", "A,C,D"}};
  for (const auto& [feature, removed, rest] : cases) {
    GUI::ScriptC script;
    SCOPED_TRACE(std::string(feature) + " without " + removed);
    ODM::DbDatabaseC* job = AblTestC::NewJob("site");
    constexpr const wchar_t* names[] = {L"A", L"B", L"C", L"D"};
    constexpr double northings[] = {0, 10, 10, 0}, eastings[] = {0, 0, 10, 10};
    for (size_t i = 0; i < std::size(names); ++i) AddPoint(*job, names[i], 0, 35, northings[i], eastings[i]);
    std::istringstream text(feature);
    ODM::FillJob(*job, text);
    const auto corner = job->FindTechnicalPoint(StringC(removed), PositionT::CCF_All);
    const auto with = LinesAreasManagerC::GetWithCorner(corner);
    ASSERT_EQ(with.size(), 1u);
    WriteToJob(job, [&] { return LinesAreasManagerC::RemoveCorner(with[0], corner), true; });
    EXPECT_EQ(ODM::GetJobValue(*job, feature[0] == 'l' ? "line/L/points" : "area/L/points").ToUtf8(), rest);
    EXPECT_TRUE(LinesAreasManagerC::GetWithCorner(corner).empty());
  }
}

TEST(Lines, StayWhereTheyAreWhenAPointIsDeleted) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  AddPoint(*job, L"A", 0);
  const auto moved = AddPoint(*job, L"B", 0, 15, 5, 7);
  std::istringstream text("line L points=A,B");
  ODM::FillJob(*job, text);
  WriteToJob(job, [&] { return moved->SetPosition(PositionT::InGrid(6, 8, 10)), true; });
  EXPECT_EQ(DBCommonFunctionsC::DeleteTechPoint(job, moved.GetUniqueId(), false), DBCommonFunctionsC::OD_DeleteSuccess);
  EXPECT_EQ(ODM::GetJobValue(*job, "line/L/points").ToUtf8(), "A,6:8");
}

TEST(Deletion, LeavesARecordWithAnotherPositionOfItsPoint) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  const auto first = AddPoint(*job, L"A", 0), next = AddPoint(*job, L"A", 1), found = AddPoint(*job, L"B", 2);
  WriteToJob(job,
             [&] { return found->GetGenericResult("Origin", true)->SetField("_First", ODM::DbVariantC(first)), true; });
  DBCommonFunctionsC::DeleteTechPoint(job, first.GetUniqueId(), false);
  ODM::DbVariantC origin;
  EXPECT_TRUE(found->GetGenericResult("Origin")->GetField("_First", origin) && origin.GetTechPointRef() == next);
}

TEST(Lines, CloseAlsoPastACornerWhosePointWasDeleted) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  auto* lines = LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  const auto sight = [&](const wchar_t* id, double north, double east) {
    const auto point = AddPoint(*job, id, 0, 35, north, east);
    lines->AddPointToLine(point, line, job);
    return point.GetUniqueId();
  };
  sight(L"A", 0, 0);
  const uint32_t deleted = sight(L"B", 5, 0);
  sight(L"C", 5, 5);
  DBCommonFunctionsC::DeleteTechPoint(job, deleted, false);
  sight(L"A", 0, 0);
  EXPECT_TRUE(line->IsClosed());
}

TEST(Lines, WithOneCornerLeftGoOnFromThere) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  auto* lines = LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  const auto first = AddPoint(*job, L"A", 0), wrong = AddPoint(*job, L"B", 1, 35, 5),
             next = AddPoint(*job, L"C", 2, 35, 0, 9);
  for (const auto& point : {first, wrong}) lines->AddPointToLine(point, line, job);
  WriteToJob(job, [&] { return LinesAreasManagerC::RemoveCorner(line, wrong), true; });
  EXPECT_TRUE(line->GetGeometry().IsNull());
  lines->AddPointToLine(next, line, job);
  EXPECT_EQ(ODM::GetJobValue(*job, "line/Kerb/points").ToUtf8(), "A,C");
}

TEST(Lines, OfOlderJobsGoOnFromTheirFirstPoint) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  auto* lines = LinesAreasManagerC::Instance();
  const auto line = lines->OpenLine(job, L"Kerb", {});
  const auto first = AddPoint(*job, L"A", 0);
  WriteToJob(job, [&] {
    return line->GetGenericResult("LineInWork", true)->SetField("FirstPoint", ODM::DbVariantC(first)), true;
  });
  lines->AddPointToLine(AddPoint(*job, L"B", 1, 35, 5), line, job);
  EXPECT_EQ(ODM::GetJobValue(*job, "line/Kerb/points").ToUtf8(), "A,B");
}

TEST(Codes, ANewCodeReplacesTheOldOneWithItsValues) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("codes");
  const auto point = AddPoint(*job, L"T1", 1);
  ODM::DbCodeDescriptorRefC tree;
  {
    TransactionManagerC transaction(job);
    transaction.Begin();
    tree = job->Create<ODM::DbCodeDescriptorC>();
    tree->SetName(L"Tree");
    tree->SetCodeKind(3);
    for (const wchar_t* name : {L"Height", L"Kind"}) {
      auto attribute = job->Create<ODM::DbCodeAttributeDescriptorC>();
      attribute->SetName(name);
      attribute->SetCodeDescriptor(tree);
    }
    transaction.Commit();
  }
  ASSERT_TRUE(CodeHelperC::SetCode(point, tree, {{L"Height", StringC(L"12")}, {L"Kind", StringC(L"Oak")}}));
  ASSERT_TRUE(CodeHelperC::SetCode(point, tree, {{L"Height", StringC(L"13")}}));
  ODM::DbCodeInstanceIteratorC codes;
  point->GetAbstractPoint()->GetCodeInstances().Select(codes);
  EXPECT_EQ(codes.Count(), 1u);
  EXPECT_EQ(ODM::DbCodeAttributeInstanceExtentC(*job).Count(), 2u);
}

TEST(Codes, OneOfAnotherJobIsMeantByItsName) {
  GUI::ScriptC script;
  const auto makeCode = [](ODM::DbDatabaseC& job, const wchar_t* name, const wchar_t* attribute) {
    TransactionManagerC transaction(&job);
    transaction.Begin();
    auto code = job.Create<ODM::DbCodeDescriptorC>();
    code->SetName(name);
    code->SetCodeKind(3);
    auto described = job.Create<ODM::DbCodeAttributeDescriptorC>();
    described->SetName(attribute);
    described->SetCodeDescriptor(code);
    transaction.Commit();
    return code;
  };
  ODM::DbDatabaseC* measured = AblTestC::NewJob("measured");
  ODM::DbDatabaseC* design = AblTestC::NewJob("design", InfoT::JM_DataJob);
  const auto lamp = makeCode(*design, L"Lamp", L"Watt"), tree = makeCode(*design, L"Tree", L"Girth");
  const auto treeHere = makeCode(*measured, L"Tree", L"Kind"), gate = makeCode(*measured, L"Gate", L"Width");
  const auto point = AddPoint(*design, L"T1", 1);
  const auto codeOf = [&] {
    ODM::DbCodeInstanceIteratorC codes;
    point->GetAbstractPoint()->GetCodeInstances().Select(codes);
    return codes.Count() == 1 && codes.First() ? codes.GetCurrent()->GetCodeDescriptor() : ODM::DbCodeDescriptorRefC();
  };
  ASSERT_TRUE(CodeHelperC::SetCode(point, lamp, {}));
  ASSERT_TRUE(CodeHelperC::SetCode(point, treeHere, {}));
  EXPECT_TRUE(codeOf() == tree);
  ASSERT_TRUE(CodeHelperC::SetCode(point, gate, {{L"Width", StringC(L"3.5")}}));
  ASSERT_FALSE(codeOf().IsNull());
  EXPECT_EQ(codeOf()->GetName(), StringC(L"Gate"));
  EXPECT_EQ(codeOf()->GetAttributeDescriptors().Count(), 1u);
  EXPECT_EQ(ODM::DbCodeDescriptorExtentC(*design).Count(), 3u);
}

TEST(JobSpace, ChangesOnlyTheRolesThatTheUserTouched) {
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  ODM::DbDatabaseC* design = AblTestC::NewJob("design", InfoT::JM_DataJob);
  AblTestC::NewJob("road", InfoT::JM_RoadJob);
  auto space = std::make_unique<JobSpaceControllerC>();
  space->OnInitController();  // by hand, as callers do who take pages away
  auto* pages = dynamic_cast<GUI::TabbedDialogC*>(space->GetDialog(10));
  ASSERT_TRUE(pages);
  ASSERT_EQ(pages->GetPageCount(), 5);
  pages->SetTabInvisible(1);
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::move(space));
  script.Start(std::move(app));
  script.Tab(2);
  script.Do("tick 2");
  script.Tab(0);
  for (const char* line : {"tick 2", "choose 1 \"design\""}) script.Do(line);  // who chooses a job wants to use it
  script.F(1);
  EXPECT_EQ(InfoT::Instance()->GetJobDatabase(InfoT::JM_DataJob), design);
  EXPECT_FALSE(InfoT::Instance()->IsJobUsed(InfoT::JM_RoadJob));
  script.Finish();
}

// An office writes both into one file.
TEST(JobSpace, TheJobOfARoadMayHoldTheTerrainToo) {
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  ODM::DbDatabaseC* road = AblTestC::NewJob("road", InfoT::JM_RoadJob);
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::make_unique<JobSpaceControllerC>());
  script.Start(std::move(app));
  script.Tab(1);
  script.Do("choose 1 \"road\"");
  script.F(1);
  EXPECT_EQ(InfoT::Instance()->GetJobDatabase(InfoT::JM_DtmJob), road);
  EXPECT_EQ(InfoT::Instance()->GetJobDatabase(InfoT::JM_RoadJob), road);
  script.Finish();
}

TEST(JobSpace, TellsThatControlDataCounts) {
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  AblTestC::NewJob("office");
  for (const char* jobs : {"job control", "job control office"}) {
    script.Do(jobs);
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    app->SetController(std::make_unique<JobSpaceControllerC>());
    script.Start(std::move(app));
    EXPECT_EQ(script.Dump().find("Control data is in use") != std::string::npos, ControlDataC::Instance()->IsUsed());
    script.Back();
  }
  script.Finish();
}

TEST(UserKeys, RunACommandThatNoPageTakes) {
  GUI::ScriptC script;
  int runs = 0;
  const FunctionCommandFactoryC command(15910, [&] { return ++runs > 0; });
  script.Do("user key 9 15910");
  struct PageC : GUI::ControllerC {
    PageC() { AddDialog(1, std::make_unique<GUI::BaseDialogC>()); }
  };
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::make_unique<PageC>());
  script.Start(std::move(app));
  script.Key(0x01000030 + 8);
  script.Answer(8328, 2);  // an app works in a job
  EXPECT_EQ(runs, 0);
  AblTestC::NewJob("site");
  script.Key(0x01000030 + 8);
  EXPECT_EQ(runs, 1);
  script.Back();
  script.Finish();
}

TEST(AppLog, AppendsTheFieldsOfARecord) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  ODM::DbApplicationRefC record;
  {
    TransactionManagerC transaction(job);
    transaction.Begin();
    record = job->Add(ODM::DbApplicationC(L"Check 1", 1, 15910));
    using V = ODM::DbVariantC;
    record->GetResults(true)->SetField("Factor", V(V::VT_Real, 0.25));
    record->GetResults()->SetField("Offset", V(V::VT_Real, 0.3048, V::U_Length));
    transaction.Commit();
  }
  Ptr<AppConfigModelC> config = new AppConfigModelC;
  const auto file = script.Host().Root() / "Local/Data/check.log";
  config->SetLogFile(L"check.log");
  EXPECT_TRUE(AppLogWriterC::Write(*config, job, record));
  EXPECT_FALSE(std::filesystem::exists(file)) << "the log is off";
  config->SetWriteLog(1);
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  EXPECT_TRUE(AppLogWriterC::Write(*config, job, record));
  std::ostringstream text;
  text << std::ifstream(file).rdbuf();
  EXPECT_EQ(text.str(), "Check 1\n02.01.2024 08:00:00\nsite\nFactor: 0.250000\nOffset: 1.000 ft\n\n");
  config->SetLogFile({});
  script.Invoke([&] { EXPECT_FALSE(AppLogWriterC::Write(*config, job, record)); });
  EXPECT_EQ(script.Infos().back(), L"The log could not be written.");
}

TEST(AppLog, TellsWhereSatellitesFoundAPoint) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  script.Do("job system \"UTM 33\" 2 0 33");
  ODM::MeasuredPointS point;
  point.pointId = L"P1";
  point.position = GetSatellitePosition();
  point.time = 1;
  ASSERT_TRUE(WriteToJob(job, [&] {
    point.application =
        job->Add(ODM::DbApplicationC(L"Stakeout", ODM::DbApplicationC::AK_GPS, ODM::DbApplicationC::AT_Stakeout));
    return job->StoreMeasuredPoint(point).point.IsValid();
  }));
  Ptr<AppConfigModelC> config = new AppConfigModelC;
  config->SetLogFile(L"staked.log");
  config->SetWriteLog(1);
  ASSERT_TRUE(AppLogWriterC::Write(*config, job, point.application));
  std::ostringstream text;
  text << std::ifstream(script.Host().Root() / "Local/Data/staked.log").rdbuf();
  EXPECT_NE(text.str().find("Easting: 500000.000 m\nNorthing: 0.000 m\n"), std::string::npos) << text.str();
}

TEST(Jobs, TheGeoidLiesOnTheCardWithItsJob) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = AblTestC::NewJob("site");
  CVT::CoordSystemDefC utm;
  utm.name = L"UTM 32";
  utm.kind = CVT::CoordSystemDefC::CST_Classic;
  utm.projection = CVT::ProjectionC{L"UTM 32", 2, {0, 32}};
  utm.geoid = {L"Site", "site.gtx", 2, 0};
  ASSERT_TRUE(WriteToJob(job, [&] { return job->Create<ODM::DbTransformationSetC>()->SetDefinition(utm), true; }));
  UseOnCard(script);
  const auto local = script.Host().Root() / "Local", card = script.Host().Root() / "SD";
  std::filesystem::create_directories(card / "Geoid");
  std::filesystem::copy_file(CVT::FindGridFile("egm96_15.gtx"), card / "Geoid/site.gtx");
  std::filesystem::create_directories(local / "Geoid");
  std::ofstream(local / "Geoid/site.gtx") << "another one";
  PositionT position;
  position.GetCRS() = {SDI::CrsC::CS_Geodetic, SDI::CrsC::GD_WGS84, SDI::CrsC::HK_Ellipsoidal};
  position.SetCoordinates({48 * CVT::CVT_PI / 180, 11 * CVT::CVT_PI / 180, 500});
  ASSERT_TRUE(CVT::TryToLocalGrid(position, position));
  EXPECT_NEAR(position.GetOrd3(), 500 - 45.9564, 1e-4);
}

// It has none when it leaves. What was measured from a mark of satellites goes along into the next one all the same.
TEST(Jobs, TheLastCoordinateSystemStandsInTheJob) {
  GUI::ScriptC script;
  AblTestC::NewJob("site");
  script.Do("job system \"UTM 33\" 2 0 33");
  std::istringstream text(
      "point MARK\n  position class=35 crs=2,0,1 north=0 east=0.2617993877991494 height=50\nsetup MARK\n"
      "point P\n  position class=35 north=100 east=500000 height=50\n    tps slope=100 setup=MARK\n"
      "point Q\n  position class=35 north=100 east=500000 height=50\nline FENCE points=MARK,Q\n");
  ODM::FillJob(*GetMeasJob(), text);
  DeletePoint(GetMeasJob()->FindTechnicalPoint(L"Q", PositionT::CCF_All), DeletionT::Yes);  // its corner stays
  const auto getPlace = [] { return GetMeasJob()->FindTechnicalPoint(L"P", PositionT::CCF_All)->GetPosition(); };
  PositionT there = getPlace();
  CVT::ConverterC().ToWgs84Geodetic(there);
  ASSERT_TRUE(InfoT::Instance()->SetCoordSystem({}));
  UseOnCard(script);
  script.Do("job system \"UTM 32\" 2 0 32");
  CVT::ConverterC().ToLocalGrid(there);
  constexpr double tolerance = 1;  // its distance stays as long as it was
  EXPECT_NEAR(getPlace().GetOrd1(), there.GetOrd1(), tolerance);
  EXPECT_NEAR(getPlace().GetOrd2(), there.GetOrd2(), tolerance);
  for (const auto& fence : ODM::DbFeatureExtentC(*GetMeasJob()).Select())
    EXPECT_NEAR(PtrCast<GMP::PolycurveC>(fence->GetGeometry())->GetToPoint()->GetX(), there.GetOrd2(), tolerance);
}

TEST(Jobs, ACopyOnAnotherDeviceIsAJobOfItsOwn) {
  GUI::ScriptC script;
  AblTestC::NewJob("site")->Close();
  const auto info = *InfoT::Instance()->GetJobInfo(InfoT::JM_MeasJob);
  const StringC uniqueName = StringC::FromUtf8(info.GetDatabaseName());
  script.Host().InsertDevice(InfoT::eSDCard);
  std::filesystem::create_directories(script.Host().Root() / "SD/Jobs");
  std::filesystem::copy(script.Host().Root() / "Local/Jobs", script.Host().Root() / "SD/Jobs",
                        std::filesystem::copy_options::recursive);
  JobComboBoxC box(InfoT::JM_MeasJob);
  EXPECT_EQ(box.GetSelectedDevice(), InfoT::eLocalMemory);
  ASSERT_TRUE(box.SetSelectedJobUnique(uniqueName, InfoT::eSDCard));
  EXPECT_EQ(box.GetSelectedDevice(), InfoT::eSDCard);
  EXPECT_EQ(box.GetSelectedStr(), StringC(L"site (SD card)"));
  GUI::ListIteratorC& rows = *box.GetListIterator();
  ASSERT_TRUE(rows.SearchUnique(StringC(rows.GetUniqueStr())));  // its list was left by Escape
  EXPECT_EQ(box.GetSelectedDevice(), InfoT::eSDCard);
  EXPECT_TRUE(box.Apply());
  EXPECT_EQ(InfoT::Instance()->GetJobDevice(InfoT::JM_MeasJob), InfoT::eSDCard);
  EXPECT_FALSE(box.SetSelectedJobUnique(uniqueName, InfoT::eUsb) || box.GetSelectedDbInfo());
}

TEST(Jobs, ANewerCopyOfTheOfficeCountsFromTheNextAppOn) {
  GUI::ScriptC script;
  const Ptr<ODM::DbDatabaseC> job(AblTestC::NewJob("plan"));
  const auto file = job->GetInfo().GetPath(), copy = script.Host().Root() / "plan.vjb";
  const auto put = [&](const wchar_t* text, const std::function<void()>& replace) {
    ODM::CopyJobFile(*job, copy, {});
    ODM::DbDatabaseInfoC info;
    info.SetPath(copy);
    const Ptr<ODM::DbDatabaseC> newer = ODM::DbDatabaseC::Open(info);
    WriteToJob(newer.p, [&] {
      CVT::CoordSystemDefC system;
      system.name = text;
      newer->Create<ODM::DbTransformationSetC>()->SetDefinition(system);
      return newer->GetJob()->SetDescription(text), true;
    });
    newer->Close();
    replace();
    AppLibrariesC::Start(0);
  };
  WriteToJob(job.p, [&] { return job->GetJob()->SetDescription(L"here"), true; });
  EXPECT_TRUE(ODM::FollowJobFiles().empty()) << "this program wrote last";
  put(L"moved there", [&] { std::filesystem::rename(copy, file); });
  EXPECT_EQ(job->GetJob()->GetDescription(), StringC(L"moved there"));
  EXPECT_EQ(CVT::GetActiveDefinition()->name, L"moved there") << "positions are converted as it says";
  put(L"written over it",
      [&] { std::filesystem::copy_file(copy, file, std::filesystem::copy_options::overwrite_existing); });
  EXPECT_EQ(job->GetJob()->GetDescription(), StringC(L"written over it"));
  put(L"", [&] { std::ofstream(file) << "half a job"; });
  EXPECT_FALSE(job->IsOpen());
}
