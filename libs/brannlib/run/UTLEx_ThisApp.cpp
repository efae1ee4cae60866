#include "brannlib/run/UTLEx_ThisApp.h"

namespace UTLEx {
namespace {
struct AppS {
  unsigned id = 0;
  const char* channel = "BRANN_Lib";
};
AppS& App() {
  static AppS app;
  return app;
}
}

ThisAppC::ThisAppC(unsigned appId, const char* logChannel) { App() = {appId, logChannel}; }
unsigned ThisAppC::Id() { return App().id; }
LOG::ChannelC& ThisAppC::Log() { return LOG::ChannelC::Get(App().channel); }
}
