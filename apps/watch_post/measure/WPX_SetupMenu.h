#pragma once
#include "brannlib/pages/GUIEx_Menus.h"
#include "gui/ComboLine.h"
#include "model/WPX_AppModel.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
// Finds the station: by hand, or from prisms, now or by the calendar. Closes with EC_KEY_CONT after a new station by
// hand.
class SetupMenuCtl : public GUI::ControllerC {
 public:
  explicit SetupMenuCtl(AppModel&);
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnMenu(int event, int entry);
  void StartManualSetup();
  void OnManualSetup(int appId, int command);
  void Refresh();

  AppModel& m_model;
  const Ptr<ResectionModel> m_set{new ResectionModel};
  GUIEx::RadioButtonMenuDialog* m_menu;
  GUI::ComboLineCtrlC* m_next;
  TPI::InstrumentSetupC m_former;
  OBS::ObserverC m_onMenu{this, &SetupMenuCtl::OnMenu}, m_onSetup{this, &SetupMenuCtl::OnManualSetup};
};
}
