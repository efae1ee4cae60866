#include "config/FKB_Config.h"

#include "FKB_Texts.h"
#include "config/FKB_Limits.h"

namespace FKB {
ConfigModelC::ConfigModelC() {
  SetApplicationId(FKB_APP_ID);
  SetName(Text(EPMM_FKB_APPLICATION_NAME_MENU));
  SetArchiveKey(1);
  SetArchiveVersion(2);
  Keep(m_bAutoSurvey);
  Keep(m_bUseTolerances);
  Keep(m_bPreProcessMeasurementSets);
  Keep(m_bAutoDisableOutliers);
  Keep(m_nMeasMethod, TBLEx::SO_Alternating, TBLEx::SO_OneFace);
  for (double* angle : {&m_dHzTolerance, &m_dVTolerance}) Keep(*angle, MIN_ANGLE, MAX_ANGLE);
  Keep(m_dDistanceTolerance, MIN_DISTANCE, MAX_DISTANCE);
  for (double* angle : {&m_dHzStdDeviation, &m_dVStdDeviation}) Keep(*angle, MIN_ANGLE_SIGMA, MAX_ANGLE);
  Keep(m_dDistanceStdDeviation, MIN_DISTANCE_SIGMA, MAX_DISTANCE);
  Keep(m_bEditSetupLimit);
  Keep(m_dSetupOrientationLimit, MIN_ANGLE, MAX_ANGLE);
  for (double* length : {&m_dSetupPositionLimit, &m_dSetupHeightLimit}) Keep(*length, MIN_DISTANCE, MAX_SETUP_LIMIT);
  Keep(m_bCalculateScale);
  Keep(m_bUseHelmertMethod);
  Keep(m_nHeightWeightingMethod, 0, 1);
  Keep(m_bAutoPosition);  // since version 2
}
bool ConfigModelC::CanRead(unsigned version) const { return version == 1 || version == 2; }

RunSettingsC::RunSettingsC() {
  SetApplicationId(FKB_APP_ID);
  SetArchiveKey(0);
  SetArchiveVersion(1);
  Keep(m_nNumberOfSets, 1, MAX_SETS);
  Keep(m_nStatsView, 1, 3);
  Keep(m_bChooseFromDifferentJob);
  Keep(m_strLastFixPointsJob);
  Keep(m_eLastFixPointsJobDevice, int(ABL::AppSystemInfoC::eLocalMemory), int(ABL::AppSystemInfoC::eUsb));
}
}
