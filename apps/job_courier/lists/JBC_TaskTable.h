#pragma once
#include "gui/TableDialog.h"

namespace JBC {
// A page with one table over an app's iterator, whose position is the selection.
class TaskTablePage : public GUI::TableDialogC {
 public:
  // Columns have the ids 0, 1, ... The cells are those of the row on which the iterator stands.
  struct LayoutS {
    std::vector<StringC> titles;
    std::vector<std::vector<int>> views;
    std::function<std::vector<StringC>()> getCells;
    bool hasIcons = true;
  };
  TaskTablePage(GUI::ListIteratorC& rows, const LayoutS&);
  void Reload();  // the rows are others now
  // The view that the user has chosen, kept with the configuration set.
  void LoadView(unsigned archive);
  void StoreView(unsigned archive) const;
};

std::vector<StringC> FormatDateAndTime(double day);  // two cells; empty ones for a day that is not known
}
