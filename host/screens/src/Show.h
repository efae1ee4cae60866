#pragma once
#include "gui/AppMgnt.h"

namespace ABL::Screens {
// Runs a screen over whatever is in front. With a number it is an application of its own, found under that number.
inline bool Show(std::unique_ptr<GUI::ControllerC> controller, int appId = 0, int commandId = 0, int kind = 2) {
  if (!controller) return false;
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  return app->SetController(std::move(controller)) &&
         GUI::AppMgntC::Instance()->SetActiveApp(std::move(app), appId, commandId ? commandId : appId, kind);
}
}
