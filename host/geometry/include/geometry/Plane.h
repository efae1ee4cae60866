#pragma once
#include "base/Std.h"
#include "geometry/Types.h"

namespace GMP {
// A plane through the middle of points, with the axes of their field. Unit vectors at right angles; the normal's
// largest component is positive.
struct PlaneFitS {
  VectorC middle, normal, across, along;  // along: where the points reach farthest
};

// The plane with the least squares of the points' distances. False: fewer than three points, or all in a line. Then it
// is one of the many planes through them, as long as there is a point.
bool FitPlane(std::span<const VectorC>, PlaneFitS&);

// type 3: an origin and a unit normal
class PlaneC : public GeometryC {
 public:
  VIREO_SHAPE bool IsEmpty() const override;
  void SetEmpty() override;

  // fails for a null vector; stores the normal at unit length
  HRESULT Create(const Point3DC& origin, const VectorC& normal);
  HRESULT QueryNormal(VectorC&) const;
  const Point3DC& GetOrigin() const;
  HRESULT ProjectPointToPlane(const Point3DC&, Point3DC& foot) const;
  // never negative here; a subclass may add the sign
  HRESULT GetClosestDistance(const Point3DC&, double&, DistanceModeT = eDefault) const override;
  // the origin alone moves
  HRESULT Transform(const TransformationC&) override;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;

 protected:
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

 private:
  double GetSignedDistance(const VertexC&) const;
  Point3DC m_origin;
  VectorC m_normal;
};

class TriangleC : public GeometryC {
 public:
  VIREO_SHAPE bool IsEmpty() const override;
  void SetEmpty() override;

  // 0..2
  TriangleC(const Point3DC&, const Point3DC&, const Point3DC&);
  const Point3DC& GetPoint(int i) const;
  HRESULT GetExtent(ExtentC&) const override;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;
  // in plan 0 inside
  HRESULT GetClosestDistance(const Point3DC&, double&, DistanceModeT = eDefault) const override;

 protected:
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

 private:
  std::array<Point3DC, 3> m_points;
};

// type 16: triangles in the order they came
class TerrainModelC : public GeometryC {
 public:
  VIREO_SHAPE bool IsEmpty() const override;
  void SetEmpty() override;

  // any triangle with an area in space, upright ones too (tunnel walls); refuses one without heights
  HRESULT AddTriangle(const TriangleC&);
  int GetTriangleCount() const;
  HRESULT GetTriangle(int, TriangleC&) const;
  // passes over upright ones; failure outside; borders are inside
  HRESULT FindTriangle(double easting, double northing, int& index) const;
  HRESULT GetHeight(double easting, double northing, double& height) const;  // on that triangle
  HRESULT GetExtent(ExtentC&) const override;
  HRESULT MapPoints(const std::function<bool(Point3DC&)>&) override;
  // looks at every triangle
  HRESULT GetClosestDistance(const Point3DC&, double&, DistanceModeT = eDefault) const override;

 protected:
  void WriteData(ByteWriterC&) const override;
  bool ReadData(ByteReaderC&) override;

 private:
  using CornersT = std::array<uint32_t, 3>;

  // triangles of cell i: starts[i] to starts[i + 1]
  struct CellsT {
    double x = 0, y = 0, size = 0;
    int columns = 0, rows = 0;
    std::vector<uint32_t> starts, triangles;
  };

  uint32_t AddPoint(const VertexC&);
  void NotePlaces();
  void BuildCells() const;
  std::vector<VertexC> m_points;  // each place once
  std::vector<CornersT> m_triangles;
  std::unordered_multimap<size_t, uint32_t> m_places;  // hash of a place -> its point
  mutable CellsT m_cells;                              // built on the first search after a change
};
}
