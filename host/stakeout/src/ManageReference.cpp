#include "stakeout/ManageReference.h"

#include "app/Points.h"
#include "job/Features.h"

namespace STO {
namespace {
class LineBoxC final : public GUI::ComboBoxDynCtrlC {
 public:
  LineBoxC(ODM::DbDatabaseC* job, unsigned kinds) : m_lines(kinds) {
    m_lines.StayWithRecord();
    m_lines.SetDatabase(job);
  }

 private:
  GUI::ListIteratorC* CreateListIterator() override { return &m_lines; }
  ABL::FeatureListIteratorC m_lines;
};
}

ManageReferenceCtrlC::ManageReferenceCtrlC(ODM::DbDatabaseC* job, int kind) {
  SetInputCtrl(std::make_unique<LineBoxC>(job, kind ? 1u << kind : ODM::DbFeatureC::LINES), IC_ComboBoxDyn);
}
StringC ManageReferenceCtrlC::GetName() const {
  return const_cast<ManageReferenceCtrlC*>(this)->GetComboBoxDynInputCtrl()->GetSelectedStr();
}
void ManageReferenceCtrlC::SetName(const StringC& name) {
  GUI::ComboBoxDynCtrlC* box = GetComboBoxDynInputCtrl();
  if (name.IsEmpty()) {
    box->SetNoneSelected(true);
  } else if (!box->SetSelectedStr(name)) {
    box->SetText(name);
  }
}
}
