#pragma once
#include "app/AppConfig.h"
#include "base/Archive.h"
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "measure/SurveyModel.h"

namespace CW {
class BaseConfigModelC : public ABL::AppConfigModelC {
 public:
  virtual void Init() = 0;
  virtual bool Load(CPI::ArchiveC*) = 0;
  bool LoadConfigData();
};  // a failure: defaults in all items
// The settings of the road application, those of the tunnel behind them.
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

 public:
  RoadConfigModelC();
  void Init() override;
  bool Load(CPI::ArchiveC*) override;
  bool AreAllXSectionLayersVisible() const;
  void SetAllXSectionLayersVisible(bool);
};
class RoadModelC : public GUI::ModelC {  // between instrument and set-out; the application derives one for each sensor
 public:
  RoadModelC();
  virtual void AttachMeasurementObserver();
  void DetachMeasurementObserver();
  ABL::SurveyModelC* GetSurveyModel() const;
  bool SetSurveyModel(ABL::SurveyModelC*);
  virtual bool GetStationPosition(GMP::Point3DC&) const = 0;
  virtual float GetTargetHeight() const = 0;
  virtual float GetVerticalOffset() const = 0;
  bool IsContinuousMeasureMode() const;
  bool IsPerformanceFactorActive() const;
  bool IsCoordinatesModified() const;
  bool IsRoadCalculationInProgress() const;
  bool Verify4HzUpdate() const;
  double GetPerformanceFactor() const;

 protected:
  virtual void OnMeasurementReceived(int, int);
};
}
namespace CWT {
class TunnelConfigModelC : public CW::RoadConfigModelC {
 public:
  TunnelConfigModelC();
  void Init() override;
  bool Load(CPI::ArchiveC*) override;
};
}
