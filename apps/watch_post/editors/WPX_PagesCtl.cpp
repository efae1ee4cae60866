#include "editors/WPX_PagesCtl.h"

#include "gui/TabbedDialog.h"

namespace WPX {
void PagesCtl::OnTabChange(int newPage, int oldPage) {
  m_seen.insert(oldPage);
  TabbedControllerC::OnTabChange(newPage, oldPage);
}

bool PagesCtl::TakeInput() {
  GUI::TabbedDialogC& tabs = *GetTabbedDialog();
  m_seen.insert(tabs.GetActivePage());
  for (const int i : m_seen)
    if (auto* page = dynamic_cast<GUI::StandardDialogC*>(tabs.GetPage(i)); page && !Check(*page)) {
      tabs.SetActivePage(i);
      return false;
    }
  tabs.UpdateData();
  return true;
}
}
