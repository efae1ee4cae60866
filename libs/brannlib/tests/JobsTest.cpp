#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/jobs/GUIEx_GModelQvbPersistence.h"
#include "brannlib/jobs/GUIEx_PointList.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "brannlib/jobs/ODMEx_HiddenPoint.h"
#include "brannlib/math/GMPEx_Circle.h"
#include "brannlib/math/GMPEx_Point.h"
#include "brannlib/math/ZETAEx_Vector.h"
#include "brannlib/pickers/GUIEx_StyleSheetLines.h"
#include "gui/Script.h"
#include "job/Transaction.h"
#include "screens/PointLines.h"

using namespace ODMEx;

namespace {
struct Jobs : testing::Test {
  GUI::ScriptC script;
  Ptr<ODM::DbDatabaseC> job = ABL::AblTestC::NewJob("site");
  ODM::DbTechnicalPointRefC Point(const wchar_t* id) { return Point(id, job); }
  static ODM::DbTechnicalPointRefC Point(const wchar_t* id, const Ptr<ODM::DbDatabaseC>& job) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(1, 2, 3);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    ODM::DbTransactionC transaction(job.Get());
    transaction.Begin();
    job->StoreMeasuredPoint(point);
    transaction.Commit();
    return job->FindTechnicalPoint(id, SDI::PositionC::CCF_All);
  }
  static std::size_t Entries(unsigned device) {
    StringC folder;
    CPI::Sensor()->GetPath(device, CPI::ftAddJobs, folder);
    return static_cast<std::size_t>(std::distance(std::filesystem::directory_iterator(folder.ToPath()), {}));
  }
};
}

TEST_F(Jobs, AFilterForAWhile) {
  ABL::DMPointFilterSettingC own, other;
  own.SetIdPattern(L"own"), other.SetIdPattern(L"other");
  EXPECT_TRUE(PointFilterC::Restore(job.Get()) && PointFilterC::Apply(job.Get(), own) &&
              PointFilterC::Restore(job.Get()));
  EXPECT_TRUE(PointFilterC::Apply(job.Get(), own) && PointFilterC::Apply(job.Get(), other) &&
              PointFilterC::IsApplied(job.Get()));
  const auto record = ABL::DMPointFilterAccessorC::GetJobRecord(job.Get());
  EXPECT_EQ(ABL::DMPointFilterAccessorC(&*record).GetSetting().GetIdPattern(), L"other");
  EXPECT_TRUE(PointFilterC::Restore(job.Get()) && !PointFilterC::IsApplied(job.Get()));
  const ABL::DMPointFilterAccessorC active(&*record);
  EXPECT_TRUE(!active.IsOn() && active.GetSetting().GetIdPattern().IsEmpty()) << "the one from before the first";
}

TEST_F(Jobs, ACopyIsWholeOrNotThere) {
  Point(L"A");
  script.Host().InsertDevice(CPI::deviceSDCard);
  const ODM::DbDatabaseInfoC source = job->GetInfo();
  std::ofstream(source.GetPath().parent_path() / "note.txt") << "n";
  job.Reset();
  DbJob::CopyS order{source, CPI::deviceLocalMemory, CPI::deviceSDCard, L"backup"};
  ODM::DbDatabaseInfoC copy;
  struct : GUIEx::ProgressI {
    void UpdateProgress(float) override {}
    bool IsAborted() override { return true; }
  } cancelled;
  EXPECT_EQ(DbJob::Copy(order, copy, &cancelled), DbJob::CJ_Failed);
  script.Host().SetFreeSpace(CPI::deviceSDCard, 100);
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_NoSpace);
  script.Host().SetFreeSpace(CPI::deviceSDCard, 1 << 30);
  EXPECT_EQ(Entries(CPI::deviceSDCard), 0u);
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Done);
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Exists);
  order.replace = true;
  order.flag = false;
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Done);
  EXPECT_EQ(Entries(CPI::deviceSDCard), 1u);
  EXPECT_TRUE(std::filesystem::exists(copy.GetPath().parent_path() / "note.txt"));
  {
    const auto opened = ODM::DbDatabaseC::Open(copy);
    EXPECT_TRUE(opened->GetJob()->GetName() == L"backup" && !opened->GetJob()->GetFlag());
    EXPECT_TRUE(opened->FindTechnicalPoint(L"A", SDI::PositionC::CCF_All).IsValid());
  }
  const auto jobs = copy.GetPath().parent_path().parent_path(), disk = jobs.parent_path() / "disk";
  std::filesystem::rename(jobs, disk);
  std::filesystem::create_directory_symlink(disk, jobs);
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Done) << "the memory may be reached through a link";
  const auto carried = disk / source.GetDatabaseName();
  std::filesystem::copy(source.GetPath().parent_path(), carried);
  order.newName = StringC::FromUtf8(source.GetDatabaseName());
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Done) << "it had nothing of its own";
  std::filesystem::remove_all(carried);
  std::filesystem::copy(source.GetPath().parent_path(), carried);
  ODM::DbDatabaseInfoC own = source;
  own.SetPath(carried / source.GetPath().filename());
  Point(L"B", ODM::DbDatabaseC::Open(own));
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Exists) << "somebody went on there";
  ODM::DbDatabaseC* measuring = ABL::GetMeasJob();
  ASSERT_TRUE(measuring);
  EXPECT_EQ(measuring->GetInfo(), source);
  order.newName = L"twin_1", order.jobName = L"twin", order.replace = false;
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Done);
  EXPECT_TRUE(copy.GetDatabaseName() == "twin_1" && ODM::DbDatabaseC::Open(copy)->GetJob()->GetName() == L"twin");
  EXPECT_TRUE(measuring->IsOpen() && measuring == ABL::GetMeasJob()) << "whoever uses the job goes on";
  order.newName = L"twin_2", order.replace = true;
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Exists) << "two jobs of one name cannot be told apart";
  order.toDevice = CPI::deviceUSB;
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_NoDevice);
  order.toDevice = CPI::deviceSDCard, order.newName = L"../x";
  EXPECT_EQ(DbJob::Copy(order, copy), DbJob::CJ_Failed);
}

TEST_F(Jobs, SatellitesWantACoordinateSystem) {
  ABL::JobHelperC helper;
  helper.AttachDatabase(job.Get());
  ABL::SystemStateC::Instance()->SetMeasSys(ABL::SystemStateC::MS_Tps);
  EXPECT_EQ(CheckCoordSystem(helper), CSF_Fits);
  ABL::SystemStateC::Instance()->SetMeasSys(ABL::SystemStateC::MS_Gps);
  EXPECT_EQ(CheckCoordSystem(helper), CSF_NotForGnss);
}

TEST_F(Jobs, ModelsAndHiddenPointsInRecords) {
  const auto a = Point(L"A");
  GUI::GModelC model;
  model.AddItem(1, BSS::ValueTypesS::VT_Real), model.AddItem(2, BSS::ValueTypesS::VT_WString),
      model.AddItem(3, BSS::ValueTypesS::VT_Long);
  model.SetItemVal(1, 1.5), model.SetItemVal(2, StringC(L"x"));
  GUIEx::GModelQvbPersistence settings(1);
  settings.AddItem(1, "Length", 1).AddItem(2, "Name").AddItem(3, "Count");
  EXPECT_FALSE(settings.LoadDbApplication(15041, L"Settings"));
  settings.m_refApp = settings.CreateDbApplication(15041, L"Settings");
  EXPECT_TRUE(settings.Save(&model));
  const auto result = settings.CreatePointResult("Bolt", a, settings.m_refApp);
  GUIEx::GModelQvbPersistence points(3);
  points.AddItem(1, "Length", 1);
  EXPECT_TRUE(points.SavePointResult(&model, result) &&
              settings.FindPointResult("Bolt", a, settings.m_refApp) == result);
  model.SetItemVal(1, 2.5), model.SetItemVal(3, 9);
  EXPECT_TRUE(settings.LoadDbApplication(15041, L"Settings") && settings.Load(&model));
  double length;
  int count;
  EXPECT_TRUE(model.GetItemVal(1, length) && length == 1.5 && model.GetItemVal(3, count) && count == 9);

  ODM::DbTransactionC transaction(job.Get());
  transaction.Begin();
  const auto application =
      HiddenPointResultAccessorC::CreateApplication(job.Get(), HiddenPointResultAccessorC::HP_TwoDistances);
  HiddenPointResultAccessorC fields;
  fields.AttachResults(application);
  fields.SetAuxPoint1(a), fields.SetAuxPoint2(a), fields.SetHorizDist1(3), fields.SetHorizDist2(4),
      fields.SetLocation(1);
  transaction.Commit();
  ODM::HiddenPointS hidden;
  ASSERT_TRUE(ODM::ReadHiddenPoint(application, hidden));
  EXPECT_TRUE(hidden.method == hidden.TwoDistances && hidden.aux1 == a && hidden.distance2 == 4 &&
              hidden.location == 1);
}

TEST_F(Jobs, PointsAreTickedAndMade) {
  Point(L"A"), Point(L"B");
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  auto controller = std::make_unique<GUIEx::PointListController>(nullptr, ABL::DMSettingsC(1, 8));
  auto* list = controller.get();
  app->SetController(std::move(controller));
  script.Start(std::move(app));
  EXPECT_EQ(list->CreateCheckedIterator()->GetItemCount(), 0);
  script.ShF(5);
  EXPECT_EQ(list->CreateCheckedIterator()->GetItemCount(), 2);
  script.ShF(5);
  EXPECT_EQ(list->CreateCheckedIterator()->GetItemCount(), 0);
  script.F(2);
  for (const char* word : {"type 1 \"C\"", "type 2 \"1\"", "type 3 \"2\""}) script.Do(word);
  script.F(1);
  const auto ticked = list->CreateCheckedIterator();
  ASSERT_EQ(ticked->GetItemCount(), 1);
  ticked->Reset();
  EXPECT_EQ(ticked->GetElementStr(), L"C");
  EXPECT_EQ(list->GetIterator()->GetElementStr(), L"C");
}

TEST_F(Jobs, TapsInTheMapFillTheLines) {
  const auto a = Point(L"A"), b = Point(L"B");
  auto page = std::make_unique<GUI::StandardDialogC>();
  std::array<ABL::DataManagementPointCtrlC*, 2> lines;
  for (int i = 0; i < 2; ++i) {
    lines[i] = page->AddCtrl(std::make_unique<ABL::DataManagementPointCtrlC>(job.Get()));
    lines[i]->SetId(i + 1);
  }
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  auto controller = std::make_unique<GUI::ControllerC>();
  controller->AddDialog(1, std::move(page), true);
  app->SetController(std::move(controller));
  script.Start(std::move(app));
  GSV::GeospatialViewCtrlC map;
  map.AddView(GSV::GSV_Plan);
  map.SetViewingVolumeJob(ABL::JobHelperRefC(job.Get()));
  GSV::SelectionC& selection = *map.GetSelection();
  selection.SetMultiSelectionMode(true);
  GUIEx::GsvDataManagementBinding binding;
  binding.AddCtrl(lines[0], L"First"), binding.AddCtrl(lines[1], L"Second");
  binding.AttachGsv(&map);
  const auto tap = [&](const ODM::DbTechnicalPointRefC& point) {
    script.Invoke([&] {
      selection.SelectPoint(job.Get(), point.GetUniqueId());
      selection.GetSubject().Notify(static_cast<int>(point.GetUniqueId()), GSV::OT_Point);
    });
  };
  script.Invoke([&] {
    lines[0]->SetPointRef(a);
    lines[0]->SetFocus();
  });
  tap(b);
  EXPECT_TRUE(lines[0]->GetPointRef() == b && lines[1]->HasFocus());
  EXPECT_EQ(script.Infos(), std::vector<StringC>{L"Second"});
  tap(a);
  EXPECT_TRUE(lines[1]->GetPointRef() == a);
  EXPECT_EQ(selection.GetCount(GSV::OT_Point), 2) << "what the lines hold";
  binding.SetOption(2);
  tap(b);
  EXPECT_TRUE(lines[0]->HasFocus());
}

TEST_F(Jobs, AReportTakesItsPlaceWhenItIsWhole) {
  const StringC folder = IO::Utils::GetDataFolder(CPI::deviceLocalMemory), out = folder + L"r.txt",
                sheet = folder + L"s.xsl";
  const auto put = [](const StringC& path, const char* text) { return (std::ofstream(path.ToPath()) << text).good(); };
  const auto get = [&] { return (std::ostringstream() << std::ifstream(out.ToPath()).rdbuf()).str(); };
  const auto xml = [&](const StringC& path) { return put(path, "<a>1</a>"); };
  put(out, "old");
  put(sheet,
      "<xsl:stylesheet version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'><xsl:output "
      "method='text'/></xsl:stylesheet>");
  StringC error;
  EXPECT_EQ(IO::WriteReport(
                out, {}, 1, [&](const StringC& path) { return xml(path), false; }, error),
            IO::RP_NotWritten);
  EXPECT_EQ(IO::WriteReport(
                out, {}, 1, [](const StringC&) -> bool { throw IO::IOException(L"x", L"full"); }, error),
            IO::RP_NotWritten);
  EXPECT_EQ(error, L"full");
  EXPECT_EQ(IO::WriteReport(out, out, 1, xml, error), IO::RP_BadSheet);
  EXPECT_FALSE(error.IsEmpty());
  EXPECT_EQ(get(), "old");
  EXPECT_EQ(IO::WriteReport(out, sheet, 1, xml, error), IO::RP_Done);
  EXPECT_EQ(get(), "1");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.ToPath()), {}), 2) << "nothing is left behind";
}

TEST(Geometry, CircleThroughMeasuredPoints) {
  const double x = 500'000, y = 5'000'000;
  GMPEx::CircleFitT circle;
  const ZETA::Vector3T three[] = {{x + 3, y + 4, 7}, {x - 5, y, 8}, {x + 4, y - 3, 9}};  // 3, 4, 5
  ASSERT_TRUE(GMPEx::FitCircle(three, circle));
  EXPECT_NEAR(circle.X, x, 1e-8);
  EXPECT_NEAR(circle.Y, y, 1e-8);
  EXPECT_NEAR(circle.Radius, 5, 1e-8);
  EXPECT_TRUE(std::isnan(circle.SigmaRadius));

  // Four shots around a pile, 2 mm outside and inside in turn: one is left over, so a single one is good for 4 mm.
  const double off = 0.002;
  const ZETA::Vector3T four[] = {{x, y + 1 + off}, {x + 1 - off, y}, {x, y - 1 - off}, {x - 1 + off, y}};
  ASSERT_TRUE(GMPEx::FitCircle(four, circle));
  EXPECT_NEAR(circle.X, x, 1e-8);
  EXPECT_NEAR(circle.Radius, 1, 1e-8);
  EXPECT_NEAR(circle.Residuals[0], off, 1e-8);
  EXPECT_NEAR(circle.Residuals[1], -off, 1e-8);
  EXPECT_NEAR(circle.SigmaX, 2 * off / std::sqrt(2), 1e-7);
  EXPECT_NEAR(circle.SigmaRadius, off, 1e-7);

  const ZETA::Vector3T row[] = {{x, y}, {x + 1, y + 2}, {x + 2, y + 4}, {x + 3, y + 6}};
  EXPECT_FALSE(GMPEx::FitCircle(row, circle) || GMPEx::FitCircle(std::span(three).first(2), circle));
}

TEST(Geometry, PointsAndOutlines) {
  const GMPEx::Point origin(0, 0, 0);
  const double pi = std::numbers::pi;
  EXPECT_NEAR(origin.AzimuthTo({-1, 1, 0}), 7 * pi / 4, 1e-12);
  EXPECT_EQ(origin.AzimuthTo(origin), 0);
  EXPECT_TRUE(std::isnan(origin.AzimuthTo(GMPEx::Point())));
  EXPECT_NEAR(origin.ElevationAngleTo({0, 0, -1}), -pi / 2, 1e-12);
  EXPECT_EQ(GMPEx::Point(SDI::CoordinatePointC(1, 2, 3)).x, 2);
  EXPECT_TRUE(std::isnan(GMPEx::Line{origin, {1, 0, 0}}.Project2D({5, 1, 0}).z));

  const ZETA::Vector2T square[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}};
  const double straight[5] = {};
  const ZETAEx::PolylineTempl<double> outline(5, square, straight);
  EXPECT_NEAR(outline.GetNearestPoint({0.5, 0.5}).distance, -0.5, 1e-12);
  EXPECT_NEAR(outline.GetNearestPoint({0.5, -1}).distance, 1, 1e-12);
  for (const ZETA::Vector2T corner : {ZETA::Vector2T{-1, -1}, {2, -1}, {2, 2}, {-1, 2}, {1.001, 3}})
    EXPECT_GT(outline.GetNearestPoint(corner).distance, 0);
  EXPECT_NEAR(outline.GetNearestPoint({1e6, 0.5}).distance, 1e6 - 1, 1e-6) << "however far";
  const ZETA::Vector2T bow[] = {{1, 0}, {0, 1}};
  const double radii[] = {-1, 0};  // about the origin, on the left
  const auto arc = ZETAEx::PolylineTempl<double>(2, bow, radii).GetNearestPoint({0.3, 0.3});
  EXPECT_NEAR(arc.distance, std::hypot(0.3, 0.3) - 1, 1e-12);
  EXPECT_NEAR(arc.x, std::sqrt(0.5), 1e-12);

  const auto frame = ZETAEx::CreateTransformation({1, 2, 3}, {1, 2, 5}, {0, 1, 0});
  EXPECT_NEAR(frame.Apply({1, 2, 4}).z, 1, 1e-12);
  std::vector<ZETA::Vector3T> parallel = {{1, 0, 0}, {2, 0, 0}};
  EXPECT_LE(ZETAEx::ComputeOrthogonalComplement(parallel), 1e-10);
  ZETAEx::MeshTopology mesh;
  EXPECT_TRUE(mesh.AddTriangle(0, 1, 2) && !mesh.AddTriangle(1, 2, 0) && mesh.AddTriangle(0, 1, 3) &&
              !mesh.AddTriangle(0, 1, 4));
  EXPECT_FALSE(mesh.IsOriented());
  mesh.ConformWindingOrder();
  std::vector<std::array<int64_t, 3>> corners, neighbours;
  mesh.GetTriangles(corners, neighbours);
  EXPECT_TRUE(mesh.IsOriented() && corners[1] == (std::array<int64_t, 3>{1, 0, 3}) &&
              neighbours[0] == (std::array<int64_t, 3>{1, -1, -1}));
}
