#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"
#include "gui/TableDialog.h"

namespace CW {
// After a station equation a chainage can come again: asks the user which one he means. False: he doesn't say, or no
// part of the line has this chainage, which he has been told
bool SelectScope(const RCL::StringlineC&, RCL::ChainageC&);

// The ranges in which a chainage lies. F1 takes the marked one
class SelectScopeDialogC : public GUI::TableDialogC {
 public:
  SelectScopeDialogC(const ListT<RCL::ScopeC>&, const RCL::DoubleC& lineStart, int selected);
  int GetSelectedScope() const;

 private:
  GUI::ListMultiColCtrlC* m_list;
};
}
