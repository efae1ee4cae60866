#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"

namespace GUI {
class StandardDialogC;

// Pages side by side under tabs, and perhaps a map. Each page is a dialog, or a controller of its own
// (gui/TabbedController.h).
class TabbedDialogC : public BaseDialogC {
 public:
  TabbedDialogC();
  ~TabbedDialogC() override;

  // ---- Pages, numbered from 0

  // Null: a page with its dialog id is there already (0 and -1 may repeat). Tabs show the caption, not the icon.
  template <class T>
  T* AddPage(std::unique_ptr<T> page, const StringC& caption, const StringC& iconUrl = {}) {
    return InsertPage(GetPageCount(), std::move(page), caption, iconUrl);
  }

  template <class T>
  T* InsertPage(int index, std::unique_ptr<T> page, const StringC& caption, const StringC& /*iconUrl*/ = {}) {
    T* const added = page.get();
    return Insert(index, std::unique_ptr<BaseDialogC>(std::move(page)), caption) ? added : nullptr;
  }

  bool RemovePage(int index);  // destroys the page after the running notification
  int GetPageCount() const;
  BaseDialogC* GetPage(int index) const;
  BaseDialogC* GetDialogForId(int id, int* index = nullptr) const;  // page by its dialog id, null when absent
  const StringC& GetPageCaption(int index) const;
  // The page stays, its tab is not offered; the other numbers stay too.
  bool SetTabInvisible(int index, bool invisible = true);
  bool IsTabInvisible(int index) const;

  // ---- The page in front

  int GetActivePage() const;
  bool SetActivePage(int index);                     // OnTabChange runs, as when the user does it
  BaseDialogC* GetShownPage() const;                 // null while the map shows
  virtual void OnTabChange(int newTab, int oldTab);  // hook, before the change; THE BASE MAKES IT

  // ---- The map beside the pages; its tab is the last one and has no page number

  template <class T>
  T* SetMapCtrl(std::unique_ptr<T> map) {
    T* const view = map.get();
    PlaceMap(std::move(map), view);
    return view;
  }

  GeospatialViewCtrlC* GetMapCtrl() const;
  bool ShowMap(bool shown = true);  // false without a map
  bool IsMapShown() const;

  // For keys that take the values of all pages, as StandardDialogC::ConfirmInput. False: the page that lacks something
  // has come up. check: what is asked instead; it tells the user as well.
  bool ConfirmInput(const std::function<bool(StandardDialogC&)>& check = {});

  // ---- Calls of the framework

  // Of all pages that the user has seen, as ConfirmInput.
  void RefreshControls() override;
  void UpdateData() override;
  bool ConfirmClose(bool esc) override;  // asks the page in front
  // The page in front gets it first.
  bool OnKeyPress(Key) override;
  bool OnKeyReleased(Key) override;

 private:
  friend class FrameC;
  friend class TabbedControllerC;

  struct PageT {
    BaseDialogC* dialog;  // null for a page controller
    std::unique_ptr<ControllerC> controller;
    StringC caption;
    bool invisible = false;
  };

  bool Insert(int index, std::unique_ptr<BaseDialogC>, const StringC& caption);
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
