#pragma once
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"

namespace WPX {
// Pages to type on. What one of them lacks counts also when somebody has left it.
class PagesCtl : public GUI::TabbedControllerC {
 public:
  void OnTabChange(int newPage, int oldPage) override;

 protected:
  bool TakeInput();  // false: told, and the page with the fault is shown
  // False: told. Base: each line has its value.
  virtual bool Check(GUI::StandardDialogC& page) const { return page.ConfirmInput(); }

 private:
  std::set<int> m_seen;  // the lines of others are still empty
};
}
