#pragma once
#include "base/Std.h"
#include "gui/AppBase.h"
#include "gui/Model.h"

namespace GUI {
class ControllerC : public AppBaseC, public ModelHandlerC {
 public:
  ControllerC();
  ~ControllerC() override;

  enum WhereToRunFlagT { WTR_Window = 1, WTR_Tab = 2 };

  // hook. Base true. Asked with 1 by SetActiveController, with 2 by AddPage. Overrides test ==2, ==1 or bit
  // 1: pass exactly one flag
  virtual bool CanRun(WhereToRunFlagT) const;
  virtual void OnInitController();  // hook, ONCE, before the first activation
  // hook, when it was CHOSEN: at its first show and at each selection that does not find it on top. Never
  // because something above it went away
  virtual void OnControllerActivated();
  // hook, when its last cover went away: sub-controller, menu, configuration, another app. Base empty
  virtual void OnReturned();
  virtual void OnControllerClosed(int result);  // hook, when it closes; also when its owner is closed over it
  // hooks for a page controller whose tab turns up / away, with the screen's opening and closing; a cover
  // is neither (`FreeStationRounds` starts and stops its position service here). OnReturned passes to the
  // page in front
  virtual void OnPageShown();
  virtual void OnPageHidden();

  // runs before this controller is activated
  template <class T>
  T* AddGuardController(int id, std::unique_ptr<T> guard) {
    T* const added = guard.get();
    return RegisterGuard(id, std::unique_ptr<ControllerC>(std::move(guard))) ? added : nullptr;
  }

  ApplicationC* GetApplication() const;  // null before registration
  // set by registration; page controllers: by AddPage
  AppBaseC* GetParent() const;
  void SetParent(AppBaseC*);
  void AddUserEventHandler(std::unique_ptr<class UserEventHandlerC>);
  // hook; called when a default UserEventHandlerC is installed
  virtual void OnUserEvent(int event, int ctrlId);
  // base: confirms, i.e. closes the page in front with EC_KEY_CONT and validation
  void OnF1Pressed() override;

 private:
  friend class FrameC;
  friend class BaseDialogC;
  void TakeUserEvent(int event, int id);
  bool RegisterGuard(int id, std::unique_ptr<ControllerC>);

  virtual void ShowItems(BaseDialogC&) {}  // bound items, before a dialog refreshes its controls
  std::vector<std::unique_ptr<class UserEventHandlerC>> m_userEventHandlers;
};
}

namespace GUI {
// controller whose controls are bound to its GModelC by id
class GControllerC : public ControllerC {
 public:
  GControllerC();
  ~GControllerC() override;
  bool SetModel(ModelC*) override;
  // control id == item id. ItemsToDialog when it gets its model and at activation, ItemToCtrl when an item changed
  void OnUserEvent(int event, int ctrlId) override;  // CtrlToItem; overrides call it first or last

 private:
  void ShowItems(BaseDialogC&) override;
  void OnItemChanged(int item, int);
  OBS::ObserverC m_itemObserver{this, &GControllerC::OnItemChanged};
};
}
