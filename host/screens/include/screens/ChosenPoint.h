#pragma once
#include "app/Points.h"
#include "job/KeptPoint.h"

namespace ABL {
// What a line for a point stands on: the point, which its list may leave out. The rows are only the way to another one.
class ChosenPointC : public GUI::ListIteratorC {
 public:
  explicit ChosenPointC(PointListIteratorC& rows) : m_rows(rows) {}
  // Not valid: none is chosen, or it is gone and was not made anew.
  ODM::DbTechnicalPointRefC Find() const {
    if (!m_rows.GetDatabase() || IsNoneSelected()) return {};
    if (m_point.GetId().IsEmpty()) m_point = m_rows.GetPointRef();
    return m_point.Find();
  }
  // Also one that the list leaves out, and a station, which stake-outs don't list.
  ODM::DbTechnicalPointRefC FindTyped(const StringC& id) const {
    const unsigned classes = unsigned(m_rows.GetFilter().GetClassMask()) | SDI::PositionC::CCF_Reference;
    return IsEmpty() ? ODM::DbTechnicalPointRefC() : m_rows.GetDatabase()->FindTechnicalPoint(id, classes);
  }

  bool IsEmpty() const override { return !m_rows.GetDatabase(); }
  int GetItemCount() const override { return m_rows.GetItemCount(); }
  const StringC& GetElementStr() const override { return m_id = Find().IsValid() ? m_point.GetId() : StringC(); }
  const StringC& GetUniqueStr() const override { return m_record = std::to_wstring(Find().GetUniqueId()); }
  bool Search(const StringC& id, bool) override { return Choose(FindTyped(id)); }
  bool SearchUnique(const StringC& record, bool) override {
    long id = 0;
    return !IsEmpty() && record.ToLong(id) && Choose(m_rows.GetDatabase()->Get<ODM::DbTechnicalPointC>(uint32_t(id)));
  }
  bool Advance() override { return (!FindRow() || m_rows.Advance()) && TakeRow(); }
  bool StepBack() override { return FindRow(), m_rows.StepBack() && TakeRow(); }
  void Reset(bool toEnd) override { m_rows.Reset(toEnd), TakeRow(); }
  bool IsAtBegin() const override { return m_rows.IsAtBegin(); }
  bool IsAtEnd() const override { return m_rows.IsAtEnd(); }

 private:
  bool Choose(const ODM::DbTechnicalPointRefC& point) {
    if (point.IsValid()) m_point = point, FindRow();
    return point.IsValid();
  }
  bool FindRow() {  // false: they stand on the one behind it
    return m_rows.SearchUnique(GetUniqueStr()) || m_rows.Search(GetElementStr(), false);
  }
  bool TakeRow() {
    SelectNone(false);
    m_point = m_rows.GetPointRef();
    return m_point.Get().IsValid();
  }
  PointListIteratorC& m_rows;
  mutable ODM::KeptPointC m_point;
  mutable StringC m_id, m_record;
};
}
