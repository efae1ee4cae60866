#pragma once
#include "base/Rsc.h"
#include "base/Std.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "causeway/CW_Types.h"
#include "causeway/map/CW_MeasMapHandler.h"
#include "causeway/map/CW_StakeViewHelper.h"
#include "causeway/measure/CW_CatchPointStory.h"
#include "job/KeptPoint.h"

namespace CW {
// The screen on which the active method stakes or checks: its pages, the way from station to station, and the results
// of each stored point. The application gives it an instrument:
//   class TpsRoadC : public TBLEx::TpsSurveyT<CW::BaseMeasControllerC> {};
// and before that a road model under MODEL_Road, a task with a selected layer, and a method.
class BaseMeasControllerC : public ABLEx::SurveyControllerC {
 public:
  BaseMeasControllerC();
  ~BaseMeasControllerC() override;

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF4Pressed() override;    // previous station
  void OnF5Pressed() override;    // next one
  void OnSHF1Pressed() override;  // settings
  void OnSHF4Pressed() override;  // guidance the other way round
  void OnSHF5Pressed() override;  // which points the map shows
  void OnSHF6Pressed() override;  // extras

 protected:
  std::unique_ptr<ABLEx::SurveyTabbedDialog> CreateSurveyDialog() override;
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void TakeReference(const ODM::DbApplicationRefC&) override;
  void UpdateCurrentPoint(const SDI::PositionC&, bool storing) override;
  bool CheckStore() override;
  bool OnStorePrepared(ABL::MeasResultsC&) override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;
  void RefreshSurveyScreen() override;
  bool OnBack() override;

 private:
  bool IsCatchPointStory() const;
  int GetReferencePeg() const;
  void ShowPegMode();  // title, pages and keys for what is staked now: the road, or a peg beside it
  void LeavePegMode();
  void StepChainage(bool forward);
  void OnRoadConfigChanged(int event, int);
  void OnSetoutModelChanged(int event, int);
  void AddMask(ABLEx::SurveyTabbedDialog&);
  void UpdateDesign();
  void WriteLog() const;  // of the points of this run
  void RefreshOrientationPoint();
  void BeepNearPoint();
  void RefreshReverseKey();
  ABL::MeasResultsC* m_results = nullptr;  // of the point that is being stored
  ODM::DbTechnicalPointRefC m_lastPoint;
  Ptr<RCL::LayerC> m_layer;  // of this run
  ODM::KeptPointC m_faced;
  CatchPointStoryControlC m_story;
  bool m_hasStory = false;  // of the point that is being stored
  RSC::RepeatedSoundC m_beep;
  std::unique_ptr<MeasMapHandlerC> m_mapHandler;
  std::unique_ptr<StakeViewHelperC> m_stakeView;  // null while checking
  bool m_hasSettings = false;
  OBS::ObserverC m_configObserver{this, &BaseMeasControllerC::OnRoadConfigChanged};
  OBS::ObserverC m_modelObserver{this, &BaseMeasControllerC::OnSetoutModelChanged};
  OBS::ObserverC m_mapObserver{[this](int, int) { RefreshReverseKey(); }};
};

// The tabs of that screen. F6 goes on to the next one, F5 back while it has no other meaning.
class RoadTabbedDialogC : public ABLEx::SurveyTabbedDialog {
 public:
  RoadTabbedDialogC();
  void OnF5Pressed() override;
  void OnF6Pressed() override;

 private:
  void Step(int step);
};
}
