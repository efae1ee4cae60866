#include "gtk/pages/GTK_ElementList.h"

#include "base/HostTexts.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"

namespace GTK {
using GMP::GeometryBaseC;

namespace {
enum {
  TXT_Straight = 7278,
  TXT_Arc = 7279,
  TXT_Transition = 7280,
  TXT_PartTransition = 7281,
  TXT_Parabola = 7282,
  TXT_Start = 7283,
  TXT_End = 7284
};
unsigned GetKindText(const GMP::SegmentC& segment) {
  if (segment.GetGeometryType() == GeometryBaseC::GT_LineSegment) return TXT_Straight;
  if (segment.GetGeometryType() == GeometryBaseC::GT_CircularArc) return TXT_Arc;
  if (segment.GetGeometryType() == GeometryBaseC::GT_Parabola2) return TXT_Parabola;
  const auto* curve = dynamic_cast<const GMP::TransitionCurveC*>(&segment);
  return curve && curve->GetTransitionKind() >= GMP::TransitionCurveC::TCK_Narrowing ? TXT_PartTransition
                                                                                     : TXT_Transition;
}
}

void ElementListC::Refresh(bool reload) {
  if (!reload) return;
  const size_t selected = GetSelectedId();
  ClearVector();
  Fill();
  SetSelectedId(std::min(selected, m_vecRowData.size() - 1));
}
void ElementListC::Fill() {
  const int count = m_line->GetSegmentCount();
  const auto add = [&](unsigned text, int place, int element) {
    auto row = std::make_shared<ElementRowS>();
    row->chainage = GUI::Value2String(m_line->GetSegmentStart(place), GUI::ComboLineCtrlC::IC_Chainage);
    row->kind = StringC(TEXTS, text);
    row->element = element;
    row->place = m_vecRowData.empty() ? -1 : place;
    m_vecRowData.push_back(std::move(row));
  };
  add(TXT_Start, 0, -1);
  for (int i = 0; i < count; ++i) add(GetKindText(*m_line->GetSegment(i)), i, i);
  add(TXT_End, count, -1);
}
StringC ElementListC::GetRowStr(const RowDataC& row) const { return static_cast<const ElementRowS&>(row).chainage; }

StringC ElementListC::GetRowUniqueStr(const RowDataC& row) const {
  return StringC::Formatted(L"%d", static_cast<const ElementRowS&>(row).place);
}

ElementListCtrlC::ElementListCtrlC(const GtkReferenceGeometryC* line) : m_rows(line) {
  m_rows.Refresh(true);
  AddCol(HostText(HOST_Chainage), 0);
  AddCol(HostText(HOST_Element), 1);
  AddColSelection(0, 1);
}
GUI::ListIteratorC* ElementListCtrlC::GetIterator() { return &m_rows; }
bool ElementListCtrlC::FillRow(GUI::ListIteratorC*, GUI::ListRowC* cells) {
  const ElementRowS* row = m_rows.GetElementRow();
  return row && cells->SetItemText(0, row->chainage) && cells->SetItemText(1, row->kind);
}
}
