#include "design/Section.h"

namespace RCL {
// --- nodes

SectionNodeC::SectionNodeC() = default;
SectionNodeC::SectionNodeC(const DoubleC& offset, const DoubleC& height)
    : SectionNodeC(nullptr, 0, 0, offset, height, nullptr) {}
SectionNodeC::SectionNodeC(const StringlineC& line, const Ptr<Intersect3DResultC>& cut)
    : m_id(line.GetUniqueId()),
      m_name(line.GetName()),
      m_isInSurface(line.IsInLayerSurface()),
      m_isIncluded(line.IsIncluded()) {
  if (!cut) return;
  m_place = cut->m_sets[Result3DC::RS_Plan];
  m_offset = m_place.offset;
  m_height = m_place.point.GetZ();
}
SectionNodeC::SectionNodeC(const StringlineC& line, const DoubleC& offset, const DoubleC& height)
    : SectionNodeC(line.GetName().c_str(), line.GetUniqueId(), 0, offset, height, nullptr) {}
SectionNodeC::SectionNodeC(const wchar_t* name, uint32_t id, uint32_t number, const DoubleC& offset,
                           const DoubleC& height, const Ptr<Intersect3DResultC>& cut)
    : m_id(id), m_number(number), m_name(name), m_offset(offset), m_height(height) {
  if (cut) m_place = cut->m_sets[Result3DC::RS_Plan];
  m_place.alignments[ALN_Horizontal].status = offset.IsValid() ? EXT_None : EXT_Invalid;
  m_place.alignments[ALN_Vertical].status = height.IsValid() ? EXT_None : EXT_Invalid;
}
SectionNodeC::~SectionNodeC() = default;

uint32_t SectionNodeC::GetId() const { return m_id; }
uint32_t SectionNodeC::GetNumber() const { return m_number; }
const StringC& SectionNodeC::GetName() const { return m_name; }
DoubleC SectionNodeC::GetOffset() const { return m_offset; }
DoubleC SectionNodeC::GetHeight() const { return m_height; }
const GMP::Point3DC& SectionNodeC::GetBasePt() const { return m_place.point; }
GMP::Point3DC SectionNodeC::GetSectionPt() const { return GMP::Point3DC(m_offset.GetDbl(), m_height.GetDbl()); }
ExtStatusT SectionNodeC::GetExtStatus(AlignmentT a) const { return m_place.alignments[a].status; }
DoubleC SectionNodeC::GetDistance(AlignmentT) const { return m_place.distance; }
DoubleC SectionNodeC::GetDirection(AlignmentT a) const { return m_place.alignments[a].direction; }
DoubleC SectionNodeC::GetRadius(AlignmentT a) const { return m_place.alignments[a].radius; }
int SectionNodeC::GetElementType(AlignmentT a) const { return m_place.alignments[a].type; }
bool SectionNodeC::IsInLayerSurface() const { return m_isInSurface && m_isIncluded; }
bool SectionNodeC::IsIncluded() const { return m_isIncluded; }
void SectionNodeC::SetIncluded(bool isIncluded) { m_isIncluded = isIncluded; }

// --- edges

SectionEdgeC::SectionEdgeC() = default;
SectionEdgeC::SectionEdgeC(const Ptr<SectionNodeC>& from, const Ptr<SectionNodeC>& to) : m_from(from), m_to(to) {}
SectionEdgeC::SectionEdgeC(const DoubleC& offset1, const DoubleC& height1, const DoubleC& offset2,
                           const DoubleC& height2)
    : SectionEdgeC(MakePtr<SectionNodeC>(offset1, height1), MakePtr<SectionNodeC>(offset2, height2)) {}
SectionEdgeC::~SectionEdgeC() = default;

Ptr<SectionNodeC> SectionEdgeC::GetFromNode() const { return m_from; }
Ptr<SectionNodeC> SectionEdgeC::GetToNode() const { return m_to; }
Ptr<GMP::SegmentC> SectionEdgeC::GetGeometry() const {
  if (!m_isMade) m_geometry = CreateGeometry();
  m_isMade = true;
  return m_geometry;
}
GMP::SegmentC* SectionEdgeC::CreateGeometry() const {
  if (!m_from || !m_to) return nullptr;
  auto line = std::make_unique<GMP::LineC>(m_from->GetSectionPt(), m_to->GetSectionPt());
  return line->IsEmpty() ? nullptr : line.release();
}

// --- sections

namespace {
bool IsOnSurface(const Ptr<SectionNodeC>& node) {
  return node && node->IsInLayerSurface() && node->GetOffset().IsValid() && node->GetHeight().IsValid();
}
}

SectionC::SectionC() = default;
SectionC::SectionC(const SectionC&) = default;
SectionC::~SectionC() = default;

bool SectionC::IsEmpty() const { return m_nodes.empty(); }
void SectionC::SetEmpty() { m_nodes.clear(), m_edges.clear(); }
void SectionC::CreateEdges() {
  m_edges.clear();
  Ptr<SectionNodeC> last;
  for (const auto& node : m_nodes) {
    if (!IsOnSurface(node)) continue;
    if (last) m_edges.push_back(MakePtr<SectionEdgeC>(last, node));
    last = node;
  }
}

size_t SectionC::GetNodeCount() const { return m_nodes.size(); }
bool SectionC::GetNode(size_t i, Ptr<SectionNodeC>& out) const {
  out = i < m_nodes.size() ? m_nodes[i] : nullptr;
  return i < m_nodes.size();
}
bool SectionC::AddNode(const Ptr<SectionNodeC>& node) { return node && (m_nodes.push_back(node), true); }
bool SectionC::ReplaceNode(size_t i, const Ptr<SectionNodeC>& node) {
  if (!node || i >= m_nodes.size()) return false;
  m_nodes[i] = node;
  return true;
}
size_t SectionC::GetNodesOf(uint32_t stringlineId, CollectionC<Ptr<SectionNodeC>>& out) const {
  out.Clear();
  for (const auto& node : m_nodes) {
    if (node->GetId() == stringlineId) out.Add(node);
  }
  return out.GetCount();
}
size_t SectionC::GetEdgeCount() const { return m_edges.size(); }
bool SectionC::GetEdge(size_t i, Ptr<SectionEdgeC>& out) const {
  out = i < m_edges.size() ? m_edges[i] : nullptr;
  return i < m_edges.size();
}
bool SectionC::AddEdge(const Ptr<SectionEdgeC>& edge) { return edge && (m_edges.push_back(edge), true); }

bool SectionC::SortByOffset() {
  std::stable_sort(m_nodes.begin(), m_nodes.end(), [](const auto& a, const auto& b) {
    return a->GetOffset().IsValid() && (!b->GetOffset().IsValid() || a->GetOffset() < b->GetOffset());
  });
  return true;
}

bool SectionC::FindEdge(const DoubleC& offset, const DoubleC& height, SearchT search, Ptr<SectionEdgeC>& out,
                        size_t* index) const {
  out.Reset();
  if (!offset.IsValid() || (search == SS_Perpendicular && !height.IsValid())) return false;
  // Edges are compared by how far beside the position they lie, then by their distance to it.
  using RankT = std::pair<double, double>;
  RankT best{std::numeric_limits<double>::infinity(), 0};
  const auto rank = [&](const SectionEdgeC& edge, const GMP::SegmentC& geometry) -> RankT {
    double distance = 0;
    if (search == SS_Perpendicular) {
      geometry.GetClosestDistance(GMP::Point3DC(offset.GetDbl(), height.GetDbl()), distance);
      return {0, distance};
    }
    const auto [left, right] =
        std::minmax({edge.GetFromNode()->GetOffset().GetDbl(), edge.GetToNode()->GetOffset().GetDbl()});
    const double at = offset.GetDbl(), beside = std::max({0.0, left - at, at - right});
    double level = 0;
    if (beside > 0) return {beside, at < left ? -right : left};  // of the outermost ones an upright one comes last
    if (!height.IsValid()) return {0, 0};
    if (geometry.GetHeightAtStation(at, level) == 0) return {0, std::abs(level - height.GetDbl())};
    geometry.GetClosestDistance(GMP::Point3DC(at, height.GetDbl()), distance);
    return {0, distance};
  };
  for (size_t i = 0; i < m_edges.size(); ++i) {
    const auto& edge = m_edges[i];
    if (!IsOnSurface(edge->GetFromNode()) || !IsOnSurface(edge->GetToNode())) continue;
    const auto geometry = edge->GetGeometry();
    if (!geometry) continue;
    const RankT found = rank(*edge, *geometry);
    if (out && !(found < best)) continue;
    best = found;
    out = edge;
    if (index) *index = i;
  }
  return bool(out);
}

Ptr<GMP::PolycurveC> SectionC::GetCurve() const {
  if (m_edges.empty()) return nullptr;
  auto curve = MakePtr<GMP::PolycurveC>();
  for (const auto& edge : m_edges) {
    if (const auto geometry = edge->GetGeometry()) curve->AddSegment(*geometry);
  }
  return curve;
}
}
