#include "WZD_SelectMeasureMode.h"
#include "WZD_StationInfo.h"
#include "WZD_Texts.h"
#include "app/HostNumbers.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/run/UTLEx_TotalStationTester.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "config/WZD_AppConfigController.h"
#include "gui/AppMgnt.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "resection/WZD_ResectionResultsController.h"
#include "resection/WZD_StationGuard.h"
#include "search/WZD_SurveyController.h"
#include "search/WZD_SurveyScanController.h"

namespace WZD {
// Sets the instrument up where it stands: prisms around it are measured, and the app knows which points they are.
class Application : public ABL::StandardAppC {
 public:
  Application();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override {
    m_wasControlOnly = m_config->FilterControlPoints;
    return std::make_unique<AppConfigController>(m_config.p);
  }
  bool LosesSights() const override { return !m_model->GetReflectors().empty(); }
  bool UsesDataJob() const override { return true; }

 private:
  enum StepT { CTL_StationInfo = 2, CTL_SelectMeasureMode, CTL_Survey, CTL_ResectionResults };
  void Show(int step);
  void CalculateAnew();
  void GoOn(int from);
  void GoBack(int from);
  ScreenT CreateStep(int step);
  const Ptr<AppConfigModel> m_config{new AppConfigModel};
  SetupSettingsC m_setupSettings;
  const GUI::LockSetupCmdExecuteC m_noOtherSetup;
  const TBLEx::FirstFaceC m_firstFace;
  Ptr<AppModel> m_model;
  ODM::DbApplicationRefC m_stored;  // the record of the new station
  bool m_wasControlOnly = false;    // before the settings
};

class StationRecordsC : public DbManager {
 public:
  StationRecordsC(ResectionResultsModel* model, ODM::DbApplicationRefC& stored)
      : DbManager(model, {L"StationWizard", WZD_APP_ID}), m_stored(stored) {}

 protected:
  void OnStored(const ODM::DbApplicationRefC& record, const ODM::DbTPSInstrumentSetupRefC&) override {
    m_stored = record;
  }

 private:
  ODM::DbApplicationRefC& m_stored;
};

// Nobody else may measure while the station changes.
class StartTesterC : public UTLEx::TotalStationTesterC {
 public:
  bool CanExecute() const override {
    TPI::InstrumentInfoC instrument;
    if (instrument.Get() && !(instrument.GetCapabilities() & TPI::CAP_Distance)) {
      if (!IsQuiet()) GUI::ShowHostMessage(MESSAGE_NoDistanceMeter);
      return false;
    }
    constexpr int message = 8001;
    const StringC others = ABL::AppLibrariesC::GetRunning(ABL::APP_FIRST, ABL::APP_LAST);
    if (!others.IsEmpty()) {
      if (!IsQuiet()) GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, message, Text(M_WZD_ERR_APP_RUN_ALONE, others));
      return false;
    }
    return TotalStationTesterC::CanExecute();
  }
};

Application::Application() : StandardAppC(WZD_APP_ID) {
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  AddActivateListener(m_setupSettings);
}

void Application::OnInitApplication() {
  m_config->Load();
  m_model = Ptr<AppModel>(new AppModel(m_config));
  StandardAppC::OnInitApplication();
  Show(CTL_StationInfo);
}

void Application::OnApplicationClosed(int result) {
  if (result != GUI::EC_KEY_CONT) m_model->DeleteImages();
  m_firstFace.TurnBack();
  StandardAppC::OnApplicationClosed(result);
}

Application::ScreenT Application::CreateStep(int step) {
  switch (step) {
    case CTL_StationInfo:
      return std::make_unique<StationInfoController>(*m_model);
    case CTL_SelectMeasureMode:
      return std::make_unique<SelectMeasureModeController>(*m_model);
    case CTL_Survey:
      if (!m_config->IsAutomaticSearch()) return std::make_unique<SurveyControllerBase>(*m_model, m_setupSettings);
      if (IsSingleBandInstrument()) return std::make_unique<SurveyController>(*m_model, m_setupSettings);
      return std::make_unique<SurveyScanController>(*m_model, m_setupSettings);
    default: {
      const auto makeRecords = [this] {
        m_model->ReleaseImages();
        return std::make_unique<StationRecordsC>(m_model.p, m_stored);
      };
      return std::make_unique<ResectionResultsController>(m_model.p, makeRecords,
                                                          ResectionResultsController::OptionsS{.backKey = true});
    }
  }
}

void Application::Show(int step) {
  QTN_ASSERT(Run(step, [=, this] { return CreateStep(step); }));
}

void Application::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CTL_Settings) {
    if (result == GUI::EC_KEY_CONT && GetController(CTL_ResectionResults)) CalculateAnew();
    return;
  }
  result == GUI::EC_KEY_CONT ? GoOn(id) : GoBack(id);
}

// The settings have changed over the results: the prisms may stand on other known points now.
void Application::CalculateAnew() {
  auto* survey = dynamic_cast<SurveyControllerBase*>(GetController(CTL_Survey));
  const bool isSame = m_wasControlOnly == m_config->FilterControlPoints;
  if (isSame || !survey || !survey->CalculateResection()) m_model->Calculate();
}

void Application::GoOn(int from) {
  switch (from) {
    case CTL_StationInfo:
      return Show(CTL_SelectMeasureMode);
    case CTL_SelectMeasureMode:
      return Show(CTL_Survey);
    case CTL_Survey:
      return Show(CTL_ResectionResults);
    case CTL_ResectionResults:
      ABL::AppLogWriterC::Write(*m_config, ABL::GetMeasJob(), m_stored);
      QTN_ASSERT(m_model->SetSFFilter());
      m_setupSettings.AskForPole(m_model->GetTargetsByHand());
      Close(GUI::EC_KEY_CONT);
  }
}

void Application::GoBack(int from) {
  RemoveController(from);
  switch (from) {
    case CTL_ResectionResults:
      m_model->KeepMatchedReflectors();
      return Show(CTL_Survey);
    case CTL_Survey:
      return Show(CTL_SelectMeasureMode);
    case CTL_SelectMeasureMode:
      return Show(CTL_StationInfo);
    case CTL_StationInfo:
      Close(GUI::EC_KEY_ESC);
  }
}
}

BRANN_APP(WZD::Application, 15031, "WZD_StationWizard", WZD::StartTesterC)
