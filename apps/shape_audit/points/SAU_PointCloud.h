#pragma once
#include "base/StringC.h"
#include "design/Deviation.h"

namespace SAU {
using Point = ZETA::Vector3T;  // in the grid of the measuring job
using QTN::ProjectionData;

// Which point of the measuring job it is.
struct JobPointS {
  uint32_t id = 0;      // its position; 0: it comes from elsewhere
  uint32_t owner = 0;   // the point whose best position counts
  StringC name = {};    // of the owner, which may be deleted and typed anew
  uint32_t newest = 0;  // record of the job, when it was last there
};

inline bool IsFinite(const Point& p) { return std::isfinite(p.x + p.y + p.z); }
inline bool IsSame(const Point& a, const Point& b) { return a.x == b.x && a.y == b.y && a.z == b.z; }
inline Point ToPoint(const GMP::VertexC& place) { return {place.GetX(), place.GetY(), place.GetZ()}; }

// Points and what was computed for them: one array a value, so that 900,000 points with distance and foot take 50 MB.
class VectorPointCloud {
 public:
  void Reserve(size_t);
  void AddPoint(const Point&, const JobPointS& = {});
  void MovePoint(size_t, const Point&, const JobPointS&);
  void RemovePoints(const std::function<bool(uint32_t id)>& isGone);
  size_t GetPointCount() const;
  std::span<const Point> GetPoints() const;
  const JobPointS& GetSource(size_t) const;
  uint32_t GetId(size_t i) const { return GetSource(i).id; }
  bool HasIds() const;

  void PrepareScalars(unsigned scalars);  // bits 1 << ScalarT: room for these values, all NaN; 0 drops them
  // Keeps the prepared values, none without a deviation. Several threads may call it, each for its own points.
  void SetProjection(size_t, const ProjectionData&);
  ProjectionData GetProjection(size_t) const;
  std::span<const double> GetScalars(ProjectionData::ScalarT) const;  // empty: not prepared
  bool IsCalculated() const;                                          // has points, and distances for them

  std::vector<JobPointS> Deleted;  // no longer in it; who types one anew has it here again

 private:
  std::vector<Point> m_points;
  std::vector<JobPointS> m_sources;  // empty as long as none is known
  std::array<std::vector<double>, ProjectionData::SCALARS> m_scalars;
  unsigned m_prepared = 0;
};

// What the pages for job points, scans and files hand over.
struct PointListS {
  StringC name;
  std::vector<Point> points;
  std::vector<JobPointS> sources;  // only of points of the measuring job
};
}
