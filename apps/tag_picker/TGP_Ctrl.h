#pragma once
#include "TGP_Model.h"
#include "gui/Controller.h"

namespace TGP {
// The menus of the code file, one dialog above the other; a procedure opens on top of them. Dialog ids are their
// levels.
class TGPControllerC : public GUI::ControllerC {
 public:
  explicit TGPControllerC(TGPModelC*);
  void OnInitController() override;
  void OnActiveDialogClosed(int id, int result) override;

 private:
  static constexpr int MAIN_MENU = 0, MAX_DEPTH = 17;
  bool AddMenuDialog(int menu, int selection);
  void AddInputDialog(int procedure);
  void OnMenuSelectionDone(int event, int entry);
  const std::vector<MenuEntryC>* GetEntries(int menu) const;
  void RefuseEntry() const;

  Ptr<TGPModelC> m_model;
  StringC m_path;            // title of the next dialog
  std::vector<int> m_menus;  // of the open levels
  OBS::ObserverC m_chosen;
};
}
