#pragma once
#include "geometry/WHK_Layout.h"

namespace WHK {
// The receivers and the sources of a survey in two grids, whose axes may be oblique.
class Grid3D : public LayoutI {
 public:
  // First line number, first point number, easting, northing, azimuth and interval of the points, azimuth and interval
  // of the lines, scale factor. A further row of the kind replaces the former one. False: it is not whole or spans no
  // grid.
  bool SetGrid(int kind, const LayoutRowT&, const FileUnitsS&);
  bool IsComplete() const { return m_blocks[0] && m_blocks[1]; }

  bool IsGrid() const override { return true; }
  bool GetPosition(const StakeNumberS&, double along, double across, GMP::Point3DC&) const override;
  bool Project(const GMP::Point3DC&, StakeNumberS&, double& across) const override;
  bool GetWay(const StakeNumberS&, const GMP::Point3DC& from, const GMP::Point3DC& to, double& along,
              double& across) const override;
  double GetScaleFactor(const StakeNumberS&) const override;
  bool GetLimits(int kind, StakeNumberS& first, StakeNumberS& last) const override;

 private:
  struct GridBlockC {
    double firstLine, firstPoint, lineInterval, pointInterval, scale, inLine, crossLine;  // the last two: azimuths
    GMP::Point3DC origin;
  };
  const GridBlockC* Find(int kind) const;
  static bool Resolve(const GridBlockC&, double east, double north, double& along, double& across);
  std::array<std::optional<GridBlockC>, 2> m_blocks;
};
}
