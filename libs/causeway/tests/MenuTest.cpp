#include "ScreenTest.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/method/CW_ExtrasMenu.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "job/Codes.h"
#include "screens/SurveyPages.h"

namespace CW {
namespace {
class MenuTest : public ScreenTestC {
 protected:
  enum { MENU_Data = 5, MENU_Settings };
};

TEST_F(MenuTest, SettingsStayAfterTheProgramEnds) {
  Fill(ROAD);
  site.s.Start(10040);
  site.s.Menu(MENU_Settings);
  Do({"tab 4", "type \"Working corridor\" \"5\"", "tick \"Use scale factor\"", "type \"Scale factor\" \"0.9996\"",
      "f1"});
  Do({"menu 6", "tab 4", "type \"Working corridor\" \"9\"", "back", "back"});  // given up
  site.s.Start(10040);
  site.s.Menu(MENU_Settings);
  Do({"tab 4", "see \"Working corridor\" \"5.000 m\"", "see \"Scale factor\" \"0.999600000\"", "back"});

  // 200 m of the grid are 199.92 m on the ground, to the last one
  site.s.Menu(MENU_Data);
  Do({"type \"Chainage\" \"299.92\"", "f4", "see \"Northing\" \"2200.000 m\"", "see \"Chainage\" \"0+299.920 m\"", "f2",
      "see \"Chainage\" \"0+289.920 m\"", "f3", "see \"Chainage\" \"0+299.920 m\"", "back"});

  // Another scale: the same place, the same step
  Do({"type \"Chainage\" \"299.92\"", "shf1", "tab 4", "tick \"Use scale factor\"", "f1",
      "see \"Chainage\" \"0+300.000 m\"", "see \"Step\" \"10.000 m\"", "back", "back"});
}

TEST_F(MenuTest, ValuesOfTheInfoPage) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"f2", "shf1", "tab 5", "type \"Line 2\" \"Height diff. to layer\"", "f1", "tab 2",
      "see \"Height diff. to layer\" \"0.150 m\"", "see \"Chainage\" \"0+150.000 m\""});
  Do({"shf1", "tab 5", "f4", "f1"});
  EXPECT_ANY_THROW(site.s.Do("see \"Chainage\" \"0+150.000 m\""));  // all lines are empty
  Do({"shf1", "tab 5", "tick 33", "choose 100 \"Page 1\"", "f3", "type 100 \"Mine\"", "f1",
      "see \"Survey page\" \"Mine\"", "tick 33", "f1"});
  Do({"shf1", "tab 5", "shf5", "f1", "see \"Go right\" \"0.000 m\"", "see \"Chainage\" \"0+150.000 m\"", "back",
      "back"});
}

// Its profile has limits of its own
TEST_F(MenuTest, SettingsOfATunnel) {
  Do({"design tunnel.design"});
  site.s.Start(10040);
  Do({"menu 4", "f1", "shf1", "type \"Limit outside the profile\" \"0.05\"", "f1", "back", "back"});
  site.s.Start(10040);
  Do({"menu 4", "f1", "shf1", "see \"Limit outside the profile\" \"0.050 m\"", "back", "back", "back"});
}

// The target comes to where the point lies; before there is a point, nothing can be done
TEST_F(MenuTest, ExtrasThatCanRun) {
  Fill(ROAD);
  Open(MENU_Stake);
  site.s.ShF(6);
  site.s.Answer(1954, 2);
  Do({"f2", "shf6", "menu 5008", "see \"Defined chainage\" \"0+150.000 m\"", "back", "back"});
}

// On the coding page, once its row has codes
TEST_F(MenuTest, ExtrasOfTheCodingPage) {
  Fill(ROAD);
  ABL::WriteToJob(site.job, [&] {
    auto code = site.job->Create<ODM::DbCodeDescriptorC>();
    code->SetName(L"Kerb"), code->SetCodeKind(4);
    return true;
  });
  ABL::CodingSettingsC::SetOn(true);
  Open(MENU_Check);
  Do({"tab 3", "choose 1 \"Kerb\"", "shf6", "menu 10100"});  // zigzag
  Do({"shf6", "menu 10102", "shf6", "menu 10103"});          // by hand again; the row becomes a template
  Do({"back", "back", "back"});
}

TEST_F(MenuTest, EachCommandHasItsCondition) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"type \"Defined chainage\" \"0+150\"", "f2"});
  SetoutModelC& model = *ConfigContainerC::Instance()->GetActiveSetoutModel();
  ObjectWizardModelC& task = *ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  const auto getCommands = [] {
    std::vector<int> ids;
    for (int id = CMD_First; id <= CMD_Last; ++id) {
      ExtraMenuExecTesterC tester;
      tester.SetCommandId(id);
      if (tester.CanExecute()) ids.push_back(id - CMD_First);
    }
    return ids;
  };
  EXPECT_EQ(getCommands(), (std::vector{2, 3, 7, 8, 9, 11, 12, 15, 16, 91}));
  model.SetBool(MVI_UsesManSlp, true), task.SetCalcProjToSecondLine(true);
  EXPECT_EQ(getCommands(), (std::vector{2, 3, 4, 7, 8, 9, 11, 12, 14, 15, 16, 91}));
  // The slope stays while its reference point is staked
  model.SetBool(MVI_StakesRefPeg, true), task.SetApplyAdvancedSlope(true), task.SetSlopeMethod(0);
  EXPECT_EQ(getCommands(), (std::vector{7, 8, 9, 11, 12, 14, 15, 16, 91}));
  Do({"back", "back"});
}
}
}
