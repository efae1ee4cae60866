#pragma once
#include "plane/MKS_VerticalPlane.h"

namespace MKS {
enum StakeMethodT { SM_3DPosition = 0, SM_PlaneHorizontal = 1, SM_PlaneVertical = 2 };

// Where to aim for a design point, and whether the spot that was hit will do. Positions in the local grid.
struct TargetS {
  StakeMethodT method = SM_3DPosition;
  const VerticalPlaneC* plane = nullptr;  // of SM_PlaneVertical
  SDI::PositionC design;
  std::optional<double> latestHeight;  // of the surface, where the last point was

  // Measured: where the beam hit the surface; nothing before the first distance.
  SDI::PositionC GetAim(const std::optional<SDI::PositionC>& measured) const;
  // On the surface; how far the surface is from its design doesn't count.
  double GetDistance(const SDI::PositionC& measured) const;
};
}
