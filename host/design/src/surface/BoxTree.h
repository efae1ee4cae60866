#pragma once
#include <queue>

#include "surface/Vectors.h"

namespace QTN {
// Boxes, halved until few are left. The nodes are small and lie side by side: a million boxes take 45 MB with their
// numbers, and a search touches few pages. The two halves of a node follow each other.
class BoxTreeC {
 public:
  // Leaves: so many boxes are offered together. One suits where a look is dear.
  explicit BoxTreeC(std::span<const BoxS>, uint32_t leaf = 4);

  // The nearer half first; boxes farther than `best`, a squared distance, are passed over. look(box) answers the new
  // one.
  template <class LookT>
  void VisitNearest(const PointT& point, double best, LookT&& look) const {
    if (m_nodes.empty()) return;
    const PointT p = point - m_middle;
    struct WaitingS {
      uint32_t node;
      double distance;
    };
    std::array<WaitingS, DEPTH> waiting;
    size_t count = 0;
    waiting[count++] = {0, GetSquaredDistance(m_nodes[0], p)};
    while (count > 0) {
      const WaitingS next = waiting[--count];
      if (next.distance > best) continue;
      const NodeS* node = &m_nodes[next.node];
      while (node->count == 0) {
        const uint32_t first = node->first;
        const double left = GetSquaredDistance(m_nodes[first], p), right = GetSquaredDistance(m_nodes[first + 1], p);
        const bool isLeft = left <= right;
        if (std::max(left, right) <= best) waiting[count++] = {isLeft ? first + 1 : first, std::max(left, right)};
        if (std::min(left, right) > best) break;
        node = &m_nodes[isLeft ? first : first + 1];
      }
      for (uint32_t i = 0; i < node->count; ++i) best = look(m_order[node->first + i]);
    }
  }

  // The same, strictly the nearest box first: for looks that cost more than keeping the order.
  template <class LookT>
  void VisitInOrder(const PointT& point, LookT&& look) const {
    if (m_nodes.empty()) return;
    const PointT p = point - m_middle;
    using EntryT = std::pair<double, uint32_t>;
    std::priority_queue<EntryT, std::vector<EntryT>, std::greater<>> open;  // the nearest on top
    open.emplace(GetSquaredDistance(m_nodes[0], p), 0);
    for (double best = HUGE_VAL; !open.empty() && open.top().first <= best;) {
      const NodeS& node = m_nodes[open.top().second];
      open.pop();
      for (uint32_t i = 0; i < node.count; ++i) best = look(m_order[node.first + i]);
      for (uint32_t child = node.first; node.count == 0 && child < node.first + 2; ++child)
        open.emplace(GetSquaredDistance(m_nodes[child], p), child);
    }
  }

  // Boxes that come within `margin` of the plane.
  template <class LookT>
  void VisitPlane(const PointT& onPlane, const PointT& normal, double margin, LookT&& look) const {
    if (m_nodes.empty()) return;
    const double level = Dot(onPlane - m_middle, normal);
    std::array<uint32_t, DEPTH> waiting;
    size_t count = 0;
    waiting[count++] = 0;
    while (count > 0) {
      const NodeS& node = m_nodes[waiting[--count]];
      double middle = 0, reach = margin;
      for (int axis = 0; axis < 3; ++axis) {
        const double low = node.low[axis], high = node.high[axis], n = Get(normal, axis);
        middle += n * (low + high) / 2, reach += std::abs(n) * (high - low) / 2;
      }
      if (std::abs(middle - level) > reach) continue;
      if (node.count == 0) {
        waiting[count++] = node.first + 1;
        waiting[count++] = node.first;
      }
      for (uint32_t i = 0; i < node.count; ++i) look(m_order[node.first + i]);
    }
  }

 private:
  static constexpr size_t DEPTH = 64;  // halving 2^32 boxes takes fewer steps
  struct NodeS {
    std::array<float, 3> low, high;  // from m_middle, rounded outward
    uint32_t first, count;           // of the boxes in m_order; count 0: first is the node of the first half
  };
  static double GetSquaredDistance(const NodeS& node, const PointT& p) {
    const auto beside = [](double at, double low, double high) { return std::max({0.0, low - at, at - high}); };
    const double x = beside(p.x, node.low[0], node.high[0]), y = beside(p.y, node.low[1], node.high[1]),
                 z = beside(p.z, node.low[2], node.high[2]);
    return x * x + y * y + z * z;
  }
  void Build(std::span<const BoxS>, uint32_t node, uint32_t from, uint32_t to);

  PointT m_middle;
  uint32_t m_leaf;
  std::vector<uint32_t> m_order;
  std::vector<NodeS> m_nodes;
};
}
