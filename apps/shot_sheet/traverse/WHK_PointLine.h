#pragma once
#include "files/WHK_Points.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"

namespace WHK {
// Id and coordinates of a point, to read or to enter.
class PointDialogC : public GUI::StandardDialogC {
 public:
  explicit PointDialogC(bool isEditable);
  void SetPoint(const CsvPointC&);
  CsvPointC GetPoint() const;

 private:
  GUI::ComboLineCtrlC *m_pPointId, *m_pEasting, *m_pNorthing, *m_pHeight;
};

// A choice among the points of the survey. Its list also shows where a point comes from, and makes new ones.
class PointLineC : public GUI::ComboLineCtrlC {
 public:
  explicit PointLineC(CsvPointCollectionC&);
  const CsvPointC* GetSelectedPoint();  // null: none
  // One that the survey doesn't have gives way to the point with that index, as far as there is one.
  void Select(const StringC& name, size_t otherwise);
};
}
