#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"

namespace CW {
// A point and the straight line through two others, all in the plane of a section: offsets to the right, heights up.
// What cannot be computed is undefined.
class PointLineCalcC {
 public:
  PointLineCalcC(const RCL::DoubleC& offset1, const RCL::DoubleC& height1, const RCL::DoubleC& offset2,
                 const RCL::DoubleC& height2, const RCL::DoubleC& offset, const RCL::DoubleC& height) {
    SetValues(offset1, height1, offset2, height2, offset, height);
  }
  void SetValues(const RCL::DoubleC& offset1, const RCL::DoubleC& height1, const RCL::DoubleC& offset2,
                 const RCL::DoubleC& height2, const RCL::DoubleC& offset, const RCL::DoubleC& height);

  const RCL::DoubleC& GetDerivedValue10() const { return m_slope; }       // from the vertical, 0 to pi; pi/2 is level
  const RCL::DoubleC& GetDerivedValue11() const { return m_lineHeight; }  // of the line at the point's offset
  const RCL::DoubleC& GetDerivedValue13() const { return m_vertical; }    // the line above the point
  const RCL::DoubleC& GetDerivedValue14() const { return m_horizontal; }  // from the point to the line at its height
  const RCL::DoubleC& GetDerivedValue15() const { return m_perpendicular; }  // the point above the line, square to it

 private:
  RCL::DoubleC m_slope, m_lineHeight, m_vertical, m_horizontal, m_perpendicular;
};
}
