#pragma once
#include "cutsheet/KNM_StakedPoints.h"
#include "gui/ComboLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"

namespace KNM {
// How the exported cut sheet looks.
struct CutsheetDefinitionS {
  enum SeparatorT { SEP_Comma = 0, SEP_Blank = 1, SEP_Tab = 2, SEP_Semicolon = 3 };
  StringC name;
  double created = 0;
  int separator = SEP_Comma;
  bool hasTitles = true;
  std::array<int, 37> columns = {};  // ColumnT
  size_t GetWidth() const;           // up to the last column that is in use
};

KNM_API CutsheetDefinitionS LoadCutsheet();  // nothing stored: the default one
KNM_API bool StoreCutsheet(const CutsheetDefinitionS&);

// Changes the definition, and stores it, when it is confirmed.
class CutsheetDefinitionControllerC : public GUI::ControllerC {
 public:
  explicit CutsheetDefinitionControllerC(CutsheetDefinitionS&);
  void OnInitController() override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 private:
  void ShowColumns(const std::array<int, 37>&);
  CutsheetDefinitionS& m_definition;
  std::vector<GUI::ComboLineCtrlC*> m_columns;
  GUI::StandardDialogC* m_page = nullptr;
};
}
