#pragma once
#include "app/HostNumbers.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "survey/WHK_BaseModel.h"

namespace WHK {
// A line of the host that shows a part of the present measurement, by its number. Null: there is none.
GUI::ComboLineCtrlC* AddHostLine(GUI::StandardDialogC&, const BaseModelC&, ABL::HostLineT);
void ShowNumber(GUI::ComboLineCtrlC*, double value);  // NaN: empty; null: nothing to do
void LimitToPointId(GUI::ComboLineCtrlC&);            // what a text line takes

// The page of targets that are measured in both faces. Its title says which face comes next.
class MeasPositionsDialogC : public GUI::StandardDialogC {
 public:
  // titlePattern: a text with the number of the face, "Sun, face %d"
  MeasPositionsDialogC(BaseModelC&, const StringC& titlePattern);
  void AddCounts();  // of the shots in each face, in one frame
  void RefreshControls() override;

 private:
  BaseModelC& m_model;
  StringC m_strTitlePattern;
  GUI::ComboLineCtrlC* m_counts[2] = {};
};
}
