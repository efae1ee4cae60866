#pragma once
#include "design/Ifc.h"
#include "ifc/Polygon.h"
#include "ifc/Step.h"

namespace IFC {
struct UnitsS {
  double length = 1, angle = 1;  // metres, radians of one in the file
};
struct ProfileS {
  int type = 65535;                  // as ProfileDescriptionApiI numbers them
  std::map<int, double> parameters;  // likewise; metres and radians
  // ProfileDescriptionApiI gives them
  std::vector<std::vector<ABL::ProfileCornerS>> outlines;
  std::vector<RingT> rings;        // the outline, then its holes, in the profile's own place. Empty: can't be made
  double x = 0, y = 0, angle = 0;  // of that place
};
ProfileS ReadProfile(const StepC&, const EntityS&, const UnitsS&);
}
