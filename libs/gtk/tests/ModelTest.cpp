#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Helpers.h"
#include "geometry/Rlx.h"
#include "gtk/model/GTK_FeatureAccessor.h"
#include "gtk/pages/GTK_ReferenceComboLine.h"
#include "gtk/reference/GTK_DesignPointsManager.h"
#include "gui/Script.h"

using namespace GTK;
using GMP::LineC, GMP::Point3DC, ODM::DbFeatureC;

namespace {
GMP::Polyline2DC Corner(double east = 50) {  // 60 m north, then east; heights in its vertices
  GMP::Polyline2DC line;
  line.AddSegment(LineC({10, 20, 1}, {10, 80, 2}));
  line.AddSegment(LineC({10, 80, 2}, {east, 80, 3}));
  return line;
}
class ModelTest : public testing::Test {
 protected:
  ODM::DbFeatureRefC Store(const wchar_t* name, int kind, const GMP::PolycurveC& line) {
    ABL::TransactionManagerC transaction(job);
    transaction.Begin();
    auto feature = job->Create<DbFeatureC>();
    feature->SetName(name);
    feature->SetFeatureKind(kind);
    feature->SetGeometry(line.Clone());
    transaction.Commit();
    return feature;
  }
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("site");
  Ptr<GtkModelC> model = MakePtr<GtkModelC>();
  ODM::DbFeatureRefC stored;
};
}

TEST_F(ModelTest, StoredLineKeepsItsChainage) {
  model->SetDatabase(job);
  ASSERT_TRUE(model->CreateReferenceGeometry(Corner(), L"Axis"));
  model->GetReferenceGeometry()->SetStartChainage(1000);
  EXPECT_EQ(model->StoreReferenceGeometry(job, true, stored), GtkModelC::ST_New);
  EXPECT_EQ(model->StoreReferenceGeometry(job, true, stored), GtkModelC::ST_Unchanged);

  ASSERT_TRUE(model->CreateReferenceGeometry(Corner(70), L"Axis"));  // another geometry with another start
  model->GetReferenceGeometry()->SetStartChainage(250);
  const auto store = [&](int answer) {
    GtkModelC::StoreResultT result;
    script.AnswerAlways(8091, answer);
    script.Invoke([&] { result = model->StoreReferenceGeometry(job, true, stored); });
    return result;
  };
  EXPECT_EQ(store(GUI::MessageDialogC::MBR_No), GtkModelC::ST_Kept);
  EXPECT_TRUE(stored.IsNull());
  EXPECT_EQ(store(GUI::MessageDialogC::MBR_Yes), GtkModelC::ST_Replaced);
  ASSERT_TRUE(model->CreateReferenceGeometry(job, stored, L"", true));
  EXPECT_NEAR(model->GetReferenceGeometry()->GetStartChainage(), 250, 1e-9);
  EXPECT_NEAR(model->GetReferenceGeometry()->GetLength(), 120, 1e-9);
  EXPECT_EQ(model->GetReferenceGeometry()->GetName(), StringC(L"Axis"));
}

TEST_F(ModelTest, ALineStoredBackwards) {
  GMP::Polyline2DC line;
  GMP::CircularArcC arc;
  ASSERT_EQ(arc.Create({0, 50}, {20, 70}, Point3DC(20, 50), true), 0);
  line.AddSegment(LineC({0, 0}, {0, 50}));
  line.AddSegment(arc);
  ASSERT_TRUE(model->CreateReferenceGeometry(line, L"Kerb"));
  EXPECT_EQ(model->StoreReferenceGeometry(job, true, stored, true), GtkModelC::ST_New);
  ASSERT_TRUE(model->CreateReferenceGeometry(job, stored, L"", true));
  Point3DC point;
  const double half = 10 * std::numbers::pi / 2;  // of the arc
  ASSERT_EQ(model->GetReferenceGeometry()->ComputeDesignPoint(half, 0, point), 0);
  EXPECT_NEAR(point.GetX(), 20 - 20 * std::sqrt(0.5), 1e-9);
  EXPECT_NEAR(point.GetY(), 50 + 20 * std::sqrt(0.5), 1e-9);
  ASSERT_EQ(model->GetReferenceGeometry()->ComputeDesignPoint(2 * half + 10, 3, point), 0);
  EXPECT_NEAR(point.GetX(), -3, 1e-9) << "to the right of the way south";
  EXPECT_NEAR(point.GetY(), 40, 1e-9);
}

TEST_F(ModelTest, HeightsBecomeAProfile) {
  model->SetDatabase(job);
  ASSERT_TRUE(model->CreateReferenceGeometry(Corner(), L"Edge"));
  ASSERT_TRUE(model->TransformToReference3D());
  EXPECT_FALSE(model->TransformToReference3D());
  auto* line = dynamic_cast<GtkReference3DC*>(model->GetReferenceGeometry());
  ASSERT_TRUE(line);
  EXPECT_EQ(line->GetReferenceType(), 5);
  double height;
  ASSERT_TRUE(line->GetHeightAtChainage(80, height));
  EXPECT_NEAR(height, 2.5, 1e-9);
  EXPECT_EQ(model->StoreReferenceGeometry(job, true, stored), GtkModelC::ST_New);
  ASSERT_TRUE(model->CreateReferenceGeometry(job, stored, L"", true));
  EXPECT_EQ(model->StoreReferenceGeometry(job, true, stored), GtkModelC::ST_Unchanged);
}

TEST_F(ModelTest, HeightsOfJobPointsStayWithTheirPoints) {
  Point3DC from(10, 20, 0), to(10, 80, 0);  // a floor level
  from.SetID(71), to.SetID(72);
  GMP::Polyline2DC line;
  line.AddSegment(LineC(from, to));
  model->SetDatabase(job);
  ASSERT_TRUE(model->CreateReferenceGeometry(job, Store(L"Floor", DbFeatureC::FK_Line, line), L"", true));
  ASSERT_TRUE(model->TransformToReference3D());
  ASSERT_EQ(model->StoreReferenceGeometry(job, true, stored), GtkModelC::ST_New);
  EXPECT_TRUE(PtrCast<GMP::Polyline3DC>(stored->GetGeometry())->GetProfile()->IsEmpty())
      << "a correction would miss it";
  ASSERT_TRUE(model->CreateReferenceGeometry(job, stored, L"", true));
  double height = -1;
  EXPECT_TRUE(dynamic_cast<GtkReference3DC*>(model->GetReferenceGeometry())->GetHeightAtChainage(30, height));
  EXPECT_EQ(height, 0);
}

// Kerbs in bends have a chord every half metre. A fence may be written in the same way
TEST_F(ModelTest, ChordsOfABendAreNoDesignPoints) {
  const Point3DC inner[] = {{0.005, 1, 5.1}, {0.02, 2, 5.2}, {2, 4, 5.4}, {2, 5, 5.5}, {2, 6, 5.8}};
  GMP::MultipointCurveC line;
  line.SetFromPoint({0, 0, 5}), line.SetToPoint({2, 7, 6.1});
  line.AddPoints(5, inner);
  GMP::Polyline3DC kerb;
  kerb.AddSegment(line);
  model->SetDatabase(job);
  ASSERT_TRUE(model->CreateReferenceGeometry(job, Store(L"Kerb", DbFeatureC::FK_Line3D, kerb), L"", true));
  constexpr unsigned all = 0xFFFFFFFF;
  const auto expectCorners = [&] {
    GtkDesignPointsManagerC points(model->GetReferenceGeometry(), 0, 0, all, all, false, 0, 0, true);
    EXPECT_NEAR(points.GetBeginPoint(true).m_oGmpPoint.GetY(), 0, 1e-9);
    for (const double corner : {2, 4, 5, 7})  // at 5 it gets steeper
      EXPECT_NEAR(points.GetNextPoint(true).m_oGmpPoint.GetY(), corner, 1e-9);
  };
  expectCorners();
  ODM::DbDatabaseC* other = ABL::AblTestC::NewJob("other");  // so it is in the job that it is imported into
  ASSERT_EQ(model->StoreReferenceGeometry(other, true, stored), GtkModelC::ST_New);
  ASSERT_TRUE(model->CreateReferenceGeometry(other, stored, L"", true));
  expectCorners();
}

TEST_F(ModelTest, UnsuitableLinesLeaveNoReference) {
  GMP::Polyline2DC gap = Corner();
  gap.AddSegment(LineC({50, 81}, {50, 90}));
  EXPECT_FALSE(model->CreateReferenceGeometry(gap, L"Gap"));
  EXPECT_FALSE(model->GetReferenceGeometry());
  GMP::TransitionCurveC spiral;
  ASSERT_EQ(spiral.Create({0, 0}, {0.1667 * 5, 49.9}, GMP::NaN(), 100, 50, true, 1), 0);
  GMP::Polyline2DC curved;
  curved.AddSegment(spiral);
  const auto feature = Store(L"Spiral", DbFeatureC::FK_Line, curved);
  script.AnswerAlways(8132, GUI::MessageDialogC::MBR_Ok);
  bool isBuilt = true;
  script.Invoke([&] { isBuilt = model->CreateReferenceGeometry(job, feature, L"", true); });
  EXPECT_FALSE(isBuilt);
  EXPECT_FALSE(model->GetReferenceGeometry());
  model->SetLinesAndArcsOnly(false);
  EXPECT_TRUE(model->CreateReferenceGeometry(job, feature, L"", false));
}

TEST_F(ModelTest, FreeNames) {
  Store(L"ABCDEFGHIJKLMNOP", DbFeatureC::FK_Line, Corner());
  StringC name(L"ABCDEFGHIJKLMNOPQR");
  ASSERT_TRUE(GtkModelC::CheckAndCreateFeatureId(name, job));
  EXPECT_EQ(name, StringC(L"ABCDEFGHIJKL_001"));
  {
    ABL::TransactionManagerC transaction(job);
    transaction.Begin();
    job->Create<DbFeatureC>()->SetName(L"A");
    for (int i = 1; i <= 999; ++i) job->Create<DbFeatureC>()->SetName(StringC::Formatted(L"A_%03d", i));
    transaction.Commit();
  }
  name = L"A";
  ASSERT_TRUE(GtkModelC::CheckAndCreateFeatureId(name, job));
  EXPECT_EQ(name, StringC(L"A_1000"));
}

TEST_F(ModelTest, ListOfLines) {
  GMP::Area2DC area;
  for (const auto& [from, to] : {std::pair<Point3DC, Point3DC>{{0, 0}, {0, 9}}, {{0, 9}, {9, 9}}, {{9, 9}, {0, 0}}})
    area.AddSegment(LineC(from, to));
  Store(L"a", DbFeatureC::FK_Area, area);
  Store(L"Kerb", DbFeatureC::FK_Line, Corner());
  const auto second = Store(L"Kerb", DbFeatureC::FK_Line, Corner(99));
  model->SetReferenceNoneOption(true);
  model->SetDatabase(job);
  GtkReferencesListIteratorC lines(model.Get());
  EXPECT_EQ(lines.GetItemCount(), 3);
  EXPECT_TRUE(model->CreateReferenceGeometry(true));  // "none"
  EXPECT_FALSE(model->GetReferenceGeometry());
  ASSERT_TRUE(lines.Search(job, second.GetUniqueId()));
  Store(L"Border", DbFeatureC::FK_Line, Corner());
  EXPECT_EQ(lines.GetItemCount(), 4);
  ASSERT_TRUE(model->CreateReferenceGeometry(true));  // still the second of the two with that name
  EXPECT_NEAR(model->GetReferenceGeometry()->GetLength(), 149, 1e-9);
  ASSERT_TRUE(model->CreateOffsetReferenceGeometry(1, 0));
  EXPECT_NEAR(model->GetReferenceGeometry()->GetLength(), 147, 1e-9);
  model->SetPolylinesOnly(false);
  lines.Refresh(true);
  EXPECT_EQ(lines.GetItemCount(), 5);
  EXPECT_EQ(model->GetCurrentFeatureRef(), second);

  // A line that is gone is drawn anew, or none is chosen.
  const auto remove = [&](ODM::DbFeatureRefC line) {
    ABL::TransactionManagerC transaction(job);
    transaction.Begin();
    line.Delete();
    transaction.Commit();
  };
  model->SetReferenceNoneOption(false);
  auto border = Store(L"Edge", DbFeatureC::FK_Line, Corner());
  ASSERT_TRUE(lines.Search(job, border.GetUniqueId()));
  remove(border);
  border = Store(L"Edge", DbFeatureC::FK_Line, Corner());
  EXPECT_EQ(lines.GetItemCount(), 5);
  EXPECT_EQ(model->GetCurrentFeatureRef(), border);
  remove(border);
  EXPECT_FALSE(model->CreateReferenceGeometry(true));
}

TEST_F(ModelTest, RoadFiles) {
  const auto write = [&](const char* name, const std::string& text) {
    const auto path = script.Host().Root() / name;
    std::ofstream(path, std::ios::binary) << text;
    return path;
  };
  auto& choice = model->GetImportChoice();
  choice.alignment = write("ALN1.RLX",
                           "110001+HZALIGNM\r\n");  // another kind of first line
  script.AnswerAlways(8134, GUI::MessageDialogC::MBR_Ok);
  bool isBuilt = true;
  script.Invoke([&] { isBuilt = model->CreateReferenceFromRlxRoadFiles(); });
  EXPECT_FALSE(isBuilt);

  RLX::LineWriterC writer;
  std::string text;
  const auto line = [&] { text += writer.TakeLine().ToUtf8() + "\r\n"; };
  writer.AddWord(42, L"HZALIGNM").AddWord(43, L"STACOORD").AddWord(41, L"AXIS"), line();
  const auto element = [&](double chainage, double east, double north, const wchar_t* kind, double first) {
    writer.AddValue(11, chainage, RLX::RU_Millimetre)
        .AddWord(73, L"0")
        .AddValue(81, east, RLX::RU_Millimetre)
        .AddValue(82, north, RLX::RU_Millimetre);
    writer.AddWord(71, kind).AddValue(72, first, RLX::RU_Millimetre), line();
  };
  element(500, 0, 0, L"STRAIGHT", 0);
  element(600, 0, 100, L"CURVE", 10);  // three quarters of a circle to the right
  element(600 + 15 * std::numbers::pi, 10, 90, L"EOP", 0);
  choice.alignment = write("ALN2.RLX", text);
  ASSERT_TRUE(model->CreateReferenceFromRlxRoadFiles());
  EXPECT_EQ(model->GetReferenceGeometry()->GetName(), StringC(L"AXIS"));
  EXPECT_NEAR(model->GetReferenceGeometry()->GetStartChainage(), 500, 1e-9);
  EXPECT_NEAR(model->GetReferenceGeometry()->GetLength(), 100 + 15 * std::numbers::pi, 1e-3);

  choice.alignment = write("ALN3.RLX", text.substr(0, text.find("\r\n", text.find("CURVE")) + 2));  // its end is lost
  for (const int answer : {GUI::MessageDialogC::MBR_No, GUI::MessageDialogC::MBR_Yes}) {
    script.AnswerAlways(RLX::RR_NoEnd, answer);
    script.Invoke([&] { isBuilt = model->CreateReferenceFromRlxRoadFiles(); });
    EXPECT_EQ(isBuilt, answer == GUI::MessageDialogC::MBR_Yes);
    EXPECT_EQ(model->GetReferenceGeometry() != nullptr, isBuilt);
  }
  EXPECT_NEAR(model->GetReferenceGeometry()->GetLength(), 100, 1e-9);
}

TEST_F(ModelTest, AreaWithoutItsLastSide) {
  GMP::Area2DC area;
  area.AddSegment(LineC({0, 0}, {0, 30}));
  area.AddSegment(LineC({0, 30}, {40, 30}));
  model->SetPolylinesOnly(false);
  ASSERT_TRUE(model->CreateReferenceGeometry(job, Store(L"Field", DbFeatureC::FK_Area, area), L"", true));
  EXPECT_NEAR(model->GetReferenceGeometry()->GetLength(), 120, 1e-9);
  EXPECT_EQ(model->GetReferenceGeometry()->GetReferenceType(), 6);
}

TEST_F(ModelTest, LinesOfSeveralJobs) {
  GMP::Area2DC area;
  area.AddSegment(LineC({0, 0}, {0, 30}));
  Store(L"Area", DbFeatureC::FK_Area, area);
  const auto kerb = Store(L"Kerb", DbFeatureC::FK_Line, Corner());
  std::vector<ODM::DbDatabaseInfoC> infos{job->GetInfo()};
  const Ptr<ODM::DbDatabaseC> first = job, second = ABL::AblTestC::NewJob("other");
  job = second.Get();
  Store(L"Kerb", DbFeatureC::FK_Line, Corner(70));
  infos.push_back(job->GetInfo());
  ASSERT_TRUE(ABL::ControlDataC::Instance()->SetJobs(infos, ABL::AppSystemInfoC::GetDefaultDevice()));
  ControlDataListIteratorAdapterC lines(model.Get());
  EXPECT_EQ(lines.GetItemCount(), 2);  // the area is passed over, what follows is not
  ASSERT_TRUE(lines.Search(first.Get(), kerb.GetUniqueId()));
  EXPECT_EQ(lines.GetReferenceRowData()->jobName, StringC(L"site"));
  EXPECT_EQ(lines.GetElementStr(), StringC(L"Kerb (site)"));
  ASSERT_TRUE(model->CreateReferenceGeometry(true));
  for (const int ticked : {2, 1}) {
    ASSERT_TRUE(ABL::ControlDataC::Instance()->SetJobs({infos.begin(), infos.begin() + ticked},
                                                       ABL::AppSystemInfoC::GetDefaultDevice()));
    lines.Refresh(true);
    for (const StringC& kept : {model->GetLastReference(), StringC(L"Kerb (site)")}) {
      lines.Reset(true);
      EXPECT_TRUE(lines.SearchUnique(kept)) << "an app that keeps it finds this one again";
      EXPECT_EQ(lines.GetReferenceRowData()->feature, kerb);
    }
  }
  ASSERT_TRUE(ABL::ControlDataC::Instance()->SetJobs(infos, ABL::AppSystemInfoC::GetDefaultDevice()));
  EXPECT_NEAR(model->GetReferenceGeometry()->GetLength(), 100, 1e-9);
  const Ptr<ODM::DbDatabaseC> own = ABL::AblTestC::NewJob("own");
  job = own.Get();
  model->SetDatabase(job);
  Store(L"Axis", DbFeatureC::FK_Line, Corner());
  EXPECT_EQ(lines.GetItemCount(), 3) << "what was imported or drawn in the app's own job";
  model->SetPolylinesOnly(false);
  model->SetDatabase(first.Get());
  EXPECT_EQ(lines.GetItemCount(), 3) << "its areas, too, when it is ticked itself";
}
