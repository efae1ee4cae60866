#include "brannlib/survey/screen/ABLEx_CodeRequest.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "gui/AppMgnt.h"

namespace ABLEx {
namespace {
std::vector<int> GetCodeApps() {
  std::vector<int> apps{ABL::CMD_TYPE_FREE_CODE, ABL::CMD_FUNC_FREE_CODE_ID};
  for (const int id : ABL::CommandFactoryContainerC::Instance()->GetIds()) {
    if (ABL::AppLibrariesC::GetGroup(id) == "Codes") apps.push_back(id);
  }
  return apps;
}
}

CodeRequestC::CodeRequestC(std::function<void(WhenT)> answered) : m_answered(std::move(answered)) {}

void CodeRequestC::Set(int codeMode, int recordCode) {
  Reset();
  const std::vector<int> apps = GetCodeApps();
  const size_t chosen = size_t(codeMode) - 2;
  m_command = chosen < apps.size() ? apps[chosen] : 0;
  m_when = recordCode == After ? After : Before;
}

bool CodeRequestC::Ask(WhenT when) {
  if (m_isWaiting) return true;
  if (!m_command || when != m_when || std::exchange(m_isAnswered, false)) return false;
  if (!ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(m_command)) return false;
  m_isWaiting = true;
  m_closed.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  return true;
}

bool CodeRequestC::IsWaiting() const { return m_isWaiting; }
void CodeRequestC::Reset() {
  m_isWaiting = m_isAnswered = false;
  m_closed.Detach();
}

void CodeRequestC::OnAppClosed(int appId, int commandId) {
  const std::vector<int> codeApps = GetCodeApps();
  const auto isCodeApp = [&](int id) { return std::find(codeApps.begin(), codeApps.end(), id) != codeApps.end(); };
  if (!isCodeApp(appId) && !isCodeApp(commandId)) return;
  const auto* apps = GUI::AppMgntC::Instance();
  if (std::any_of(codeApps.begin(), codeApps.end(), [apps](int id) { return apps->IsRunning(id); })) return;
  Reset();
  m_isAnswered = m_when == Before;  // the store that follows does not ask again
  m_answered(m_when);
}
}
