#pragma once
#include "geometry/WHK_Layout.h"

namespace WHK {
// A seismic line: straight pieces between waypoints, each with its own numbers, interval and scale. The numbers may
// have gaps, and the pieces need not join.
class Line2D : public LayoutI {
 public:
  // Line number, first point number, easting, northing, last point number, interval, azimuth, scale factor and one
  // more. False: the row is not whole, or its numbers do not rise.
  bool AddWaypoint(const LayoutRowT&, const FileUnitsS&);
  bool IsEmpty() const { return m_segments.empty(); }

  bool IsGrid() const override { return false; }
  bool GetPosition(const StakeNumberS&, double along, double across, GMP::Point3DC&) const override;
  bool Project(const GMP::Point3DC&, StakeNumberS&, double& across) const override;
  bool GetWay(const StakeNumberS&, const GMP::Point3DC& from, const GMP::Point3DC& to, double& along,
              double& across) const override;
  double GetScaleFactor(const StakeNumberS&) const override;
  bool GetLimits(int kind, StakeNumberS& first, StakeNumberS& last) const override;

 private:
  struct WaypointSegmentC {
    double firstPoint, lastPoint, interval, azimuth, scale;
    GMP::Point3DC start;
  };
  const WaypointSegmentC* Find(double point) const;  // null: the number lies in a gap or beyond the ends
  double m_number = 0;
  std::vector<WaypointSegmentC> m_segments;
};
}
