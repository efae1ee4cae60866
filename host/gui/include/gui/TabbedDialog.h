#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"

namespace GUI {
class TabbedDialogC : public BaseDialogC {
 public:
  template<class T> T* AddPage(std::unique_ptr<T>, const StringC& caption, const StringC& iconUrl = {}) { VIREO_TODO(); }  // null: its id is there already (0 and -1 may repeat)
  template<class T> T* InsertPage(int index, std::unique_ptr<T>, const StringC& caption, const StringC& iconUrl = {}) { VIREO_TODO(); }
  bool RemovePage(int index);                 // destroys the page after the running notification
  int GetPageCount() const;  BaseDialogC* GetPage(int index) const;
  BaseDialogC* GetDialogForId(int id, int* index = nullptr) const;        // page by its dialog id, null when absent
  int GetActivePage() const;  bool SetActivePage(int index);              // in code too OnTabChange runs
  bool SetTabInvisible(int index, bool invisible = true);                 // page stays, its tab is not offered (HeightTraverse); other indices stay
  template<class T> T* SetMapCtrl(std::unique_ptr<T>) { VIREO_TODO(); }  GeospatialViewCtrlC* GetMapCtrl() const;    // the map beside the pages
  virtual void OnTabChange(int newTab, int oldTab);                       // hook, before the change; THE BASE MAKES IT
};
}
