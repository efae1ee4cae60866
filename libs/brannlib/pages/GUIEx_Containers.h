#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace GUIEx {
// A control with others that only count in some of its states. Build it whole: the dialog keeps the control, it gets
// its children, then AddToDialog once.
class ContainerCtrl {
 public:
  virtual ~ContainerCtrl();
  // With its children in order, and with theirs. group: one frame around all.
  bool AddToDialog(GUI::StandardDialogC*, bool group = false);
  virtual GUI::CtrlC* FirstChild() = 0;  // null: none, or no more
  virtual GUI::CtrlC* NextChild() = 0;
  virtual void UpdateChildren() = 0;  // shows those that count now

 protected:
  struct ChildT {
    int choice;
    GUI::CtrlC* ctrl;
    std::unique_ptr<GUI::CtrlC> kept;  // until the dialog takes it
  };

  bool Take(int choice, std::unique_ptr<GUI::CtrlC>);
  static void Show(GUI::CtrlC*, bool shown);
  std::vector<ChildT> m_children;  // by choice, then as added
  size_t m_nextChild = 0;
};

// A tick whose children count while it is set; inverted: while it is not.
class CheckBoxContainerCtrl : public ContainerCtrl, public GUI::CheckBoxCtrlC {
 public:
  explicit CheckBoxContainerCtrl(bool inverted = false);

  template <class T>
  T* AddChild(std::unique_ptr<T> child) {
    T* p = child.get();
    return Take(0, std::move(child)) ? p : nullptr;
  }

  void SetGreyChildren(bool);  // grey instead of hidden
  GUI::CtrlC* FirstChild() override;
  GUI::CtrlC* NextChild() override;
  void UpdateChildren() override;
  void SetChecked(bool) override;
  void SetHidden(bool) override;
  bool SetCtrlState(CtrlStateT) override;

 protected:
  void OnOwnEvent(int event) override;

 private:
  bool m_inverted, m_grey = false;
};

// A choice with children for each of its entries.
class ComboBoxContainerCtrl : public ContainerCtrl, public GUI::ComboLineCtrlC {
 public:
  ComboBoxContainerCtrl();

  template <class T>
  T* AddChoiceControl(std::unique_ptr<T> child, int choiceId) {
    T* p = child.get();
    return Take(choiceId, std::move(child)) ? p : nullptr;
  }

  bool SelectChoice(int choiceId);
  GUI::CtrlC* FirstChild() override;
  GUI::CtrlC* NextChild() override;
  void UpdateChildren() override;
  void SetHidden(bool) override;

 protected:
  void OnOwnEvent(int event) override;
};
}
