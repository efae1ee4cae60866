#pragma once
#include "brannlib/pages/GUIEx_Menus.h"
#include "lists/HVR_EditLine.h"

namespace HVR {
// A new line, or one that is there? Closes with 1 when the user has chosen.
class WelcomeControllerC : public GUI::ControllerC {
 public:
  WelcomeControllerC();
  bool WantsNewLine() const;

 private:
  GUIEx::RadioButtonMenuDialog* m_menu;
};

// Shows a line and lets the user choose another one. Closes with 1 when it can be gone on with: it is the model's line
// then.
class SelectLineControllerC : public GUI::ControllerC {
 public:
  SelectLineControllerC(ModelC&, LineListIteratorC&);
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF5Pressed() override;

 private:
  void Refresh();
  ModelC& m_model;
  LineListIteratorC& m_lines;
  GUI::ComboLineCtrlC *m_line = nullptr, *m_description = nullptr, *m_operator = nullptr;
  std::optional<LineSummaryC> m_summary;
  OBS::ObserverC m_onLine{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) Refresh();
  }};
};
}
