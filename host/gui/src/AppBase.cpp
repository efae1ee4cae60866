#include "gui/AppBase.h"

#include "Frame.h"

namespace GUI {
namespace {
template <class T>
T* Find(const std::vector<std::unique_ptr<T>>& children, int id) {
  const auto found =
      std::find_if(children.begin(), children.end(), [id](const auto& child) { return FrameC::Of(*child).id == id; });
  return found == children.end() ? nullptr : found->get();
}

ControllerC* TopController(const OwnerT& own) {
  for (auto place = own.stack.rbegin(); place != own.stack.rend() && !own.stale; ++place)
    if (place->controller) return place->controller;
  return nullptr;
}

BaseDialogC* TopDialog(const OwnerT& own) {
  for (auto place = own.stack.rbegin(); place != own.stack.rend(); ++place)
    if (place->dialog) return place->dialog;
  return nullptr;
}
}

AppBaseC::AppBaseC() : m_own(std::make_shared<OwnerT>()) {}
AppBaseC::~AppBaseC() { FrameC::Get().Forget(*this); }

bool AppBaseC::Register(int id, std::unique_ptr<ControllerC> controller, bool show) {
  if (!FrameC::IsThread() || !controller) return false;
  if (ControllerC* holder = GetController(id)) {
    if (FrameC::Of(*holder).open) {
      FrameC::Get().Destroy(std::move(controller));
      return false;
    }
    RemoveController(id);
  }
  OwnerT& own = FrameC::Of(*controller);
  own.id = id;
  own.parent = this;
  ControllerC* added = controller.get();
  m_own->controllers.push_back(std::move(controller));
  if (show) FrameC::Get().Select(*this, {added, nullptr}, true);
  return true;
}

bool AppBaseC::Register(int id, std::unique_ptr<BaseDialogC> dialog, bool show) {
  if (!FrameC::IsThread() || !dialog) return false;
  if (BaseDialogC* holder = GetDialog(id)) {
    if (FrameC::Of(*holder).open) return false;
    RemoveDialog(id);
  }
  DialogT& own = FrameC::Of(*dialog);
  own.id = id;
  own.owner = this;
  if (dialog->GetId() == 0) dialog->SetId(id);
  BaseDialogC* added = dialog.get();
  m_own->dialogs.push_back(std::move(dialog));
  if (show) FrameC::Get().Select(*this, {nullptr, added}, true);
  return true;
}

ControllerC* AppBaseC::GetController(int id) const { return Find(m_own->controllers, id); }
BaseDialogC* AppBaseC::GetDialog(int id) const { return Find(m_own->dialogs, id); }
int AppBaseC::GetControllerCount() const { return int(m_own->controllers.size()); }

void AppBaseC::RemoveController(int id) {
  if (ControllerC* controller = GetController(id)) FrameC::Get().Remove(*this, {controller, nullptr});
}

void AppBaseC::RemoveDialog(int id) {
  if (BaseDialogC* dialog = GetDialog(id)) FrameC::Get().Remove(*this, {nullptr, dialog});
}

bool AppBaseC::SetActiveController(int id, bool show) {
  ControllerC* controller = GetController(id);
  return controller && FrameC::Get().Select(*this, {controller, nullptr}, show);
}

bool AppBaseC::Run(int id, const std::function<std::unique_ptr<ControllerC>()>& make) {
  return (GetController(id) || AddController(id, make())) && SetActiveController(id);
}

bool AppBaseC::SetActiveDialog(int id, bool show) {
  BaseDialogC* dialog = GetDialog(id);
  return dialog && FrameC::Get().Select(*this, {nullptr, dialog}, show);
}

ControllerC* AppBaseC::GetActiveController() const { return TopController(*m_own); }
int AppBaseC::GetActiveControllerID() const {
  return GetActiveController() ? FrameC::Of(*GetActiveController()).id : -1;
}
BaseDialogC* AppBaseC::GetActiveDialog() const { return TopDialog(*m_own); }
int AppBaseC::GetActiveDialogID() const { return GetActiveDialog() ? FrameC::Of(*GetActiveDialog()).id : -1; }
bool AppBaseC::IsActive() const { return FrameC::Get().IsOnScreen(*this); }

bool AppBaseC::Close(int result, bool validate) {
  if (!FrameC::IsThread()) return false;
  const auto own = m_own;
  const EnterC entered(*this);
  if (own->tabs) return own->parent->Close(result, validate);  // a page goes with its screen
  const auto isOver = [&] { return !own->open || own->closing || own->removed; };
  if (isOver()) return true;
  for (AppBaseC* above = FrameC::Above(*this); above; above = FrameC::Above(*above))
    if (FrameC::Of(*above).closing) return true;
  if (validate) {
    if (result == EC_KEY_QUIT && !FrameC::Get().MayQuit()) return false;
    if (!isOver() && !ConfirmClose(result == EC_KEY_ESC)) return false;
    BaseDialogC* dialog = GetActiveDialog();
    if (!isOver() && dialog && result != EC_KEY_ESC && result != EC_KEY_QUIT) dialog->UpdateData();
    if (isOver()) return true;
  }
  FrameC::Get().CloseOwner(*this, result);
  return true;
}

bool AppBaseC::ConfirmClose(bool esc) {
  if (dynamic_cast<ApplicationC*>(this)) return true;
  BaseDialogC* dialog = GetActiveDialog();
  return !dialog || dialog->ConfirmClose(esc);
}

void AppBaseC::OnActiveDialogClosed(int, int) {}

void AppBaseC::OnActiveControllerClosed(int, int result) {
  if (result == EC_KEY_QUIT) m_own->quitAsked = true;
}

void AppBaseC::SetApplId(int appId) { m_own->appId = appId; }
void AppBaseC::SetTextApplId(int appId) { m_own->textAppId = appId; }

int AppBaseC::GetTextApplId() const {
  if (m_own->textAppId >= 0) return m_own->textAppId;
  const AppBaseC* above = FrameC::Above(*this);
  return m_own->appId != 0 || !above ? m_own->appId : above->GetTextApplId();
}

void AppBaseC::SetTitle(const StringC& title) { m_own->title = title; }
const StringC& AppBaseC::GetTitle() const { return m_own->title; }

void AppBaseC::AddActivateListener(std::unique_ptr<ActivateListenerI> listener) {
  if (!QTN_ASSERT(listener)) return;
  ActivateListenerI* added = listener.get();
  FrameC::Get().AddListener(*this, *added, std::move(listener));
}

void AppBaseC::AddActivateListener(ActivateListenerI& listener) { FrameC::Get().AddListener(*this, listener, nullptr); }

ActivateListenerI::~ActivateListenerI() = default;
}
