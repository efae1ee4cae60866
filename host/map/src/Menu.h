#pragma once
#include "map/MapCtrl.h"

namespace GSV {
// What a long press offers.
class MenuC {
 public:
  using EntryT = GeospatialViewCtrlC::MenuEntryS;
  // As GeospatialViewCtrlC::AddContextMenuItem.
  bool Add(std::unique_ptr<UTL::CommandI>, const StringC& text, int id, int parent);
  void Open(const CoordPntC& pressed);
  void Close() { m_open.clear(); }
  const std::vector<EntryT>& GetOpen() const { return m_open; }

 private:
  struct ItemS {
    std::unique_ptr<UTL::CommandI> command;
    StringC text;
    int id, parent;
    bool IsSeparator() const { return !command && text.IsEmpty(); }
  };
  bool IsOffered(const ItemS&) const;
  void AddLevel(int parent, int parentIndex);
  std::vector<ItemS> m_items;
  std::vector<EntryT> m_open;
};
}
