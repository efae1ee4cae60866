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
}
