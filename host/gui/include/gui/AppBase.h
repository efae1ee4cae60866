#pragma once
#include "base/Std.h"
#include "gui/FunctionKeys.h"

// How applications, controllers and dialogs come and go
//
// Selection is a stack. An owner (application or controller) keeps its shown children as a stack. Selecting one puts it
// on top; closing it shows the one beneath. So the settings can open over any step, and closing them returns to that
// step.
//
// Activated means chosen. A child is activated when it is selected and does not lie on top already:
//   controller  OnInitController (once), its guards, OnControllerActivated, then its active dialog
//   dialog      OnInitDialog (once), OnDialogActivated, whose base calls RefreshControls, OnShow
//
// Returning is no activation. When what covered a page goes away, the page stands as it was left, with all that was
// typed:
//   OnActiveControllerClosed(id, result) of the owner, OnReturned of the application and the controller
// A message box brings no hook at all.
//
// In front, after either of them, come OnShown of the controller and OnShow of the dialog: who shows what others change
// reads it there.
//
// Closing. Close(result, true) asks ConfirmClose first, with EC_KEY_QUIT also that of all beneath, and then, unless the
// user goes back or quits, calls UpdateData of the active dialog. Close(result) does neither: for handlers that have
// stored already. The closed object's own hooks run at once, innermost first. Its owner hears of it when the event that
// caused the close has returned, so the owner may remove it there, and register another one under the same id.
//
// Afterwards the top of the owner's stack shows. When nothing is left, a controller closes itself with the same result;
// an application selects once more what closed last, or closes if that is gone.
namespace GUI {
// An owner of controllers and dialogs, which it shows one above the other: what applications and controllers have in
// common.
class AppBaseC : public FunctionKeyEventI {
 public:
  AppBaseC();
  ~AppBaseC() override;

  // ---- Children, by numbers of the owner's choice

  // Ownership passes in every case. Null: refused, because a child with this id is still open; the new one is destroyed
  // already. One that has closed makes room.
  template <class T>
  T* AddController(int id, std::unique_ptr<T> controller, bool show = false) {
    T* const added = controller.get();
    return Register(id, std::unique_ptr<ControllerC>(std::move(controller)), show) ? added : nullptr;
  }

  template <class T>
  T* AddDialog(int id, std::unique_ptr<T> dialog, bool show = false) {
    T* const added = dialog.get();
    return Register(id, std::unique_ptr<BaseDialogC>(std::move(dialog)), show) ? added : nullptr;
  }

  ControllerC* GetController(int id) const;  // null when none
  BaseDialogC* GetDialog(int id) const;
  int GetControllerCount() const;
  // The id is free at once. The object lives until none of its code runs any more.
  void RemoveController(int id);
  void RemoveDialog(int id);

  // ---- Selection

  bool SetActiveController(int id, bool show = true);  // false: none registered, or its CanRun(1) says no
  // Shows the controller, which is made when there is none. False: nothing was made, or it says no.
  bool Run(int id, const std::function<std::unique_ptr<ControllerC>()>& make);
  bool SetActiveDialog(int id, bool show = true);

  ControllerC* GetActiveController() const;
  int GetActiveControllerID() const;  // -1 when none
  BaseDialogC* GetActiveDialog() const;
  int GetActiveDialogID() const;  // -1 when none
  bool IsActive() const;          // this owner is on screen: selected, and all owners above it too

  // ---- Closing

  virtual bool Close(int result, bool validate = false);  // hook and operation; false: refused, it stays open
  // Hook, asked when validating. Esc: the user goes back; else he goes on or quits, and what runs is finished. False:
  // stay. Base: the active dialog's ConfirmClose; for an application true.
  virtual bool ConfirmClose(bool esc);

  // Hooks: a child has closed and its own hooks have run. An application's or controller's flow from step to step
  // stands here. EC_KEY_QUIT goes up by itself only through the base.
  virtual void OnActiveDialogClosed(int id, int result);
  virtual void OnActiveControllerClosed(int id, int result);

  // ---- Identity and texts

  virtual void SetApplId(int appId);  // the application id of this object and, by default, of its texts
  void SetTextApplId(int appId);
  int GetTextApplId() const;  // without an own one: of the owner above
  // Given to dialogs that have none.
  void SetTitle(const StringC&);
  const StringC& GetTitle() const;

  void AddActivateListener(std::unique_ptr<class ActivateListenerI>);  // owned
  void AddActivateListener(ActivateListenerI&);                        // borrowed; forgets itself on destruction

 private:
  friend class FrameC;
  bool Register(int id, std::unique_ptr<ControllerC>, bool show);
  bool Register(int id, std::unique_ptr<BaseDialogC>, bool show);
  std::shared_ptr<struct OwnerT> m_own;
};

// Hears when the application or controller that it was added to comes to the front and goes. An owner's listeners hear
// of the one before those of its screens, and of the other after them: each finds what it left.
class ActivateListenerI {
 public:
  ActivateListenerI() = default;

  ActivateListenerI(const ActivateListenerI&) {}

  virtual ~ActivateListenerI();
  virtual void OnActivated() = 0;
  virtual void OnDeactivated() = 0;  // covered by another application, or closed

 private:
  friend class FrameC;
  const std::shared_ptr<char> m_life = std::make_shared<char>();
};
}
