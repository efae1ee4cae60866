#include "gui/TabbedDialog.h"

#include "Frame.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedController.h"

namespace GUI {
TabbedDialogC::TabbedDialogC() = default;

TabbedDialogC::~TabbedDialogC() {
  while (!m_pages.empty()) {
    const auto last = std::move(m_pages.back());
    m_pages.pop_back();
    FrameC::Get().Destroy(std::move(last->controller));
    if (last->dialog) WidgetC::Destroy(last->dialog);
  }
}

bool TabbedDialogC::HasPage(int index) const { return index >= 0 && index < GetPageCount(); }
int TabbedDialogC::GetPageCount() const { return int(m_pages.size()); }

bool TabbedDialogC::Insert(int index, std::unique_ptr<BaseDialogC> page, const StringC& caption) {
  if (!FrameC::IsThread() || !page) return false;
  const int id = page->GetId();
  if (id != 0 && id != -1 && GetDialogForId(id)) return false;
  FrameC::Of(*page).tabs = this;
  BaseDialogC* added = page.get();
  Place(Own(std::move(page)));
  Insert(index, std::make_unique<PageT>(PageT{added, nullptr, caption}));
  return true;
}

void TabbedDialogC::Insert(int index, std::unique_ptr<PageT> page) {
  index = std::clamp(index, 0, GetPageCount());
  m_pages.insert(m_pages.begin() + index, std::move(page));
  if (index <= m_active && GetPageCount() > 1) ++m_active;  // what shows goes on showing
  FrameC::Get().ShowPage(*this);
}

bool TabbedDialogC::RemovePage(int index) {
  if (!FrameC::IsThread() || !HasPage(index)) return false;
  const bool active = index == m_active;
  if (active) FrameC::Get().HidePage(*this);
  const auto page = std::move(m_pages[index]);
  m_pages.erase(m_pages.begin() + index);
  if (index < m_active || m_active == GetPageCount()) m_active = std::max(0, m_active - 1);
  if (page->controller) FrameC::Get().Discard(std::move(page->controller));
  if (page->dialog) WidgetC::Destroy(page->dialog);
  if (active) FrameC::Get().ShowPage(*this);
  return true;
}

ControllerC* TabbedDialogC::GetPageController(int index) const {
  return HasPage(index) ? m_pages[index]->controller.get() : nullptr;
}
ControllerC* TabbedDialogC::GetActivePageController() const {
  return m_mapShown ? nullptr : GetPageController(m_active);
}
BaseDialogC* TabbedDialogC::GetShownPage() const { return m_mapShown ? nullptr : GetPage(m_active); }

BaseDialogC* TabbedDialogC::GetPage(int index) const {
  if (!HasPage(index)) return nullptr;
  const PageT& page = *m_pages[index];
  return page.controller ? FrameC::GetPageOf(*page.controller) : page.dialog;
}

BaseDialogC* TabbedDialogC::GetDialogForId(int id, int* index) const {
  for (int i = 0; i < GetPageCount(); ++i) {
    BaseDialogC* page = GetPage(i);
    if (!page || page->GetId() != id) continue;
    if (index) *index = i;
    return page;
  }
  return nullptr;
}

int TabbedDialogC::GetActivePage() const { return HasPage(m_active) ? m_active : -1; }

bool TabbedDialogC::SetActivePage(int index) {
  if (!FrameC::IsThread() || !HasPage(index)) return false;
  if (index == m_active && !m_mapShown) return true;
  if (auto* controller = dynamic_cast<TabbedControllerC*>(GetController()))
    controller->OnTabChange(index, m_active);
  else
    OnTabChange(index, m_active);
  return index == m_active && !m_mapShown;
}

void TabbedDialogC::OnTabChange(int newTab, int) {
  if (!HasPage(newTab)) return;
  FrameC::Get().HidePage(*this);
  m_active = newTab;
  m_mapShown = false;
  FrameC::Get().ShowPage(*this);
}

bool TabbedDialogC::SetTabInvisible(int index, bool invisible) {
  if (!HasPage(index)) return false;
  m_pages[index]->invisible = invisible;
  FrameC::Get().changed = true;
  if (!invisible || index != m_active) return true;
  for (int i = 0; i < GetPageCount(); ++i)
    if (!m_pages[i]->invisible) return SetActivePage(i), true;
  return true;
}

bool TabbedDialogC::IsTabInvisible(int index) const { return !HasPage(index) || m_pages[index]->invisible; }

const StringC& TabbedDialogC::GetPageCaption(int index) const {
  static const StringC NONE;
  return HasPage(index) ? m_pages[index]->caption : NONE;
}

void TabbedDialogC::PlaceMap(std::unique_ptr<WidgetC> map, GeospatialViewCtrlC* view) {
  if (m_map) WidgetC::Destroy(m_map);
  m_map = view;
  if (map)
    Place(Own(std::move(map)));
  else
    m_mapShown = false;
}

GeospatialViewCtrlC* TabbedDialogC::GetMapCtrl() const { return m_map; }
bool TabbedDialogC::IsMapShown() const { return m_mapShown; }

bool TabbedDialogC::ShowMap(bool shown) {
  if (!m_map) return false;
  if (m_mapShown == shown) return true;
  if (shown) FrameC::Get().HidePage(*this);
  m_mapShown = shown;
  FrameC::Get().ShowPage(*this);
  return true;
}

void TabbedDialogC::BeginVisit() {
  for (const auto& page : m_pages) {
    if (page->controller)
      FrameC::Of(*page->controller).activated = false;
    else
      FrameC::Of(*page->dialog).activated = false;
  }
}

void TabbedDialogC::RefreshControls() {
  BaseDialogC::RefreshControls();
  for (int i = 0; i < GetPageCount(); ++i)
    if (BaseDialogC* page = GetPage(i); page && FrameC::Of(*page).activated) page->RefreshControls();
}

void TabbedDialogC::UpdateData() {
  for (int i = 0; i < GetPageCount(); ++i)
    if (BaseDialogC* page = GetPage(i); page && FrameC::Of(*page).activated) page->UpdateData();
}

bool TabbedDialogC::ConfirmInput(const std::function<bool(StandardDialogC&)>& check) {
  for (int i = 0; i < GetPageCount(); ++i) {
    auto* page = dynamic_cast<StandardDialogC*>(GetPage(i));
    if (!page || !FrameC::Of(*page).activated || (check ? check(*page) : page->ConfirmInput())) continue;
    SetActivePage(i);
    return false;
  }
  return true;
}

bool TabbedDialogC::ConfirmClose(bool esc) {
  if (ControllerC* controller = GetActivePageController()) return controller->ConfirmClose(esc);
  BaseDialogC* page = GetShownPage();
  return !page || page->ConfirmClose(esc);
}

bool TabbedDialogC::OnKeyPress(Key key) {
  BaseDialogC* page = GetShownPage();
  return page ? page->OnKeyPress(key) : BaseDialogC::OnKeyPress(key);
}

bool TabbedDialogC::OnKeyReleased(Key key) {
  BaseDialogC* page = GetShownPage();
  return page ? page->OnKeyReleased(key) : BaseDialogC::OnKeyReleased(key);
}
}
