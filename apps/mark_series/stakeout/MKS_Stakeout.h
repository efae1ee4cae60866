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

  bool IsRunning() const { return m_run != nullptr; }

 protected:
  std::unique_ptr<GUI::ControllerC> MakeConfig() override;

 private:
  // The telescope looks for one point, or for all that are left.
  struct RunS {
    RunS(StakeoutControllerC&, bool all);
    const bool isAll;
    std::vector<ODM::KeptPointC> left;  // of all, the next one first
    StringC missed;
    enum { AsAlways, AtDesign, AtMeasured } begins = AsAlways;  // the next first aim
    TBLEx::MeasConfigGuardC edmMode;                            // the user may track up to each mark
    BSS::TimerC pause;                                          // at the point
    bool storesMark = false;                                    // now
    OBS::SubjectC mark;
    OBS::ObserverC onPause, onMark;
  };

  void Start(bool all);
  void Stop();
  bool RunsAll() const { return m_run && m_run->isAll; }
  bool IsPausing() const { return m_run && m_run->pause.IsRunning(); }
  void OnPauseOver(int, int);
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
  std::unique_ptr<RunS> m_run;           // null: none
  ODM::KeptPointC m_stoppedAt;           // the last run over all points
  std::optional<SDI::PositionC> m_aim;   // where the telescope was sent; differences are shown to it
  std::optional<double> m_latestHeight;  // of the surface at the last point
  std::function<void()> m_keepMethod;    // as it was before the user went to choose another one
  TBLEx::AimLoopC m_loop;
};
}
