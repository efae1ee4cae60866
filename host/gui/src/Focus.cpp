#include "Focus.h"

#include "CtrlKeys.h"
#include "Frame.h"

#include "gui/BaseDialog.h"
#include "gui/CtrlInput.h"
#include "gui/Declarative.h"
#include "gui/SimpleCtrls.h"

namespace GUI {
namespace {

// Beneath a row of controls the dialog hears of the row, not of its parts.
int ReportedId(const CtrlC& ctrl) {
  const CtrlC* outermost = &ctrl;
  for (const WidgetC* w = ctrl.GetParentWidget(); w; w = w->GetParentWidget()) {
    if (auto* around = dynamic_cast<const CtrlC*>(w)) outermost = around;
  }
  return outermost->GetId();
}

bool IsInside(const WidgetC& widget, const WidgetC* around) {
  for (const WidgetC* w = &widget; w && around; w = w->GetParentWidget()) {
    if (w == around) return true;
  }
  return false;
}

// One of several choices, and not the one that F1 would take.
bool IsUnchosen(const CtrlC* ctrl) {
  const auto* choice = dynamic_cast<const RadioButtonCtrlC*>(ctrl);
  return choice && !choice->IsSelected() && choice->GetSelectedSibling() != -1;
}

bool IsCommand(const CtrlC& ctrl) {
  CtrlInfoT info;
  ctrl.Describe(info);
  return info.kind == CtrlInfoT::Command;
}

struct ReturnT {  // the last one that went on to another control
  const CtrlC* to = nullptr;
  BSS::ClockTimeT at{};
};
ReturnT s_return;
}

bool FocusC::IsDialog(const WidgetC& widget) { return dynamic_cast<const BaseDialogC*>(&widget) != nullptr; }

// The page of a dialog with pages is hidden by its tab; what stands on it keeps its focus there.
bool FocusC::IsVisible(const WidgetC& widget) {
  for (const WidgetC* w = &widget; w && !IsDialog(*w); w = w->GetParentWidget()) {
    if (w->IsHidden()) return false;
  }
  return true;
}

bool FocusC::IsReachable(const CtrlC& ctrl) {
  return ctrl.IsAdded() && ctrl.IsEnabled() && ctrl.CanTakeFocus() && IsVisible(ctrl);
}

CtrlC* FocusC::Get(const BaseDialogC& dialog) { return static_cast<const WidgetC&>(dialog).m_focused; }

CtrlC* FocusC::Find(const WidgetC& root, int id) {
  CtrlC* found = nullptr;
  Walk(root, [&](CtrlC& ctrl) { return ctrl.GetId() == id && (found = &ctrl); });
  return found;
}

CtrlC* FocusC::Next(const BaseDialogC& dialog, const CtrlC* from, int step, const WidgetC* without) {
  CtrlC *before = nullptr, *after = nullptr;
  bool passed = from == nullptr;
  Walk(dialog, [&](CtrlC& ctrl) {
    if (&ctrl == from) {
      passed = true;
      return step < 0;
    }
    if (!IsReachable(ctrl) || IsInside(ctrl, without)) return false;
    (passed ? after : before) = &ctrl;
    return passed;
  });
  return step < 0 ? before : after;
}

bool FocusC::Give(BaseDialogC& dialog, CtrlC& to) {
  WidgetC& root = dialog;
  const unsigned wish = ++root.m_focusWishes;
  if (root.m_focused == &to) return true;
  KeepCtrlsC keep;
  if (root.m_focused) {
    if (!root.m_focused->FinishEdit()) return false;
    if (root.m_focusWishes != wish) return root.m_focused == &to;  // a handler has sent the focus elsewhere, or back
    if (!IsReachable(to)) return false;
    Take(dialog);
    if (root.m_focusWishes != wish) return root.m_focused == &to;
  }
  root.m_focused = &to;
  to.Touch();
  to.OnFocusGot();
  dialog.OnChildFocusGot(ReportedId(to));
  return true;
}

void FocusC::Take(BaseDialogC& dialog) {
  CtrlC* from = std::exchange(static_cast<WidgetC&>(dialog).m_focused, nullptr);
  if (!from) return;
  from->Touch();
  from->OnFocusLost();
  dialog.OnChildFocusLost(ReportedId(*from));
}

void FocusC::Check(BaseDialogC& dialog, const WidgetC* without) {
  WidgetC& root = dialog;
  CtrlC* focused = root.m_focused;
  if (!focused || (IsReachable(*focused) && !IsInside(*focused, without))) return;
  KeepCtrlsC keep;
  focused->CancelEdit();
  if (root.m_focused != focused) return;
  CtrlC* next = Next(dialog, focused, 1, without);
  if (!next) next = Next(dialog, focused, -1, without);
  Take(dialog);
  if (next && !root.m_focused && IsReachable(*next)) Give(dialog, *next);
}

bool FocusC::First(BaseDialogC& dialog) {
  CtrlC* first = Get(dialog);
  if (first && !IsReachable(*first)) first = nullptr;
  if (!first) {
    Walk(dialog, [&](CtrlC& ctrl) {
      if (!IsReachable(ctrl)) return false;
      const bool drawn =
          dynamic_cast<DeclarativeCtrlC*>(&ctrl) != nullptr;  // gauges and scales often stand above the lines
      if (!first || !drawn) first = &ctrl;
      return !drawn;
    });
  }
  if (IsUnchosen(first)) {
    Walk(dialog, [&](CtrlC& ctrl) {
      const auto* choice = dynamic_cast<const RadioButtonCtrlC*>(&ctrl);
      const bool isChosen = choice && choice->IsSelected() && IsReachable(ctrl);
      if (isChosen) first = &ctrl;
      return isChosen;
    });
  }
  return first && Give(dialog, *first);
}

bool FocusC::Move(BaseDialogC& dialog, int step) {
  CtrlC* next = Next(dialog, Get(dialog), step);
  while (IsUnchosen(next)) next = Next(dialog, next, step);
  return next && Give(dialog, *next);
}

// What is marked is chosen: among choices the cursor chooses, from outside it goes to the one that is.
bool FocusC::MoveAndChoose(BaseDialogC& dialog, int step) {
  const CtrlC* from = Get(dialog);
  CtrlC* next = Next(dialog, from, step);
  if (!IsUnchosen(next)) return next && Give(dialog, *next);
  bool isAmong = false;
  for (const CtrlC* c = from; c && !isAmong; c = Next(dialog, c, -step))
    isAmong = dynamic_cast<const RadioButtonCtrlC*>(c) != nullptr;
  return isAmong ? Act(*next, {ActionT::Toggle}) : Move(dialog, step);
}

// Input may have waited while a box or another page came up. A dialog outside of any application is always in front.
bool FocusC::RunInput(const CtrlC& ctrl, const std::function<bool()>& input) {
  return FrameC::Get().Input([&](BaseDialogC* current) {
    BaseDialogC* dialog = ctrl.GetDialogWidget();
    if (!dialog) return false;
    const BaseDialogC* page = current ? FrameC::Get().GetActivePage(*current) : nullptr;
    for (const WidgetC* w = dialog; current && w != current && w != page; w = w->GetParentWidget()) {
      if (!w || (IsDialog(*w) && FrameC::Of(static_cast<const BaseDialogC&>(*w)).tabs)) return false;
    }
    const EnterC entered(*dialog);
    return input();
  });
}

bool FocusC::Act(CtrlC& ctrl, const ActionT& action) {
  KeepCtrlsC keep;
  const CtrlC& whole = ctrl.GetLine() ? static_cast<const CtrlC&>(*ctrl.GetLine()) : ctrl;
  return whole.IsEnabled() && IsVisible(whole) && ctrl.OnAction(action);
}

bool FocusC::OnKey(BaseDialogC& dialog, Key key) {
  KeepCtrlsC keep;
  CtrlC* focused = Get(dialog);
  const BSS::ClockTimeT now = BSS::ClockC::Instance().Tick();
  const bool isReturn = key == K_Return || key == K_Enter;
  if (isReturn && focused && focused == s_return.to && now - s_return.at < std::chrono::seconds(1) &&
      IsCommand(*focused))
    return true;  // pressed twice at the end of a value: nobody has asked for what stands below
  if (focused && focused->OnCtrlKey(key)) return true;
  switch (key) {
    case K_Up:
      return MoveAndChoose(dialog, -1);
    case K_Down:
      return MoveAndChoose(dialog, 1);
    case K_Return:
    case K_Enter:
      if (!focused || !focused->FinishEdit() || !Move(dialog, 1)) return false;
      s_return = {Get(dialog), now};
      return true;
    default:
      return false;
  }
}
}
