#include "TGP_Ctrl.h"
#include "TGP_Texts.h"
#include "app/StandardApp.h"
#include "brannlib/run/BRANN_App.h"

namespace TGP {
// Codes points from the menus of a code file.
class Application : public ABL::StandardAppC {
 public:
  Application() : StandardAppC(TGP_APP_ID), m_model(new TGPModelC(new ConfigModelC)) {
    m_model->GetConfigModel().Load();
    m_fileError.Attach(m_subject);
  }
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  ScreenT CreateSettings() override { return std::make_unique<ConfigControllerC>(&m_model->GetConfigModel()); }

 private:
  void ShowMenus();
  void ReadFile();  // shows its menus, or the settings and over them what is wrong with it

  const Ptr<TGPModelC> m_model;
  OBS::SubjectC m_subject;
  OBS::ObserverC m_fileError{[this](int, int) { m_model->ShowFileError(); }};
};

void Application::OnInitApplication() {
  StandardAppC::OnInitApplication();
  ConfigModelC& config = m_model->GetConfigModel();
  const bool chosen = !config.useDefaultFile && !config.GetPathToFile().IsEmpty();
  if (!chosen) {  // a chosen file that is gone: the default one, if there is one
    config.useDefaultFile = true;
    config.useDefaultFile = !m_model->GetPathToFile().IsEmpty();
    QTN_ASSERT(config.Store());
  }
  if (chosen || config.useDefaultFile)
    ReadFile();
  else
    OnSHF1Pressed();
}

void Application::ShowMenus() {
  RemoveController(CTL_Main);
  QTN_ASSERT(Run(CTL_Main, [this] { return std::make_unique<TGPControllerC>(m_model.Get()); }));
}

void Application::ReadFile() {
  if (m_model->ReadCodeFile()) return ShowMenus();
  OnSHF1Pressed();
  m_subject.Post(0);
}

void Application::OnActiveControllerClosed(int id, int result) {
  if (id == CTL_Main && m_model->next.menu != 0) return ShowMenus();
  StandardAppC::OnActiveControllerClosed(id, result);
  if (id == CTL_Main || result == GUI::EC_KEY_QUIT) return;
  if (result == GUI::EC_KEY_CONT) {
    m_model->GetConfigModel().startNext = m_model->next = {};
    ReadFile();
  } else if (m_model->codeFile.GetMainMenu().empty()) {
    Close(GUI::EC_KEY_QUIT);
  } else if (!GetController(CTL_Main)) {
    ShowMenus();
  }
}
}

BRANN_APP(TGP::Application, 15004, "TagPicker")
