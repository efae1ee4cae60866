#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "stakeout/WHK_LayoutModel.h"

namespace WHK {
// Which stake comes next, on the line or in one of the grids. It begins with the one that was staked last.
class LayoutDialogC : public GUI::StandardDialogC {
 public:
  explicit LayoutDialogC(LayoutModelC&);
  void OnInitDialog() override;
  void OnF2Pressed() override { Step(m_point, 1); }
  void OnF3Pressed() override { Step(m_point, -1); }
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  bool TakeNumber();  // into the model. False: the user knows what is wrong
  void ShowPrevious();

 private:
  GUI::ComboLineCtrlC* AddNumber(unsigned caption);
  void Step(GUI::ComboLineCtrlC*, double by);
  bool IsWithin(GUI::ComboLineCtrlC*, double number);
  void ShowKind(int kind);  // its limits, and where the instrument stands in it
  LayoutModelC& m_model;
  const bool m_isGrid;
  GUI::ComboLineCtrlC *m_previous = nullptr, *m_kind = nullptr, *m_line = nullptr, *m_point = nullptr,
                      *m_setupLine = nullptr, *m_setupPoint = nullptr, *m_setupOffset = nullptr;
  OBS::ObserverC m_onKind{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowKind(m_kind->GetComboBoxInputCtrl()->GetSelectedId());
  }};
};

// The place of the stake, when the user knows it better.
class LayoutInputCoordDialogC : public GUI::StandardDialogC {
 public:
  explicit LayoutInputCoordDialogC(LayoutModelC&);
  void OnF1Pressed() override;

 private:
  LayoutModelC& m_model;
  GUI::ComboLineCtrlC *m_pEasting = nullptr, *m_pNorthing = nullptr, *m_pHeight = nullptr;
};
}
