#include "surface/Search.h"

#include <queue>

namespace QTN {
PointTreeC::PointTreeC(const std::vector<PointT>& points)
    : m_points(points), m_order(points.size()), m_axes(points.size()) {
  std::iota(m_order.begin(), m_order.end(), 0);
  Build(0, m_order.size(), 0);
}

void PointTreeC::Build(size_t from, size_t to, int depth) {
  if (to - from < 2) return;
  BoxS box;
  for (size_t i = from; i < to; ++i) box.Add(m_points[m_order[i]]);
  const PointT size = box.high - box.low;
  const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
  const size_t middle = from + (to - from) / 2;
  const auto at = [this](size_t i) { return m_order.begin() + std::ptrdiff_t(i); };
  std::nth_element(at(from), at(middle), at(to), [&](uint32_t a, uint32_t b) {
    const double left = Get(m_points[a], axis), right = Get(m_points[b], axis);
    return left != right ? left < right : a < b;
  });
  m_axes[middle] = uint8_t(axis);
  Build(from, middle, depth + 1);
  Build(middle + 1, to, depth + 1);
}

std::vector<uint32_t> PointTreeC::FindNearest(const PointT& to, size_t count) const {
  std::priority_queue<std::pair<double, uint32_t>> found;  // the farthest on top
  const std::function<void(size_t, size_t)> look = [&](size_t from, size_t end) {
    if (from >= end) return;
    const size_t middle = from + (end - from) / 2;
    const uint32_t index = m_order[middle];
    const PointT difference = m_points[index] - to;
    found.emplace(Dot(difference, difference), index);
    if (found.size() > count) found.pop();
    const double beyond = -Get(difference, m_axes[middle]);
    const auto nearer = beyond < 0 ? std::pair(from, middle) : std::pair(middle + 1, end);
    const auto farther = beyond < 0 ? std::pair(middle + 1, end) : std::pair(from, middle);
    look(nearer.first, nearer.second);
    if (found.size() < count || beyond * beyond <= found.top().first) look(farther.first, farther.second);
  };
  look(0, m_order.size());
  std::vector<uint32_t> nearest(found.size());
  for (size_t i = nearest.size(); i-- > 0; found.pop()) nearest[i] = found.top().second;
  return nearest;
}
}
