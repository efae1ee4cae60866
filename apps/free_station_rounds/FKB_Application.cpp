#include "FKB_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/run/UTLEx_TotalStationTester.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "config/FKB_ConfigController.h"
#include "gui/Menu.h"
#include "resection/WZD_StationGuard.h"
#include "run/FKB_MeasController.h"
#include "sets/FKB_AddSets.h"
#include "sets/FKB_SetsResults.h"
#include "station/FKB_Results.h"
#include "station/FKB_Setup.h"

namespace FKB {
// Sets the instrument up from known points that are measured in sets.
class FreeStationRoundsApplicationC : public ABL::StandardAppC {
 public:
  FreeStationRoundsApplicationC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override;
  bool LosesSights() const override { return !m_run->m_targets.empty(); }
  StringC GetQuitQuestion() const override { return Text(M_FKB_LEAVE_MEASUREMENT); }
  void OnJobEdited() override {
    if (!GetController(CTL_ResectionResults)) m_run->ReadKnownPoints();  // else the results do it, and compute anew
  }

 private:
  enum StepT { CTL_Setup = 1, CTL_Measurement, CTL_SetsResults, CTL_Config, CTL_AddSets, CTL_ResectionResults = 8 };
  void Show(int step);
  void Calculate();
  void OnConfig(int event, int);
  bool IsEachSeenOnce() const;
  ScreenT CreateStep(int step);
  const Ptr<ConfigModelC> m_config{new ConfigModelC};
  const Ptr<RunSettingsC> m_settings{new RunSettingsC};
  WZD::SetupSettingsC m_setupSettings;
  std::optional<GUI::LockSetupCmdExecuteC> m_noOtherSetup;
  const TBLEx::FirstFaceC m_firstFace;
  WZD::Resection m_resection;
  Ptr<SurveyModelC> m_run;
  Ptr<WZD::ResectionResultsModel> m_results;
  OBS::ObserverC m_onConfig{this, &FreeStationRoundsApplicationC::OnConfig};
};

FreeStationRoundsApplicationC::FreeStationRoundsApplicationC() : StandardAppC(FKB_APP_ID) {
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  AddActivateListener(m_setupSettings);
}

void FreeStationRoundsApplicationC::OnInitApplication() {
  m_noOtherSetup.emplace();
  m_config->Load();
  m_settings->Load();
  m_run = Ptr<SurveyModelC>(new SurveyModelC(m_config, m_settings));
  QTN_ASSERT(m_run->m_oMeasJobHelper.Open(ABL::JobHelperC::JUT_MeasJob));
  m_resection.SetFullTargetsNeeded(FEWEST_TARGETS);
  m_results = Ptr<WZD::ResectionResultsModel>(new WZD::ResectionResultsModel);
  m_results->SetSurveyModel(m_run.p);
  m_results->SetResection(&m_resection);
  m_onConfig.Attach(m_config->GetSubject());
  StandardAppC::OnInitApplication();
  Show(CTL_Setup);
}

void FreeStationRoundsApplicationC::OnApplicationClosed(int result) {
  if (!m_run->HasStation()) m_run->Restart();
  m_settings->Store();
  m_firstFace.TurnBack();
  StandardAppC::OnApplicationClosed(result);
}

FreeStationRoundsApplicationC::ScreenT FreeStationRoundsApplicationC::CreateStep(int step) {
  switch (step) {
    case CTL_Setup:
      return std::make_unique<SetupControllerC>(*m_results, *m_run);
    case CTL_Config:
      return CreateSettings();
    case CTL_Measurement:
      return std::make_unique<MeasControllerC>(*m_run);
    case CTL_SetsResults:
      return std::make_unique<SetsResultsControllerC>(*m_run, *m_results, [this] { Show(CTL_AddSets); });
    case CTL_AddSets:
      return std::make_unique<AddSetsControllerC>(*m_run);
    default:
      return std::make_unique<ResectionResultsControllerC>(*m_results, *m_run);
  }
}

void FreeStationRoundsApplicationC::Show(int step) {
  QTN_ASSERT(Run(step, [=, this] { return CreateStep(step); }));
}

FreeStationRoundsApplicationC::ScreenT FreeStationRoundsApplicationC::CreateSettings() {
  m_config->m_bMeasMethodEditable = !GetController(CTL_Measurement) && m_run->m_targets.empty();
  return std::make_unique<ConfigControllerC>(m_config.p);
}

void FreeStationRoundsApplicationC::Calculate() {
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "Current:");
  m_resection.LogSetup(&m_run->GetSetup());
  m_results->SetUseHelmert(m_config->m_bUseHelmertMethod);
  m_results->SetTolerances(m_config->m_dSetupOrientationLimit, m_config->m_dSetupPositionLimit,
                           m_config->m_dSetupHeightLimit);
  m_run->Calculate(m_resection);
  m_results->UpdateCurrentScale();
  m_results->UpdateResultItems();
}

// Over the results of the sets these do it themselves.
void FreeStationRoundsApplicationC::OnConfig(int event, int) {
  if (!GetController(CTL_ResectionResults)) return;
  if (event == ConfigModelC::EVT_Helmert) LeavePartsOut(*m_run);
  if (event == ConfigModelC::EVT_Checks && m_run->JudgeSetsAnew()) Calculate();
}

// Else every target has a tripod.
bool FreeStationRoundsApplicationC::IsEachSeenOnce() const {
  const TBLEx::SetOrderT order = m_config->m_nMeasMethod;
  return m_run->GetLastSet() == 1 && order != TBLEx::SO_Forward && order != TBLEx::SO_ThereAndBack;
}

// The results of the sets stay beneath the screens that add sets, and show again when these go.
void FreeStationRoundsApplicationC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const bool forward = result == GUI::EC_KEY_CONT;
  if (id == CTL_Settings) {
    if (forward && GetController(CTL_ResectionResults)) Calculate();
    return;
  }
  if (id == CTL_ResectionResults && forward) {
    if (IsEachSeenOnce()) m_setupSettings.AskForPole(*m_resection.Targets());
    return void(Close(result));
  }
  const auto* measured = dynamic_cast<const MeasControllerC*>(GetController(id));
  const bool hasStored = measured && measured->HasStored();
  const bool comesBack = id == CTL_Setup || (id == CTL_AddSets && forward);  // with what was entered there
  if (!comesBack) RemoveController(id);
  switch (id) {
    case CTL_Setup:
      m_run->m_stationId = m_results->GetStationId();
      return forward ? Show(CTL_Config) : void(Close(result));
    case CTL_Config:
      return Show(forward ? CTL_Measurement : CTL_Setup);
    case CTL_Measurement:
      if (!GetController(CTL_SetsResults)) return Show(forward ? CTL_SetsResults : CTL_Config);
      // Without a total station the screen goes unasked, and the sets are still to be dropped.
      if (!forward && !hasStored && m_run->DropAddedSets()) return Show(CTL_AddSets);
      RemoveController(CTL_AddSets);
      return;
    case CTL_SetsResults:
      if (forward) Calculate();
      return Show(forward ? CTL_ResectionResults : CTL_Measurement);
    case CTL_AddSets:
      if (forward) Show(CTL_Measurement);
      return;
    case CTL_ResectionResults:
      return Show(CTL_SetsResults);
  }
}
}

BRANN_APP(FKB::FreeStationRoundsApplicationC, 16025, "FKB_FreeStationRounds",
          UTLEx::NewStationTesterT<UTLEx::TotalStationTesterC>)
