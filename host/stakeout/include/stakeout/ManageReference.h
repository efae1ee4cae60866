#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "job/Database.h"

namespace STO {
// A choice of the lines of a job. One that the job lacks stays as text.
class ManageReferenceCtrlC : public GUI::ComboLineCtrlC {
 public:
  explicit ManageReferenceCtrlC(ODM::DbDatabaseC*, int kind = 0);  // ODM::DbFeatureC::KindT; 0: all lines
  StringC GetLine() const;                                         // ODM::FeatureNoteS as text
  void SetLine(const StringC&);

 private:
  class LineBoxC* m_box;
};
}
