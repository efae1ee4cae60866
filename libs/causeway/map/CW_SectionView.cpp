#include "causeway/map/CW_SectionView.h"

#include "causeway/setout/CW_GeneralRoutines.h"

namespace CW {
namespace {
constexpr double SAGITTA = 0.005;

std::string ToHtml(uint32_t argb) {
  std::array<char, 10> text;
  std::snprintf(text.data(), text.size(), "#%08x", argb);
  return text.data();
}
bool IsInCorridor(const RCL::DoubleC& offset) {
  const RCL::DoubleC corridor = GetHzWorkingCorridor();
  return offset.Abs() <= corridor;
}
}

SectionViewC::SectionViewC(GSV::GeospatialViewCtrlC& map)
    : m_map(map), m_items(map.CreateAppDataManager({{GSV::GSV_CrossSection, false, true, false}})) {
  QTN_ASSERT(m_items);
}

RCL::DoubleC SectionViewC::GetBaseHeight(const CrossSectionC& section, uint32_t centreline) {
  ListT<RCL::SectionNodeC> nodes;
  Ptr<RCL::SectionNodeC> node;
  if (section.GetNodesOf(centreline, nodes) > 0) nodes.GetItem(0, node);
  return node ? node->GetHeight() : RCL::DoubleC();
}

GSV::CoordPntC SectionViewC::ToView(const RCL::DoubleC& offset, const RCL::DoubleC& height) const {
  return {0, m_style.isReversed ? -offset.GetDbl() : offset.GetDbl(), height.GetDbl() - m_base};
}

void SectionViewC::Clear() {
  for (int id : m_ids) m_items->RemoveAppData(id);
  m_ids.clear(), m_elements.clear();
}
bool SectionViewC::IsEmpty() const { return m_ids.empty(); }
const SectionViewC::ElementS* SectionViewC::Find(int itemId) const {
  const auto found = m_elements.find(itemId);
  return found != m_elements.end() ? &found->second : nullptr;
}

void SectionViewC::Draw(const ListT<CrossSectionC>& sections, const StyleS& style) {
  if (!m_items) return;
  m_style = style;
  Ptr<CrossSectionC> section;
  const size_t selected = sections.GetCount() > 1 ? style.selectedLayer : 0;
  sections.GetItem(selected, section);
  const RCL::DoubleC base = section ? GetBaseHeight(*section, style.centreline) : RCL::DoubleC();
  m_base = base.IsValid() ? base.GetDbl() : 0;

  m_items->BeginUpdate();
  Clear();
  Ptr<RCL::SectionEdgeC> edge;
  for (size_t i = 0; i < sections.GetCount(); ++i) {
    if (!sections.GetItem(i, section) || i == selected) continue;
    for (size_t k = 0; section->GetEdge(k, edge); ++k) DrawEdge(*edge, i, false);
    for (size_t k = 0; section->GetAdditionalEdge(k, edge); ++k) DrawEdge(*edge, i, true);
  }
  if (sections.GetItem(selected, section) && section) {
    const size_t layer = style.selectedLayer;
    for (size_t k = 0; section->GetEdge(k, edge); ++k) DrawEdge(*edge, layer, false);
    for (size_t k = 0; section->GetAdditionalEdge(k, edge); ++k) DrawEdge(*edge, layer, true);
    Ptr<RCL::SectionNodeC> node;
    for (size_t k = 0; section->GetNode(k, node); ++k) DrawNode(*node, layer);
    for (size_t k = 0; section->GetAdditionalNode(k, node); ++k) DrawNode(*node, layer);
  }
  m_items->EndUpdate();
}

void SectionViewC::DrawNode(const RCL::SectionNodeC& any, size_t layer) {
  const auto* node = dynamic_cast<const CrossSectionNodeC*>(&any);
  if (!node || !IsInCorridor(node->GetOffset()) || !node->GetHeight().IsValid()) return;
  const UsageTypeT usage = node->GetUsageType();
  const ElementIdentityC line = node->GetIdentity();
  const bool isCentre = line.IsValid() && line == ElementIdentityC(m_style.centreline, SRC_RoadJob, nullptr);
  if (usage == USE_NotCut || (!node->IsIncluded() && !m_style.showsLeftOut && !isCentre)) return;
  const bool isInSurface = node->IsInLayerSurface();
  const GSV::SymbolT symbol = line.IsValid() && line == m_style.selectedLine  ? GSV::SYM_NodeSelected
                              : line.IsValid() && line == m_style.workingLine ? GSV::SYM_NodeWorking
                              : usage == USE_Focus || usage == USE_Current    ? GSV::SYM_NodeSelected
                              : isCentre ? isInSurface ? GSV::SYM_NodeCentre : GSV::SYM_NodeCentreOpen
                              : usage == USE_Selected || usage == USE_Profile ? GSV::SYM_NodeFixed
                              : isInSurface                                   ? GSV::SYM_NodeFull
                                                                              : GSV::SYM_NodeOpen;
  const GSV::CoordPntC place = ToView(node->GetOffset(), node->GetHeight());
  constexpr int PIXELS = 10;
  const int id = usage == USE_OwnColour
                     ? m_items->AddPoint(place, PIXELS, ToHtml(node->GetColor()).c_str(), {}, GSV::ADF_OnTop)
                     : m_items->AddPoint(place, symbol, node->GetName(), GSV::ADF_OnTop | GSV::ADF_Selectable);
  if (id < 0) return;
  m_ids.push_back(id);
  if (line.IsValid()) m_elements[id] = {layer, line, true};
}

void SectionViewC::DrawEdge(const RCL::SectionEdgeC& any, size_t layer, bool isAdditional) {
  const auto* edge = dynamic_cast<const CrossSectionEdgeC*>(&any);
  if (!edge || edge->GetUsageType() == USE_NotCut) return;
  const auto from = edge->GetFromNode(), to = edge->GetToNode();
  if (!isAdditional && !(IsInCorridor(from->GetOffset()) && IsInCorridor(to->GetOffset()))) return;
  const bool isGround = edge->GetUsageType() == USE_Focus, isSelected = layer == m_style.selectedLayer;
  if (isGround && !m_map.IsTypeVisible(GSV::OT_Surface)) return;

  GMP::Point3DCollectionC points;  // offset, height
  GMP::Point3DC point;
  const auto geometry = edge->GetGeometry();
  if (!geometry || geometry->Densify(SAGITTA, points) != 0) return;
  std::vector<GSV::CoordPntC> way;
  for (int i = 0; points.GetPoint(i, point) == 0; ++i) way.push_back(ToView(point.GetX(), point.GetY()));
  const std::string colour = isGround                                ? m_map.GetGroundLineColour()
                             : edge->GetUsageType() == USE_OwnColour ? ToHtml(edge->GetColor())
                             : isSelected                            ? "red"
                                                                     : "grey40";
  const bool isEmphasised = isSelected || m_style.markedLayer == layer;
  const int id = m_items->AddLine(GSV::CoordPntVecT(way.begin(), way.end()),
                                  edge->GetUsageType() == USE_OffsetLine ? GSV::LS_Dash : GSV::LS_Solid, colour.c_str(),
                                  isAdditional ? 0u : GSV::ADF_Selectable | (isEmphasised ? GSV::ADF_Emphasised : 0));
  if (id < 0) return;
  m_ids.push_back(id);
  if (edge->GetUsageType() == USE_Selected || edge->GetUsageType() == USE_Current)
    m_map.GetSelection()->SelectAppData(id);  // stands out
  if (!isAdditional && from->GetId() != 0) m_elements[id] = {layer, {from->GetId(), SRC_RoadJob, nullptr}, false};
}
}
