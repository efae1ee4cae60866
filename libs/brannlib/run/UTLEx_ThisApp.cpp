#include "brannlib/run/UTLEx_ThisApp.h"

namespace UTLEx {
namespace {
constinit unsigned g_id = 0;
constinit const char* g_channel = "BRANN_Lib";
}

ThisAppC::ThisAppC(unsigned appId, const char* logChannel) {
  g_id = appId;
  g_channel = logChannel;
}
unsigned ThisAppC::Id() { return g_id; }
LOG::ChannelC& ThisAppC::Log() { return LOG::ChannelC::Get(g_channel); }
}
