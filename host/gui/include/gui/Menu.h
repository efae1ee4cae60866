#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "gui/StandardDialog.h"

namespace GUI {
// list of entries: icon, caption, small description
class GraphMenuDialogC : public BaseDialogC {
 public:
  GraphMenuDialogC();
  bool AddItem(const StringC& icon, const StringC& focusIcon, const StringC& text, const StringC& description,
               // command borrowed, may be null; an id already there is replaced
               UTL::CommandI* command, int id);
  bool RemoveItem(int id);
  int GetItemCount() const;
  void SetSelection(int id);
  int GetSelectedItem() const;  // id of the chosen entry, -1 before; stays valid after closing
  OBS::SubjectC& GetSubject();  // (NC_ONMENU_SELECTION_DONE, id)

  struct ItemT {
    int id;
    StringC icon, focusIcon, text, description;
    UTL::CommandI* command;
  };

  const std::vector<ItemT>& GetItems() const;  // in their order
  int GetSelection() const;                    // the marked entry, -1 without entries
  bool IsItemEnabled(int id) const;            // false: unknown, or its command cannot run now
  bool Choose(int id);                         // what a tap on the entry does. False: not enabled
  bool OnKeyPress(Key) override;               // up and down move the mark, Return chooses
  void OnF1Pressed() override;                 // chooses the marked entry

 protected:
  virtual void OnItemSelected(int id);  // hook. Base: runs the command if any and allowed, then notifies.

 private:  // Overrides typically Close(EC_KEY_CONT) and do no more
  std::vector<ItemT> m_items;
  int m_marked = -1, m_chosen = -1;
  OBS::SubjectC m_subject;
};

// one choice among pictures with name and description
class BitmapTextSelectDialogC : public StandardDialogC {
 public:
  BitmapTextSelectDialogC(int ctrlId, const StringC& prompt);  // ctrlId = item id when bound to a model
  bool AddItem(const StringC& text, const StringC& description, const StringC& picture, int id);
  // F1 confirms; a double tap does the same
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

StringC GetAppResourceUrl(int appId, const StringC& path);
}

namespace GUI {
// scope object; while one lives, the host's own station-setup command refuses
class LockSetupCmdExecuteC {
 public:
  LockSetupCmdExecuteC();
  ~LockSetupCmdExecuteC();
  static bool IsLocked();
};
}
