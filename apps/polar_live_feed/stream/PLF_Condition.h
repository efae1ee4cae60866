#pragma once
#include "config/PLF_Config.h"
#include "geometry/Types.h"

namespace PLF {
// Decides which measurements become records. It counts from the last one that was really sent.
class StreamConditionC {
 public:
  explicit StreamConditionC(const PLFConfigModelC& config) : m_config(config) {}
  void Reset();
  // Time: the instrument's clock. The first measurement is only what the next ones are compared with.
  bool IsDue(uint32_t ms, const GMP::Point3DC&);
  void OnSent(uint32_t ms, const GMP::Point3DC&);

 private:
  struct PlaceS {
    uint32_t ms;
    GMP::Point3DC point;
  };
  bool HasStoodStill(uint32_t ms, const GMP::Point3DC&);
  const PLFConfigModelC& m_config;
  std::optional<PlaceS> m_last, m_standing;  // sent last; where the prism may have come to rest
};
}
