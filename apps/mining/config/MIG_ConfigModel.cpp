#include "config/MIG_ConfigModel.h"

#include "MIG_Texts.h"

namespace MIG {
namespace {
enum { KEY_Settings = 1, VERSION = 2 };
constexpr double LARGEST_ANGLE = ZETA::PI, LARGEST_LENGTH = 1000;
}

TBLEx::SetOrderT ConfigTolerancesC::GetOrder() const {
  switch (Sequence) {
    case SQ_B1F1B2F2:
      return TBLEx::SO_Forward;
    case SQ_B1B2F1F2:
      return TBLEx::SO_TargetByTarget;
    default:
      return TBLEx::SO_ThereAndBack;
  }
}

unsigned ConfigTolerancesC::GetExceeded(const TBLEx::FaceDifferencesT& difference) const {
  const std::tuple<unsigned, double, double> checks[] = {{EX_Hz, difference.Hz, Hz},
                                                         {EX_V, difference.V, V},
                                                         {EX_HorDist, difference.HorizontalDist, HorDist},
                                                         {EX_Height, difference.Height, Height}};
  unsigned exceeded = 0;
  for (const auto& [flag, value, limit] : checks)
    if (std::abs(value) > limit) exceeded |= flag;
  return exceeded;
}

ConfigModelC::ConfigModelC() {
  SetApplicationId(MIG_APP_ID);
  SetArchiveKey(KEY_Settings);
  SetArchiveVersion(VERSION);
  SetCaption(Text(T_MIG_TITLE));
  Keep(PositionLimit, 0.0001, LARGEST_LENGTH);
  Keep(MaxIterations, 2, 9);
  Keep(m_profileCount, PROFILES, PROFILES);
  Keep(SelectedProfile, 0, PROFILES - 1);
  for (int i = 0; i < PROFILES; ++i) {
    ConfigTolerancesC& profile = Profiles[size_t(i)];
    profile.NumberOfSets = i + 1;
    Keep(profile.Hz, 0, LARGEST_ANGLE);
    Keep(profile.V, 0, LARGEST_ANGLE);
    Keep(profile.HorDist, 0.001, LARGEST_LENGTH);
    Keep(profile.Height, 0.001, LARGEST_LENGTH);
    Keep(profile.NumberOfSets, 1, 100);
    Keep(profile.Sequence, ConfigTolerancesC::SQ_B1F1F2B2, ConfigTolerancesC::SQ_B1B2F1F2);
  }
  Keep(ReflHeightMode, RH_UnderPeg, RH_Classic);
}

const ConfigTolerancesC& ConfigModelC::GetCurrentProfile() const { return Profiles[size_t(SelectedProfile)]; }

StringC GetProfileName(int profile) {
  constexpr TextTokenT names[] = {V_MIG_PROFILE_1ST, V_MIG_PROFILE_2ND, V_MIG_PROFILE_3RD};
  return profile >= 0 && profile < int(std::size(names)) ? Text(names[profile]) : StringC();
}
StringC GetSequenceName(int sequence) {
  constexpr TextTokenT names[] = {V_MIG_SQ_B1F1F2B2, V_MIG_SQ_B1F1B2F2, V_MIG_SQ_B1B2F1F2};
  return sequence >= 0 && sequence < int(std::size(names)) ? Text(names[sequence]) : StringC();
}
}
