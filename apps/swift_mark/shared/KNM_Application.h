#pragma once
#include "app/SystemState.h"
#include "gui/Application.h"
#include "model/KNM_Model.h"

namespace KNM {
enum ControllerIdT {
  CTL_ConfigGps = 1,
  CTL_ConfigTps = 2,
  CTL_StakeDefinitionGps = 3,
  CTL_StakeDefinitionTps = 4,
  CTL_StakeoutGps = 5,
  CTL_StakeoutTps = 6
};

// Stakes points, lines and arcs that are typed in a few characters: define, stake, define ...
class SwiftMarkApplC : public GUI::ApplicationC {
 public:
  SwiftMarkApplC();
  ~SwiftMarkApplC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;
  void OnSHF1Pressed() override;  // the settings of the sensor in use

 private:
  void CreateConfig();
  ConfigModelC* GetConfig(int controllerId) const;
  bool UseSensor();  // its settings hold from now on. False: the app has no module for it
  void RunStep(bool stakeout);
  void TakeSettings(int closedId);

  Ptr<SwiftMarkModelC> m_model;
  ABL::MeasSysSelectorC m_stakeouts, m_definitions;
};
}
