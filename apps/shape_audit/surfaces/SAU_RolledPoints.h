#pragma once
#include "design/Surface.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
// Points around an axis, laid flat: x along it, y around it, z away from it. Around a pipe they lie close together and
// along it far apart, so that no plane fits the neighbours of a point; laid flat they are a field.
class RolledPoints {
 public:
  using HostSurfaceT = QTN::Calculation3D::Surface;
  // places: of the same points, x along the axis, y and z across it.
  RolledPoints(const std::vector<Point>&, const std::vector<Point>& places);
  const std::vector<Point>& GetFlat() const { return m_flat; }  // each point twice, a turn apart
  // So few points are exact and all needed. Here they lie in the plane, where nothing looks like noise or like a wall.
  static constexpr size_t FEW = 3000;
  // A mesh of the flat points as it lies around the axis, closed where it was measured. Null: it has no triangle.
  std::shared_ptr<HostSurfaceT> RollUp(const HostSurfaceT&) const;
  // So many times farther apart around the axis than others are, two neighbours have nothing between them.
  static constexpr double FARTHER = 3;

 private:
  struct FaceS {
    std::array<uint32_t, 3> points;
    double width;  // around the axis
  };
  std::vector<FaceS> GetFaces(const HostSurfaceT& flat) const;
  void DropBridges(std::vector<FaceS>&) const;  // those over what nobody measured
  static std::array<double, 3> GetKey(const Point& p) { return {p.x, p.y, p.z}; }
  const std::vector<Point>& m_points;
  std::vector<Point> m_flat;
  std::map<std::array<double, 3>, uint32_t> m_numbers;  // of the points, by their flat places
  double m_halfTurn = 0;
};
}
