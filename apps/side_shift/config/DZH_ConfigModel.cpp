#include "config/DZH_ConfigModel.h"

#include "DZH_Texts.h"

namespace DZH {
namespace {
constexpr unsigned VERSION_WithoutHotKey = 6, VERSION = 7;

bool IsNamedKind(int kind) { return kind == 8 || kind == 9; }
bool IsSame(const TPI::ReflectorC& reflector, int kind, const StringC& name) {
  return reflector.GetType() == kind && (!IsNamedKind(kind) || reflector.GetName() == name);
}
}

ConfigModelC::ConfigModelC() {
  UpdateReflectorList();
  SetApplicationId(DZH_APP_ID);
  SetName(Text(EPMM_DZH_APPLICATION_NAME_MENU));
  SetCaption(Text(EPMM_DZH_APPLICATION_NAME_MENU));
  SetArchiveKey(0);
  SetArchiveVersion(VERSION);
  SetReleaseDate(53887);  // 1 June 2006
  Keep(CodeMode, CODE_None, CODE_Menu);
  Keep(RecordCode, CODE_Before, CODE_After);
  Keep(RecordOffsetInfo);
  Keep(PrismCross, -MAX_OFFSET, MAX_OFFSET);
  Keep(PrismLength, 0, MAX_OFFSET);
  Keep(OffsetsValuesMethod, OFFSETS_Manual, OFFSETS_Automatic);
  Keep([this](CPI::ArchiveC* archive) { ReadReflectors(archive); },
       [this](CPI::ArchiveC& archive) { WriteReflectors(archive); });
  Keep(StakeOrientation, SEEN_FromStation, SEEN_ToStation);
  Keep(HotKeyOffsetsMenu, 1, 7);
}

bool ConfigModelC::GetReflectorOffsetsByDefault(int kind, double& cross, double& length) {
  static constexpr std::array<std::pair<double, double>, 14> DEFAULTS{{{0, 0},
                                                                       {0, 0},
                                                                       {0.08, 0.026},
                                                                       {0.045, 0.045},
                                                                       {0.045, 0.02},
                                                                       {0.03, 0.04},
                                                                       {0.014, 0.014},
                                                                       {0, 0},
                                                                       {0, 0},
                                                                       {0, 0},
                                                                       {0, 0},
                                                                       {0, 0},
                                                                       {0.045, 0.045},
                                                                       {0.034, 0.034}}};
  const bool known = kind >= 0 && kind < int(DEFAULTS.size());
  std::tie(cross, length) = known ? DEFAULTS[size_t(kind)] : std::pair(0.0, 0.0);
  return known;
}

void ConfigModelC::UpdateReflectorList() {
  const auto former = std::exchange(vOffReflectors, {});
  TPI::MeasConfigC config;
  config.Get();
  for (const TPI::ReflectorC& reflector : config.GetReflectors()) {
    const auto known = std::find_if(former.begin(), former.end(), [&](const ReflectorOffsetsC& one) {
      return IsSame(one.oDef, reflector.GetType(), reflector.GetName());
    });
    ReflectorOffsetsC entry{reflector};
    if (known != former.end())
      entry = *known;
    else
      QTN_ASSERT(GetReflectorOffsetsByDefault(reflector.GetType(), entry.dOffsetCross, entry.dOffsetLength));
    vOffReflectors.push_back(entry);
  }
  std::stable_sort(vOffReflectors.begin(), vOffReflectors.end(),
                   [](const auto& a, const auto& b) { return a.oDef.GetName() < b.oDef.GetName(); });
}

ReflectorOffsetsC* ConfigModelC::Find(int kind, const StringC& name) {
  const auto it = std::find_if(vOffReflectors.begin(), vOffReflectors.end(),
                               [&](const ReflectorOffsetsC& one) { return IsSame(one.oDef, kind, name); });
  return it == vOffReflectors.end() ? nullptr : &*it;
}

bool ConfigModelC::GetReflectorOffsets(int kind, const StringC& name, double& cross, double& length) const {
  const ReflectorOffsetsC* entry = const_cast<ConfigModelC*>(this)->Find(kind, name);
  if (!entry) return false;
  cross = entry->dOffsetCross;
  length = entry->dOffsetLength;
  return true;
}

bool ConfigModelC::SetReflectorOffsets(const TPI::ReflectorC& reflector, double cross, double length) {
  ReflectorOffsetsC* entry = Find(reflector.GetType(), reflector.GetName());
  if (!entry) return false;
  entry->dOffsetCross = cross;
  entry->dOffsetLength = length;
  return true;
}

bool ConfigModelC::CanRead(unsigned version) const {
  return version == VERSION_WithoutHotKey || AppConfigModelC::CanRead(version);
}

void ConfigModelC::ReadReflectors(CPI::ArchiveC* archive) {
  vOffReflectors.clear();
  UpdateReflectorList();
  int count = 0;
  if (archive) archive->Read(count);
  for (int i = 0; i < count && !archive->IsAtEnd(); ++i) {
    int kind = 0;
    StringC name;
    double cross = NAN, length = NAN;
    archive->Read(kind);
    if (IsNamedKind(kind)) archive->Read(name);
    archive->Read(cross);
    archive->Read(length);
    ReflectorOffsetsC* entry = Find(kind, name);
    if (entry && std::abs(cross) <= MAX_OFFSET) entry->dOffsetCross = cross;
    if (entry && length >= 0 && length <= MAX_OFFSET) entry->dOffsetLength = length;
  }
}

void ConfigModelC::WriteReflectors(CPI::ArchiveC& archive) const {
  archive.Write(int(vOffReflectors.size()));
  for (const ReflectorOffsetsC& one : vOffReflectors) {
    archive.Write(one.oDef.GetType());
    if (IsNamedKind(one.oDef.GetType())) archive.Write(one.oDef.GetName());
    archive.Write(one.dOffsetCross);
    archive.Write(one.dOffsetLength);
  }
}
}
