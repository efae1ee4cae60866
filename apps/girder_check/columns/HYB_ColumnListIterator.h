#pragma once
#include "app/Points.h"
#include "brannlib/jobs/GUIEx_PointList.h"
#include "model/HYB_AppModel.h"

namespace HYB {
// The rows behind every list of columns. It keeps its row by the column's point when the columns of the model change.
class ColumnListIterator : public ABL::IndexedListIteratorC, public GUIEx::TechnicalPointRefCtrlI {
 public:
  ColumnListIterator(AppModel&, SourceT);
  ColumnPtrT GetColumn() const;  // the selected one; null: none
  ColumnPtrT GetRow() const;     // where the iterator stands while a table is filled; null: no rows
  bool Select(const Column&);    // false: it is none of the rows, and the row stays
  // Reads the columns again. Without the former one no row is selected.
  void Reload();

  const StringC& GetElementStr() const override;  // name
  const StringC& GetUniqueStr() const override;
  bool GetElementImage(StringC& url) const override;
  int GetItemCount() const override { return int(m_columns.size()); }
  bool SearchUnique(const StringC&, bool nearest = false) override;

  ODM::DbTechnicalPointRefC GetTechPointRef() const override;
  ODM::DbDatabaseC* GetDatabase() const override;
  StringC GetUniqueStrOf(const GSV::ItemT&) const override;

 private:
  AppModel& m_model;
  SourceT m_source;
  ColumnsT m_columns;
  ColumnPtrT m_deleted;  // what was chosen before: it may be typed anew
  mutable StringC m_unique;
};
}
