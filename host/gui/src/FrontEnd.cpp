#include "gui/FrontEnd.h"

#include "Focus.h"
#include "Frame.h"
#include "base/Rsc.h"
#include "gui/Menu.h"
#include "gui/Progress.h"

namespace GUI {
FrontEndI::~FrontEndI() {
  if (FrameC::Get().frontEnd == this) SetFrontEnd(nullptr);
}

void SetFrontEnd(FrontEndI* frontEnd) {
  FrameC::Get().frontEnd = frontEnd;
  FrameC::Get().changed = true;
  BSS::EventQueueC& queue = BSS::EventQueueC::Ui();
  queue.SetTurnHook([](int depth) { FrameC::Get().OnTurnEnd(depth); });
  RSC::Sinks().notice = ShowInfo;
  queue.SetWake(frontEnd ? std::function<void()>([frontEnd] { frontEnd->Wake(); }) : nullptr);
}

const ScreenC& Screen() {
  static ScreenC screen{};
  FrameC& frame = FrameC::Get();
  BaseDialogC* dialog = frame.GetCurrentDialog();
  const ControllerC* controller = frame.GetInnermost();
  const ApplicationC* app = frame.GetFrontApp();
  screen.appId = app ? app->GetApplId() : 0;
  screen.controllerId = controller ? FrameC::Of(*controller).id : -1;
  screen.dialogId = dialog ? FrameC::Of(*dialog).id : -1;
  screen.dialog = dialog;
  screen.title = dialog ? dialog->GetTitle() : StringC();
  const AppBaseC* named = controller ? static_cast<const AppBaseC*>(controller) : app;
  for (; named && screen.title.IsEmpty(); named = FrameC::Above(*named)) screen.title = named->GetTitle();
  screen.infoText = frame.infoText;
  screen.messageText.Empty();
  if (dialog) {
    const DialogT &page = FrameC::Of(*frame.GetActivePage(*dialog)), &whole = FrameC::Of(*dialog);
    for (const StringC* text : {&page.complaint, &whole.complaint, &page.message, &whole.message})
      if (screen.messageText.IsEmpty()) screen.messageText = *text;
  }
  screen.keys = frame.GetKeys(dialog);
  screen.shift = frame.shift;
  screen.busy = frame.busy > 0;
  screen.progress = frame.GetProgress();
  screen.modalDepth = int(
      std::count_if(frame.Modals().begin(), frame.Modals().end(), [](const ModalT* modal) { return !modal->closed; }));
  auto* box = dynamic_cast<MessageDialogC*>(dialog);
  screen.message = box ? &box->GetInfo() : nullptr;
  return screen;
}

bool InputC::FunctionKey(int key) {
  if (key < 0 || key >= FK_COUNT) return false;
  if (ProgressDialogC* progress = FrameC::Get().GetProgress()) {
    if (key != FK6 || !progress->HasCancelKey()) return false;
    BSS::EventQueueC::Ui().RunNow([progress] { progress->OnF6Pressed(); });
    return true;
  }
  return FrameC::Get().Input([key](BaseDialogC* dialog) { return dialog && FrameC::Get().PressKey(*dialog, key); });
}

bool InputC::KeyPress(Key key) {
  return FrameC::Get().Input([key](BaseDialogC* dialog) {
    FrameC& frame = FrameC::Get();
    if (!dialog) {  // what works without a page can still be left
      AppBaseC* working = frame.GetInnermost();
      if (!working) working = frame.GetFrontApp();
      if (working && key == KEY_ESCAPE) return working->Close(EC_KEY_ESC, true);
      return key == KEY_HOME && frame.Quit();
    }
    const EnterC entered(*dialog);
    if (!frame.GetModal(*dialog)) frame.Touch(*dialog);
    if (dialog->OnKeyPress(key)) dialog->DefaultKey(key);
    return true;
  });
}

bool InputC::KeyRelease(Key key) {
  const auto release = [key](BaseDialogC* dialog) {
    if (!dialog) return false;
    const EnterC entered(*dialog);
    dialog->OnKeyReleased(key);
    return true;
  };
  return FrameC::Get().Input(release, true);
}

bool InputC::Back() { return KeyPress(KEY_ESCAPE); }
bool InputC::Quit() { return KeyPress(KEY_HOME); }

bool InputC::SelectTab(int index) {
  return FrameC::Get().Input([index](BaseDialogC* dialog) {
    auto* tabs = dynamic_cast<TabbedDialogC*>(dialog);
    if (!tabs) return false;
    const EnterC entered(*dialog);
    const KeepCtrlsC keep;
    CtrlC* focused = FocusC::Get(*FrameC::Get().GetActivePage(*tabs));
    if (focused && !focused->FinishEdit()) return false;
    FrameC::Get().Touch(*tabs);
    if (index == tabs->GetPageCount()) return tabs->ShowMap();
    return !tabs->IsTabInvisible(index) && tabs->SetActivePage(index);
  });
}

bool InputC::MenuItem(int id) {
  return FrameC::Get().Input([id](BaseDialogC* dialog) {
    auto* menu = dialog ? dynamic_cast<GraphMenuDialogC*>(FrameC::Get().GetActivePage(*dialog)) : nullptr;
    if (!menu) return false;
    const EnterC entered(*menu);
    if (!FrameC::Get().GetModal(*dialog)) FrameC::Get().Touch(*dialog);
    return menu->Choose(id);
  });
}

void InputC::SetShift(bool on) {
  FrameC::Get().Input([on](BaseDialogC*) { return (FrameC::Get().shift = on); }, !on);
}
}
