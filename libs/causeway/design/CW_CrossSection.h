#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"

namespace CW {
enum UsageTypeT {
  USE_NotCut,
  USE_Plain,
  USE_Selected,
  USE_Focus,
  USE_OffsetLine,
  USE_Profile,
  USE_Current,
  USE_OwnColour
};  // of an edge, 3 is ground
class CrossSectionNodeC : public RCL::SectionNodeC {
 public:
  using UsageTypeT = CW::UsageTypeT;
  using SectionNodeC::SectionNodeC;
  CrossSectionNodeC(const RCL::DoubleC& offset, const RCL::DoubleC& height, UsageTypeT);
  CrossSectionNodeC(const RCL::StringlineC&, const Ptr<RCL::Intersect3DResultC>&, UsageTypeT);
  CrossSectionNodeC(const RCL::StringlineC&, const RCL::DoubleC& offset, const RCL::DoubleC& height, UsageTypeT);
  ElementIdentityC GetIdentity() const;
  StringlineSourceT GetSourceData() const;
  ODM::DbDatabaseC* GetSourceDatabase() const;
  void SetSourceData(StringlineSourceT, ODM::DbDatabaseC*);
  CW_GETSET(UsageTypeT, UsageType)
  CW_GETSET(uint32_t, Color)
 private:
  void TakeSource(const RCL::StringlineC&);
  UsageTypeT m_usage = USE_NotCut;
  StringlineSourceT m_source = SRC_RoadJob;
  ODM::DbDatabaseC* m_database = nullptr;
  uint32_t m_color = 0xFF000000;
};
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
class CrossSectionC : public RCL::SectionC {
 public:
  bool IsEmpty() const override;
  void SetEmpty() override;
  void CreateEdges() override;  // edges between nodes that lie on their lines
  void AddAdditionalNode(const Ptr<RCL::SectionNodeC>&);
  void AddAdditionalEdge(const Ptr<RCL::SectionEdgeC>&);
  void RemoveAdditionalNodes();
  void RemoveAdditionalEdges();  // drawn with the section, in none of its layers
  bool GetAdditionalNode(size_t, Ptr<RCL::SectionNodeC>&) const;
  bool GetAdditionalEdge(size_t, Ptr<RCL::SectionEdgeC>&) const;
  size_t GetNodeCollect(const ElementIdentityC&, ListT<RCL::SectionNodeC>&) const;
  size_t GetAdditionalNodeCount() const;
  size_t GetAdditionalEdgeCount() const;
  // ---- What is selected: one node, one edge, a crown (two edges that meet) or all. Failing leaves the former
  // selection
  bool SelectNode(const ElementIdentityC&);
  bool SelectEdge(uint32_t from, uint32_t to);
  bool SelectCrown(uint32_t first, uint32_t middle, uint32_t last);
  bool SelectLayer();
  void DeselectAll();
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

 private:
  bool Mark(SelectionTypeT, size_t index);
  bool SelectStep(int step, bool withHeights);
  bool HasStep(int step, bool withHeights) const;
  std::vector<Ptr<RCL::SectionNodeC>> m_additionalNodes;
  std::vector<Ptr<RCL::SectionEdgeC>> m_additionalEdges;
  SelectionTypeT m_selection = SEL_None;
  size_t m_selected = 0;
};
}
