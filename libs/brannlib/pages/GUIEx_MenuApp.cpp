#include "brannlib/pages/GUIEx_MenuApp.h"

#include "app/Registry.h"
#include "app/SystemState.h"
#include "brannlib/pages/GUIEx_Menus.h"

namespace GUIEx {
MenuAppC::MenuAppC(int appId) : StandardAppC(appId) {
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
}

void MenuAppC::Show(int id) {
  QTN_ASSERT(Run(id, [=, this] { return Create(id); }));
}

void MenuAppC::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  const auto* menu = dynamic_cast<GraphMenuControllerC*>(GetController(id));
  if (menu && result == GUI::EC_KEY_CONT) {
    const int chosen = menu->GetSelectedItem();
    Show(chosen < FIRST_COMMAND ? chosen : id);
    if (chosen >= FIRST_COMMAND) ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(chosen);
    return;
  }
  if (id == CTL_MainMenu) {
    Close(result);
    return;
  }
  RemoveController(id);
  Show(GetNext(id, result));
}
}
