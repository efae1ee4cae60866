#pragma once
#include "base/Std.h"
#include "gui/FunctionKeys.h"

namespace GUI {
class AppBaseC : public FunctionKeyEventI {
 public:
  AppBaseC();
  ~AppBaseC() override;

  // registry. Ownership passes in every case: a refused object is destroyed at once, so keep no pointer to it.
  // An id whose holder is not open is free: the old one is removed first. Null = refused, the holder is still open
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
  void RemoveController(int id);  // unregister and delete, at the end of the turn
  void RemoveDialog(int id);

  // selection
  bool SetActiveController(int id, bool show = true);  // false: none registered, or its CanRun(1) says no
  // Shows the controller, which is made when there is none. False: nothing was made, or it says no.
  bool Run(int id, const std::function<std::unique_ptr<ControllerC>()>& make);
  bool SetActiveDialog(int id, bool show = true);
  // -1 when none
  ControllerC* GetActiveController() const;
  int GetActiveControllerID() const;
  BaseDialogC* GetActiveDialog() const;
  int GetActiveDialogID() const;
  bool IsActive() const;  // this owner is on screen: selected, and all owners above it too

  // closing
  virtual bool Close(int result, bool validate = false);  // hook and operation; false = refused, stays open
  // hook, asked when validating. Base: the active dialog's ConfirmClose; for an application: true
  virtual bool ConfirmClose(bool esc);

  // reports from children (hooks; base bodies do nothing, the module does the default afterwards)
  virtual void OnActiveDialogClosed(int id, int result);
  virtual void OnActiveControllerClosed(int id, int result);
  // where an app hands the base the id alone, after its own handling, it means RemoveController(id) or RemoveDialog(id)

  // identity and texts
  virtual void SetApplId(int appId);  // the application id of this object and, by default, of its texts
  void SetTextApplId(int appId);
  int GetTextApplId() const;
  // given to dialogs that have none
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

class ActivateListenerI {
 public:
  ActivateListenerI() = default;

  ActivateListenerI(const ActivateListenerI&) {}

  virtual ~ActivateListenerI();
  virtual void OnActivated() = 0;    // its application or controller came to the front
  virtual void OnDeactivated() = 0;  // it was covered by another application, or closed

 private:
  friend class FrameC;
  const std::shared_ptr<char> m_life = std::make_shared<char>();
};
}
