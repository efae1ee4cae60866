#pragma once
#include "gui/ComboBox.h"
#include "gui/Controller.h"

namespace GUI {
// The page that a choice opens when its app has none: all its rows, one column. It moves the rows of the box
// themselves.
class ListPageC : public ControllerC, public ActivateSelectionI {
 public:
  explicit ListPageC(ComboBoxDynCtrlC& box) : m_box(box) {}
  BaseDialogC* ActivateSelection() override;
  void OnSelectionDone(int result) override { m_box.OnSelectionDone(result); }
  void OnActiveDialogClosed(int id, int result) override;

 private:
  ComboBoxDynCtrlC& m_box;
  StringC m_unique;
  bool m_none = false;
};
}
