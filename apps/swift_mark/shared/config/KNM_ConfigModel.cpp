#include "config/KNM_ConfigModel.h"

#include "base/HostTexts.h"

namespace KNM {
struct ConfigModelC::DataS {
  TYPE_IncrementModeT StorePointIncrementMode = IM_Next;
  double ChainageIncrement = 5;
  TYPE_IncrementModeT ChainageIncrementMode = IM_None;
  bool UseDifferentChainageIncrementOnCurves = false;
  double ChainageIncrementOnCurves = 5, CurveSmallRadius = 20;
  TYPE_TangentExtensionT TangentExtensionToUse = TE_Backward;
  bool DynamicStaking = false, NavigateUsingLine = true;
  MAT::DistanceKindT EnteredDistanceKind = MAT::DK_Grid;
  bool AlwaysUseWorkingJob = false;
  bool CheckDifferencesPoint = true, CheckDifferencesLine = true;
  TYPE_DifferencesToCheckT DifferencesToCheckPoint = DTC_Both, DifferencesToCheckLine = DTC_ChainageOffsetHeight;
  double PositionLimitPoint = 0.02, HeightLimitPoint = 0.02, PositionLimitLine = 0.02, HeightLimitLine = 0.02,
         ChainageLimitLine = 0.02, OffsetLimitLine = 0.02;
  bool PartialLock = false, EnteredDistanceKindLock = false;
  StakeElementsT StakeDescriptionElements = GetDefaultStakeElements();
};

StakeElementsT GetDefaultStakeElements() {
  struct RowS {
    StringC name;
    const wchar_t* prefix;
    bool isEnabled, isForPoints, isForLines;
  };
  const RowS rows[SE_COUNT] = {{Text(P_KNM_DESIGN_POINT_ID), L"STK", true, true, false},
                               {Text(P_KNM_STAKED_CHAINAGE), L"Sta:", true, false, true},
                               {HostText(HOST_Code), L"", true, true, true},
                               {HostText(HOST_Description), L"", false, true, true},
                               {Text(P_KNM_DISTANCE_TO_DESIGN), L"D:", true, true, false},
                               {Text(P_KNM_OFFSET_LEFT), L"L:", true, false, true},
                               {Text(P_KNM_OFFSET_RIGHT), L"R:", true, false, true},
                               {Text(P_KNM_CUT), L"CUT", true, true, true},
                               {Text(P_KNM_FILL), L"FILL", true, true, true},
                               {Text(P_KNM_MEASURED_HEIGHT), L"HGT", false, true, true},
                               {Text(P_KNM_LINE_NAME), L"", false, false, true},
                               {Text(P_KNM_DISTANCE_ALONG), L"DAL", false, false, true}};
  StakeElementsT all;
  for (unsigned i = 0; i < SE_COUNT; ++i)
    all.push_back({StakeElementT(i), rows[i].name, rows[i].prefix, uint16_t(i), rows[i].isEnabled, rows[i].isForPoints,
                   rows[i].isForLines});
  return all;
}

ConfigModelC::ConfigModelC() : m(std::make_unique<DataS>()) {}
ConfigModelC::~ConfigModelC() = default;

STO::ConfigModelC* ConfigModelC::GetHost() { return dynamic_cast<STO::ConfigModelC*>(this); }
void ConfigModelC::Tell(int event) {
  if (STO::ConfigModelC* host = GetHost(); host && event) host->Notify(event);
}

void ConfigModelC::UpdateHostChecks() {
  STO::ConfigModelC* host = GetHost();
  if (!host) return;
  const bool isOn = m->CheckDifferencesPoint;
  host->SetPosCheck(isOn && m->DifferencesToCheckPoint != DTC_Height ? STO::Yes : STO::No);
  host->SetHtCheck(isOn && m->DifferencesToCheckPoint != DTC_Position ? STO::Yes : STO::No);
  host->SetPosLimit(m->PositionLimitPoint);
  host->SetHtLimit(m->HeightLimitPoint);
}

#define KNM_SETTING(T, Name, event, ...)                \
  T ConfigModelC::Get##Name() const { return m->Name; } \
  void ConfigModelC::Set##Name(const T& value) {        \
    if (m->Name == value) return;                       \
    m->Name = value;                                    \
    __VA_ARGS__;                                        \
    Tell(event);                                        \
  }

KNM_SETTING(TYPE_IncrementModeT, StorePointIncrementMode, 0)
KNM_SETTING(double, ChainageIncrement, CE_ChainageIncrement)
KNM_SETTING(TYPE_IncrementModeT, ChainageIncrementMode, CE_ChainageIncrement)
KNM_SETTING(bool, UseDifferentChainageIncrementOnCurves, CE_ChainageIncrement)
KNM_SETTING(double, ChainageIncrementOnCurves, CE_ChainageIncrement)
KNM_SETTING(double, CurveSmallRadius, CE_ChainageIncrement)
KNM_SETTING(TYPE_TangentExtensionT, TangentExtensionToUse, CE_TangentExtension)
KNM_SETTING(bool, DynamicStaking, CE_DynamicStaking)
KNM_SETTING(bool, NavigateUsingLine, 0)
KNM_SETTING(MAT::DistanceKindT, EnteredDistanceKind, CE_DistanceKind)
KNM_SETTING(bool, AlwaysUseWorkingJob, CE_WorkingJob)
KNM_SETTING(bool, CheckDifferencesPoint, 0, UpdateHostChecks())
KNM_SETTING(TYPE_DifferencesToCheckT, DifferencesToCheckPoint, 0, UpdateHostChecks())
KNM_SETTING(double, PositionLimitPoint, 0, UpdateHostChecks())
KNM_SETTING(double, HeightLimitPoint, 0, UpdateHostChecks())
KNM_SETTING(bool, CheckDifferencesLine, 0)
KNM_SETTING(TYPE_DifferencesToCheckT, DifferencesToCheckLine, 0)
KNM_SETTING(double, PositionLimitLine, 0)
KNM_SETTING(double, HeightLimitLine, 0)
KNM_SETTING(double, ChainageLimitLine, 0)
KNM_SETTING(double, OffsetLimitLine, 0)
KNM_SETTING(bool, PartialLock, 0)
KNM_SETTING(bool, EnteredDistanceKindLock, 0)
KNM_SETTING(StakeElementsT, StakeDescriptionElements, CE_StakeDescription)
#undef KNM_SETTING

void ConfigModelC::SetFactoryDefaults() {
  const bool isPartlyLocked = m->PartialLock, isDistanceLocked = m->EnteredDistanceKindLock;
  *m = DataS();
  m->PartialLock = isPartlyLocked, m->EnteredDistanceKindLock = isDistanceLocked;
  UpdateHostChecks();
  for (const int event : {CE_ChainageIncrement, CE_StakeDescription, CE_DistanceKind, CE_TangentExtension,
                          CE_DynamicStaking, CE_WorkingJob})
    Tell(event);
}
}
