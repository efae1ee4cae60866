#pragma once
#include "base/Std.h"
#include "geometry/Line.h"
#include "job/Points.h"

namespace EXP {
// Places in the grid of the job: metres, x easting, y northing.
struct CommonFunctionsC {
  // False: the point has no place in plan. A missing height is NaN.
  static bool GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC&, GMP::Point3DC&);
  // The stations of a levelling line lie on a map of their own: north 0, and their way along the line as easting.
  static bool IsLevelStation(const ODM::DbTechnicalPointRefC&);

  // Shapes refer to points of the job by their ids. These take the places of those points; what has none stays where it
  // is. The first tells so with false.
  static bool ConvertPoint3DCToLocalGrid(ODM::DbDatabaseC*, const GMP::Point3DC& in, GMP::Point3DC& out);
  static Ptr<GMP::CircularArcC> ConvertArcToLocalGrid(ODM::DbDatabaseC*, const GMP::CircularArcC&);
  static Ptr<GMP::SegmentC> ToLocalGrid(ODM::DbDatabaseC*, const Ptr<GMP::SegmentC>&);  // itself when it lies there
};

// The figures of a shape, each to be drawn for itself: a line falls into its connected pieces, an area into its outline
// and its holes. The open pieces of an area follow each other round one figure. With heights a line that has a profile
// becomes chords, whose ends lie on it.
std::vector<Ptr<GMP::PolycurveC>> GetParts(const GMP::PolycurveC&, bool isArea, bool withHeights = true);

struct VertexT {
  double x, y, z;
  double bulge = 0;  // of the arc to the next one: tangent of a quarter of its angle, positive to the left
};

// A figure as the vertices of a polyline in the grid of the job, for formats that know no curves.
class VertexListC {
 public:
  // The farthest that a chord may lie beside its curve, in metres.
  explicit VertexListC(double tolerance = 0.005);

  // An area ends where it began. With bulges an arc is two vertices, without them many. False: a place is missing, and
  // the list is empty.
  bool Build(ODM::DbDatabaseC*, const GMP::PolycurveC&, bool bulges = false);
  const std::vector<VertexT>& Get() const;

  // One curve alone. False: it has no shape.
  bool StrokeArc(const GMP::CircularArcC&, std::vector<VertexT>& inner) const;       // without the ends
  bool StrokeSpline(const GMP::MultipointCurveC&, std::vector<VertexT>& all) const;  // with the ends

 private:
  bool Append(const GMP::SegmentC&, bool bulges);
  double m_tolerance;
  std::vector<VertexT> m_vertices;
};

// -1 where the user's settings turn an axis round.
struct AxisT {
  double east, north;
};

AxisT GetAxisSigns();

double ToDisplayLength(double metres);  // in the user's unit of distance
}
