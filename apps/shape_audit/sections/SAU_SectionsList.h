#pragma once
#include "gui/Controller.h"
#include "gui/ListCtrls.h"
#include "sections/SAU_Section.h"

namespace SAU {
// The list of sections, to choose another current one.
class SectionsListController : public GUI::ControllerC {
 public:
  SectionsListController(SectionsModel&, size_t current);
  size_t GetCurrent() const { return m_current; }
  void OnF1Pressed() override;
  void OnF4Pressed() override;  // takes one away

 private:
  void ShowRows(size_t selected);
  size_t GetRow() const;
  SectionsModel& m_sections;
  size_t m_current;
  GUI::ListMultiColCtrlC* m_list;
  OBS::ObserverC m_onRow{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) OnF1Pressed();
  }};
};
}
