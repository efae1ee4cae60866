#include <gtest/gtest.h>

#include "app/AppConfig.h"
#include "gui/ComboLine.h"
#include "gui/Script.h"
#include "gui/TabbedDialog.h"

using namespace ABL;

namespace {
constexpr int APP = 15902, KEY = 4;

class ModelC : public AppConfigModelC {
 public:
  explicit ModelC(unsigned version = 2, int key = KEY) {
    SetArchiveKey(key);
    SetArchiveVersion(version);
  }
  double Tolerance = 0;
  StringC Name;
};
class ControllerC : public AppConfigControllerC {
 public:
  explicit ControllerC(ModelC* model) : AppConfigControllerC(APP) { SetModel(model); }

 protected:
  ModelC& Config() { return dynamic_cast<ModelC&>(*GetModel()); }
  void UpdateModel(unsigned key, CPI::ArchiveC* archive) override {
    if (key != KEY) return;
    if (!archive) {
      Config().Tolerance = 0.02;
      Config().Name = L"default";
    } else {
      archive->Read(Config().Tolerance) && archive->Read(Config().Name);
    }
  }
  void ReadModel(unsigned key, CPI::ArchiveC* archive) override {
    if (key == KEY) archive->Write(Config().Tolerance) && archive->Write(Config().Name);
  }
};
}

TEST(AppConfig, OneControllerStoresAndAnotherLoads) {
  GUI::ScriptC script;
  Ptr<ModelC> model = new ModelC;
  ControllerC(model.p).LoadConfigData();
  EXPECT_EQ(model->Tolerance, 0.02);
  EXPECT_TRUE(model->IsConfigLoaded());
  model->Tolerance = 0.05;
  model->Name = L"mine";
  model->SetDisplayMask(L"Page 2");
  EXPECT_TRUE(ControllerC(model.p).StoreConfigData());

  Ptr<ModelC> again = new ModelC;
  EXPECT_TRUE(ControllerC(again.p).LoadConfigData());
  EXPECT_EQ(again->Tolerance, 0.05);
  EXPECT_EQ(again->Name, StringC(L"mine"));
  EXPECT_EQ(again->GetDisplayMask(), StringC(L"Page 2"));

  Ptr<ModelC> newer = new ModelC(3);
  EXPECT_TRUE(ControllerC(newer.p).LoadConfigData());
  EXPECT_EQ(newer->Tolerance, 0.05);
  EXPECT_EQ(newer->GetStoredVersion(), 2u);
}

TEST(AppConfig, ARecordThatEndsEarlyLeavesTheDefaults) {
  GUI::ScriptC script;
  {
    CPI::ConfigSetArchiveC archive(APP, KEY);
    archive.SetVersionNumber(1);
    archive.Write(0.07);
    ASSERT_TRUE(archive.Store());
  }
  Ptr<ModelC> model = new ModelC;
  EXPECT_TRUE(ControllerC(model.p).LoadConfigData());
  EXPECT_EQ(model->Tolerance, 0.07);
  EXPECT_EQ(model->Name, StringC(L"default"));

  Ptr<ModelC> foreign = new ModelC(2, 7);
  EXPECT_TRUE(ControllerC(foreign.p).LoadConfigData());
  EXPECT_TRUE(foreign->Name.IsEmpty());
}

namespace {
class ScreenC : public ControllerC {
 public:
  explicit ScreenC(ModelC* model) : ControllerC(model) {
    LoadConfigData();
    for (int i = 0; i < 2; ++i) {
      auto* page = GetTabbedDialog()->AddPage(std::make_unique<GUI::StandardDialogC>(), StringC(L"Page"));
      page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Distance))->SetId(10 + i);
    }
    SetFunctionKey(GUI::FK1, StringC(L"Continue"), this);
  }
};
}

TEST(AppConfig, F1TakesTypedValuesAndAsksOnlyForWhatWasShown) {
  GUI::ScriptC script;
  Ptr<ModelC> model = new ModelC;
  model->AddItem(10, BSS::ValueTypesS::VT_Real);
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::make_unique<ScreenC>(model.p));
  script.Start(std::move(app));
  script.F(1);
  EXPECT_FALSE(GUI::Screen().messageText.IsEmpty()) << "an empty line on the page in front";
  script.Do("type 10 \"1.25\"");
  std::filesystem::create_directories(script.Host().Root() / "config/Default/15902-4.txt/in the way");
  script.F(1);              // the second page, never shown, holds an empty line too
  script.Answer(11132, 2);  // told that nothing was stored; the values hold all the same
  double value = 0;
  EXPECT_TRUE(model->GetItemVal(10, value));
  EXPECT_EQ(value, 1.25);
  script.Finish();
}
