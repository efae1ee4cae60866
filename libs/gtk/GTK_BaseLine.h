#pragma once
#include "base/Std.h"
#include "geometry/Line.h"
#include "job/Points.h"

namespace GTK {
// A point and the job that it lies in.
struct PointReferenceC {
  ODM::DbTechnicalPointRefC point;
  ODM::DbDatabaseC* database = nullptr;
};

// A straight line through two points, endless in both directions. Distances along it count from the first point.
class BaseLineC {
 public:
  enum ResultT { BL_Ok = 0, BL_NoConversion = 1, BL_Failed = 2 };  // NoConversion: a point does not come into the grid

  void SetPoint(int index, const PointReferenceC&);  // index 0 or 1
  const PointReferenceC& GetPoint(int) const;
  // From where the two points are now, in the grid. A failure leaves it empty.
  ResultT Create();
  bool Create(const GMP::Point3DC& from, const GMP::Point3DC& to);
  bool Create(const GMP::Point3DC& origin, double azimuth);
  const GMP::LineC& GetGeometry() const;  // from point to point, for map and calculator; empty: none
  // With the height by the grade between the points, NaN when one has none.
  bool GetPointAt(double along, double offset, GMP::Point3DC&) const;
  bool Project(const GMP::Point3DC&, double& along, double& offset) const;  // the exact inverse

 private:
  std::array<PointReferenceC, 2> m_points;
  GMP::LineC m_line;
};
}
