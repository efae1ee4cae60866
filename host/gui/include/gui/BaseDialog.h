#pragma once
#include "base/Std.h"
#include "gui/Ctrl.h"
#include "gui/FunctionKeys.h"

namespace GUI {
// A page on the screen: its controls, its keys, and the way of their values from the model and back. The order of the
// hooks stands in gui/AppBase.h.
class BaseDialogC : public WidgetC, public FunctionKeyEventI {
 public:
  BaseDialogC();
  ~BaseDialogC() override;

  // ---- Hooks

  virtual void OnInitDialog();       // once, before the first show: controls, title, keys
  virtual void OnDialogActivated();  // it was chosen. Base: RefreshControls
  virtual void RefreshControls();    // model -> controls. Apps call it whenever the model has changed
  virtual void OnShow();             // each time it becomes visible, also when a cover goes away
  virtual void UpdateData();         // controls -> model, when the user confirms
  virtual void OnDialogClosed(int result);
  virtual bool ConfirmClose(bool esc);  // as AppBaseC::ConfirmClose. Base: true
  virtual bool Close(int result, bool validate = false);

  // ---- Keys

  void OnF1Pressed() override;  // base: closes with EC_KEY_CONT, validated
  // True: the host goes on with the key; false: done with it. Bases: DefaultKey, false.
  virtual bool OnKeyPress(Key);
  virtual bool OnKeyReleased(Key);
  // F1 to F6; F7 to F12 are the user's keys; Escape goes back, Home quits, the cursor moves the focus; all others go to
  // the control that has it.
  void DefaultKey(Key);

  // ---- Events of its controls

  // Hooks.
  virtual void OnChildFocusGot(int ctrlId);
  virtual void OnChildFocusLost(int ctrlId);
  void SendUserEvent(int event, int id);  // now, to the controller's OnUserEvent, as if the user had acted
  void PostUserEvent(int event, int id);  // the same from the queue; dropped when the dialog is gone by then

  // ---- What stands around the controls

  void SetTitle(const StringC&);
  const StringC& GetTitle() const;
  void SetMessageText(const StringC&);         // line at the foot of the page; empty text hides it
  void SetContext(int number, int appId = 0);  // help topic; -1, 0: none
  int GetContext() const;

  ControllerC* GetController() const;
  bool IsActive() const;
  int DoModal();  // shows it over everything else and waits; answers the close result

 private:
  friend class FrameC;
  std::shared_ptr<struct DialogT> m_own;
};
}
