#pragma once
#include "stakeout/Config.h"

namespace PLS {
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
  // Stores them, and tells GetCheckSubject(). False: they hold until the app ends, but are not stored.
  bool SetCheck(const CheckT&);
  OBS::SubjectC& GetCheckSubject();  // (2000, 0): a setting of the check may have changed

 private:
  void LoadCheck();
  CheckT m_check;
  OBS::SubjectC m_checkSubject;
};
}
