#pragma once
#include "CW_LineMethod.h"
#include "base/Std.h"

namespace CW {
// The slope from the working line outwards. Where it meets the ground shows only at the rod: each measurement takes the
// ground as level from there, so the target comes to rest where both are the same. How steep it is say the ratios for
// cut and fill (MVI_ManSlpCutRatio), as angles from the vertical; without one it is the slope that the design has
// there.
class SlopeMethodC : public LineMethodC {
 public:
  SlopeMethodC();
  void Init() override;
  int CalcDesignPoint(bool dropLineInfo) override;
  int SetDefChainageToDefCoords() override;  // no single points

 protected:
  void CalcMethodResults() override;

 private:
  // In a section: from the hinge through a second point further out, which is undefined where there is no slope
  struct SlopeS {
    PlaceS Hinge, Outer;
  };
  SlopeS FindSlope(const CrossSectionC&) const;
  void CalcWayToPeg(SetoutModelC&) const;
  bool m_isTold = false;  // that there is no slope
};
}
