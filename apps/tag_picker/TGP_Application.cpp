#include "TGP_Application.h"

#include "TGP_Ctrl.h"
#include "TGP_Texts.h"
#include "app/Registry.h"

namespace TGP {
Application::Application() : m_fileError([this](int, int) { GetTgpModel().ShowFileError(); }) {
  SetApplId(TGP_APP_ID);
  m_fileError.Attach(m_subject);
}

void Application::OnInitApplication() {
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  auto* config = new ConfigModelC;
  auto* model = new TGPModelC(config);
  QTN_ASSERT(ModelHandlerC::SetModel(model));
  ConfigControllerC(this, config);  // reads the stored settings
  ApplicationC::OnInitApplication();

  const bool chosen = !config->useDefaultFile && !config->GetPathToFile().IsEmpty();
  if (!chosen) {  // a chosen file that is gone: the default one, if there is one
    config->useDefaultFile = true;
    config->useDefaultFile = !model->GetPathToFile().IsEmpty();
    QTN_ASSERT(config->StoreConfigData());
  }
  if (!chosen && !config->useDefaultFile)
    ShowConfiguration();
  else if (model->ReadCodeFile())
    ShowMenus();
  else
    AskForFile();
}

void Application::ShowMenus() {
  RemoveController(CTL_Tgp);
  QTN_ASSERT(AddController(CTL_Tgp, std::make_unique<TGPControllerC>(&GetTgpModel())));
  QTN_ASSERT(SetActiveController(CTL_Tgp, true));
}
void Application::ShowConfiguration() {
  if (!GetController(CTL_Configuration))
    AddController(CTL_Configuration, std::make_unique<ConfigControllerC>(this, &GetTgpModel().GetConfigModel()));
  QTN_ASSERT(SetActiveController(CTL_Configuration, true));
}
void Application::AskForFile() {
  ShowConfiguration();
  m_subject.Post(0);
}
void Application::OnSHF1Pressed() { ShowConfiguration(); }

void Application::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  TGPModelC& model = GetTgpModel();
  if (id == CTL_Tgp) {
    if (model.next.menu != 0)
      ShowMenus();
    else
      Close(result);
    return;
  }
  RemoveController(CTL_Configuration);
  if (result == GUI::EC_KEY_CONT) {
    model.GetConfigModel().startNext = model.next = {};
    if (model.ReadCodeFile())
      ShowMenus();
    else
      AskForFile();
  } else if (result == GUI::EC_KEY_QUIT || model.codeFile.GetMainMenu().empty()) {
    Close(GUI::EC_KEY_QUIT);
  } else if (!GetController(CTL_Tgp)) {
    ShowMenus();
  }
}

namespace {
const ABL::ApplicationCommandFactoryC<Application, TGP_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15004(int, int) {
  return ABL::RunApplication(std::make_unique<TGP::Application>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             TGP::TGP_APP_ID);
}
