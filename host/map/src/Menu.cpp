#include "Menu.h"

namespace GSV {
bool MenuC::Add(std::unique_ptr<UTL::CommandI> command, const StringC& text, int id, int parent) {
  const auto isParent = [&](const ItemS& i) { return i.id == parent && !i.command && !i.IsSeparator(); };
  if (parent != -1 && std::ranges::none_of(m_items, isParent)) return false;
  m_items.push_back({std::move(command), text, id, parent});
  return true;
}

void MenuC::Open(const CoordPntC& pressed) {
  Close();
  for (const ItemS& item : m_items) {
    if (auto* command = dynamic_cast<ContextMenuCommandI*>(item.command.get()))
      command->SetTapPosition({pressed.GetEasting(), pressed.GetNorthing(), pressed.GetHeight()});
  }
  AddLevel(-1, -1);
}

bool MenuC::IsOffered(const ItemS& item) const {
  if (item.command) return item.command->CanExecute();
  const auto isInside = [&](const ItemS& other) { return other.parent == item.id && IsOffered(other); };
  return !item.IsSeparator() && std::ranges::any_of(m_items, isInside);
}

// Separators stand between two entries.
void MenuC::AddLevel(int parent, int parentIndex) {
  bool isFirst = true, isSeparated = false;
  for (const ItemS& item : m_items) {
    if (item.parent != parent) continue;
    if (item.IsSeparator()) isSeparated = !isFirst;
    if (!IsOffered(item)) continue;
    if (isSeparated) m_open.push_back({-1, parentIndex, {}, true});
    isFirst = isSeparated = false;
    m_open.push_back({item.id, parentIndex, item.text, false, item.command.get()});
    if (!item.command) AddLevel(item.id, static_cast<int>(m_open.size()) - 1);
  }
}
}
