#include "gui/Layout.h"

#include "Focus.h"

namespace GUI {
LayoutC::LayoutC(int kind) : m_kind(kind) {}
LayoutC::~LayoutC() { DestroyOwned(); }
int LayoutC::GetKind() const { return m_kind; }

bool LayoutC::Remove(WidgetC* part) { return Unplace(part); }

void LayoutC::Clear() {
  while (WidgetC* part = GetFirstChild()) {
    if (!Destroy(part)) Unplace(part);
  }
}

DialogC::~DialogC() { DestroyOwned(); }

void DialogC::TakeLayout(std::unique_ptr<LayoutC> layout) {
  if (m_layout) Destroy(std::exchange(m_layout, nullptr));
  LayoutC* placed = layout.get();
  if (placed && Place(Own(std::move(layout)))) m_layout = placed;
}

LayoutC* DialogC::GetLayout() { return m_layout; }
CtrlC* DialogC::GetCtrl(int id) const { return FocusC::Find(*this, id); }

bool DialogC::SetChildFocus(int id) {
  CtrlC* ctrl = GetCtrl(id);
  return ctrl && ctrl->SetFocus();
}

int DialogC::GetFocusedId() const {
  const CtrlC* focused = FocusC::Get(*this);
  return focused ? focused->GetId() : 0;
}
}
