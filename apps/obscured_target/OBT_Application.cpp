#include "OBT_Application.h"

#include "OBT_Texts.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "config/OBT_ConfigController.h"
#include "gui/Message.h"
#include "result/OBT_ResultController.h"
#include "survey/OBT_SelectionMenu.h"
#include "survey/OBT_SurveyController.h"

namespace OBT {
ObtApplicationC::ObtApplicationC() : m_configError(this, &ObtApplicationC::ShowConfigError) {
  SetApplId(OBT_APP_ID);
  auto* config = new ConfigModelC;
  auto* pModel = new OBTModelC(config);
  QTN_ASSERT(ModelHandlerC::SetModel(pModel));
  m_reflectorHeight.SetToZero();
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);

  TPI::InstrumentInfoC instrument;
  config->motorised = instrument.Get() && (instrument.GetCapabilities() & (8 | 16));

  AddController(CTL_Config, std::make_unique<ConfigControllerC>(this, config));
  m_configError.Attach(m_subject);
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
}

ObtApplicationC::~ObtApplicationC() = default;

OBTModelC* ObtApplicationC::GetObtModel() const { return dynamic_cast<OBTModelC*>(GetModel()); }

ConfigControllerC* ObtApplicationC::GetConfigController() const {
  return dynamic_cast<ConfigControllerC*>(GetController(CTL_Config));
}

bool ObtApplicationC::CheckRodDefinition(bool showMessages) {
  ConfigControllerC* config = GetConfigController();
  return QTN_ASSERT(config) && config->ValidateRodDefinition(showMessages, true);
}

void ObtApplicationC::OnInitApplication() {
  ApplicationC::OnInitApplication();
  if (CheckRodDefinition(false)) return RunFirstStep();
  QTN_ASSERT(RunController(CTL_Config));
  m_subject.Post(0);  // the message stands over the page that it speaks of
}

void ObtApplicationC::RunFirstStep() {
  const OBTModelC* pModel = GetObtModel();
  if (!QTN_ASSERT(pModel)) return;
  if (pModel->GetConfigModel().useAuxiliaryRod)
    QTN_ASSERT(RunController(CTL_SelectionMenu));
  else
    QTN_ASSERT(RunController(CTL_SurveyPoint));
}

void ObtApplicationC::ShowConfigError(int, int) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, 5305, Text(M_OBT_ERROR_5305));
  CheckRodDefinition(false);  // the focus goes to what is missing
}

std::unique_ptr<GUI::ControllerC> ObtApplicationC::CreateController(int id) {
  OBTModelC* pModel = GetObtModel();
  if (!QTN_ASSERT(pModel)) return nullptr;
  switch (id) {
    case CTL_Config:
      return std::make_unique<ConfigControllerC>(this, &pModel->GetConfigModel());
    case CTL_SelectionMenu:
      return std::make_unique<SelectionMenuControllerC>(pModel);
    case CTL_SurveyPoint:
      return std::make_unique<SurveyControllerC>(*this, pModel, m_reflectorHeight);
    case CTL_ResultPanel:
      return std::make_unique<ResultControllerC>(pModel);
    default:
      return nullptr;
  }
}

bool ObtApplicationC::RunController(int id) {
  if (!GetController(id)) QTN_ASSERT(AddController(id, CreateController(id)));
  return SetActiveController(id, true);
}

void ObtApplicationC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  const OBTModelC* pModel = GetObtModel();
  if (!pModel) return;
  if (result == GUI::EC_KEY_QUIT) {
    Close(result);
    return;
  }
  const bool next = result == GUI::EC_KEY_CONT, back = result == GUI::EC_KEY_ESC;
  if (!next && !back) return;
  switch (id) {
    case CTL_Config:  // opened over a running step it changes nothing here
      if (GetControllerCount() != 1) break;
      if (next)
        RunFirstStep();
      else
        Close(result);
      break;
    case CTL_SelectionMenu:
      if (next)
        QTN_ASSERT(RunController(CTL_SurveyPoint));
      else
        Close(result);
      break;
    case CTL_SurveyPoint:
      if (next) {
        QTN_ASSERT(RunController(CTL_ResultPanel));
        break;
      }
      RemoveController(CTL_SurveyPoint);
      RemoveController(CTL_ResultPanel);
      if (pModel->GetConfigModel().useAuxiliaryRod)
        QTN_ASSERT(RunController(CTL_SelectionMenu));
      else
        Close(result);
      break;
    case CTL_ResultPanel:
      RemoveController(CTL_ResultPanel);
      QTN_ASSERT(RunController(CTL_SurveyPoint));
      break;
  }
}

void ObtApplicationC::OnApplicationClosed(int result) {
  ApplicationC::OnApplicationClosed(result);
  m_reflectorHeight.Restore();
}

void ObtApplicationC::OnSHF1Pressed() { QTN_ASSERT(RunController(CTL_Config)); }

namespace {
const ABL::ApplicationCommandFactoryC<ObtApplicationC, OBT_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15042(int, int) {
  return ABL::RunApplication(std::make_unique<OBT::ObtApplicationC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             OBT::OBT_APP_ID);
}
