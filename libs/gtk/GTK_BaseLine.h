#pragma once
#include "base/Std.h"
#include "geometry/Line.h"
#include "job/Points.h"

namespace GTK {
// also GVM::PointReferenceC
struct PointReferenceC {
  ODM::DbTechnicalPointRefC point;
  ODM::DbDatabaseC* database = nullptr;
};

// endless in both directions; 0 at the first point
class BaseLineC {
 public:
  enum ResultT { BL_Ok = 0, BL_NoConversion = 1, BL_Failed = 2 };  // also GVM::ReferenceLineC::RefLineErrT

  void SetPoint(int index /* 0, 1 */, const PointReferenceC&);
  const PointReferenceC& GetPoint(int) const;
  ResultT Create();  // from where the two points are now, in the grid. A failure leaves it empty
  bool Create(const GMP::Point3DC& from, const GMP::Point3DC& to);
  bool Create(const GMP::Point3DC& origin, double azimuth);
  const GMP::LineC& GetGeometry() const;  // from point to point, for map and calculator; empty: none
  // height by the grade between the points, NaN when one has none
  bool GetPointAt(double along, double offset, GMP::Point3DC&) const;
  bool Project(const GMP::Point3DC&, double& along, double& offset) const;  // the exact inverse

 private:
  std::array<PointReferenceC, 2> m_points;
  GMP::LineC m_line;
};
}
