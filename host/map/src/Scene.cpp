#include "MapState.h"

namespace GSV {
std::vector<SceneItemS> SceneC::GetItems(GeospatialViewTypeT view) const {
  std::vector<SceneItemS> out;
  m_map.Visit(m_map.GetView(view), nullptr, [&](const DrawItemS& item) { out.push_back(item); });
  return out;
}
const SceneItemS* SceneC::Find(int id) const { return m_map.FindAppItem(id); }
StringC SceneC::GetInfoText() const { return m_map.infoShown ? m_map.infoText : StringC(); }
StringC SceneC::GetStatusIcon() const { return m_map.iconShown ? m_map.statusIcon : StringC(); }
ViewportS SceneC::GetViewport(GeospatialViewTypeT view) const { return m_map.GetViewState(view).port; }
}
