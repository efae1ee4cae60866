// The commands that set up a station.
#include "measure/Setup.h"
#include "Show.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "gui/Message.h"
#include "survey/KnownPointScreen.h"
#include "system/Menus.h"

namespace ABL {
namespace {
using namespace Screens;

std::unique_ptr<GUI::ControllerC> MakeSetupMenu() {
  return std::make_unique<MenuC>(AppLibrariesC::GetName(CMD_FUNC_START_NEW_SETUP),
                                 std::vector<MenuC::EntryT>{{Text(TXT_KnownStation), MakeKnownStation, true},
                                                            {Text(TXT_Resection), MakeResection, true}});
}

class SetupAppC : public JobScreenC {
 public:
  using JobScreenC::JobScreenC;

 protected:
  bool HoldsJob() const override {
    for (const GUI::AppBaseC* owner = this; owner; owner = owner->GetActiveController())
      if (const auto* screen = dynamic_cast<const KnownPointScreenC*>(owner)) return screen->HoldsJob();
    return false;
  }
};

StringC WhyNoSetup() {
  return TBL::STP::SetupHelperC::MayBegin() ? NeedsJob() : GUI::GetHostMessage(MESSAGE_CloseOtherApps, 0);
}

std::unique_ptr<FunctionCommandFactoryC> MakeSetupCommand(int number, const JobScreenC::MakeT& make) {
  constexpr int setup = 1;
  const auto start = [=] {
    return GUI::AppMgntC::Instance()->SetActiveApp(std::make_unique<SetupAppC>(number, make), APP_SETUP, number, setup);
  };
  return std::make_unique<HostCommandC>(number, start, WhyNoSetup);
}
const auto s_setup = MakeSetupCommand(CMD_FUNC_START_NEW_SETUP, MakeSetupMenu);
const auto s_known = MakeSetupCommand(CMD_SETUP_KNOWN_POINT, MakeKnownStation);
const auto s_resection = MakeSetupCommand(CMD_RESECTION, MakeResection);
}
}
