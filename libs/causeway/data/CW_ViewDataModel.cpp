#include "causeway/data/CW_ViewDataModel.h"

#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/setout/CW_Items.h"
#include "gui/Progress.h"

namespace CW {
namespace {
constexpr double AT_END = 1e-6;
}

// ---- Layers

void ViewDataModelC::SetLayerCollection(const ListT<RCL::LayerC>& layers) {
  const auto former = GetSelectedLayer();
  m_layers = layers, m_layer = 0;
  Ptr<RCL::LayerC> layer;
  for (size_t i = 0; former && m_layers.GetItem(i, layer); ++i)
    if (layer && layer->GetUniqueId() == former->GetUniqueId()) m_layer = i;
  if (double distance = 0; FindDistance(m_chainage, distance))
    IntersectLayer();
  else
    GoToStart();
}
Ptr<RoadLayerC> ViewDataModelC::GetSelectedLayer() const {
  Ptr<RCL::LayerC> layer;
  m_layers.GetItem(m_layer, layer);
  return PtrCast<RoadLayerC>(layer);
}
bool ViewDataModelC::SetSelectedLayerIndex(size_t i, bool keepsPlace) {
  if (i >= m_layers.GetCount()) return false;
  if (i == m_layer) return true;
  const auto former = GetSelectedLayer();
  GMP::LineC across;
  keepsPlace = keepsPlace && former && GetSectionLine(*former, m_chainage, across);
  m_layer = i;
  if (keepsPlace && GetSelectedLayer()->FindChainage(across, m_chainage))
    IntersectLayer();
  else
    GoToStart();
  return true;
}

// ---- Chainage

Ptr<RCL::StringlineC> ViewDataModelC::GetChainageStringline() const {
  const auto layer = GetSelectedLayer();
  return layer ? layer->GetChainageStringline() : nullptr;
}
RCL::DoubleC ViewDataModelC::GridToGround(const RCL::ChainageC& chainage) const {
  return ChainageToGround(GetChainageStringline().Get(), chainage);
}

// Extensions of the line don't count
bool ViewDataModelC::FindDistance(const RCL::ChainageC& chainage, double& distance) const {
  const auto line = GetChainageStringline();
  RCL::DoubleC found;
  if (!line || !chainage.IsValid() || !line->GetDistance(chainage, found)) return false;
  const double length = line->GetEndDistance(RCL::ALN_Horizontal).GetDbl();
  distance = std::clamp(found.GetDbl(), 0.0, length);
  return std::abs(distance - found.GetDbl()) < AT_END;
}
void ViewDataModelC::GoToStart() {
  const auto line = GetChainageStringline();
  if (!line || !line->GetChainage(m_chainage, 0.0)) m_chainage.SetInvalid();
  IntersectLayer();
}
bool ViewDataModelC::SetChainage(const RCL::ChainageC& chainage) {
  double distance = 0;
  if (!FindDistance(chainage, distance)) return false;
  m_chainage = chainage;
  IntersectLayer();
  return true;
}
RCL::DoubleC ViewDataModelC::GetChainageIncrement() const { return m_increment; }
void ViewDataModelC::SetChainageIncrement(const RCL::DoubleC& increment) { m_increment = increment; }

bool ViewDataModelC::IncrementChainage() { return MoveChainage(m_increment); }
bool ViewDataModelC::DecrementChainage() { return MoveChainage(-m_increment); }
bool ViewDataModelC::MoveChainage(const RCL::DoubleC& way) {
  const auto line = GetChainageStringline();
  double distance = 0;
  RCL::ChainageC chainage;
  if (!way.IsValid() || !FindDistance(m_chainage, distance)) return false;
  const double target = line->GetNextStation(distance, distance, GroundDistToGrid(way).GetDbl()).GetDbl();
  if (target < -AT_END || target > line->GetEndDistance(RCL::ALN_Horizontal).GetDbl() + AT_END ||
      !line->GetChainage(chainage, target)) {
    return false;
  }
  m_chainage = chainage;
  IntersectLayer();
  return true;
}

// ---- Sections

bool ViewDataModelC::IntersectLayer() {
  const GUI::BusyC busy;
  CutLayersAt(m_layers, m_layer, m_chainage, m_sections);
  UpdateLines();
  Notify(EV_Calculated);
  return !m_lines.empty();
}
Ptr<CrossSectionC> ViewDataModelC::GetSelectedCrossSection() const {
  Ptr<CrossSectionC> section;
  m_sections.GetItem(m_sections.GetCount() > 1 ? m_layer : 0, section);
  return section;
}
Ptr<RCL::SectionNodeC> ViewDataModelC::GetNode(uint32_t lineId) const {
  const auto section = GetSelectedCrossSection();
  ListT<RCL::SectionNodeC> nodes;
  Ptr<RCL::SectionNodeC> node;
  if (section && lineId != 0 && section->GetNodesOf(lineId, nodes) > 0) nodes.GetItem(0, node);
  if (!node || node->GetBasePt().HasPlan()) return node;
  // The section of a tunnel has its axis by offset and height alone
  const auto layer = GetSelectedLayer();
  const auto line = layer ? PtrCast<RoadStringlineC>(layer->GetStringlineById(lineId)) : nullptr;
  GMP::LineC across;
  if (line && GetSectionLine(*layer, m_chainage, across)) line->CutStringline(across, node);
  return node;
}

// ---- Lines

void ViewDataModelC::UpdateLines() {
  m_lines.clear();
  const ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  const auto section = GetSelectedCrossSection();
  const auto layer = GetSelectedLayer();
  if (QTN_ASSERT(config) && section && layer) {
    // The lines of a tunnel are its profile; of a road those count that make the surface
    const bool isRoad =
        config->GetApplId() != ODM::DbApplicationC::AT_Tunneling && config->GetApplId() != ODM::DbApplicationC::AT_Rail;
    const RCL::DoubleC corridor = GetHzWorkingCorridor();
    Ptr<RCL::SectionNodeC> node;
    for (size_t i = 0; section->GetNode(i, node); ++i) {
      const bool isOffered = !isRoad || node->IsInLayerSurface() || node->GetId() == layer->GetCentrelineId();
      if (!isOffered || HasStringlineCutFailed(node, false) || node->GetOffset().Abs() > corridor) continue;
      const auto item = MakePtr<ListItemC>();
      item->Name = node->GetName();
      item->Identity = {node->GetId(), SRC_RoadJob, nullptr};
      item->Offset = node->GetOffset();
      if (node->GetExtStatus(RCL::ALN_Vertical) == RCL::EXT_None) item->Height = node->GetHeight();
      m_lines.push_back(item);
    }
  }
  if (HasLine(m_lineId) || m_lines.empty()) return;  // in a gap there are none
  const uint32_t centreline = layer ? layer->GetCentrelineId() : 0;
  m_lineId = HasLine(centreline) ? centreline : m_lines.front()->Identity.GetUniqueId();
}
bool ViewDataModelC::HasLine(uint32_t id) const {
  return id != 0 && std::any_of(m_lines.begin(), m_lines.end(),
                                [id](const auto& line) { return line->Identity.GetUniqueId() == id; });
}
bool ViewDataModelC::SetSelectedLineId(uint32_t id) {
  if (!HasLine(id)) return false;
  if (std::exchange(m_lineId, id) != id) Notify(EV_Calculated);
  return true;
}
}
