#pragma once
#include "app/Registry.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace UTLEx {
template <class T = ABL::DefaultExecuteTesterC>
using TesterT = T;
}

// The last line of an app's source, outside of every namespace: offers the app in the menu, and says for which app the
// classes of this library work.
//
//   BRANN_APP(PEG::ApplicationC, 17001, "PegCount")
//
// App: made without arguments. Id: the plain number, also of its texts. Channel: names its lines in the log. A fourth
// argument is the app's own check whether it may start now, a class derived from ABL::DefaultExecuteTesterC.
#define BRANN_APP(App, id, channel, ...)                                                      \
  namespace {                                                                                 \
  const UTLEx::ThisAppC s_thisApp(id, channel);                                               \
  const ABL::ApplicationCommandFactoryC<App, id __VA_OPT__(, ) __VA_ARGS__> s_commandFactory; \
  }                                                                                           \
  BRANN_START(App, id __VA_OPT__(, ) __VA_ARGS__)

// A further entry in the menu for the same library: its start function alone. The number has texts of its own.
#define BRANN_START(App, id, ...)                                                                             \
  extern "C" __attribute__((visibility("default"))) int Start##id(int, int) {                                 \
    return ABL::RunApplication(std::make_unique<App>(), std::make_unique<UTLEx::TesterT<__VA_ARGS__>>(), id); \
  }
