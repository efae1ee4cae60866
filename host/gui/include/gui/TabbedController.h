#pragma once
#include "base/Std.h"
#include "gui/Controller.h"

namespace GUI {
// owns one TabbedDialogC, made by the constructor
class TabbedControllerC : public ControllerC {
 public:
  TabbedControllerC();
  ~TabbedControllerC() override;
  TabbedDialogC* GetTabbedDialog() const;  // registered as a dialog; GetActiveDialog returns it too
  // before the base OnInitController; survey controllers bring their own
  bool ReplaceTabbedDialog(std::unique_ptr<TabbedDialogC>);

  template <class T>
  T* AddPage(std::unique_ptr<T> page, const StringC& caption, const StringC& icon = {}) {
    T* const added = page.get();
    return RegisterPage(std::unique_ptr<ControllerC>(std::move(page)), caption, icon) ? added : nullptr;
  }

  // a CONTROLLER as page; null = refused. Its active dialog is what shows
  ControllerC* GetPage(int index) const;
  ControllerC* GetActivePage() const;
  // hook, before the change; the BASE makes the change: an override that returns without it refuses. Also
  // called OnPageSwitch, OnPageChange
  virtual void OnTabChange(int newPage, int oldPage);

 private:
  bool RegisterPage(std::unique_ptr<ControllerC>, const StringC& caption, const StringC& icon);
};
}
