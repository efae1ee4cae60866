#pragma once
#include "base/Std.h"
#include "geometry/Types.h"

namespace GMP {
class PlaneC : public GeometryC {              // type 3: an origin and a unit normal
 public: VIREO_SHAPE bool IsEmpty() const override;  void SetEmpty() override;
  HRESULT Create(const Point3DC& origin, const VectorC& normal);   // fails for a null vector; stores the normal at unit length
  HRESULT QueryNormal(VectorC&) const;  const Point3DC& GetOrigin() const;
  HRESULT ProjectPointToPlane(const Point3DC&, Point3DC& foot) const;
  HRESULT GetClosestDistance(const Point3DC&, double&, DistanceModeT = eDefault) const override;   // virtual: the subclass of Piles adds the sign
};
class TriangleC : public GeometryC { public: VIREO_SHAPE bool IsEmpty() const override;  void SetEmpty() override;
  TriangleC(const Point3DC&, const Point3DC&, const Point3DC&); const Point3DC& GetPoint(int i) const; };
class TerrainModelC : public GeometryC {       // type 16: triangles in the order they came
 public: VIREO_SHAPE bool IsEmpty() const override;  void SetEmpty() override;
  HRESULT AddTriangle(const TriangleC&);       // any triangle with an area in space, upright ones too (tunnel walls); refuses one without heights
  int     GetTriangleCount() const;  HRESULT GetTriangle(int, TriangleC&) const;
  HRESULT FindTriangle(double easting, double northing, int& index) const;     // passes over upright ones; failure outside; borders are inside
  HRESULT GetHeight(double easting, double northing, double& height) const;    // on that triangle
};
}
