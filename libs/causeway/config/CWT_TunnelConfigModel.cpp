/*
 * Keeps the tunnel's settings as items beside those of the road model, with their defaults and
 * their form in the archive. One table drives it: the constructor adds an item for each row, Init
 * fills in the defaults, and Load and Write walk the rows in the same order, behind the road
 * block. Moving, adding or retyping a row therefore changes the archive and calls for another
 * BLOCK_VERSION.
 */
#include "CW_Texts.h"
#include "causeway/config/CW_ConfigModels.h"

namespace CWT {
namespace {
using ModelT = TunnelConfigModelC;
using T = BSS::ValueTypesS;
constexpr int TUNNEL = 10130;
constexpr uint32_t BLOCK_VERSION = 5;

// Only Load checks low and high. The initial value is a double for every type, and Init converts
// it to the type of the item.
struct SettingS {
  int item;
  T::ValueTypeT type;
  double initial, low, high;
};
constexpr double MAX = 1e6;
// In the order of the archive
constexpr SettingS SETTINGS[] = {
    {ModelT::MI_NotUsed, T::VT_Short, 1, 0, 2},
    {ModelT::MI_nTunnelProfileType, T::VT_Short, 0, 0, 1},
    {ModelT::MI_dQualityProfileUpperLimit, T::VT_Real, 0.02, -MAX, MAX},
    {ModelT::MI_nScanRotationType, T::VT_Short, 1, 0, 10},
    {ModelT::MI_nScanTightBehaviourType, T::VT_Short, 0, 0, 10},
    {ModelT::MI_dScanTightTolerance, T::VT_Real, 0.5, 0, MAX},
    {ModelT::MI_dScanTightIgnore, T::VT_Real, 0, 0, MAX},
    {ModelT::MI_nScanAreaMethodType, T::VT_Short, 1, 0, 10},
    {ModelT::MI_nJumboGuidanceType, T::VT_Short, 0, 0, 1},
    {ModelT::MI_dQualityProfileLowerLimit, T::VT_Real, -0.02, -MAX, MAX},
    {ModelT::MI_ApplyPendularShift, T::VT_Boolean, false, 0, 1},
    {ModelT::MI_PendularLength, T::VT_Real, 1.6, 0, MAX},
};
}

// The items must exist before Init fills them, and the defaults must be in before LoadConfigData,
// as they hold when nothing usable is stored. The text is not in the table, so the tunnel block
// does not carry it.
TunnelConfigModelC::TunnelConfigModelC() {
  SetApplicationId(TUNNEL);
  SetArchiveKey(TUNNEL);
  for (const SettingS& setting : SETTINGS) QTN_ASSERT(AddItem(setting.item, setting.type));
  QTN_ASSERT(AddItem(MI_strAutoPosition, VT_WString));
  TunnelConfigModelC::Init();
  LoadConfigData();
  SetItemVal(MI_strAutoPosition, CW::Text(CW::P_CWT_POS_BEHAVIOR_TOK));
}

// The tunnel's own settings, and what it has differently from roads; the others stay
void TunnelConfigModelC::Init() {
  for (const SettingS& setting : SETTINGS) {
    QTN_ASSERT(setting.type == T::VT_Boolean ? SetItemVal(setting.item, setting.initial != 0)
               : setting.type == T::VT_Real  ? SetItemVal(setting.item, setting.initial)
                                             : SetItemVal(setting.item, short(setting.initial)));
  }
  constexpr short ADVANCED = 3, ON_POINT = 1;
  SetItemVal(MI_bCalcChainAlongChord, false), SetItemVal(MI_dChainCalcChordLength, 100 / 3.28083333333);
  SetItemVal(MI_nAutoPositionType, ADVANCED), SetItemVal(MI_nAutoPositLayerOn, ON_POINT);
}

bool TunnelConfigModelC::Load(CPI::ArchiveC* archive) {
  if (!RoadConfigModelC::Load(archive)) return false;
  uint32_t version = 0;
  unsigned long whole = 0;
  archive->Read(version);
  if (version == uint32_t(TUNNEL) && archive->GetVersionNumber(&whole)) version = uint32_t(whole);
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
    // The two that were not read stay 0: a length of 1.6 gives 1.6 + 0 + 0, a true flag gives 1.
    // NaN fails both comparisons and is refused.
    values.push_back(value + number + flag);  // one of them
    return values.back() >= setting.low && values.back() <= setting.high;
  };
  if (version != BLOCK_VERSION || !std::all_of(std::begin(SETTINGS), std::end(SETTINGS), read)) {
    // The road part is already loaded, so a tunnel block that cannot be used still counts as
    // success. Init also puts the tunnel's chord and positioning defaults over what the road part
    // brought.
    Init();
    return true;
  }
  for (size_t i = 0; i < values.size(); ++i) {
    const SettingS& setting = SETTINGS[i];
    setting.type == T::VT_Boolean ? SetItemVal(setting.item, values[i] != 0)
    : setting.type == T::VT_Real  ? SetItemVal(setting.item, values[i])
                                  : SetItemVal(setting.item, short(values[i]));
  }
  return true;
}

void TunnelConfigModelC::Write(CPI::ArchiveC& archive) const {
  RoadConfigModelC::Write(archive);
  archive.Write(BLOCK_VERSION);
  for (const SettingS& setting : SETTINGS) {
    // The argument picks the type that goes into the archive; its value is replaced by that of the
    // item.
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
