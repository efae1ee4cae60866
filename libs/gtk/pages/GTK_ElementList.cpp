#include "gtk/pages/GTK_ElementList.h"

#include "GTK_Texts.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"

namespace GTK {
using GMP::GeometryBaseC;

namespace {
TextTokenT GetKindText(const GMP::SegmentC& segment) {
  if (segment.GetGeometryType() == GeometryBaseC::GT_LineSegment) return GTK_Straight;
  if (segment.GetGeometryType() == GeometryBaseC::GT_CircularArc) return GTK_Arc;
  if (segment.GetGeometryType() == GeometryBaseC::GT_Parabola2) return GTK_Parabola;
  const auto* curve = dynamic_cast<const GMP::TransitionCurveC*>(&segment);
  return curve && curve->GetTransitionKind() >= GMP::TransitionCurveC::TCK_Narrowing ? GTK_PartTransition
                                                                                     : GTK_Transition;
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
  const auto add = [&](TextTokenT text, int place, int element) {
    auto row = std::make_shared<ElementRowS>();
    row->chainage = GUI::Value2String(m_line->GetSegmentStart(place), GUI::ComboLineCtrlC::IC_Chainage);
    row->kind = Text(text);
    row->element = element;
    row->place = m_vecRowData.empty() ? -1 : place;
    m_vecRowData.push_back(std::move(row));
  };
  add(GTK_Start, 0, -1);
  for (int i = 0; i < count; ++i) add(GetKindText(*m_line->GetSegment(i)), i, i);
  add(GTK_End, count, -1);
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
