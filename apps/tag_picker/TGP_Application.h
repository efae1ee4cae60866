#pragma once
#include "TGP_Model.h"
#include "gui/Application.h"

namespace TGP {
enum ControllerIdT { CTL_Tgp = 1, CTL_Configuration = 2 };

class Application : public GUI::ApplicationC, public GUI::ModelHandlerC {  // codes points from the menus of a code file
 public:
  Application();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnSHF1Pressed() override;

 private:
  TGPModelC& GetTgpModel() const { return dynamic_cast<TGPModelC&>(*GetModel()); }
  void ShowMenus();
  void ShowConfiguration();
  void AskForFile();  // the settings, and over them what is wrong with the file
  OBS::SubjectC m_subject;
  OBS::ObserverC m_fileError;
};
}
