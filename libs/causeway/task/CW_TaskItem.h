#pragma once
#include "base/Std.h"
#include "causeway/CW_Types.h"

namespace CW {
// A row of a list that can be sorted by name, or by when it was used.
struct LastUsedItemC : UTL::RefCounterC {
  StringC Name;
  double LastUsed = 0, Stored = 0;

  // A strict order, also with null items (they come last) and an unknown order (all are equal)
  struct Compare {
    SortOrderT Order = SORT_Name;
    bool operator()(const LastUsedItemC* a, const LastUsedItemC* b) const;
  };
};

struct TaskItemC : LastUsedItemC {
  uint32_t Id = 0;
  StringC Creator, Description;
};

// A line to choose
struct ListItemC : UTL::RefCounterC {
  StringC Name;
  ElementIdentityC Identity;
  RCL::DoubleC Offset, Height;
};
}
