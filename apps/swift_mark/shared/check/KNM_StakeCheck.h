#pragma once
#include "KNM_Api.h"
#include "gui/Controller.h"
#include "stakeout/Model.h"

namespace KNM {
// Shows what will be stored, before it is: id and code, which the user may still change, the differences, and the
// description. He confirms with EC_KEY_CONT. Differences beyond the limits of the settings are asked about.
class KNM_API StakeCheckControllerC : public GUI::ControllerC {
 public:
  explicit StakeCheckControllerC(STO::StakeoutModelC&);
  ~StakeCheckControllerC() override;
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;

 private:
  enum { CTL_MultiHeights = 1 };
  bool CheckTolerances() const;
  STO::StakeoutModelC& m_model;
  class ResultPageC* m_page = nullptr;
};
}
