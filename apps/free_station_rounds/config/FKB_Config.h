#pragma once
#include "app/AppConfig.h"
#include "app/AppSystemInfo.h"
#include "brannlib/survey/instrument/TBLEx_SetWalk.h"

namespace FKB {
constexpr int FEWEST_TARGETS = 2, MAX_TARGETS = 10, MAX_SETS = 20;

// The settings of the app. Radians and metres.
class ConfigModelC : public ABL::AppConfigModelC {
 public:
  enum EventT { EVT_Checks = 5200, EVT_Helmert = 5201 };  // of GetSubject(): settings that change results have changed

  ConfigModelC();

  TBLEx::SetOrderT m_nMeasMethod = TBLEx::SO_ThereAndBack;
  bool m_bMeasMethodEditable = true;  // not while a set is measured; not stored
  bool m_bAutoSurvey = true;          // a motorised instrument measures the sets after the first one by itself
  bool m_bAutoPosition = true;        // and turns to the next known point

  bool m_bUseTolerances = true;  // between the faces, and against the set before
  double m_dHzTolerance = 2.4240684e-05, m_dVTolerance = 2.4240684e-05, m_dDistanceTolerance = 0.01;

  bool m_bPreProcessMeasurementSets = true;  // tests the sets of a target
  bool m_bAutoDisableOutliers = false;
  double m_dHzStdDeviation = 1.45444e-05, m_dVStdDeviation = 1.45444e-05, m_dDistanceStdDeviation = 0.005;  // a priori

  bool m_bEditSetupLimit = false;
  double m_dSetupOrientationLimit = 2.4240684e-05, m_dSetupPositionLimit = 0.01, m_dSetupHeightLimit = 0.01;
  bool m_bCalculateScale = false, m_bUseHelmertMethod = false;
  int m_nHeightWeightingMethod = 0;  // 0 by the distance, 1 by its square

 protected:
  bool CanRead(unsigned version) const override;
};

// What the pages of the app remember from run to run.
class RunSettingsC : public ABL::AppConfigModelC {
 public:
  RunSettingsC();
  int m_nNumberOfSets = 1;
  int m_nStatsView = 1;  // of the statistics of a target: 1 means, 2 standard deviations, 3 differences of the faces
  bool m_bChooseFromDifferentJob = false;
  StringC m_strLastFixPointsJob;  // its unique name
  int m_eLastFixPointsJobDevice = ABL::AppSystemInfoC::GetDefaultDevice();
};
}
