#include "gui/SimpleCtrls.h"

#include "Focus.h"
#include "gui/BaseDialog.h"
#include "gui/CtrlInput.h"

namespace GUI {
// ---- CheckBoxCtrlC

bool CheckBoxCtrlC::SetText(const StringC& text) {
  m_text = text;
  Touch();
  return true;
}

bool CheckBoxCtrlC::IsChecked() const { return m_checked; }

void CheckBoxCtrlC::SetChecked(bool checked) {
  if (m_checked == checked) return;
  m_checked = checked;
  Touch();
}

void CheckBoxCtrlC::Describe(CtrlInfoT& info) const {
  BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Check;
  info.label = m_text;
  info.checked = m_checked;
}

bool CheckBoxCtrlC::OnAction(const ActionT& action) {
  if (action.kind != ActionT::Toggle) return BaseCtrlC::OnAction(action);
  if (!SetFocus() || !CanChange()) return false;
  SetChecked(!IsChecked());
  NotifyUser(CE_Toggled);
  return true;
}

bool CheckBoxCtrlC::OnCtrlKey(Key key) { return key == ' ' && OnAction({ActionT::Toggle}); }

// ---- RadioButtonCtrlC

RadioButtonCtrlC::RadioButtonCtrlC(const StringC& text, int value) : m_text(text), m_value(value) {}

int RadioButtonCtrlC::GetRadioValue() const { return m_value; }
bool RadioButtonCtrlC::IsSelected() const { return m_selected; }

std::vector<RadioButtonCtrlC*> RadioButtonCtrlC::GetGroup() const {
  std::vector<RadioButtonCtrlC*> group;
  if (const BaseDialogC* dialog = GetDialogWidget()) {
    FocusC::Walk(*dialog, [&](CtrlC& ctrl) {
      if (auto* button = dynamic_cast<RadioButtonCtrlC*>(&ctrl)) group.push_back(button);
      return false;
    });
  } else {
    group.push_back(const_cast<RadioButtonCtrlC*>(this));
  }
  return group;
}

int RadioButtonCtrlC::GetSelectedSibling() const {
  for (const RadioButtonCtrlC* button : GetGroup()) {
    if (button->m_selected) return button->m_value;
  }
  return -1;
}

void RadioButtonCtrlC::SetSelected(bool selected) {
  if (m_selected == selected) return;
  m_selected = selected;
  Touch();
}

bool RadioButtonCtrlC::SetSelectedSibling(int value) {
  const auto group = GetGroup();
  const auto chosen =
      std::find_if(group.begin(), group.end(), [&](const auto* button) { return button->m_value == value; });
  if (chosen == group.end() && value != -1) return false;
  for (auto* button : group) button->SetSelected(chosen != group.end() && button == *chosen);
  return true;
}

int RadioButtonCtrlC::GetEventId() const { return GetBoundId(); }

int RadioButtonCtrlC::GetBoundId() const {
  if (GetId() != 0) return GetId();
  for (const RadioButtonCtrlC* button : GetGroup()) {
    if (button->GetId() != 0) return button->GetId();
  }
  return 0;
}

void RadioButtonCtrlC::Describe(CtrlInfoT& info) const {
  BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Radio;
  info.id = GetBoundId();
  info.label = m_text;
  info.checked = m_selected;
}

bool RadioButtonCtrlC::OnAction(const ActionT& action) {
  if (action.kind != ActionT::Toggle) return BaseCtrlC::OnAction(action);
  if (!SetFocus() || !CanChange()) return false;
  if (m_selected) return true;
  RadioButtonCtrlC* loser = nullptr;
  for (auto* button : GetGroup()) {
    if (button->m_selected) loser = button;
    button->SetSelected(button == this);
  }
  if (loser) loser->NotifyUser(CE_RadioChanged);
  NotifyUser(CE_RadioChanged);
  return true;
}

bool RadioButtonCtrlC::OnCtrlKey(Key key) { return key == ' ' && OnAction({ActionT::Toggle}); }

// ---- TextCtrlC, ImageCtrlC

TextCtrlC::TextCtrlC(int style) : m_style(style) {}

bool TextCtrlC::SetText(const StringC& text) {
  if (!(m_text == text)) {
    m_text = text;
    Touch();
  }
  return true;
}

StringC TextCtrlC::GetText() const { return m_text; }
bool TextCtrlC::CanTakeFocus() const { return false; }

void TextCtrlC::Describe(CtrlInfoT& info) const {
  BaseCtrlC::Describe(info);
  info.kind = CtrlInfoT::Text;
  info.inputKind = m_style;
  info.text = m_text;
}

void ImageCtrlC::SetImage(const StringC& url) {
  m_url = url;
  Touch();
}

void ImageCtrlC::Clear() { SetImage(StringC()); }
bool ImageCtrlC::CanTakeFocus() const { return false; }

void ImageCtrlC::Describe(CtrlInfoT& info) const {
  CtrlC::Describe(info);
  info.kind = CtrlInfoT::Image;
  info.text = m_url;
}

// ---- GeospatialViewCtrlC

void GeospatialViewCtrlC::Invalidate() { Touch(); }

void GeospatialViewCtrlC::ShowView(bool shown) {
  if (std::exchange(m_shown, shown) != shown) OnViewShown(shown);
}

void GeospatialViewCtrlC::OnViewShown(bool) {}
void GeospatialViewCtrlC::OnTap(int, int, bool) {}
void GeospatialViewCtrlC::OnPan(int, int) {}
void GeospatialViewCtrlC::OnZoom(double, int, int) {}
bool GeospatialViewCtrlC::CanTakeFocus() const { return false; }

void GeospatialViewCtrlC::Describe(CtrlInfoT& info) const {
  CtrlC::Describe(info);
  info.kind = CtrlInfoT::Map;
}

bool GeospatialViewCtrlC::OnAction(const ActionT& action) {
  switch (action.kind) {
    case ActionT::Tap:
      return OnTap(action.x, action.y, false), true;
    case ActionT::LongTap:
      return OnTap(action.x, action.y, true), true;
    case ActionT::Pan:
      return OnPan(action.x, action.y), true;
    case ActionT::Zoom:
      return action.factor > 0 && (OnZoom(action.factor, action.x, action.y), true);
    default:
      return CtrlC::OnAction(action);
  }
}
}
