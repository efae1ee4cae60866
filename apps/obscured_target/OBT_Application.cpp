/*
 * Runs a measuring application as a chain of screens: an optional selection menu, the survey, then
 * the result. A rod that passes CheckRod leads straight to the first step; otherwise the settings
 * open first, and the chain starts when they close with the continue key. A closed screen reports
 * to OnActiveControllerClosed, which picks the next one. The steps work on one shared model, whose
 * configuration also decides whether the menu takes part.
 */
#include "OBT_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "config/OBT_ConfigController.h"
#include "model/OBT_Model.h"
#include "result/OBT_ResultController.h"
#include "survey/OBT_SelectionMenu.h"
#include "survey/OBT_SurveyController.h"

namespace OBT {
namespace {
// These ids share one switch with CTL_Settings in OnActiveControllerClosed, so they must stay
// distinct from it.
enum StepT { STEP_SelectionMenu = 2, STEP_Survey, STEP_Result };
}

// Measures a point that no reflector can stand on: with two or three reflectors on a rod whose tip touches it.
class ObtApplicationC : public ABL::StandardAppC {
 public:
  ObtApplicationC();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override;
  bool LosesSights() const override {  // until all reflectors have given their point
    const Ptr<RodPointC> first = m_model->GetRodContainer().GetRod(0)->GetPoint(0);
    return first && first->measurement.IsValid();
  }

 private:
  void ShowStep(int id);  // made on its first run
  ScreenT CreateStep(int id);
  void ShowFirstStep();

  const Ptr<OBTModelC> m_model;
  ReflectorHeightC m_reflectorHeight;
  OBS::SubjectC m_subject;
  OBS::ObserverC m_configError;
};

ObtApplicationC::ObtApplicationC()
    : StandardAppC(OBT_APP_ID),
      m_model(new OBTModelC(new ConfigModelC)),
      // the message stands over the page that it speaks of
      m_configError([this](int, int) {
        // Without a settings screen the cast yields null and no message comes.
        if (auto* settings = dynamic_cast<ConfigControllerC*>(GetController(CTL_Settings))) settings->ConfirmRod();
      }) {
  QTN_ASSERT(ModelHandlerC::SetModel(m_model.Get()));
  ConfigModelC& config = m_model->GetConfigModel();
  config.Load();
  TPI::InstrumentInfoC instrument;
  // Set after Load, so the instrument decides whatever Load brought. Either capability is enough,
  // and a failed Get gives false.
  config.motorised = instrument.Get() && (instrument.GetCapabilities() & (TPI::CAP_Motors | TPI::CAP_Aiming));
  m_configError.Attach(m_subject);
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  AddActivateListener(m_reflectorHeight);
}

void ObtApplicationC::OnInitApplication() {
  StandardAppC::OnInitApplication();
  const ConfigModelC& config = m_model->GetConfigModel();
  if (CheckRod(config.reflectorCount, config.rod) == RodFaultT::None) return ShowFirstStep();
  // The settings must be opened before the post, since the observer looks for CTL_Settings to run
  // its check on.
  OnSHF1Pressed();
  m_subject.Post(0);
}

void ObtApplicationC::ShowFirstStep() {
  ShowStep(m_model->GetConfigModel().useAuxiliaryRod ? STEP_SelectionMenu : STEP_Survey);
}

ObtApplicationC::ScreenT ObtApplicationC::CreateSettings() {
  return std::make_unique<ConfigControllerC>(&m_model->GetConfigModel());
}

ObtApplicationC::ScreenT ObtApplicationC::CreateStep(int id) {
  switch (id) {
    case STEP_SelectionMenu:
      return std::make_unique<SelectionMenuControllerC>(m_model.Get());
    case STEP_Survey:
      return std::make_unique<SurveyControllerC>(m_model.Get(), m_reflectorHeight);
    default:
      return std::make_unique<ResultControllerC>(m_model.Get());
  }
}

void ObtApplicationC::ShowStep(int id) {
  QTN_ASSERT(Run(id, [=, this] { return CreateStep(id); }));
}

void ObtApplicationC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  const bool next = result == GUI::EC_KEY_CONT, back = result == GUI::EC_KEY_ESC;
  if (!next && !back) return;
  switch (id) {
    case CTL_Settings:
      if (GetControllerCount() > 0) break;  // opened over a running step
      // F1 in the settings closes with this result only after ConfirmRod has passed.
      if (next)
        ShowFirstStep();
      else
        Close(result);
      break;
    case STEP_SelectionMenu:
      if (next)
        ShowStep(STEP_Survey);
      else
        Close(result);
      break;
    case STEP_Survey:
      if (next) {
        // The survey is not removed here, so coming back from the result runs the same controller
        // again.
        ShowStep(STEP_Result);
        break;
      }
      // Both go, so that a later survey and result are built anew by CreateStep.
      RemoveController(STEP_Survey);
      RemoveController(STEP_Result);
      if (m_model->GetConfigModel().useAuxiliaryRod)
        ShowStep(STEP_SelectionMenu);
      else
        Close(result);
      break;
    case STEP_Result:
      // Continue and escape both lead back to the survey. With the old result removed, the next
      // one is built from the model as it is then.
      RemoveController(STEP_Result);
      ShowStep(STEP_Survey);
      break;
  }
}

void ObtApplicationC::OnApplicationClosed(int result) {
  StandardAppC::OnApplicationClosed(result);
  m_reflectorHeight.Restore();
}
}

BRANN_APP(OBT::ObtApplicationC, 15042, "OBT_VeiledPoint")
