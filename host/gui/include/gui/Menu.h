#pragma once
#include "base/Std.h"
#include "gui/StandardDialog.h"
#include "base/RefCount.h"

namespace GUI {
class GraphMenuDialogC : public BaseDialogC {    // list of entries: icon, caption, small description
public:
  GraphMenuDialogC();
  bool AddItem(const StringC& icon, const StringC& focusIcon, const StringC& text, const StringC& description,
               UTL::CommandI* command, int id);  // command borrowed, may be null; an id already there is replaced
  bool RemoveItem(int id);  int GetItemCount() const;  void SetSelection(int id);
  int  GetSelectedItem() const;                  // id of the chosen entry, -1 before; stays valid after closing
  OBS::SubjectC& GetSubject();                   // (NC_ONMENU_SELECTION_DONE, id)
protected:
  virtual void OnItemSelected(int id);           // hook. Base: runs the command if any and allowed, then notifies.
};                                               // Overrides typically Close(EC_KEY_CONT) and do no more
class BitmapTextSelectDialogC : public StandardDialogC {  // one choice among pictures with name and description
public:
  BitmapTextSelectDialogC(int ctrlId, const StringC& prompt);   // ctrlId = item id when bound to a model
  bool AddItem(const StringC& text, const StringC& description, const StringC& picture, int id);
  int  GetSelectedId() const;  bool SetSelectedId(int id);      // F1 confirms; a double tap does the same
};
StringC GetAppResourceUrl(int appId, const StringC& path);
}

namespace GUI {
class LockSetupCmdExecuteC {             // scope object; while one lives, the host's own station-setup command refuses
public: LockSetupCmdExecuteC();  ~LockSetupCmdExecuteC();  static bool IsLocked(); };
}
