#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "gui/AppMgnt.h"
#include "gui/Script.h"

using namespace ABL;

namespace {
constexpr int c_App = 15900, c_OtherApp = 15901;

class PageC : public GUI::ControllerC {
 public:
  void OnInitController() override { AddDialog(1, std::make_unique<GUI::BaseDialogC>()); }
};
class AppC : public GUI::ApplicationC {
 public:
  void OnInitApplication() override { AddController(1, std::make_unique<PageC>()); }
};
class LockedAppC : public AppC {
 public:
  LockedAppC() { AddActivateListener(std::make_unique<LockActiveMeasSysC>()); }
};
class ModelPageC : public GUI::ControllerC {
 public:
  explicit ModelPageC(GUI::ModelC* model) { SetModel(model); }
};
class BusinessC : public BusinessI {};
}

TEST(Registry, NumbersBelongToTheFirstFactoryAndOnlyWhileItLives) {
  GUI::ScriptC script;
  auto* commands = CommandFactoryContainerC::Instance();
  {
    FunctionCommandFactoryC first(c_App, [] { return true; });
    {
      FunctionCommandFactoryC second(c_App, [] { return false; });
      EXPECT_EQ(commands->GetFactory(c_App), &first);
    }
    EXPECT_EQ(commands->GetFactory(c_App), &first) << "the refused factory took the number away";
    EXPECT_TRUE(commands->ExecuteCommand(c_App));
  }
  EXPECT_FALSE(commands->ExecuteCommand(c_App));
  EXPECT_EQ(AblTestC::GetCommandLog(), (std::vector<int>{c_App, -c_App}));
}

TEST(Registry, AnAppStartsOnceAndIsFoundByItsNumber) {
  const ApplicationCommandFactoryC<AppC, c_App> factory;
  GUI::ScriptC script;
  script.Start(c_App);
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsRunning(c_App));
  script.Invoke([] { CommandFactoryContainerC::Instance()->ExecuteCommand(c_App); });
  script.Answer(462, 2);
  EXPECT_EQ(GUI::AppMgntC::Instance()->GetCount(), 1);
  EXPECT_EQ(AblTestC::GetCommandLog().back(), -c_App);
  script.Quit();
  script.Finish();
}

TEST(Registry, ControllersAndBusinessObjectsAreMadeByNumber) {
  const ControllerFactoryC<ModelPageC, c_App> withModel;
  const ControllerFactoryC<PageC, c_OtherApp> without;
  const BusinessFactoryC<BusinessC, c_App> business;
  GUI::ScriptC script;
  Ptr<GUI::ModelC> model = new GUI::ModelC;
  auto* controllers = ControllerFactoryContainerC::Instance();
  const auto page = controllers->Create(c_App, model.p);
  ASSERT_TRUE(page);
  EXPECT_EQ(page->GetModel(), model.p);
  EXPECT_TRUE(controllers->Create(c_OtherApp, model.p));
  EXPECT_FALSE(controllers->Create(1));
  std::shared_ptr<BusinessI> object;
  EXPECT_TRUE(BusinessContainerC::Instance()->GetBusiness(c_App, object));
  EXPECT_FALSE(BusinessContainerC::Instance()->GetBusiness(c_OtherApp, object));
  EXPECT_FALSE(object);
}

TEST(Registry, NamedValuesKeepTheirKind) {
  DataExchangeC exchange;
  exchange.Set("MainTitle", L"Pole");
  exchange.Set("ManStore", true);
  double number = 5;
  bool flag = false;
  StringC text;
  EXPECT_TRUE(exchange.Get("MainTitle", text));
  EXPECT_EQ(text, StringC(L"Pole"));
  EXPECT_TRUE(exchange.Get("ManStore", flag) && flag);
  EXPECT_FALSE(exchange.Get("ManStore", number));
  EXPECT_EQ(number, 5);
}

TEST(SystemState, ALockHoldsOnlyWhileItsAppIsInFront) {
  const ApplicationCommandFactoryC<LockedAppC, c_App> locked;
  const ApplicationCommandFactoryC<AppC, c_OtherApp> other;
  GUI::ScriptC script;
  auto* state = SystemStateC::Instance();
  ASSERT_TRUE(state->SetMeasSys(SystemStateC::MS_Tps));
  script.Start(c_App);
  EXPECT_FALSE(state->SetMeasSys(SystemStateC::MS_Gps));
  script.Start(c_OtherApp);
  EXPECT_TRUE(state->SetMeasSys(SystemStateC::MS_Gps));
  script.Quit();
  EXPECT_FALSE(state->SetMeasSys(SystemStateC::MS_Tps));
  script.Quit();
  EXPECT_TRUE(state->SetMeasSys(SystemStateC::MS_Tps));
  script.Finish();
}
