#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "gui/Menu.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace GUIEx {
// What RadioButtonMenuDialog tells its observers: (event, id)
enum MenuEventT {
  MENU_Confirmed = 2004,  // by F1
  MENU_Shown = 2005,      // id 0: the page is in front
  MENU_Chosen = 2006,     // an entry
};

// A page with one choice among a few. Controls added between entries stand under the entry before them.
class RadioButtonMenuDialog : public GUI::StandardDialogC {
 public:
  explicit RadioButtonMenuDialog(bool closeOnF1 = false);
  GUI::RadioButtonCtrlC* AddItem(const StringC& text, int id);
  int GetSelectedId() const;  // -1: none
  bool SelectItem(int id);
  bool EnableItem(int id, bool = true);
  void ShowItem(int id, bool shown);  // what is hidden is not chosen either
  // What F1 confirmed is selected the next time, as long as it exists. exitId: an entry that only leaves the menu, and
  // is not remembered.
  void RememberChoice(unsigned appId, unsigned key, int exitId = -1);
  OBS::SubjectC& GetSubject();  // MenuEventT
  void OnInitDialog() override;
  void OnDialogActivated() override;
  void OnF1Pressed() override;

 private:
  GUI::RadioButtonCtrlC* Find(int id) const;
  void OnItem(int event, int id);
  void SelectFirst();
  bool Restore();
  void Store();
  bool m_closeOnF1;
  unsigned m_appId = 0, m_key = 0;
  int m_exitId = -1;
  std::vector<GUI::RadioButtonCtrlC*> m_items;
  OBS::SubjectC m_subject;
  OBS::ObserverC m_observer{this, &RadioButtonMenuDialog::OnItem};
};

// A menu of numbered entries; digits choose, too. Subclasses add theirs in OnInitDialog, then call the base.
class MenuDialog : public GUI::DialogC {
 public:
  explicit MenuDialog(int appId);
  void AddItem(const StringC& text, int id);
  bool EnableItem(int id);
  bool DisableItem(int id);
  bool SelectItem(int id);
  int GetSelectedItemId() const;     // -1: none
  OBS::SubjectC& GetEventSubject();  // (7, id) chosen, (2000, 0) the page is in front
  void OnInitDialog() override;
  void OnDialogActivated() override;
  bool OnKeyPress(GUI::Key) override;
  void OnF1Pressed() override;

 private:
  friend class MenuItemCtrl;
  class MenuItemCtrl* Find(int id) const;
  bool SetEnabled(int id, bool);
  void Choose();
  bool TypeDigit(int digit);
  int m_appId, m_selected = -1, m_typed = 0;
  size_t m_digits = 0, m_digitCount = 0;
  GUI::LayoutC* m_column;
  std::vector<class MenuItemCtrl*> m_items;
  OBS::SubjectC m_subject;
};

// A screen with a menu of pictures with their names. It closes with EC_KEY_CONT when one is chosen.
class GraphMenuControllerC : public GUI::ControllerC {
 public:
  struct EntryT {
    int Id;
    StringC Text;
    // Of the app: res/GraphMenu/<Picture>.svg, and <Picture>Focus.svg for the marked entry.
    const char* Picture;
  };

  GraphMenuControllerC(int appId, const StringC& title, const std::vector<EntryT>&);
  int GetSelectedItem() const;  // -1: none was chosen

 private:
  GUI::GraphMenuDialogC* m_menu;
  OBS::ObserverC m_onChosen;
};
}
