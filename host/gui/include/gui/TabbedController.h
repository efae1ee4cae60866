#pragma once
#include "base/Std.h"
#include "gui/Controller.h"

namespace GUI {
// A controller whose screen has tabs. A page may be a dialog, added to GetTabbedDialog(), or a controller of its own,
// added here: its active dialog shows.
class TabbedControllerC : public ControllerC {
 public:
  TabbedControllerC();
  ~TabbedControllerC() override;

  TabbedDialogC* GetTabbedDialog() const;  // made by the constructor; GetActiveDialog answers it too
  // Before OnInitController of the base.
  bool ReplaceTabbedDialog(std::unique_ptr<TabbedDialogC>);

  // Null: its CanRun(WTR_Tab) refused.
  template <class T>
  T* AddPage(std::unique_ptr<T> page, const StringC& caption, const StringC& /*iconUrl*/ = {}) {
    T* const added = page.get();
    return RegisterPage(std::unique_ptr<ControllerC>(std::move(page)), caption) ? added : nullptr;
  }

  // Null where the page is a dialog.
  ControllerC* GetPage(int index) const;
  ControllerC* GetActivePage() const;

  // Hook, before the change; THE BASE MAKES IT: an override that returns without it refuses.
  virtual void OnTabChange(int newPage, int oldPage);

 private:
  bool RegisterPage(std::unique_ptr<ControllerC>, const StringC& caption);
};
}
