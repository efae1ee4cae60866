#pragma once
#include "base/Std.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
// The lines that can be chosen for one purpose, in their order across the road.
class SelectElementListC : public UTL::RefCounterC {
 public:
  enum RoleT { ROLE_Working = 1, ROLE_Slope, ROLE_XSlope, ROLE_Crown, ROLE_Second, ROLE_Centre };
  explicit SelectElementListC(RoleT role) : m_role(role) {}
  RoleT GetRole() const { return m_role; }
  bool IsTriple() const { return m_role == ROLE_Crown; }
  bool IsPairOrTriple() const { return m_role >= ROLE_Slope && m_role <= ROLE_Crown; }
  std::span<const ObjectWizardModelC::LineT> GetLines() const;  // what is chosen with it

  size_t GetItemCount() const { return m_items.size(); }
  Ptr<ListItemC> GetListItem(size_t i) const { return i < m_items.size() ? m_items[i] : nullptr; }
  std::optional<size_t> FindListItem(const ElementIdentityC&) const;
  void AddListItem(const Ptr<ListItemC>& item) { m_items.push_back(item); }
  void ClearListItems() { m_items.clear(); }

 private:
  RoleT m_role;
  std::vector<Ptr<ListItemC>> m_items;
};

// Offers the lines of the selected layer for some purposes, and proposes one for each.
class SelectElementModelC {
 public:
  using RoleT = SelectElementListC::RoleT;
  using LineT = ObjectWizardModelC::LineT;
  // keepsChoice: what is chosen, and the chainage, stay here and don't go into the task
  explicit SelectElementModelC(std::initializer_list<RoleT>, bool keepsChoice = false);
  Ptr<SelectElementListC> GetList(RoleT) const;  // null: not one of its purposes
  Ptr<SelectElementListC> GetListByIndex(size_t) const;
  RCL::ChainageC GetPlotChainage() const;
  void SetPlotChainage(const RCL::ChainageC&);
  ElementIdentityC GetSelectedLineId(LineT) const;
  ElementIdentityC GetSelectedLineIdForType(RoleT) const;
  bool SetSelectedLine(const ElementIdentityC&, LineT);

  void Update(bool selectsDefaults);  // cuts the layer and makes the lists anew
  // Keeps what is chosen as long as it is offered; else the centreline, else what lies next to it. False: too few lines
  bool SelectDefaultLines(RoleT);

 private:
  void BuildList(SelectElementListC&) const;
  std::vector<Ptr<SelectElementListC>> m_lists;
  bool m_keepsChoice;
  RCL::ChainageC m_chainage;
  std::array<ElementIdentityC, ObjectWizardModelC::LINE_Centre + 1> m_lines;
};
}
