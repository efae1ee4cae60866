#pragma once
#include "base/Std.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/task/CW_TaskItem.h"

namespace CW {
// The layers of a design at one chainage: their sections, and the lines that the section of the selected layer crosses.
// Chainages and lengths count on the grid. It tells (EV_Calculated, 0) when there is something else to show.
class ViewDataModelC : public GUI::ModelC {
 public:
  // ---- Layers

  // The layer and the line that were selected stay so, if they are there
  void SetLayerCollection(const ListT<RCL::LayerC>&);
  const ListT<RCL::LayerC>& GetLayerCollection() const { return m_layers; }
  Ptr<RoadLayerC> GetSelectedLayer() const;  // null: there is none
  size_t GetSelectedLayerIndex() const { return m_layer; }
  // At its start; or where the section of the former one meets it. False: there is no such layer
  bool SetSelectedLayerIndex(size_t, bool keepsPlace = false);

  // ---- Chainage

  // Of the line that carries the chainages of the selected layer
  Ptr<RCL::StringlineC> GetChainageStringline() const;
  RCL::DoubleC GridToGround(const RCL::ChainageC&) const;
  const RCL::ChainageC& GetChainage() const { return m_chainage; }
  void GoToStart();
  bool SetChainage(const RCL::ChainageC&);    // false: the line has no such place, and nothing changes
  CW_GETSET(RCL::DoubleC, ChainageIncrement)  // on the ground: a new scale leaves it as typed
  bool IncrementChainage();                   // false: beyond an end, and nothing changes
  bool DecrementChainage();

  // ---- What lies there. IntersectLayer cuts one layer or all, as the settings say; false: the selected one is not met

  bool IntersectLayer();
  const ListT<CrossSectionC>& GetSections() const { return m_sections; }
  Ptr<CrossSectionC> GetSelectedCrossSection() const;  // null: none
  // In the order of the section, without those beyond the working corridor
  const std::vector<Ptr<ListItemC>>& GetLines() const { return m_lines; }
  uint32_t GetSelectedLineId() const { return m_lineId; }  // 0: none
  bool SetSelectedLineId(uint32_t);                        // false: not one of these lines
  Ptr<RCL::SectionNodeC> GetNode(uint32_t lineId) const;   // null: the section doesn't meet it

 private:
  bool FindDistance(const RCL::ChainageC&, double& distance) const;
  bool MoveChainage(const RCL::DoubleC& way);
  void UpdateLines();
  bool HasLine(uint32_t id) const;
  ListT<RCL::LayerC> m_layers;
  size_t m_layer = 0;
  RCL::ChainageC m_chainage;
  RCL::DoubleC m_increment = 10.0;
  ListT<CrossSectionC> m_sections;
  std::vector<Ptr<ListItemC>> m_lines;
  uint32_t m_lineId = 0;
};
}
