#include "config/MKS_Config.h"

#include "MKS_Texts.h"
#include "gui/TabbedDialog.h"

namespace MKS {
MksConfigModelC::MksConfigModelC() {
  SetApplicationId(MKS_APP_ID);
  SetArchiveKey(2);
  SetArchiveVersion(3);
  for (bool* tick : {&StakeoutAllPoints, &UsePauseTime, &AutoStore, &UseLatestHeight}) Keep(*tick);
  Keep(PauseTime, 1, 3600);
  Keep(MaxIterations, 2, 9);
  Keep(PositionLimit, 0.001, 10);  // 0 would never be reached
}

std::unique_ptr<ABL::SettingsPageC> CreateGeneralPage(MksConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* all = page->AddCheck(Text(P_MKS_STAKEOUT_ALL_POINTS), config.StakeoutAllPoints);
  auto* pause = page->AddCheck(Text(P_MKS_USE_PAUSE_TIME), config.UsePauseTime);
  page->EnableWhile(pause, [all] { return all->IsChecked(); });
  auto* seconds = page->AddNumber(
      GUI::ComboLineCtrlC::IC_Value, Text(P_MKS_PAUSE_TIME), 1, 3600, [&config] { return config.PauseTime; },
      [&config](double typed) { config.PauseTime = int(typed); });
  page->EnableWhile(seconds, [all, pause] { return all->IsChecked() && pause->IsChecked(); });
  page->AddCheck(Text(P_MKS_AUTO_STORE), config.AutoStore);
  page->AddCheck(Text(P_MKS_USE_LATEST_HEIGHT), config.UseLatestHeight);
  return page;
}

std::unique_ptr<ABL::SettingsPageC> CreatePositioningPage(MksConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddLength(Text(P_MKS_POSITION_LIMIT), 0.001, 10, config.PositionLimit);
  auto tries = std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Int);
  tries->GetIntInputCtrl()->SetRange(2, 9);
  page->AddOwnLine(
      Text(P_MKS_MAX_ITERATIONS), std::move(tries),
      [&config](GUI::ComboLineCtrlC& line) { line.GetIntInputCtrl()->SetValue(config.MaxIterations); },
      [&config](GUI::ComboLineCtrlC& line) { config.MaxIterations = int(line.GetIntInputCtrl()->GetValue()); });
  page->AddRemark(Text(L_MKS_POSITIONING_SETTIN_INFO));
  return page;
}

ConfigControllerC::ConfigControllerC(MksConfigModelC* config) : AppConfigControllerC(MKS_APP_ID) {
  if (!Open(config, Text(T_MKS_SETTINGS))) return;
  GetTabbedDialog()->AddPage(CreateGeneralPage(*config), Text(TT_MKS_GENERAL_PAGE));
  GetTabbedDialog()->AddPage(CreatePositioningPage(*config), Text(TT_MKS_POSITIONING_PAGE));
}
}
