/*
 * Writes controls as plain text. DumpDialog walks a dialog, lets each control describe itself and
 * joins the lines that DumpCtrl makes, leaving out rows, which only group other controls.
 */
#include "gui/CtrlInput.h"

#include "Focus.h"
#include "gui/BaseDialog.h"

namespace GUI {
// A focused line with id 12, label Height, text 1.5 and unit m gives "[12] Height = 1.5 m *". A
// minus marks a hidden control, a # a visible one that cannot be edited.
std::string DumpCtrl(const CtrlInfoT& info) {
  StringC line(L"[" + std::to_wstring(info.id) + L"] ");
  const bool ticked = info.kind == CtrlInfoT::Check || info.kind == CtrlInfoT::Radio;
  const bool listed = info.kind == CtrlInfoT::List || info.kind == CtrlInfoT::Declarative;
  line += info.label;
  if (ticked) line += StringC(info.checked ? L" = yes" : L" = no");
  if (info.kind == CtrlInfoT::Line) line += StringC(L" = ");
  if (info.kind == CtrlInfoT::Map) line += StringC(L"map");
  if (info.kind == CtrlInfoT::List) line += StringC(L"table");
  if (info.kind != CtrlInfoT::List) line += info.text;
  if (!info.unit.IsEmpty() && !info.text.IsEmpty()) line += StringC(L" ") + info.unit;
  if (info.focused) line += StringC(L" *");
  if (info.hidden) line += StringC(L" -");
  if ((info.kind == CtrlInfoT::Line || ticked) && !info.hidden && !info.editable) line += StringC(L" #");
  for (std::size_t i = 0; listed && i < info.rows.size(); ++i) {
    // So i = 0 gives row -1, which gets neither a mark nor the arrow, and i = 3 is row 2 in marks
    // and current.
    const int row = static_cast<int>(i) - 1;  // the titles stand first
    line += StringC(info.kind == CtrlInfoT::List && row >= 0 && row == info.current ? L"\n  > " : L"\n    ");
    if (row >= 0 && row < static_cast<int>(info.marks.size())) line += StringC(info.marks[row] ? L"[x] " : L"[ ] ");
    for (std::size_t col = 0; col < info.rows[i].size(); ++col)
      line += (col ? StringC(L" | ") : StringC()) + info.rows[i][col];
  }
  return line.ToUtf8() + '\n';
}

std::string DumpDialog(const BaseDialogC& dialog) {
  std::string text;
  FocusC::Walk(dialog, [&](CtrlC& ctrl) {
    CtrlInfoT info;
    ctrl.Describe(info);
    if (info.kind != CtrlInfoT::Row) text += DumpCtrl(info);
    return false;
  });
  return text;
}
}
