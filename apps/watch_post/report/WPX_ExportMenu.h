#pragma once
#include "brannlib/pages/GUIEx_Menus.h"
#include "model/WPX_AppModel.h"

namespace WPX {
// The ways in which results and data of the job leave the controller.
class ExportMenuCtl : public GUI::ControllerC {
 public:
  explicit ExportMenuCtl(AppModel&);
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnMenu(int event, int entry);
  AppModel& m_model;
  OBS::ObserverC m_onMenu{this, &ExportMenuCtl::OnMenu};
};
}
