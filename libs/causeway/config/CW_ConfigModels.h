#pragma once
#include "app/AppConfig.h"
#include "base/Archive.h"
#include "base/Clock.h"
#include "base/Std.h"
#include "causeway/config/CW_Config.h"
#include "measure/SurveyModel.h"

namespace CW {
// Settings as numbered items, which the pages and whoever needs one read by number.
class BaseConfigModelC : public ABL::AppConfigModelC {
 public:
  virtual void Init() = 0;                // the defaults in all items
  virtual bool Load(CPI::ArchiveC*) = 0;  // false: it cannot be used, and nothing has changed
  virtual void Write(CPI::ArchiveC&) const = 0;
  bool LoadConfigData();  // false: nothing usable is stored, the defaults hold
};

// The settings of the road application. Those of the tunnel stand behind them.
class RoadConfigModelC : public BaseConfigModelC {
 public:
  enum ItemT {
    MI_nTPSOrientateType = 1,
    MI_nGPSOrientateType,
    MI_strLastPoint,
    MI_strDesignPoint,
    MI_strOrientatePoint,
    MI_nStakeModeType,
    MI_bBullsEyeNearestHalfMeter,
    MI_bBeepFaster,
    MI_nBeepFasterDistType,
    MI_dBeepStartDistance,
    MI_dWorkingCorridor,
    MI_bShowTangentPoint,
    MI_nTangentType,
    MI_nSlopeSignsType,
    MI_bExtendLine,
    MI_nExtendSlopesType,
    MI_bApplyScaleFactor,
    MI_dScaleFactor,
    MI_bForceInitialIntersection,
    MI_bCalcChainAlongChord = 21,
    MI_dChainCalcChordLength,
    MI_ShowPointIdInOffsets,
    MI_ShowStakeChainageInOffsets,
    MI_bQualityCheck,
    MI_nQualityCheckType,
    MI_dChainageLimit,
    MI_dOffsetLimit,
    MI_dPositionLimit,
    MI_bUseManualHeight,
    MI_dHeightLimitUp,
    MI_dHeightLimitDown,
    MI_bShowDisplayMask,
    MI_bUpdateOnlyIsDistance,
    MI_nAutoPositionType,
    MI_dAutoPositLimit,
    MI_dAutoPositHgtLimit,
    MI_dAutoPositChainLimit,
    MI_dAutoPositOffsetLimit,
    MI_nAutoPositLayerOn,
    MI_nAutoPositIterationsMax,
    MI_NotUsed,
    MI_nTunnelProfileType,
    MI_dQualityProfileUpperLimit,
    MI_dQualityProfileLowerLimit,
    MI_nScanRotationType,
    MI_nScanTightBehaviourType,
    MI_dScanTightTolerance,
    MI_dScanTightIgnore,
    MI_nScanAreaMethodType,
    MI_nJumboGuidanceType,
    MI_strAutoPosition,
    MI_ApplyPendularShift,
    MI_PendularLength
  };

  RoadConfigModelC();
  void Init() override;
  bool Load(CPI::ArchiveC*) override;
  void Write(CPI::ArchiveC&) const override;
  bool AreAllXSectionLayersVisible() const;  // not stored
  void SetAllXSectionLayersVisible(bool);

 private:
  bool m_areAllLayersVisible = false;
};

// Of the active configuration; 0, false or empty without one
template <class T>
T GetSetting(int item) {
  T value{};
  const RoadConfigModelC* settings = ConfigContainerC::Instance()->GetActiveRoadConfigModel();
  if (QTN_ASSERT(settings)) QTN_ASSERT(settings->GetItemVal(item, value));
  return value;
}
int GetOrientation();  // OrientateT, that of the sensor in use

// Between instrument and set-out; the application derives one for each sensor. It tells EV_Measured when the active
// set-out model has a new point, and EV_Clear when there is none any more.
class RoadModelC : public GUI::ModelC {
 public:
  RoadModelC();
  virtual void AttachMeasurementObserver();  // measurements reach OnMeasurementReceived
  void DetachMeasurementObserver();
  ABL::SurveyModelC* GetSurveyModel() const;
  bool SetSurveyModel(ABL::SurveyModelC*);
  virtual bool GetStationPosition(GMP::Point3DC&) const = 0;  // false: there is none
  virtual float GetTargetHeight() const = 0;
  virtual float GetVerticalOffset() const = 0;

  // In any system; the set-out gets it in the local grid. Unless it is a new measurement, one that it has is left out
  void TakePosition(const SDI::PositionC&, bool isNew = false);

  bool IsContinuousMeasureMode() const;
  bool IsPerformanceFactorActive() const;
  bool IsCoordinatesModified() const;
  bool IsRoadCalculationInProgress() const;
  double GetPerformanceFactor() const;  // 0 to 1: how much of the work four updates a second allow
  bool Verify4HzUpdate() const;         // a quarter of a second has passed since the last shot

 protected:
  virtual void OnMeasurementReceived(int event, int value);  // base: takes the position of the survey model
  void ModifyPerformanceFactor(double seconds);              // that the last update took
  void InitTimeSinceLastShot();
  bool m_isContinuous = false, m_isPerformanceFactorActive = false, m_areCoordinatesModified = false,
       m_isCalculating = false;

 private:
  void OnConfigChanged(int event, int);
  GUI::ModelHandlerC m_survey;
  double m_performanceFactor = 1;
  BSS::ClockTimeT m_lastShot;
  OBS::ObserverC m_configObserver{this, &RoadModelC::OnConfigChanged};
  OBS::ObserverC m_measurementObserver{[this](int event, int value) { OnMeasurementReceived(event, value); }};
};
}

namespace CWT {
class TunnelConfigModelC : public CW::RoadConfigModelC {
 public:
  TunnelConfigModelC();
  void Init() override;
  bool Load(CPI::ArchiveC*) override;
  void Write(CPI::ArchiveC&) const override;
};
}
