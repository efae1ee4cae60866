#include "gui/BaseDialog.h"

#include "Focus.h"
#include "Frame.h"
#include "gui/Complaint.h"

namespace GUI {
BaseDialogC::BaseDialogC() : m_own(std::make_shared<DialogT>()) {}
BaseDialogC::~BaseDialogC() { FrameC::Get().Forget(*this); }

void BaseDialogC::OnInitDialog() {}

void BaseDialogC::OnDialogActivated() {
  m_own->refreshed = true;
  FrameC::ShowItems(*this);  // also for lines that were made in an override
  RefreshControls();
}

void BaseDialogC::RefreshControls() { FrameC::ShowItems(*this); }
void BaseDialogC::OnShow() {}
void BaseDialogC::UpdateData() {}
void BaseDialogC::OnDialogClosed(int) {}
bool BaseDialogC::ConfirmClose(bool) { return true; }
bool BaseDialogC::Close(int result, bool validate) { return FrameC::Get().CloseDialog(*this, result, validate); }

bool BaseDialogC::OnKeyPress(Key key) {
  DefaultKey(key);
  return false;
}

bool BaseDialogC::OnKeyReleased(Key) { return false; }

void BaseDialogC::DefaultKey(Key key) {
  FrameC& frame = FrameC::Get();
  const EnterC entered(*this);
  BaseDialogC& screen = FrameC::GetScreenOf(*this);
  if (key >= KEY_F1 && key < KEY_F1 + 6)
    frame.PressKey(screen, key - KEY_F1 + (frame.shift ? int(SHFK1) : 0));
  else if (key >= KEY_F1 + 6 && key < KEY_F1 + 12) {
    if (frame.userKeyHandler && !frame.GetModal(screen)) frame.userKeyHandler(key - KEY_F1 + 1);
  } else if (key == KEY_HOME) {
    if (!frame.GetModal(screen)) frame.Quit();
  } else if (BaseDialogC& page = *frame.GetActivePage(screen); !FocusC::OnKey(page, key) && key == KEY_ESCAPE)
    page.Close(EC_KEY_ESC, true);  // alone on its page it closes the whole screen
}

void BaseDialogC::OnChildFocusGot(int) {}
void BaseDialogC::OnChildFocusLost(int) {}

void BaseDialogC::SendUserEvent(int event, int id) {
  ControllerC* controller = GetController();
  FrameC& frame = FrameC::Get();
  const EnterC entered(*this);
  if (!frame.GetModal(*this)) frame.Touch(*this);
  if (!controller) return;
  struct SourceT {
    const BaseDialogC* former;
    ~SourceT() { FrameC::Get().eventSource = former; }
  } const source{std::exchange(frame.eventSource, this)};
  controller->TakeUserEvent(event, id);
}

void BaseDialogC::PostUserEvent(int event, int id) {
  BSS::EventQueueC::Ui().Post([this, event, id] { SendUserEvent(event, id); }, m_own.get());
}

void BaseDialogC::SetTitle(const StringC& title) { m_own->title = title; }
const StringC& BaseDialogC::GetTitle() const { return m_own->title; }
void BaseDialogC::SetMessageText(const StringC& text) {
  m_own->complaint.Empty();
  m_own->message = text;
}

void BaseDialogC::SetContext(int number, int) { m_own->context = number; }

int BaseDialogC::GetContext() const { return m_own->context; }

ControllerC* BaseDialogC::GetController() const {
  if (m_own->owner) return dynamic_cast<ControllerC*>(m_own->owner);
  return m_own->tabs ? m_own->tabs->GetController() : nullptr;
}

bool BaseDialogC::IsActive() const {
  const FrameC& frame = FrameC::Get();
  if (const ModalT* modal = frame.GetModal(*this)) return !modal->closed;
  if (m_own->tabs) return m_own->tabs->IsActive() && m_own->tabs->GetShownPage() == this;
  return m_own->owner && m_own->activated && !m_own->closing && m_own->owner->GetActiveDialog() == this &&
         m_own->owner->IsActive() && !FrameC::Of(*m_own->owner).stack.back().controller;
}

void Complain(BaseDialogC& page, const StringC& text) { FrameC::Of(page).complaint = text; }

int BaseDialogC::DoModal() { return FrameC::Get().RunModal(*this); }
void BaseDialogC::OnF1Pressed() { Close(EC_KEY_CONT, true); }
}
