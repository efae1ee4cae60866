#include "causeway/design/CW_CrossSection.h"

#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"

namespace CW {
// ---- Nodes

CrossSectionNodeC::CrossSectionNodeC(const RCL::DoubleC& offset, const RCL::DoubleC& height, UsageTypeT usage)
    : SectionNodeC(offset, height), m_usage(usage) {}
CrossSectionNodeC::CrossSectionNodeC(const RCL::StringlineC& line, const Ptr<RCL::Intersect3DResultC>& crossing,
                                     UsageTypeT usage)
    : SectionNodeC(line, crossing), m_usage(usage) {
  TakeSource(line);
}
CrossSectionNodeC::CrossSectionNodeC(const RCL::StringlineC& line, const RCL::DoubleC& offset,
                                     const RCL::DoubleC& height, UsageTypeT usage)
    : SectionNodeC(line, offset, height), m_usage(usage) {
  TakeSource(line);
}
void CrossSectionNodeC::TakeSource(const RCL::StringlineC& line) {
  const auto* road = dynamic_cast<const RoadStringlineC*>(&line);
  const ElementIdentityC id = road ? road->GetIdentity() : ElementIdentityC();
  SetSourceData(id.GetSourceData(), id.GetSourceDatabase());
}
ElementIdentityC CrossSectionNodeC::GetIdentity() const { return {GetId(), m_source, m_database.Get()}; }
void CrossSectionNodeC::SetSourceData(StringlineSourceT source, ODM::DbDatabaseC* database) {
  m_source = source, m_database = database;
}
UsageTypeT CrossSectionNodeC::GetUsageType() const { return m_usage; }
void CrossSectionNodeC::SetUsageType(const UsageTypeT& usage) { m_usage = usage; }
uint32_t CrossSectionNodeC::GetColor() const { return m_color; }
void CrossSectionNodeC::SetColor(const uint32_t& color) { m_color = color; }

// ---- Edges

CrossSectionEdgeC::CrossSectionEdgeC(const Ptr<RCL::SectionNodeC>& from, const Ptr<RCL::SectionNodeC>& to,
                                     UsageTypeT usage, const RCL::DoubleC& radius)
    : SectionEdgeC(from, to), m_usage(usage), m_radius(radius) {}
RCL::DoubleC CrossSectionEdgeC::GetRadius() const { return m_radius; }
UsageTypeT CrossSectionEdgeC::GetUsageType() const { return m_usage; }
void CrossSectionEdgeC::SetUsageType(const UsageTypeT& usage) { m_usage = usage; }
uint32_t CrossSectionEdgeC::GetColor() const { return m_color; }
void CrossSectionEdgeC::SetColor(const uint32_t& color) { m_color = color; }
GMP::SegmentC* CrossSectionEdgeC::CreateGeometry() const {
  if (!GetFromNode() || !GetToNode()) return nullptr;
  const GMP::Point3DC from = GetFromNode()->GetSectionPt(), to = GetToNode()->GetSectionPt();
  if (!from.HasPlan() || !to.HasPlan()) return nullptr;
  if (!m_radius.IsValid()) return SectionEdgeC::CreateGeometry();
  auto arc = std::make_unique<GMP::CircularArcC>();
  return arc->Create(from, to, m_radius.GetDbl(), m_radius > 0.0) == 0 ? arc.release() : nullptr;
}

// ---- Sections

namespace {
CrossSectionNodeC* AsNode(const Ptr<RCL::SectionNodeC>& node) { return dynamic_cast<CrossSectionNodeC*>(node.Get()); }

bool IsInCorridor(const RCL::SectionNodeC& node, const RCL::DoubleC& corridor) {
  return node.GetOffset().IsValid() && node.GetOffset().Abs() <= corridor;
}
RCL::DoubleC GetCorridor() {
  const RCL::DoubleC corridor = GetHzWorkingCorridor();
  return corridor.IsValid() ? corridor : 10000.0;
}
}

bool CrossSectionC::IsEmpty() const {
  return m_additionalNodes.empty() && m_additionalEdges.empty() && SectionC::IsEmpty();
}
void CrossSectionC::SetEmpty() {
  RemoveAdditionalNodes(), RemoveAdditionalEdges();
  m_selection = SEL_None, m_selected = 0;
  SectionC::SetEmpty();
}
void CrossSectionC::CreateEdges() {
  const RCL::DoubleC corridor = GetCorridor();
  Ptr<RCL::SectionNodeC> last, node;
  for (size_t i = 0; GetNode(i, node); ++i) {
    if (!node || !node->IsInLayerSurface() || HasStringlineCutFailed(node, true)) continue;
    if (last && last->GetOffset() <= corridor && node->GetOffset() >= -corridor)
      AddEdge(MakePtr<CrossSectionEdgeC>(last, node, USE_Plain));
    last = node;
  }
}

void CrossSectionC::AddAdditionalNode(const Ptr<RCL::SectionNodeC>& node) {
  if (node) m_additionalNodes.push_back(node);
}
void CrossSectionC::AddAdditionalEdge(const Ptr<RCL::SectionEdgeC>& edge) {
  if (edge) m_additionalEdges.push_back(edge);
}
void CrossSectionC::RemoveAdditionalNodes() { m_additionalNodes.clear(); }
void CrossSectionC::RemoveAdditionalEdges() { m_additionalEdges.clear(); }
size_t CrossSectionC::GetAdditionalNodeCount() const { return m_additionalNodes.size(); }
size_t CrossSectionC::GetAdditionalEdgeCount() const { return m_additionalEdges.size(); }
bool CrossSectionC::GetAdditionalNode(size_t i, Ptr<RCL::SectionNodeC>& node) const {
  node = i < m_additionalNodes.size() ? m_additionalNodes[i] : nullptr;
  return bool(node);
}
bool CrossSectionC::GetAdditionalEdge(size_t i, Ptr<RCL::SectionEdgeC>& edge) const {
  edge = i < m_additionalEdges.size() ? m_additionalEdges[i] : nullptr;
  return bool(edge);
}
size_t CrossSectionC::GetNodeCollect(const ElementIdentityC& id, ListT<RCL::SectionNodeC>& nodes) const {
  nodes.Clear();
  Ptr<RCL::SectionNodeC> node;
  for (size_t i = 0; GetNode(i, node); ++i)
    if (AsNode(node) && AsNode(node)->GetIdentity() == id) nodes.Add(node);
  return nodes.GetCount();
}

// ---- Selection

// The nodes and edges of a selection; none when it isn't whole
CrossSectionC::PartsS CrossSectionC::GetParts(SelectionTypeT type, size_t index) const {
  PartsS parts;
  const auto addEdge = [&](size_t i) {
    Ptr<RCL::SectionEdgeC> edge;
    auto* made = GetEdge(i, edge) ? dynamic_cast<CrossSectionEdgeC*>(edge.Get()) : nullptr;
    if (!made || !AsNode(edge->GetFromNode()) || !AsNode(edge->GetToNode())) return false;
    parts.edges.push_back(made);
    if (parts.nodes.empty() || parts.nodes.back() != AsNode(edge->GetFromNode()))
      parts.nodes.push_back(AsNode(edge->GetFromNode()));
    parts.nodes.push_back(AsNode(edge->GetToNode()));
    return true;
  };
  Ptr<RCL::SectionNodeC> node;
  Ptr<RCL::SectionEdgeC> edge;
  switch (type) {
    case SEL_Node:
      if (GetNode(index, node) && AsNode(node)) parts.nodes.push_back(AsNode(node));
      break;
    case SEL_Edge:
      if (!addEdge(index)) return {};
      break;
    case SEL_Crown:
      if (!addEdge(index) || !addEdge(index + 1)) return {};
      break;
    case SEL_Layer:
      for (size_t i = 0; GetNode(i, node); ++i)
        if (AsNode(node)) parts.nodes.push_back(AsNode(node));
      for (size_t i = 0; GetEdge(i, edge); ++i)
        if (auto* made = dynamic_cast<CrossSectionEdgeC*>(edge.Get())) parts.edges.push_back(made);
      break;
    case SEL_None:
      break;
  }
  return parts;
}
void CrossSectionC::DeselectAll() {
  const PartsS parts = GetParts(m_selection, m_selected);
  for (auto* node : parts.nodes) node->SetUsageType(USE_Plain);
  for (auto* edge : parts.edges) edge->SetUsageType(USE_Plain);
  m_selection = SEL_None;
}
bool CrossSectionC::Select(SelectionTypeT type, size_t index) {
  const PartsS parts = GetParts(type, index);
  if (parts.nodes.empty()) return false;
  DeselectAll();
  for (auto* node : parts.nodes) node->SetUsageType(type == SEL_Node ? USE_Focus : USE_Selected);
  for (auto* edge : parts.edges) edge->SetUsageType(USE_Selected);
  if (type == SEL_Crown) parts.nodes[1]->SetUsageType(USE_Focus);
  m_selection = type, m_selected = index;
  return true;
}

bool CrossSectionC::SelectNode(const ElementIdentityC& id) {
  if (id.GetUniqueId() == 0) return false;
  std::optional<size_t> found;
  Ptr<RCL::SectionNodeC> node;
  for (size_t i = 0; GetNode(i, node); ++i) {
    if (!AsNode(node) || !(AsNode(node)->GetIdentity() == id)) continue;
    if (found) return false;  // the line is met twice
    found = i;
  }
  return found && GetNode(*found, node) && !HasStringlineCutFailed(node, false) && Select(SEL_Node, *found);
}
bool CrossSectionC::SelectEdges(SelectionTypeT type, std::initializer_list<uint32_t> ids) {
  if (std::find(ids.begin(), ids.end(), 0u) != ids.end()) return false;
  std::optional<size_t> found;
  for (size_t i = 0; i < GetEdgeCount(); ++i) {
    const PartsS parts = GetParts(type, i);
    if (!std::equal(parts.nodes.begin(), parts.nodes.end(), ids.begin(), ids.end(),
                    [](const auto* node, uint32_t id) { return node->GetId() == id; })) {
      continue;
    }
    if (found) return false;
    found = i;
  }
  return found && Select(type, *found);
}
bool CrossSectionC::SelectEdge(uint32_t from, uint32_t to) { return SelectEdges(SEL_Edge, {from, to}); }
bool CrossSectionC::SelectCrown(uint32_t first, uint32_t middle, uint32_t last) {
  return SelectEdges(SEL_Crown, {first, middle, last});
}
bool CrossSectionC::SelectLayer() {
  DeselectAll();
  return Select(SEL_Layer, 0);
}

// Where the selection would go; none at the end
std::optional<size_t> CrossSectionC::FindStep(int step, bool withHeights) const {
  if (m_selection == SEL_Edge || m_selection == SEL_Crown) {
    const size_t next = m_selected + size_t(step);
    return GetParts(m_selection, next).nodes.empty() ? std::nullopt : std::optional(next);
  }
  if (m_selection != SEL_Node) return std::nullopt;
  const RCL::DoubleC corridor = GetCorridor();
  Ptr<RCL::SectionNodeC> node;
  for (size_t i = m_selected + size_t(step); GetNode(i, node); i += size_t(step)) {
    if (AsNode(node) && node->IsIncluded() && IsInCorridor(*node, corridor) &&
        !HasStringlineCutFailed(node, withHeights) && (!withHeights || AsNode(node)->GetUsageType() != USE_NotCut)) {
      return i;
    }
  }
  return std::nullopt;
}
bool CrossSectionC::SelectNext(bool withHeights) {
  const auto next = FindStep(1, withHeights);
  return next && Select(m_selection, *next);
}
bool CrossSectionC::SelectPrev(bool withHeights) {
  const auto previous = FindStep(-1, withHeights);
  return previous && Select(m_selection, *previous);
}
bool CrossSectionC::IsAtBegin(bool withHeights) const { return !FindStep(-1, withHeights); }
bool CrossSectionC::IsAtEnd(bool withHeights) const { return !FindStep(1, withHeights); }

bool CrossSectionC::GetSelectedNode(Ptr<RCL::SectionNodeC>& node) const {
  node.Reset();
  return m_selection == SEL_Node && GetNode(m_selected, node);
}
bool CrossSectionC::GetSelectedEdge(Ptr<RCL::SectionEdgeC>& edge) const {
  edge.Reset();
  return m_selection == SEL_Edge && GetEdge(m_selected, edge);
}
bool CrossSectionC::GetSelectedCrown(ListT<RCL::SectionEdgeC>& edges) const {
  edges.Clear();
  Ptr<RCL::SectionEdgeC> first, second;
  if (m_selection != SEL_Crown || !GetEdge(m_selected, first) || !GetEdge(m_selected + 1, second)) return false;
  edges.Add(first), edges.Add(second);
  return true;
}
bool CrossSectionC::GetSelectedLayer(ListT<RCL::SectionEdgeC>& edges) const {
  edges.Clear();
  if (m_selection != SEL_Layer) return false;
  Ptr<RCL::SectionEdgeC> edge;
  for (size_t i = 0; GetEdge(i, edge); ++i) edges.Add(edge);
  return true;
}
SelectionTypeT CrossSectionC::GetSelectionType() const { return m_selection; }
size_t CrossSectionC::GetSelectedIndex() const { return m_selected; }

std::function<void(CrossSectionC&)> CrossSectionC::RememberSelection() const {
  const PartsS parts = GetParts(m_selection, m_selected);
  if (parts.nodes.empty()) return [](CrossSectionC&) {};
  if (m_selection == SEL_Layer) return [](CrossSectionC& section) { section.SelectLayer(); };
  if (m_selection == SEL_Node)
    return [id = parts.nodes[0]->GetIdentity()](CrossSectionC& section) { section.SelectNode(id); };
  std::array<uint32_t, 3> ids{};
  for (size_t i = 0; i < parts.nodes.size(); ++i) ids[i] = parts.nodes[i]->GetId();
  return [ids, isEdge = m_selection == SEL_Edge](CrossSectionC& section) {
    isEdge ? section.SelectEdge(ids[0], ids[1]) : section.SelectCrown(ids[0], ids[1], ids[2]);
  };
}
}
