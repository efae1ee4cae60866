#pragma once
#include "base/Std.h"
#include "map/Values.h"
#include "base/Obs.h"

namespace GSV {
class SelectionC {
 public:
  void SetMultiSelectionMode(bool);  bool GetMultiSelectionMode() const;   // single at start; switching to single keeps the last item
  void SetSelectableTypes(const ObjectTypeSetC&);                          // what a tap can hit; all at start; the empty set makes the map inert
  int  GetItemCount(bool visibleOnly=false) const;                         // all kinds together
  int  GetCount(ObjectTypeT) const;   int GetQvbPointCount() const;        // of one kind; job points
  GLL::SelectionItemC GetItem(int i) const;                                // order of picking; the last is the newest
  GLL::SelectionItemC GetItem(ObjectTypeT, int i) const;
  void Select(const UniqueObjectIdT&);        // adds in multi mode, replaces in single mode; re-selecting makes it the newest
  void SelectPoint(ODM::DbDatabaseC*, uint32_t);  void SelectLine(ODM::DbDatabaseC*, uint32_t);
  void SelectArea(ODM::DbDatabaseC*, uint32_t);   void SelectStringline(ODM::DbDatabaseC*, uint32_t);
  void SelectAppData(int itemId);
  void Deselect(const UniqueObjectIdT&);  void DeselectAppData(int itemId);  bool IsSelected(const UniqueObjectIdT&) const;
  void Clear(ObjectTypeT);  void Clear(bool all=true);   // false: hidden and filtered objects stay selected
  OBS::SubjectC& GetSubject();                // (object id, object type), after the selection changed
  SelectionC();  ~SelectionC();  SelectionC(const SelectionC&) = delete;
 private:
  friend class MapStateC;
  struct OwnerI {                             // what the selection asks of its map
    virtual ~OwnerI() = default;
    virtual bool IsKnown(const ItemT&) const = 0;  virtual bool IsVisible(const ItemT&) const = 0;  virtual void OnSelectionChanged() = 0; };
  void Add(const ItemT&);  bool Remove(const ItemT&);  bool Contains(const ItemT&) const;  void Changed();
  void Toggle(const ItemT&);                  // a tap of the user, without the notice
  std::vector<ItemT> m_items;  bool m_multi = false;  ObjectTypeSetC m_selectable = ObjectTypeSetC::All();
  OBS::SubjectC m_subject;  OwnerI* m_owner = nullptr;
};
}
