#pragma once
#include "events/ATH_Pole.h"

namespace ATH {
// The height of the bar follows the telescope; F3 sends it.
class PoleMeasControllerC : public MeasuringControllerC {
 public:
  explicit PoleMeasControllerC(PoleModelC*);
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnShown() override { SetResultsKey(GUI::SHFK5); }
  void OnActiveControllerClosed(int id, int result) override;
  void OnF3Pressed() override { ExecuteStore(); }  // with the angles of this moment
  void OnF5Pressed() override;
  void OnSHF2Pressed() override;  // the map from the side: uprights and bar stand there
  void OnSHF5Pressed() override { ShowResults(); }
  bool Store() override;

 private:
  std::optional<PoleModelC::HeightT> Measure() const;
  void ShowHeight();
  PoleModelC& m_pole;
  class PoleMeasDialogC* m_page;
  class GsvCtrlC* m_map;
  GUI::TimerC m_timer;
  OBS::ObserverC m_onTimer{[this](int, int) { ShowHeight(); }};
};
}
