#pragma once
#include "KNM_TpsConfig.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "stakeout/KNM_SensorStakeout.h"

namespace KNM::TPS {
class TpsStakeoutModelC : public SensorStakeoutModelT<STO::TPS::TpsStakeoutModelC, TpsConfigModelC> {
 public:
  using SensorStakeoutModelT::SensorStakeoutModelT;
  TpsConfigModelC* GetOwnConfig() { return static_cast<TpsConfigModelC*>(GetConfigModel()); }
};

using TpsStakeoutBaseC = SensorStakeoutT<STO::TPS::TpsStakeoutControllerC, STO::TPS::TpsStakeoutDialogC,
                                         STO::TPS::TpsStakePageDialogC, TpsStakeoutModelC>;

// F1 tracks and stores, F2 measures a single distance, which F6 stores. F3 turns to the design point. The user's
// settings of the instrument come back when another app covers the stake-out, too.
class TpsStakeoutControllerC : public TpsStakeoutBaseC, private GUI::ActivateListenerI {
 public:
  explicit TpsStakeoutControllerC(TpsStakeoutModelC*);
  void SetMeasFunctionKeys(TBL::SurveyStateT) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override { TurnToPosit(false); }
  void OnF4Pressed() override { SelectNeighbourPoint(true); }
  void OnF6Pressed() override { ExecuteStore(); }
  void OnSHF3Pressed() override { TurnToPosit(true); }
  void OnSHF6Pressed() override;

 protected:
  void AutoPositTelescope() override;
  void HandleBeepNearPoint() override;
  ODM::DbApplicationRefC MakeApplication() override;
  void HoldMeasurement() override;
  void ResumeMeasurement() override;

 private:
  void OnActivated() override;
  void OnDeactivated() override;
  void Measure(bool isTracking);
  TBLEx::MeasConfigGuardC m_userSettings;
  bool m_wasTracking = false, m_wasCovered = false;  // while it tracked
  Ptr<TpsStakeoutModelC> m_tps;
};
}
