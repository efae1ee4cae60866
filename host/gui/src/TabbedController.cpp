#include "gui/TabbedController.h"

#include "Frame.h"

namespace GUI {
namespace {
constexpr int TABS_ID = 0x10000;  // beyond the ids that apps give to dialogs of their own
}

TabbedControllerC::TabbedControllerC() {
  AddDialog(TABS_ID, std::make_unique<TabbedDialogC>());
  SetActiveDialog(TABS_ID, false);
}

TabbedControllerC::~TabbedControllerC() = default;

TabbedDialogC* TabbedControllerC::GetTabbedDialog() const { return dynamic_cast<TabbedDialogC*>(GetDialog(TABS_ID)); }

bool TabbedControllerC::ReplaceTabbedDialog(std::unique_ptr<TabbedDialogC> dialog) {
  TabbedDialogC* former = GetTabbedDialog();
  if (!dialog || !former || FrameC::Of(*former).activated) return false;
  if (std::any_of(former->m_pages.begin(), former->m_pages.end(),
                  [](const auto& page) { return page->dialog != nullptr; }))
    return false;
  for (auto& page : std::exchange(former->m_pages, {})) {
    FrameC::Of(*page->controller).tabs = dialog.get();
    dialog->Insert(dialog->GetPageCount(), std::move(page));
  }
  RemoveDialog(TABS_ID);
  return AddDialog(TABS_ID, std::move(dialog)) && SetActiveDialog(TABS_ID, false);
}

bool TabbedControllerC::RegisterPage(std::unique_ptr<ControllerC> page, const StringC& caption) {
  TabbedDialogC* tabs = GetTabbedDialog();
  if (!FrameC::IsThread() || !page || !tabs) return false;
  if (!page->CanRun(WTR_Tab)) {
    FrameC::Get().Destroy(std::move(page));
    return false;
  }
  OwnerT& own = FrameC::Of(*page);
  own.parent = this;
  own.tabs = tabs;
  own.open = true;
  tabs->Insert(tabs->GetPageCount(),
               std::make_unique<TabbedDialogC::PageT>(TabbedDialogC::PageT{nullptr, std::move(page), caption}));
  return true;
}

ControllerC* TabbedControllerC::GetPage(int index) const {
  return GetTabbedDialog() ? GetTabbedDialog()->GetPageController(index) : nullptr;
}
ControllerC* TabbedControllerC::GetActivePage() const {
  return GetTabbedDialog() ? GetTabbedDialog()->GetActivePageController() : nullptr;
}

void TabbedControllerC::OnTabChange(int newPage, int oldPage) {
  if (TabbedDialogC* tabs = GetTabbedDialog()) tabs->OnTabChange(newPage, oldPage);
}
}
