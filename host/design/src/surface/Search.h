#pragma once
#include "surface/Vectors.h"

namespace QTN {
class PointTreeC {  // nearest points; refers to the points that it was made of
 public:
  explicit PointTreeC(const std::vector<PointT>&);
  std::vector<uint32_t> FindNearest(const PointT&, size_t count) const;  // nearest first

 private:
  void Build(size_t from, size_t to, int depth);
  const std::vector<PointT>& m_points;
  std::vector<uint32_t> m_order;  // the middle one of each range parts it
  std::vector<uint8_t> m_axes;
};

class BoxTreeC {  // boxes of triangles, halved until few are left
 public:
  explicit BoxTreeC(const std::vector<BoxS>&);
  // Offers boxes, nearest first, as long as they may hold something nearer than what `look` has answered: the squared
  // distance reached.
  void Visit(const PointT&, const std::function<double(uint32_t)>& look) const;

 private:
  struct NodeS {
    BoxS box;
    uint32_t from, to, right;  // right: the second half; 0: a leaf
  };
  uint32_t Build(const std::vector<BoxS>&, uint32_t from, uint32_t to);
  std::vector<uint32_t> m_order;
  std::vector<NodeS> m_nodes;
};
}
