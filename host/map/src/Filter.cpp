#include "Filter.h"

namespace GSV {
namespace {
PointGroupT GroupOf(int pointClass) {
  using P = SDI::PositionC;
  if (pointClass == P::CC_Control) return PG_Control;
  if (pointClass == P::CC_Measured) return PG_Measured;
  return pointClass == P::CC_Adjusted || pointClass == P::CC_Averaged || pointClass == P::CC_Reference ? PG_Computed
                                                                                                       : PG_Other;
}
}

bool FilterS::Shows(const ItemT& item) const {
  if (!kinds.Contains(item.GetObjectType()) || hidden.contains(item)) return false;
  const auto wanted = only.find(item.GetObjectType());
  return wanted == only.end() || wanted->second.contains(item);
}
bool FilterS::Shows(const JobIndexC& job, const JobPointS& point) const {
  const bool isFiltered = usesJobFilter && point.filtered && !only.contains(OT_Point);
  return (pointClasses & GroupOf(point.pointClass)) && !isFiltered &&
         Shows(ItemT(job.GetDatabase(), OT_Point, point.id));
}
bool FilterS::Shows(const JobIndexC& job, const JobLineS& line) const {
  const auto isShown = [&](uint32_t layer) { return std::ranges::find(layers, layer) != layers.end(); };
  return (layers.empty() || line.layers.empty() || std::ranges::any_of(line.layers, isShown)) &&
         Shows(ItemT(job.GetDatabase(), line.type, line.id));
}
}
