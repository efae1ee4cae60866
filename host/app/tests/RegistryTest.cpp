#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "gui/AppMgnt.h"
#include "gui/Script.h"

using namespace ABL;

namespace {
constexpr int APP = 15900, OTHER_APP = 15901;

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
    FunctionCommandFactoryC first(APP, [] { return true; });
    {
      FunctionCommandFactoryC second(APP, [] { return false; });
      EXPECT_EQ(commands->GetFactory(APP), &first);
    }
    EXPECT_EQ(commands->GetFactory(APP), &first) << "the refused factory took the number away";
    EXPECT_TRUE(commands->ExecuteCommand(APP));
  }
  EXPECT_FALSE(commands->ExecuteCommand(APP));
  EXPECT_EQ(AblTestC::GetCommandLog(), (std::vector<int>{APP, -APP}));
}

TEST(Registry, AnAppStartsOnceAndIsFoundByItsNumber) {
  const ApplicationCommandFactoryC<AppC, APP> factory;
  GUI::ScriptC script;
  script.Start(APP);
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsRunning(APP));
  script.Invoke([] { CommandFactoryContainerC::Instance()->ExecuteCommand(APP); });
  script.Answer(462, 2);
  EXPECT_EQ(GUI::AppMgntC::Instance()->GetCount(), 1);
  EXPECT_EQ(AblTestC::GetCommandLog().back(), -APP);
  script.Quit();
  script.Finish();
}

TEST(Registry, ControllersAndBusinessObjectsAreMadeByNumber) {
  const ControllerFactoryC<ModelPageC, APP> withModel;
  const ControllerFactoryC<PageC, OTHER_APP> without;
  const BusinessFactoryC<BusinessC, APP> business;
  GUI::ScriptC script;
  Ptr<GUI::ModelC> model = new GUI::ModelC;
  auto* controllers = ControllerFactoryContainerC::Instance();
  const auto page = controllers->Create(APP, model.p);
  ASSERT_TRUE(page);
  EXPECT_EQ(page->GetModel(), model.p);
  EXPECT_TRUE(controllers->Create(OTHER_APP, model.p));
  EXPECT_FALSE(controllers->Create(1));
  std::shared_ptr<BusinessI> object;
  EXPECT_TRUE(BusinessContainerC::Instance()->GetBusiness(APP, object));
  EXPECT_FALSE(BusinessContainerC::Instance()->GetBusiness(OTHER_APP, object));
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
  const ApplicationCommandFactoryC<LockedAppC, APP> locked;
  const ApplicationCommandFactoryC<AppC, OTHER_APP> other;
  GUI::ScriptC script;
  auto* state = SystemStateC::Instance();
  ASSERT_TRUE(state->SetMeasSys(SystemStateC::MS_Tps));
  script.Start(APP);
  EXPECT_FALSE(state->SetMeasSys(SystemStateC::MS_Gps));
  script.Start(OTHER_APP);
  EXPECT_TRUE(state->SetMeasSys(SystemStateC::MS_Gps));
  script.Quit();
  EXPECT_FALSE(state->SetMeasSys(SystemStateC::MS_Tps));
  script.Quit();
  EXPECT_TRUE(state->SetMeasSys(SystemStateC::MS_Tps));
  script.Finish();
}
