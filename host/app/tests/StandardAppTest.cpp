#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/AppConfig.h"
#include "app/CoveredApps.h"
#include "app/Helpers.h"
#include "app/Jobs.h"
#include "app/Registry.h"
#include "app/SettingsPage.h"
#include "app/StandardApp.h"
#include "gui/AppMgnt.h"
#include "gui/Script.h"
#include "gui/TabbedDialog.h"
#include "job/CoordSystem.h"
#include "job/NewPoint.h"

using namespace ABL;

namespace {
constexpr int APP = 15903, UPPER = 15904, KEY = 2;
enum ModeT { MODE_Free = 1, MODE_Fixed };

struct ModelC : AppConfigModelC {
  ModelC() {
    SetApplicationId(APP);
    SetArchiveKey(KEY);
    SetArchiveVersion(1);
    Keep(mode, MODE_Free, MODE_Fixed);
    Keep(limit, 0.01, 10);
    Keep(notes);
    Keep([this](CPI::ArchiveC* archive) { list = archive && archive->Read(list) ? list : 7; },
         [this](CPI::ArchiveC& archive) { archive.Write(list); });
    Keep(name);
  }
  ModeT mode = MODE_Free;
  double limit = 0.5;
  bool notes = false;
  int list = 7;
  StringC name = L"none";
};

struct SettingsC : AppConfigControllerC {
  explicit SettingsC(ModelC* model) : AppConfigControllerC(APP) {
    if (!Open(model, L"Settings")) return;
    auto page = std::make_unique<SettingsPageC>();
    auto* mode = page->AddChoice(L"Mode", {{MODE_Free, L"free"}, {MODE_Fixed, L"fixed"}}, model->mode);
    auto* limit = page->AddLength(L"Limit", 0.01, 10, model->limit);
    page->AddCheck(L"Notes", model->notes);
    page->AddText(L"Name", 8, model->name);
    page->ShowWhile(limit, [=] { return mode->GetComboBoxInputCtrl()->GetSelectedId() == MODE_Fixed; });
    GetTabbedDialog()->AddPage(std::move(page), L"General");
  }
};

struct AppC : StandardAppC {
  explicit AppC(ModelC* model) : StandardAppC(APP), m_model(model) { model->Load(); }
  ScreenT CreateMain() override {
    auto main = std::make_unique<GUI::ControllerC>();
    main->AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
    return main;
  }
  ScreenT CreateSettings() override { return std::make_unique<SettingsC>(m_model.Get()); }
  Ptr<ModelC> m_model;
};

struct FollowerC : StandardAppC {
  struct ScreenC : GUI::ControllerC {
    ScreenC() { AddDialog(1, std::make_unique<GUI::StandardDialogC>()); }
    void OnReturned() override { log += "returned "; }
    void OnControllerClosed(int) override { log += "closed "; }
  };
  explicit FollowerC(int appId = APP) : StandardAppC(appId) { log += "begins "; }
  ScreenT CreateMain() override { return std::make_unique<ScreenC>(); }
  void OnJobEdited() override { log += "edited "; }
  bool LosesSights() const override { return holds; }
  bool GoesOnInOtherJob() const override { return goesOn; }
  bool UsesDataJob() const override { return usesDataJob; }
  static inline std::string log;
  static inline bool holds, goesOn, usesDataJob;
};
struct UpperC : FollowerC {
  UpperC() : FollowerC(UPPER) {}
};
struct MeasuringC : GUI::ActivateListenerI {
  void OnActivated() override {}
  void OnDeactivated() override { FollowerC::log += "interrupted "; }
};
}

TEST(StandardApp, FollowsItsJob) {
  using InfoT = AppSystemInfoC;
  const ApplicationCommandFactoryC<FollowerC, APP> factory;
  const ApplicationCommandFactoryC<UpperC, UPPER> upper;
  GUI::ScriptC script;
  const auto getJob = [] { return InfoT::Instance()->GetJobDatabase(InfoT::JM_MeasJob); };
  const auto rename = [&] {
    WriteToJob(getJob(), [&] {
      auto point = ODM::GetOrCreatePoint(*getJob(), L"A");
      return point->SetPointId(L"B"), point->SetPointId(L"A"), true;
    });
  };
  const struct {
    const char* log;
    std::function<void()> inFront;
  } cases[] = {
      {"returned ", [] {}},
      {"returned ",
       [&] { WriteToJob(getJob(), [&] { return getJob()->StoreMeasuredPoint({.pointId = L"P"}).point.IsInDB(); }); }},
      {"edited returned ", rename},
      {"edited returned ", [] { AblTestC::NewJob("design", InfoT::JM_DataJob); }},
      {"edited returned ",
       [&] {
         const ODM::DbDatabaseInfoC former = getJob()->GetInfo();
         const auto point = ODM::GetOrCreatePoint(*getJob(), L"A");  // as the app beneath has it
         AblTestC::NewJob("there and back");
         JobComboBoxC::ActivateJob(&former, InfoT::GetDefaultDevice());
         EXPECT_EQ(point->GetDatabase(), getJob());
       }},
      {"closed begins ", [] { AblTestC::NewJob("next"); }},
      {"closed begins ",
       [] {
         ODM::DbDatabaseC& store = *InfoT::Instance()->GetCoordSystemStore();
         ODM::DbTransformationSetRefC grid;
         WriteToJob(&store,
                    [&] { return grid = store.Create<ODM::DbTransformationSetC>(), grid->SetName(L"grid"), true; });
         EXPECT_TRUE(InfoT::Instance()->SetCoordSystem(grid));
       }},
      {"returned ",
       [] {
         FollowerC::holds = true;
         EXPECT_FALSE(AblTestC::NewJob("refused"));
       }},
      {"closed begins ",
       [] {
         FollowerC::holds = false;
         FollowerC::usesDataJob = AblTestC::NewJob("other design", InfoT::JM_DataJob);
       }},
      {"edited returned ", [] { FollowerC::holds = AblTestC::NewJob("design for later", InfoT::JM_DataJob); }},
      {"edited returned ", [] {
         FollowerC::holds = false;
         FollowerC::goesOn = AblTestC::NewJob("last");
       }}};
  FollowerC::holds = FollowerC::goesOn = FollowerC::usesDataJob = false;
  AblTestC::NewJob("first");
  script.Start(APP);
  const auto runInFront = [&](const std::function<void()>& what) {
    FollowerC::log.clear();
    script.Start(std::make_unique<GUI::SingleControllerAppC>());
    script.Invoke(what);
    script.Invoke([] { GUI::AppMgntC::Instance()->GetActiveApp()->Close(GUI::EC_KEY_ESC); });
    return FollowerC::log;
  };
  for (const auto& [log, inFront] : cases) {
    const auto number = std::to_string(&inFront - &cases[0].inFront);
    AblTestC::NewJob(number.c_str());  // what the app itself does is no news for it
    rename();
    EXPECT_EQ(runInFront(inFront), log) << number;
  }
  FollowerC::log.clear();
  script.Invoke([&] { EditBeneath(APP, rename); });
  EXPECT_EQ(FollowerC::log, "") << "its own edit";
  auto measuring = std::make_unique<MeasuringC>();
  script.Invoke([&] {
    GUI::AppMgntC::Instance()->GetActiveController()->AddActivateListener(*measuring);
    for (int i = 0; i < 3; ++i) EditBeneath(UPPER, rename);
  });
  EXPECT_EQ(FollowerC::log, "edited returned ");
  measuring.reset();
  FollowerC::goesOn = false;
  script.Start(UPPER);
  EXPECT_EQ(runInFront([] { AblTestC::NewJob("for both", InfoT::JM_DataJob); }), "closed begins ");
  EXPECT_EQ(GUI::AppMgntC::Instance()->GetActiveApp()->GetApplId(), UPPER) << "the one beneath waits";
  FollowerC::log.clear();
  script.Invoke([] { GUI::AppMgntC::Instance()->GetActiveApp()->Close(GUI::EC_KEY_ESC); });
  EXPECT_EQ(FollowerC::log, "closed closed begins ");
  FollowerC::holds = true;
  script.Quit();
  script.Answer(GUI::MessageDialogC::MBR_No);
  FollowerC::holds = false;
  EXPECT_EQ(GUI::AppMgntC::Instance()->GetCount(), 1);

  FollowerC::log.clear();
  script.Start(UPPER);
  script.Start(std::make_unique<GUI::SingleControllerAppC>());
  script.Invoke([] {
    AblTestC::NewJob("behind an alarm", InfoT::JM_DataJob);
    GUI::AppMgntC::Instance()->GetActiveApp()->Close(GUI::EC_KEY_ESC);
    BSS::EventQueueC::Ui().Post([] { GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, L"Alarm"); });
  });
  EXPECT_EQ(FollowerC::log, "begins closed ");
  script.Answer(GUI::MessageDialogC::MBR_Ok);
  EXPECT_EQ(FollowerC::log, "begins closed begins ");
  EXPECT_EQ(GUI::AppMgntC::Instance()->GetActiveApp()->GetApplId(), UPPER);
}

TEST(StandardApp, TheUserChangesTheStoredSettings) {
  GUI::ScriptC script;
  {
    CPI::ConfigSetArchiveC stored(APP, KEY);
    stored.SetVersionNumber(1);
    stored.Write(int(MODE_Fixed)), stored.Write(500.0), stored.Write(true), stored.Write(3);  // written without a name
    ASSERT_TRUE(stored.Store());
  }
  const Ptr<ModelC> model = new ModelC;
  script.Start(std::make_unique<AppC>(model.Get()), APP);
  EXPECT_EQ(model->mode, MODE_Fixed);
  EXPECT_EQ(model->limit, 0.5) << "500 is out of range";
  EXPECT_TRUE(model->notes);
  EXPECT_EQ(model->list, 3);
  EXPECT_EQ(model->name, StringC(L"none"));

  script.ShF(1);
  script.Do("type 2 \"0.25\"");
  script.Do("type 4 \"north\"");
  EXPECT_EQ(model->limit, 0.5) << "not confirmed yet";
  script.F(1);
  script.ShF(1);
  script.Do("type 2 \"0.75\"");
  script.Do("choose 1 \"free\"");  // the limit goes, and what was typed with it
  script.F(1);
  script.ShF(1);
  script.Do("choose 1 \"fixed\"");
  script.Back();
  script.Back();  // the app ends with its screen
  script.Finish();

  CPI::ConfigSetArchiveC stored(APP, KEY);
  int mode = 0, list = 0;
  double limit = 0;
  bool notes = false;
  StringC name;
  ASSERT_TRUE(stored.Open() && stored.Read(mode) && stored.Read(limit) && stored.Read(notes) && stored.Read(list) &&
              stored.Read(name) && stored.IsAtEnd());
  EXPECT_EQ(std::tuple(mode, limit, notes, list), std::tuple(int(MODE_Free), 0.25, true, 3));
  EXPECT_EQ(name, StringC(L"north"));
}
