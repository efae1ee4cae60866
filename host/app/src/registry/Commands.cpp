#include "registry/Commands.h"

#include "ABL_Texts.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "base/TestHost.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "job/Features.h"

namespace ABL {
CommandLogC& CommandLogC::Instance() {
  static CommandLogC& log = *new CommandLogC;
  static const bool reset = (BSS::TestHostC::AtReset([] { log = {}; }), true);
  (void)reset;
  return log;
}
void CommandLogC::Refused(int id, const std::string& reason) {
  Numbers.push_back(-id);
  Refusal = reason;
  LOG::ChannelC::Get("Registry").Write(LOG::Warning, "%s", reason);
}

namespace {
constexpr int MAX_RUNNING_APPS = 3;

std::string Number(int id) { return std::to_string(id); }

std::string WhyNot(int appId) {
  auto* apps = GUI::AppMgntC::Instance();
  if (apps->IsInputBlocked()) return Number(appId) + " cannot start while a message waits";
  if (apps->IsRunning(appId)) return Number(appId) + " runs already";
  if (apps->GetCount() > MAX_RUNNING_APPS) return Number(appId) + " cannot start: too many apps are running";
  return Number(appId) + " refuses to start";
}

// Keeps the log of executed numbers, whoever executes the command.
class LoggedCommandC : public UTL::CommandI {
 public:
  LoggedCommandC(int id, std::unique_ptr<UTL::CommandI> command) : m_id(id), m_command(std::move(command)) {}
  bool CanExecute() override {
    if (m_command->CanExecute()) return true;
    CommandLogC::Instance().Refused(m_id, WhyNot(m_id));
    return false;
  }
  bool Execute() override {
    const bool done = m_command->Execute();
    if (done) {
      CommandLogC::Instance().Numbers.push_back(m_id);
    } else {
      CommandLogC::Instance().Refused(m_id, Number(m_id) + " was not executed");
    }
    return done;
  }

 private:
  int m_id;
  std::unique_ptr<UTL::CommandI> m_command;
};

class StartCommandC : public UTL::CommandI {
 public:
  StartCommandC(int appId, std::unique_ptr<DefaultExecuteTesterC> tester, ApplicationMakerT make)
      : m_appId(appId), m_tester(std::move(tester)), m_make(std::move(make)) {
    m_tester->SetCommandId(appId);
  }
  bool CanExecute() override { return m_tester && m_tester->CanExecute(); }
  bool Execute() override { return m_tester && RunApplication(m_make(), std::move(m_tester), m_appId) != 0; }

 private:
  int m_appId;
  std::unique_ptr<DefaultExecuteTesterC> m_tester;
  ApplicationMakerT m_make;
};

class FunctionCommandC : public UTL::CommandI {
 public:
  FunctionCommandC(FunctionCommandFactoryC::FunctionT execute, FunctionCommandFactoryC::FunctionT canExecute)
      : m_execute(std::move(execute)), m_canExecute(std::move(canExecute)) {}
  bool CanExecute() override { return !m_canExecute || m_canExecute(); }
  bool Execute() override { return m_execute(); }

 private:
  FunctionCommandFactoryC::FunctionT m_execute, m_canExecute;
};

class FunctionTesterC : public DefaultExecuteTesterC {
 public:
  explicit FunctionTesterC(FunctionCommandFactoryC::FunctionT canExecute) : m_canExecute(std::move(canExecute)) {}
  bool CanExecute() const override { return !m_canExecute || m_canExecute(); }

 private:
  FunctionCommandFactoryC::FunctionT m_canExecute;
};
}

DefaultExecuteTesterC::~DefaultExecuteTesterC() = default;
void DefaultExecuteTesterC::SetCommandId(int id) { m_commandId = id; }
int DefaultExecuteTesterC::GetCommandId() const { return m_commandId; }
void DefaultExecuteTesterC::Prepare(int quiet) { m_quiet = quiet != 0; }
bool DefaultExecuteTesterC::IsQuiet() const { return m_quiet; }
bool DefaultExecuteTesterC::CanExecute() const {
  auto* apps = GUI::AppMgntC::Instance();
  if (apps->IsInputBlocked()) return false;
  const int message = apps->IsRunning(m_commandId)          ? MESSAGE_AppRunsAlready
                      : apps->GetCount() > MAX_RUNNING_APPS ? MESSAGE_TooManyApps
                                                            : 0;
  if (message && !m_quiet) GUI::ShowHostMessage(message);
  return message == 0;
}

CommandFactoryI::~CommandFactoryI() = default;
bool CommandFactoryI::IsEnabled() const { return true; }
StringC CommandFactoryI::GetRefusal() const { return {}; }
int CommandFactoryI::GetCommandId() const { return m_commandId; }
int CommandFactoryI::GetTextToken() const { return m_textToken; }
int CommandFactoryI::GetKind() const { return m_kind; }

CommandFactoryContainerC* CommandFactoryContainerC::Instance() {
  static CommandFactoryContainerC& container = *new CommandFactoryContainerC;
  return &container;
}
bool CommandFactoryContainerC::Register(int id, CommandFactoryI* factory) {
  if (!factory || !m_factories.try_emplace(id, factory).second) {
    LOG::ChannelC::Get("Registry").Write(LOG::Warning, "Command %d is registered already; the first one stays", id);
    return false;
  }
  factory->m_commandId = id;
  return true;
}
void CommandFactoryContainerC::Unregister(int id, const CommandFactoryI* factory) {
  auto it = m_factories.find(id);
  if (it != m_factories.end() && (!factory || it->second == factory)) m_factories.erase(it);
}
CommandFactoryI* CommandFactoryContainerC::GetFactory(int id) const {
  auto it = m_factories.find(id);
  return it == m_factories.end() || !it->second->IsEnabled() ? nullptr : it->second;
}
std::vector<int> CommandFactoryContainerC::GetIds() const {
  std::vector<int> ids;
  for (const auto& [id, factory] : m_factories) {
    if (factory->IsEnabled()) ids.push_back(id);
  }
  return ids;
}
std::unique_ptr<UTL::CommandI> CommandFactoryContainerC::CreateCommandObject(int id) {
  CommandFactoryI* factory = GetFactory(id);
  auto command = factory ? factory->CreateCommandObject() : nullptr;
  return command ? std::make_unique<LoggedCommandC>(id, std::move(command)) : nullptr;
}
bool CommandFactoryContainerC::ExecuteCommand(int id) {
  auto command = CreateCommandObject(id);
  if (!command) {
    CommandLogC::Instance().Refused(id, "nobody offers " + Number(id));
    return false;
  }
  if (command->CanExecute()) return command->Execute();
  if (const StringC why = GetFactory(id)->GetRefusal(); !why.IsEmpty()) GUI::ShowInfo(why);
  return false;
}

// The command may outlive the handler; it then refuses.
ApplicationCommandHandlerC::ApplicationCommandHandlerC(int commandId) {
  auto alive = std::make_shared<ApplicationCommandHandlerC*>(this);
  std::weak_ptr<ApplicationCommandHandlerC*> handler = alive;
  auto execute = [handler] {
    auto h = handler.lock();
    return h && (*h)->Execute();
  };
  auto canExecute = [handler] {
    auto h = handler.lock();
    return h && (*h)->CanExecute();
  };
  class HandlerFactoryC : public FunctionCommandFactoryC {
   public:
    HandlerFactoryC(int id, FunctionT e, FunctionT c, std::shared_ptr<void> a)
        : FunctionCommandFactoryC(id, std::move(e), std::move(c)), m_alive(std::move(a)) {}

   private:
    std::shared_ptr<void> m_alive;
  };
  m_factory = std::make_unique<HandlerFactoryC>(commandId, execute, canExecute, alive);
}
ApplicationCommandHandlerC::~ApplicationCommandHandlerC() = default;
bool ApplicationCommandHandlerC::CanExecute() { return true; }
bool ApplicationCommandHandlerC::Execute() { return false; }

FunctionCommandFactoryC::FunctionCommandFactoryC(int id, FunctionT execute, FunctionT canExecute, int textToken)
    : CommandFactoryI(textToken), m_id(id), m_execute(std::move(execute)), m_canExecute(std::move(canExecute)) {
  CommandFactoryContainerC::Instance()->Register(id, this);
}
FunctionCommandFactoryC::~FunctionCommandFactoryC() { CommandFactoryContainerC::Instance()->Unregister(m_id, this); }
std::unique_ptr<UTL::CommandI> FunctionCommandFactoryC::CreateCommandObject() {
  return std::make_unique<FunctionCommandC>(m_execute, m_canExecute);
}
std::unique_ptr<DefaultExecuteTesterC> FunctionCommandFactoryC::CreateExecuteTester() {
  return std::make_unique<FunctionTesterC>(m_canExecute);
}

std::unique_ptr<UTL::CommandI> MakeStartCommand(int appId, std::unique_ptr<DefaultExecuteTesterC> tester,
                                                ApplicationMakerT make) {
  return std::make_unique<StartCommandC>(appId, std::move(tester), std::move(make));
}

int RunApplication(std::unique_ptr<GUI::ApplicationC> app, std::unique_ptr<DefaultExecuteTesterC> tester, int appId) {
  if (!tester) tester = std::make_unique<DefaultExecuteTesterC>();
  tester->SetCommandId(appId);
  if (!app || !tester->CanExecute()) return 0;
  if (!GUI::AppMgntC::Instance()->SetActiveApp(std::move(app), appId, appId)) return 0;
  for (const auto& line : LinesAreasManagerC::Instance()->GetOfApp(appId))  // after a power cut
    GUI::ShowInfo(Text(TXT_LineGoesOn, line->GetName()));
  return 1;
}
}
