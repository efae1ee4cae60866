#pragma once
#include "base/Std.h"
#include "causeway/design/CW_CrossSection.h"
#include "map/MapCtrl.h"

namespace CW {
// Cross sections in the section view of a map: the selected layer in colour with its nodes, the others behind it.
// Heights count from the centreline of the selected layer.
class SectionViewC {
 public:
  struct ElementS {  // what the user can tap
    size_t layer;
    ElementIdentityC line;  // of a node, or of the left end of an edge
    bool isNode;
    bool operator==(const ElementS&) const = default;
  };
  struct StyleS {
    size_t selectedLayer = 0;
    uint32_t centreline = 0;  // 0: none
    ElementIdentityC workingLine, selectedLine;
    bool isReversed = false;   // seen against the chainage
    bool showsLeftOut = true;  // lines that the user left out of the layer
    std::optional<size_t> markedLayer;
  };

  explicit SectionViewC(GSV::GeospatialViewCtrlC&);  // makes the data manager of that view
  void Draw(const ListT<CrossSectionC>&, const StyleS&);
  void Clear();
  bool IsEmpty() const;
  const ElementS* Find(int itemId) const;  // null: not one of these
  // The height of the centreline, undefined without one
  static RCL::DoubleC GetBaseHeight(const CrossSectionC&, uint32_t centreline);
  GSV::AppDataManagerI& GetManager() const { return *m_items; }

 private:
  void DrawNode(const RCL::SectionNodeC&, size_t layer);
  void DrawEdge(const RCL::SectionEdgeC&, size_t layer, bool isAdditional);
  GSV::CoordPntC ToView(const RCL::DoubleC& offset, const RCL::DoubleC& height) const;
  GSV::GeospatialViewCtrlC& m_map;
  GSV::AppDataManagerI* m_items;
  StyleS m_style;
  double m_base = 0;
  std::unordered_map<int, ElementS> m_elements;
  std::vector<int> m_ids;
};
}
