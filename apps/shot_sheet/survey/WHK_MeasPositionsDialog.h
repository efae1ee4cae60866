#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "survey/WHK_BaseModel.h"

namespace WHK {
// A line of the host that shows a part of the present measurement, by its number. Null: there is none.
enum HostLineT {
  HL_PointId = 230,
  HL_Easting = 405,
  HL_Height = 408,
  HL_HeightDifference = 409,
  HL_HorizontalDistance = 410,
  HL_Northing = 412,
  HL_ReflectorHeight = 421,
  HL_Hz = 489,
  HL_Vertical = 490,
  HL_SlopeDistance = 491
};
GUI::ComboLineCtrlC* AddHostLine(GUI::StandardDialogC&, const BaseModelC&, HostLineT);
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
