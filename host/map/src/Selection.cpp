#include "map/Selection.h"

#include "MapState.h"

namespace GSV {
SelectionC::SelectionC() = default;
SelectionC::~SelectionC() = default;

void SelectionC::SetMultiSelectionMode(bool multi) {
  m_multi = multi;
  if (!multi && m_items.size() > 1) {
    m_items.erase(m_items.begin(), m_items.end() - 1);
    Changed();
  }
}
bool SelectionC::GetMultiSelectionMode() const { return m_multi; }
void SelectionC::SetSelectableTypes(const ObjectTypeSetC& types) { m_selectable = types; }

int SelectionC::GetItemCount(bool visibleOnly) const {
  if (!visibleOnly || !m_map) return static_cast<int>(m_items.size());
  return static_cast<int>(std::ranges::count_if(m_items, [&](const ItemT& i) { return m_map->IsVisible(i); }));
}
int SelectionC::GetCount(ObjectTypeT type) const {
  return static_cast<int>(std::ranges::count(m_items, type, &ItemT::GetObjectType));
}
int SelectionC::GetQvbPointCount() const { return GetCount(OT_Point); }

GLL::SelectionItemC SelectionC::GetItem(int i) const {
  return i >= 0 && i < GetItemCount() ? m_items[static_cast<size_t>(i)] : ItemT();
}
GLL::SelectionItemC SelectionC::GetItem(ObjectTypeT type, int i) const {
  for (const ItemT& item : m_items) {
    if (item.GetObjectType() == type && i-- == 0) return item;
  }
  return {};
}

void SelectionC::Select(const UniqueObjectIdT& id) { Add(ItemT(id)); }
void SelectionC::SelectPoint(ODM::DbDatabaseC* job, uint32_t id) { Add({job, OT_Point, id}); }
void SelectionC::SelectLine(ODM::DbDatabaseC* job, uint32_t id) { Add({job, OT_Line, id}); }
void SelectionC::SelectAppData(int itemId) { Add({nullptr, OT_AppData, static_cast<uint32_t>(itemId)}); }

void SelectionC::Deselect(const UniqueObjectIdT& id) {
  if (Remove(ItemT(id))) Changed();
}
bool SelectionC::IsSelected(const UniqueObjectIdT& id) const { return Contains(ItemT(id)); }

void SelectionC::Clear(ObjectTypeT type) {
  if (std::erase_if(m_items, [&](const ItemT& i) { return i.GetObjectType() == type; })) Changed();
}
void SelectionC::Clear(bool all) {
  if (std::erase_if(m_items, [&](const ItemT& i) { return all || !m_map || m_map->IsVisible(i); })) Changed();
}
OBS::SubjectC& SelectionC::GetSubject() { return m_subject; }

void SelectionC::Add(const ItemT& item) {
  if (m_map && !m_map->IsKnown(item)) return;
  if (m_multi) {
    Remove(item);
  } else {
    m_items.clear();
  }
  m_items.push_back(item);
  Changed();
}
bool SelectionC::Remove(const ItemT& item) { return std::erase(m_items, item) > 0; }
bool SelectionC::Contains(const ItemT& item) const { return std::ranges::find(m_items, item) != m_items.end(); }
void SelectionC::Toggle(const ItemT& item) {
  if (m_multi && Remove(item)) {
    Changed();
  } else {
    Add(item);
  }
}
void SelectionC::Changed() {
  if (m_map) m_map->Changed();
}
}
