#include "CW_Texts.h"
#include "causeway/config/CW_ConfigModels.h"

namespace CWT {
namespace {
using ModelT = TunnelConfigModelC;
using T = BSS::ValueTypesS;
constexpr int c_tunnel = 10130;
constexpr uint32_t c_blockVersion = 5;

struct SettingS {
  int item;
  T::ValueTypeT type;
  double initial, low, high;
};
constexpr double c_max = 1e6;
// In the order of the archive
constexpr SettingS c_settings[] = {
    {ModelT::MI_NotUsed, T::VT_Short, 1, 0, 2},
    {ModelT::MI_nTunnelProfileType, T::VT_Short, 0, 0, 1},
    {ModelT::MI_dQualityProfileUpperLimit, T::VT_Real, 0.02, -c_max, c_max},
    {ModelT::MI_nScanRotationType, T::VT_Short, 1, 0, 10},
    {ModelT::MI_nScanTightBehaviourType, T::VT_Short, 0, 0, 10},
    {ModelT::MI_dScanTightTolerance, T::VT_Real, 0.5, 0, c_max},
    {ModelT::MI_dScanTightIgnore, T::VT_Real, 0, 0, c_max},
    {ModelT::MI_nScanAreaMethodType, T::VT_Short, 1, 0, 10},
    {ModelT::MI_nJumboGuidanceType, T::VT_Short, 0, 0, 1},
    {ModelT::MI_dQualityProfileLowerLimit, T::VT_Real, -0.02, -c_max, c_max},
    {ModelT::MI_ApplyPendularShift, T::VT_Boolean, false, 0, 1},
    {ModelT::MI_PendularLength, T::VT_Real, 1.6, 0, c_max},
};
}

TunnelConfigModelC::TunnelConfigModelC() {
  SetApplicationId(c_tunnel);
  SetArchiveKey(c_tunnel);
  for (const SettingS& setting : c_settings) QTN_ASSERT(AddItem(setting.item, setting.type));
  QTN_ASSERT(AddItem(MI_strAutoPosition, VT_WString));
  TunnelConfigModelC::Init();
  LoadConfigData();
  SetItemVal(MI_strAutoPosition, CW::Text(CW::P_CWT_POS_BEHAVIOR_TOK));
}

// The tunnel's own settings, and what it has differently from roads; the others stay
void TunnelConfigModelC::Init() {
  for (const SettingS& setting : c_settings) {
    QTN_ASSERT(setting.type == T::VT_Boolean ? SetItemVal(setting.item, setting.initial != 0)
               : setting.type == T::VT_Real  ? SetItemVal(setting.item, setting.initial)
                                             : SetItemVal(setting.item, short(setting.initial)));
  }
  constexpr short c_advanced = 3, c_onPoint = 1;
  SetItemVal(MI_bCalcChainAlongChord, false), SetItemVal(MI_dChainCalcChordLength, 100 / 3.28083333333);
  SetItemVal(MI_nAutoPositionType, c_advanced), SetItemVal(MI_nAutoPositLayerOn, c_onPoint);
}

bool TunnelConfigModelC::Load(CPI::ArchiveC* archive) {
  if (!RoadConfigModelC::Load(archive)) return false;
  uint32_t version = 0;
  unsigned long whole = 0;
  archive->Read(version);
  if (version == uint32_t(c_tunnel) && archive->GetVersionNumber(&whole)) version = uint32_t(whole);
  std::vector<double> values;
  const auto read = [&](const SettingS& setting) {
    short number = 0;
    bool flag = false;
    double value = 0;
    if (!(setting.type == T::VT_Boolean ? archive->Read(flag)
          : setting.type == T::VT_Real  ? archive->Read(value)
                                        : archive->Read(number))) {
      return false;
    }
    values.push_back(value + number + flag);  // one of them
    return values.back() >= setting.low && values.back() <= setting.high;
  };
  if (version != c_blockVersion || !std::all_of(std::begin(c_settings), std::end(c_settings), read)) {
    Init();
    return true;
  }
  for (size_t i = 0; i < values.size(); ++i) {
    const SettingS& setting = c_settings[i];
    setting.type == T::VT_Boolean ? SetItemVal(setting.item, values[i] != 0)
    : setting.type == T::VT_Real  ? SetItemVal(setting.item, values[i])
                                  : SetItemVal(setting.item, short(values[i]));
  }
  return true;
}

void TunnelConfigModelC::Write(CPI::ArchiveC& archive) const {
  RoadConfigModelC::Write(archive);
  archive.Write(c_blockVersion);
  for (const SettingS& setting : c_settings) {
    const auto write = [&]<class V>(V value) {
      GetItemVal(setting.item, value);
      archive.Write(value);
    };
    setting.type == T::VT_Boolean ? write(false)
    : setting.type == T::VT_Real  ? write(setting.initial)
                                  : write(short(0));
  }
}
}
