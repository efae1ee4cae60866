#include "gui/AppMgnt.h"

#include "Frame.h"
#include "gui/Progress.h"

namespace GUI {
AppMgntC* AppMgntC::Instance() {
  static AppMgntC instance;
  return &instance;
}

bool AppMgntC::SetActiveApp(std::unique_ptr<ApplicationC> app, int appId, int commandId, int kind) {
  return FrameC::Get().Start(std::move(app), appId, commandId, kind);
}

bool AppMgntC::SetActiveApp(int appId) { return FrameC::Get().Raise(appId); }
void AppMgntC::StartNext(std::function<void()> start) { FrameC::Get().StartNext(std::move(start)); }
ApplicationC* AppMgntC::GetActiveApp() const { return FrameC::Get().GetFrontApp(); }
ControllerC* AppMgntC::GetActiveController() const { return FrameC::Get().GetInnermost(); }

ApplicationC* AppMgntC::GetApp(int appId) const {
  for (const auto& entry : FrameC::Get().Apps())
    if (appId != 0 && entry->id == appId) return entry->app.get();
  return nullptr;
}

int AppMgntC::GetCount() const { return GetCount(1, std::numeric_limits<int>::max()); }

int AppMgntC::GetCount(int fromId, int toId) const {
  const auto& apps = FrameC::Get().Apps();
  return int(std::count_if(apps.begin(), apps.end(), [=](const auto& entry) {
    return entry->id != 0 && entry->id >= fromId && entry->id <= toId;
  }));
}

int AppMgntC::GetCountOfKinds(unsigned mask) const {
  const auto& apps = FrameC::Get().Apps();
  return int(std::count_if(apps.begin(), apps.end(),
                           [mask](const auto& entry) { return entry->id != 0 && (mask >> entry->kind & 1) != 0; }));
}

bool AppMgntC::IsRunning(int appId) const { return GetApp(appId) != nullptr; }
BaseDialogC* AppMgntC::GetCurrentDialog() const { return FrameC::Get().GetCurrentDialog(); }
void AppMgntC::RefreshFunctionKeys() { FrameC::Get().changed = true; }
void AppMgntC::SetUserKeyHandler(std::function<bool(int)> handler) {
  FrameC::Get().userKeyHandler = std::move(handler);
}
OBS::SubjectC& AppMgntC::GetAppStartedSubject() { return FrameC::Get().appStarted; }
OBS::SubjectC& AppMgntC::GetAppClosedSubject() { return FrameC::Get().appClosed; }
void AppMgntC::CommandEnded(int commandId) { FrameC::Get().SendClosed(commandId, commandId, GetActiveApp()); }

bool AppMgntC::IsInputBlocked() const {
  const FrameC& frame = FrameC::Get();
  return frame.busy > 0 || !frame.Modals().empty() || !frame.progress.empty();
}

void AppMgntC::CloseAll(int result) { FrameC::Get().CloseAll(result); }
}
