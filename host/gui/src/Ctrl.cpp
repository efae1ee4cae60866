/*
 * Keeps the tree of widgets, who owns them, and what an input shares with its line. Owning and
 * placing are separate: Place accepts only widgets that the parent already owns, and Unplace
 * leaves them owned. An input is owned by its line but never placed, so m_line redirects its
 * questions there. Changes pass through Touch, which raises a revision, and those that may make a
 * control unreachable also let FocusC check the dialog. KeepCtrlsC puts off deletion while
 * handlers may still be running on a control.
 */
#include "gui/Ctrl.h"

#include "Focus.h"
#include "gui/BaseDialog.h"
#include "gui/CtrlInput.h"

namespace GUI {
namespace {
// One counter serves all widgets. If TouchAll raises it to 8, a widget last touched at 5 reports
// 8, without a walk over the tree.
std::uint64_t s_lastRevision = 0, s_revisionOfAll = 0;
int s_keepers = 0;
std::vector<std::unique_ptr<WidgetC>> s_doomed;
}

KeepCtrlsC::KeepCtrlsC() { ++s_keepers; }

KeepCtrlsC::~KeepCtrlsC() {
  // The list is emptied before its widgets die, because their destructors may use keepers and doom
  // others in turn.
  if (--s_keepers == 0) std::exchange(s_doomed, {}).clear();
}

void KeepCtrlsC::Destroy(std::unique_ptr<WidgetC> widget) {
  // Without a keeper the widget dies here, with the parameter.
  if (s_keepers > 0) s_doomed.push_back(std::move(widget));
}

// ---- WidgetC

WidgetC::~WidgetC() {
  if (m_parent) m_parent->Unlink(this);
  // Placed widgets unlink themselves from this one as they die, so the child list must still be
  // intact.
  DestroyOwned();
  while (m_firstChild) Unlink(m_firstChild);
}

void WidgetC::DestroyOwned() {
  while (!m_owned.empty()) {
    // Taken out of the list before it dies, so that its destructor never meets itself in m_owned.
    // The last one owned goes first.
    auto last = std::move(m_owned.back());
    m_owned.pop_back();
  }
}

int WidgetC::GetId() const { return m_line ? m_line->GetId() : m_id; }

void WidgetC::SetId(int id) {
  if (m_line) return m_line->SetId(id);
  m_id = id;
}

// An input has no m_parent of its own; the line's parent stands in, so that walks up to the dialog
// work from an input too.
WidgetC* WidgetC::GetParentWidget() const { return m_line ? m_line->GetParentWidget() : m_parent; }
WidgetC* WidgetC::GetFirstChild() const { return m_firstChild; }
WidgetC* WidgetC::GetNextSibling() const { return m_line ? m_line->GetNextSibling() : m_next; }
bool WidgetC::IsAdded() const { return GetParentWidget() != nullptr; }

void WidgetC::SetHidden(bool hidden) {
  if (m_line) {
    if (m_line->IsHidden() != hidden) m_line->SetHidden(hidden);
    return;
  }
  if (m_hidden == hidden) return;
  m_hidden = hidden;
  Touch();
  if (m_parent) m_parent->Touch();
  // Only hiding can take the focus away, so showing needs no check.
  if (!hidden) return;
  for (WidgetC* w = m_parent; w; w = w->m_parent) {
    if (auto* dialog = dynamic_cast<BaseDialogC*>(w)) return FocusC::Check(*dialog);
  }
}

bool WidgetC::IsHidden() const { return m_line ? m_line->IsHidden() : m_hidden; }

std::uint64_t WidgetC::GetRevision() const { return std::max(m_revision, s_revisionOfAll); }
std::uint64_t WidgetC::GetLastRevision() { return s_lastRevision; }

void WidgetC::Touch() {
  m_revision = ++s_lastRevision;
  if (m_line) m_line->Touch();
}

void WidgetC::TouchAll() { s_revisionOfAll = ++s_lastRevision; }

WidgetC* WidgetC::Own(std::unique_ptr<WidgetC> widget) {
  if (!widget) return nullptr;
  m_owned.push_back(std::move(widget));
  return m_owned.back().get();
}

bool WidgetC::Owns(const WidgetC* widget) const {
  // Searched from the back, where a widget stands that was just handed to Own.
  return std::any_of(m_owned.rbegin(), m_owned.rend(), [&](const auto& owned) { return owned.get() == widget; });
}

bool WidgetC::Place(WidgetC* widget, WidgetC* before) {
  // A null before means the end of the list. A widget that already has a place, or is the input of
  // a line, is refused.
  if (!widget || widget->m_parent || widget->m_line || !Owns(widget) || (before && before->m_parent != this))
    return false;
  widget->m_parent = this;
  widget->m_next = before;
  // Placing B before C in A, C gives B the neighbours A and C; the next two lines then point A
  // forward and C back to B. At either end the parent's first or last pointer takes the missing
  // neighbour's part.
  widget->m_previous = before ? before->m_previous : m_lastChild;
  (widget->m_previous ? widget->m_previous->m_next : m_firstChild) = widget;
  (before ? before->m_previous : m_lastChild) = widget;
  widget->Touch();
  Touch();
  return true;
}

void WidgetC::Unlink(WidgetC* child) {
  (child->m_previous ? child->m_previous->m_next : m_firstChild) = child->m_next;
  (child->m_next ? child->m_next->m_previous : m_lastChild) = child->m_previous;
  child->m_parent = child->m_previous = child->m_next = nullptr;
  Touch();
}

bool WidgetC::Unplace(WidgetC* child) {
  if (!child || child->m_parent != this) return false;
  KeepCtrlsC keep;
  for (WidgetC* w = this; w; w = w->m_parent) {
    if (auto* dialog = dynamic_cast<BaseDialogC*>(w)) {
      // The focus is dealt with while the child is still linked, so the end of its edit can still
      // reach the dialog.
      FocusC::Check(*dialog, child);
      break;
    }
  }
  if (child->m_parent == this) Unlink(child);  // the end of its edit may have removed it already
  return true;
}

bool WidgetC::Destroy(WidgetC* widget) {
  if (!Owns(widget)) return false;
  KeepCtrlsC keep;
  if (widget->m_parent) widget->m_parent->Unplace(widget);
  const auto place =
      std::find_if(m_owned.begin(), m_owned.end(), [&](const auto& owned) { return owned.get() == widget; });
  // Handlers run by Unplace may have destroyed the widget already; the goal is then reached. This
  // is why the place is looked up only now.
  if (place == m_owned.end()) return true;
  auto doomed = std::move(*place);
  m_owned.erase(place);
  KeepCtrlsC::Destroy(std::move(doomed));
  return true;
}

// ---- CtrlC

CtrlC::~CtrlC() {
  for (WidgetC* w = m_parent; w; w = w->m_parent) {
    // Done here, while m_parent is still set; WidgetC's destructor unlinks afterwards. Otherwise
    // an ancestor would keep a pointer to a dead control.
    if (w->m_focused == this) w->m_focused = nullptr;
  }
}

OBS::SubjectC& CtrlC::GetSubject() { return m_line ? m_line->GetSubject() : m_subject; }

bool CtrlC::SetFocus() {
  if (m_line) return m_line->SetFocus();
  BaseDialogC* dialog = GetDialogWidget();
  return dialog && FocusC::IsReachable(*this) && FocusC::Give(*dialog, *this);
}

bool CtrlC::HasFocus() const {
  if (m_line) return m_line->HasFocus();
  const BaseDialogC* dialog = GetDialogWidget();
  return dialog && FocusC::Get(*dialog) == this;
}

void CtrlC::SetEnabled(bool enabled) {
  if (m_line) return m_line->SetEnabled(enabled);
  if (m_enabled == enabled) return;
  m_enabled = enabled;
  Touch();
  if (BaseDialogC* dialog = enabled ? nullptr : GetDialogWidget()) FocusC::Check(*dialog);
}

bool CtrlC::IsEnabled() const { return m_line ? m_line->IsEnabled() : m_enabled; }

bool CtrlC::FinishEdit() { return true; }

void CtrlC::Describe(CtrlInfoT& info) const {
  // Visibility, group and reach come from the line if there is one, while CanChange below is asked
  // of the control itself.
  const CtrlC& whole = m_line ? static_cast<const CtrlC&>(*m_line) : *this;
  info.id = GetId();
  info.group = whole.m_group;
  info.hidden = !FocusC::IsVisible(whole);
  const auto* base = dynamic_cast<const BaseCtrlC*>(&whole);
  info.enabled = IsEnabled() && !(base && base->GetCtrlState() == BaseCtrlC::CS_Disabled);
  info.reachable = FocusC::IsReachable(whole);
  info.editable = info.reachable && CanChange();
  info.focused = HasFocus();
}

bool CtrlC::Perform(const ActionT& action) {
  return FocusC::RunInput(*this, [&] { return FocusC::Act(*this, action); });
}

bool CtrlC::OnAction(const ActionT& action) { return action.kind == ActionT::Focus && SetFocus(); }

void CtrlC::OnOwnEvent(int) {}
void CtrlC::OnFocusGot() {}
void CtrlC::OnFocusLost() {}
bool CtrlC::CanTakeFocus() const { return true; }
bool CtrlC::CanChange() const { return true; }
void CtrlC::CancelEdit() {}
bool CtrlC::OnCtrlKey(Key) { return false; }
int CtrlC::GetEventId() const { return GetId(); }

void CtrlC::NotifyUser(int event) {
  KeepCtrlsC keep;
  CtrlC& whole = m_line ? *m_line : *this;
  const int value = event == EV_TableSelection ? 0 : whole.GetEventId();
  // Dialog and value are fetched before any handler runs, since a handler may take the control off
  // its page. The dialog still gets the event, after the control and the observers.
  BaseDialogC* dialog = GetDialogWidget();
  Touch();
  OnOwnEvent(event);
  if (m_line) {
    m_line->OnOwnEvent(event);
    m_subject.Notify(event, value);  // observers from before it became the input of a line
  }
  whole.m_subject.Notify(event, value);
  if (dialog) dialog->SendUserEvent(event, value);
}

bool CtrlC::RequestList() {
  const BaseDialogC* dialog = GetDialogWidget();
  const bool active = dialog && dialog->IsActive();
  NotifyUser(CE_ListRequested);
  // False only if the dialog was active before and no longer is, which means that a handler has
  // opened something in front. Without an active dialog the answer is true.
  return !active || dialog->IsActive();
}

void CtrlC::MakeInputOf(BaseCtrlC& line) { m_line = &line; }
BaseCtrlC* CtrlC::GetLine() const { return m_line; }

BaseDialogC* CtrlC::GetDialogWidget() const {
  for (WidgetC* w = GetParentWidget(); w; w = w->m_parent) {
    if (auto* dialog = dynamic_cast<BaseDialogC*>(w)) return dialog;
  }
  return nullptr;
}

// ---- BaseCtrlC

bool BaseCtrlC::SetCtrlState(CtrlStateT state) {
  // The comparison ends the round trip when the line itself passes its new state down to its
  // input.
  if (BaseCtrlC* line = GetLine()) return line->GetCtrlState() == state || line->SetCtrlState(state);
  if (m_state == state) return true;
  m_state = state;
  Touch();
  if (BaseDialogC* dialog = GetDialogWidget()) FocusC::Check(*dialog);
  return true;
}

BaseCtrlC::CtrlStateT BaseCtrlC::GetCtrlState() const { return GetLine() ? GetLine()->GetCtrlState() : m_state; }
// Relies on the order of CtrlStateT: states from CS_ReadOnly up may take the focus, but only
// CS_ReadWrite may be changed.
bool BaseCtrlC::CanTakeFocus() const { return GetCtrlState() >= CS_ReadOnly; }
bool BaseCtrlC::CanChange() const { return GetCtrlState() == CS_ReadWrite; }
}
