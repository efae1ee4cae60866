#pragma once
#include "cutsheet/KNM_CutsheetDefinition.h"
#include "gui/Controller.h"

namespace KNM {
// A line a point, in Windows-1252. An existing file is replaced once the new one is complete. False: nothing has
// changed.
KNM_API bool WriteCutsheet(const StringC& path, const CutsheetDefinitionS&, std::span<const StakedPointS* const>);

// Where to and which points. F3 chooses the columns, F5 the codes.
class ExportControllerC : public GUI::ControllerC {
 public:
  explicit ExportControllerC(StakedPointsC&);
  void OnInitController() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnF5Pressed() override;

 private:
  enum { CTL_Definition = 1, CTL_CodeFilter = 2 };
  StakedPointsC& m_points;
  CutsheetDefinitionS m_definition;
  class PageC;
  PageC* m_page = nullptr;
};
}
