#pragma once
#include "base/Std.h"
#include "gui/AppBase.h"
#include "gui/Model.h"

namespace GUI {
class ControllerC : public AppBaseC, public ModelHandlerC {
public:
  ControllerC();  ~ControllerC() override;
  enum WhereToRunFlagT { WTR_Window = 1, WTR_Tab = 2 };
  virtual bool CanRun(WhereToRunFlagT) const;  // hook. Base true. Asked with 1 by SetActiveController, with 2 by AddPage.
                                               // Overrides test ==2, ==1 or bit 1: pass exactly one flag
  virtual void OnInitController();             // hook, ONCE, before the first activation
  virtual void OnControllerActivated();        // hook, when it was CHOSEN: at its first show and at each selection that does
                                               // not find it on top. Never because something above it went away
  virtual void OnReturned();                   // hook, when its last cover went away: sub-controller, menu, configuration,
                                               // another app. Base empty
  virtual void OnControllerClosed(int result); // hook, when it closes; also when its owner is closed over it
  virtual void OnPageShown();  virtual void OnPageHidden();  // hooks for a page controller whose tab turns up / away, with the
                                               // screen's opening and closing; a cover is neither (`FreeStationRounds` starts
                                               // and stops its position service here). OnReturned passes to the page in front
  template<class T> T* AddGuardController(int id, std::unique_ptr<T> guard) {  // runs before this controller is activated
    T* const added = guard.get();
    return RegisterGuard(id, std::unique_ptr<ControllerC>(std::move(guard))) ? added : nullptr;
  }
  ApplicationC* GetApplication() const;        // null before registration
  AppBaseC*     GetParent() const;  void SetParent(AppBaseC*);  // set by registration; page controllers: by AddPage
  void AddUserEventHandler(std::unique_ptr<class UserEventHandlerC>);
  virtual void OnUserEvent(int event, int ctrlId);  // hook; called when a default UserEventHandlerC is installed
  void OnF1Pressed() override;                 // base: confirms, i.e. closes the page in front with EC_KEY_CONT and validation
private:
  friend class FrameC;  friend class BaseDialogC;
  void TakeUserEvent(int event, int id);
  bool RegisterGuard(int id, std::unique_ptr<ControllerC>);
  virtual void ShowItems(BaseDialogC&) {}      // bound items, before a dialog refreshes its controls
  std::vector<std::unique_ptr<class UserEventHandlerC>> m_userEventHandlers;
};
}

namespace GUI {
class GControllerC : public ControllerC {       // controller whose controls are bound to its GModelC by id
public:
  GControllerC();  ~GControllerC() override;
  bool SetModel(ModelC*) override;
  // control id == item id. ItemsToDialog when it gets its model and at activation, ItemToCtrl when an item changed
  void OnUserEvent(int event, int ctrlId) override;   // CtrlToItem; overrides call it first or last
private:
  void ShowItems(BaseDialogC&) override;
  void OnItemChanged(int item, int);
  OBS::ObserverC m_itemObserver{this, &GControllerC::OnItemChanged};
};
}
