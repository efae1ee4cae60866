#pragma once
#include "app/StandardApp.h"
#include "base/Std.h"

namespace CW {
// Shows the library to its developers: a design, a layer, and where the point that is aimed at lies. No user sees it.
//   vireo-field --app test_apps/CausewayTestApp.so
// A script gives the design: design FILE, with the words of FillDesign.
class TestApplicationC : public ABL::StandardAppC {
 public:
  TestApplicationC();

 protected:
  ScreenT CreateMain() override;
};
}
