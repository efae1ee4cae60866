#include "VIZ_Factories.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "files/VIZ_ExchangeFiles.h"
#include "gui/Message.h"
#include "job/VIZ_Backup.h"
#include "measure/GblMeasurement.h"
#include "measure/TblMeasurement.h"
#include "model/VIZ_BaseSurveyModel.h"
#include "model/VIZ_NationalGrid.h"
#include "panel/VIZ_BeginPanel.h"

namespace VIZ {
ControllerFactoryI::~ControllerFactoryI() = default;
std::unique_ptr<GUI::ControllerC> ControllerFactoryI::CreateSetupController(BaseSurveyModelC*) { return {}; }

ControllerFactoryContainerC* ControllerFactoryContainerC::Instance() {
  static auto& factories = *new ControllerFactoryContainerC;  // the modules register once, the app may start often
  return &factories;
}
ControllerFactoryI* ControllerFactoryContainerC::GetActiveFactory() const {
  return ABL::QuerySystemState() ? GetGpsFactory() : GetTpsFactory();
}

// Job, station, survey. Whoever leaves the survey finds the files for the office and a copy of the job.
class VizProtocolAppC : public ABL::StandardAppC {
 public:
  VizProtocolAppC() : StandardAppC(VIZ_APP_ID) {}

  void OnInitApplication() override {
    StandardAppC::OnInitApplication();
    m_config->Load();
    m_common = new BaseSurveyModelC(m_config, Ptr<ABL::SurveyModelC>(new TBL::SurveyModelC),
                                    Ptr<ABL::SurveyModelC>(new GBL::SurveyModelC));
    QTN_ASSERT(Run(CTL_BeginPanel,
                   [this] { return std::make_unique<BeginPanelControllerC>(m_common.p, [this] { OnJobEdited(); }); }));
    if (AreExchangeFilesOutdated()) WriteResults(true);
  }

  void OnActiveControllerClosed(int id, int result) override {
    const bool isSurvey = id == CTL_SurveyTps || id == CTL_SurveyGps;
    const bool goesOn = result == GUI::EC_KEY_CONT, isOtherSystem = isSurvey && m_surveys.IsMeasSysChange(id, result);
    const bool isSetupLeft = id == CTL_TpsSetup && !goesOn && result != EC_GoOnWithGps;
    // Whoever gives the setup up may come from the satellites.
    const bool isOver = (isSurvey && !isOtherSystem) || (isSetupLeft && GetController(CTL_SurveyGps)) ||
                        (result == GUI::EC_KEY_QUIT && HoldsJob());  // the settings lie above it
    StandardAppC::OnActiveControllerClosed(id, result);
    switch (id) {
      case CTL_Settings:
        if (goesOn) UseNationalGrid(m_config->GetNationalGridName(), true);
        break;
      case CTL_BeginPanel:
        if (goesOn) {
          UseNationalGrid(m_config->GetNationalGridName(), false);
          RunSurvey();
        } else if (result == GUI::EC_KEY_ESC) {
          Close(result);
        }
        break;
      case CTL_TpsSetup:
        RemoveController(id);  // each setup begins with what holds then
        m_isSetUp = m_isSetUp || goesOn;
        if (goesOn || result == EC_GoOnWithGps)
          RunSurvey();
        else if (result == GUI::EC_KEY_ESC)
          GoBackToJob();
        break;
      case CTL_SurveyTps:
      case CTL_SurveyGps:
        if (isOtherSystem)
          RunSurvey();
        else if (result != GUI::EC_KEY_QUIT)
          GoBackToJob();
        break;
    }
    if (isOver) WriteResults();  // its boxes open over the next page, else the survey would begin anew beneath them
  }

 protected:
  ScreenT CreateMain() override { return nullptr; }
  ScreenT CreateSettings() override { return std::make_unique<ConfigControllerC>(m_config.p); }
  bool HoldsJob() const override {  // until its files are written
    return GetController(CTL_SurveyTps) || GetController(CTL_SurveyGps);
  }
  void OnJobEdited() override {  // the office gets points as they were corrected after the survey
    if (!HoldsJob() && HasExchangeFiles()) WriteResults(true);
  }

 private:
  enum ControllerT { CTL_BeginPanel = 1, CTL_TpsSetup, CTL_SurveyTps, CTL_SurveyGps };

  // With the instrument in use; a total station is set up first.
  void RunSurvey() {
    const bool gps = m_surveys.GetGnssTpsCtrl(CTL_SurveyTps) == CTL_SurveyGps;
    ControllerFactoryI* factory = ControllerFactoryContainerC::Instance()->GetActiveFactory();
    if (!factory) {
      GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(gps ? M_VIZ_NO_GPS_MODULE : M_VIZ_NO_TPS_MODULE));
      QTN_ASSERT(SetActiveController(CTL_BeginPanel, true));
    } else if (!gps && !m_isSetUp) {
      QTN_ASSERT(Run(CTL_TpsSetup, [&] { return factory->CreateSetupController(m_common.p); }));
    } else {
      QTN_ASSERT(
          Run(gps ? CTL_SurveyGps : CTL_SurveyTps, [&] { return factory->CreateSurveyController(m_common.p, false); }));
    }
  }

  void GoBackToJob() {
    RemoveController(CTL_SurveyGps);
    RemoveController(CTL_SurveyTps);
    m_isSetUp = false;
    QTN_ASSERT(SetActiveController(CTL_BeginPanel, true));
  }
  void WriteResults(bool areRenewed = false) const {
    WriteExchangeFiles(*m_config, areRenewed);
    if (BackUpJob()) CopyExchangeFiles();
  }

  Ptr<ConfigModelC> m_config{new ConfigModelC};
  Ptr<BaseSurveyModelC> m_common;
  ABL::MeasSysSelectorC m_surveys{this, CTL_SurveyGps, CTL_SurveyTps};
  bool m_isSetUp = false;  // a total station, in this survey
};
}

BRANN_APP(VIZ::VizProtocolAppC, 15028, "VIZ_Vireo")
