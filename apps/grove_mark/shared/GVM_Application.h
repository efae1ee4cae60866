#pragma once
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "model/GVM_Model.h"

namespace GVM {
enum ControllerIdT {
  CTL_JobSpace = 1,
  CTL_DefineRefLine = 2,
  CTL_DefineGrid = 3,
  CTL_StakeoutGps = 4,
  CTL_StakeoutTps = 5
};

// Stakes out trees on a grid along a reference line: jobs, line, grid, then tree after tree.
class GroveMarkApplicationC : public ABL::StandardAppC {
 public:
  GroveMarkApplicationC() : StandardAppC(GVM_APP_ID) {}
  ~GroveMarkApplicationC() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  void OnJobEdited() override;
  bool UsesDataJob() const override { return true; }

 private:
  void ShowStep(int id);
  std::unique_ptr<GUI::ControllerC> CreateStep(int id);
  void RunStakeout();  // of the active sensor
  void ChangeInstrument(int formerStakeout);
  void TellMissingModule();

  ABL::MeasSysSelectorC m_oCtrlSelector{this, CTL_StakeoutGps, CTL_StakeoutTps};
  Ptr<GroveMarkModelC> m_model;
};
}
