#include "causeway/design/CW_RoadLayer.h"

#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "geometry/Mat.h"

namespace CW {
namespace {
constexpr double UPRIGHT = 1e-5;

// Each wall, and what lies beside it, has higher numbers than all before it. The axis may have been written first
template <class NodeT>
bool IsWrittenAlong(NodeT node, NodeT end, uint32_t axis) {
  uint32_t before = 0, highest = 0;  // the highest number before a wall, and with it
  for (NodeT last = node; node != end; last = node++) {
    if ((*node)->GetId() == axis) continue;
    if (((*node)->GetOffset() - (*last)->GetOffset()).Abs() >= UPRIGHT) before = highest;
    if ((*node)->GetId() <= before) return false;
    highest = std::max(highest, (*node)->GetId());
  }
  return true;
}

// Lines of a kerb lie above each other. Where a design was written from one side to the other, so were they; its axis
// may run either way. Otherwise their order is the one that leads from the left neighbour to the right one with less up
// and down.
void ArrangeUpright(CrossSectionC& section, uint32_t axis) {
  std::vector<size_t> places;
  std::vector<Ptr<RCL::SectionNodeC>> nodes;
  Ptr<RCL::SectionNodeC> node;
  for (size_t i = 0; section.GetNode(i, node); ++i)
    if (node->IsInLayerSurface() && !HasStringlineCutFailed(node, true))  // lines that run here, not their extensions
      places.push_back(i), nodes.push_back(node);
  const bool isFromLeft = IsWrittenAlong(nodes.begin(), nodes.end(), axis),
             isFromRight = !isFromLeft && IsWrittenAlong(nodes.rbegin(), nodes.rend(), axis);
  const auto getHeight = [&](size_t i) { return nodes[i]->GetHeight().GetDbl(); };
  for (size_t first = 0, last = 0; first < nodes.size(); first = last + 1) {
    last = first;
    while (last + 1 < nodes.size() && nodes[last + 1]->GetOffset() - nodes[first]->GetOffset() < UPRIGHT) ++last;
    if (first == last) continue;
    const auto begin = nodes.begin() + long(first), end = nodes.begin() + long(last) + 1;
    std::sort(begin, end, [=](const auto& a, const auto& b) {
      return isFromLeft || isFromRight ? a->GetId() < b->GetId() : a->GetHeight() < b->GetHeight();
    });
    const double low = getHeight(first), high = getHeight(last);
    const auto way = [&](double from, double to) {
      return (first > 0 ? std::abs(getHeight(first - 1) - from) : 0) +
             (last + 1 < nodes.size() ? std::abs(getHeight(last + 1) - to) : 0);
    };
    // Most walls are kerbs and lead up on the way out, unless the other way is much shorter: half of it is still that
    // of a kerb before a footpath that falls away
    constexpr double MUCH_SHORTER = 0.45;
    const double offset = nodes[first]->GetOffset().GetDbl();
    const double up = way(low, high) * (offset > UPRIGHT ? MUCH_SHORTER : 1),
                 down = way(high, low) * (offset < -UPRIGHT ? MUCH_SHORTER : 1);
    if (isFromRight || (!isFromLeft && down < up)) std::reverse(begin, end);
    for (size_t i = first; i <= last; ++i) section.ReplaceNode(places[i], nodes[i]);
  }
}

// Where a section meets its road: here, beside a bend, and on other levels
std::vector<GMP::Point3DC> FindParts(const RCL::StringlineC& centreline, const GMP::LineC& plan) {
  ListT<RCL::Polyline3DInfoI> infos;
  ListT<RCL::Intersect3DResultC> crossings;
  Ptr<RCL::Intersect3DResultC> crossing;
  std::vector<GMP::Point3DC> parts;
  centreline.Intersect3D(plan, infos, crossings);
  for (size_t i = 0; crossings.GetItem(i, crossing); ++i)
    if (crossing->GetExtStatus(RCL::ALN_Horizontal) == RCL::EXT_None) parts.push_back(crossing->GetPoint());
  return parts;
}

// The same part of the road is the nearest one to both
bool IsSamePart(const GMP::Point3DC& a, const GMP::Point3DC& b, const std::vector<GMP::Point3DC>& parts) {
  const auto getSeparation = [](const GMP::Point3DC& at, const GMP::Point3DC& part) {
    return GetSeparation(MAT::GetPlanDistance(at, part), at.GetZ() - part.GetZ());
  };
  const GMP::Point3DC here =
      *std::ranges::min_element(parts, {}, [&](const auto& part) { return getSeparation(a, part); });
  const double toHere = getSeparation(b, here) - UPRIGHT;
  return std::ranges::none_of(parts, [&](const auto& part) { return getSeparation(b, part) < toHere; });
}
}

Ptr<RCL::StringlineC> RoadLayerC::GetCentreline() const {
  const auto centreline = LayerC::GetCentreline();
  return centreline || m_additional.empty() ? centreline : GetChainageStringline();
}

void RoadLayerC::CutLayer(const GMP::LineC& plan, const RCL::ChainageC&, CrossSectionC& section) {
  const auto select = section.RememberSelection();
  section.SetEmpty();
  if (plan.IsEmpty()) return;
  // Lines that are met less often than the centreline are missing at some part of the road: here, when what was met
  // belongs to another one
  const auto centreline = PtrCast<RoadStringlineC>(GetCentreline());
  const auto parts = centreline ? FindParts(*centreline, plan) : std::vector<GMP::Point3DC>();
  Ptr<RCL::SectionNodeC> node;
  for (size_t i = 0; const auto line = PtrCast<RoadStringlineC>(GetStringline(i)); ++i)
    if (line->CutStringline(plan, node) >= parts.size() || !node ||
        IsSamePart(*plan.GetFromPoint(), node->GetBasePt(), parts))
      section.AddNode(node);
  section.SortByOffset();
  ArrangeUpright(section, centreline ? centreline->GetUniqueId() : 0);
  section.CreateEdges();
  for (const auto& line : m_additional) line->CutStringline(plan, node), section.AddNode(node);
  select(section);
}

// ---- Lines

ElementIdentityC RoadLayerC::GetChainageStringlineId() const { return m_chainageLine; }
void RoadLayerC::SetChainageStringlineId(const ElementIdentityC& id) {
  if (id.GetUniqueId() != 0 && GetStringlineByIdentity(id)) m_chainageLine = id;
}
Ptr<RCL::StringlineC> RoadLayerC::GetChainageStringline() const { return GetStringlineByIdentity(m_chainageLine); }
bool RoadLayerC::FindChainage(const GMP::LineC& section, RCL::ChainageC& chainage) const {
  const auto line = PtrCast<RoadStringlineC>(GetChainageStringline());
  Ptr<RCL::SectionNodeC> node;
  return line && !section.IsEmpty() && line->CutStringline(section, node) > 0 &&
         line->GetChainage(chainage, node->GetDistance(RCL::ALN_Horizontal));
}
Ptr<RCL::StringlineC> RoadLayerC::GetStringlineByIdentity(const ElementIdentityC& id) const {
  if (id.GetUniqueId() == 0) return nullptr;
  if (id.GetSourceData() == SRC_RoadJob) return GetStringlineById(id.GetUniqueId());
  for (const auto& line : m_additional)
    if (line->GetIdentity() == id) return line;
  return nullptr;
}
Ptr<RoadStringlineC> RoadLayerC::GetStringlineAdditional(size_t i) const {
  return i < m_additional.size() ? m_additional[i] : nullptr;
}
bool RoadLayerC::AddStringlineAdditional(const Ptr<RoadStringlineC>& line) {
  const auto isSame = [&](const auto& other) { return other->GetIdentity() == line->GetIdentity(); };
  if (!line || std::any_of(m_additional.begin(), m_additional.end(), isSame)) return false;
  m_additional.push_back(line);
  return true;
}
bool RoadLayerC::RemoveStringlineAdditional(const ElementIdentityC& id) {
  const auto isMeant = [&](const auto& line) { return line->GetIdentity() == id; };
  const auto found = std::find_if(m_additional.begin(), m_additional.end(), isMeant);
  if (!id.IsValid() || id.GetSourceData() == SRC_RoadJob || found == m_additional.end()) return false;
  m_additional.erase(found);
  return true;
}

// ---- Cuts at a chainage

bool GetSectionLine(const RoadLayerC& layer, const RCL::ChainageC& chainage, GMP::LineC& line) {
  constexpr double LENGTH = 1000;
  line.SetEmpty();
  const auto carrier = layer.GetChainageStringline();
  RCL::DoubleC distance;
  Ptr<RCL::Polyline3DInfoI> info;
  Ptr<RCL::Compute3DResultC> place;
  if (!chainage.IsValid() || !carrier || !carrier->GetDistance(chainage, distance) ||
      !carrier->Compute3D(distance, 0.0, 0.0, info, place) ||
      place->GetExtStatus(RCL::ALN_Horizontal) != RCL::EXT_None) {
    return false;
  }
  const auto create = [&](const GMP::Point3DC& base, const RCL::DoubleC& tangent) {
    return base.HasPlan() && tangent.IsValid() &&
           line.Create(base, tangent.GetDbl() - std::numbers::pi / 2, LENGTH) == 0;
  };
  if (!create(place->GetPoint(), place->GetDirection(RCL::ALN_Horizontal))) return false;

  // Another line carries the chainage: the section stands where its perpendicular meets the centreline
  const auto centreline = PtrCast<RoadStringlineC>(layer.GetCentreline());
  if (!centreline || centreline->GetUniqueId() == carrier->GetUniqueId()) return true;
  Ptr<RCL::SectionNodeC> node;
  centreline->CutStringline(line, node);
  return !node || node->GetExtStatus(RCL::ALN_Horizontal) != RCL::EXT_None ||
         create(node->GetBasePt(), node->GetDirection(RCL::ALN_Horizontal));
}

void CutLayers(const ListT<RCL::LayerC>& layers, size_t selected, const GMP::LineC& line,
               const RCL::ChainageC& chainage, ListT<CrossSectionC>& sections) {
  const RoadConfigModelC* config = ConfigContainerC::Instance()->GetActiveRoadConfigModel();
  const bool all = config && config->AreAllXSectionLayersVisible();
  const size_t count = all ? layers.GetCount() : 1;
  while (sections.GetCount() > count) sections.RemoveItem(sections.GetCount() - 1);
  while (sections.GetCount() < count) sections.Add(MakePtr<CrossSectionC>());
  Ptr<CrossSectionC> section;
  for (size_t i = 0; sections.GetItem(i, section); ++i) {  // the former ones keep what is selected in them
    Ptr<RCL::LayerC> layer;
    layers.GetItem(all ? i : selected, layer);
    if (const auto road = PtrCast<RoadLayerC>(layer))
      road->CutLayer(line, !all || i == selected ? chainage : RCL::ChainageC(), *section);
    else
      section->SetEmpty();
  }
}

bool CutLayersAt(const ListT<RCL::LayerC>& layers, size_t selected, const RCL::ChainageC& chainage,
                 ListT<CrossSectionC>& sections) {
  Ptr<RCL::LayerC> layer;
  GMP::LineC line;
  layers.GetItem(selected, layer);
  const auto road = PtrCast<RoadLayerC>(layer);
  const bool isThere = road && GetSectionLine(*road, chainage, line);
  if (isThere)
    CutLayers(layers, selected, line, chainage, sections);
  else
    sections.Clear();
  return isThere;
}
}
