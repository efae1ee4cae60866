#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Helpers.h"
#include "app/Jobs.h"
#include "base/Cpi.h"
#include "gtk/model/GTK_FeatureAccessor.h"
#include "gtk/pages/GTK_Pages.h"
#include "gtk/pages/GTK_ReferenceController.h"
#include "gui/Application.h"
#include "gui/Script.h"
#include "gui/StandardDialog.h"

using namespace GTK;
using GMP::LineC, ODM::DbFeatureC;

namespace {
class HostPageC : public GUI::ControllerC {  // an app's page with a reference line
 public:
  explicit HostPageC(GtkModelC* model) {
    auto* dialog = AddDialog(1, std::make_unique<GUI::StandardDialogC>());
    Line = dialog->AddCtrl(std::make_unique<GtkReferenceComboLineC>(model));
    Line->SetId(1);
    m_observer.Attach(Line->GetSubject());
  }
  GtkReferenceComboLineC* Line;
  std::vector<int> Events;

 private:
  OBS::ObserverC m_observer{[this](int event, int) { Events.push_back(event); }};
};

class PagesTest : public testing::Test {
 protected:
  static ODM::DbFeatureRefC Store(ODM::DbDatabaseC* to, const wchar_t* name, double length, int id = 0) {
    ABL::TransactionManagerC transaction(to);
    transaction.Begin();
    GMP::Polyline2DC line;
    GMP::Point3DC from(0, 0, 5);
    from.SetID(id);
    line.AddSegment(LineC(from, {0, length, 6}));
    auto feature = to->Create<DbFeatureC>();
    feature->SetName(name);
    feature->SetFeatureKind(DbFeatureC::FK_Line);
    feature->SetGeometry(line.Clone());
    transaction.Commit();
    return feature;
  }
  HostPageC* Open() {
    model->SetDatabase(job);
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    auto controller = std::make_unique<HostPageC>(model.Get());
    HostPageC* page = controller.get();
    app->SetController(std::move(controller));
    script.Start(std::move(app));
    return page;
  }
  GUI::ScriptC script;
  Ptr<ODM::DbDatabaseC> owned = ABL::AblTestC::NewJob("site");  // also when another one becomes the measuring job
  ODM::DbDatabaseC* job = owned.Get();
  Ptr<GtkModelC> model = MakePtr<GtkModelC>();
};
}

TEST_F(PagesTest, ChoosingALine) {
  Store(job, L"Axis", 50);
  Store(job, L"Kerb", 70);
  HostPageC* page = Open();
  script.Do("see 1 \"Axis\"");
  script.Do("open 1");
  script.Do("see row \"Kerb\" \"Straight\"");
  script.Do("row \"Kerb\"");
  script.Back();  // the former row is back
  script.Do("see 1 \"Axis\"");
  script.Do("open 1");
  script.Do("row \"Kerb\"");
  script.F(1);
  script.Do("see 1 \"Kerb\"");
  EXPECT_EQ(page->Events.back(), 20);
  EXPECT_NE(std::find(page->Events.begin(), page->Events.end(), 1), page->Events.end());
  EXPECT_TRUE(model->CreateReferenceGeometry(true));
  EXPECT_EQ(ODM::FeatureNoteS(model->GetLastReference()).name, StringC(L"Kerb"));
  script.Back();
  script.Finish();
}

TEST_F(PagesTest, AnAreaWithAProfileIsListedAsOne) {
  GMP::Area2DC area;
  const GMP::Point3DC corners[] = {{0, 0, 5}, {0, 30, 5}, {40, 30, 6}};
  for (int i = 0; i < 3; ++i) area.AddSegment(LineC(corners[i], corners[(i + 1) % 3]));
  model->SetPolylinesOnly(false);
  ODM::DbFeatureRefC stored;
  ASSERT_TRUE(model->CreateReferenceGeometry(area, L"Field") && model->TransformToReference3D());
  ASSERT_EQ(model->StoreReferenceGeometry(job, false, stored), GtkModelC::ST_New);
  Open();
  script.Do("open 1");
  script.Do("see row \"Field\" \"Area\"");
  script.Back();
  script.Back();
  script.Finish();
}

TEST_F(PagesTest, AKeyThatUsesTheChosenLine) {
  Store(job, L"Axis", 50);
  model->SetDatabase(job);
  GtkReferencesListIteratorC rows(model.Get());
  auto page = std::make_unique<GtkReferenceSelectionControllerC>(model.Get(), rows, false);
  double length = 0;
  page->SetUserFunctionKey(L"Use", [&] { length = model->GetReferenceGeometry()->GetLength(); });
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::move(page));
  script.Start(std::move(app));
  script.F(4);
  EXPECT_EQ(length, 50);
  script.Back();
  script.Finish();
}

TEST_F(PagesTest, TappingALineOnTheMap) {
  Open();
  script.Do("open 1");
  script.Tab(1);
  Store(job, L"Axis", 50);  // copied from a drawing there
  const auto kerb = Store(job, L"Kerb", 70);
  script.Do("map tap Kerb");
  script.Tab(0);
  script.Do("expect key f3 \"Edit\"");
  EXPECT_EQ(model->GetCurrentFeatureRef(), kerb);
  script.F(1);
  script.Do("see 1 \"Kerb\"");
  script.Back();
  script.Finish();
}

TEST_F(PagesTest, TheMapMarksTheChosenLineOfARoad) {
  const auto axis = Store(job, L"Axis", 50);
  ABL::WriteToJob(job, [&] { return job->GetJob()->SetSubKind(ODM::DbJobC::SK_Road), true; });
  model->SetDatabase(job);
  const GtkReferencesListIteratorC rows(model.Get());
  EXPECT_TRUE(MakeMap(*model, false)->GetSelection()->IsSelected({job, GSV::OT_Stringline, axis.GetUniqueId()}));
}

TEST_F(PagesTest, ALineOfADrawingIsCopiedAndChosen) {
  constexpr auto role = ABL::AppSystemInfoC::JM_DataJob;
  ODM::DbDatabaseC* data = ABL::AblTestC::NewJob("plan", role);
  const auto folder = (data->GetPath() + data->GetJob()->GetSubFolder()).ToPath() / "Drawings";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / "site.dxf") << "0\nSECTION\n2\nENTITIES\n"
                                        "0\nLINE\n8\nWall\n10\n20\n20\n0\n11\n20\n21\n50\n0\nENDSEC\n0\nEOF\n";
  ABL::AblTestC::ChooseAgain(role);
  Store(job, L"Axis", 50);
  Open();
  script.Do("open 1");
  script.Tab(1);
  script.Do("map at 20 20");
  script.F(1);
  EXPECT_EQ(script.Infos().back(), StringC(L"Choose a line first.")) << "not the one before";
  script.Do("map menu Axis");
  script.Do("map choose 1005");
  script.Do("map at 20 20");
  script.F(1);
  script.Do("see 1 \"Wall\"");
  script.Back();
  script.Finish();
}

TEST_F(PagesTest, EditorWritesIntoTheJobOfTheLine) {
  const auto axis = Store(job, L"Axis", 50);
  Store(job, L"Kerb", 70);
  ABL::AblTestC::NewJob("measurements");  // the measuring job is another one
  int moved = 0;
  OBS::ObserverC observer([&](int event, int) { moved += event == 5101; });
  observer.Attach(model->GetModelSubject());
  Open();
  script.Do("open 1");
  script.F(3);
  script.AnswerAlways(65, GUI::MessageDialogC::MBR_Ok);
  script.Do("type \"Name\" \"Kerb\"");  // in use
  script.Do("see \"Name\" \"Axis\"");
  script.Tab(1), script.Tab(0);
  script.Do("type \"Name\" \"Centre\"");
  script.Do("type \"End chainage\" \"150\"");
  script.Tab(1);
  script.Do("see row \"0+100.000\" \"Straight\"");
  script.F(1);
  EXPECT_EQ(axis->GetName(), StringC(L"Centre"));
  GtkFeatureAccessorC record;
  ASSERT_TRUE(record.Attach(axis, false));
  EXPECT_NEAR(record.GetStartChainage(), 100, 1e-9);
  EXPECT_EQ(moved, 1);
  script.F(1);
  script.Do("see 1 \"Centre\"");
  script.Back();
  script.Finish();
}

namespace {
class LengthEditorC : public GUI::ControllerC {  // F1 makes the element half as long, F2 goes on 10 m to the north
 public:
  explicit LengthEditorC(Ptr<GMP::SegmentC>& element) : m_element(element) {
    AddDialog(1, std::make_unique<GUI::StandardDialogC>());
    SetFunctionKey(GUI::FK1, L"Half", this);
    SetFunctionKey(GUI::FK2, L"North", this);
  }
  void OnF2Pressed() override {
    const GMP::Point3DC end = *m_element->GetToPoint();
    m_element = MakePtr<LineC>(end, GMP::Point3DC(end.GetX(), end.GetY() + 10));
    Close(GUI::EC_KEY_CONT);
  }
  void OnF1Pressed() override {
    GMP::Point3DC middle;
    m_element->ComputePointAlongCurve(m_element->GetLength() / 2, 0, middle);
    m_element = MakePtr<LineC>(*m_element->GetFromPoint(), middle);
    Close(GUI::EC_KEY_CONT);
  }

 private:
  Ptr<GMP::SegmentC>& m_element;
};
class EditorC : public GtkReferenceControllerC {
 public:
  using GtkReferenceControllerC::GtkReferenceControllerC;

 protected:
  std::unique_ptr<GUI::ControllerC> CreateElementEditor(Ptr<GMP::SegmentC>& element, bool) override {
    return std::make_unique<LengthEditorC>(element);
  }
};
}

TEST_F(PagesTest, ChangedElementsAreStored) {
  const auto axis = Store(job, L"Axis", 50);
  {
    ABL::TransactionManagerC transaction(job);
    transaction.Begin();
    GMP::Polyline2DC line;
    line.AddSegment(LineC({0, 0}, {0, 60}));
    line.AddSegment(LineC({0, 60}, {40, 60}));
    axis->SetGeometry(line.Clone());
    transaction.Commit();
  }
  model->SetDatabase(job);
  GtkReferencesListIteratorC rows(model.Get());
  ASSERT_TRUE(rows.Search(job, axis.GetUniqueId()));
  ASSERT_TRUE(model->CreateReferenceGeometry(true));
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::make_unique<EditorC>(model.Get(), false));
  script.Start(std::move(app));
  script.Tab(1);
  script.F(3);  // the start is no element
  script.Do("row \"0+100.000\"");
  script.F(4);
  EXPECT_EQ(script.Infos().size(), 2u);
  constexpr GUI::Key UP = 0x01000013, RETURN = 0x01000004;
  script.Key(UP), script.Key(UP);
  script.Key(RETURN);  // as F3
  script.F(1);
  script.Answer(8096, GUI::FK1);  // the second one moves along
  script.Do("row \"0+030.000\"");
  script.F(2), script.F(2);  // behind the last one
  script.F(1);
  const auto stored = PtrCast<GMP::PolycurveC>(axis->GetGeometry());
  EXPECT_NEAR(stored->GetLength(), 80, 1e-9);
  EXPECT_NEAR(stored->GetToPoint()->GetY(), 40, 1e-9);
  script.Finish();
}

TEST_F(PagesTest, ImportFromAnotherJob) {
  ODM::DbDatabaseC* design = ABL::AblTestC::NewJob("design", ABL::AppSystemInfoC::JM_DataJob);
  Store(design, L"Axis", 80, 4711);
  Store(job, L"Aisle", 20);
  Store(job, L"Axis", 50);
  Open();
  script.Do("see 1 \"Aisle\"");
  script.Do("open 1");
  script.F(5);
  script.Do("see \"Job\" \"design\"");
  script.Do("see \"Line\" \"Axis\"");
  script.F(1);
  script.Answer(8092, GUI::MessageDialogC::MBR_No);  // heights of the points
  script.Answer(8091, GUI::MessageDialogC::MBR_No);  // replace the line?
  EXPECT_EQ(script.Infos().back(), StringC(L"Nothing was stored."));
  const auto stored = [&] { return PtrCast<GMP::PolycurveC>(GtkModelC::GetFeatureRef(L"Axis", job)->GetGeometry()); };
  EXPECT_NEAR(stored()->GetLength(), 50, 1e-9);
  script.F(1);
  script.Answer(8092, GUI::MessageDialogC::MBR_No);
  script.Answer(8091, GUI::MessageDialogC::MBR_Yes);
  script.Answer(8095, GUI::MessageDialogC::MBR_No);  // no other one
  EXPECT_NEAR(stored()->GetLength(), 80, 1e-9);
  EXPECT_EQ(stored()->GetFromPoint()->GetID(), 0);  // no point of this job
  EXPECT_TRUE(GMP::IsNAN(stored()->GetFromPoint()->GetZ()));
  script.F(1);
  script.Do("see 1 \"Axis\"");
  EXPECT_EQ(ODM::FeatureNoteS(model->GetImportChoice().reference).name, StringC(L"Axis"));
  script.Back();
  script.Finish();
}

TEST_F(PagesTest, ImportBeginsWithTheNewerRoad) {
  constexpr auto role = ABL::AppSystemInfoC::JM_RoadJob;
  ImportChoiceS& last = model->GetImportChoice();
  last.source = ImportChoiceS::DSC_Road;
  last.job = ABL::AblTestC::NewJob("road", role)->GetInfo().GetDatabaseName();
  last.device = ABL::AppSystemInfoC::GetDefaultDevice();
  ABL::AblTestC::NewJob("road 2", role);
  Open();
  script.Do("open 1");
  script.F(5);
  script.Do("see \"Job\" \"road 2\"");
  script.Do("open \"Design line\"");
  script.Do("expect title \"Design lines\"");
  script.Back();
  script.Back();
  ABL::JobComboBoxC::ReleaseRole(role);  // none is in use
  script.F(5);
  script.Do("see \"Job\" \"road\"");
  script.Back();
  script.Back();
  script.Back();
  script.Finish();
}

TEST_F(PagesTest, ImportProposesTheLastRoadFiles) {
  StringC folder;
  ASSERT_TRUE(CPI::Sensor()->GetPath(CPI::deviceLocalMemory, CPI::ftRlx, folder));
  for (const char* name : {"ALN1.RLX", "ALN2.RLX", "PRF2.RLX"}) std::ofstream(folder.ToPath() / name);
  ImportChoiceS& last = model->GetImportChoice();
  last.source = ImportChoiceS::DSC_RoadRlx;
  last.alignment = folder.ToPath() / "ALN2.RLX";
  last.profile = folder.ToPath() / "PRF2.RLX";
  Open();
  script.Do("open 1");
  script.F(5);
  script.Do("see \"Alignment\" \"ALN2.RLX\"");
  script.Do("see \"Profile\" \"PRF2.RLX\"");
  script.Do("choose \"Profile\" \"\"");  // the next road has none
  script.Do("see \"Profile\" \"\"");
  script.Back();
  std::filesystem::remove(last.alignment);
  script.F(5);
  script.Do("see \"Alignment\" \"\"");
  script.Back();
  script.Back();
  script.Back();
  script.Finish();
}
