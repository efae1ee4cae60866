#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "map/Values.h"

namespace GSV {
class SelectionC {
 public:
  // single at start; switching to single keeps the last item
  void SetMultiSelectionMode(bool);
  bool GetMultiSelectionMode() const;
  // what a tap can hit; all at start; the empty set makes the map inert
  void SetSelectableTypes(const ObjectTypeSetC&);
  int GetItemCount(bool visibleOnly = false) const;  // all kinds together
  // of one kind; job points
  int GetCount(ObjectTypeT) const;
  int GetQvbPointCount() const;
  GLL::SelectionItemC GetItem(int i) const;  // order of picking; the last is the newest
  GLL::SelectionItemC GetItem(ObjectTypeT, int i) const;
  // adds in multi mode, replaces in single mode; re-selecting makes it the newest
  void Select(const UniqueObjectIdT&);
  void SelectPoint(ODM::DbDatabaseC*, uint32_t);
  void SelectLine(ODM::DbDatabaseC*, uint32_t);
  void SelectArea(ODM::DbDatabaseC*, uint32_t);
  void SelectStringline(ODM::DbDatabaseC*, uint32_t);
  void SelectAppData(int itemId);
  void Deselect(const UniqueObjectIdT&);
  void DeselectAppData(int itemId);
  bool IsSelected(const UniqueObjectIdT&) const;
  // false: hidden and filtered objects stay selected
  void Clear(ObjectTypeT);
  void Clear(bool all = true);
  OBS::SubjectC& GetSubject();  // (object id, object type), after the selection changed
  SelectionC();
  ~SelectionC();
  SelectionC(const SelectionC&) = delete;

 private:
  friend class MapStateC;

  // what the selection asks of its map
  struct OwnerI {
    virtual ~OwnerI() = default;
    virtual bool IsKnown(const ItemT&) const = 0;
    virtual bool IsVisible(const ItemT&) const = 0;
    virtual void OnSelectionChanged() = 0;
  };

  void Add(const ItemT&);
  bool Remove(const ItemT&);
  bool Contains(const ItemT&) const;
  void Changed();
  void Toggle(const ItemT&);  // a tap of the user, without the notice
  std::vector<ItemT> m_items;
  bool m_multi = false;
  ObjectTypeSetC m_selectable = ObjectTypeSetC::All();
  OBS::SubjectC m_subject;
  OwnerI* m_owner = nullptr;
};
}
