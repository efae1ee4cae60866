#pragma once
#include "app/Registry.h"
#include "app/StandardApp.h"
#include "gui/AppMgnt.h"

namespace ABL::Screens {
// Runs a screen over whatever is in front. With a number it is an application of its own, found under that number.
inline bool Show(std::unique_ptr<GUI::ControllerC> controller, int appId = 0, int commandId = 0, int kind = 2) {
  if (!controller) return false;
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  return app->SetController(std::move(controller)) &&
         GUI::AppMgntC::Instance()->SetActiveApp(std::move(app), appId, commandId ? commandId : appId, kind);
}

// A screen that shows the measuring job: it begins anew in another one.
class JobScreenC : public StandardAppC {
 public:
  using MakeT = std::function<ScreenT()>;
  static bool Show(int command, const MakeT& make, int appId = 0) {
    return GUI::AppMgntC::Instance()->SetActiveApp(std::make_unique<JobScreenC>(command, make), appId ? appId : command,
                                                   command);
  }
  JobScreenC(int command, MakeT make) : StandardAppC(command), m_make(std::move(make)) {}

 protected:
  ScreenT CreateMain() override { return m_make(); }

 private:
  const MakeT m_make;
};

// A command of the host. It runs while there is nothing that speaks against it; else the user reads what does.
class HostCommandC : public FunctionCommandFactoryC {
 public:
  using WhyNotT = std::function<StringC()>;  // empty: it can run
  HostCommandC(int id, FunctionT execute, WhyNotT whyNot)
      : FunctionCommandFactoryC(id, std::move(execute), [whyNot] { return whyNot().IsEmpty(); }),
        m_whyNot(std::move(whyNot)) {}
  StringC GetRefusal() const override { return m_whyNot(); }

 private:
  WhyNotT m_whyNot;
};
}
