#pragma once
#include "app/Registry.h"
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/Menu.h"

namespace ABL {
class SkylidDlgHelperC;
}

namespace CW {
// May a command of the extras menu run now? For the factories that an application registers under 5001 to 5091.
class ExtraMenuExecTesterC : public ABL::DefaultExecuteTesterC {
 public:
  bool CanExecute() const override;
};

// The extras of the active method and of the coding page. It closes with the id of the chosen one.
class ExtrasMenuControllerC : public GUI::ControllerC {
 public:
  explicit ExtrasMenuControllerC(const ABL::SkylidDlgHelperC* coding);
  static bool IsEmpty(const ABL::SkylidDlgHelperC* coding);  // nothing can run now
  // Does what was chosen; `screen` shows the pages that this needs. False: the menu closed without a choice
  static bool Run(int chosen, GUI::AppBaseC& screen, ABL::SkylidDlgHelperC* coding);

 private:
  GUI::GraphMenuDialogC* m_menu;
  OBS::ObserverC m_onChosen{[this](int, int id) { Close(id); }};
};
}
