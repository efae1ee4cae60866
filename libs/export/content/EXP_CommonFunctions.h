#pragma once
#include "base/Std.h"
#include "geometry/Line.h"
#include "job/Points.h"

namespace EXP {
struct CommonFunctionsC {
  // local grid, x easting; false: no plan coordinates
  static bool GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC&, GMP::Point3DC&);
  // by the job point whose id it carries; false: `out` is `in`
  static bool ConvertPoint3DCToLocalGrid(ODM::DbDatabaseC*, const GMP::Point3DC&, GMP::Point3DC&);
  // rebuilt by the rule it was defined with; unchanged when a point fails
  static Ptr<GMP::CircularArcC> ConvertArcToLocalGrid(ODM::DbDatabaseC*, const GMP::CircularArcC&);
  // by its points; the one given when it stands there already
  static Ptr<GMP::SegmentC> ToLocalGrid(ODM::DbDatabaseC*, const Ptr<GMP::SegmentC>&);
};

struct VertexT {
  double x, y, z, bulge = 0;
};

// also SHP::VertexListC; StrokeArc, StrokeSpline of the DXF writer
class VertexListC {
 public:
  explicit VertexListC(double tolerance = 0.005);  // metres between chord and curve
  // false: a place is missing, the list is empty: leave the feature out and count it
  bool Build(ODM::DbDatabaseC*, const GMP::PolycurveC&, bool bulges = false);
  const std::vector<VertexT>& Get() const;
  bool StrokeArc(const GMP::CircularArcC&, std::vector<VertexT>& inner) const;       // without the ends
  bool StrokeSpline(const GMP::MultipointCurveC&, std::vector<VertexT>& all) const;  // with the ends

 private:
  bool Append(const GMP::SegmentC&, bool bulges);
  double m_tolerance;
  std::vector<VertexT> m_vertices;
};
}

namespace EXP {
// -1 where the user's settings turn an axis (`GUI::ConfigC`); drawings and shapefiles
struct AxisT {
  double east, north;
};

AxisT GetAxisSigns();
// user's distance unit; an area takes the factor SQUARED
double ToDisplayLength(double metres);
double ToDisplayArea(double squareMetres);
}
