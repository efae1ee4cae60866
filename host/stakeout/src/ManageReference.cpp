#include "stakeout/ManageReference.h"

#include "app/Points.h"
#include "job/Features.h"

namespace STO {
class LineBoxC final : public GUI::ComboBoxDynCtrlC {
 public:
  LineBoxC(ODM::DbDatabaseC* job, unsigned kinds) : m_kinds(kinds), m_lines(kinds) {
    m_lines.StayWithRecord();
    m_lines.SetDatabase(job);
  }
  void Show(const StringC& text) {
    m_shown = text;
    const ODM::FeatureNoteS note(text);
    ODM::DbDatabaseC* job = m_lines.GetDatabase();
    const auto line = job ? note.FindIn(*job, m_kinds) : ODM::DbFeatureRefC();
    if (line.IsValid() && SetSelectedStr(StringC(std::to_wstring(line.GetUniqueId())), true)) return;
    SetNoneSelected(true);
    m_lines.SelectNone();
    if (!text.IsEmpty()) SetText(note.name);
  }
  StringC GetShown() const {
    const auto line = m_lines.IsNoneSelected() ? ODM::DbFeatureRefC() : m_lines.GetFeature();
    return line.IsValid() ? ODM::FeatureNoteS(line).ToText() : m_shown;
  }

 private:
  GUI::ListIteratorC* CreateListIterator() override { return &m_lines; }
  unsigned m_kinds;
  ABL::FeatureListIteratorC m_lines;
  StringC m_shown;
};

ManageReferenceCtrlC::ManageReferenceCtrlC(ODM::DbDatabaseC* job, int kind)
    : m_box(SetInputCtrl(std::make_unique<LineBoxC>(job, kind ? 1u << kind : ODM::DbFeatureC::LINES), IC_ComboBoxDyn)) {
}
StringC ManageReferenceCtrlC::GetLine() const { return m_box->GetShown(); }
void ManageReferenceCtrlC::SetLine(const StringC& line) { m_box->Show(line); }
}
