#pragma once
#include "base/Std.h"
#include "design/Stringline.h"

namespace RCL {
// Where one line meets the plane of a section. It has two points: the base point in the grid, and the section point
// (offset, height), between which edges are built.
class SectionNodeC : public GMP::RefCountC {
 public:
  SectionNodeC();
  SectionNodeC(const DoubleC& offset, const DoubleC& height);
  // null result: name and id only, all else undefined
  SectionNodeC(const StringlineC&, const Ptr<Intersect3DResultC>&);
  SectionNodeC(const StringlineC&, const DoubleC& offset, const DoubleC& height);
  SectionNodeC(const wchar_t* name, uint32_t id, uint32_t number, const DoubleC& offset, const DoubleC& height,
               const Ptr<Intersect3DResultC>&);
  virtual ~SectionNodeC();
  // id: of the stringline
  uint32_t GetId() const;
  uint32_t GetNumber() const;
  const StringC& GetName() const;
  DoubleC GetOffset() const;
  DoubleC GetHeight() const;
  const GMP::Point3DC& GetBasePt() const;  // in the job's grid
  GMP::Point3DC GetSectionPt() const;      // (offset, height)
  ExtStatusT GetExtStatus(AlignmentT) const;
  DoubleC GetDistance(AlignmentT) const;
  DoubleC GetDirection(AlignmentT) const;
  DoubleC GetRadius(AlignmentT) const;
  int GetElementType(AlignmentT) const;  // all from the intersection
  // "active" and "included" of the callers
  bool IsInLayerSurface() const;

  bool IsIncluded() const;
  void SetIncluded(bool);

 private:
  uint32_t m_id = 0, m_number = 0;
  StringC m_name;
  DoubleC m_offset, m_height;
  Result3DC::PlaceS m_place;  // of the intersection
  bool m_isInSurface = true, m_isIncluded = true;
};

// The edge between two nodes.
class SectionEdgeC : public GMP::RefCountC {
 public:
  SectionEdgeC();
  SectionEdgeC(const Ptr<SectionNodeC>& from, const Ptr<SectionNodeC>& to);
  SectionEdgeC(const DoubleC& offset1, const DoubleC& height1, const DoubleC& offset2, const DoubleC& height2);
  virtual ~SectionEdgeC();
  Ptr<SectionNodeC> GetFromNode() const;
  Ptr<SectionNodeC> GetToNode() const;
  Ptr<GMP::SegmentC> GetGeometry() const;  // from CreateGeometry, made once; null when that gives none

 protected:
  // hook; the result is taken over. Here a line between the section points
  virtual GMP::SegmentC* CreateGeometry() const;

 private:
  Ptr<SectionNodeC> m_from, m_to;
  mutable Ptr<GMP::SegmentC> m_geometry;
  mutable bool m_isMade = false;
};

// A cross section: nodes, and the edges between them. Copies share both.
class SectionC : public GMP::RefCountC {
 public:
  SectionC();
  SectionC(const SectionC&);
  virtual ~SectionC();

  // hooks; the road library replaces all three
  virtual bool IsEmpty() const;
  virtual void SetEmpty();

  virtual void CreateEdges();
  size_t GetNodeCount() const;
  bool GetNode(size_t, Ptr<SectionNodeC>&) const;
  bool AddNode(const Ptr<SectionNodeC>&);
  bool ReplaceNode(size_t, const Ptr<SectionNodeC>&);
  size_t GetNodesOf(uint32_t stringlineId, CollectionC<Ptr<SectionNodeC>>&) const;
  size_t GetEdgeCount() const;
  bool GetEdge(size_t, Ptr<SectionEdgeC>&) const;
  bool AddEdge(const Ptr<SectionEdgeC>&);
  bool SortByOffset();  // stable; nodes without offset last

  // SS_Vertical: the edge above or below the position, of several the nearest; beside the section the outermost one of
  // that side. SS_Perpendicular: the nearest edge. Only edges of the surface count; false without one
  enum SearchT { SS_Vertical = 0, SS_Perpendicular = 1 };

  bool FindEdge(const DoubleC& offset, const DoubleC& height, SearchT, Ptr<SectionEdgeC>&,
                size_t* index = nullptr) const;
  Ptr<GMP::PolycurveC> GetCurve() const;  // geometry of all edges in order; null without edges

 private:
  std::vector<Ptr<SectionNodeC>> m_nodes;
  std::vector<Ptr<SectionEdgeC>> m_edges;
};
}
