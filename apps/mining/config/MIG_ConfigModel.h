#pragma once
#include "app/AppConfig.h"
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "brannlib/survey/instrument/TBLEx_SetWalk.h"

namespace MIG {
// How a setup is measured, and how far measurements may differ. Radians and metres.
struct ConfigTolerancesC {
  // B backsight, F foresight, with the face: the order of the sights of a set.
  enum SequenceT { SQ_B1F1F2B2 = 0, SQ_B1F1B2F2 = 1, SQ_B1B2F1F2 = 2 };
  enum ExceededT : unsigned { EX_Hz = 1, EX_V = 2, EX_HorDist = 4, EX_Height = 8 };

  SequenceT Sequence = SQ_B1F1F2B2;
  double Hz = 0.0111 * ZETA::PI / 200, V = Hz, HorDist = 0.01, Height = 0.01;
  int NumberOfSets = 2;

  TBLEx::SetOrderT GetOrder() const;
  unsigned GetExceeded(const TBLEx::FaceDifferencesT&) const;  // ExceededT; equal passes, NaN too
};

class ConfigModelC : public ABL::AppConfigModelC {
 public:
  static constexpr int PROFILES = 3;
  enum ReflHeightModeT { RH_UnderPeg = 0, RH_Classic = 1 };

  ConfigModelC();
  const ConfigTolerancesC& GetCurrentProfile() const;

  std::array<ConfigTolerancesC, PROFILES> Profiles;  // with 1, 2 and 3 sets
  int SelectedProfile = 0;
  int MaxIterations = 3;  // of aiming at the grade
  double PositionLimit = 0.005;
  int ReflHeightMode = RH_UnderPeg;

 private:
  int m_profileCount = PROFILES;
};

StringC GetProfileName(int);
StringC GetSequenceName(int);
}
