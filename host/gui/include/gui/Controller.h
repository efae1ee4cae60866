#pragma once
#include "base/Std.h"
#include "gui/AppBase.h"
#include "gui/Model.h"

namespace GUI {
class ControllerC : public AppBaseC, public ModelHandlerC {
public:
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
  template<class T> T* AddGuardController(int id, std::unique_ptr<T>) { VIREO_TODO(); }  // runs before this controller is activated
  ApplicationC* GetApplication() const;        // null before registration
  AppBaseC*     GetParent() const;  void SetParent(AppBaseC*);  // set by registration; page controllers: by AddPage
  void AddUserEventHandler(std::unique_ptr<class UserEventHandlerC>);
  virtual void OnUserEvent(int event, int ctrlId);  // hook; called when a default UserEventHandlerC is installed
};
}

namespace GUI {
class GControllerC : public ControllerC {       // controller whose controls are bound to its GModelC by id
public:
  // control id == item id. ItemsToDialog when it gets its model and at activation, ItemToCtrl when an item changed
  void OnUserEvent(int event, int ctrlId) override;   // CtrlToItem; overrides call it first or last
};
}
