#pragma once
#include "base/Log.h"
#include "base/Std.h"

namespace UTLEx {
// one static object in each app library: which app the classes of this library work for
struct ThisAppC {
  ThisAppC(unsigned appId, const char* logChannel = "BRANN_Lib");  // the name must be a literal
  static unsigned Id();                                            // 0 without such an object
  static LOG::ChannelC& Log();
};
}
