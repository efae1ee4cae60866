#include "gui/Application.h"

#include "Frame.h"

namespace GUI {
ApplicationC::ApplicationC() = default;
ApplicationC::~ApplicationC() = default;

void ApplicationC::OnInitApplication() {}
void ApplicationC::OnApplicationActivated() { FrameC::Get().SelectHome(*this); }
void ApplicationC::OnCovered() {}
void ApplicationC::OnReturned() {}
void ApplicationC::OnApplicationClosed(int) {}
bool ApplicationC::OnCloseRequest() { return true; }
OBS::SubjectC& ApplicationC::GetSubject() { return m_subject; }
int ApplicationC::GetApplId() const { return FrameC::Of(*this).appId; }

SingleControllerAppC::SingleControllerAppC() = default;

bool SingleControllerAppC::SetController(std::unique_ptr<ControllerC> controller) {
  if (!controller) return false;
  SetTextApplId(controller->GetTextApplId());
  return AddController(0, std::move(controller)) && SetActiveController(0);
}

void SingleControllerAppC::OnActiveControllerClosed(int, int result) { Close(result); }

UserEventHandlerC::UserEventHandlerC() = default;

void UserEventHandlerC::Handle(int event, int id) {
  if (m_handle)
    m_handle(event, id);
  else if (m_owner)
    m_owner->OnUserEvent(event, id);
}

void UserEventHandlerC::Attach(OBS::SubjectC& subject) { m_observer.Attach(subject); }
void UserEventHandlerC::Detach() { m_observer.Detach(); }
}
