#pragma once
#include "gui/TabbedController.h"

namespace WPX {
// Pages to type on. A line that lacks its value counts also on a page that somebody has left.
class PagesCtl : public GUI::TabbedControllerC {
 public:
  void OnTabChange(int newPage, int oldPage) override;

 protected:
  bool TakeInput();  // false: told, and the page with that line is shown

 private:
  std::set<int> m_seen;  // the lines of others are still empty
};
}
