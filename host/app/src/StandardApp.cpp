#include "app/StandardApp.h"

#include "app/Points.h"
#include "base/HostTexts.h"

namespace ABL {
StandardAppC::StandardAppC(int appId) { SetApplId(appId); }
StandardAppC::~StandardAppC() { LinesAreasManagerC::Instance()->EndApp(GetApplId()); }

StandardAppC::ScreenT StandardAppC::CreateMain() { return nullptr; }
StandardAppC::ScreenT StandardAppC::CreateSettings() { return nullptr; }

void StandardAppC::OnInitApplication() {
  if (CreateSettings()) SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  ApplicationC::OnInitApplication();
  if (ScreenT main = CreateMain())
    QTN_ASSERT(AddController(CTL_Main, std::move(main)) && SetActiveController(CTL_Main, false));
}

void StandardAppC::OnSHF1Pressed() {
  QTN_ASSERT(Run(CTL_Settings, [this] { return CreateSettings(); }));
}

void StandardAppC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || id == CTL_Main)
    Close(result);
  else if (id == CTL_Settings)
    RemoveController(id);
}
}
