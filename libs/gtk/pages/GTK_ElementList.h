#pragma once
#include "gtk/GTK_RowDataListIterator.h"
#include "gtk/reference/GTK_ReferenceGeometry.h"
#include "gui/ListCtrls.h"

namespace GTK {
// A row of the element table.
struct ElementRowS : RowDataC {
  StringC chainage, kind;
  int place = -1;    // -1 the start, then the elements, the end
  int element = -1;  // -1: start or end of the line
};
// The start of a line, each of its elements, its end.
class ElementListC : public RowDataListIteratorC {
 public:
  explicit ElementListC(const GtkReferenceGeometryC* line) : m_line(line) {}
  const ElementRowS* GetElementRow() const { return static_cast<const ElementRowS*>(GetRowData()); }
  void Refresh(bool reload) override;  // the same place stays selected, whatever its chainage has become

 protected:
  void Fill() override;
  StringC GetRowStr(const RowDataC&) const override;
  StringC GetRowUniqueStr(const RowDataC&) const override;  // the start and the first element have one chainage

 private:
  const GtkReferenceGeometryC* m_line;
};
// The table of them.
class ElementListCtrlC : public GUI::ListDynCtrlC {
 public:
  explicit ElementListCtrlC(const GtkReferenceGeometryC*);
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC*) override;
  GUI::ListIteratorC* GetIterator() override;
  void InitIterator(GUI::ListIteratorC*) override {}
  ElementListC& GetRows() { return m_rows; }

 private:
  ElementListC m_rows;
};
}
