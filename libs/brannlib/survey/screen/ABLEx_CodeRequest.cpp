#include "brannlib/survey/screen/ABLEx_CodeRequest.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "gui/AppMgnt.h"

namespace ABLEx {
namespace {
constexpr std::array<int, 3> CODE_APPS{ABL::CMD_TYPE_FREE_CODE, ABL::CMD_FUNC_FREE_CODE_ID, 15004};
}

CodeRequestC::CodeRequestC(std::function<void(WhenT)> answered) : m_answered(std::move(answered)) {}

void CodeRequestC::Set(int codeMode, int recordCode) {
  Reset();
  m_command = codeMode >= 2 && codeMode <= 4 ? CODE_APPS[codeMode - 2] : 0;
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
  const auto isCodeApp = [](int id) { return std::find(CODE_APPS.begin(), CODE_APPS.end(), id) != CODE_APPS.end(); };
  if (!isCodeApp(appId) && !isCodeApp(commandId)) return;
  const auto* apps = GUI::AppMgntC::Instance();
  if (std::any_of(CODE_APPS.begin(), CODE_APPS.end(), [apps](int id) { return apps->IsRunning(id); })) return;
  Reset();
  m_isAnswered = m_when == Before;  // the store that follows does not ask again
  m_answered(m_when);
}
}
