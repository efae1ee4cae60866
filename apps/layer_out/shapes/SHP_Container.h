#pragma once
#include "export/run/EXP_OutputSet.h"
#include "shapes/SHP_Layer.h"

namespace SHP {
// The layers of one export, by kind of object and code.
class ShpContainerC {
 public:
  struct NamingT {
    StringC prefix;  // the name of the export
    bool isPrefixUsed = true, isOnePointLayer = false, isOneLineLayer = false, isOneAreaLayer = false;
  };
  explicit ShpContainerC(const NamingT& naming) : m_naming(naming) {}
  const StringC& GetPrefix() const { return m_naming.prefix; }
  uint64_t GetSize() const;  // bytes of all files
  void AddEntity(const ShpEntityC&);
  StringC GetLayerName(const ShpEntityC&) const;  // "Job1_Point_TREE"

  // Writes layer after layer into the folder, with three open files. `step` hears how many shapes are done, of all.
  EXP::ResultT WriteAll(const std::filesystem::path& folder, EXP::OutputSetC&, bool withHeights,
                        const std::function<EXP::ResultT(size_t done, size_t all)>& step) const;

 private:
  NamingT m_naming;
  std::vector<std::pair<StringC, ShpLayerC>> m_layers;  // in the order in which their first objects came
  std::unordered_map<StringC, size_t> m_places;         // by name
  size_t m_count = 0;                                   // of objects
};
}
