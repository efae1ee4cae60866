#pragma once
#include "JobIndex.h"
#include "map/MapCtrl.h"

namespace GSV {
// What of the jobs an app wants on its map.
struct FilterS {
  bool Shows(const ItemT&) const;  // by its kind, and one by one
  bool Shows(const JobIndexC&, const JobPointS&) const;
  bool Shows(const JobIndexC&, const JobLineS&) const;

  struct HashS {
    size_t operator()(const ItemT& i) const {
      return std::hash<const void*>()(i.GetDatabase()) ^ (size_t{i.GetUniqueId()} * 31 + i.GetObjectType());
    }
  };
  using ItemSetT = std::unordered_set<ItemT, HashS>;
  ObjectTypeSetC kinds = ObjectTypeSetC::All();
  std::map<ObjectTypeT, ItemSetT> only;  // of these kinds no others
  ItemSetT hidden;
  std::vector<uint32_t> layers;  // empty: all
  unsigned pointClasses = PG_All;
  bool usesJobFilter = true;
};
}
