/*
 * Ties length lines to doubles held by reference, which must outlive the page; NAN fails the > 0
 * test and so becomes 0.
 */
#include "OBT_DistanceLines.h"

namespace OBT {
GUI::ComboLineCtrlC* AddDistanceLine(ABL::SettingsPageC& page, TextTokenT caption, double& value) {
  return page.AddLength(
      Text(caption), 0, LONGEST_ROD, [&value] { return value > 0 ? value : NAN; },
      [&value](double shown) { value = shown > 0 ? shown : 0; });
}

double ReadDistance(GUI::ComboLineCtrlC* line) {
  const double shown = line->GetDistanceInputCtrl()->GetValue();
  return shown > 0 ? shown : 0;
}
}
