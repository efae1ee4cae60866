#pragma once
#include "base/Std.h"
#include "causeway/method/CW_LayerMethod.h"

namespace CW {
// What a slope runs from and how steep: the ratios for cut and for fill that the user has typed, as angles from the
// vertical. Without one it is the slope that the design has beside the hinge.
enum SlopeItemT : int { SLI_CutRatio = 162, SLI_FillRatio = 164 };

class SlopeModelC : public LayerModelC {
 public:
  bool StorePointResult(const ODM::DbPointResultRefC&) override;
  bool StoreApplSettings() override;

 protected:
  void GetSetoutTypeName(ACS::DbHeaderAccessorC&) const override;
};

// The slope from the working line outwards. Where it meets the ground shows only at the rod: each measurement takes the
// ground as level from there, so the target comes to rest where both are the same.
class SlopeMethodC : public SetoutMethodI {
 public:
  SlopeMethodC();
  void Init() override;
  int CalcDesignPoint(bool dropLineInfo) override;

 protected:
  void CalcMethodResults() override;

 private:
  void CalcWayToPeg(SetoutModelC&) const;
  void SetTarget(SetoutModelC&) const;
  bool m_isTold = false;  // that there is no slope
};
}
