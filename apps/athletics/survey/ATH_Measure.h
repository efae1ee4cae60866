#pragma once
#include "survey/ATH_BaseController.h"

namespace ATH {
// Jumps and throws: F2 measures the landing mark, F3 sends the mark, F5 a foul.
class MeasureControllerC : public MeasuringControllerC {
 public:
  explicit MeasureControllerC(AppModelC*);
  void OnShown() override;
  void OnControllerClosed(int result) override;
  void OnF5Pressed() override;
  void OnSHF2Pressed() override;  // the previous mark once more
  void OnSHF3Pressed() override;  // into the log without sending it
  void OnSHF4Pressed() override;  // three decimals for ten seconds
  void OnSHF5Pressed() override { ShowResults(); }
  bool Store() override;
  void OnOperationDistEvent(int event, int op) override;

 protected:
  void OnDistance(const GMPEx::Point&) override;

 private:
  void TakeMark(const GMPEx::Point&);
  float GetRadius() const { return GetConfig().GetEventConfig(GetAppModel().GetEvent()).Radius; }
  bool Send(AppModelC::StateT, const StringC& done);
  void SetFine(bool);
  GUI::TimerC m_fineTimer;
  OBS::ObserverC m_onFineTimer{[this](int, int) { SetFine(false); }};
  class MeasureTextPageC* m_page;
  float m_radius = 0;  // of the mark
  double m_time = -1;  // when it was measured
  bool m_isFormerSent = false;
};

// The athlete's id for a result; false: it has none, or a wrong one, and the user knows.
bool CheckAthleteId(TBL::MeasurementC&);
// Sends the current mark, then logs it. False: it was not sent, and the user wants to try again.
bool SendAndLog(AppModelC&, const StringC& done, bool& isLogged);
void ProposeNextAthlete(TBL::SurveyModelC&);
}
