#include "stakeout/MKS_Target.h"

#include "geometry/Mat.h"

namespace MKS {
SDI::PositionC TargetS::GetAim(const std::optional<SDI::PositionC>& measured) const {
  SDI::PositionC aim = design;
  if (method == SM_PlaneHorizontal) {
    const double height = measured ? measured->GetOrd3() : latestHeight.value_or(design.GetOrd3());
    aim.SetCoordinates({design.GetOrd1(), design.GetOrd2(), height});
  } else if (method == SM_PlaneVertical) {
    const double offset = measured ? plane->Project(*measured).offset : 0;
    aim = plane->GetPosition({plane->Project(design).station, offset}, design.GetOrd3());
  }
  return aim;
}

double TargetS::GetDistance(const SDI::PositionC& measured) const {
  if (method == SM_PlaneVertical) {
    const bool hasHeight = design.GetOrd3() > SDI::NO_HEIGHT;  // else any height on the wall will do
    return std::hypot(plane->Project(measured).station - plane->Project(design).station,
                      hasHeight ? measured.GetOrd3() - design.GetOrd3() : 0);
  }
  return MAT::GetPlanDistance(measured, design);
}
}
