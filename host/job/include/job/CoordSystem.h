#pragma once
#include "base/Std.h"
#include "job/Records.h"
#include "geometry/Cvt.h"

namespace ODM {
class DbTransformationSetC : public DbObjectC {  // "The coordinate system"; a job has at most one that counts: the first
 public:
  StringC GetName() const;  int GetSystemType() const;  int GetResidualDistribution() const;   // CVT::CoordSystemDefC::KindT. 0 none, 1 1/d, 2 1/d^2, 3 1/d^1.5, 4 multiquadratic
  void SetName(const StringC&);  void SetSystemType(int);  void SetResidualDistribution(int);
  DbEllipsoidRefC GetEllipsoid() const;  DbProjectionRefC GetProjection() const;  DbGeoidModelRefC GetGeoidModel() const;  DbGridShiftModelRefC GetGridShiftModel() const;
  void SetEllipsoid(const DbEllipsoidRefC&);  void SetProjection(const DbProjectionRefC&);  void SetGeoidModel(const DbGeoidModelRefC&);
  void SetGridShiftModel(const DbGridShiftModelRefC&);
  DbTransformationRefC GetDatumTransformation() const, GetProjectedTransformation() const, GetLocalTransformation() const;     // each may be null
  void SetDatumTransformation(const DbTransformationRefC&);  void SetProjectedTransformation(const DbTransformationRefC&);
  void SetLocalTransformation(const DbTransformationRefC&);
  CVT::CoordSystemDefC GetDefinition() const;  // all of it as values, for CVT. Ellipsoid, geoid ... have such an operation each (TerraScale converts them singly)
  void SetDefinition(const CVT::CoordSystemDefC&);
};
struct DbEllipsoidC : DbObjectC { StringC GetName() const; double GetSemiMajorAxis() const, GetFlattening() const;
  void SetName(const StringC&);  void SetSemiMajorAxis(double);  void SetFlattening(double);
};
struct DbGeoidModelC : DbObjectC { StringC GetName() const; StringC GetFileName() const; int GetGeoidKind() const, GetDatumKind() const, GetSystemKind() const, GetHeightStatus() const;  // Kind 2: file
  void SetName(const StringC&);  void SetFileName(const StringC&);  void SetGeoidKind(int);  void SetDatumKind(int);  void SetSystemKind(int);
  void SetHeightStatus(int);
};
struct DbGridShiftModelC : DbObjectC { StringC GetName() const; StringC GetFileName() const; int GetModelKind() const;  // 1 cartesian, 2 geodetic, 3 grid, 4 ellipsoidal
  void SetName(const StringC&);  void SetFileName(const StringC&);  void SetModelKind(int);
};
struct DbProjectionC : DbObjectC { StringC GetName() const; int GetProjectionKind() const;
  void SetName(const StringC&);  void SetProjectionKind(int);
  DbProjectionParamC* GetParameter() const; void SetParameter(const DbProjectionParamC&); };
struct DbTransformationC : DbObjectC { StringC GetName() const; int GetTransformationKind() const;
  void SetName(const StringC&);  void SetTransformationKind(int);
  DbTransformationParamC* GetParameter() const; void SetParameter(const DbTransformationParamC&); SetC<DbMatchedPointC> GetControlPoints() const; };
struct DbMatchedPointC : DbObjectC { StringC GetSourceName() const, GetDestinationName() const; SDI::PositionC GetSource() const, GetDestination() const;
  void SetSourceName(const StringC&);  void SetDestinationName(const StringC&);  void SetSource(const SDI::PositionC&);
  void SetDestination(const SDI::PositionC&);
  double GetResidualEast() const, GetResidualNorth() const, GetResidualHeight() const; int GetUsage() const;  // Bits: 1 position, 2 height
  void SetResidualEast(double);  void SetResidualNorth(double);  void SetResidualHeight(double);  void SetUsage(int);
};
}
