#include "TBU_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "gui/Message.h"
#include "panel/TBU_BeginPanel.h"
#include "protocol/TBU_Communicator.h"
#include "survey/TBU_GpsSurvey.h"
#include "survey/TBU_TpsSurvey.h"

namespace TBU {
// Links the office program on this machine with the instruments: first the job and its project, then the survey.
class DeskLinkApplicationC : public ABL::StandardAppC {
 public:
  DeskLinkApplicationC() : StandardAppC(TBU_APP_ID) {}
  void OnInitApplication() override {
    m_model = new DeskLinkModelC;
    DriverTasC& tas = m_model->GetCommunicator().GetDriverTas();
    m_onProgram.Attach(tas.GetSubject());
    m_onFront.Attach(tas.GetSubject());
    m_onFront.Attach(m_model->GetCommunicator().GetDriverTps().GetSubject());
    m_onFront.Attach(m_model->GetCommunicator().GetDriverGps().GetSubject());
    StandardAppC::OnInitApplication();
    QTN_ASSERT(RunController(CTL_BeginPanel));
  }
  void OnActiveControllerClosed(int id, int result) override;
  bool Close(int result, bool validate = false) override;

 protected:
  ScreenT CreateSettings() override { return CreateConfigController(&m_model->GetConfig()); }
  // The survey goes into the project of its job. The panel before it opens that of any.
  bool HoldsJob() const override { return GetController(CTL_SurveyTps) || GetController(CTL_SurveyGps); }
  bool GoesOnInOtherJob() const override { return true; }

 private:
  enum ControllerIdT { CTL_BeginPanel = 1, CTL_SurveyTps, CTL_SurveyGps };
  bool RunController(int id);
  bool RunSurvey() {  // with the instrument that Tabuloplan wants, also when it isn't there: the user reads why
    const bool isWanted = std::exchange(m_isWanted, false);
    return RunController(isWanted ? m_oCtrlSelector.GetCtrlMeasSysNew()
                                  : m_oCtrlSelector.GetGnssTpsCtrl(CTL_SurveyTps));
  }
  void ChangeInstrument(int system);

  Ptr<DeskLinkModelC> m_model;
  ABL::MeasSysSelectorC m_oCtrlSelector{this, CTL_SurveyGps, CTL_SurveyTps};
  bool m_isClosing = false, m_isWanted = false;
  OBS::ObserverC m_onProgram{[this](int event, int system) {
    if (event == LE_Program) ChangeInstrument(system);
  }},
      m_onFront{[this](int event, int system) {
        if (event != LE_ToFront) return;
        if (system) ChangeInstrument(system);
        RestoreHostWindow(*m_model);
      }};
};

bool DeskLinkApplicationC::RunController(int id) {
  // The survey won't open, and a message says why.
  if (id == CTL_SurveyTps && !TBL::MeasurementC::CheckSensor(false)) RestoreHostWindow(*m_model);
  return Run(id, [this, id]() -> ScreenT {
    if (id == CTL_SurveyTps) return std::make_unique<TpsSurveyCtrlC>(m_model.Get());
    if (id == CTL_SurveyGps) return std::make_unique<GpsSurveyControllerC>(m_model.Get());
    return std::make_unique<BeginPanelControllerC>(m_model.Get());
  });
}

void DeskLinkApplicationC::ChangeInstrument(int system) {
  const int id = GetActiveControllerID();
  const bool isOther = id == (system == ABL::SystemStateC::MS_Tps ? CTL_SurveyGps : CTL_SurveyTps);
  if (!isOther && id != CTL_BeginPanel) return;
  if (!ABL::SystemStateC::Instance()->SetMeasSys(ABL::SystemStateC::MeasSysT(system))) return;
  m_isWanted = true;
  if (isOther) GetController(id)->Close(EC_OtherInstrument);
}

void DeskLinkApplicationC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || id == CTL_Settings) return;
  const bool isSurvey = id == CTL_SurveyTps || id == CTL_SurveyGps;
  const bool isOtherSystem = isSurvey && m_oCtrlSelector.IsMeasSysChange(id, result);
  if (isSurvey) RemoveController(id);
  if (id == CTL_BeginPanel && result != GUI::EC_KEY_CONT)
    Close(result);
  else if (id == CTL_BeginPanel || isOtherSystem || result == EC_OtherInstrument)
    QTN_ASSERT(RunSurvey());
  else if (isSurvey)
    QTN_ASSERT(RunController(CTL_BeginPanel));
}

bool DeskLinkApplicationC::Close(int result, bool validate) {
  constexpr int question = 8002, closeSeconds = 60;
  DriverTasC& tas = m_model->GetCommunicator().GetDriverTas();
  if (!std::exchange(m_isClosing, true) && tas.IsRegistered() &&
      GUI::Ask(question, Text(M_TBU_CLOSE_DESKLINK_CONFIRMATION))) {
    if (!WaitWithBox(Text(I_TBU_CLOSING), closeSeconds, [&](auto done) { tas.CloseProject(done); })) tas.GiveUp();
    tas.Quit();
  }
  return StandardAppC::Close(result, validate);
}
}

BRANN_APP(TBU::DeskLinkApplicationC, 15036, "TBU_DeskLink")
