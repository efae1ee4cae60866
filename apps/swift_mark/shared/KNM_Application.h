#pragma once
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "model/KNM_Model.h"

namespace KNM {
enum ControllerIdT { CTL_StakeDefinitionGps = 3, CTL_StakeDefinitionTps = 4, CTL_StakeoutGps = 5, CTL_StakeoutTps = 6 };

// Stakes points, lines and arcs that are typed in a few characters: define, stake, define ...
class SwiftMarkApplC : public ABL::StandardAppC {
 public:
  SwiftMarkApplC() : StandardAppC(KNM_APP_ID) {}
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override;  // of the sensor in use
  void OnJobEdited() override;

 private:
  ConfigModelC* GetConfig(bool gps) const;  // null: the app has no module for this sensor
  void RunStep(bool stakeout);

  Ptr<SwiftMarkModelC> m_model;
  std::array<Ptr<STO::ConfigModelC>, 2> m_configs;  // of the total station, of the receiver
  bool m_usesGps = false;                           // in the present step
  std::optional<SDI::PositionC> m_lastPoint;        // that was stored
  ABL::MeasSysSelectorC m_stakeouts{this, CTL_StakeoutGps, CTL_StakeoutTps};
  ABL::MeasSysSelectorC m_definitions{this, CTL_StakeDefinitionGps, CTL_StakeDefinitionTps};
};
}
