#pragma once
#include "KNM_Api.h"
#include "geometry/Mat.h"
#include "stakeout/Config.h"

namespace KNM {
// Of chainages and of point ids.
enum TYPE_IncrementModeT { IM_None = 0, IM_Next = 1, IM_Previous = 2 };
enum TYPE_TangentExtensionT { TE_Backward = 0, TE_Forward = 1 };
// The last two are for lines only.
enum TYPE_DifferencesToCheckT {
  DTC_Position = 0,
  DTC_Height = 1,
  DTC_Both = 2,
  DTC_ChainageOffset = 3,
  DTC_ChainageOffsetHeight = 4
};

enum StakeElementT : unsigned {
  SE_PointId,
  SE_Chainage,
  SE_Code,
  SE_CodeDescription,
  SE_Distance,
  SE_OffsetLeft,
  SE_OffsetRight,
  SE_Cut,
  SE_Fill,
  SE_Height,
  SE_LineName,
  SE_DistanceAlong,
  SE_COUNT
};

// A part of the text that is kept with each staked point.
struct TYPE_StakeDescriptionElement {
  StakeElementT eType = SE_PointId;
  StringC strName, strPrefix;
  uint16_t unPosition = 0;
  bool bEnabled = false, bForPoints = false, bForLines = false;
  bool operator==(const TYPE_StakeDescriptionElement&) const = default;
};
using StakeElementsT = std::vector<TYPE_StakeDescriptionElement>;
KNM_API StakeElementsT GetDefaultStakeElements();

enum ConfigEventT {
  CE_ChainageIncrement = 5100,
  CE_StakeDescription,
  CE_DistanceKind,
  CE_TangentExtension,
  CE_DynamicStaking,
  CE_WorkingJob
};

// The app's own settings: the second base of the configuration of each sensor, beside STO::ConfigModelC. A cross-cast
// leads from one to the other. Events go through the subject of that one; an equal value sends none.
class KNM_API ConfigModelC {
 public:
  ConfigModelC();
  virtual ~ConfigModelC();
  ConfigModelC(const ConfigModelC&) = delete;

  KNM_ITEM(TYPE_IncrementModeT, StorePointIncrementMode);  // IM_Next

  // ---- Chainages, in metres

  KNM_ITEM(double, ChainageIncrement);                   // 5
  KNM_ITEM(TYPE_IncrementModeT, ChainageIncrementMode);  // IM_None
  KNM_ITEM(bool, UseDifferentChainageIncrementOnCurves);
  KNM_ITEM(double, ChainageIncrementOnCurves);              // 5
  KNM_ITEM(double, CurveSmallRadius);                       // 20
  KNM_ITEM(TYPE_TangentExtensionT, TangentExtensionToUse);  // TE_Backward
  KNM_ITEM(bool, DynamicStaking);                           // the design point follows the user
  KNM_ITEM(bool, NavigateUsingLine);                        // true

  KNM_ITEM(MAT::DistanceKindT, EnteredDistanceKind);  // DK_Grid
  KNM_ITEM(bool, AlwaysUseWorkingJob);

  // ---- Checks. What is set for points also goes into the host's own checks. Limits start at 2 cm

  KNM_ITEM(bool, CheckDifferencesPoint);
  KNM_ITEM(TYPE_DifferencesToCheckT, DifferencesToCheckPoint);
  KNM_ITEM(double, PositionLimitPoint);
  KNM_ITEM(double, HeightLimitPoint);
  KNM_ITEM(bool, CheckDifferencesLine);
  KNM_ITEM(TYPE_DifferencesToCheckT, DifferencesToCheckLine);
  KNM_ITEM(double, PositionLimitLine);
  KNM_ITEM(double, HeightLimitLine);
  KNM_ITEM(double, ChainageLimitLine);
  KNM_ITEM(double, OffsetLimitLine);

  // ---- While a stake-out runs; not kept

  KNM_ITEM(bool, PartialLock);
  KNM_ITEM(bool, EnteredDistanceKindLock);

  KNM_ITEM(StakeElementsT, StakeDescriptionElements);

  void SetFactoryDefaults();  // all that is kept

 private:
  STO::ConfigModelC* GetHost();
  void Tell(int event);
  void UpdateHostChecks();
  struct DataS;
  std::unique_ptr<DataS> m;
};
}
