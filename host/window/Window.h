#pragma once
#include "FrontEnd.h"
#include "SitePanel.h"

namespace WND {
// The program's window: the screen of the controller and, beside it, the simulated site.
class WindowC : public QWidget {
 public:
  WindowC();
  void Run();  // until it is closed
  ScreenViewC& GetScreen() { return m_screen; }

 protected:
  void closeEvent(QCloseEvent*) override;

 private:
  ScreenViewC m_screen;
  SitePanelC m_site;
  FrontEndC m_frontEnd;
};
}
