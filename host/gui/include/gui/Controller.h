#pragma once
#include "base/Std.h"
#include "gui/AppBase.h"
#include "gui/Model.h"

namespace GUI {
// One step of an app: its dialogs, its keys and its model. It may show sub-controllers above itself. The order of the
// hooks stands in gui/AppBase.h.
class ControllerC : public AppBaseC, public ModelHandlerC {
 public:
  ControllerC();
  ~ControllerC() override;

  enum WhereToRunFlagT { WTR_Window = 1, WTR_Tab = 2 };

  // ---- Hooks

  // Asked with WTR_Window before it is selected, with WTR_Tab before it becomes a page. Base: true.
  virtual bool CanRun(WhereToRunFlagT) const;
  virtual void OnInitController();  // ONCE, before the first activation
  // It was CHOSEN: never because something above it went away.
  virtual void OnControllerActivated();
  // Its last cover went away: sub-controller, menu, settings, another app. Base empty.
  virtual void OnReturned();
  // It is in front, chosen or back again, and so is its page: here it reads what it shows. What was typed and not
  // stored stays. Base empty.
  virtual void OnShown();
  virtual void OnControllerClosed(int result);  // also when its owner is closed over it
  // For a page controller: its tab turns up or away, with the screen's opening and closing too. A cover is neither.
  virtual void OnPageShown();
  virtual void OnPageHidden();

  // Called when a default UserEventHandlerC is installed.
  virtual void OnUserEvent(int event, int ctrlId);
  void AddUserEventHandler(std::unique_ptr<class UserEventHandlerC>);
  // Base: confirms, as F1 of the dialog does: closes the page in front with EC_KEY_CONT, validated.
  void OnF1Pressed() override;

  // ---- Its place

  // The guard runs before each activation of this controller. Closed with another result than EC_KEY_CONT it closes
  // this controller too.
  template <class T>
  T* AddGuardController(int id, std::unique_ptr<T> guard) {
    T* const added = guard.get();
    return RegisterGuard(id, std::unique_ptr<ControllerC>(std::move(guard))) ? added : nullptr;
  }

  ApplicationC* GetApplication() const;  // null before registration
  // Set by registration; of a page controller by AddPage.
  AppBaseC* GetParent() const;

 private:
  friend class FrameC;
  friend class BaseDialogC;
  void TakeUserEvent(int event, int id);
  bool RegisterGuard(int id, std::unique_ptr<ControllerC>);

  virtual void ShowItems(BaseDialogC&) {}  // bound items, before a dialog refreshes its controls
  std::vector<std::unique_ptr<class UserEventHandlerC>> m_userEventHandlers;
};

// A controller whose controls are bound to the items of its GModelC: a control shows the item that has its id, and its
// input goes back there.
class GControllerC : public ControllerC {
 public:
  GControllerC();
  ~GControllerC() override;
  bool SetModel(ModelC*) override;
  void OnUserEvent(int event, int ctrlId) override;  // stores the input; overrides call it first or last

 private:
  void ShowItems(BaseDialogC&) override;
  void OnItemChanged(int item, int);
  OBS::ObserverC m_itemObserver{this, &GControllerC::OnItemChanged};
};
}
