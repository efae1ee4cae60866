#include "primitives/SAU_Axis.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
bool Axis::Compute() {
  constexpr double shortest = 0.001;
  return m_points.size() == 2 && Length(m_points[1].place - m_points[0].place) >= shortest;
}
QTN::BoxS Axis::GetBox() const {
  QTN::BoxS box;
  for (const NamedPoint& point : m_points) box.Add(point.place);
  return box;
}
bool Axis::GetAxis(Point& from, Point& to) const {
  if (m_points.size() != 2) return false;
  from = m_points[0].place, to = m_points[1].place;
  return true;
}
}
