#include "config/FKB_ConfigController.h"

#include "FKB_Texts.h"
#include "app/SettingsPage.h"
#include "config/FKB_Limits.h"
#include "gui/TabbedDialog.h"
#include "measure/Sensor.h"

namespace FKB {
namespace {
using PageC = ABL::SettingsPageC;
constexpr int ANGLE = GUI::ComboLineCtrlC::IC_Angle;

std::unique_ptr<PageC> MakeGeneralPage(ConfigModelC& config) {
  auto page = std::make_unique<PageC>();
  auto* method = page->AddChoice(Text(P_FKB_MEAS_METHOD),
                                 {{TBLEx::SO_ThereAndBack, Text(V_FKB_METHOD_THERE_AND_BACK)},
                                  {TBLEx::SO_Forward, Text(V_FKB_METHOD_FORWARD)},
                                  {TBLEx::SO_TargetByTarget, Text(V_FKB_METHOD_TARGET_BY_TARGET)},
                                  {TBLEx::SO_Alternating, Text(V_FKB_METHOD_ALTERNATING)},
                                  {TBLEx::SO_OneFace, Text(V_FKB_METHOD_ONE_FACE)}},
                                 config.m_nMeasMethod);
  page->EnableWhile(method, [&config] { return config.m_bMeasMethodEditable; });
  if (TPI::HasMotors()) {
    page->AddCheck(Text(P_FKB_AUTO_SURVEY), config.m_bAutoSurvey);
    page->AddCheck(Text(P_FKB_AUTO_POSITION), config.m_bAutoPosition);
  }
  return page;
}

void ShowWhileTicked(PageC& page, GUI::CheckBoxCtrlC* check, std::initializer_list<GUI::BaseCtrlC*> lines) {
  for (GUI::BaseCtrlC* line : lines) page.ShowWhile(line, [=] { return check->IsChecked(); });
  QTN_ASSERT(page.Group(check, *(lines.end() - 1)));
}

std::unique_ptr<PageC> MakeChecksPage(ConfigModelC& config) {
  auto page = std::make_unique<PageC>();
  auto* compare = page->AddCheck(Text(P_FKB_USE_TOLERANCES), config.m_bUseTolerances);
  auto* hz = page->AddNumber(ANGLE, Text(P_FKB_HZ_TOLERANCE), MIN_ANGLE, MAX_ANGLE, config.m_dHzTolerance);
  auto* v = page->AddNumber(ANGLE, Text(P_FKB_V_TOLERANCE), MIN_ANGLE, MAX_ANGLE, config.m_dVTolerance);
  auto* distance =
      page->AddLength(Text(P_FKB_DISTANCE_TOLERANCE), MIN_DISTANCE, MAX_DISTANCE, config.m_dDistanceTolerance);
  ShowWhileTicked(*page, compare, {hz, v, distance});

  auto* test = page->AddCheck(Text(P_FKB_TEST_SETS), config.m_bPreProcessMeasurementSets);
  auto* hzSigma =
      page->AddNumber(ANGLE, Text(P_FKB_HZ_STD_DEVIATION), MIN_ANGLE_SIGMA, MAX_ANGLE, config.m_dHzStdDeviation);
  auto* vSigma =
      page->AddNumber(ANGLE, Text(P_FKB_V_STD_DEVIATION), MIN_ANGLE_SIGMA, MAX_ANGLE, config.m_dVStdDeviation);
  auto* distanceSigma = page->AddLength(Text(P_FKB_DISTANCE_STD_DEVIATION), MIN_DISTANCE_SIGMA, MAX_DISTANCE,
                                        config.m_dDistanceStdDeviation);
  auto* disable = page->AddCheck(Text(P_FKB_DISABLE_OUTLIERS), config.m_bAutoDisableOutliers);
  ShowWhileTicked(*page, test, {hzSigma, vSigma, distanceSigma, disable});
  return page;
}

std::unique_ptr<PageC> MakeResectionPage(ConfigModelC& config) {
  auto page = std::make_unique<PageC>();
  page->AddCheck(Text(P_FKB_CALCULATE_SCALE), config.m_bCalculateScale);
  auto* helmert = page->AddCheck(Text(P_FKB_USE_HELMERT), config.m_bUseHelmertMethod);
  auto* weighting = page->AddChoice(HostText(HOST_HeightWeighting),
                                    {{0, HostText(HOST_InverseDistance)}, {1, HostText(HOST_InverseDistanceSquared)}},
                                    config.m_nHeightWeightingMethod);
  ShowWhileTicked(*page, helmert, {weighting});
  auto* limits = page->AddCheck(Text(P_FKB_EDIT_LIMITS), config.m_bEditSetupLimit);
  auto* orientation =
      page->AddNumber(ANGLE, Text(P_FKB_ORIENTATION_LIMIT), MIN_ANGLE, MAX_ANGLE, config.m_dSetupOrientationLimit);
  auto* position =
      page->AddLength(Text(P_FKB_POSITION_LIMIT), MIN_DISTANCE, MAX_SETUP_LIMIT, config.m_dSetupPositionLimit);
  auto* height = page->AddLength(Text(P_FKB_HEIGHT_LIMIT), MIN_DISTANCE, MAX_SETUP_LIMIT, config.m_dSetupHeightLimit);
  ShowWhileTicked(*page, limits, {orientation, position, height});
  return page;
}
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(FKB_APP_ID), m_config(*config) {
  if (!Open(config, HostText(HOST_Settings))) return;
  GetTabbedDialog()->AddPage(MakeGeneralPage(*config), Text(TT_FKB_GENERAL));
  GetTabbedDialog()->AddPage(MakeChecksPage(*config), Text(TT_FKB_CHECKS));
  GetTabbedDialog()->AddPage(MakeResectionPage(*config), Text(TT_FKB_RESECTION));
}

void ConfigControllerC::OnF1Pressed() {
  const auto getChecks = [this] {
    return std::tuple(m_config.m_bPreProcessMeasurementSets, m_config.m_bAutoDisableOutliers,
                      m_config.m_dHzStdDeviation, m_config.m_dVStdDeviation, m_config.m_dDistanceStdDeviation);
  };
  const auto checks = getChecks();
  const bool helmert = m_config.m_bUseHelmertMethod;
  AppConfigControllerC::OnF1Pressed();
  if (m_config.m_bUseHelmertMethod != helmert) m_config.Notify(ConfigModelC::EVT_Helmert);
  if (getChecks() != checks) m_config.Notify(ConfigModelC::EVT_Checks);
}
}
