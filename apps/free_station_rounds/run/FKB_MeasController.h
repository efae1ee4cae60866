#pragma once
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "brannlib/survey/instrument/TBLEx_SetWalk.h"
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "brannlib/survey/screen/ABLEx_SurveyTabbedDialog.h"
#include "gui/TabbedController.h"
#include "run/FKB_TargetPage.h"

namespace FKB {
// Measures the sets of a run. In the first one the user chooses and aims at each target, until he says that it was the
// last one; the others follow by themselves or by hand. Later it measures further sets. Closes with 1 when all is
// measured and evaluated; Escape drops what this screen has measured.
class MeasControllerC : public TBLEx::MeasuringT<GUI::TabbedControllerC> {
 public:
  explicit MeasControllerC(SurveyModelC&);
  bool HasStored() const { return m_hasStored; }

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  bool ConfirmClose(bool esc) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF4Pressed() override;
  void OnSHF4Pressed() override { TurnOrTell(); }

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool ExecuteAll() override;
  bool ExecuteStore() override;
  bool StartDist() override;
  bool Store() override;
  void OnTargetPointMeasFinished(int result) override;

 private:
  // ---- Which sight comes next

  bool IsChoosing() const;         // the next target is the user's choice
  bool IsDone() const;             // no sight is left
  TBLEx::SightT GetSight() const;  // beyond the targets: a new one
  void BeginSet(int number);
  void GoOn();  // after a stored sight
  void ShowSight();
  void BeginSight();  // turns to it where that is possible, and measures when the target is known
  void StartKnownSight(const TargetRowDataC&, int face);
  void ShowCode();
  void Finish();

  // ---- A sight

  bool IsInFace();         // that the sight needs. False: the user knows, or the telescope turns
  bool IsReady();          // the same, and the right target
  bool TakeChosenPoint();  // its id is the next one. False: it is none, or a target already, and the user knows
  void NoteSight(bool isStarted);
  ODM::DbTechnicalPointRefC GetSighted() const;  // the chosen point when the key was pressed
  bool TakeSight();
  bool IsAimedAt(const TBLEx::SetTargetT&) const;
  TargetT MakeTarget() const;                            // of the chosen point
  bool IsWithinTolerances(const TargetRowDataC*) const;  // or the user accepts it
  // The measuring job gets the mark of another one, and follows it until the results. Where it was corrected here, too,
  // the user says which place counts. False: no sight.
  bool TakeMark(TargetRowDataC&);
  bool HasApplication();  // after the first call. False: the user knows
  bool StoreSight(const TargetT&);

  // ---- The station so far: where the next known point must be

  void UpdatePreliminaryStation();
  // The mark under the tripod is none to aim at, though the job may have it from an earlier station.
  bool IsUnderTripod(const ODM::DbTechnicalPointRefC&) const;
  bool CanTurnToPoints() const;
  bool TurnToChosenPoint();  // false: it stays
  void TurnOrTell();         // the same for a user who wants it
  void OnPointChosen(int event, int);

  SurveyModelC& m_model;
  TBLEx::MeasErrorHandlerC m_errors{this};
  TargetPageDialogC* m_page = nullptr;
  ABLEx::SurveyTabbedDialog* m_dialog = nullptr;
  TBLEx::SetWalkC m_walk;
  WZD::Resection m_preliminary;
  int m_set = 1;
  bool m_isLearning = false, m_hasStored = false, m_isStored = false, m_hasMotors = false;
  bool m_isNextChosen = false;          // while a sight is under way
  ODM::DbTechnicalPointRefC m_sighted;  // not valid: none is under way
  TPI::MeasConfigC m_sightedConfig;
  OBS::ObserverC m_onPoint{this, &MeasControllerC::OnPointChosen};
  OBS::ObserverC m_onQuickCode{[this](int event, int) {
    if (event == 1) m_keys.MeasureOrStore();
  }};
};
}
