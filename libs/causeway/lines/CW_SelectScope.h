#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/TableDialog.h"

namespace CW {
// The chainage that the user has typed, on the ground. After a station equation it can come again: asks him which one
// he means. `chainage` is the former one. False: he doesn't say, or no part of the line has this chainage, which he has
// been told
bool SelectScope(const RCL::StringlineC&, const RCL::DoubleC& typed, RCL::ChainageC& chainage);

// The ranges in which a chainage lies. F1 takes the marked one
class SelectScopeDialogC : public GUI::TableDialogC {
 public:
  SelectScopeDialogC(const RCL::StringlineC&, const ListT<RCL::ScopeC>&, int selected);
  int GetSelectedScope() const;

 private:
  GUI::ListMultiColCtrlC* m_list;
};
}
