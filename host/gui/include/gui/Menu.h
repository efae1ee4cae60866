#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "gui/StandardDialog.h"

namespace GUI {
// A menu: entries with a picture and a caption, of which the user chooses one.
class GraphMenuDialogC : public BaseDialogC {
 public:
  GraphMenuDialogC();

  struct ItemT {
    int id;
    StringC icon, focusIcon, text, description;
    UTL::CommandI* command;
  };

  // ---- Entries

  // An id already there is replaced. The command is borrowed and may be null; while it cannot run, the entry is grey.
  bool AddItem(const StringC& icon, const StringC& focusIcon, const StringC& text, const StringC& description,
               UTL::CommandI* command, int id);
  bool RemoveItem(int id);
  int GetItemCount() const;
  const std::vector<ItemT>& GetItems() const;  // in their order
  bool IsItemEnabled(int id) const;            // false: unknown, or its command cannot run now

  // ---- The marked one and the chosen one

  void SetSelection(int id);
  int GetSelection() const;     // the marked entry, -1 without entries
  int GetSelectedItem() const;  // id of the chosen entry, -1 before; stays valid after closing
  bool Choose(int id);          // what a tap on the entry does. False: not enabled
  OBS::SubjectC& GetSubject();  // (CE_MenuChosen, id)

  bool OnKeyPress(Key) override;  // up and down move the mark, Return chooses
  void OnF1Pressed() override;    // chooses the marked entry

 protected:
  // Hook. Base: runs the command if any and allowed, then notifies. Menus that only lead on close with EC_KEY_CONT.
  virtual void OnItemSelected(int id);

 private:
  std::vector<ItemT> m_items;
  int m_marked = -1, m_chosen = -1;
  OBS::SubjectC m_subject;
};

// One choice, and below it the picture and the description of what is chosen. F1 confirms.
class BitmapTextSelectDialogC : public StandardDialogC {
 public:
  BitmapTextSelectDialogC(int ctrlId, const StringC& prompt);  // ctrlId: item id when bound to a model
  bool AddItem(const StringC& text, const StringC& description, const StringC& picture, int id);
  int GetSelectedId() const;
  bool SetSelectedId(int id);

 private:
  struct ItemT {
    int id;
    StringC description, picture;
  };

  void ShowChoice();
  std::vector<ItemT> m_items;
  class ComboLineCtrlC* m_choice;
  class ImageCtrlC* m_picture;
  class TextCtrlC* m_description;
  OBS::ObserverC m_onChoice{[this](int, int) { ShowChoice(); }};
};

// A file in the app's resources, as pictures of controls want it.
StringC GetAppResourceUrl(int appId, const StringC& path);

// While one lives, the host's own station-setup command refuses.
class LockSetupCmdExecuteC {
 public:
  LockSetupCmdExecuteC();
  ~LockSetupCmdExecuteC();
  static bool IsLocked();
};
}
