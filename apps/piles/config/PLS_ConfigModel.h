#pragma once
#include "PLS_Texts.h"
#include "stakeout/Config.h"

namespace PLS {
// A number that the app remembers under a key of its own.
template <class T>
class RememberedC : public ABL::AppConfigModelC {
 public:
  RememberedC(int key, T low, T high, T atFirst = {}) : Value(atFirst) {
    SetApplicationId(PLS_APP_ID);
    SetArchiveKey(key);
    SetArchiveVersion(1);
    Keep(Value, low, high);
    Load();
  }
  T Value;
};

// The settings of the stake-out, which are the host's, and those of the check. Each group has an archive of its own.
class PilesConfigModelC : public STO::TPS::TpsConfigModelC {
 public:
  // How the id of stored results is made from the typed one and the pile's name.
  enum ResultsIdModeT { SRM_PointId = 0, SRM_DesignPrefix = 1, SRM_DesignSuffix = 2 };
  enum DiffToCheckT { DTC_Position = 0, DTC_Direction = 1 /* and inclination */ };

  struct CheckT {
    bool DesignPosKnown = true, MeasureBottomPos = true, MeasureOnePointBottomPos = false, CheckQuality = false;
    DiffToCheckT DiffToCheck = DTC_Position;
    double PositionLimit = 0.02, DirectionLimit = 0, InclinationLimit = 0;
    ResultsIdModeT StoreResultsIdMode = SRM_PointId;
  };

  PilesConfigModelC();
  const CheckT& GetCheck() const;
  void SetCheck(const CheckT&);      // stores them, and tells GetCheckSubject()
  OBS::SubjectC& GetCheckSubject();  // (2000, 0): a setting of the check may have changed

 private:
  CheckT m_check;
  OBS::SubjectC m_checkSubject;
};
}
