/*
 * Solves a point against a line in a section; SetValues replaces every result, so an object can be
 * used again.
 */
#include "causeway/setout/CW_PointLineCalc.h"

namespace CW {
void PointLineCalcC::SetValues(const RCL::DoubleC& offset1, const RCL::DoubleC& height1, const RCL::DoubleC& offset2,
                               const RCL::DoubleC& height2, const RCL::DoubleC& offset, const RCL::DoubleC& height) {
  const RCL::DoubleC width = offset2 - offset1, rise = height2 - height1;
  const double length = std::hypot(width.GetDbl(), rise.GetDbl());
  const double side = width < 0.0 ? -1 : 1;  // the line runs from left to right
  m_slope = length > 0 ? RCL::DoubleC(std::atan2(side * width.GetDbl(), side * rise.GetDbl())) : RCL::DoubleC();
  m_lineHeight = height1 + (offset - offset1) * (rise / width);
  m_vertical = m_lineHeight - height;
  m_horizontal = offset1 + (height - height1) * (width / rise) - offset;
  // With `side`, swapping the line's points changes nothing. Line (0,0) to (4,3), point (0,5): 4 *
  // 5 / 5 = 4 above.
  m_perpendicular = (width * (height - height1) - rise * (offset - offset1)) * side / length;
}
}
