#pragma once
#include "job/CoordSystem.h"

namespace VSC {
struct GroundShiftT {
  double easting = 0, northing = 0, height = 0;
};
ODM::DbTransformationSetRefC FindSystem(ODM::DbDatabaseC& store, const StringC& name);  // may be null

// Ellipsoid, datum, projection and, if wanted, geoid of the grid system; then its coordinates times the ground factor,
// plus the shift. A system of that name is replaced. Null, nothing written: one of its transformations would take the
// place of another system's. Throws ODM::DbErrorC.
ODM::DbTransformationSetRefC StoreGroundSystem(ODM::DbDatabaseC& store, const ODM::DbTransformationSetRefC& grid,
                                               const StringC& name, double groundFactor, const GroundShiftT&,
                                               bool withGeoid);
}
