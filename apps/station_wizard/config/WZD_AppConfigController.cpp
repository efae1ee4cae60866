#include "config/WZD_AppConfigController.h"

#include "WZD_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace WZD {
namespace {
using PageC = ABL::SettingsPageC;

std::unique_ptr<PageC> MakeGeneralPage(AppConfigModel& config) {
  auto page = std::make_unique<PageC>();
  page->AddCheck(Text(P_WZD_USE_TWO_FACES), config.UseTwoFaces);
  page->AddCheck(Text(P_WZD_FILTER_CONTROL_PTS), config.FilterControlPoints);
  if (CanSearchPrisms()) page->AddCheck(Text(P_WZD_ADD_TARGETS_TO_FILTER), config.AddTargetsToSFFilter);
  return page;
}

std::unique_ptr<PageC> MakeAdvancedPage(AppConfigModel& config) {
  constexpr double shortest = 0.0001, longest = 100, widest = ZETA::PI / 2;
  auto page = std::make_unique<PageC>();
  page->AddCheck(Text(P_WZD_CALCULATE_SCALE), config.CalculateScaleFromObs);

  auto* helmert = page->AddCheck(Text(P_WZD_USE_HELMERT), config.UseHelmert);
  auto* weight = page->AddChoice(HostText(HOST_HeightWeighting),
                                 {{AppConfigModel::HHW_InverseDistance, HostText(HOST_InverseDistance)},
                                  {AppConfigModel::HHW_InverseDistanceSquare, HostText(HOST_InverseDistanceSquared)}},
                                 config.HeightWeight);
  page->ShowWhile(weight, [=] { return helmert->IsChecked(); });
  QTN_ASSERT(page->Group(helmert, weight));

  auto* own = page->AddCheck(Text(P_WZD_USE_OWN_TOLERANCES), config.UseUserEnteredTolerances);
  auto* orientation = page->AddNumber(GUI::ComboLineCtrlC::IC_Angle, HostText(HOST_LimitOfOrientation), 0, widest,
                                      config.CQ_Orientation);
  auto* position = page->AddLength(HostText(HOST_LimitOfPosition), shortest, longest, config.CQ_Position);
  auto* height = page->AddLength(HostText(HOST_LimitOfHeight), shortest, longest, config.CQ_Height);
  for (GUI::BaseCtrlC* line : {orientation, position, height}) page->ShowWhile(line, [=] { return own->IsChecked(); });
  QTN_ASSERT(page->Group(own, height));
  return page;
}
}

AppConfigController::AppConfigController(AppConfigModel* config) : AppConfigControllerC(WZD_APP_ID) {
  if (!Open(config, HostText(HOST_Settings))) return;
  GetTabbedDialog()->AddPage(MakeGeneralPage(*config), HostText(HOST_General));
  GetTabbedDialog()->AddPage(MakeAdvancedPage(*config), HostText(HOST_Advanced));
  GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(config), HostText(HOST_Log));
}
}
