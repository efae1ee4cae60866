#pragma once
#include "brannlib/pickers/GUIEx_StyleSheetLines.h"
#include "gui/Controller.h"
#include "report/SAU_OutputLines.h"

namespace SAU {
// Makes a report: as XML, or what a stylesheet makes of it. Pictures taken since the results were opened go beside it.
class ReportController : public GUI::ControllerC {
 public:
  explicit ReportController(AppModel&);
  void OnF1Pressed() override;
  void OnSHF1Pressed() override;  // what goes into it
  void OnActiveControllerClosed(int id, int result) override;

 private:
  AppModel& m_model;
  std::unique_ptr<GUIEx::StyleSheetLinesC> m_sheet;
  GUIEx::FileComboLineCtrlC* m_sheets;
  std::unique_ptr<OutputLinesC> m_output;
};
}
