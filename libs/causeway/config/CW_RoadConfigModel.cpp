#include "app/SystemState.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "causeway/method/CW_SetoutMethod.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
using T = BSS::ValueTypesS;
constexpr unsigned ROAD_ARCHIVE = 9, ARCHIVE_VERSION = 4;

// Each setting, what it is at first, and the numbers that are allowed
struct SettingS {
  int item;
  T::ValueTypeT type;
  double initial, low, high;
};
constexpr double MAX = 1e6, FEET = 100 / 3.28083333333;
constexpr SettingS SETTINGS[] = {
    {ConfigT::MI_nTPSOrientateType, T::VT_Short, ORIENTATE_Alignment, 0, ORIENTATE_Alignment},
    {ConfigT::MI_nGPSOrientateType, T::VT_Short, ORIENTATE_Alignment, 0, ORIENTATE_Alignment},
    {ConfigT::MI_strLastPoint, T::VT_WString, 0, 0, 0},
    {ConfigT::MI_strDesignPoint, T::VT_WString, 0, 0, 0},
    {ConfigT::MI_strOrientatePoint, T::VT_WString, 0, 0, 0},
    {ConfigT::MI_nStakeModeType, T::VT_Short, 1, 0, 2},
    {ConfigT::MI_bBullsEyeNearestHalfMeter, T::VT_Boolean, true, 0, 1},
    {ConfigT::MI_bBeepFaster, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_nBeepFasterDistType, T::VT_Short, 1, 0, 2},
    {ConfigT::MI_dBeepStartDistance, T::VT_Real, 0.5, 0, MAX},
    {ConfigT::MI_dWorkingCorridor, T::VT_Real, 200, 0, MAX},
    {ConfigT::MI_bShowTangentPoint, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_nTangentType, T::VT_Short, 3, 0, 3},
    {ConfigT::MI_nSlopeSignsType, T::VT_Short, 2, 0, 2},
    {ConfigT::MI_bExtendLine, T::VT_Boolean, true, 0, 1},
    {ConfigT::MI_nExtendSlopesType, T::VT_Short, 2, 0, 2},
    {ConfigT::MI_bApplyScaleFactor, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_dScaleFactor, T::VT_Real, 1, 0.5, 2},
    {ConfigT::MI_bForceInitialIntersection, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_bCalcChainAlongChord, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_dChainCalcChordLength, T::VT_Real, FEET, 1e-3, MAX},
    {ConfigT::MI_ShowPointIdInOffsets, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_ShowStakeChainageInOffsets, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_bQualityCheck, T::VT_Boolean, true, 0, 1},
    {ConfigT::MI_nQualityCheckType, T::VT_Short, 3, 1, 5},
    {ConfigT::MI_dChainageLimit, T::VT_Real, 0.02, 0, MAX},
    {ConfigT::MI_dOffsetLimit, T::VT_Real, 0.02, 0, MAX},
    {ConfigT::MI_dPositionLimit, T::VT_Real, 0.02, 0, MAX},
    {ConfigT::MI_bUseManualHeight, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_dHeightLimitUp, T::VT_Real, 0.02, -MAX, MAX},
    {ConfigT::MI_dHeightLimitDown, T::VT_Real, -0.02, -MAX, MAX},
    {ConfigT::MI_bShowDisplayMask, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_bUpdateOnlyIsDistance, T::VT_Boolean, false, 0, 1},
    {ConfigT::MI_nAutoPositionType, T::VT_Short, 1, 0, 5},
    {ConfigT::MI_dAutoPositLimit, T::VT_Real, 0.02, 0, MAX},
    {ConfigT::MI_dAutoPositHgtLimit, T::VT_Real, 0.005, 0, MAX},
    {ConfigT::MI_dAutoPositChainLimit, T::VT_Real, 0.02, 0, MAX},
    {ConfigT::MI_dAutoPositOffsetLimit, T::VT_Real, 0.02, 0, MAX},
    {ConfigT::MI_nAutoPositLayerOn, T::VT_Short, 0, 0, 2},
    {ConfigT::MI_nAutoPositIterationsMax, T::VT_Short, 4, 0, 8},
};

// The blocks of the archive; between them stand values of the base
constexpr std::array GENERAL{
    ConfigT::MI_nTPSOrientateType, ConfigT::MI_nGPSOrientateType,   ConfigT::MI_strDesignPoint,
    ConfigT::MI_strOrientatePoint, ConfigT::MI_nStakeModeType,      ConfigT::MI_bBullsEyeNearestHalfMeter,
    ConfigT::MI_bBeepFaster,       ConfigT::MI_nBeepFasterDistType, ConfigT::MI_dBeepStartDistance,
    ConfigT::MI_dWorkingCorridor,  ConfigT::MI_bShowTangentPoint,   ConfigT::MI_nTangentType,
    ConfigT::MI_nSlopeSignsType,   ConfigT::MI_bExtendLine,         ConfigT::MI_nExtendSlopesType,
    ConfigT::MI_bQualityCheck,     ConfigT::MI_nQualityCheckType,   ConfigT::MI_dChainageLimit,
    ConfigT::MI_dOffsetLimit,      ConfigT::MI_dPositionLimit,      ConfigT::MI_dHeightLimitUp,
    ConfigT::MI_dHeightLimitDown,  ConfigT::MI_bShowDisplayMask};
constexpr std::array UPDATES{ConfigT::MI_bUpdateOnlyIsDistance};
constexpr std::array POSITIONING{ConfigT::MI_nAutoPositionType,      ConfigT::MI_dAutoPositLimit,
                                 ConfigT::MI_dAutoPositHgtLimit,     ConfigT::MI_dAutoPositChainLimit,
                                 ConfigT::MI_dAutoPositOffsetLimit,  ConfigT::MI_nAutoPositLayerOn,
                                 ConfigT::MI_nAutoPositIterationsMax};
constexpr std::array HEIGHTS{ConfigT::MI_bApplyScaleFactor, ConfigT::MI_dScaleFactor, ConfigT::MI_bUseManualHeight};
constexpr std::array CHORDS{ConfigT::MI_bCalcChainAlongChord, ConfigT::MI_dChainCalcChordLength};
constexpr std::array OFFSETS_PAGE{ConfigT::MI_ShowPointIdInOffsets, ConfigT::MI_ShowStakeChainageInOffsets};
constexpr std::array INTERSECTION{ConfigT::MI_bForceInitialIntersection};

const SettingS& GetSetting(int item) {
  return *std::find_if(std::begin(SETTINGS), std::end(SETTINGS), [=](const auto& s) { return s.item == item; });
}
}

// ---- What both applications share

bool BaseConfigModelC::LoadConfigData() {
  if (ConfigI* config = ConfigContainerC::Instance()->GetConfigByApplId(uint32_t(GetApplicationId()))) {
    SetoutMethodContainerC* methods = config->GetSetoutMethodContainer();
    for (uint16_t i = 0; methods && methods->GetSetoutMethodByIndex(i); ++i)
      if (auto* page = methods->GetSetoutMethodByIndex(i)->GetInfoPageConfig()) page->LoadInfoMask();
  }
  const auto applId = unsigned(GetApplicationId()), key = unsigned(GetArchiveKey());
  CPI::ConfigSetArchiveC archive(applId, key);
  if (archive.Open() && Load(&archive)) return true;
  Init();
  return false;
}

// ---- Road

RoadConfigModelC::RoadConfigModelC() {
  SetApplicationId(int(ODM::DbApplicationC::AT_Causeway));
  SetArchiveKey(ROAD_ARCHIVE);
  SetArchiveVersion(ARCHIVE_VERSION);
  for (const SettingS& setting : SETTINGS) QTN_ASSERT(AddItem(setting.item, setting.type));
  RoadConfigModelC::Init();
  LoadConfigData();
}

void RoadConfigModelC::Init() {
  for (const SettingS& setting : SETTINGS) {
    const bool isText = setting.type == T::VT_WString, isTick = setting.type == T::VT_Boolean;
    QTN_ASSERT(isText                       ? SetItemVal(setting.item, StringC())
               : isTick                     ? SetItemVal(setting.item, setting.initial != 0)
               : setting.type == T::VT_Real ? SetItemVal(setting.item, setting.initial)
                                            : SetItemVal(setting.item, short(setting.initial)));
  }
}

// All that the version has, each within its range; else nothing
bool RoadConfigModelC::Load(CPI::ArchiveC* archive) {
  unsigned long version = 0;
  // With the values of the tunnel behind them there is a version more; those of the road are the same
  const bool isRoad = GetApplicationId() == int(ODM::DbApplicationC::AT_Causeway);
  const unsigned long newest = isRoad ? ARCHIVE_VERSION : ARCHIVE_VERSION + 1;
  if (!QTN_ASSERT(archive) || !archive->GetVersionNumber(&version) || version < 1 || version > newest) return false;
  std::vector<std::function<void()>> take;
  const auto read = [&]<class V>(V value, int item) {
    if (!archive->Read(value)) return false;
    if constexpr (!std::is_same_v<V, StringC>) {
      const SettingS& setting = GetSetting(item);
      const double more = !isRoad && item == MI_nQualityCheckType;  // the limits of a profile
      if (!(value >= setting.low && value <= setting.high + more)) return false;
    }
    take.push_back([=, this] { SetItemVal(item, value); });
    return true;
  };
  const auto readAll = [&](std::span<const ConfigT::ItemT> items) {
    return std::all_of(items.begin(), items.end(), [&](int item) {
      const T::ValueTypeT type = GetSetting(item).type;
      return type == T::VT_WString   ? read(StringC(), item)
             : type == T::VT_Boolean ? read(false, item)
             : type == T::VT_Real    ? read(0.0, item)
                                     : read(short(0), item);
    });
  };
  StringC mask, logFile, logFormat;
  bool hasPositioning = true, writesLog = false;
  if (!readAll(GENERAL) || !archive->Read(mask) || !readAll(UPDATES) || !archive->Read(hasPositioning) ||
      !readAll(POSITIONING) || !archive->Read(writesLog) || !archive->Read(logFile) || !archive->Read(logFormat) ||
      !readAll(HEIGHTS) || (version >= 2 && !readAll(CHORDS)) || (version >= 3 && !readAll(OFFSETS_PAGE)) ||
      (version >= 4 && !readAll(INTERSECTION))) {
    return false;
  }
  for (const auto& set : take) set();
  if (version < 4 && !hasPositioning) SetItemVal(MI_nAutoPositionType, short(1));
  SetDisplayMask(mask), SetWriteLog(writesLog), SetLogFile(logFile), SetLogFormat(logFormat);
  return true;
}

void RoadConfigModelC::Write(CPI::ArchiveC& archive) const {
  const auto writeAll = [&](std::span<const ItemT> items) {
    for (int item : items) {
      const auto write = [&]<class V>(V value) {
        GetItemVal(item, value);
        archive.Write(value);
      };
      const T::ValueTypeT type = GetSetting(item).type;
      type == T::VT_WString   ? write(StringC())
      : type == T::VT_Boolean ? write(false)
      : type == T::VT_Real    ? write(GetSetting(item).initial)
                              : write(short(0));
    }
  };
  writeAll(GENERAL), archive.Write(GetDisplayMask());
  writeAll(UPDATES), archive.Write(true);
  writeAll(POSITIONING);
  archive.Write(GetWriteLog() != 0), archive.Write(GetLogFile()), archive.Write(GetLogFormat());
  writeAll(HEIGHTS), writeAll(CHORDS), writeAll(OFFSETS_PAGE), writeAll(INTERSECTION);
}

int GetOrientation() {
  using ConfigT = RoadConfigModelC;
  const int item = ABL::QuerySystemState() ? ConfigT::MI_nGPSOrientateType : ConfigT::MI_nTPSOrientateType;
  return GetSetting<short>(item);
}
bool RoadConfigModelC::AreAllXSectionLayersVisible() const { return m_areAllLayersVisible; }
void RoadConfigModelC::SetAllXSectionLayersVisible(bool on) { m_areAllLayersVisible = on; }
}
