#pragma once
#include "base/Std.h"
#include "gui/Ctrl.h"
#include "gui/FunctionKeys.h"

namespace GUI {
class BaseDialogC : public WidgetC, public FunctionKeyEventI {
 public:
  BaseDialogC();
  ~BaseDialogC() override;
  virtual void OnInitDialog();              // hook, once, before the first show: controls, title, keys
  virtual void OnDialogActivated();         // hook, when it was chosen. Base: RefreshControls
  virtual void RefreshControls();           // hook: model -> controls. Called by the module then, by apps at will
  virtual void OnShow();                    // hook: each time it becomes visible, also when a cover goes away
  virtual void UpdateData();                // hook: controls -> model
  virtual void OnDialogClosed(int result);  // hook
  virtual bool ConfirmClose(bool esc);      // hook, base true
  virtual bool Close(int result, bool validate = false);
  virtual bool OnKeyPress(Key);     // hook. true = the host goes on with the key, false = done with it.
  virtual bool OnKeyReleased(Key);  // Base: DefaultKey, false
  // F1..F6, F7..F12 = user keys, Escape = back, Home = quit, cursor = focus, else the focused control
  void DefaultKey(Key);
  // hooks
  virtual void OnChildFocusGot(int ctrlId);
  virtual void OnChildFocusLost(int ctrlId);
  void SendUserEvent(int event, int id);  // now, to the controller's OnUserEvent, as if the user had acted
  void PostUserEvent(int event, int id);  // the same from the queue; dropped when the dialog is gone by then
  void SetTitle(const StringC&);
  const StringC& GetTitle() const;
  void SetMessageText(const StringC&);         // line at the foot of the page; empty text hides it
  void SetContext(int number, int appId = 0);  // help topic; kept for the front end; -1, 0 = none
  int GetContext() const;
  int GetContextApp() const;
  ControllerC* GetController() const;
  bool IsActive() const;
  int DoModal();                // nested loop; returns the close result
  void OnF1Pressed() override;  // base: confirms, like F1 of a controller

 private:
  friend class FrameC;
  std::shared_ptr<struct DialogT> m_own;
};
}
