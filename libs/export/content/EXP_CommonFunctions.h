#pragma once
#include "base/Std.h"
#include "geometry/Line.h"
#include "job/Points.h"

namespace EXP {
struct CommonFunctionsC {
  static bool GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC&, GMP::Point3DC&);       // local grid, x easting; false: no plan coordinates
  static bool ConvertPoint3DCToLocalGrid(ODM::DbDatabaseC*, const GMP::Point3DC&, GMP::Point3DC&);   // by the job point whose id it carries; false: `out` is `in`
  static Ptr<GMP::CircularArcC> ConvertArcToLocalGrid(ODM::DbDatabaseC*, const GMP::CircularArcC&);  // rebuilt by the rule it was defined with; unchanged when a point fails
  static Ptr<GMP::SegmentC> ToLocalGrid(ODM::DbDatabaseC*, const Ptr<GMP::SegmentC>&);            // by its points; the one given when it stands there already
};
struct VertexT { double x, y, z, bulge = 0; };
class VertexListC {                              // also SHP::VertexListC; StrokeArc, StrokeSpline of the DXF writer
 public:
  explicit VertexListC(double tolerance = 0.005);            // metres between chord and curve
  bool Build(ODM::DbDatabaseC*, const GMP::PolycurveC&, bool bulges = false);       // false: a place is missing, the list is empty: leave the feature out and count it
  const std::vector<VertexT>& Get() const;
  bool StrokeArc(const GMP::CircularArcC&, std::vector<VertexT>& inner) const;      // without the ends
  bool StrokeSpline(const GMP::MultipointCurveC&, std::vector<VertexT>& all) const; // with the ends

 private:
  bool Append(const GMP::SegmentC&, bool bulges);
  double m_tolerance;  std::vector<VertexT> m_vertices;
};
}

namespace EXP {
struct AxisT { double east, north; };  AxisT GetAxisSigns();         // -1 where the user's settings turn an axis (`GUI::ConfigC`); drawings and shapefiles
double ToDisplayLength(double metres);  double ToDisplayArea(double squareMetres);     // user's distance unit; an area takes the factor SQUARED
}
