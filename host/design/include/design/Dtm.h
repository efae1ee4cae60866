#pragma once
#include "base/Std.h"
#include "design/Stringline.h"
#include "geometry/Plane.h"
#include "job/Application.h"

namespace RCL {
// The place of a terrain model below or above a point.
class DropResultC {
 public:
  bool IsValid() const;
  DoubleC GetHeight() const;
  DoubleC GetFallDirection() const;  // azimuth of the steepest way down; undefined on a level triangle
  // angle of that way from the vertical: pi/2 level, more when falling, as all slopes of the road library
  DoubleC GetFallRatio() const;

 private:
  friend class DtmC;
  DoubleC m_height, m_direction, m_ratio;
};

// A terrain model of a design job.
class DtmC : public GMP::RefCountC {
 public:
  DtmC();
  explicit DtmC(const Ptr<GMP::TerrainModelC>&);
  const StringC& GetDtmName() const;
  uint32_t GetUniqueId() const;
  Ptr<GMP::TerrainModelC> GetTerrainModel() const;
  int GetTriangleCount() const;
  bool GetTriangle(int, GMP::TriangleC&) const;
  // vertically (TerrainModelC::FindTriangle); false outside, the result then undefined throughout
  bool Drop(const GMP::Point3DC&, DropResultC&);
  // under the last successful drop; false before one, and after a failed one
  bool GetCurrentTriangle(GMP::TriangleC&) const;

 private:
  friend class LoaderC;
  ODM::DbFeatureRefC m_feature;
  uint32_t m_id = 0;
  StringC m_name;
  Ptr<GMP::TerrainModelC> m_terrain;
  int m_current = -1;
};

// The model that was chosen last in the job, else the first one.
bool LoadTerrainModel(ODM::DbDatabaseC&, Ptr<GMP::TerrainModelC>&);

// The layer or terrain model that was chosen last in a design job.
class SelectedLayerAccessorC {
 public:
  explicit SelectedLayerAccessorC(ODM::DbDatabaseC*);
  bool LoadSelectedLayerId(uint32_t&) const;
  bool LoadSelectedLayerName(StringC&) const;
  bool StoreSelectedLayerId(uint32_t);

 private:
  ODM::DbDatabaseC* m_job;
};

// Whether a layer uses its cross slopes.
class LayerDataAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  bool GetUseSuperElevation() const;
  void SetUseSuperElevation(bool);
};

// How far the chainages of a line are shifted; 0: not at all.
class StringlineDataAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  double GetChainageShift() const;
  void SetChainageShift(double);
};

// ---- Functions of the road computation

// The way from `b` to `a`: its length, and its mathematical direction (`zero` when they coincide).
double RectToPolar(const GMP::Point3DC& a, const GMP::Point3DC& b, double* direction = nullptr,
                   double* distance = nullptr, double zero = 0);
// across positive to the right; height of `from`
GMP::Point3DC PolarPoint(const GMP::Point3DC& from, double direction, double along, double across);
// Keeps one result: first those on the line or in a gap, then the one with the smallest offset. Returns how many are
// left.
size_t SelectNearest(CollectionC<Ptr<Polyline3DInfoI>>&, CollectionC<Ptr<Project3DResultC>>&);
// Points on the line whose chords stay within the tolerances; one list for each part.
bool Densify(const StringlineC&, double toleranceHz, double toleranceVt, std::vector<std::vector<GMP::Point3DC>>&);
// The angle of the cross slope, positive clockwise (falling to the right), and what it turns about. Between two records
// it changes evenly; beyond them the nearest counts.
bool ComputeRotation(const DoubleC& chainage, const std::vector<ODM::DbRoadSuperElevationC*>&, DoubleC& angle,
                     GMP::Point3DC& pivot);
}
