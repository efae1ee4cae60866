#pragma once
#include "base/Std.h"
#include "geometry/Vector.h"

namespace QTN {
// Edges along the axes. Starts empty.
struct BoxS {
  ZETA::Vector3T low{HUGE_VAL, HUGE_VAL, HUGE_VAL}, high{-HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
  void Add(const ZETA::Vector3T&);
};

// Finds things by the boxes around them, which are numbered as they came. It never changes: any number of threads may
// ask.
class BoxIndexC {
 public:
  explicit BoxIndexC(std::span<const BoxS>);
  // Offers boxes, near ones first, until none is left that can hold anything nearer. look answers the squared distance
  // that is reached so far.
  void FindNearest(const ZETA::Vector3T&, const std::function<double(uint32_t)>& look) const;
  // Offers the boxes that the plane meets, in no order.
  void FindOnPlane(const ZETA::Vector3T& onPlane, const ZETA::Vector3T& normal,
                   const std::function<void(uint32_t)>& look) const;

 private:
  std::shared_ptr<const class BoxTreeC> m_tree;
};

inline void BoxS::Add(const ZETA::Vector3T& p) {
  low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
  high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
}
}
