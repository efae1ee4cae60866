#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace GUIEx {
// a control with others that only count in some of its states. Build it whole: KeepCtrl of the dialog,
// children, then AddToDialog once
class ContainerCtrl {
 public:
  // with its children in order, and theirs; group: one frame around all
  virtual ~ContainerCtrl();
  bool AddToDialog(GUI::StandardDialogC*, bool group = false);
  virtual GUI::CtrlC* FirstChild() = 0;
  virtual GUI::CtrlC* NextChild() = 0;
  virtual void UpdateChildren() = 0;

 protected:
  // kept until the dialog takes it
  struct ChildT {
    int choice;
    GUI::CtrlC* ctrl;
    std::unique_ptr<GUI::CtrlC> kept;
  };

  bool Take(int choice, std::unique_ptr<GUI::CtrlC>);
  static void Show(GUI::CtrlC*, bool shown);
  std::vector<ChildT> m_children;  // by choice, then as added
  size_t m_nextChild = 0;
};

// children count while it is ticked; inverted: while it is not
class CheckBoxContainerCtrl : public ContainerCtrl, public GUI::CheckBoxCtrlC {
 public:
  GUI::CtrlC* FirstChild() override;
  GUI::CtrlC* NextChild() override;
  void UpdateChildren() override;
  explicit CheckBoxContainerCtrl(bool inverted = false);

  template <class T>
  T* AddChild(std::unique_ptr<T> child) {
    T* p = child.get();
    return Take(0, std::move(child)) ? p : nullptr;
  }

  void SetGreyChildren(bool);  // grey instead of hidden
  void SetChecked(bool) override;
  void SetHidden(bool) override;
  bool SetCtrlState(CtrlStateT) override;

 protected:
  void OnOwnEvent(int event) override;

 private:
  bool m_inverted, m_grey = false;
};

// children belong to one choice
class ComboBoxContainerCtrl : public ContainerCtrl, public GUI::ComboLineCtrlC {
 public:
  GUI::CtrlC* FirstChild() override;
  GUI::CtrlC* NextChild() override;
  void UpdateChildren() override;
  ComboBoxContainerCtrl();

  template <class T>
  T* AddChoiceControl(std::unique_ptr<T> child, int choiceId) {
    T* p = child.get();
    return Take(choiceId, std::move(child)) ? p : nullptr;
  }

  bool SelectChoice(int choiceId);
  void SetHidden(bool) override;

 protected:
  void OnOwnEvent(int event) override;
};
}
