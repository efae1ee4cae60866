#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"

namespace GUI {
class TabbedDialogC : public BaseDialogC {
 public:
  TabbedDialogC();
  ~TabbedDialogC() override;

  template <class T>
  T* AddPage(std::unique_ptr<T> page, const StringC& caption, const StringC& iconUrl = {}) {
    return InsertPage(GetPageCount(), std::move(page), caption, iconUrl);
  }  // null: its id is there already (0 and -1 may repeat)

  template <class T>
  T* InsertPage(int index, std::unique_ptr<T> page, const StringC& caption, const StringC& iconUrl = {}) {
    T* const added = page.get();
    return Insert(index, std::unique_ptr<BaseDialogC>(std::move(page)), caption, iconUrl) ? added : nullptr;
  }

  bool RemovePage(int index);  // destroys the page after the running notification
  int GetPageCount() const;
  BaseDialogC* GetPage(int index) const;
  BaseDialogC* GetDialogForId(int id, int* index = nullptr) const;  // page by its dialog id, null when absent
  BaseDialogC* GetShownPage() const;                                // the page in front, null while the map shows
  // in code too OnTabChange runs
  int GetActivePage() const;
  bool SetActivePage(int index);
  // page stays, its tab is not offered (HeightTraverse); other indices stay
  bool SetTabInvisible(int index, bool invisible = true);
  bool IsTabInvisible(int index) const;
  const StringC& GetPageCaption(int index) const;
  const StringC& GetPageIcon(int index) const;

  template <class T>
  T* SetMapCtrl(std::unique_ptr<T> map) {  // the map beside the pages
    T* const view = map.get();
    PlaceMap(std::move(map), view);
    return view;
  }

  GeospatialViewCtrlC* GetMapCtrl() const;
  // its tab, the last one, has no page number. False without a map
  bool ShowMap(bool shown = true);
  bool IsMapShown() const;
  virtual void OnTabChange(int newTab, int oldTab);  // hook, before the change; THE BASE MAKES IT
  // of all pages that were shown
  void RefreshControls() override;
  void UpdateData() override;
  bool ConfirmClose(bool esc) override;  // asks the page in front
  // the page in front gets it first
  bool OnKeyPress(Key) override;
  bool OnKeyReleased(Key) override;

 private:
  friend class FrameC;
  friend class TabbedControllerC;

  struct PageT {
    BaseDialogC* dialog;  // null for a page controller
    std::unique_ptr<ControllerC> controller;
    StringC caption, icon;
    bool invisible = false;
  };

  bool Insert(int index, std::unique_ptr<BaseDialogC>, const StringC& caption, const StringC& iconUrl);
  void Insert(int index, std::unique_ptr<PageT>);
  void PlaceMap(std::unique_ptr<WidgetC>, GeospatialViewCtrlC*);
  bool HasPage(int index) const;
  ControllerC* GetPageController(int index) const;
  ControllerC* GetActivePageController() const;
  void BeginVisit();  // every page is activated again at its next turn
  std::vector<std::unique_ptr<PageT>> m_pages;
  int m_active = 0;
  GeospatialViewCtrlC* m_map = nullptr;
  bool m_mapShown = false;
};
}
