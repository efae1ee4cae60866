#pragma once
#include "app/StandardApp.h"

namespace GUIEx {
// An app for one measuring system whose picture menus (GraphMenuControllerC) lead to its screens. An entry has the id
// of what it opens: a screen of the app, or from FIRST_COMMAND on a command of the host, after which its menu is there
// again. The app begins with Show(CTL_MainMenu) and ends with that menu.
class MenuAppC : public ABL::StandardAppC {
 public:
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  static constexpr int CTL_MainMenu = 0, FIRST_COMMAND = 100;

  explicit MenuAppC(int appId);
  void Show(int id);
  // A menu or another screen.
  virtual ScreenT Create(int id) = 0;
  // What is shown after a screen, or after a menu in which nothing was chosen.
  virtual int GetNext(int id, int result) const = 0;
};
}
