#pragma once
#include "base/Std.h"
#include "base/Log.h"

namespace UTLEx {
struct ThisAppC {          // one static object in each app library: which app the classes of this library work for
  ThisAppC(unsigned appId, const char* logChannel = "BRANN_Lib");       // the name must be a literal
  static unsigned Id();    // 0 without such an object
  static LOG::ChannelC& Log(); };
}
