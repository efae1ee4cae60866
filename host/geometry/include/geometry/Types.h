#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "geometry/Persist.h"
#include "geometry/Result.h"
#include "geometry/Vector.h"
#include "records/Position.h"

namespace CVT {
class CoordSystemDefC;
}

namespace GMP {  // RefCountC is the counted base of all modules
class Point3DC;
class TransformationC;
double NaN();        // the undefined number
bool IsNAN(double);  // true for NaN only, not for an infinite number

// a coordinate triple with the id of the job point it came from
class VertexC {
 public:
  VertexC();  // all NaN, id 0
  VertexC(double x, double y, double z = NaN());

  double GetX() const;
  void SetX(double);

  double GetY() const;
  void SetY(double);

  double GetZ() const;
  void SetZ(double);

  // unique id of the technical point; 0 a free point. Survives copying, storing, projecting
  int GetID() const;
  void SetID(int);

  bool IsEmpty() const;  // all three NaN. A height-only point is not empty
  void SetEmpty();       // also id 0; the spatial reference of a Point3DC stays

  bool HasPlan() const;  // X and Y are numbers

 private:
  double m_x, m_y, m_z;
  int m_id = 0;
};

using VectorC = ZETA::Vector3T;  // one vector type in the whole host

// results of intersections and densifying
class Point3DCollectionC {
 public:
  Point3DCollectionC();
  ~Point3DCollectionC();
  Point3DCollectionC(const Point3DCollectionC&);
  Point3DCollectionC& operator=(const Point3DCollectionC&);
  // a bad index: failure, the point is empty
  int GetPointCount() const;
  HRESULT GetPoint(int i, Point3DC&) const;
  HRESULT AddPoints(int n, const Point3DC*);
  HRESULT RemovePoints(int i, int n = 1);
  HRESULT Clear();

 private:
  std::vector<Point3DC> m_points;
};

// bounding box; empty until something was added
class ExtentC {
 public:
  void Add(const VertexC&);
  void Add(const ExtentC&);
  bool IsEmpty() const;
  const VertexC& GetMin() const;
  const VertexC& GetMax() const;
  // borders count as inside; NaN is outside. Other modes look at the height too
  bool Contains(const VertexC&, int mode = 1 /* plan */) const;

 private:
  VertexC m_min, m_max;  // a coordinate that nothing had yet is NaN
};

class SpatialReferenceC : public RefCountC {
 public:
  enum TypeT { SRT_Unknown = 0, SRT_Geographic = 1, SRT_Projected = 2 };

  virtual TypeT GetType() const = 0;
  // 0 WGS 84, 1 local. "Local" means the numbers are the job's grid and may be used as they are
  int GetDatumKind() const;

  int GetHeightKind() const;   // 0 undefined, 1 ellipsoidal, 2 orthometric
  HRESULT SetHeightKind(int);  // fails outside 0..2

  bool IsLocal() const;
  Ptr<SpatialReferenceC> Clone() const;       // same class
  static Ptr<SpatialReferenceC> GetActive();  // never null

 protected:
  SpatialReferenceC(int datumKind, int heightKind) : m_datumKind(datumKind), m_heightKind(heightKind) {}

 private:
  int m_datumKind, m_heightKind;
};

// type 0: a local grid without a coordinate system (total station only)
class UnknownCoordinateSystemC : public SpatialReferenceC {
 public:
  UnknownCoordinateSystemC() : SpatialReferenceC(1, 2) {}

  TypeT GetType() const override { return SRT_Unknown; }
};

// type 1: latitude and longitude, WGS 84
class GeographicCoordinateSystemC : public SpatialReferenceC {
 public:
  GeographicCoordinateSystemC() : SpatialReferenceC(0, 1) {}

  TypeT GetType() const override { return SRT_Geographic; }
};

// type 2: the grid of a CVT::CoordSystemDefC, which it holds
class ProjectedCoordinateSystemC : public SpatialReferenceC {
 public:
  explicit ProjectedCoordinateSystemC(std::shared_ptr<const CVT::CoordSystemDefC> definition)
      : SpatialReferenceC(1, 2), m_definition(std::move(definition)) {}

  TypeT GetType() const override { return SRT_Projected; }

  // null: not resolved
  const std::shared_ptr<const CVT::CoordSystemDefC>& GetDefinition() const { return m_definition; }

 private:
  std::shared_ptr<const CVT::CoordSystemDefC> m_definition;
};

class GeometryBaseC : public RefCountC {
 public:
  enum TypeT {
    GT_Unknown = 0,
    GT_Point = 1,
    GT_Path = 2,
    GT_Plane = 3,
    GT_Polyline2D = 4,
    GT_Polyline3D = 5,
    GT_Area2D = 6,
    GT_Area3D = 7,
    GT_LineSegment = 8,
    GT_CircularArc = 9,
    GT_Clothoid = 10,
    GT_Parabola2 = 11,
    GT_MultipointCurve = 13,
    GT_TerrainModel = 16,
    GT_Triangle = 17
  };

  // 4..13 are fixed: apps compare the bare numbers and store them; 12 and 19 are transition curves of
  // another law
  virtual TypeT GetGeometryType() const = 0;
  virtual GeometryBaseC* CloneRaw() const = 0;  // same class, count 0
  Ptr<GeometryBaseC> Clone() const;

  // keeps the spatial reference
  virtual bool IsEmpty() const = 0;
  virtual void SetEmpty() = 0;
};

// everything below derives from it
class GeometryC : public GeometryBaseC, public PersistStreamC {
 public:
  enum DistanceModeT { eDefault = 0 /* plan */, e2D = 1, e3D = 2 };

  const Ptr<SpatialReferenceC>& GetSpatialReference() const;
  void SetSpatialReference(const Ptr<SpatialReferenceC>&);

  // to the nearest point of the shape, ends included; never negative; e3D fails without heights; from a
  // plane always at right angles to it
  virtual HRESULT GetClosestDistance(const Point3DC&, double& distance, DistanceModeT = eDefault) const;
  virtual HRESULT GetExtent(ExtentC&) const;          // of an arc: of the arc, not of its ends
  virtual HRESULT Transform(const TransformationC&);  // in place
  HRESULT Project(const Ptr<SpatialReferenceC>& target, const CVT::CoordSystemDefC&);  // in place
  // offers every defining point, then rebuilds the shape from them by the rule it was defined with. Fails,
  // and changes nothing, when the function answers false or the shape can't be rebuilt
  virtual HRESULT MapPoints(const std::function<bool(Point3DC&)>&);

 protected:
  int GetStoredType() const override;
  void WriteShape(ByteWriterC&, bool withPoints, bool withReference) const override;
  bool ReadShape(ByteReaderC&) override;
  // the defining data alone; nothing is written for an empty shape
  virtual void WriteData(ByteWriterC&) const;
  virtual bool ReadData(ByteReaderC&);  // false: not the data of this shape

 private:
  friend class ByteWriterC;
  friend class ByteReaderC;
  Ptr<SpatialReferenceC> m_reference;
};

#define VIREO_SHAPE                       \
  TypeT GetGeometryType() const override; \
  GeometryBaseC* CloneRaw() const override;  // in every shape that can be made

class Point3DC : public VertexC, public GeometryC {
 public:
  VIREO_SHAPE
  Point3DC() = default;
  using VertexC::VertexC;
  Point3DC(const VertexC&);

  // one override for both bases' names
  bool IsEmpty() const override;
  void SetEmpty() override;

  HRESULT GetClosestDistance(const Point3DC&, double&, DistanceModeT = eDefault) const override;
  HRESULT GetExtent(ExtentC&) const override;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;

 protected:
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;
};

// Between the axes of a job and those of shapes. What is missing is NaN in the point, and a height SDI::NO_HEIGHT in
// the position.
Point3DC ToPoint(const SDI::PositionC&);    // its numbers, whatever their system
SDI::PositionC ToPosition(const VertexC&);  // in the grid of the job

// rigid motion: rotation, then translation
class TransformationC {
 public:
  // matrix Rz*Ry*Rx, each counter-clockwise seen from the axis' tip
  void SetRotation(double aboutX, double aboutY, double aboutZ);
  void SetRotation(const double m[3][3]);                          // asserts an orthonormal right-handed matrix
  void SetRotationAboutPoint(const VertexC& pivot, double angle);  // in plan
  void SetTranslation(double dx, double dy, double dz = 0);
  VectorC GetTranslation() const;
  VectorC Rotate(const VectorC&) const;                               // rotation only
  HRESULT Transform(int n, const Point3DC* in, Point3DC* out) const;  // in == out is allowed; ids are kept
  HRESULT TransformInverse(int n, const Point3DC* in, Point3DC* out) const;
  bool IsAboutVertical() const;  // turns in plan only

 private:
  double m_rotation[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  VectorC m_shift;
};

std::vector<std::byte> SaveGeometry(const GeometryBaseC&);  // for the job
// the class named in the bytes; null for damage or an unknown type
Ptr<GeometryBaseC> LoadGeometry(const std::byte*, size_t);

// "LINE (100.000 200.000 10.000, 150.000 200.000 nan)"; order and digits are fixed
std::string Describe(const GeometryBaseC&);
}
