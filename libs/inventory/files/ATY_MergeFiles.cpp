#include "inventory/files/ATY_Merge.h"

namespace ATY {
namespace {
struct CountS {
  int all = 0, inMaster = 0;
};
using CountsT = std::unordered_map<std::wstring, CountS>;

CountsT CountIds(const std::vector<MergeSourceS>& sources) {
  CountsT counts;
  for (const MergeSourceS& source : sources)
    for (const DataBlockS& block : source.file.blocks)
      for (const DataItemS& item : block.items) {
        CountS& count = counts[ToKey(item.itemId)];
        ++count.all;
        count.inMaster += source.isMaster;
      }
  counts[std::wstring()] = {};  // items without an id have nothing in common
  return counts;
}
}

MergeResultS MergeFiles(const std::vector<MergeSourceS>& sources, const MergeRulesS& rules) {
  const CountsT counts = CountIds(sources);
  MergeResultS result;
  std::unordered_map<std::wstring, size_t> places;
  for (const MergeSourceS& source : sources) {
    for (const DataBlockS& block : source.file.blocks) {
      const auto [place, isNew] = places.try_emplace(block.code.str(), result.file.blocks.size());
      if (isNew) result.file.blocks.push_back({block.code, block.attributes, {}});
      DataBlockS& merged = result.file.blocks[place->second];
      if (merged.attributes != block.attributes) {
        result.code = block.code;
        result.codeFile = source.name;
        return result;
      }
      for (DataItemS item : block.items) {
        const CountS& count = counts.at(ToKey(item.itemId));
        if (count.all > 1 && !rules.allowDuplicates) {
          result.duplicate = item.itemId;
          return result;
        }
        const bool isUpdate = rules.updateMaster && count.all == 2 && count.inMaster > 0;
        if (isUpdate && count.inMaster == 1 && source.isMaster) continue;
        if (count.all > 1 && !isUpdate) {
          item.itemId = rules.prefix + item.itemId;
          ++result.prefixed;
        }
        merged.items.push_back(std::move(item));
        ++result.items;
      }
    }
  }
  std::erase_if(result.file.blocks, [](const DataBlockS& block) { return block.items.empty(); });
  return result;
}
}
