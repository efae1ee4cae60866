#pragma once
#include "ifc/Profile.h"

namespace IFC {
using MatrixT = ZETA::Matrix4C;
using TriangleT = std::array<ZETA::Vector3T, 3>;
struct ExtrusionS {
  ProfileS profile;
  MatrixT place;             // of the profile
  ZETA::Vector3T direction;  // of unit length, in that place
  double length = 0;
};
struct BodyS {
  std::vector<TriangleT> triangles;     // counter-clockwise from outside
  std::optional<ExtrusionS> extrusion;  // when it is exactly one
};
struct UnknownS {
  std::string what;
};

MatrixT ReadPlacement(const StepC&, const EntityS& axes,
                      const UnitsS&);  // IfcAxis2Placement3D; the unit matrix without one
// The faces of an area with holes that is moved along `way`; `place` is where the area lies.
void AddPrism(const std::vector<RingT>&, const MatrixT& place, const ZETA::Vector3T& way, std::vector<TriangleT>&);
// The body of a product in its own place. Nothing when it has none; throws UnknownS when it can't be made.
std::optional<BodyS> ReadBody(const StepC&, const EntityS& shape, const UnitsS&);
}
