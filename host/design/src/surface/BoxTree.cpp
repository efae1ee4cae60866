#include "surface/BoxTree.h"

namespace QTN {
namespace {
double GetMiddle(const BoxS& box, int axis) {  // doubled; 0 for one without bounds
  const double sum = Get(box.low, axis) + Get(box.high, axis);
  return std::isfinite(sum) ? sum : 0;
}
}

BoxTreeC::BoxTreeC(std::span<const BoxS> boxes, uint32_t leaf) : m_leaf(leaf), m_order(boxes.size()) {
  if (boxes.empty()) return;
  std::iota(m_order.begin(), m_order.end(), 0);
  BoxS all;
  for (const BoxS& box : boxes) all.Add(box.low), all.Add(box.high);
  const PointT middle = 0.5 * (all.low + all.high);
  if (std::isfinite(middle.x + middle.y + middle.z)) m_middle = middle;
  m_nodes.reserve(2 * boxes.size() / leaf + 2);
  m_nodes.emplace_back();
  Build(boxes, 0, 0, uint32_t(boxes.size()));
}

void BoxTreeC::Build(std::span<const BoxS> boxes, uint32_t node, uint32_t from, uint32_t to) {
  BoxS box, middles;
  for (uint32_t i = from; i < to; ++i) {
    const BoxS& one = boxes[m_order[i]];
    box.Add(one.low), box.Add(one.high);
    middles.Add({GetMiddle(one, 0), GetMiddle(one, 1), GetMiddle(one, 2)});
  }
  const PointT low = box.low - m_middle, high = box.high - m_middle;
  for (int axis = 0; axis < 3; ++axis) {
    m_nodes[node].low[size_t(axis)] = std::nextafter(float(Get(low, axis)), -HUGE_VALF);
    m_nodes[node].high[size_t(axis)] = std::nextafter(float(Get(high, axis)), HUGE_VALF);
  }
  if (to - from <= m_leaf) {
    m_nodes[node].first = from, m_nodes[node].count = to - from;
    return;
  }
  const PointT size = middles.high - middles.low;
  const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
  const uint32_t half = from + (to - from) / 2;
  std::nth_element(m_order.begin() + from, m_order.begin() + half, m_order.begin() + to, [&](uint32_t a, uint32_t b) {
    const double left = GetMiddle(boxes[a], axis), right = GetMiddle(boxes[b], axis);
    return left != right ? left < right : a < b;
  });
  const auto first = uint32_t(m_nodes.size());
  m_nodes[node].first = first, m_nodes[node].count = 0;
  m_nodes.resize(first + 2);
  Build(boxes, first, from, half);
  Build(boxes, first + 1, half, to);
}

BoxIndexC::BoxIndexC(std::span<const BoxS> boxes) : m_tree(std::make_shared<BoxTreeC>(boxes, 1)) {}
void BoxIndexC::FindNearest(const ZETA::Vector3T& point, const std::function<double(uint32_t)>& look) const {
  m_tree->VisitInOrder(point, look);
}
void BoxIndexC::FindOnPlane(const ZETA::Vector3T& onPlane, const ZETA::Vector3T& normal,
                            const std::function<void(uint32_t)>& look) const {
  m_tree->VisitPlane(onPlane, normal, 0, look);
}
}
