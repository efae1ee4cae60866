#pragma once
#include "gui/Controller.h"
#include "gui/ListCtrls.h"
#include "sections/SAU_Section.h"

namespace SAU {
// The list of sections. Its row is the current section when it closes with EC_KEY_CONT.
class SectionsListController : public GUI::ControllerC {
 public:
  SectionsListController(SectionsModel&, size_t current);
  size_t GetCurrent() const;
  void OnF1Pressed() override;
  void OnF4Pressed() override;  // takes one away

 private:
  void ShowRows(size_t current);
  SectionsModel& m_sections;
  GUI::ListMultiColCtrlC* m_list;
  OBS::ObserverC m_onRow{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) OnF1Pressed();
  }};
};
}
