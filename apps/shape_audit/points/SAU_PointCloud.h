#pragma once
#include "base/StringC.h"
#include "design/Deviation.h"
#include "job/KeptPoint.h"

namespace SAU {
using Point = ZETA::Vector3T;  // in the grid of the measuring job
using QTN::ProjectionData;

inline bool IsFinite(const Point& p) { return std::isfinite(p.x + p.y + p.z); }
inline bool IsSame(double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); }
inline bool IsSame(const Point& a, const Point& b) { return IsSame(a.x, b.x) && IsSame(a.y, b.y) && IsSame(a.z, b.z); }
inline Point ToPoint(const GMP::VertexC& place) { return {place.GetX(), place.GetY(), place.GetZ()}; }
Point GetKnownPlace(const ODM::DbTechnicalPointRefC&);  // NaN: what it lacks, all when there is no such point
std::optional<Point> FindPlace(ODM::KeptPointC&);       // where it lies now; none: it is deleted, or has no height

// Points and what was computed for them: one array a value, so that 900,000 points with distance and foot take 50 MB.
class VectorPointCloud {
 public:
  VectorPointCloud() = default;
  explicit VectorPointCloud(std::vector<Point>, std::vector<ODM::KeptPointC> = {});  // as many, or none
  void Reserve(size_t);
  void AddPoint(const Point&, const ODM::KeptPointC& = {});
  // To where they lie in their job now, without deleted ones until they are typed anew. Each counts once, and not when
  // its number is among the counted ones. False: nothing has changed.
  bool FollowPoints(std::set<uint32_t>& counted, const std::function<ProjectionData(const Point&)>& compare);
  size_t GetPointCount() const;
  const std::vector<Point>& GetPoints() const;
  const ODM::KeptPointC& GetSource(size_t) const;  // without an id: it is no point of a job
  bool HasJobPoints() const;

  void PrepareScalars(unsigned scalars);  // bits 1 << ScalarT: room for these values, all NaN; 0 drops them
  // Keeps the prepared values, none without a deviation. Several threads may call it, each for its own points.
  void SetProjection(size_t, const ProjectionData&);
  ProjectionData GetProjection(size_t) const;
  std::span<const double> GetScalars(ProjectionData::ScalarT) const;  // empty: not prepared
  bool IsCalculated() const;                                          // has points, and distances for them

 private:
  std::vector<Point> m_points;
  std::vector<ODM::KeptPointC> m_sources;  // as many, or none
  std::vector<ODM::KeptPointC> m_deleted;  // who types one anew has it here again
  std::array<std::vector<double>, ProjectionData::SCALARS> m_scalars;
  unsigned m_prepared = 0;
};

// What the pages for job points, scans and files hand over.
struct PointListS {
  StringC name;
  std::vector<Point> points;
  std::vector<ODM::KeptPointC> sources;  // as many, or none
};
}
