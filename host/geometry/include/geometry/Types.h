#pragma once
#include "base/Std.h"
#include "base/RefCount.h"
#include "geometry/Vector.h"
#include "geometry/Persist.h"
#include "geometry/Result.h"

namespace CVT { class CoordSystemDefC; }
namespace GMP {                    // RefCountC is the counted base of all modules
class Point3DC; class TransformationC;
double NaN();                      // the undefined number
bool   IsNAN(double);
}

namespace GMP {
class VertexC {                                // a coordinate triple with the id of the job point it came from
 public:
  VertexC();                                   // all NaN, id 0
  VertexC(double x, double y, double z = NaN());
  double GetX() const, GetY() const, GetZ() const;  void SetX(double), SetY(double), SetZ(double);
  int  GetID() const;  void SetID(int);        // unique id of the technical point; 0 a free point. Survives copying, storing, projecting
  bool IsEmpty() const;                        // all three NaN. A height-only point is not empty
  bool HasPlan() const;                        // X and Y are numbers
  void SetEmpty();                             // also id 0; the spatial reference of a Point3DC stays
};
using VectorC = ZETA::Vector3T;                // one vector type in the whole host
class Point3DCollectionC {                     // results of intersections and densifying
 public:
  int GetPointCount() const;  HRESULT GetPoint(int i, Point3DC&) const;
  HRESULT AddPoints(int n, const Point3DC*);  HRESULT RemovePoints(int i, int n = 1);  HRESULT Clear();
};
class ExtentC {                                // bounding box; empty until something was added
 public:
  void Add(const VertexC&);  void Add(const ExtentC&);  bool IsEmpty() const;  const VertexC& GetMin() const, & GetMax() const;
  bool Contains(const VertexC&, int mode = 1 /* plan */) const;   // borders count as inside; NaN is outside
};
}

namespace GMP {
class SpatialReferenceC : public RefCountC {
 public:
  enum TypeT { SRT_Unknown=0, SRT_Geographic=1, SRT_Projected=2 };
  virtual TypeT GetType() const = 0;
  int  GetDatumKind() const;                   // 0 WGS 84, 1 local. "Local" means the numbers are the job's grid and may be used as they are
  int  GetHeightKind() const;                  // 0 undefined, 1 ellipsoidal, 2 orthometric
  HRESULT SetHeightKind(int);                  // fails outside 0..2
  bool IsLocal() const;  bool IsResolved() const;   // resolved: belongs to a known coordinate system (or needs none)
  Ptr<SpatialReferenceC> Clone() const;    // same class
  static Ptr<SpatialReferenceC> GetActive();   // never null
};
class UnknownCoordinateSystemC;    // type 0: a local grid without a coordinate system (total station only)
class GeographicCoordinateSystemC; // type 1: latitude and longitude, WGS 84
class ProjectedCoordinateSystemC;  // type 2: the grid of a CVT::CoordSystemDefC, which it holds
}

namespace GMP {
class GeometryBaseC : public RefCountC {
 public:
  enum TypeT { GT_Unknown=0, GT_Point=1, GT_Path=2, GT_Plane=3, GT_Polyline2D=4, GT_Polyline3D=5, GT_Area2D=6, GT_Area3D=7,
               GT_LineSegment=8, GT_CircularArc=9, GT_Clothoid=10, GT_Parabola2=11, GT_MultipointCurve=13, GT_TerrainModel=16, GT_Triangle=17 };
  virtual TypeT GetGeometryType() const = 0;   // 4..13 are fixed: apps compare the bare numbers and store them; 12 and 19 are transition curves of another law
  virtual GeometryBaseC* CloneRaw() const = 0;                // same class, count 0
  Ptr<GeometryBaseC> Clone() const;
  virtual bool IsEmpty() const = 0;  virtual void SetEmpty() = 0;    // keeps the spatial reference
};
class GeometryC : public GeometryBaseC, public PersistStreamC {      // everything below derives from it
 public:
  enum DistanceModeT { eDefault=0 /* plan */, e2D=1, e3D=2 };
  const Ptr<SpatialReferenceC>& GetSpatialReference() const;  void SetSpatialReference(const Ptr<SpatialReferenceC>&);
  virtual HRESULT GetClosestDistance(const Point3DC&, double& distance, DistanceModeT = eDefault) const;   // to the nearest point of the shape, ends
                                               // included; never negative; e3D fails without heights; from a plane always at right angles to it
  virtual HRESULT GetExtent(ExtentC&) const;   // of an arc: of the arc, not of its ends
  virtual HRESULT Transform(const TransformationC&);          // in place
  HRESULT Project(const Ptr<SpatialReferenceC>& target, const CVT::CoordSystemDefC&);   // in place
  virtual HRESULT MapPoints(const std::function<bool(Point3DC&)>&);
};
#define VIREO_SHAPE TypeT GetGeometryType() const override;  GeometryBaseC* CloneRaw() const override;    // in every shape that can be made
class Point3DC : public VertexC, public GeometryC { public: VIREO_SHAPE  using VertexC::VertexC;  Point3DC(const VertexC&);
  bool IsEmpty() const override;  void SetEmpty() override; };   // one override for both bases' names
}

namespace GMP {
class TransformationC {                        // rigid motion: rotation, then translation
 public:
  void SetRotation(double aboutX, double aboutY, double aboutZ);   // matrix Rz*Ry*Rx, each counter-clockwise seen from the axis' tip
  void SetRotation(const double m[3][3]);      // asserts an orthonormal right-handed matrix
  void SetRotationAboutPoint(const VertexC& pivot, double angle);  // in plan
  void SetTranslation(double dx, double dy, double dz = 0);  VectorC GetTranslation() const;
  VectorC Rotate(const VectorC&) const;        // rotation only
  HRESULT Transform(int n, const Point3DC* in, Point3DC* out) const;          // in == out is allowed; ids are kept
  HRESULT TransformInverse(int n, const Point3DC* in, Point3DC* out) const;
};
}

namespace GMP {
std::vector<std::byte>      SaveGeometry(const GeometryBaseC&);          // for the job
Ptr<GeometryBaseC> LoadGeometry(const std::byte*, size_t);      // the class named in the bytes; null for damage or an unknown type
}

namespace GMP { std::string Describe(const GeometryBaseC&); }    // "LINE (100.000 200.000 10.000, 150.000 200.000 nan)"; order and digits are fixed
