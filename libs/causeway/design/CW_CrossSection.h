#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"

namespace CW {
// What a node or an edge is drawn as. Of an edge, USE_Focus is ground
enum UsageTypeT {
  USE_NotCut,
  USE_Plain,
  USE_Selected,
  USE_Focus,
  USE_OffsetLine,
  USE_Profile,
  USE_Current,
  USE_OwnColour
};

// Where a section meets a line of a design.
class CrossSectionNodeC : public RCL::SectionNodeC {
 public:
  using UsageTypeT = CW::UsageTypeT;
  using SectionNodeC::SectionNodeC;
  CrossSectionNodeC(const RCL::DoubleC& offset, const RCL::DoubleC& height, UsageTypeT);
  CrossSectionNodeC(const RCL::StringlineC&, const Ptr<RCL::Intersect3DResultC>&, UsageTypeT);
  CrossSectionNodeC(const RCL::StringlineC&, const RCL::DoubleC& offset, const RCL::DoubleC& height, UsageTypeT);
  ElementIdentityC GetIdentity() const;
  void SetSourceData(StringlineSourceT, ODM::DbDatabaseC*);
  CW_GETSET(UsageTypeT, UsageType)
  CW_GETSET(uint32_t, Color)

 private:
  void TakeSource(const RCL::StringlineC&);
  UsageTypeT m_usage = USE_NotCut;
  StringlineSourceT m_source = SRC_RoadJob;
  Ptr<ODM::DbDatabaseC> m_database;
  uint32_t m_color = 0xFF000000;
};

// Straight, or an arc.
class CrossSectionEdgeC : public RCL::SectionEdgeC {
 public:
  CrossSectionEdgeC(const Ptr<RCL::SectionNodeC>& from, const Ptr<RCL::SectionNodeC>& to, UsageTypeT,
                    const RCL::DoubleC& radius = {});  // signed as in GMP; undefined: straight
  RCL::DoubleC GetRadius() const;
  CW_GETSET(UsageTypeT, UsageType)
  CW_GETSET(uint32_t, Color)

 protected:
  GMP::SegmentC* CreateGeometry() const override;

 private:
  UsageTypeT m_usage = USE_Plain;
  uint32_t m_color = 0xFF000000;
  RCL::DoubleC m_radius;
};
enum SelectionTypeT { SEL_None, SEL_Node, SEL_Edge, SEL_Crown, SEL_Layer };

// A layer cut at one chainage. Edges join the nodes that lie on their lines, as far as they reach into the corridor.
class CrossSectionC : public RCL::SectionC {
 public:
  bool IsEmpty() const override;
  void SetEmpty() override;
  void CreateEdges() override;
  size_t GetNodeCollect(const ElementIdentityC&, ListT<RCL::SectionNodeC>&) const;  // how many there are

  // ---- What is drawn with the section but belongs to none of its layers

  void AddAdditionalNode(const Ptr<RCL::SectionNodeC>&);
  void AddAdditionalEdge(const Ptr<RCL::SectionEdgeC>&);
  void RemoveAdditionalNodes();
  void RemoveAdditionalEdges();
  size_t GetAdditionalNodeCount() const;
  size_t GetAdditionalEdgeCount() const;
  bool GetAdditionalNode(size_t, Ptr<RCL::SectionNodeC>&) const;
  bool GetAdditionalEdge(size_t, Ptr<RCL::SectionEdgeC>&) const;

  // ---- What is selected: one node, one edge, a crown (two edges that meet) or all. What fails leaves the former
  // selection, but SelectLayer

  bool SelectNode(const ElementIdentityC&);  // false also when the line is met twice
  bool SelectEdge(uint32_t from, uint32_t to);
  bool SelectCrown(uint32_t first, uint32_t middle, uint32_t last);
  bool SelectLayer();
  void DeselectAll();
  // The next of the same kind; nodes that cannot be staked are left out
  bool SelectNext(bool withHeights);
  bool SelectPrev(bool withHeights);
  bool IsAtBegin(bool withHeights) const;
  bool IsAtEnd(bool withHeights) const;
  bool GetSelectedNode(Ptr<RCL::SectionNodeC>&) const;
  bool GetSelectedEdge(Ptr<RCL::SectionEdgeC>&) const;
  bool GetSelectedCrown(ListT<RCL::SectionEdgeC>&) const;
  bool GetSelectedLayer(ListT<RCL::SectionEdgeC>&) const;
  SelectionTypeT GetSelectionType() const;
  size_t GetSelectedIndex() const;
  // Selects the same lines again, in this section or in one that was cut anew
  std::function<void(CrossSectionC&)> RememberSelection() const;

 private:
  struct PartsS {
    std::vector<CrossSectionNodeC*> nodes;
    std::vector<CrossSectionEdgeC*> edges;
  };
  PartsS GetParts(SelectionTypeT, size_t index) const;
  bool Select(SelectionTypeT, size_t index);
  bool SelectEdges(SelectionTypeT, std::initializer_list<uint32_t> ids);
  std::optional<size_t> FindStep(int step, bool withHeights) const;
  std::vector<Ptr<RCL::SectionNodeC>> m_additionalNodes;
  std::vector<Ptr<RCL::SectionEdgeC>> m_additionalEdges;
  SelectionTypeT m_selection = SEL_None;
  size_t m_selected = 0;
};
}
