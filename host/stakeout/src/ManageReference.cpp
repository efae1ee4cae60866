#include "stakeout/ManageReference.h"

#include "gui/ListIterator.h"
#include "job/Filters.h"

namespace STO {
namespace {
class LineNamesC final : public GUI::ListIteratorC {
 public:
  LineNamesC(ODM::DbDatabaseC* job, unsigned kinds) {
    if (!job) return;
    ODM::DbFeatureStatusFilterC present(0, ODM::DbFeatureC::DELETED);
    ODM::DbFeatureKindFilterC lines(kinds);
    ODM::DbFeatureFilterListC filter{&present, &lines};
    const ODM::DbFeatureSortCriterionC byName(false, 1);
    for (const auto& record : ODM::DbFeatureExtentC(*job).Select(&filter, &byName)) {
      if (record.IsValid()) m_names.push_back(record->GetName());
    }
  }
  bool Advance() override { return Go(m_at + 1); }
  bool StepBack() override { return Go(m_at - 1); }
  void Reset(bool toEnd) override { m_at = toEnd && !m_names.empty() ? GetItemCount() - 1 : 0; }
  bool IsAtBegin() const override { return m_at == 0; }
  bool IsAtEnd() const override { return m_at + 1 >= GetItemCount(); }
  const StringC& GetElementStr() const override {
    static const StringC NONE;
    return m_names.empty() ? NONE : m_names[static_cast<size_t>(m_at)];
  }
  int GetItemCount() const override { return static_cast<int>(m_names.size()); }

 private:
  bool Go(int to) {
    if (to < 0 || to >= GetItemCount()) return false;
    m_at = to;
    return true;
  }
  std::vector<StringC> m_names;
  int m_at = 0;
};

class LineBoxC final : public GUI::ComboBoxDynCtrlC {
 public:
  LineBoxC(ODM::DbDatabaseC* job, unsigned kinds) : m_job(job), m_kinds(kinds) {}

 private:
  GUI::ListIteratorC* CreateListIterator() override {
    m_names = std::make_unique<LineNamesC>(m_job.p, m_kinds);
    return m_names.get();
  }
  Ptr<ODM::DbDatabaseC> m_job;
  unsigned m_kinds;
  std::unique_ptr<LineNamesC> m_names;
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
