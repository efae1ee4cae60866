#pragma once
#include "base/Clock.h"
#include "brannlib/survey/instrument/TBLEx_AimLoop.h"
#include "stakeout/Controller.h"
#include "stakeout/MKS_Marking.h"

namespace MKS {
// The stake-out of the host, in which the telescope looks for the design points by itself: F5 the one on the page, F4
// one after the other, each once.
class StakeoutControllerC : public STO::TPS::TpsStakeoutControllerC {
 public:
  explicit StakeoutControllerC(MarkingS&);
  const MarkingS& GetMarking() const { return m_marking; }
  void OnPointSelected() {
    if (!IsSightToStore()) m_aim.reset();
  }
  void EndRunOfOthers();                    // when the user has taken a point that it isn't at
  bool IsAtStation(const SDI::PositionC&);  // it cannot be aimed at

  // ---- Calls of the framework

  void InitStakePoint() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void CalcResults() override;
  bool UpdateStakePoint() override;
  bool SelectNextPoint() override;
  bool FindClosestStakePoint(const SDI::PositionC&, bool skipStaked, ODM::DbTechnicalPointRefC&) override;
  void TakeFromMap(const ODM::DbTechnicalPointRefC&) override;
  void AutoPositTelescope() override;
  void OnTargetPointMeasFinished(int result) override;
  void SetMeasFunctionKeys(TBL::SurveyStateT) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnSHF5Pressed() override;

  bool IsRunning() const { return m_run != R_None; }

 protected:
  std::unique_ptr<GUI::ControllerC> MakeConfig() override;

 private:
  enum RunT { R_None, R_OnePoint, R_AllPoints };

  void Start(RunT);
  void Stop();
  bool Measures();  // at each point
  void Aim();
  void GoOn();  // to the next point that is left
  void FindSurface();
  bool IsDone(const ODM::DbTechnicalPointRefC&);
  void SetDone();  // the point on the page
  std::vector<ODM::KeptPointC> GetLeft();
  void RunMenu(int id);
  void OnAimed(TBLEx::AimLoopC::ResultT);
  void OnHit();
  void OnMissed();
  void EndTurn();
  void Finish();
  bool MeasuresTwoFaces();
  bool MeasureMark();  // False: not now
  void StoreMark();    // as it is measured now. A run goes on after that
  void OnMarkStored(int result, int);
  bool IsSpotShown();
  void StoreSpot();
  bool GetTarget(int attempt, SDI::PositionC&);
  TargetS MakeTarget();
  double GetHeightOffset();
  std::vector<ODM::KeptPointC> GetPoints();
  void FindChosenPoints();
  void RenewAim();  // where the point is marked by now

  MarkingS& m_marking;
  const MksConfigModelC& m_config;
  RunT m_run = R_None;
  std::vector<ODM::KeptPointC> m_chosen;  // as in m_marking.selected
  std::vector<ODM::KeptPointC> m_left;    // of the run over all points, the next one first
  StringC m_missed;                       // in the run
  std::optional<SDI::PositionC> m_aim;    // where the telescope was sent; differences are shown to it
  std::optional<double> m_latestHeight;   // of the surface at the last point
  std::function<void()> m_keepMethod;     // as it was before the user went to choose another one
  bool m_beginsAtDesign = false, m_beginsAtMeasured = false;  // the next first aim
  TBLEx::AimLoopC m_loop;
  TBLEx::MeasConfigGuardC m_edmMode;  // the user may track up to each mark
  BSS::TimerC m_pause;
  OBS::ObserverC m_onPause{[this](int, int) {  // a distance that the user measures meanwhile comes first
    const bool isTracked = GetMeasState() == TBL::SS_Tracking && IsDistanceMeasured();
    IsMeasuring() && !isTracked ? m_pause.Start(500, false) : Finish();
  }};
  bool m_storesMark = false;  // now
  OBS::SubjectC m_mark;
  OBS::ObserverC m_onMark{this, &StakeoutControllerC::OnMarkStored};
};
}
