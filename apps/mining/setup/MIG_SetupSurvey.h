#pragma once
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "config/MIG_ReflectorHeight.h"
#include "config/MIG_Restrict.h"
#include "gui/TabbedController.h"
#include "model/MIG_Model.h"
#include "resection/WZD_StationGuard.h"
#include "setout/MIG_GradeModel.h"
#include "setup/MIG_Traverse.h"

namespace MIG {
// Measures the backsight and the foresights of a setup, in sets and both faces as the profile says; for grades and
// offsets once in face I. Nothing goes into the job before all is measured and accepted. Then it closes with 1. Escape
// takes back one measurement at a time; left without a stored setup, the station from before is in force again.
class SetupSurveyControllerC : public TBLEx::MeasuringT<GUI::TabbedControllerC> {
 public:
  SetupSurveyControllerC(ModelC&, const UserRestrictModelC&);
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  bool ConfirmClose(bool esc) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF5Pressed() override;

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool ExecuteAll() override;
  bool StartDist() override;
  bool ExecuteStore() override;
  bool Store() override;
  void OnTargetPointMeasFinished(int result) override;

 private:
  // ---- Which sight comes next

  bool HasTwoFaces() const;
  bool IsFirstSight(const TBLEx::SightT&) const;  // of a foresight: its id, reflector height and slope can change
  void PlanSights(size_t done);                   // so many sights of this set stay done
  void BeginSet(size_t set);
  // Turns to it where that is possible. again: the user has come back to it, and measures when he wants.
  void ShowSight(bool again = false);
  void GoOn();
  bool StepBack();                                         // false: nothing is measured
  bool WantsAnotherForesight(const TBLEx::SightT&) const;  // asks
  StringC GetNextId() const;
  void SetGrade(double angle, double shift);  // of the drive to the next peg
  void TakeGrade(TraversePegC&) const;

  // ---- A sight

  bool IsReady();                                   // right face, allowed settings. False: the user knows, or it turns
  bool MayUseId(size_t peg, const StringC&) const;  // the same
  bool IsAccepted(const TBLEx::SightT&, const TraversePointC&);
  bool AcceptDifferences(const StringC& title, const TBLEx::FaceDifferencesT&, unsigned exceeded) const;

  // ---- All is measured

  void Finish();
  void ShowResults();
  bool WriteAll();

  void TakePegs();  // as the job has them now
  void PutStationInForce();
  void GiveStationBack();  // to another app, or for good

  ModelC& m_model;
  const UserRestrictModelC& m_allowed;
  const Ptr<TBL::SurveyModelC> m_survey{new TBL::SurveyModelC};
  const Ptr<GradeModelC> m_grade{new GradeModelC};
  std::optional<WZD::StationGuardC> m_station;
  TraverseC m_traverse;
  ExpectedSightT m_expected;
  TBLEx::SetWalkC m_walk{TBLEx::SO_OneFace};
  size_t m_set = 0, m_sets = 1;
  std::pair<double, double> m_formerGrade;  // angle and shift, for who leaves the page without confirming it
  class SurveyDialogC* m_page = nullptr;
  bool m_isStored = false, m_isStopped = false;
};
}
