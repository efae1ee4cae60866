#include "config/KRY_ConfigController.h"

#include "KRY_Texts.h"
#include "app/SettingsPage.h"
#include "gui/TabbedDialog.h"

namespace KRY {
namespace {
using PageC = ABL::SettingsPageC;
constexpr int ANGLE = GUI::ComboLineCtrlC::IC_Angle;

std::unique_ptr<PageC> MakeFacesPage(ConfigModelC& config) {
  auto page = std::make_unique<PageC>();
  auto* twoFaces = page->AddCheck(Text(P_KRY_TWO_FACES), config.twoFaces);
  auto* compare = page->AddCheck(Text(P_KRY_USE_TOLERANCE_ANGLE), config.useToleranceAngle);
  auto* hz = page->AddNumber(ANGLE, Text(P_KRY_HZ_TOLERANCE), 0, MAX_ANGLE, config.hzTolerance);
  auto* v = page->AddNumber(ANGLE, Text(P_KRY_VT_TOLERANCE), 0, MAX_ANGLE, config.vtTolerance);
  page->ShowWhile(compare, [=] { return twoFaces->IsChecked(); });
  for (GUI::BaseCtrlC* line : {hz, v})
    page->ShowWhile(line, [=] { return twoFaces->IsChecked() && compare->IsChecked(); });
  QTN_ASSERT(page->Group(twoFaces, v));
  return page;
}

std::unique_ptr<PageC> MakeTolerancesPage(ConfigModelC& config) {
  auto page = std::make_unique<PageC>();
  auto* check = page->AddCheck(Text(P_KRY_USE_TOLERANCES), config.useTolerances);
  auto* position = page->AddLength(Text(P_KRY_POSITION_ACCURACY), MIN_ACCURACY, MAX_ACCURACY, config.positionTolerance);
  auto* height = page->AddLength(Text(P_KRY_HEIGHT_ACCURACY), MIN_ACCURACY, MAX_ACCURACY, config.heightTolerance);
  for (GUI::BaseCtrlC* line : {position, height}) page->ShowWhile(line, [=] { return check->IsChecked(); });
  QTN_ASSERT(page->Group(check, height));
  auto* warn = page->AddCheck(Text(P_KRY_WARNING_GLANCING), config.warningGlancing);
  auto* glancing = page->AddNumber(ANGLE, Text(P_KRY_GLANCING), 0, MAX_ANGLE, config.glancingAngle);
  page->ShowWhile(glancing, [=] { return warn->IsChecked(); });
  QTN_ASSERT(page->Group(warn, glancing));
  return page;
}
}

ConfigControllerC::ConfigControllerC(Ptr<ConfigModelC> config)
    : AppConfigControllerC(KRY_APP_ID), m_config(std::move(config)) {
  if (!Open(m_config.Get(), HostText(HOST_Settings))) return;
  GetTabbedDialog()->AddPage(MakeFacesPage(*m_config), Text(TT_KRY_PARAMETERS));
  GetTabbedDialog()->AddPage(MakeTolerancesPage(*m_config), Text(TT_KRY_TOLERANCES));
  GetTabbedDialog()->AddPage(std::make_unique<ABL::AppConfigLogPageC>(m_config.Get()), HostText(HOST_Log));
}

void ConfigControllerC::OnF1Pressed() {
  const auto tolerances = [this] {
    return std::tuple(m_config->useTolerances, m_config->positionTolerance, m_config->heightTolerance);
  };
  const auto former = tolerances();
  AppConfigControllerC::OnF1Pressed();
  if (tolerances() != former) m_config->GetNotifier().Notify(EV_TolerancesChanged);
}
}
