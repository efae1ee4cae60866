#pragma once
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "model/KNM_Model.h"

namespace KNM {
class StakeDefinitionDialogC;

// The first step: what is to be staked. The form of each sensor measures beside it.
class KNM_API StakeDefinitionControllerC : public GUI::ControllerC {
 public:
  StakeDefinitionControllerC();
  ~StakeDefinitionControllerC() override;
  bool CanRun(WhereToRunFlagT) const override;  // only within the app
  void OnInitController() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 protected:
  enum ChildT { CTL_MeasStart = 1, CTL_Cutsheet = 2, CTL_PointDataManager = 3, CTL_Backsight = 4 };
  virtual std::unique_ptr<GUI::ComboLineCtrlC> CreateHeightLine() = 0;  // of the reflector or the antenna
  void SetKeys();  // instead of those that measure; the key for the other sensor stays

 private:
  void TakePickedPoint();
  StakeDefinitionDialogC* m_dialog = nullptr;
};
}
