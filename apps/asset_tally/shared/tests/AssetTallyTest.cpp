#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "gui/AppMgnt.h"
#include "gui/Script.h"
#include "measure/Sim.h"

TEST(AssetTallyTest, WithoutASensorModuleItSaysSoAndCloses) {
  constexpr int appId = 16020;
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::NewJob("trees");
  for (const auto& [system, message] : {std::pair("system tps", 8410), {"system gnss", 8428}}) {
    sim(system);
    script.Start(appId);
    script.Answer(message, GUI::MessageDialogC::MBR_Ok);
    EXPECT_FALSE(GUI::AppMgntC::Instance()->IsRunning(appId));
  }
  script.Finish();
}
