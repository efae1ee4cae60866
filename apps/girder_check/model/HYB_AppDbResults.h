#pragma once
#include "model/HYB_Column.h"

namespace HYB {
// The record of a column hangs on its centre, with the role "ColCenterMeas": "Corner1" to "Corner4" or "Flange1" and
// "Flange2", the measured points, and "StdDevX", "StdDevY", "StdDevZ", as far as they were computed.

// In the caller's write. The centre keeps the application that it has, and whatever else hangs on it.
bool StoreColumn(const Column&, const ODM::DbApplicationRefC&);
// All columns of a job, without their centres computed. One whose record cannot be read is left out.
ColumnsT LoadColumns(ODM::DbDatabaseC&);
// The column whose points are being measured, until its centre is stored: a restart goes on with it. Null: none.
void KeepOpenColumn(ODM::DbDatabaseC&, const Column*);  // in the caller's write
ColumnPtrT LoadOpenColumn(ODM::DbDatabaseC&);
// Has the point been stored as the centre of a column?
bool IsColumnCenter(const ODM::DbTechnicalPointRefC&);
}
