#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "map/Values.h"

namespace GSV {
// The objects of a map that the user has picked. Only his taps notify; what code selects or clears changes the picture
// and tells nobody.
class SelectionC {
 public:
  SelectionC();
  ~SelectionC();
  SelectionC(const SelectionC&) = delete;
  OBS::SubjectC& GetSubject();  // (record or item id, ObjectTypeT) after a tap that changed it

  // ---- What can be picked

  void SetMultiSelectionMode(bool);  // single at start; going back to single keeps the newest
  bool GetMultiSelectionMode() const;
  void SetSelectableTypes(const ObjectTypeSetC&);  // what a tap can hit. All at start; the empty set: nothing

  // ---- What is picked, the newest last

  int GetItemCount(bool visibleOnly = false) const;
  GLL::SelectionItemC GetItem(int i) const;  // OT_None beyond the end
  int GetCount(ObjectTypeT) const;
  GLL::SelectionItemC GetItem(ObjectTypeT, int i) const;
  int GetQvbPointCount() const;  // points of jobs
  bool IsSelected(const UniqueObjectIdT&) const;

  // ---- Pick: adds in multi mode, else replaces. Again: it becomes the newest. An unknown object is not taken

  void Select(const UniqueObjectIdT&);
  void SelectPoint(ODM::DbDatabaseC*, uint32_t);
  void SelectLine(ODM::DbDatabaseC*, uint32_t);
  void SelectAppData(int itemId);

  // ---- Let go

  void Deselect(const UniqueObjectIdT&);
  void Clear(ObjectTypeT);
  void Clear(bool all = true);  // false: hidden and filtered objects stay

 private:
  friend class MapStateC;

  void Add(const ItemT&);
  bool Remove(const ItemT&);
  bool Contains(const ItemT&) const;
  void Changed();
  void Toggle(const ItemT&);  // a tap of the user, without the notice
  std::vector<ItemT> m_items;
  bool m_multi = false;
  ObjectTypeSetC m_selectable = ObjectTypeSetC::All();
  OBS::SubjectC m_subject;
  class MapStateC* m_map = nullptr;
};
}
