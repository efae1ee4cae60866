#pragma once
#include "base/Std.h"
#include "design/Stringline.h"
#include "geometry/Plane.h"
#include "job/Application.h"

namespace RCL {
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

// of the selected DTM, else the first; SwiftMark, ConduitShared, stake-out
bool LoadTerrainModel(ODM::DbDatabaseC&, Ptr<GMP::TerrainModelC>&);

// the layer (or DTM) chosen last in a design job
class SelectedLayerAccessorC {
 public:
  explicit SelectedLayerAccessorC(ODM::DbDatabaseC*);
  bool LoadSelectedLayerId(uint32_t&) const;
  bool LoadSelectedLayerName(StringC&) const;
  bool StoreSelectedLayerId(uint32_t);

 private:
  ODM::DbDatabaseC* m_job;
};

// "_UseSuperElev"
class LayerDataAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  bool GetUseSuperElevation() const;
  void SetUseSuperElevation(bool);
};

// "_StaShift"; 0 when absent
class StringlineDataAccessorC : public ODM::DbGenericResultAccessorC {
 public:
  double GetChainageShift() const;
  void SetChainageShift(double);
};

// --- free functions of the road computation
double RectToPolar(const GMP::Point3DC& a, const GMP::Point3DC& b, double* direction = nullptr,
                   double* distance = nullptr, double zero = 0);
// across positive to the right; height of `from`
GMP::Point3DC PolarPoint(const GMP::Point3DC& from, double direction, double along, double across);
size_t SelectNearest(CollectionC<Ptr<Polyline3DInfoI>>&, CollectionC<Ptr<Project3DResultC>>&);
// one list a part
bool Densify(const StringlineC&, double toleranceHz, double toleranceVt, std::vector<std::vector<GMP::Point3DC>>&);
bool ComputeRotation(const DoubleC& chainage, const std::vector<ODM::DbRoadSuperElevationC*>&, DoubleC& angle,
                     GMP::Point3DC& pivot);
}
